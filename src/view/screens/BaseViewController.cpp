#include "view/screens/BaseViewController.h"

#include "event/ViewEvents.h"
#include "html/view/containers/DialogView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/text/TabStop.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "platform/controls/UIButton.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/Display.h"
#include "platform/views/KeyAnswers.h"
#include "view/window/PagePicture.h"
#include "view/window/WinManagerModule.h"

namespace {

bool isLandscape(int orientation) {
    return orientation == UIInterfaceOrientationLandscapeRight ||
           orientation == UIInterfaceOrientationLandscapeLeft;
}

/// How the device is held; lying on a table it counts as the interface stands.
int heldOrientation() {
    const int device = UIDevice::currentDevice().orientation();
    return device >= 1 && device <= 4 ? device : UIApplication::sharedApplication().statusBarOrientation();
}

/// Turns the interface for a screen that bears only this way, and tells the pages how they stand.
void setDeviceOrientation(int orientation) {
    if (UIApplication::sharedApplication().statusBarOrientation() != orientation)
        Display::main().turnInterface(static_cast<UIInterfaceOrientation>(orientation));
    if (WinManagerModule* windows = WinManagerModule::instance())
        windows->setIsUIInterfaceOrientationLands(isLandscape(orientation));
}

/// A dialog lies over all of its page but what is in it.
bool isBelowDialog(const View& view) {
    const ArrayList& dialogs = *view.getPage()->getDialogViewsWhitchAreShowing();
    const View* const top = dialogs.at<View*>(dialogs.length() - 1);
    return top && viewAbove<DialogView>(view) != top;
}

/// The client's one VPN; made when a script first starts it.
std::unique_ptr<AuthHelper>& vpn() {
    static std::unique_ptr<AuthHelper> helper;
    return helper;
}

}  // namespace

BaseViewController::BaseViewController(Window* window) : window_(window) {}

BaseViewController::~BaseViewController() = default;

void BaseViewController::viewDidLoad() {
    view()->setBackgroundColor(UIColor::whiteColor());
}

CGSize BaseViewController::screenSize(int orientation) {
    const bool landscape = isLandscape(orientation);
    if (UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad)
        return landscape ? CGSize{1024, 748} : CGSize{768, 1004};
    const CGSize screen = UIScreen::mainScreen().bounds().size;
    const bool isLong = std::max(screen.width, screen.height) >= 568;
    if (landscape) return {isLong ? 568.0 : 480.0, 300};
    return {320, isLong ? 548.0 : 460.0};
}

void BaseViewController::viewWillAppear(bool) {
    const int held = heldOrientation();
    if (setland_ == AppPortrait) {
        setDeviceOrientation(UIInterfaceOrientationPortrait);
    } else if (setland_ == AppLandscape) {
        setDeviceOrientation(
            held == UIInterfaceOrientationLandscapeLeft ? held : UIInterfaceOrientationLandscapeRight);
    } else {
        setDeviceOrientation(held);
    }
    const int now = UIApplication::sharedApplication().statusBarOrientation();
    const CGSize size = screenSize(now);
    // The device may have been turned while the screen of another app was on top.
    const HtmlPage* page = window_ ? window_->pageAt(belowPopups()) : nullptr;
    const bool isPageOld = page && !page->isPopup && page->rect.width != size.width;
    if (Global::getGlobal()->getCurrentScreenSize() != size || isPageOld)
        resetSize({view()->frame().origin, size});
    isShow_ = true;
}

void BaseViewController::viewWillDisappear(bool) {
    const HtmlPage* top =
        topPage() && UIResponder::firstResponder() ? window_->getActivePage().get() : nullptr;
    if (top && top->getHostWindow() == this) typedInto = {top->focusedView, UITextInputMode::caret()};
}

void BaseViewController::typeOn() {
    // What an alert's answer has opened may lie over the control by now. A camera or the like gives it back.
    if (navigationController() && navigationController()->presentedViewController()) return;
    const TypedInto before = std::exchange(typedInto, {});
    const JRef<View*> view = before.control.get();
    auto* const control = dynamic_cast<TabStop*>(view.get());
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<HtmlPage*> page = control && windows ? view->getPage() : nullptr;
    // A script may have chosen another one meanwhile.
    const bool isStillMeant = page && page->focusedView.get() == view.get();
    if (!isStillMeant || !control->takesKeys() || page != windows->pageInFront() || isBelowDialog(*view))
        return;
    const bool isOpen = UIResponder::firstResponder();  // by a script
    control->startTyping();
    if (!isOpen) UITextInputMode::goOnAt(before.caret);
}

