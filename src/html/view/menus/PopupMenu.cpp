#include "html/view/menus/PopupMenu.h"

#include "event/PopupPageEvent.h"
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "html/view/menus/MenuItem.h"
#include "html/view/text/WrappedText.h"
#include "markup/MarkupWriter.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/utils/Sizes.h"

static constexpr int TitleReserveDp = 6;  // what the title is higher than Utils::getPopPageRect counts

static void getAllChildItemsXml(const PopupMenu& menu, const ArrayList& options, MarkupWriter& page) {
    for (int i = 0; i < options.length(); ++i) {
        const Option& option = *options.at<Option*>(i);
        const auto* item = dynamic_cast<const MenuItem*>(&option);
        page.open("menuitem")
            .attribute("index", menu.isLowerLevel ? -1 : i)
            .attribute("caption", option.caption)
            .optionalAttribute("id", option.id)
            .optionalAttribute("value", option.value)
            .optionalAttribute("onclick", option.onclick)
            .optionalAttribute("method", option.method)
            .optionalAttribute("target", option.target)
            .optionalAttribute("urltype", option.urltype)
            .optionalAttribute("filename", option.filename)
            .optionalAttribute("style", option.style)
            .flag("disabled", option.disabled)
            .flag("readonly", option.readonly)
            .flag("ispersistnormal", option.persistNormal)
            .flag("selected", option.selected)
            .flag("multiple", menu.multiple || (item && item->multiple));
        if (menu.hidesRows && !option.display) page.attribute("display", "none");
        getAllChildItemsXml(menu, option.options, page);
        page.close();
    }
}

JRef<String*> PopupMenu::markup(const ArrayList& options) const {
    MarkupWriter page;
    page.open("html").open("head").open("title").attribute("show", "false").close().close();
    page.open("header").attribute("style", headerStyle);
    page.open("poppagetitle").optionalAttribute("bordercolor", titleBorderColor);
    page.text(isEmpty(title) ? ResMng::getResVal("item.choose") : title).close().close();
    page.open("body").attribute("style", bodyStyle);
    getAllChildItemsXml(*this, options, page);
    return page.finish();
}

std::string PopupMenu::inDp(int pixels) {
    return std::to_string(pixels * 160 / Utils::getPixelByDp(160)) + "dp";
}

PopupPageEvent* PopupMenu::request(View& opener, const JRef<String*>& markup, RectExt rect) {
    rect.height += Utils::getPixelByDp(TitleReserveDp);
    std::string style = "background-color:rgb(255,255,255);opacity:0.5;width:" + inDp(rect.width) +
                        ";height:" + inDp(rect.height) + ";openanimation:zoom;closeanimation:zoom;";
    if (const JRef<String*> type = opener.style.get("windowtype")) style += "windowtype:" + type->str() + ";";

    auto* event = new PopupPageEvent;
    event->content = markup;
    event->style = newString(style);
    event->rect = rect;
    event->showOverCurrent = 1;
    event->scriptsInPageBelow = true;
    event->openerView = &opener;
    event->appId = opener.getAppId();
    event->pageFolder = opener.getPageLocationPath();
    if (const HtmlPage* page = opener.getPage()) event->pageId = page->uniqueId;
    return event;
}

int PopupMenu::shownCount(const ArrayList& options) {
    int count = 0;
    for (int i = 0; i < options.length(); ++i) count += options.at<Option*>(i)->display;
    return count;
}

int PopupMenu::extraRowHeight(Font& font, const JRef<String*>& caption, int popupWidth) {
    const int textWidth = popupWidth - Utils::getPixelByDp(2) - Utils::getPixelByDp(48);
    return std::max(0, WrappedText::of(font, utf16(caption), textWidth, textWidth).lineCount - 1) *
           font.getHeight();
}
