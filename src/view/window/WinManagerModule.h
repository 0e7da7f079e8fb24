// Module 0: everything that is shown. It keeps a window for each open app, the built-in pages and the alerts
// that float over the screen, and hands each page event to the window that it concerns.
//
// WinManagerModule.cpp routes events and keeps the windows, WinManagerModuleFront.cpp decides what is in
// front, WinManagerModuleBuiltIns.cpp makes alerts, toast, progress and lists, WinManagerModuleApps.cpp opens
// and reloads apps.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "os/utils/Paths.h"
#include "view/screens/TypedInto.h"
#include "view/window/Window.h"

class AttributeLink;
class CloseApplicationEvent;
class ClosePushEvent;
class DownLoadInfo;
class GetImageRspEvent;
class HomeDesktop;
class HttpReqInfo;
class HttpResponseProgressInfo;
class OpenLinkEvent;
struct RequestFields;
class UIViewController;

/// The built-in pages and their places.
enum SysPage {
    SysPageHome = 0,
    SysPageNetConnect = 1,
    SysPageSwitcher = 3,
    SysPageDownloads = 5,
    SysPageToast = 7,
    SysPageProgress = 8,
    SysPagePushList = 9,
    SysPageCount = 11
};

class WinManagerModule : public Module, public Weakable {
  public:
    /// The module of the running client, or none before its modules are made.
    static WinManagerModule* instance();

    WinManagerModule();
    ~WinManagerModule() override;

    int getModuleId() override { return ModuleWindows; }
    int handleEvent(EventObj& event) override;

    // ---- Windows, the one opened last at the end.
    ArrayList& getWindows() { return windows_; }
    Window* windowAt(int index) const { return windows_.at<Window*>(index); }
    /// The window of the app; without an id the last one.
    JRef<Window*> findWindow(const JRef<String*>& appId) const;
    int indexOf(const Window& window) const;
    /// The pages of all apps, as they are now.
    std::vector<JRef<HtmlPage*>> openPages() const;
    /// An open page of any app by its running number.
    JRef<HtmlPage*> findPage(const JRef<String*>& uniqueId) const;
    /// The app in front, else the last one. A page asks its own window instead.
    JRef<Window*> getActiveWindow() const;
    /// The active window's page on top, or none.
    JRef<HtmlPage*> getActivePage() const;
    /// The page that the user sees; none while the client's own screens are in front.
    JRef<HtmlPage*> pageInFront() const;
    /// The app in front, or none while the client's own screens are seen.
    const WeakRef<Window>& front() const { return front_; }
    /// The one place that decides what is in front: an app's screens, or with none the client's own. All
    /// others stay below them. What holds for the app as a whole is in force from now on.
    void setFront(const JRef<Window*>& window);
    /// Ends the window's pages and takes it from the screen.
    void removeWindow(const JRef<Window*>& window);
    /// Whether the user works in another app than the one that has asked, which may have closed meanwhile.
    bool isAskerLeft(const HttpReqInfo& request) const;
    /// The page that has made the request, or none that is open.
    JRef<HtmlPage*> askerOf(const RequestFields& request) const;
    /// For a later look whether the user has turned to another app since. If a page behind has made the
    /// request, its app counts as seen.
    JRef<Object*> seenNow(const HttpReqInfo* request = nullptr) const;
    /// Runs what is to be said about the request: at once, or when the user is back where it was asked for.
    void tellWhereAsked(const JRef<HttpReqInfo*>& request, std::function<void()> tell);
    /// The same for what the user hears when he sees that app, which takes it along when it ends first.
    void tellInApp(const JRef<String*>& appId, std::function<void()> tell);
    /// What still waits for its app is told to nobody.
    void forgetUntold();
    /// After the last page of a visit, which began as an event brought the app to the front: shows what was
    /// seen before. False when that is gone, or when the user stays in the app.
    bool leadBackFrom(HtmlPage& page);
    /// Whether such an event has led the user to that page.
    static bool isOnVisit(const HtmlPage& page);
    /// The page belongs to the visit of that other one, as all do that open above it.
    static void joinVisit(HtmlPage& page, HtmlPage& other);
    /// What this page has asked for comes to the front though it closes now, unless something else does so
    /// first: an alert that the user has answered, or a page such as a login that led back to what was seen
    /// before.
    void leadOnFrom(HtmlPage& page);
    /// The client is left: all pages hear of it while everything that they may ask is still there.
    void endPages();

