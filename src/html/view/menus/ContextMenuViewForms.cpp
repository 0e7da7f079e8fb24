// The three forms in which a context menu comes onto the screen, and how it goes again.
#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "html/HtmlPage.h"
#include "html/view/bars/menubar/triangleView.h"
#include "html/view/core/RowsAtWork.h"
#include "html/view/menus/ContextMenuView.h"
#include "html/view/menus/MenuPlacement.h"
#include "html/view/menus/PopupMenu.h"
#include "html/view/menus/listContextMenuView.h"
#include "html/view/menus/menuSysView.h"
#include "markup/Element.h"
#include "os/global/Global.h"
#include "os/utils/PopupGeometry.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/ScreenUtils.h"

namespace {

constexpr double OpenTime = 0.3;
constexpr double CloseTime = 0.4;

/// Of the page that the menu is opened on: a pop-up may ask for that of a page below it.
BaseViewController* hostOf(const View& menu, const View* anchor) {
    HtmlPage* page = anchor ? anchor->getPage() : nullptr;
    if (!page) page = menu.getPage();
    return page ? page->getHostWindow() : nullptr;
}

void scrollIntoSight(View& view) {
    const JRef<View*> container = view.getIsCurrentViewInBodyOrLeftOrRightContainer();
    auto* scroller = container ? dynamic_cast<UIScrollView*>(container->sysView.get()) : nullptr;
    PointExt place;
    const std::shared_ptr<UIView> native = view.getSuperViewAndLocation(place);
    if (!scroller || !native) return;
    const CGRect area(place.x, place.y, view.rect.width, view.rect.height);
    scroller->scrollRectToVisible(native->convertRectToView(area, scroller), false);
}

}  // namespace

void ContextMenuView::open(const JRef<String*>& anchorId) {
    HtmlPage* page = getPage();
    if (!page) return;
    RowsAtWork::goOnIn(*this, nullptr);  // rows may have views of the same id
    showAt(isEmpty(anchorId) ? nullptr : page->getElementById(anchorId).get());
}

void ContextMenuView::showMenuFor(View* anchor) {
    RowsAtWork::goOnIn(*this, anchor);
    showAt(anchor);
}

void ContextMenuView::showAt(View* anchor) {
    // One that an option of another menu opens stands where that one stood, if it stood anywhere.
    const auto* menu = dynamic_cast<ContextMenuView*>(anchor);
    if (menu && menu->anchor_) anchor = menu->anchor_.get();
    // A page whose scripts ask while it loads would come in over it.
    Utils::showInFront(getPage(), [menu = WeakRef<ContextMenuView>(this), anchor = WeakRef<View>(anchor)] {
        if (menu) menu->showNow(anchor.get());
    });
}

void ContextMenuView::showNow(View* anchor) {
    takeDown();
    readOptions();
    offered_.take(options_);
    if (options_.isEmpty() || !getPage()) return;
    anchor_ = anchor;
    const JRef<String*> form = getAttribute(AttrShowtype);
    if (form->equals("list")) {
        showListType();
    } else if (!form->equals("menu")) {
        showNormalType();
    } else if (anchor) {
        showMenuType(*anchor);
    }
}

void ContextMenuView::showNormalType() {
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    const int mostRows = std::max(1, getAttribute(AttrShownumber)->parseToInt(isTablet ? 6 : 4));
    const RectExt place = Utils::getPopPageRect(std::min(options_.length(), mostRows), true);
    EventManager::getInstance()->handleEvent(
        ModuleWindows, PopupMenu::request(*this, getPopMenuXml(element, options_), place));
}

void ContextMenuView::showListType() {
    BaseViewController* host = hostOf(*this, anchor_.get());
    if (!host) return;
    actionSheet_ = std::make_shared<listContextMenuView>(*this);
    actionSheet_->showInView(host->view());
}

void ContextMenuView::showMenuType(View& anchor) {
    BaseViewController* host = hostOf(*this, &anchor);
    if (!host) return;
    const RectExt& pageRect = getPage()->rect;
    menuView_ =
        std::make_shared<menuSysView>(*this, optionElements_, menuWidth_ > 0 ? menuWidth_ : pageRect.width);
    const RectExt size(menuView_->frame());
    const MenuPlacement place = placeMenu({
        .anchor = RectExt(Utils::getScreenRectOfView(&anchor, anchor.getPage())),
        .page = pageRect,
        .menuWidth = size.width,
        .menuHeight = size.height,
        .screenHeight = static_cast<int>(Global::getGlobal()->getCurrentScreenSize().height),
        .topInset = UIScreen::mainScreen().coveredByStatusBar(),
    });

    pointerView_ = std::make_shared<triangleView>(place.pointer.GetCGRect());
    pointerView_->isTrangleUp(place.isAbove);
    pointerView_->setTransColor(menuSysView::optionColor(*this));
    host->view()->addSubview(pointerView_);
    host->readyTransparentBG(0, this);
    host_ = host->weak_from_this();

    // It unrolls from the pointer.
    const int start = place.isAbove ? place.pointer.y : place.menu.y;
    menuView_->setFrame(CGRect(place.menu.x, start, place.menu.width, 0));
    host->view()->addSubview(menuView_);
    UIView::animateWithDuration(OpenTime, [&] { menuView_->setFrame(place.menu.GetCGRect()); });
}

void ContextMenuView::close() {
    const std::shared_ptr<UIView> menu = menuView_;
    UIView* screen = menu ? menu->superview() : nullptr;
    takeDown();
    if (!screen) return;
    screen->addSubview(menu);
    const CGPoint middle = menu->center();
    UIView::animateWithDuration(
        CloseTime, [&] { menu->setFrame(CGRect(middle.x - 1, middle.y - 1, 0, 0)); },
        [menu](bool) { menu->removeFromSuperview(); });
}

void ContextMenuView::takeDown() {
    if (const auto sheet = std::exchange(actionSheet_, nullptr))
        sheet->dismissWithClickedButtonIndex(sheet->cancelButtonIndex(), false);
    if (!menuView_) return;
    std::exchange(menuView_, nullptr)->removeFromSuperview();
    std::exchange(pointerView_, nullptr)->removeFromSuperview();
    if (const auto host = host_.lock()) static_cast<BaseViewController&>(*host).setTransparentBgHidden();
}

void ContextMenuView::resetAllAttrsAndStyle(bool) {
    if (!menuView_ && !(actionSheet_ && actionSheet_->isVisible())) return;
    takeDown();
    // The device has turned: the menu comes back when its anchor has found its new place.
    RunLoop::main().callAfter(0, this, [this] {
        const JRef<View*> anchor = anchor_.get();
        if (anchor) scrollIntoSight(*anchor);
        showAt(anchor.get());
    });
}
