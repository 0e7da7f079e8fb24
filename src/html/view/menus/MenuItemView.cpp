#include "html/view/menus/MenuItemView.h"

#include "conn/store/NApplicationInfo.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "event/RequestFields.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/view/core/BodyView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/menus/MenuItem.h"
#include "html/view/menus/PopupMenu.h"
#include "html/view/text/WrappedText.h"
#include "markup/Element.h"
#include "os/base/Integer.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"

using Utils::getPixelByDp;

namespace {

// In dp.
constexpr int RowHeight = 48;
constexpr int TextIndent = 16;
constexpr int MarkSide = 32;
constexpr int IconSide = 24;
constexpr int IconGap = 8;

constexpr unsigned RowColor = Palette::Surface;
constexpr unsigned TextColor = Palette::Text;
constexpr unsigned BlockedTextColor = Palette::DisabledText;
constexpr unsigned SeparatorColor = Palette::Separator;

constexpr const char* RecommendedAppsLink = "showrecommedapp";

}  // namespace

MenuItemView::MenuItemView(Element* of) : View(of), item_(new MenuItem(*of)) {
    item_->caption = item_->caption->trim();
    item_->index = attributes->getAttribute_Int(AttrIndex, 0);
    rowSelected_ = item_->selected;
    iconImage_ = getJImage(getAttribute(AttrIcon)->c_str(), false);
}

MenuItemView::~MenuItemView() = default;

void MenuItemView::loadSkinStyle() {
    copySkinStyle(SkinPopMenu);
}

JRef<Font*> MenuItemView::rowFont() const {
    return ResMng::getFont(style.getFontStyle(0), style.getFontsize(Palette::BodySize, true));
}

bool MenuItemView::looksBlocked() const {
    return item_->isLocked() && !item_->persistNormal;
}

SizeExt MenuItemView::setSize(int, int, int, int) {
    rect.width = rect.height = 0;
    if (getAttribute(AttrDisplay)->equals("none")) return {};
    const HtmlPage* page = getPage();
    if (page && page->isPopup) rect.width = page->rect.width;
    rect.height = getPixelByDp(RowHeight);
    if (item_->multiple && !iconImage_ && rect.width > 0)
        rect.height += PopupMenu::extraRowHeight(*rowFont(), item_->caption, rect.width);
    return {rect.width, rect.height};
}

// ---- Drawing

JRef<ImageExt*> MenuItemView::markImage() {
    if (!item_->options.isEmpty()) return getJImageFromBundle("nextimage.png");
    JRef<ImageExt*> tick;
    if ((focus || rowSelected_) && !looksBlocked())
        setImageWithImageName(style.getSelectedIcon(), tick, "popmenu_selected.png");
    return tick;
}

void MenuItemView::paint(Graphics* graphics, const RectExt& area) {
    unsigned background = style.getBackgroundColor(RowColor), text = style.getFontcolor(TextColor);
    if (looksBlocked()) {
        text = BlockedTextColor;
    } else if (isPressed()) {
        background = style.getBackgroundClickColor(background);
        if (const unsigned pressedText = style.getClickColor(0)) text = pressedText;
    } else if (rowSelected_) {
        background = style.getBackGroundSelectedColor(background);
    }
    const int hairline = getPixelByDp(1), mark = getPixelByDp(MarkSide);
    const RectExt& row = area;
    graphics->fillRectangle(background, row);

    RectExt caption(row.x + getPixelByDp(TextIndent), row.y, row.width - getPixelByDp(TextIndent) - mark,
                    row.height);
    if (iconImage_) {
        const int side = getPixelByDp(IconSide), room = side + getPixelByDp(IconGap);
        graphics->drawImage(iconImage_, {caption.x, row.y + (row.height - side) / 2, side, side});
        caption.x += room;
        caption.width -= room;
    }
    graphics->setClip(caption);
    if (item_->multiple && !iconImage_) {
        const JRef<Font*> font = rowFont();
        const std::u16string lines =
            WrappedText::of(*font, utf16(item_->caption), caption.width, caption.width).text;
        graphics->drawString(font, lines, 0, static_cast<int>(lines.size()), caption, text,
                             AlignLeft | AlignMiddle);
    } else {
        graphics->drawSingleLineString(rowFont(), item_->caption, caption, text, AlignLeft, AlignMiddle);
    }
    graphics->setClip();

    graphics->drawImage(markImage(), {row.x + row.width - mark, row.y + (row.height - mark) / 2, mark, mark});
    graphics->fillRectangle(SeparatorColor, {area.x, area.y + area.height - hairline, area.width, hairline});
}

void MenuItemView::createSysView() {
    View::createSysView();
    if (!item_->selected || std::exchange(wasShown_, true)) return;
    // The body learns how far it can scroll only after its rows.
    RunLoop::main().callAfter(0, this, [this] { scrollIntoSight(); });
}