    // ---- Pages and apps.
    int handleOpenPage(OpenPageEvent& event);
    int openSysPage(int place);
    int handlePopPage(PopupPageEvent& event);
    int handleOpenLinkEvent(OpenLinkEvent& event);
    int handleScrollPageEvent(ScrollPageEvent& event);
    void handleGetImageRsp(GetImageRspEvent& event);
    void handleClosePushEvent(ClosePushEvent& event);
    void processShake(ShakeEvent& event);
    /// Opens an installed app at its home page. The flag goes to the desktop, which is asked for other ids.
    /// What a page of an app behind another one opens stays behind, too.
    bool openApp(const JRef<String*>& appId, bool flag, const JRef<String*>& askingPage = nullptr,
                 const JRef<HashMap*>& sessions = nullptr);
    /// What it was opened with is for the page that comes after a login, or after a step that shows nothing.
    void keepTexts(const JRef<String*>& appId, const JRef<HashMap*>& texts);
    /// Shows an open app as it was left. False when it isn't open.
    bool switchToApp(const JRef<String*>& appId);
    int reloadApp(const JRef<String*>& appId, const JRef<HashMap*>& sessions = nullptr);
    /// Runs a command of the download list's page: what follows "script:".
    int doDownLoadScript(const JRef<String*>& command);
    void setHomeView(HomeDesktop* desktop) { homeView_ = desktop; }

