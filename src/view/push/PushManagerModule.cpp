#include "view/push/PushManagerModule.h"

#include "conn/ConnectDelegate.h"
#include "conn/events/HttpRspEvent.h"
#include "event/CallbackEvent.h"
#include "event/EventManager.h"
#include "event/PushEvent.h"
#include "os/db/PushMessages.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/utils/Files.h"
#include "platform/notices/Notifications.h"
#include "view/push/PushCaller.h"
#include "view/push/PushStore.h"

namespace {

/// Marks the requests for the list, by Asking.
constexpr const char* Tags[] = {"usual", "usual", "quiet", "notified", "poll"};

/// Whose messages are asked for, and behind which one.
std::string place() {
    return " " + Origin::inForce() + " " + Utils::pushPosition()->str();
}

}  // namespace

PushManagerModule* PushManagerModule::instance() {
    EventManager* events = EventManager::getInstance();
    return events ? dynamic_cast<PushManagerModule*>(events->getModule(ModulePush)) : nullptr;
}

PushManagerModule::PushManagerModule(std::unique_ptr<PushPresenter> presenter)
    : presenter_(std::move(presenter)) {}

PushManagerModule::~PushManagerModule() {
    stopWaiting();
    stopPolling();
}

int PushManagerModule::handleEvent(EventObj& event) {
    switch (event.typeId) {
        case EventInit:
            Notifications::shared().registerForRemoteNotifications();
            PushStore::checkPushDB();
            break;
        case HttpRspEvent::Type:
            handleHttpRspEvent(static_cast<HttpRspEvent&>(event));
            break;
        case EventCallback:
            if (std::string_view(cText(static_cast<CallbackEvent&>(event).texts[0])) == "hudWasCancel")
                stopWaiting();
            processGetPushListRequest(Asking::Foreground);
            break;
        case EventPushCallback:
            processGetPushListRequest(Asking::Notified);
            break;
        case EventPush:
            handlePushEvent(static_cast<PushEvent&>(event));
            break;
    }
    return 0;
}

void PushManagerModule::listen(const Caller& caller) {
    std::erase_if(listeners_, [&](const Caller& one) { return !one || one.get() == caller.get(); });
    if (caller) listeners_.insert(listeners_.begin(), caller);
}

void PushManagerModule::handlePushEvent(PushEvent& event) {
    listen(event.callbackHolder);
    // Whoever asks gets all: only polls wait. A page may ask every few seconds, so what would come in vain
    // once more is fetched for a user alone.
    std::erase_if(missing_, [&](const auto& one) { return !event.callbackHolder || !one.second.isFaulty; });
    const Asking asking = event.background ? Asking::Background : Asking::Foreground;
    switch (event.kind) {
        case PushGetParams:
            return processGetPushParamRequest();
        case PushRegister:
            return processRegisterRequest(event.pushType, *event.tokens,
                                          event.callbackHolder ? asking : Asking::Background,
                                          event.callbackHolder);
        case PushSubscribe:
            return processSubscribeRequest(event);
        case PushGetChannelList:
            return processGetChannelListRequest(event);
        case PushDeleteAppMessages:
            return delApp(event.appId);
        case PushGetMessages:
            processGetPushListRequest(asking, event.callbackHolder);
            return;
        case PushShowList:
            return showPushListPage(event.alerts ? Asking::Foreground : Asking::Quiet);
        case PushShowMessage:
            askedOver_ = ConnectDelegate::current()->seenNow();
            return showPushPage(event.request);
        case PushClearMessages:
            return clearPushMsg(event.request);
    }
}

void PushManagerModule::handleHttpRspEvent(HttpRspEvent& event) {
    switch (event.responseEventType) {
        case PushReplyParams:
            processGetParamsResponse(event);
            break;
        case PushReplyChannelList:
            processGetChannelListResponse(event);
            break;
        case PushReplyRegister:
            processRegisterResponse(event);
            break;
        case PushReplySubscribe:
            processSubscribeResponse(event);
            break;
        case PushReplyList:
            processGetPushListResponse(event);
            break;
        case PushReplyAttachment:
            processGetPushResponse(event);
            break;
    }
    // Every answer of the service comes in a file as well.
    if (event.filePath->getLength() > 0) Utils::deleteFile(event.filePath->c_str());
}

PushCaller* PushManagerModule::listening(const Caller& caller) {
    auto* holder = dynamic_cast<PushCaller*>(caller.get());
    return holder && holder->isListening() ? holder : nullptr;
}

bool PushManagerModule::tell(const JRef<PnsPushMsgInfo*>& message, const HttpRspEvent& answer) {
    std::vector<JRef<Object*>> callers{answer.formView.get()};
    for (const Caller& one : listeners_) callers.emplace_back(one.get());
    bool isHeard = false;  // by a script of another app, which takes it from nobody
    const auto takes = [&](const JRef<Object*>& one) {
        PushCaller* script = listening(one.get());
        const bool isOwn = script && script->isOf(message->appid);
        if (!script || (isHeard && !isOwn) || !script->onGetOnePushMsgCallback(message)) return false;
        isHeard = true;
        return isOwn;
    };
    const auto earlier = callers.begin() + (listeners_.empty() ? 1 : 2);
    return std::any_of(callers.begin(), earlier, takes) || tellPage(message) ||
           std::any_of(earlier, callers.end(), takes);
}

std::unique_ptr<HttpReqEvent> PushManagerModule::serviceRequest(const std::string& operation,
                                                                PushReplyKind kind, Asking asking,
                                                                const Caller& caller) {
    const JRef<OaSetInfo*> server = Global::getGlobal()->getOaSetInfo();
    const std::string base = PushProtocol::getAbosultURL(*server);
    if (base.empty()) return nullptr;
    auto request = std::make_unique<HttpReqEvent>(newString("0"), RequestExpand);
    request->directRequest = true;
    request->isOutsideSession = true;
    request->directUrl = new ByteStream((base + operation).c_str());
    request->responseEventType = kind;
    request->formView = caller;
    request->background = asking == Asking::Background || asking == Asking::Poll;
    PushProtocol::setStandardHead(*request->directHeaders);
    if (kind == PushReplyList) {
        request->tagText = newString(Tags[static_cast<int>(asking)] + place());
        request->directHeaders->put("maxdocid", Utils::pushPosition()->c_str());
    }
    request->directHeaders->put("applicationid", server->clientid_->c_str());
    request->directHeaders->put("ostype", "ios");
    return request;
}

bool PushManagerModule::is(Asking asking, const HttpRspEvent& answer) {
    return answer.tagText->startsWith(Tags[static_cast<int>(asking)]);
}

bool PushManagerModule::isOvertaken(const HttpRspEvent& answer) {
    return !answer.tagText->str().ends_with(place());
}
