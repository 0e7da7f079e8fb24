// Every small modal box that is no alert page: a request that is connecting, how far a download has come, an
// app that is being installed or removed, and short tips. There is one box at a time, over the screen on top.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "conn/request/HttpReqInfo.h"
#include "html/js/engine/ScriptValue.h"
#include "platform/loop/RunLoop.h"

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
    void showConnectingDialog();
    /// The text is a percentage, see getUpdatingValueByCurrentValue.
    void showUpdatingDialogByValue(const std::string& text);
    void setMessage(const std::string& text, bool allowCancel);
    /// The box of page scripts; a blocking one can't be cancelled. Ends after the time-out, if there is one.
    void show(bool isBlocking);
    /// The client's data are being removed.
    void showBombTip();

    // ---- Boxes that go by themselves
    void showConnectingWithMsgDialog(const std::string& text);
    void showMessage(const std::string& text);
    void showMessageWithImg(const std::string& text);
    void showConnectFailDialog();
    void showConnectFailDialog(const JRef<HttpReqInfo*>& request);
    void showCleanCacheDialog();
    /// Installs the package of the request that the last record came from.
    void showZipArchiveDialog();
    /// Calls the function that removes an app, and tells whether it is gone.
    void showUninstallDialog(const std::function<bool()>& remove);

    /// Who hears that the user has cancelled the box that is there: the module gets the callback event
    /// "hudWasCancel". Such a box belongs to no request, and doesn't end with one.
    void setCancelModult(Module* module);
    void setFromObject(RunLoop::Target owner, std::function<void()> doCancel);

    /// Changes the text of the box that is there, or of the next one.
    void setMessage(const std::string& text);
    /// Leaves boxes of running requests alone: those end with their request.
    void hiddenProgressDialog();
    /// True while there is no box. Callers know it this way round.
    bool isShow() const { return !box_; }
    std::shared_ptr<UIView> getHostView() const;

    // ---- For the boxes of page scripts. Milliseconds, kept as whole seconds; 0 is never.
    void setTimeOutTime(int milliseconds) { timeOut_ = milliseconds / 1000; }
    int getTimeOutTime() const { return timeOut_ * 1000; }
    void setTimeOutCallBackFun(const ScriptFunction& function) { onTimeoutCallback_ = function; }

    static std::string getUpdatingValueByCurrentValue(double current, double total);

  private:
    struct Look {
        std::string text;
        const char* picture = "";  // none: the turning wheel
        bool hasWheel = true;
        enum { Stays, CancelsByTap, CancelsByButton } cancel = Stays;
    };
    /// Puts the box over the screen on top, or changes the one that is there.
    void put(const Look& look);
    /// The same for two seconds.
    void putTip(const Look& look);
    bool endsByItself() const;
    void followScreen();
    void remove();
    void cancelled();
    void timeOutForHidden();
    void installEnded(const HttpReqInfo& request);

    std::shared_ptr<ProgressIndicator> box_;
    std::string text_;  // on the box
    int kind_ = 0;      // of the box in use: a HttpProgressKind, or one of its own
    int requestId_ = 0;
    JRef<HttpReqInfo*> request_;
    bool isBlocking_ = false;
    int timeOut_ = 0;  // seconds
    ScriptFunction onTimeoutCallback_;
    RunLoop::CallId hideCall_ = 0, timeOutCall_ = 0;
    std::function<void()> doCancel_;
};
