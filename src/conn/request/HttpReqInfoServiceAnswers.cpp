// Answers that somebody else reads: scripts, the preview manager, the push module; and faults of the server.
#include "conn/AuthenticationManager.h"
#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "conn/Registration.h"
#include "conn/RequestOwners.h"
#include "conn/events/GetOfficeAppListResponseEvent.h"
#include "conn/events/HttpRspEvent.h"
#include "conn/request/RequestTable.h"
#include "conn/store/StoreProtocol.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "event/PushEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/global/ResMng.h"
#include "os/json/JsonMembers.h"
#include "os/utils/Encodings.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "platform/media/PictureFile.h"

// ---- Scripts

bool HttpReqInfo::processAjaxResponse() {
    return answerScript(false);
}

bool HttpReqInfo::answerScript(bool isTold) {
    HttpRspEvent event;
    event.isTold = isTold;
    event.refId = refId;
    event.requestType = requestType;
    event.status = statusCode;
    event.headers = responseHeaders;
    event.body = new ByteStream(responseData.bytes(), 0, int(responseData.length()));
    if (scriptRequest) return ConnectDelegate::current()->processAjaxRsp(event);
    ConnectDelegate::current()->processAjaxResponse(event);
    return true;
}

bool HttpReqInfo::processAjaxFailure(const RequestOutcome& outcome) {
    if (outcome.how != RequestOutcome::Interrupted) return answerScript(outcome.isTold);
    ConnectDelegate::current()->processAjaxInterrupt(refId);
    return true;
}

/// For the module that asked.
bool HttpReqInfo::processExpandResponse() {
    auto event = std::make_unique<HttpRspEvent>();
    event->status = statusCode;
    event->body = responseText;
    event->headers = responseHeaders;
    event->filePath = new ByteStream(*filePath);
    event->responseEventType = responseEventType;
    event->callerView = callerView;
    event->formView = formView;
    if (tagText) event->tagText = tagText;
    if (sourceModule >= ModuleLogic) EventManager::getInstance()->handleEvent(sourceModule, event.release());
    return true;
}

bool HttpReqInfo::processExpandFailure(const RequestOutcome&) {
    processExpandResponse();
    return responseEventType == PushReplyList;  // which fails without a word
}

// ---- Previews

bool HttpReqInfo::processPreViewResponse() {
    if (httpContentTypeToId(contentType) == ContentTypePage) return processPageResponse();
    if (saveToFile) {  // the server has named the page like a download
        responseData = NSFileManager::readFile(filePath->c_str());
        NSFileManager::removeItem(filePath->c_str());
    }
    // The words of an error are no document, and would be kept as one.
    if (statusCode != 200) return false;
    const JRef<PreviewDataInfo*> preview = previewData();
    if (!preview->hasType()) {
        // Without the server's word on it only a picture and plain text show what they are.
        const bool isPicture = PictureFile::isPicture(responseData);
        if (!isPicture && (!contentType.startsWith("text/plain") || responseData.length() == 0)) return false;
        preview->previewType = newString(isPicture ? PreviewType::Image : PreviewType::Text);
    } else if (!preview->isReadable()) {
        return false;  // and isn't kept: the next time it may come whole
    }
    preview->isSignature = requestType == RequestSignature;
    if (!preview->isSignature)
        preview->extra = extra;
    else if (const JRef<String*> style = extra ? jrefCast<String*>(extra->get("previewstyle")) : nullptr)
        preview->previewParam = style;
    foundNoRoom = !ConnectDelegate::current()->processPreviewResponse(preview);
    return !foundNoRoom;
}

bool HttpReqInfo::processPreViewFailure(const RequestOutcome& outcome) {
    ConnectDelegate& screens = *ConnectDelegate::current();
    const JRef<PreviewDataInfo*> preview = previewData();
    screens.processPreviewFailure(preview->pageNum);
    if (requestType != RequestPreview || isAppClosed || !isServerSilent(outcome)) return false;
    preview->extra = extra;
    return screens.showKeptPreview(preview);
}

// ---- The native store

bool HttpReqInfo::processStoreResponse() {
    const auto reply = JsonNode::parse(responseText->toString()->str());
    if (!reply) return false;
    auto* screen = dynamic_cast<StoreCaller*>(storeCallback.get());
    const std::string code = memberText(*reply, "resultcode");
    if (!code.empty() && code != "0") {  // a refusal leaves the screen as it is, without a word
        if (screen) screen->requestFailed(requestType);
        return true;
    }
    if (screen) screen->processHttpResponse(responseText->toString(), requestType);
    if (requestType != RequestStoreOfficeApps) return true;
    GetOfficeAppListResponseEvent event;
    event.appList = GetNativeOfficeAppListRsp(*reply).appList;
    if (auto* module = dynamic_cast<Module*>(storeCallback.get())) module->handleEvent(event);
    return true;
}

bool HttpReqInfo::processStoreFailure(const RequestOutcome& outcome) {
    // What can't be read is told also of the list that the store asks for by itself, as long as it is open.
    if (outcome.how == RequestOutcome::Answered && !outcome.isTold) background = !storeCallback;
    if (auto* screen = dynamic_cast<StoreCaller*>(storeCallback.get())) screen->requestFailed(requestType);
    return false;
}

