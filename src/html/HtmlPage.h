// One open page of an app: its document, the tree of views made from it, its script context and style sheet,
// and how it stands among the other pages. A window makes it, fills in where it came from, loads it with one
// of the load operations and leads it through its life: onLoad, onStop, onResume, onDestory.
//
// HtmlPage.cpp loads, HtmlPageLife.cpp runs the life, HtmlPageLayout.cpp lays out and redraws,
// HtmlPageLinks.cpp follows links and takes events, HtmlPageSwipes.cpp turns between pages by a swipe,
// HtmlPageDialogs.cpp places pop-ups and dialogs, HtmlPageData.cpp keeps what scripts save.
//
// A feature adds no field here: it keeps its own in page.state<ItsState>().
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <typeinfo>
#include <vector>

#include "event/Module.h"
#include "html/PageLinks.h"
#include "html/ViewRegister.h"
#include "os/base/ByteStream.h"
#include "os/base/HashMap.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"
#include "os/global/AppUnits.h"
#include "os/graphics/Geometry.h"
#include "platform/base/NSData.h"
#include "platform/base/WeakRef.h"

class AttributeLink;
class BaseViewController;
class DomElement;
class DrawEvent;
class Element;
class HtmlDocument;
class JScript;
class MyStyle;
class PenDownEvent;
class RefreshEvent;
class ScriptValue;
class ScrollPageEvent;
class SysblockView;
class ThemeInfo;
class UIView;
class UIViewController;
class View;
class Window;

/// One of os/utils/Animations.h; 0 is none.
using SwitchPageAnimationOptions = unsigned;

/// An array that scripts keep in a session: a list of texts.
class JsValObj : public Object {
  public:
    JRef<ArrayList*> values;
};

class HtmlPage : public Object, public Module {
  public:
    /// A page of the app that is current.
    HtmlPage();
    explicit HtmlPage(const JRef<String*>& app);
    ~HtmlPage() override;
    HtmlPage(const HtmlPage&) = delete;
    HtmlPage& operator=(const HtmlPage&) = delete;

    // ---- What the page is made of. Others read and write these directly.
    JRef<HtmlDocument*> document;
    JRef<View*> rootView;   // a PageView
    JRef<JScript*> script;  // none while the page runs no script
    JRef<MyStyle*> styleSheet;
    std::shared_ptr<SysblockView> nativeView;  // made by layout
    ViewRegister viewsById;
    ViewRegister viewsByName;
    ViewRegister viewsByTag;  // by the tag's name

    // ---- Where it belongs and came from; set by the window before it loads.
    JRef<String*> appId;
    WeakRef<Window> window;
    JRef<ThemeInfo*> theme;
    JRef<String*> themeName = newString("");
    JRef<String*> uniqueId;                 // a running number; close-page events name the page by it
    JRef<String*> pageId = newString("");   // the root element's "id"
    JRef<String*> pageUrl = newString("");  // the page's own address: key of its saved data
    JRef<String*> pageFolder;               // relative paths of the page resolve against it
    JRef<String*> basePath;                 // folder or server address for links of server pages
    JRef<String*> serverPageId = newString("");
    JRef<String*> charset = newString("");  // of its requests; empty means "GB2312"
    JRef<HashMap*> params = new HashMap();
    NSData responseData;
    int64_t carriedNumber = 0;  // the push message that opened the page; passed on with its requests
    JRef<String*> carriedText = newString("");
    WeakRef<View> callerView;    // a view of another page that waits for what is chosen here
    WeakRef<View> reportOpener;  // the view that a report page belongs to
    bool isLogin = false;
    bool isBridge = false;
    bool pushPage = false;
    bool isPreviewPage = false;
    bool inPageGroup = false;
    bool noStatusBarOffset = false;
    bool isFound = true;      // else "Page not found" stands in its place
    bool endsUnseen = false;  // its own scripts have closed it while it loaded; of an alert: its asker's
    bool asksServer = false;  // has asked it for the page that takes this one's place, even if none comes

