// One open app: the stack of its pages, the navigation controller that shows them, the app's configuration
// and theme, and what its scripts keep while it is open.
//
// Window.cpp holds the stack and the sessions, WindowPages.cpp opens and closes pages, WindowAnimations.cpp
// moves them, WindowConfig.cpp reads the configuration.
#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "html/HtmlPage.h"
#include "os/global/AppDataInfo.h"
#include "platform/loop/RunLoop.h"

class ClosePageEvent;
class Element;
class ImageExt;
class KestNavigationControllerViewController;
class OpenPageEvent;
class PnsPushMsgInfo;
class PopupPageEvent;
class RefreshEvent;
class ShakeEvent;
class UIImageView;
class onPushcallbackEvent;

class Window : public Object {
  public:
    explicit Window(const JRef<String*>& app);
    ~Window() override;
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // ---- The app and its configuration (config.xml).
    const JRef<String*> appId;
    int orientationMode = AppPortrait;  // an AppOrientation
    JRef<String*> version;
    JRef<String*> osVersion;
    JRef<String*> appName;
    JRef<String*> date;
    JRef<String*> homePageSrc;
    JRef<String*> pushPageSrc;
    JRef<String*> faultConfigSrc;
    JRef<String*> pageNoExistSrc;
    JRef<String*> themeName;
    JRef<ThemeInfo*> themeInfo;
    AppUnits units;

    // ---- Its state.
    JRef<ArrayList*> pages;  // of HtmlPage, the one on top last
    JRef<HashMap*> stringSessions;
    JRef<HashMap*> arraySessions;
    JRef<HashMap*> openedFor;             // those of stringSessions that other apps have brought
    std::set<std::string> capturedFiles;  // see CapturedFiles::keepFor
    bool isEnding = false;    // its pages are leaving: what their scripts still open has no place any more
    bool isStarting = false;  // anew: its home page is on its way
    bool isOutdated = false;  // is to start anew when it is seen again
    int turn = 0;             // the user has turned to the app with the highest one last; 0: not seen yet
    WeakRef<Window> opener;   // the app that has asked for this one, or over which it has come

    /// Drops pages and sessions and reads the configuration again.
    void reset();
    void takeTexts(const JRef<HashMap*>& ofAnotherApp);

    /// The page on top, or the one that its page group shows; none without pages.
    JRef<HtmlPage*> getActivePage() const;
    /// The same without a server's alerts over it, which stay until they are read.
    JRef<HtmlPage*> getPageBelowAlerts() const;
    int getActivePageIndex() const { return pages->length() - 1; }
    /// Of the page, or of the page group that holds it; -1 when it isn't here.
    int getPageIndex(HtmlPage* page) const;
    HtmlPage* pageAt(int index) const { return pages->at<HtmlPage*>(index); }
    /// Once a page has come in, unless its scripts have closed it already: its end decides then.
    void takePlace(HtmlPage& page);
    /// Once a page has come in, or has ended before: if it takes another's place, that one ends. It is the
    /// one below it, or, if this is a pop-up over the one that asked, such as a wheel for a date, or has
    /// closed by itself meanwhile, that one.
    void dropReplacedBy(HtmlPage& page);
    /// The page below, but not one whose place this one is still taking.
    HtmlPage* openerOf(HtmlPage& page) const;
    /// The page that the link leads to, if the user has it before him; pop-ups may lie over it.
    HtmlPage* pageShownAt(const JRef<String*>& link) const;
    /// Whether the user has gone on from that page to another one: pop-ups don't count. What it does by
    /// itself then, as by a timer, mustn't touch the one that is in use.
    bool isLeftBehind(HtmlPage& page) const;
    const std::shared_ptr<KestNavigationControllerViewController>& getSysView() const {
        return navController_;
    }
    JRef<ImageExt*> getImage();
    bool isDefaultDp() const { return units.defaultDp; }

    // ---- Events, handed on by the window module.
    /// 0 when a page is shown, 1 for a report page, -1 when none was kept.
    int handleOpenPageEvent(OpenPageEvent& event);
    /// 1 when it is shown, -1 when its markup can't be read.
    int handlePopPageEvent(PopupPageEvent& event);
    int handleClosePageEvent(ClosePageEvent& event);
    int handleRefreshEvent(RefreshEvent& event);
    int handleShakeEvent(ShakeEvent& event);
    /// Whether the page on top has a function for them ("onpush"), or the one whose menu lies over it.
    bool takesPushMessages() const { return bool(pushListener()); }
    /// 1 when a page takes it, at once or as soon as it has loaded; else 0.
    int handlePushbackEvent(onPushcallbackEvent& event);
    /// Of several pages with that id the one there, one of the pop-ups over it, or the nearest below: a page
    /// may be opened again above itself.
    JRef<HtmlPage*> nearestPage(const JRef<String*>& pageId, int from) const;
    /// Closes the pages above the nearest one with that id.
    void goHtmlPageById(const JRef<String*>& pageId);
    /// Closes all pages above the app's first one.
    void goFirstPage();
    void resizePageByIndex(int index);
    /// Ends the page below the one on top, whose place that one has taken.
    void closePageBelowTop();
    /// Whether a view of that page has opened the one above it: a menu, a panel for a date, a chart's
    /// preview.
    static bool isPanelOf(HtmlPage& page, const HtmlPage& above);
    /// Ends a page and takes it with its screen out of the window, and so the menus and panels over it.
    /// Answers its place.
    int dropPage(int index);
    /// Ends all of them, the one on top first.
    void dropPages();

