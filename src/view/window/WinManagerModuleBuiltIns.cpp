// Pages that belong to no app: alerts over the current screen, the toast, and the net-connect, download and
// push lists.
#include "conn/HttpResponseProgressInfo.h"
#include "event/EventManager.h"
#include "html/AlertPage.h"
#include "html/PageAlerts.h"
#include "html/PageGuests.h"
#include "html/ViewRoles.h"
#include "html/js/engine/JsCallBack.h"
#include "html/view/notices/NetConnentView.h"
#include "html/view/notices/TransmissionView.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/UIResponder.h"
#include "platform/views/UIWindow.h"
#include "view/download/DownLoadManager.h"
#include "view/push/PushManagerModule.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/EngineBridge.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr const char* NetConnectMarkup =
    "<html>\r\n<body>\r\n<netconnect/>\r\n</body>\r\n<menubar show =\"false\"></menubar></html>";
constexpr const char* ToastMarkup =
    "<html style='background-color:trans'><head><title show=\"false\">d</title></head><body "
    "style=\"background-color:trans\"><toast/></body><menubar show =\"false\"></menubar></html>";
constexpr int NetConnectWidth = 300;
constexpr int NetConnectHeight = 195;
constexpr const char* ShowPushList = "script:showpushlist";
constexpr const char* PreviewPageId = "previewpagecolseidentifier";

/// A toast goes with the screens of the app that it was shown over.
bool isOn(const std::shared_ptr<UIWindow>& window, const View& toast) {
    return window && toast.sysView && toast.sysView->superview() == window.get();
}

RectExt screenRect() {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    return {0, 0, static_cast<int>(screen.width), static_cast<int>(screen.height)};
}

/// Whether the alert's button offers the list of push messages.
bool offersPushList(const HtmlPage* page) {
    const auto* alert = dynamic_cast<const AlertPage*>(page);
    const auto* action = alert ? alert->nextActions.at<AttributeLink*>(0) : nullptr;
    return action && action->link->equals(ShowPushList);
}

std::string nextLinkOf(const AlertPage& alert) {
    const auto* action = alert.nextActions.at<AttributeLink*>(0);
    return action ? cText(action->link) : "";
}

std::string cancelLinkOf(const AlertPage& alert) {
    return alert.cancelLink ? cText(alert.cancelLink->link) : "";
}

/// Whether nobody waits for its answer: it only tells something, or its buttons lead on. Where an app behind
/// is led, the answer follows the link.
bool isAwaitedByNobody(const AlertPage& alert) {
    const bool isAnswerAwaited = alert.answer && nextLinkOf(alert).empty();
    return !alert.callBack && !isAnswerAwaited;
}

/// Whether the buttons of both lead the same app on.
bool leadTheSame(const AlertPage& one, const AlertPage& other) {
    return one.appId->equals(other.appId) &&
           ((!one.answer && !other.answer) || one.askerId->equals(other.askerId));
}

/// Whether the older alert, which is shown or waits, makes the new one needless. A page that repeats itself
/// would otherwise hold the user for ever, and one whose requests are all refused would lead on once for
/// each.
bool saysAsMuch(const HtmlPage* older, const AlertPage& alert) {
    const auto* other = dynamic_cast<const AlertPage*>(older);
    if (offersPushList(older) && offersPushList(&alert)) return true;
    const std::string next = nextLinkOf(alert);
    return other && isAwaitedByNobody(*other) && isAwaitedByNobody(alert) &&
           other->title->equals(alert.title) && other->message->equals(alert.message) &&
           nextLinkOf(*other) == next && cancelLinkOf(*other) == cancelLinkOf(alert) &&
           (next.empty() || leadTheSame(*other, alert));
}

}  // namespace

void WinManagerModule::showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
                                 const JRef<String*>& okAction, JsCallBack* callBack,
                                 const JRef<String*>& cancelAction, const AlertAnswer& answer,
                                 const JRef<String*>& askerId) {
    const JRef<JsCallBack*> kept = callBack;
    if (!message) return;
    JRef<AlertPage*> page = new AlertPage();
    page->alertType = static_cast<AlertType>(type);
    page->answer = answer;
    page->callBack = kept;
    if (askerId) page->askerId = askerId;
    if (okAction) page->nextActions.addElement(new AttributeLink(okAction, LinkTargetBlank));
    if (!isEmpty(cancelAction)) page->cancelLink = new AttributeLink(cancelAction, LinkTargetBlank);
    page->title = title ? title : String::nullString();
    page->message = message;
    for (int i = 0; i < popPages_.length(); i++)
        if (saysAsMuch(popPages_.at<HtmlPage*>(i), *page)) return;
    page->loadFromXhtml(Utils::createAlertString(type, title, message, newString("script:cancel")), false);
    if (const JRef<Window*> window = getActiveWindow()) page->themeName = window->themeName;
    page->layout();
    popPages_.addElement(page);
    if (type == AlertAsk && kept && kept->script)
        PageGuests::add(kept->script->getPage(), page.get(), [alert = page.get()] { alert->closePage(); });
    page->show();
}

void WinManagerModule::closePushOffer() {
    for (int i = popPages_.length() - 1; i >= 0; --i)
        if (HtmlPage* page = popPages_.at<HtmlPage*>(i); offersPushList(page)) page->closePage();
}

void WinManagerModule::createNCPage() {
    JRef<HtmlPage*> page = new HtmlPage();
    sysPages_[SysPageNetConnect].page = page;
    page->rect = screenRect().getCenterRect(NetConnectWidth, NetConnectHeight);
    page->centred = true;
    page->standardViewsForCentred = true;
    page->loadFromXhtml(newString(NetConnectMarkup), false);
}