    // ---- Its place on the screen, and what it is as a pop-up.
    RectExt rect;  // points of the screen
    bool isPopup = false;
    bool centred = false;                  // always in the middle, as alerts are
    bool standardViewsForCentred = false;  // centred, yet with the views of its document
    bool closeOnOutsideTap = true;
    bool scriptsInPageBelow = false;  // the page below keeps running
    bool openedInLandscape = false;
    bool progressFocus = false;
    bool grayBackground = true;
    bool showScrollIndicator = true;
    RectExt savedPopupRect;
    JRef<String*> rootStyle = newString("");
    unsigned backgroundColour = 0;
    WeakRef<View> openerView;   // of a pop-up: gets its links
    WeakRef<HtmlPage> panelOf;  // of a menu or another panel: the page whose view has opened it
    SwitchPageAnimationOptions enterAnimation = 0;
    SwitchPageAnimationOptions closeAnimation = 0;

    // ---- What its markup holds.
    bool hasDefaultTitle = true;  // a page without a title element gets one
    bool hasMenuBar = false;
    bool hasFooter = false;
    bool hasHeader = false;
    bool hasLeftContainer = false;
    JRef<String*> onpatternHandler = newString("");
    JRef<String*> shakeHandler = newString("");
    JRef<String*> pushHandler = newString("");  // name of the function that takes push messages

    // ---- State.
    WeakRef<View> focusedView;
    WeakRef<View> titleView;
    JRef<ArrayList*> shownDialogs = new ArrayList();  // the topmost last
    JRef<HashMap*> timers = new HashMap();  // of its scripts, by their number; they end with the page
    JRef<String*> errorFunctionText = newString("");  // named in reports of script errors

    /// What a feature keeps for this page, in a structure of its own: made when it is first asked for, gone
    /// with the page.
    template <class State>
    State& state() {
        if (!findState<State>()) addState(typeid(State), std::make_shared<State>());
        return *findState<State>();
    }
    /// None when nobody has asked for it yet.
    template <class State>
    State* findState() const {
        return static_cast<State*>(stateOf(typeid(State)));
    }

    // ---- Loading. False when the document has no root element.
    bool loadFromDom(const JRef<DomElement*>& tree);
    /// With the flag the page gets a script context only when its markup holds scripts.
    bool loadFromXhtml(const JRef<String*>& markup, bool onlyIfDeclared);
    virtual bool loadFromHtmlDom(const JRef<HtmlDocument*>& parsed, bool onlyIfDeclared);
    /// Binds the page's toggles to the views they name; again after inner markup has changed.
    void resetToggleViewAttributes();

    // ---- Life. Whoever calls: a page starts once, stops only after a start, and ends once, stopped before.
    enum class Life { Coming, Asleep, Awake, Ended };
    Life life() const { return life_; }
    virtual void onLoad();
    void onLoaded();
    virtual void onStop();
    virtual void onResume();
    /// The page comes forward; with false it was never stopped and only takes its place again.
    virtual void onResume(bool wasStopped);
    virtual void onactivate();
    virtual void oninactivate();
    virtual void didEnterBackground();
    virtual void didBecomeActive();
    /// The one way by which a page leaves, with whatever it belongs to.
    virtual void onDestory();
    void onAccelerate();
    void onResize();
    /// Gives a push message to the function that the page named for it.
    void onPush(const ScriptValue& message);
    void vpncallback(bool succeeded);

    // ---- Layout and drawing.
    /// Places the native view and lays the views out; with true it also makes their native views.
    virtual void layout(bool createViews);
    virtual void resetPageSize(int width, int height, bool landscape);
    void setNeedsLayout(bool resetHdivs);
    void invalidate();
    /// Whether the page below shines through.
    bool isSeenThrough() const;
    /// Between the two, changed views wait, and are laid out and redrawn at the end.
    void BeginePrefence(bool unused = false);
    void EndPrefence(bool unused = false);
    bool GetPrefence() const { return preferenceOpen_; }
    void addSomeViewToRefreshViews(const JRef<View*>& view);
    void removeSomeViewFromRefreshViews(const JRef<View*>& view);
    /// The window of the page's app. Alerts and built-in pages have none: they belong to the app in front.
    JRef<Window*> appWindow() const;
    /// What sizes mean here: the app says.
    AppUnits units() const;
    bool isDefaultDp() const { return units().defaultDp; }
    /// In landscape the outer rectangle of the left container, else all zero.
    RectExt getLeftContainerRectWithNoMargin();

