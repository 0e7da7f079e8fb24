// Answers that somebody else reads: scripts, the preview manager, the push module; and faults of the server.
#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "conn/events/HttpRspEvent.h"
#include "event/EventManager.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"

// ---- Scripts

void HttpReqInfo::processAjaxResponse() {
    decodeResponse();
    HttpRspEvent event;
    event.refId = refId;
    event.requestType = requestType;
    event.status = statusCode;
    event.headers = responseHeaders;
    event.body = new ByteStream(responseData.bytes(), 0, int(responseData.length()));
    if (scriptRequest)
        ConnectDelegate::current()->processAjaxRsp(event);
    else
        ConnectDelegate::current()->processAjaxResponse(event);
    if (!background) postProgressEnded();
}

void HttpReqInfo::processAjaxJSONResponse() {
    decodeResponse();
    HttpRspEvent event;
    event.refId = refId;
    event.body = responseText;
    ConnectDelegate::current()->processAjaxResponse(event);
}

void HttpReqInfo::processAjaxInterrupt() {
    ConnectDelegate::current()->processAjaxInterrupt(refId);
}

// ---- Previews

void HttpReqInfo::processPreViewResponse() {
    if (const Fault fault(decodeResponse()->trim()); fault.found) {
        if (!background) Utils::showHtmlFault(fault.code, fault.text);
        return;
    }
    if (saveToFile) {  // the server has named the page like a download
        responseData = NSFileManager::readFile(filePath->c_str());
        NSFileManager::removeItem(filePath->c_str());
    }
    const JRef<PreviewDataInfo*> preview = previewData();
    preview->isSignature = requestType == RequestSignature;
    if (!preview->isSignature)
        preview->extra = extra;
    else if (const JRef<String*> style = extra ? jrefCast<String*>(extra->get("previewstyle")) : nullptr)
        preview->previewParam = style;
    ConnectDelegate::current()->processPreviewResponse(preview);
}

void HttpReqInfo::processSignatureSubmitResponse() {
    const Fault fault(decodeResponse()->trim());
    if (background) return;
    postProgressEnded();
    if (fault.found) Utils::showHtmlFault(fault.code, fault.text);
}

// ---- Push

void HttpReqInfo::processPushResponse(int eventType) {
    auto* event = new HttpRspEvent();
    event->responseEventType = eventType;
    event->formView = formView;
    event->body = decodeResponse()->toByteStream();
    if (requestType == RequestGetChannelList) event->headers = responseHeaders;
    EventManager::getInstance()->postEvent(ModulePush, event);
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

int HttpReqInfo::processFaultResponse() {
    const Fault fault(decodeResponse());
    if (!fault.found) return 0;
    const JRef<FaultAttribute*> rule =
        AuthenticationManager::getInstance()->getAttributeFromCode(appId, fault.code);
    if (requestType == RequestQueryLatestClient && fault.code == UnknownDevice &&
        !Global::getGlobal()->isIdentityFromOtherApp) {
        askAgentForIdentity();
        return 1;
    }
    if (requestType == RequestUserRegister && (fault.code == 101 || fault.code == 1011)) return 1;
    if (requestType == RequestQueryLatestClient || requestType == RequestGetAppList)
        Utils::showHtmlFault(fault.code, fault.text, rule);
    if (!background || requestType == RequestAjax) Utils::showHtmlFault(fault.code, fault.text, rule, appId);
    return 1;
}
