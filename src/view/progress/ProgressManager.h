// Every small modal box that is no alert page: a request that is connecting, how far a download has come, an
// app that is being installed or removed, and short tips. What runs is kept in a list. What a page has asked
// for is told over that page, also while another one is in front; all else over the screen on top. Each box
// tells of the latest there, and goes when nothing is left.
#pragma once

#include <functional>
#include <list>
#include <memory>
#include <string>

#include "conn/request/HttpReqInfo.h"
#include "html/js/engine/ScriptValue.h"
#include "platform/loop/RunLoop.h"

class HtmlPage;
class Module;
class ProgressIndicator;
class UIView;

class ProgressManager : public Weakable {
  public:
    static ProgressManager* getInstance();
    static void releaseInstance();

    /// Shows how far a request has come, by the kind of the record. The request may be missing.
    void showProgressDialogByProgressInfo(const JRef<HttpResponseProgressInfo*>& progress,
                                          const JRef<HttpReqInfo*>& request);

    // ---- Boxes that stay until they are taken away
    /// Scripts show two, each by functions of its own.
    enum class ByScript { ProgressBar, NetConnectView };
    /// The box of a page's scripts; a blocking one can't be cancelled in its first minute. Ends with the
    /// page, and after the time-out, if there is one.
    void show(bool isBlocking, HtmlPage* page, ByScript kind = ByScript::ProgressBar);
    /// Gives the boxes of scripts their button. A script has failed, or hears nothing of how its request has
    /// ended: it may have been the one that would take the box away.
    void letUserLeave();
    /// The client's data are being removed.
    void showBombTip();

    // ---- Boxes that go by themselves
    void showConnectingWithMsgDialog(const std::string& text);
    void showMessage(const std::string& text);
    void showMessageWithImg(const std::string& text);
    void showConnectFailDialog(const JRef<HttpReqInfo*>& request);
    void showCleanCacheDialog();
    /// Calls the function that removes an app, and tells whether it is gone.
    void showUninstallDialog(const std::function<bool()>& remove);

    /// Who hears that the user has cancelled the box that is there: the module gets the callback event
    /// "hudWasCancel".
    void setCancelModult(Module* module);
    void setFromObject(RunLoop::Target owner, std::function<void()> doCancel);

    /// Changes the text of the page's box, or of its next one; for the page in use also of any other that is
    /// there.
    void setMessage(const std::string& text, HtmlPage* page, ByScript kind = ByScript::ProgressBar);
    /// Takes the box of a page's scripts away; if they have shown none, those of its app's other pages, which
    /// leave that to each other. What a page does behind the one in use doesn't open that one: people would
    /// send twice what it sends. Boxes that stay get their button, as one of them may have been meant. Those
    /// of running requests end with their request.
    void hiddenProgressDialog(HtmlPage* page = nullptr, ByScript kind = ByScript::ProgressBar);
    /// True while no box is seen. Callers know it this way round.
    bool isShow() const;
    void setHidden(bool isHidden);
    std::shared_ptr<UIView> getHostView() const;

    // ---- For the boxes of that page's scripts. Milliseconds, kept as whole seconds; 0 is never.
    void setTimeOutTime(int milliseconds, HtmlPage* page) { boxOf(page).timeOut = milliseconds / 1000; }
    int getTimeOutTime(HtmlPage* page) { return boxOf(page).timeOut * 1000; }
    void setTimeOutCallBackFun(const ScriptFunction& function, HtmlPage* page);

    static std::string getUpdatingValueByCurrentValue(double current, double total);

    /// Another screen is on top, or another panel of it is in use.
    void followScreen();

  private:
    /// Whose entry it is: the id of a request, or one of these. The scripts of each page have a number below.
    enum Owner { Client = -1, Removal = -2, Tip = -3, Scripts = -4 };
    struct Entry {
        int owner = Client;
        WeakRef<HtmlPage> page = {};      // whose scripts have asked
        JRef<String*> pageId = {};        // uniqueId of the page that has asked
        JRef<HttpReqInfo*> request = {};  // one that outlives its page: the user waits for what comes
        std::string text = {};
        const char* picture = "";  // none: the turning wheel
        bool hasWheel = true;
        enum { Stays, CancelsByTap, CancelsByButton } cancel = Stays;
        std::function<void()> doCancel = {};
        bool isAlone = true;  // on its screen, when it is shown
    };
    static Entry entryOf(const JRef<HttpReqInfo*>& request);
    Entry* find(int owner);
    /// Puts an entry on top, or changes the one that its owner has.
    void put(const Entry& entry);
    /// One that leaves after two seconds.
    void putTip(Entry entry);
    void leave(int owner);
    /// Where its box stands; none when its page has closed.
    std::shared_ptr<UIView> hostOf(const Entry& entry) const;
    /// Shows the latest entry of each screen.
    void refresh();
    void show(const Entry& entry, const std::shared_ptr<UIView>& host);
    void cancelled(int owner);
    /// What a page's scripts have set for their box.
    struct ScriptBox : Weakable {
        ScriptBox(int owner, const WeakRef<HtmlPage>& page, ByScript kind)
            : owner(owner), page(page), kind(kind) {}
        const int owner;
        const WeakRef<HtmlPage> page;
        const ByScript kind;
        bool isAwaited = false;  // shown, and not yet taken away by the page itself
        std::string text = {};
        int timeOut = 0;  // seconds
        ScriptFunction onTimeout = {};
    };
    ScriptBox& boxOf(HtmlPage* page, ByScript kind = ByScript::ProgressBar);
    void end(ScriptBox& own);
    void timeOutForHidden(ScriptBox& own);

    std::vector<Entry> entries_;
    std::vector<std::shared_ptr<ProgressIndicator>> boxes_;  // what follows another there changes its text
    std::list<ScriptBox> scriptBoxes_;                       // the latest last
    int lastScripts_ = Scripts;
    RunLoop::CallId tipCall_ = 0;
};