void WinManagerModule::showSysPage(SysPage place) {
    SysPagePlace& one = sysPages_[static_cast<size_t>(place)];
    const auto top = getTopViewControllerWithinAllChildsIncludeSelf();
    const auto screen = std::dynamic_pointer_cast<BaseViewController>(top);
    if (!one.page || !screen) return;
    one.shown = true;
    one.page->setHostWindow(screen.get());
    one.page->layout(true);
    screen->view()->addSubview(one.page->getSysView());
    one.page->invalidate();
}

void WinManagerModule::createDLPage() {
    sysPages_[SysPageDownloads].page = new HtmlPage();
    reloadDLPage();
}

void WinManagerModule::reloadDLPage() {
    const JRef<HtmlPage*> page = sysPage(SysPageDownloads);
    if (!page) return;
    page->loadFromXhtml(DownLoadManager::getInstance()->reWriteXml(), false);
    if (const JRef<Window*> window = getActiveWindow()) page->appId = window->appId;
    page->onLoad();
    if (isSysPageShown(SysPageDownloads)) showSysPage(SysPageDownloads);
}

void WinManagerModule::showDownloads() {
    if (isShowingDownloads()) return;
    if (Screens::has(ScreenId::Downloads)) return EngineBridge::current().showDownloadView(false);
    if (sysPage(SysPageDownloads))
        reloadDLPage();
    else
        createDLPage();
    showSysPage(SysPageDownloads);
}

bool WinManagerModule::isShowingDownloads() const {
    return EngineBridge::current().isDownloadViewShown() || isSysPageShown(SysPageDownloads);
}

void WinManagerModule::showProgressOf(const DownLoadInfo& download) {
    if (!isSysPageShown(SysPageDownloads)) return;
    const JRef<View*> row =
        sysPage(SysPageDownloads)->getElementById(newString(std::to_string(download.number)));
    if (auto* shown = dynamic_cast<TransmissionView*>(row.get()))
        shown->setProgress(download.currentSize, download.totalSize);
    else
        reloadDLPage();  // it has just begun
}

void WinManagerModule::createPushListPage() {
    JRef<HtmlPage*> page = new HtmlPage();
    sysPages_[SysPagePushList].page = page;
    page->loadFromXhtml(PushManagerModule::instance()->getLocalPushList(), false);
}

void WinManagerModule::createProgressPage() {
    JRef<HtmlPage*> page = new HtmlPage();
    sysPages_[SysPageProgress].page = page;
    page->scriptsInPageBelow = true;
    page->progressFocus = true;
}

void WinManagerModule::processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info) {
    if (!sysPage(SysPageNetConnect)) createNCPage();
    const JRef<HtmlPage*> page = sysPage(SysPageNetConnect);
    if (!isSysPageShown(SysPageNetConnect) && page->getSysView()) page->getSysView()->removeFromSuperview();
    const JRef<View*> view = page->getSingleView(TagNetconnect);
    if (auto* indicator = dynamic_cast<NetConnentView*>(view.get()))
        indicator->processHttpResponseProgressInfo(info);
}

void WinManagerModule::closepreviewpage(const JRef<String*>& appId) {
    const bool isForFront = isEmpty(appId) || *appId == HomeAppId;
    const JRef<Window*> window = isForFront ? getActiveWindow() : findWindow(appId);
    for (int i = window ? window->getActivePageIndex() : -1; i >= 0; i--)
        if (HtmlPage& page = *window->pageAt(i); page.pageId->equalsIgnoreCase(PreviewPageId))
            page.closePage();
}

// ---- Toast

void WinManagerModule::createToastPage() {
    auto* toast = dynamic_cast<ToastRole*>(toastView_.get());
    if (toast && toast->isShowing() &&
        isOn(kestViewController::getInstance()->getVantroKeyWindow(), *toastView_))
        return toast->startAnew();
    closeToastPage();
    JRef<HtmlPage*> page = new HtmlPage();
    sysPages_[SysPageToast].page = page;
    page->closeOnOutsideTap = false;
    page->loadFromXhtml(newString(ToastMarkup), false);
    const JRef<View*> view = page->getSingleView(TagToast);
    if (view) toastView_ = view;
}

void WinManagerModule::showToastPage() {
    if (!sysPage(SysPageToast)) createToastPage();
    auto* toast = dynamic_cast<ToastRole*>(toastView_.get());
    if (!toast) return;
    toast->show();
    const auto view = toastView_->sysView;
    const auto window = kestViewController::getInstance()->getVantroKeyWindow();
    if (isSysPageShown(SysPageToast) || !view || !window || isOn(window, *toastView_)) return;
    view->removeFromSuperview();
    const auto top = getTopViewControllerWithinAllChildsIncludeSelf();
    sysPage(SysPageToast)->setHostWindow(dynamic_cast<BaseViewController*>(top.get()));
    // Only the toast fades: a screen that is exchanged as a whole takes no taps meanwhile.
    view->setAlpha(0);
    window->addOverScreens(view);  // a camera or the like would hide it until its time is over
    UIView::animateWithDuration(0.4, [&] { view->setAlpha(1); });
}

void WinManagerModule::closeToastPage() {
    auto* toast = dynamic_cast<ToastRole*>(toastView_.get());
    if (!toast || !toast->isShowing()) return;
    toast->stopToastTimer();
    if (toastView_->sysView) toastView_->sysView->removeFromSuperview();
    toast->setShowing(false);
}