    // ---- Events and links.
    int getModuleId() override { return ModuleNone; }
    int handleEvent(EventObj& event) override;
    int handleUIEvent(EventObj& event) override;
    int handleRefreshEvent(RefreshEvent& event);
    int handleScrollPageEvent(ScrollPageEvent& event);
    /// Follows a link for a view, or for a script when the view is missing: 0, or -1 when a local page
    /// doesn't exist.
    virtual int handleLinkOpen(const JRef<AttributeLink*>& link, View* view, bool fromView);
    /// A link of the page as a path; links with a scheme of their own come back unchanged.
    JRef<String*> getUrlPath(const JRef<String*>& address);
    /// What the form with that id would submit; without an id the first one. None without such a form.
    JRef<LinkerHashMap*> getPostParams(const JRef<String*>& formId);
    void closePage();

    // ---- Views.
    HtmlDocument* getDocument() const { return document.get(); }
    View* getView() const { return rootView.get(); }
    std::shared_ptr<UIView> getSysView();
    /// The view registered last under the id; with a control name, the last one of that kind if there is one.
    JRef<View*> getElementById(const JRef<String*>& id, const JRef<String*>& ctrlName = nullptr);
    JRef<ArrayList*> getElementsByName(const JRef<String*>& name) { return viewsByName.list(name); }
    JRef<View*> getSingleView(int tagId);
    void getViews(ArrayList& into, int tagId);
    /// Some ask for it in lower case.
    JRef<View*> getContextmenu(const JRef<String*>& id);
    JRef<ArrayList*> getAllClildViews();
    int getViewIndex(View* unused);
    /// Moves the input focus; 1 when it went to another view.
    int setFocus(View* view);
    /// For what goes out of sight: the next key mustn't go into a field that nobody sees.
    static void endEditIn(const View& leaving);
    /// Runs the "onchange" of the field that is still being edited: what it counts up is there before
    /// "Save" runs, or "onstop" saves a draft. The edit goes on.
    void tellChange();
    /// Before the link of a view is read and opened. From then on the page counts as used.
    static void tellChangeBefore(const View& tapped);

    // ---- Horizontal swipes.
    virtual int horizontalScrollIfNeed();
    virtual int horizontalScroll(int attributeId);
    virtual void setHorizontalScrollContainer(const JRef<View*>& view);
    virtual void setHorizontalScrollContainer(CGPoint point);
    JRef<View*> getMouseUpScrollContainer(const JRef<View*>& view);

    // ---- Dialogs, pop-ups, keyboard.
    void addActiveDialogView(const JRef<View*>& dialog);
    void removeDialogViewFromActiveList(const JRef<View*>& dialog);
    const JRef<ArrayList*>& getDialogViewsWhitchAreShowing() const { return shownDialogs; }
    void showDialogViewIfNeed();
    /// Places those that are shown anew.
    void layoutDialogs();
    /// Computes the place of a pop-up from its root element's style.
    void setPopPageRectByOrgionStyle(int screenWidth, int screenHeight, bool landscape);
    void setPopPageBackGroundAlpha(float alpha);
    float getPopPageBackGroundAlpha() const { return popBackgroundAlpha_; }
    /// Makes room for the keyboard: a negative shift moves up, 0 moves back.
    void moveTo(int shift, View* view);
    std::shared_ptr<UIViewController> readyStartRecordView(View* recordView);
    std::shared_ptr<UIViewController> readyRecordListView(View* recordView);

    // ---- What scripts keep: for the life of the app ...
    void setStringSession(const JRef<String*>& name, const JRef<String*>& value);
    JRef<String*> getStringSession(const JRef<String*>& name);
    void setArraySession(const JRef<String*>& name, const JRef<JsValObj*>& value);
    /// Never missing.
    JRef<JsValObj*> getArraySession(const JRef<String*>& name);
    // ---- ... and for good: the values of the page's controls under a key.
    bool savePageData(const JRef<String*>& key);
    int savedDrafts = 0;  // so many times
    bool loadPageData(const JRef<String*>& key);
    bool removePageData(const JRef<String*>& key);
    bool isSavedPageData(const JRef<String*>& key);
    bool saveCtrlData(const JRef<String*>& key, const JRef<String*>& id);
    bool loadCtrlData(const JRef<String*>& key, const JRef<String*>& id);
    bool removeCtrlData(const JRef<String*>& key, const JRef<String*>& id);
    bool isSavedCtrlData(const JRef<String*>& key, const JRef<String*>& id);
    /// The tab has got the markup of its file: the fields there get their values of the draft that was loaded
    /// before.
    void tabHasCome(View& tab);
    /// What the cleaners must leave to the fields: their files, and values that may name some.
    std::vector<std::string> heldFiles();

