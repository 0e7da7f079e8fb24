// Module 3: the messages that the server pushes to this device. It learns where the push service is,
// registers there, subscribes to channels, fetches and stores messages and opens their pages. A notification
// only says that there is something to fetch; as no carrier brings any here, a registered client also asks at
// an interval.
//
// PushManagerModule.cpp routes events, PushManagerModuleChannels.cpp registers and subscribes,
// PushManagerModuleMessages.cpp fetches, PushManagerModulePages.cpp shows.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "event/Module.h"
#include "event/PushEvent.h"
#include "platform/loop/Moment.h"
#include "platform/loop/NSTimer.h"
#include "view/push/PushPresenter.h"
#include "view/push/PushProtocol.h"

class HttpReqEvent;
class HttpRspEvent;
class PushCaller;

class PushManagerModule : public Module, public Weakable {
  public:
    /// The module of the running client, or none.
    static PushManagerModule* instance();

    explicit PushManagerModule(std::unique_ptr<PushPresenter> presenter);
    ~PushManagerModule() override;

    int getModuleId() override { return ModulePush; }
    int handleEvent(EventObj& event) override;

    /// Marks a stored message read and opens its page in the app's window, without waiting for it.
    void openPushPage(const JRef<String*>& docid, const JRef<String*>& appId);
    /// A page that lists the stored messages.
    JRef<String*> getLocalPushList() const;
    /// The request text (PushEvent) that shows a stored message.
    static std::string requestOf(const PnsPushMsgInfo& message);
    /// New messages have come: does the user want to see them?
    static void offerList();

  private:
    /// What the user sees of a request. Quiet: the box, but no refusal. The last two are nobody's requests,
    /// and tell of what they bring: a notification has come, or the time has; that one shows neither.
    enum class Asking { Foreground, Background, Quiet, Notified, Poll };
    /// Who asks, a PushCaller or nobody. Travels with the request and comes back with the answer.
    using Caller = WeakRef<Object>;

    void handlePushEvent(PushEvent& event);
    void handleHttpRspEvent(HttpRspEvent& event);
    /// The script that has asked; none once its page has gone.
    static PushCaller* listening(const Caller& caller);
    /// The script that has asked, in an app that shows the list of messages itself.
    static PushCaller* hearerOfLists(const HttpRspEvent& answer);
    /// Whether a list has come as by itself: nobody has asked for it, or who has is gone or can't be seen.
    static bool isUnseen(const HttpRspEvent& answer);
    void listen(const Caller& caller);
    /// A request to the push service, with the headers of the device; none while no service is known.
    static std::unique_ptr<HttpReqEvent> serviceRequest(const std::string& operation, PushReplyKind kind,
                                                        Asking asking, const Caller& caller);
    static bool is(Asking asking, const HttpRspEvent& answer);
    /// Another answer has moved the position since this list was asked for.
    static bool isOvertaken(const HttpRspEvent& answer);

    // ---- Registration and channels
    void processGetPushParamRequest();
    void askForService(bool isRepeated = true);
    void processGetParamsResponse(HttpRspEvent& answer);
    void registerDevice(Asking asking);
    void processRegisterRequest(const JRef<String*>& pushType, const ArrayList& tokens, Asking asking,
                                const Caller& caller);
    void processRegisterResponse(HttpRspEvent& answer);
    void processGetChannelListRequest(const PushEvent& event);
    void processGetChannelListResponse(HttpRspEvent& answer);
    void processSubscribeRequest(const PushEvent& event);
    void processSubscribeResponse(HttpRspEvent& answer);

    // ---- Messages
    /// At the interval of the settings, or at a longer one.
    void startPolling(double atLeast = 0);
    void stopPolling();
    void poll();
    bool processGetPushListRequest(Asking asking, const Caller& caller = nullptr);
    void processGetPushListResponse(HttpRspEvent& answer);
    void takeList(const DomElement& list, const HttpRspEvent& answer);
    /// Stores and withdraws messages. False when nothing of it was kept; stored are those that are new.
    bool store(const std::vector<PushProtocol::Entry>& entries, std::vector<JRef<PnsPushMsgInfo*>>& stored);
    void announce(const std::vector<JRef<PnsPushMsgInfo*>>& news, bool isNotified = false);
    void askForMissing(const HttpRspEvent& list);
    void processGetPushRequest(const JRef<String*>& docid, const Caller& caller);
    void processGetPushResponse(HttpRspEvent& answer);
    /// To the script that has asked, else to the one that asked for anything last, else to the page on top,
    /// else to one that asked before. False when nobody of the message's app takes it.
    bool tell(const JRef<PnsPushMsgInfo*>& message, const HttpRspEvent& answer);
    bool tellPage(const JRef<PnsPushMsgInfo*>& message);
    void delApp(const JRef<String*>& appId);
    void clearPushMsg(const JRef<String*>& newest);

    // ---- Pages
    void showPushListPage(Asking asking);
    bool showCustomPushPage();
    /// The page on which an app lists messages itself, as its configuration names it; empty without one.
    static JRef<String*> pushPageOf(const JRef<String*>& appId);
    void showPushPage(const JRef<String*>& request);
    /// Opens the awaited page once its file is there.
    void callBackTimeProc();
    /// True when it was waiting.
    bool stopWaiting();

    std::unique_ptr<PushPresenter> presenter_;
    std::vector<Caller> listeners_;  // the newest first
    /// An attachment that couldn't be had. Its server may never have it again, and there may be hundreds.
    struct Missing {
        Moment since;
        double pause = 15;      // seconds until it is asked for again, each time more
        bool isFaulty = false;  // all of it has come, and can't be unpacked
    };
    std::map<std::string, Missing> missing_;  // by the row of its message
    /// The ids of messages that a script or a page is to take once their attachment is there; the user hasn't
    /// been told.
    std::set<std::string> untold_;
    bool isRegistered_ = false;
    Moment lost_;  // when the service stopped answering, or the server was last asked where it is
    std::shared_ptr<NSTimer> pollTimer_;
    std::shared_ptr<NSTimer> waitTimer_;  // while a message's page is awaited
    JRef<Object*> askedOver_;             // what the user saw when he touched a message
    JRef<String*> pendingPageRequest_;
    std::string awaitedPagePath_;
};
