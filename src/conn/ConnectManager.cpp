#include "conn/ConnectManager.h"

#include "conn/Http.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "os/global/Global.h"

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

/// Pages write "&amp;" between the pairs of an address; servers want "&". The address becomes the last
/// parameter.
void plainAddress(LinkerHashMap& params) {
    const JRef<ByteStream*> url = params.get("url");
    if (!url || url->getLength() == 0 || url->startsWith("&amp;")) return;
    const JRef<ByteStream*> plain = new ByteStream(*url);
    plain->memReplace("&amp;", "&");
    params.remove(params.getKeyByValue("url"));
    params.put("url", plain);
}

void copyFields(HttpReqEvent& event, HttpReqInfo& request) {
    request.backgroundDownload = event.backgroundDownload;
    request.requestType = event.requestType;
    request.formHeaders = event.formHeaders;
    request.formFields = event.formFields;
    request.params = event.params;
    request.appId = event.appId;
    request.tagText = event.tagText;
    request.extraText = event.extraText;
    request.pageUrl = event.pageUrl;
    request.page = event.page;
    request.callerView = event.callerView;
    request.pageFlag = event.pageFlag;
    request.pageParam = event.pageParam;
    request.pageLocation = event.pageLocation;
    request.nextEvent = std::move(event.nextEvent);
    request.body = event.body;
    request.refId = event.refId;
    request.openAfterDownload = event.openAfterDownload;
    request.quietProgress = event.quietProgress;
    request.extraFlag = event.extraFlag;
    request.method = event.method;
    request.targetFlag = event.targetFlag;
    request.sourceModule = event.sourceModule;
    request.responseEventType = event.responseEventType;
    request.linkData = event.linkData;
    request.storeParams = event.storeParams;
    request.imageRequest = event.imageRequest;
    request.formEvent = event.formEvent;
    request.formView = event.formView;
    request.hadCaller = bool(event.formView);
    request.storeCallback = event.storeCallback;
    request.extraInt = event.extraInt;
    request.extraFlag2 = event.extraFlag2;
    request.getType = event.getType;
    request.pushIdentifier = event.pushIdentifier;
    request.channelId = event.channelId;
    request.scriptRequest = event.scriptRequest;
    request.directRequest = event.directRequest;
    request.responseTag = event.responseTag;
    request.useOwnServer = event.useOwnServer;
    request.extra = event.extra;
    if (event.requestType == RequestAjax) request.timeoutSeconds = event.timeoutSeconds;
    request.showProgress = !event.background && event.showProgress;
}

}  // namespace

int ConnectManager::handleKestReqEvent(EventObj& obj) {
    auto& event = static_cast<HttpReqEvent&>(obj);
    tryUpgradeIfNeed(event);

    Http& http = *Http::getInstance();
    const JRef<HttpReqInfo*> request = new HttpReqInfo();
    http.processHTTPRequestID(request);
    if (kind_ == ConnectBackground) request->background = event.background;
    copyFields(event, *request);
    if (kind_ == ConnectForeground) showStarted(request, event);

    plainAddress(*request->params);
    if (const JRef<ByteStream*> photo = request->params->get("photoid")) request->photoId = photo->toString();
    request->isAlbum = bool(request->params->get("isalbum"));
    request->isReadahead = bool(request->params->get("isReadahead"));
    if (event.urlGiven) request->url = event.givenUrl->toByteStream();

    request->processHttpRequest();
    if (request->requestType == RequestInterrupt) return 0;

    if (!event.urlGiven && event.directRequest) {
        request->headers = event.directHeaders;
        request->url = event.directUrl;
    } else if (!event.urlGiven) {
        http.processHTTPRequestURL(request);
    }
    http.processHTTPRequestInfo(request);
    return 0;
}

void ConnectManager::showStarted(const JRef<HttpReqInfo*>& request, const HttpReqEvent& event) {
    const int kind = event.quietProgress                    ? ProgressQuietStarted
                     : event.requestType == RequestDownload ? ProgressDownloadStarted
                                                            : ProgressStarted;
    const JRef<HttpResponseProgressInfo*> progress = new HttpResponseProgressInfo(kind);
    progress->requestId = request->requestId;
    request->progressShown = true;
    request->postProgressMsgToNcView(progress);
}

/// Once in a run the first ordinary request starts a look for a newer client.
void ConnectManager::tryUpgradeIfNeed(const HttpReqEvent& event) {
    Global& global = *Global::getGlobal();
    if (!global.isFirstNetRequest()) return;
    if (event.requestType == RequestQueryLatestClient) return global.setIsFirstNetRequest(false);
    switch (event.responseEventType) {  // the push module's own requests
        case 4:
        case 6:
        case 7:
        case 16:
        case 17:
        case 18:
            return;
        default:
            break;
    }
    switch (event.requestType) {
        case RequestExitClient:
        case RequestGetPushParams:
        case RequestGetChannelList:
        case RequestSubscribe:
            return;
        default:
            break;
    }
    global.setIsFirstNetRequest(false);
    EventManager::getInstance()->postEvent(
        ModuleLogic, new ExecuteScriptEvent(newString("script:gokestupdate_background")));
}
