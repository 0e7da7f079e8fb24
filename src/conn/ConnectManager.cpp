#include "conn/ConnectManager.h"

#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "conn/request/RequestTable.h"
#include "event/PushEvent.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Paths.h"

ForeGroundConnectManager* ForeGroundConnectManager::getInstance() {
    static ForeGroundConnectManager manager;
    return &manager;
}

BackGroundConnectManager* BackGroundConnectManager::getInstance() {
    static BackGroundConnectManager manager;
    return &manager;
}

DownLoadConnectManager* DownLoadConnectManager::getInstance() {
    static DownLoadConnectManager manager;
    return &manager;
}

void ConnectManager::clearAllReqs() {
    Http::getInstance()->resetNetworkInfo(false);
}

namespace {

/// The address becomes the last parameter.
void makeAddressPlain(LinkerHashMap& params) {
    const std::string url = textOf(params.get("url").get());
    if (url.empty()) return;
    params.remove(params.getKeyByValue("url"));
    params.put("url", UrlUtil::plainAddress(url).c_str());
}

}  // namespace

int ConnectManager::handleKestReqEvent(EventObj& obj) {
    auto& event = static_cast<HttpReqEvent&>(obj);
    tryUpgradeIfNeed(event);

    Http& http = *Http::getInstance();
    const JRef<HttpReqInfo*> request = new HttpReqInfo();
    http.processHTTPRequestID(request);
    request->takeFields(event);
    request->sourceModule = event.sourceModule;
    const bool isAboutApps = request->appId->startsWith(HomeAppId) ||
                             RequestRow::of(request->requestType).server == ServerOfRequest::Own;
    if (!request->askingAppId)
        request->askingAppId =
            isAboutApps ? ConnectDelegate::current()->appOfAsker(*request) : request->appId;
    if (!request->askedOver) request->askedOver = ConnectDelegate::current()->seenNow(request.get());
    request->hadCaller = bool(request->formView);
    if (request->background) request->showProgress = false;
    if (request->requestType != RequestAjax) request->timeoutSeconds = RequestFields::UsualTimeoutSeconds;
    if (kind_ != ConnectBackground) request->background = false;
    if (kind_ == ConnectForeground) showStarted(request);

    makeAddressPlain(*request->params);
    request->origin = Origin::ofApp(request->appId);
    request->user = Origin::inForce();
    request->downloadKey = request->keyOfDownload();
    if (event.urlGiven) request->url = event.givenUrl->toByteStream();

    request->processHttpRequest();
    if (request->requestType == RequestInterrupt) return 0;

    if (!event.urlGiven && request->directRequest) {
        request->headers = event.directHeaders;
        request->url = event.directUrl;
    } else if (!event.urlGiven) {
        http.processHTTPRequestURL(request);
    }
    http.processHTTPRequestInfo(request);
    return 0;
}

void ConnectManager::showStarted(const JRef<HttpReqInfo*>& request) {
    const int kind = request->quietProgress                    ? ProgressQuietStarted
                     : request->requestType == RequestDownload ? ProgressDownloadStarted
                                                               : ProgressStarted;
    const JRef<HttpResponseProgressInfo*> progress = new HttpResponseProgressInfo(kind);
    progress->requestId = request->requestId;
    request->postProgressMsgToNcView(progress);
}

/// The first ordinary request starts a look for a newer client, and the next one after a look that failed.
void ConnectManager::tryUpgradeIfNeed(const HttpReqEvent& event) {
    Global& global = *Global::getGlobal();
    if (!global.isFirstNetRequest()) return;
    if (event.requestType == RequestQueryLatestClient) return global.setIsFirstNetRequest(false);
    switch (event.responseEventType) {  // the push module's own requests
        case PushReplyRegister:
        case PushReplyList:
        case PushReplyAttachment:
            return;
        default:
            break;
    }
    if (RequestRow::of(event.requestType).isHousekeeping) return;
    Http::askServer();
}
