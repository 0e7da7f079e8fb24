// The pop-up page that a view with options opens, written as markup.
#include "html/view/core/Option.h"
#include "html/view/core/View.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"

namespace {
void writeAttribute(ByteStream& into, const char* name, const JRef<String*>& value) {
    into.append(" ").append(name).append("=\"").append(Utils::escapexml(value)).append("\"");
}

JRef<Option*> readOption(const Element& element, int index) {
    const AttributeSet& attributes = *element.getAttributes();
    JRef<Option*> option = new Option;
    option->caption = attributes.getAttribute_Str(AttrCaption, "");
    for (int i = 0; isEmpty(option->caption) && i < element.getElementCount(); ++i) {
        const Element* child = element.getElement(i);
        if (child->tagId == TagText) option->caption = child->getAttribute(AttrValue);
    }
    option->value = attributes.getAttribute_Str(AttrValue, "");
    option->style = attributes.getAttribute_Str(AttrStyle, "");
    option->onclick = attributes.getAttribute_Str(AttrOnclick, "");
    option->method = attributes.getAttribute_Str(AttrMethod, "get");
    option->target = attributes.getAttribute_Str(AttrTarget, "");
    option->id = attributes.getAttribute_Str(AttrId, "");
    option->urltype = attributes.getAttribute_Str(AttrUrltype, "");
    option->filename = attributes.getAttribute_Str(AttrFilename, "");
    option->selected = option->defaultSelected = attributes.getAttribute_Bool(AttrSelected, false);
    option->disabled = attributes.getAttribute_Bool(AttrDisabled, false);
    option->readonly = attributes.getAttribute_Bool(AttrReadonly, false);
    option->persistNormal = attributes.getAttribute_Bool(AttrIspersistnormal, false);
    option->display = !attributes.getAttribute_Str(AttrDisplay, "")->equalsIgnoreCase("none");
    option->index = index;
    for (int i = 0; i < element.getElementCount(); ++i) {
        const Element* child = element.getElement(i);
        if (child->tagId == TagOption)
            option->options.addElement(readOption(*child, option->options.length()));
    }
    return option;
}
}  // namespace

void View::parseMenuData(ArrayList& options) {
    for (int i = 0; element && i < element->getElementCount(); ++i) {
        const Element* child = element->getElement(i);
        if (child->tagId == TagOption) options.addElement(readOption(*child, options.length()));
    }
}

JRef<String*> View::getPopMenuXml(const JRef<Element*>& menu, ArrayList& options) {
    JRef<String*> title = getAttribute(AttrTitle);
    if (isEmpty(title)) title = ResMng::getResVal("item.choose");
    const JRef<String*> initial = style.get("initialshowscroll");
    const bool showsScroll = initial && initial->equalsIgnoreCase("true");

    ByteStream page("<html style='background-color:transparent;'><head><title show='false'></title></head>");
    page.append("<header style='margin:0;border-size:0'><poppagetitle >");
    page.append(Utils::escapexml(title)).append("</poppagetitle></header><body style='");
    if (showsScroll) page.append("initialshowscroll:true;");
    page.append("background-color:transparent;margin:0;padding:0;border-size:0'>");
    for (int i = 0; i < options.length(); ++i) {
        getPopPageXml(menu, JRef<Option*>(options.at<Option*>(i)), page, i);
    }
    page.append("</body></html>");
    return page.toString();
}

void View::getPopPageXml(const JRef<Element*>& menu, const JRef<Option*>& option, ByteStream& into,
                         int index) {
    const bool hasOptions = option->options.length() > 0;
    into.append("<menuitem");
    writeAttribute(into, "caption", option->caption);
    writeAttribute(into, "id", option->id);
    writeAttribute(into, "value", option->value);
    writeAttribute(into, "urltype", option->urltype);
    writeAttribute(into, "onclick", option->onclick);
    writeAttribute(into, "method", option->method);
    writeAttribute(into, "filename", option->filename);
    if (!isEmpty(option->style)) writeAttribute(into, "style", option->style);
    if (option->disabled) into.append(" disabled=\"true\"");
    writeAttribute(into, "target", hasOptions ? newString("_self") : option->target);
    into.append(" index=\"").append(index).append("\">");
    for (int i = 0; i < option->options.length(); ++i) {
        getPopPageXml(menu, JRef<Option*>(option->options.at<Option*>(i)), into, i);
    }
    into.append("</menuitem>");
}
