// Where a page's native view stands, and how its views are laid out and redrawn again.
#include "html/HtmlPage.h"
#include "html/KeyboardRoom.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/menus/MenuItemView.h"
#include "markup/HtmlIds.h"
#include "os/base/Logger.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/UIScreen.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/CALayer.h"
#include "platform/views/KeyAnswers.h"
#include "view/window/WinManagerModule.h"

namespace {

struct SizeBefore {
    CGSize size;  // the page had it until it got the one it has now
};

using Turns = std::vector<std::pair<std::shared_ptr<UIScrollView>, UIScrollView::Turn>>;

void beginTurns(const std::shared_ptr<UIView>& view, bool isBack, Turns& turns) {
    if (const auto scroll = std::dynamic_pointer_cast<UIScrollView>(view);
        scroll && !scroll->followsSelection()) {
        turns.emplace_back(scroll, scroll->beginTurn());
        if (!isBack) turns.back().second.to.reset();
    }
    for (const auto& inside : view->subviews()) beginTurns(inside, isBack, turns);
}

}  // namespace

void HtmlPage::layout(bool createViews) {
    PendingLayout::flush();
    const AppUnits::Use own(units());
    const int covered = noStatusBarOffset ? 0 : UIScreen::mainScreen().coveredByStatusBar();
    const CGRect frame(centred ? 0 : rect.x, centred ? 0 : rect.y + covered, rect.width, rect.height);
    if (!nativeView) {
        nativeView = std::make_shared<SysblockView>(frame);
        if (isPopup && closeOnOutsideTap)
            KeyAnswers::set(*nativeView, [page = WeakRef<HtmlPage>(this)](const std::string& key) {
                const JRef<HtmlPage*> kept = page.get();
                if (kept && key != "Escape")
                    return kept->rootView && MenuItemView::takeKey(*kept->rootView, key);
                if (kept) kept->closePage();
                return true;
            });
    } else {
        nativeView->setFrame(frame);
        state<KeyboardRoom>().shift = 0;
        if (nativeView->bgimageview()) nativeView->bgimageview()->setFrame(frame);
    }
    nativeView->setWnd(this);
    nativeView->setContentSize({static_cast<CGFloat>(rect.width), static_cast<CGFloat>(rect.height)});
    nativeView->setBackgroundColor(isPopup ? UIColor::clearColor() : UIColor::blackColor());
    if (isPopup) {
        if (!showScrollIndicator) nativeView->setShowsVerticalScrollIndicator(false);
    }
    if (!rootView) return;
    rootView->setSize(rect.width, rect.height, SizeNotSet, SizeNotSet);
    if (createViews && (!centred || standardViewsForCentred)) rootView->createSysView();
    layoutDialogs();
}

void HtmlPage::layoutDialogs() {
    for (int i = 0; i < shownDialogs->length(); i++) {
        if (auto* dialog = dynamic_cast<BlockView*>(shownDialogs->at<View*>(i))) dialog->layoutAgain();
    }
}

void HtmlPage::resetPageSize(int width, int height, bool landscape) {
    if (isPopup) {
        const RectExt before = rect;
        setPopPageRectByOrgionStyle(width, height, landscape);
        // Else what it says as it is shown would be said again with each box over it.
        if (!(rect == before)) setNeedsLayout(false);
    } else if (rect.width != width && rect.height != height) {
        rect.width = width;
        rect.height = height;
        setNeedsLayout(false);
        onResize();
    }
}

void HtmlPage::setNeedsLayout(bool resetHdivs) {
    const AppUnits::Use own(units());
    const CGSize size(rect.width, rect.height);
    Turns turns;
    if (nativeView && rootView && nativeView->frame().size != size) {
        const CGSize before = std::exchange(state<SizeBefore>().size, nativeView->frame().size);
        beginTurns(nativeView, size == before, turns);
    }
    if (!inPageGroup) {
        if (!rootView) return;
        rootView->setIsNeedLayoutSubViews(true);
        rootView->resetAllAttrsAndStyle(false);
    }
    layout(true);
    for (const auto& [scroll, turn] : turns) scroll->endTurn(turn);
    if (resetHdivs) {
        const JRef<View*> body = getSingleView(TagBody);
        if (auto* block = dynamic_cast<BlockView*>(body.get())) block->resetHdivPosion();
    }
    needsDisplay = true;
    if (getSysView()) getSysView()->setNeedsDisplay();
}

void HtmlPage::invalidate() {
    if (!getSysView()) {
        KEST_LOG(LogDebug, "error in HtmlPage::invalidate()");
        return;
    }
    getSysView()->setNeedsDisplay();
    if (rootView) rootView->drawSubview();
}

bool HtmlPage::isSeenThrough() const {
    const auto isClear = [](unsigned colour) { return colour >> 24 == 0; };
    return isClear(backgroundColour) && (!rootView || isClear(rootView->backgroundColor));
}

AppUnits HtmlPage::units() const {
    return window ? window->units : AppUnits::inForce();
}

JRef<Window*> HtmlPage::appWindow() const {
    if (window) return window.get();
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? windows->getActiveWindow() : nullptr;
}

void HtmlPage::BeginePrefence(bool) {
    preferenceOpen_ = true;
}

void HtmlPage::addSomeViewToRefreshViews(const JRef<View*>& view) {
    if (view) PendingLayout::add(*view, true);
}

void HtmlPage::removeSomeViewFromRefreshViews(const JRef<View*>& view) {
    if (view) PendingLayout::remove(*view);
}

void HtmlPage::EndPrefence(bool) {
    if (std::exchange(preferenceOpen_, false)) PendingLayout::resume(*this);
}

RectExt HtmlPage::getLeftContainerRectWithNoMargin() {
    const WinManagerModule* windows = WinManagerModule::instance();
    if (!hasLeftContainer || !windows || !windows->getIsUIInterfaceOrientationLands()) return {};
    const JRef<View*> container = getSingleView(TagLeftcontainer);
    if (!container || !container->isDisplayed()) return {};
    if (container->rect.width == 0 && container->rect.height == 0) return {};
    return container->getViewRectNoMargin();
}