    /// A page has come in: it loads, and starts unless another one covers it already.
    void startPage(const JRef<HtmlPage*>& page);
    /// What happens in an app behind another one leaves that its keyboard and its messages.
    bool isInFront() const;
    /// What a page wants to show over the screen comes at once, or when the page has come in and the user is
    /// back in this app. Of all that has been asked for meanwhile only the last comes, and none for a page
    /// that has closed.
    void showInFront(HtmlPage& asker, std::function<void()> show);
    /// This app has come to the front, or one of its pages has come in.
    void showAwaited();
    /// Whether it is to run: its app is in front, and no page above it puts it to sleep.
    bool isSeen(HtmlPage& page) const;
    /// Stops the pages that are covered now, or all, as another app comes to the front.
    void stopPages(bool onlyCovered);
    /// Before a page is shown, which joins the visit of the one below. False when a script that has heard of
    /// it has closed that page.
    bool stopCoveredBy(HtmlPage& page);
    /// Starts those that have come to light.
    void startSeen();

    // ---- Configuration and theme.
    /// "land", "port", "padland_phoneport" and "padport_phoneland" as an AppOrientation.
    static int orientationByName(const JRef<String*>& name, int defaultOrientation);
    /// Makes the table in which the app keeps its values; the client's own app has none.
    static void createAppInfoTable(const JRef<String*>& appId);
    void getAppInfo();
    void reloadFaultConfig();
    void loadTheme();
    /// A value that the app keeps between runs. Empty: none is stored; "APPINFO_SET_NULL": an empty one is.
    JRef<String*> getappinfobyekey(const JRef<String*>& key);
    bool setappinfobyekey(const JRef<String*>& key, const JRef<String*>& value);
    /// The theme that was chosen for the app.
    JRef<String*> getCdf();
    /// Stores the theme and opens the app anew in it.
    bool setCdf(const JRef<String*>& theme);

  private:
    /// Whose place a page takes that is still coming in.
    struct Replaced {
        WeakRef<HtmlPage> below, asker;
    };
    /// An answer that closes before it is seen may only tell what is wrong: it leaves the form. The page that
    /// it leads to, also by way of an alert, takes the form's place.
    struct Left {
        JRef<String*> byId;
        Replaced place;
    };
    /// What is left of pages that were closed together.
    struct Closed {
        std::shared_ptr<UIImageView> picture;  // moves away in the page's place
        SwitchPageAnimationOptions animation = 0;
        bool wasPushPage = false;
        bool wasOnTop = false;
    };
    void dropReplaced(const WeakRef<HtmlPage>& below, const WeakRef<HtmlPage>& asker);
    JRef<HtmlPage*> pushListener() const;
    /// The page that was coming in has loaded, or has closed before.
    void tellEarlyNews();
    std::shared_ptr<BaseViewController> newController();
    void replacePushPage(OpenPageEvent& event);
    bool resumePushList(const JRef<String*>& id);
    bool load(const JRef<HtmlPage*>& page, const JRef<HtmlDocument*>& document);
    /// Takes a page with its screen out of the window, as it is.
    JRef<HtmlPage*> removePage(int index);
    bool handlePopPage(const JRef<HtmlDocument*>& document, const JRef<HtmlPage*>& page);
    /// Tells a new page where it belongs.
    void adopt(HtmlPage& page, const JRef<String*>& folder, const JRef<HashMap*>& params);
    int openAlert(OpenPageEvent& event, const HtmlDocument& document, bool isLate, int appOrientation,
                  const std::shared_ptr<BaseViewController>& controller);
    int handleReportPageEvent(const JRef<HtmlPage*>& page);
    void show(const JRef<HtmlPage*>& page, OpenPageEvent& event, const Element& root, int appOrientation,
              const std::shared_ptr<BaseViewController>& controller);
    int refusePopup(const JRef<HtmlPage*>& page, const JRef<HtmlPage*>& below, bool takesItsPlace);
    void close(int index, Closed& closed);
    void tellServerOfExit(const JRef<String*>& app);
    void onSomePagesClosed(Closed& closed, bool keepsPageBelowAsleep);
    /// Whether this is the last page of the app that the client starts with, which asks whether to leave.
    bool asksToLeave(HtmlPage& page);
    void showPageWithAnimal(const JRef<HtmlPage*>& page, bool closePrevious,
                            const std::shared_ptr<BaseViewController>& controller,
                            const WeakRef<HtmlPage>& asker = {});
    void showAtOnce(const JRef<HtmlPage*>& page, bool closePrevious,
                    const std::shared_ptr<BaseViewController>& controller);
    void fadeIn(HtmlPage& page, SwitchPageAnimationOptions animation,
                const std::shared_ptr<BaseViewController>& controller);
    void slideIn(const JRef<HtmlPage*>& page, SwitchPageAnimationOptions animation,
                 const std::shared_ptr<BaseViewController>& controller);
    void closePageWithAnimal(const Closed& closed, bool startsPageBelow);
    /// Starts a page that has come in or to light. Touches are dropped while pages move, so nobody could
    /// leave those that open each other as soon as they start: after some of them, each rests for a moment
    /// before.
    void startInTurn(const JRef<HtmlPage*>& page, const std::function<void()>& start);

    int hurried_ = 0;           // pages that have come one after the other, faster than a user leads on
    RunLoop::CallId calm_ = 0;  // finds that the last one has stayed
    WeakRef<HtmlPage> closesLast_;
    Left left_;
    std::vector<JRef<PnsPushMsgInfo*>> earlyNews_;  // for a page that hasn't loaded yet
    std::function<void()> awaited_;                 // shows what has been asked for behind another app
    std::shared_ptr<KestNavigationControllerViewController> navController_;
};
