#include "view/screens/ScreenUtils.h"

#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "html/ViewRoles.h"
#include "html/view/notices/StatusBarNotificationCenter.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "platform/device/Language.h"
#include "platform/device/UIApplication.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/UIWindow.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"
#include "view/window/WinManagerModule.h"

bool Utils::isSystemUseEnglish() {
    return Language::spoken() != "zh";
}

int Utils::getActualHorW(float a, float b, bool) {
    CGSize size = UIScreen::mainScreen().applicationFrame().size;
    const WinManagerModule* windows = WinManagerModule::instance();
    if (windows && windows->getIsUIInterfaceOrientationLands()) std::swap(size.width, size.height);
    if (a == 0) return static_cast<int>(size.height);
    return b == 0 ? static_cast<int>(size.width) : 0;
}

int Utils::getSysBarHeight() {
    const CGSize bar = UIApplication::sharedApplication().statusBarFrame().size;
    return static_cast<int>(std::min(bar.width, bar.height));
}

void Utils::postMessageToStatus(const std::string& message, bool autoHide) {
    StatusBarNotificationCenter::getInstance()->postMessage(message, autoHide);
}

void Utils::setAccelerometerStatus(bool on) {
    kestViewController::getInstance()->setAccelerometerStatus(on);
}

void Utils::presentViewController(const std::shared_ptr<UIViewController>& over,
                                  const std::shared_ptr<UIViewController>& screen, bool animated) {
    Global::getGlobal()->setwaiteforprent(true);
    over->presentViewController(screen, animated, [screen] {
        Global::getGlobal()->setTopVc(screen);
        Global::getGlobal()->setwaiteforprent(false);
    });
}

static void presentNow(const std::shared_ptr<UIViewController>& screen, const WeakRef<HtmlPage>& asker) {
    const auto& root = kestViewController::getInstance();
    const auto window = root->getVantroKeyWindow();
    if (!window || !window->rootViewController()) return;
    const auto top = window->rootViewController()->topmostPresentedViewController();
    if (!top->isBeingPresented() && !top->isBeingDismissed()) {
        window->endEditing(true);
        return top->presentViewController(screen, true);
    }
    RunLoop::main().callAfter(0.1, root.get(), [screen, asker] {
        if (!asker.isGone()) Utils::presentOnTop(screen, asker.get());
    });
}

bool Utils::isInFront(const HtmlPage& page) {
    return !page.window || page.window->isInFront();
}

void Utils::showInFront(HtmlPage* asker, std::function<void()> show) {
    if (asker && asker->window)
        asker->window->showInFront(*asker, std::move(show));
    else
        show();
}

void Utils::presentOnTop(const std::shared_ptr<UIViewController>& screen, HtmlPage* asker) {
    if (PageGuests::hasClosed(asker)) return;
    PageGuests::add(asker, screen.get(), [weak = std::weak_ptr(screen)] { dismissLater(weak); });
    showInFront(asker, [screen, page = WeakRef<HtmlPage>(asker)] { presentNow(screen, page); });
}

void Utils::dismissLater(const std::weak_ptr<UIViewController>& screen) {
    RunLoop::main().post([screen = screen.lock()] {
        UIViewController* below = screen ? screen->presentingViewController() : nullptr;
        if (below && !screen->isBeingDismissed()) below->dismissViewControllerAnimated(false);
    });
}

void Utils::dismissViewControllerAnimated(const std::shared_ptr<UIViewController>& over, bool animated) {
    over->dismissViewControllerAnimated(animated, [] { Global::getGlobal()->setTopVc(nullptr); });
}

bool Utils::isOnlySupportPortOrientation() {
    const WinManagerModule* windows = WinManagerModule::instance();
    auto top = windows ? windows->getTopViewControllerWithinAllChildsIncludeSelf() : nullptr;
    if (!top) top = Global::getGlobal()->getTopVc();  // a page may lie over that one
    if (UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad) return false;
    for (const ScreenId screen : {ScreenId::Recorder, ScreenId::RecordList, ScreenId::NativeStore,
                                  ScreenId::WifiTransfer, ScreenId::Downloads})
        if (Screens::isScreen(top.get(), screen)) return true;
    return false;
}

CGRect Utils::getScreenRectOfView(const JRef<View*>& view, HtmlPage* page) {
    if (!view) return {};
    std::shared_ptr<UIView> reference;
    if (page && page->getHostWindow()) {
        reference = page->getHostWindow()->view();
    } else if (const auto window = kestViewController::getInstance()->getVantroKeyWindow()) {
        reference = window->rootViewController()->view();
    }
    PointExt place;
    const std::shared_ptr<UIView> native = view->getSuperViewAndLocation(place);
    const PointExt scrolled = view->GetContentOffSet();
    CGRect area(place.x + scrolled.x, place.y + scrolled.y, view->rect.width, view->rect.height);
    area.origin = native ? native->convertPointToView(area.origin, reference.get()) : CGPoint();
    // Views with several parts say which one was tapped.
    if (auto* role = dynamic_cast<TappedPartRole*>(view.get())) {
        const RectExt part = role->tappedPart();
        area = {area.origin.x + part.x, area.origin.y + part.y, static_cast<CGFloat>(part.width),
                static_cast<CGFloat>(part.height)};
    }
    return area;
}

CGRect Utils::rectOfFocusedView() {
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<Window*> window = windows ? windows->getActiveWindow() : nullptr;
    JRef<HtmlPage*> page = window ? window->getActivePage() : nullptr;
    if (!page) return {};
    const View* focused = page->focusedView.get();
    if (page->isPopup && focused && focused->getTagType() == TagMenuitem)
        page = window->pageAt(window->getPageIndex(page.get()) - 1);
    return page ? getScreenRectOfView(page->focusedView.get(), page.get()) : CGRect();
}
