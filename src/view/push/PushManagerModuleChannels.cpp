// Before messages can come: where the push service is, the device's registration there, and the channels that
// apps subscribe to at the platform server.
#include <algorithm>
#include <array>

#include "conn/Faults.h"
#include "conn/Registration.h"
#include "conn/events/HttpRspEvent.h"
#include "event/Alerts.h"
#include "event/PushEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/net/Address.h"
#include "os/xml/DomParser.h"
#include "view/push/PushCaller.h"
#include "view/push/PushManagerModule.h"

using PushProtocol::childText;

namespace {

constexpr char TokenType[] = "APNS";
constexpr double TimeOfOnePlace = 600;  // seconds until a silent service is sought elsewhere

/// The root of an answer "result"; none for anything else, and where the status says that it has failed.
JRef<DomElement*> resultOf(const HttpRspEvent& answer) {
    if (answer.status >= 400) return nullptr;
    const JRef<DomElement*> root = DomParser::parseXmlText(answer.body->toString());
    return root && root->getName()->equalsIgnoreCase("result") ? root : nullptr;
}

bool isSuccess(const JRef<DomElement*>& result) {
    return result && childText(*result, "resultcode")->equals("0");
}

HttpReqEvent* platformRequest(const JRef<String*>& appId, int type, PushReplyKind kind,
                              const PushEvent& asked) {
    auto* request = new HttpReqEvent(appId, type);
    request->responseEventType = kind;
    request->background = asked.background;
    request->formView = asked.callbackHolder;
    return request;
}

}  // namespace

// ---- Registration

void PushManagerModule::processGetPushParamRequest() {
    // It may be another server now.
    isRegistered_ = false;
    startPolling();
    Registration::repeatForEarlierRun();
    askForService(/*isRepeated=*/false);
}

void PushManagerModule::askForService(bool isRepeated) {
    lost_ = Moment();
    HttpReqEvent* request =
        platformRequest(newString("0"), RequestGetPushParams, PushReplyParams, PushEvent());
    request->isOutsideSession = isRepeated;
    aSend(ModuleConnect, request);
}

void PushManagerModule::processGetParamsResponse(HttpRspEvent& answer) {
    const JRef<DomElement*> root = DomParser::parseXmlText(answer.body->toString());
    if (!root) return;
    if (answer.isForUserInForce() && !Fault(answer.body->toString()).found) Registration::heard();
    Global& global = *Global::getGlobal();
    OaSetInfo& server = *global.getOaSetInfo();
    const bool isPlaceAnnounced = server.serverKind_ == ServerKindAnnounced && server.newPushType_;
    const JRef<ArrayList*> parameters = root->selectChildNodes("param");
    for (int i = 0; i < parameters->length(); ++i) {
        const DomElement& parameter = *parameters->at<DomElement*>(i);
        const JRef<String*> key = parameter.getAttribute("key");
        if (key->equalsIgnoreCase("subscribed")) {
            server.pushSubscribed_ = parameter.getText()->equalsIgnoreCase("true");
        } else if (key->equalsIgnoreCase("pushserviceurl") && !isPlaceAnnounced) {
            if (PushProtocol::takeServiceUrl(parameter.getText(), server)) global.saveSetting();
        }
    }
    if (PushProtocol::getAbosultURL(server).empty()) {
        KEST_LOG(LogInfo, "The server names no push service that can be used: no messages will come");
        return startPolling(TimeOfOnePlace);  // or its program has only failed
    }
    startPolling();
    registerDevice(Asking::Background);
}

void PushManagerModule::registerDevice(Asking asking) {
    const JRef<LinkerHashMap*> token = new LinkerHashMap();
    token->put(TokenType, cText(Global::getGlobal()->getDeviceToken()));
    ArrayList tokens;
    tokens.addElement(token);
    processRegisterRequest(newString(TokenType), tokens, asking, nullptr);
}