unsigned BaseViewController::supportedInterfaceOrientations() {
    if (Global::getGlobal()->isDemo()) return UIInterfaceOrientationMaskPortrait;
    switch (setland_) {
        case AppPortrait:
            return UIInterfaceOrientationMaskBothPortraits;
        case AppLandscape:
            return UIInterfaceOrientationMaskLandscape;
        default:
            return UIInterfaceOrientationMaskAll;
    }
}

bool BaseViewController::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) {
    if (Global::getGlobal()->isDemo()) return !isLandscape(orientation);
    return setland_ == AppBothOrientations || isLandscape(orientation) == (setland_ == AppLandscape);
}

UIInterfaceOrientation BaseViewController::preferredInterfaceOrientationForPresentation() {
    int orientation = heldOrientation();
    if (setland_ == AppLandscape && !isLandscape(orientation))
        orientation = UIInterfaceOrientationLandscapeLeft;
    if (setland_ == AppPortrait && isLandscape(orientation)) orientation = UIInterfaceOrientationPortrait;
    return static_cast<UIInterfaceOrientation>(orientation);
}

void BaseViewController::willRotateToInterfaceOrientation(UIInterfaceOrientation to, double) {
    WinManagerModule* windows = WinManagerModule::instance();
    if (windows) windows->setIsUIInterfaceOrientationLands(isLandscape(to));
    if (screenSize(to) != Global::getGlobal()->getCurrentScreenSize())
        resetSize({view()->frame().origin, screenSize(to)});
}

void BaseViewController::resetSize(const CGRect& area) {
    if (area.isEmpty()) return;
    const int covered = UIScreen::mainScreen().coveredByStatusBar();
    const CGRect frame(area.origin.x, covered > 0 ? covered : area.origin.y, area.size.width,
                       area.size.height);
    view()->setFrame(frame);
    if (gray_.button) gray_.button->setFrame({{0, 0}, area.size});
    Global::getGlobal()->setCurrentScreenSize(area.size);
    WinManagerModule* windows = WinManagerModule::instance();
    if (!windows) return;
    const int width = static_cast<int>(area.size.width), height = static_cast<int>(area.size.height);
    const bool landscape = windows->getIsUIInterfaceOrientationLands();
    windows->resizeCurrentPage(width, height, landscape);
    windows->resizePopPages(width, height, landscape);
    windows->resizeHomePages(width, height, landscape);
    renewPicture();
}

void BaseViewController::renewPicture() {
    const JRef<HtmlPage*> top = topPage();
    if (!top || !top->isPopup || top->getHostWindow() != this) return;
    // From the bottom up: each picture holds the pop-ups and dimming layers below it.
    BaseViewController* lower = nullptr;
    for (int i = belowPopups(); i <= window_->getActivePageIndex(); i++) {
        BaseViewController* host = window_->pageAt(i)->getHostWindow();
        if (!host) continue;
        host->view()->setFrame(view()->frame());
        if (host->gray_.button) host->gray_.button->setFrame(view()->bounds());
        if (lower) PagePicture::put(*host->view(), *lower->view());
        lower = host;
    }
}

// ---- Dimming layers

bool BaseViewController::show(Layer& layer, float alpha, View* fromView, UIView& on) {
    const bool isThere = layer.button && !layer.button->isHidden() && layer.button->superview() == &on &&
                         layer.fromView.get() == fromView;
    layer.fromView = fromView;
    if (!layer.button) {
        layer.button = std::make_shared<UIButton>();
        layer.button->addTarget(
            this, [this, &layer](UIControl&) { layerTapped(layer); }, UIControlEventTouchUpInside);
    }
    layer.button->setFrame({{0, 0}, Global::getGlobal()->getCurrentScreenSize()});
    layer.button->setBackgroundColor(UIColor::blackColor().colorWithAlphaComponent(alpha));
    layer.button->setHidden(false);
    if (!isThere) on.addSubview(layer.button);
    return !isThere;
}

bool BaseViewController::readyGrayBG(float alpha, View* fromView) {
    return show(gray_, alpha, fromView, *view());
}

void BaseViewController::setGrayBgHidden() {
    gray_.fromView = nullptr;
    if (gray_.button) gray_.button->setHidden(true);
}

void BaseViewController::dimAround(HtmlPage& popup) {
    readyGrayBG(popup.getPopPageBackGroundAlpha(), nullptr);
    view()->insertSubviewBelow(gray_.button, popup.getSysView().get());
}