void MenuItemView::scrollIntoSight() {
    auto* scroller = parent ? dynamic_cast<UIScrollView*>(parent->sysView.get()) : nullptr;
    if (scroller) scroller->scrollRectToVisible(rect.GetCGRect(), false);
}

// ---- Touches

int MenuItemView::partAt(PointExt) {
    return item_->isLocked() ? DeadPart : WholeView;
}

int MenuItemView::handlePenDownEvent(PenDownEvent& event) {
    View::handlePenDownEvent(event);
    if (isPressed()) reDrawOtherItems();
    return 1;
}

int MenuItemView::handleTouchCancelEvent(EventObj& event) {
    setFocus(false);
    // The finger only scrolls the list, so the mark goes back to the row that had it.
    if (isPressed()) markRows([](const MenuItemView& row) { return row.item_->selected; });
    return View::handleTouchCancelEvent(event);
}

void MenuItemView::reDrawOtherItems() {
    markRows([this](const MenuItemView& row) { return &row == this; });
}

void MenuItemView::markRows(const std::function<bool(const MenuItemView&)>& isMarked) {
    BodyView* body = viewAbove<BodyView>(*this);
    if (!body) return;
    for (MenuItemView* row : viewsBelow<MenuItemView>(*body)) {
        const bool marked = isMarked(*row);
        if (std::exchange(row->rowSelected_, marked) != marked) row->redrawSelf();
    }
}

bool MenuItemView::takeKey(View& menu, const std::string& key) {
    std::vector<MenuItemView*> rows = viewsBelow<MenuItemView>(menu);
    std::erase_if(rows,
                  [](MenuItemView* row) { return row->rect.height == 0 || row->partAt({}) == DeadPart; });
    if (key == "Up") std::ranges::reverse(rows);
    const auto marked = std::ranges::find_if(rows, &MenuItemView::rowSelected_);
    const bool isMarked = marked != rows.end();
    if (rows.empty() || (key == "Return" && !isMarked)) return false;
    if (key == "Return") {
        const JRef<MenuItemView*> row = *marked;  // the page may go
        row->onTap(WholeView);
        return true;
    }
    MenuItemView* const next = !isMarked ? rows.front() : marked + 1 == rows.end() ? *marked : marked[1];
    next->reDrawOtherItems();
    next->scrollIntoSight();
    return true;
}

void MenuItemView::onTap(int) {
    HtmlPage* page = getPage();
    if (!page) return;
    rowSelected_ = false;
    setFocus(true);
    if (item_->options.isEmpty()) {
        finishChoice(*page);
    } else {
        openNextLevel(*page);
    }
}

void MenuItemView::openNextLevel(HtmlPage& page) {
    const ArrayList& entries = item_->options;
    RectExt place = Utils::getPopPageRect(PopupMenu::shownCount(entries), false);
    for (int i = 0; item_->multiple && i < entries.length(); ++i)
        place.height += PopupMenu::extraRowHeight(*rowFont(), entries.at<Option*>(i)->caption, place.width);

    PopupMenu menu;
    menu.title = getAttribute(AttrTitle);
    menu.isLowerLevel = true;
    PopupPageEvent* event = PopupMenu::request(*this, menu.markup(entries), place);
    event->showOverCurrent = 0;
    event->openerView = page.openerView;
    EventManager::getInstance()->handleEvent(ModuleWindows, event);
}

void MenuItemView::finishChoice(HtmlPage& page) {
    bool isRefused = false;
    if (const JRef<View*> opener = page.openerView.get()) {
        PopupFinishEvent chosen(new Integer(item_->index));
        chosen.page = &page;
        chosen.sourceView = this;
        opener->handleEvent(chosen);
        isRefused = !chosen.value;
    }

    const bool asksForApps = !isRefused && item_->onclick->equals(RecommendedAppsLink);
    if (asksForApps) {
        requestRecommendedApps(page);
    } else if (!isRefused) {
        filename = item_->filename;
        openLink(item_->onclick, item_->target, item_->urltype);
    }

    auto* closing = new ClosePageEvent;
    closing->appId = page.appId;
    closing->pageId = page.uniqueId;
    closing->keepsPageBelowAsleep = asksForApps;
    EventManager::getInstance()->postEvent(ModuleWindows, closing);
}

void MenuItemView::requestRecommendedApps(HtmlPage& page) {
    const JRef<RecommedAppInfo*> document = new RecommedAppInfo;
    document->filename = item_->filename;
    const JRef<ArrayList*> parameters = new ArrayList;
    parameters->addElement(document);
    Global::getGlobal()->sendUserDefRequest(RequestStoreOfficeApps, page.openerView.get(), parameters, false);
}