void PushManagerModule::processRegisterRequest(const JRef<String*>& pushType, const ArrayList& tokens,
                                               Asking asking, const Caller& caller) {
    auto request = serviceRequest("register", PushReplyRegister, asking, caller);
    if (!request) {
        KEST_LOG(LogWarn, "No push service is known: the device can't be registered");
        if (auto* script = dynamic_cast<PushCaller*>(caller.get())) script->onRegisterCallback(false);
        return;
    }
    request->appId = newString(cText(Global::getGlobal()->getCurrentAppId()));
    request->method = 1;
    request->directHeaders->put("Content-Type", "text/xml;charset=utf-8");
    request->body = new ByteStream(PushProtocol::registerBody(pushType, tokens).c_str());
    aSend(ModuleConnect, request.release());
}

void PushManagerModule::processRegisterResponse(HttpRspEvent& answer) {
    OaSetInfo& server = *Global::getGlobal()->getOaSetInfo();
    const JRef<DomElement*> result = resultOf(answer);
    const JRef<DomElement*> pushType = result ? result->selectChildNode("pushtype") : nullptr;
    if (pushType && pushType->selectChildNode("type")) server.pushType_ = childText(*pushType, "type");
    // Messages may have waited for the device.
    if (isSuccess(result) && !std::exchange(isRegistered_, true) && pollTimer_) poll();
    if (!isRegistered_ && server.serverKind_ != ServerKindPlain && lost_.ago() >= TimeOfOnePlace)
        askForService();  // it may lie elsewhere by now
    if (PushCaller* script = listening(answer.formView)) script->onRegisterCallback(isSuccess(result));
}

// ---- Channels

void PushManagerModule::processGetChannelListRequest(const PushEvent& event) {
    aSend(ModuleConnect, platformRequest(event.appId, RequestGetChannelList, PushReplyChannelList, event));
}

void PushManagerModule::processGetChannelListResponse(HttpRspEvent& answer) {
    const JRef<ByteStream*> header = answer.headers->get("Content-Type");
    const std::string type = header ? plainHeader(header->c_str()) : "";
    const bool isXml = type.starts_with("text/xml");
    if (!isXml && answer.status == 200)
        KEST_LOG(LogWarn, "The list of channels has to be \"text/xml\", and is \"%s\"", type.c_str());
    const JRef<DomElement*> root = isXml ? DomParser::parseWhole(answer.body->toString()) : nullptr;
    // A fault or a refusal leaves the channels that are known. A list of none may have any name.
    const auto isCalled = [&root](const char* name) { return root->getName()->equalsIgnoreCase(name); };
    const bool saysNothing = root && root->children.isEmpty() && isEmpty(root->getText()->trim()) &&
                             std::ranges::none_of(std::array{"fault", "result", "error"}, isCalled);
    const bool isList = root && answer.isForUserInForce() &&
                        (saysNothing || isCalled("channels") || root->selectChildNode("channel"));
    if (isList) PushProtocol::parseChannelsXml(*root, Global::getGlobal()->getChangeList(answer.appId));
    const JRef<ByteStream*> pushType = isList ? answer.headers->get("Push-Type") : nullptr;
    if (PushCaller* script = listening(answer.formView))
        script->onGetChannelCallback(isList, pushType ? pushType->toString() : nullptr);
}

void PushManagerModule::processSubscribeRequest(const PushEvent& event) {
    HttpReqEvent* request = platformRequest(event.appId, RequestSubscribe, PushReplySubscribe, event);
    request->method = 1;
    request->body =
        new ByteStream(PushProtocol::subscribeBody(event.channels.get(), event.params.get()).c_str());
    aSend(ModuleConnect, request);
}

void PushManagerModule::processSubscribeResponse(HttpRspEvent& answer) {
    const JRef<DomElement*> result = resultOf(answer);
    if (PushCaller* script = listening(answer.formView))
        return script->onSubscribeCallback(isSuccess(result));
    // Asked for by a link or a form, and nothing would show that it hasn't been done.
    if (const Fault fault(answer.body->toString()); fault.found)
        Utils::showHtmlFault(fault.code, fault.text, answer.askingAppId);
    else if (answer.status != 200 || (!isSuccess(result) && !isEmpty(answer.body->toString()->trim())))
        Utils::showAlertTexts(AlertError, "common.tip", "connection.nosubscription");
}