    // ---- Alerts and built-in pages.
    void showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
                   const JRef<String*>& okAction, JsCallBack* callBack, const JRef<String*>& cancelAction,
                   const AlertAnswer& answer, const JRef<String*>& askerId = nullptr);
    ArrayList& getPopPages() { return popPages_; }  // the alerts that are shown
    /// One of a script, a server or the client that nobody has answered yet.
    bool isAlertShown() const;
    /// As an alert comes, or a field opens behind one: who types doesn't mean to answer it.
    void interruptTyping();
    /// After the last alert: the field that has lost the keyboard has it again.
    void goOnTyping();
    /// Closes the question whether to read new messages.
    void closePushOffer();
    HtmlPage* sysPage(SysPage place) const { return sysPages_[place].page.get(); }
    bool isSysPageShown(SysPage place) const { return sysPages_[place].shown; }
    void createNCPage();
    void createDLPage();
    /// Writes the list of downloads anew where it is open.
    void reloadDLPage();
    /// Shows the list of downloads: the screen for it, or a page where the client has no such screen.
    void showDownloads();
    bool isShowingDownloads() const;
    /// A download has come further: moves its bar on the page of downloads.
    void showProgressOf(const DownLoadInfo& download);
    void createPushListPage();
    /// Puts a built-in page over the screen on top.
    void showSysPage(SysPage place);
    void hideSysPage(SysPage place) { closeSysPage(place); }
    void createProgressPage();
    void createToastPage();
    void showToastPage();
    void closeToastPage();
    const JRef<View*>& toastView() const { return toastView_; }
    void processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info);
    /// Closes the document previews of an app; for the client itself, those of the one in front.
    void closepreviewpage(const JRef<String*>& appId);

    // ---- Screens.
    /// What fills the client's own window.
    std::shared_ptr<UIViewController> getNavigationController() const;
    /// The screen over which others are presented.
    std::shared_ptr<UIViewController> getTopViewControllerWithinAllChildsIncludeSelf() const;

    // ---- Size and orientation.
    void resizeHomePages(int width, int height, bool landscape);
    void resizePopPages(int width, int height, bool landscape);
    void resizeCurrentPage(int width, int height, bool landscape);
    /// An AppOrientation.
    int getIsSupportLand(const JRef<String*>& appId) const;
    /// Turns the device upright for an app that knows nothing else.
    void tryTurnDeviceOrientationIfNeed(const JRef<String*>& appId);
    bool getIsUIInterfaceOrientationLands() const { return landscape_; }
    void setIsUIInterfaceOrientationLands(bool landscape) { landscape_ = landscape; }

    // ---- The animations of pages that choose none.
    SwitchPageAnimationOptions getEnterPageAnimationOption() const { return enterAnimation_; }
    void setEnterPageAnimationOption(SwitchPageAnimationOptions option) { enterAnimation_ = option; }
    SwitchPageAnimationOptions getClosePageAnimationOption() const { return closeAnimation_; }
    void setClosePageAnimationOption(SwitchPageAnimationOptions option) { closeAnimation_ = option; }

  private:
    struct SysPagePlace {
        JRef<HtmlPage*> page;
        bool shown = false;
    };
    int handleClosePage(ClosePageEvent& event);
    int handleCloseApplication(const CloseApplicationEvent& event);
    void handlePushNews(onPushcallbackEvent& event);
    bool closeFloatingPage(const JRef<String*>& pageId);
    int closeApplication(const JRef<String*>& appId);
    void closeSysPage(int place);
    /// What the app's old pages wait for isn't for whoever uses it from now on.
    void forgetAwaited(const JRef<String*>& appId);
    /// Makes the app's window, on the screen or behind what is seen: above what the user saw when he asked
    /// for it, or below all.
    JRef<Window*> openWindow(const JRef<String*>& appId, bool inFront = true,
                             const JRef<Object*>& askedOver = nullptr);
    /// Whether the user sees the app of the page that has asked, also when that has closed. If there is none,
    /// because he has asked himself or has ended it: whether he has turned to another app since.
    bool isAskedInFront(const JRef<String*>& pageId, const JRef<String*>& appId,
                        const JRef<Object*>& askedOver = nullptr) const;
    /// Apps that the user has asked for over this one, or over the client's own screens, and that have come
    /// while another one was in front: he hasn't seen them yet.
    std::vector<JRef<Window*>> comeOver(const JRef<Window*>& app) const;
    /// Shows an open app again, or the client's own screens; the app that was seen stays open below.
    void bringToFront(const JRef<Window*>& window);
    /// What was to be told in the app goes with it, unless it is about a request, which may outlive it.
    void appClosed(const JRef<String*>& appId);
    /// Another app is in front, or the client's own screens: what was kept for them is told.
    void followFront();
    /// The window that shows these screens; none for the client's own.
    JRef<Window*> windowOf(const std::shared_ptr<UIViewController>& screens) const;

    ArrayList windows_;
    WeakRef<Window> front_;
    int turns_ = 1;
    /// A link has brought the app to the front, and the visit begins with the page that it leads to.
    struct {
        JRef<String*> askerId;  // in whose name that comes: the link, or a question that has come first
        JRef<Object*> cameFrom;
    } awaitedVisit_;
    struct Untold {
        JRef<String*> appId;
        std::function<bool()> isThere;  // where it is to be told
        std::function<void()> tell;
        JRef<HttpReqInfo*> request;  // that it is about
    };
    void tellWhen(Untold one);
    std::vector<Untold> untold_;
    /// The uniqueIds of a page and its members, until something else comes to the front; see leadOnFrom.
    std::vector<JRef<String*>> leadsOn_;
    std::map<std::string, JRef<HashMap*>> textsToCome_;  // by app; see keepTexts
    ArrayList popPages_;
    TypedInto typedInto_;  // when an alert came
    std::array<SysPagePlace, SysPageCount> sysPages_;
    JRef<View*> toastView_;  // plays the ToastRole
    HomeDesktop* homeView_ = nullptr;
    bool landscape_ = false;
    SwitchPageAnimationOptions enterAnimation_ = 0;
    SwitchPageAnimationOptions closeAnimation_ = 0;
};