void BaseViewController::readyTransparentBG(float alpha, View* fromView) {
    readyTransparentBG(alpha, fromView, view());
}

void BaseViewController::readyTransparentBG(float alpha, View* fromView,
                                            const std::shared_ptr<UIView>& showOnView) {
    show(transparent_, alpha, fromView, *showOnView);
    KeyAnswers::set(*transparent_.button, nullptr, [this] { layerTapped(transparent_); });
}

void BaseViewController::setTransparentBgHidden() {
    transparent_.fromView = nullptr;
    if (transparent_.button) transparent_.button->removeFromSuperview();
}

HtmlPage* BaseViewController::topPage() const {
    return window_ ? window_->pageAt(window_->getActivePageIndex()) : nullptr;
}

int BaseViewController::belowPopups() const {
    int index = window_->getActivePageIndex();
    while (index > 0 && window_->pageAt(index)->isPopup) index--;
    return index;
}

void BaseViewController::layerTapped(const Layer& layer) {
    if (const JRef<View*> view = layer.fromView.get()) {
        addSuddenArrival();                   // a double tap isn't meant for the next one below, too
        Global::getGlobal()->hideKeyBoard();  // the edit that ends may run a script
        view->onGrayBgClick();
    } else if (const JRef<HtmlPage*> page = topPage()) {
        // A touch that is surely outside the pop-up, wherever that stands.
        PenDownEvent outside(-1, -1);
        page->handleEvent(outside);
    }
}

// ---- VPN

static JRef<OaSetInfo*> serverOf(const Window* window) {
    return Global::getGlobal()->getServerOf(window ? window->appId : nullptr);
}

void BaseViewController::startvpn() {
    const JRef<OaSetInfo*> settings = serverOf(window_.get());
    if (!vpn())
        vpn() = std::make_unique<AuthHelper>(settings->vpnIp_->str(),
                                             static_cast<unsigned short>(settings->vpnPort_));
    vpn()->setDelegate(this);
    KEST_LOG(LogInfo, "startvpn");
    if (!isEmpty(settings->vpnName_) && !isEmpty(settings->vpnPassword_)) {
        vpn()->setUserNamePassword(settings->vpnName_->str(), settings->vpnPassword_->str());
        vpn()->loginVpn(ByPassword);
    } else if (!isEmpty(settings->vpnCertPassword_) && !isEmpty(settings->vpnCertFile_)) {
        startOtherAuth(ByCertificate);
    }
}

void BaseViewController::stopvpn() {
    if (vpn()) {
        vpn()->setDelegate(this);
        vpn()->logoutVpn();
    } else if (window_) {
        RunLoop::main().callAfter(0.5, this, [this] { callbackfun(0); });
    }
}

int BaseViewController::getSangforVpnStatus() {
    const int state = vpn() ? vpn()->queryAuthState() : AuthHelper::NoSession;
    if (state == 5) return 0;
    return state == 2 ? 2 : 1;
}

void BaseViewController::callbackfun(int outcome) {
    if (window_) vpncallback_.call({outcome});
}

void BaseViewController::onCallBack(int result, int authType) {
    KEST_LOG(LogInfo, "The VPN reports %d", result);
    switch (result) {
        case AuthStepDone:
            return startOtherAuth(authType);
        case LoggedOut:
            callbackfun(0);
            if (vpn()) vpn()->quitLogin();
            return vpn().reset();
        case InitFailed:
            return callbackfun(1);
        case AuthFailed:
            return callbackfun(2);
    }
}

void BaseViewController::startOtherAuth(int authType) {
    const JRef<OaSetInfo*> settings = serverOf(window_.get());
    if (authType == Authenticated) {
        callbackfun(0);
    } else if (authType == ByPassword && vpn()) {
        vpn()->setAuthParam("NamePasswordAuth.name", settings->vpnName_->str());
        vpn()->setAuthParam("NamePasswordAuth.password", settings->vpnPassword_->str());
        vpn()->loginVpn(ByPassword);
    } else if (authType == ByCertificate && vpn()) {
        vpn()->setAuthParam("CertAuth.Certs.P12File", settings->vpnCertFile_->str());
        vpn()->setAuthParam("CertAuth.Certs.PassWord", settings->vpnCertPassword_->str());
        vpn()->loginVpn(ByCertificate);
    } else if (const JRef<HtmlPage*> page = topPage()) {
        page->vpncallback(false);
    }
}
