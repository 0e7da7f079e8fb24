#include "html/view/files/FileSetItem.h"

#include "html/HtmlPage.h"
#include "html/view/core/Option.h"
#include "html/view/core/View.h"
#include "html/view/files/FileIcons.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/global/ResMng.h"

FileSetItem::FileSetItem(View& set, const Element& element) : owner(&set) {
    const JRef<AttributeSet*>& attributes = element.getAttributes();
    id = attributes->getAttribute_Str(AttrId, "");
    href = set.getPath(attributes, AttrHref, "");
    options = attributes->getAttribute_Str(AttrOptions, "");
    signStyle = attributes->getAttribute_Str(AttrStyle, "");
    givenType_ = attributes->getAttribute_Str(AttrFt, "")->str();
    setText(attributes->getAttribute_Str(AttrText, "")->trim());
}

void FileSetItem::setText(const JRef<String*>& name) {
    text = name;
    type = givenType_.empty() ? FileIcons::typeOf(name->str()) : givenType_;
}

void FileSetItem::addActions(const HtmlPage& page, ArrayList& into) const {
    constexpr int ShortestSignStyle = 9;
    const std::string address = cText(href), allowed = cText(options);
    const std::string download =
        std::string(cText(page.appId)) + ".*" + cText(page.charset) + ".*" + text->str() + ".*" + address;
    const std::string style = signStyle->length() < ShortestSignStyle ? "" : "(" + signStyle->str() + ")";
    const struct {
        JRef<String*> caption;
        std::string link, kind;
    } actions[] = {
        {ResMng::getResVal("common.down"), "script:download." + download, ""},
        {ResMng::getResVal("common.preview"), address, "preview"},
        {ResMng::getResVal("common.openfile"), "script:downloadandopenfile." + download, ""},
        {ResMng::getResVal("common.sign"), address, "signature" + style},
        {ResMng::getResVal("common.signpre"), address, "signpreview"},
    };
    for (size_t i = 0; i < std::min(std::size(actions), allowed.size()); ++i) {
        if (allowed[i] != '1') continue;
        const JRef<Option*> action = new Option;
        action->caption = actions[i].caption;
        action->value = newString(std::to_string(i));
        action->onclick = newString(actions[i].link);
        action->urltype = newString(actions[i].kind);
        action->filename = text;
        action->display = true;
        into.addElement(action);
    }
}
