#include "html/view/form/select/OptionView.h"

#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "html/HtmlPage.h"
#include "html/view/form/PopupChoice.h"
#include "html/view/form/select/OptionListControl.h"
#include "html/view/menus/PopupMenu.h"
#include "markup/Element.h"
#include "markup/MarkupWriter.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"

namespace {

constexpr unsigned Black = 0xFF000000;
constexpr unsigned White = 0xFFFFFFFF;
constexpr unsigned Grey = 0xFF646464;
constexpr unsigned DisabledSeparatorColor = 0xFFB1AFB0;
constexpr unsigned SelectedTopColor = 0xFFFFFF00;
constexpr unsigned SelectedBottomColor = 0xFFFF7702;
constexpr int Radius = 6;
constexpr int TextSize = 14;

int rowHeight() {
    return Utils::getScreenHeightNum(33);
}

int heightOfRows(int count) {
    return Utils::getScreenHeightNum(2) + rowHeight() * count;
}

bool isSeparator(const Option& item) {
    return item.caption->equals("-");
}

JRef<Option*> readItem(const Element& element) {
    const JRef<Option*> item = OptionListControl::toOption(element);
    item->caption = element.getAttribute(AttrCaption);
    item->method = element.getAttributes()->getAttribute_Str(AttrMethod, "get");
    for (int i = 0; i < element.getElementCount(); ++i)
        item->options.addElement(readItem(*element.getElement(i)));
    return item;
}

JRef<String*> pageOfItems(const ArrayList& items) {
    MarkupWriter page;
    page.open("html").open("head").open("title").attribute("show", "false").close().close();
    page.open("body").open("option");
    for (int i = 0; i < items.length(); ++i) {
        const Option& item = *items.at<Option*>(i);
        page.open("item").attribute("value", item.value).attribute("caption", item.caption);
        page.attribute("onclick", item.onclick)
            .attribute("target", item.target)
            .attribute("method", item.method);
        page.flag("disabled", item.disabled)
            .flag("readonly", item.readonly)
            .flag("selected", item.selected)
            .close();
    }
    return page.finish();
}

}  // namespace

OptionView::OptionView(Element* of) : View(of), record(OptionListControl::toOption(*of)) {
    wndStyle = WndStyleFocusable;
    font = ResMng::getFont(0, TextSize);
    for (int i = 0; i < of->getElementCount(); ++i) {
        if (of->getElement(i)->tagId != TagItem) continue;
        items_.push_back(readItem(*of->getElement(i)));
        if (items_.back()->selected) selected_ = items_.size() - 1;
    }
}

// ---- Size and painting

int OptionView::getPreferredSpan(int axis) {
    if (axis == 1) return items_.empty() ? 0 : heightOfRows(static_cast<int>(items_.size()));
    const HtmlPage* page = getPage();
    return axis == 0 && page && page->isPopup ? page->rect.width : 0;
}

SizeExt OptionView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    rect.height = styleHeight > SizeNotSet ? styleHeight : getPreferredSpan(1);
    return {rect.width, rect.height};
}

RectExt OptionView::lineOf(size_t index) const {
    RectExt line(Utils::getScreenWidthNum(2), Utils::getScreenHeightNum(2),
                 rect.width - Utils::getScreenWidthNum(4), 0);
    for (size_t i = 0; i <= index; ++i) {
        line.y += line.height;
        line.height = isSeparator(*items_[i]) ? Utils::getScreenHeightNum(4) : rowHeight();
    }
    return line;
}

void OptionView::paint(Graphics* graphics, const RectExt& area) {
    graphics->drawRoundRect(Black, area, Utils::getScreenWidthNum(Radius), style.getBackgroundColor(White),
                            1);
    for (size_t i = 0; i < items_.size(); ++i) paintLine(*graphics, i, lineOf(i));
}

void OptionView::paintLine(Graphics& graphics, size_t index, const RectExt& line) {
    const Option& item = *items_[index];
    const bool isUsable = !item.isLocked();
    if (isSeparator(item)) {
        const int y = line.y + line.height / 2;
        graphics.drawLine(isUsable ? Grey : DisabledSeparatorColor, line.x, y, line.x + line.width, y, 1,
                          true);
        return;
    }
    if (isUsable && index == selected_) {
        graphics.setClip(line, Radius);
        graphics.fillGradienRectangle(SelectedTopColor, SelectedBottomColor, line, FillTopToBottom);
        graphics.setClip();
    }
    const View* opener = getPage() ? getPage()->openerView.get() : nullptr;
    const unsigned color = opener ? opener->style.getFontcolor(Black) : Black;
    graphics.drawSingleLineString(font, item.caption, line, isUsable ? color : Grey, AlignCenter,
                                  AlignMiddle);
    if (!isUsable || item.options.isEmpty()) return;
    const int side = line.height / 2;
    graphics.drawImage(getJImageFromBundle("menu_arrow_right.png"),
                       {line.x + line.width - side, line.y + side / 2, side, side});
}

// ---- Taps

int OptionView::partAt(PointExt point) {
    for (size_t i = 0; i < items_.size(); ++i) {
        if (lineOf(i).contains(point.x, point.y))
            return isSeparator(*items_[i]) ? DeadPart : static_cast<int>(i);
    }
    return items_.empty() ? DeadPart : static_cast<int>(selected_);
}

void OptionView::onTap(int part) {
    if (!getPage()) return;
    const bool waitsForChoice = getPage()->isPopup;  // an ordinary page stays, with what is typed there
    const Option& item = *items_[static_cast<size_t>(part)];
    if (item.isLocked()) {
        if (waitsForChoice) closePage();
        return;
    }
    selected_ = static_cast<size_t>(part);
    if (!item.options.isEmpty()) {
        showMenu(selected_);
    } else if (!isEmpty(item.onclick)) {
        openLink(item.onclick, item.target);
    } else {
        reportChoice(*this, part);
        if (waitsForChoice) closePage();
    }
}

void OptionView::showMenu(size_t index) {
    const ArrayList& items = items_[index]->options;
    int widest = 0;
    for (int i = 0; i < items.length(); ++i) {
        const JRef<String*>& caption = items.at<Option*>(i)->caption;
        widest = std::max(widest, font->measureTextWidth(caption, 0, caption->NSLength()));
    }
    const Global& global = *Global::getGlobal();
    const PointExt origin = GetScreenPoint();
    const RectExt line = lineOf(index);
    RectExt place(origin.x + line.x + line.width, origin.y + line.y, rowHeight() + widest,
                  heightOfRows(items.length()));
    if (place.x + place.width > global.getScreenWidth()) place.x = std::max(0, origin.x - place.width);
    if (place.y + place.height > global.getScreenHeight() - global.getMenuHeight())
        place.y = std::max(0, origin.y + rect.height - place.height);

    auto* event = new PopupPageEvent;
    event->content = pageOfItems(items);
    event->rect = place;
    using Menu = PopupMenu;
    event->style = newString("location:position;left:" + Menu::inDp(place.x) + ";top:" + Menu::inDp(place.y) +
                             ";width:" + Menu::inDp(place.width) + ";height:" + Menu::inDp(place.height));
    // On a panel it takes that one's place, and who has opened it hears of the choice there too. A page
    // stays.
    const HtmlPage& page = *getPage();
    event->showOverCurrent = page.panelOf ? 0 : 1;
    event->scriptsInPageBelow = true;
    event->openerView = page.panelOf ? page.openerView : WeakRef<View>(this);
    event->appId = getAppId();
    event->pageFolder = getPageLocationPath();
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}