// ---- Push

bool HttpReqInfo::processPushResponse() {
    auto* event = new HttpRspEvent();
    event->responseEventType = requestType == RequestGetPushParams    ? PushReplyParams
                               : requestType == RequestGetChannelList ? PushReplyChannelList
                                                                      : PushReplySubscribe;
    event->formView = formView;
    event->status = statusCode;
    event->body = responseText;
    event->user = user;
    event->appId = appId;
    if (const JRef<String*> app = appOfRules()) event->askingAppId = app;
    if (requestType == RequestGetChannelList) event->headers = responseHeaders;
    EventManager::getInstance()->postEvent(ModulePush, event);
    return true;
}

/// A script hears only that it has failed. Why, or where to log in, is for the user.
bool HttpReqInfo::processSubscribeResponse() {
    if (formView && Fault(responseText->toString()).found) processFaultResponse();
    return processPushResponse();
}

/// The module reads the fault, and tells the script that asked. Of a subscription it tells anybody.
bool HttpReqInfo::processPushFailure(const RequestOutcome&) {
    return processPushResponse() && (formView || requestType == RequestSubscribe);
}

// ---- Faults

namespace {

constexpr int UnknownDevice = 2014;

/// The agent app knows who the device is; it answers by opening an address of this client.
void askAgentForIdentity() {
    const PropertyList types = NSBundle::mainBundle().infoDictionary()["CFBundleURLTypes"];
    if (types.array().empty()) return;
    const PropertyList::Array& schemes = types.array().back()["CFBundleURLSchemes"].array();
    if (schemes.empty()) return;
    const JRef<String*> answer = Utils::base64Encode(newString("scheme=" + schemes.front().text()));
    const auto url = NSURL::URLWithString("Quorvel://esnsync/?" + answer->str());
    UIApplication& application = UIApplication::sharedApplication();
    if (url && application.canOpenURL(*url)) application.openURL(*url);
}

}  // namespace

Utils::FaultyRequest HttpReqInfo::asFaulty() const {
    // No form but an alert's is without a caller.
    Utils::FaultyRequest request{.isSent = isForm(),
                                 .isGone = requestType == RequestFormSubmit && !hadCaller};
    if (requestType == RequestUrl && !imageRequest && targetUrl) request.page = targetUrl->toString();
    // Its sheet looks as after a success.
    if (requestType == RequestSignatureSubmit)
        request.lost = ResMng::getResVal(RequestRow::of(requestType).failure)->str();
    return request;
}

void HttpReqInfo::processFaultResponse() {
    const Fault fault(responseText->toString());
    KEST_LOG(LogWarn, "%s was refused with the code %d", RequestRow::of(requestType).command, fault.code);
    if (requestType == RequestQueryLatestClient) {
        // The client repeats this question by itself: each user hears once why it is refused.
        const bool isFromAgent = Global::getGlobal()->isIdentityFromOtherApp;
        if (!isToBeTold(Origin::inForce() + (isFromAgent ? " agent " : " ") + std::to_string(fault.code)))
            return;
        if (fault.code == UnknownDevice && !isFromAgent) return askAgentForIdentity();
    }
    const auto* registering = dynamic_cast<const RegistrationCaller*>(formView.get());
    if (registering && registering->hearsRefusal()) return;
    const bool isScripts = formView || formView.isGone();
    if (requestType == RequestUserRegister && isScripts && (fault.code == 101 || fault.code == 1011)) return;
    const bool isAlwaysTold = requestType == RequestQueryLatestClient || requestType == RequestGetAppList;
    if (background && !isAlwaysTold) return;
    if (const JRef<Object*> texts = extra ? extra->get(OpenPageEvent::Sessions) : nullptr) {
        const JRef<FaultAttribute*> rule =
            AuthenticationManager::getInstance()->getAttributeFromCode(appOfRules(), fault.code);
        if (rule && !isEmpty(rule->nextAction))  // else nothing comes that they are for
            ConnectDelegate::current()->keepTexts(appId, jrefCast<HashMap*>(texts));
    }
    tellWhereAsked([self = JRef<HttpReqInfo*>(this), fault] {
        Utils::showHtmlFault(fault.code, fault.text, self->appOfRules(), self->pageUrl, self->asFaulty());
    });
}

// ---- The user's registration

/// Without a function of the script the app starts anew, and shows what it knows of the user.
bool HttpReqInfo::processRegisterResponse() {
    if (isForUserInForce()) Registration::accepted();
    if (isHandedOn) ConnectDelegate::current()->deviceHandedOn(page.get());
    if (AuthenticationManager::excuseFun({}, formView) || !page || formView.isGone()) return true;
    ConnectDelegate::current()->userHasRegistered(page.get(), !formView);
    return true;
}

bool HttpReqInfo::processRegisterFailure(const RequestOutcome& outcome) {
    Registration::doubt();
    const Fault fault(responseText->toString());
    const int status = fault.code ? fault.code : -1;  // 0 is a success
    return AuthenticationManager::excuseFun({status, fault.text}, formView) || showNoConnection(outcome);
}