    // ---- Page groups answer for the pages that they hold.
    /// The page that is seen: this one, or the one that the group shows.
    virtual HtmlPage* gettoppage() { return this; }
    /// The page itself, or the one of the group, that the condition holds for; none when it is another.
    virtual HtmlPage* findMember(const std::function<bool(const HtmlPage&)>& condition) {
        return condition(*this) ? this : nullptr;
    }
    virtual void showMember(HtmlPage*) {}

    // ---- The window's side.
    const JRef<String*>& getName() const { return name_; }
    void setName(const JRef<String*>& name);
    BaseViewController* getHostWindow() const { return hostWindow_.get(); }
    virtual void setHostWindow(BaseViewController* host);
    void setIsPreViewPage(bool isPreview) { isPreviewPage = isPreview; }
    SwitchPageAnimationOptions getEnterPageAnimationOption() const { return enterAnimation; }
    SwitchPageAnimationOptions getClosePageAnimationOption() const { return closeAnimation; }
    /// Puts the screen that shows the page among those of its app, should it be missing there.
    void ensureShowWindow();
    /// Keeps an object as long as the page lives; it leaves the callback registry with the page.
    void addCallBackObj(const JRef<Object*>& object);
    /// Says in the user's language in which file and line a script error lies: line counts from 0 in the
    /// page's joined scripts.
    JRef<String*> getNumByErrorLineNum(unsigned line);

  protected:
    /// Runs a handler's text in the page's script context; nothing without either.
    void runHandler(const JRef<String*>& text);
    /// The same for a handler that may save or replace all fields: what is being typed is told first.
    void runHandlerForWhole(const JRef<String*>& text);
    /// The views that follow the page's life.
    void startViews();
    void stopViews();
    WeakRef<BaseViewController> hostWindow_;
    JRef<String*> onloadHandler = newString("");
    JRef<String*> onloadedHandler = newString("");
    JRef<String*> ondestroyHandler = newString("");
    JRef<String*> onstartHandler = newString("");
    JRef<String*> onstopHandler = newString("");
    JRef<String*> onresizeHandler = newString("");
    JRef<String*> onactivateHandler = newString("");
    JRef<String*> oninactivateHandler = newString("");
    JRef<String*> onaccelerateHandler = newString("");
    WeakRef<View> hScrollContainer;
    bool needsDisplay = false;
    Life life_ = Life::Coming;

  private:
    /// Where a piece of the joined scripts comes from; lines count from 1.
    struct ScriptPart {
        int firstLine;  // in the joined text
        JRef<String*> file;
        int fileLine;  // in the file, of that first line
    };
    std::vector<ScriptPart> scriptParts_;

    /// A panel closes, and the page that has opened it follows the link.
    int followInOwner(const JRef<AttributeLink*>& link, View* view, bool fromView);
    void requestPage(const JRef<AttributeLink*>& link, View* view, bool fromView);
    void requestFile(const JRef<String*>& address, bool opensIt, View* view);
    int openLocalPage(const JRef<AttributeLink*>& link, bool fromView);
    void sendCommand(const JRef<String*>& command);
    void runLinkScript(const JRef<String*>& text);
    void requestServerScript(const JRef<String*>& text, View* view);
    void handlePenDown(PenDownEvent& event);
    void draw(DrawEvent& event);

    /// Gives the fields of a part of the page what the loaded draft has left for them.
    void bringBackFields(const JRef<ArrayList*>& rows, View& part);
    void appendMenuBar();
    void appendBody();
    void parserAnimation();
    /// Joins the page's scripts and runs them; with the flag only if its markup holds any.
    void appendJs(bool onlyIfDeclared);
    /// Takes the functions that the body names for the page's life. False when it names none.
    bool readHandlers(const Element& body);
    /// Tells the author of functions that nothing will call.
    void noteDeafFunctions();
    void* stateOf(const std::type_info& type) const;
    void addState(const std::type_info& type, std::shared_ptr<void> state);

    std::vector<std::pair<const std::type_info*, std::shared_ptr<void>>> states_;
    JRef<String*> name_ = newString("");
    float popBackgroundAlpha_ = 0.7F;
    bool preferenceOpen_ = false;
    JRef<ArrayList*> callbackObjects_;
    std::optional<int> titleHomeY_;  // where they stood before the keyboard came
    std::optional<int> headerHomeY_;
    std::shared_ptr<UIViewController> recordScreen_;
    std::shared_ptr<UIViewController> recordListScreen_;
};
