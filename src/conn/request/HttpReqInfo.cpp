#include "conn/request/HttpReqInfo.h"

#include "conn/ConnectDelegate.h"
#include "event/SubmitFormEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"

namespace {

/// Index: the request type minus 1. An empty name is sent as an empty header.
constexpr const char* commandNames[] = {"GETAPPLIST",
                                        "GETAPP",
                                        "QUERYLATESTCLIENT",
                                        "URLREQ",
                                        "FORMSUBMIT",
                                        "DOWNLOAD",
                                        "EXITAPP",
                                        "EXITCLIENT",
                                        "AJAXREQ",
                                        "QUERYLATESTAPP",
                                        "",
                                        "",
                                        "PREVIEW",
                                        "EXITPUSHPROCESS",
                                        "DOWNLOAD",
                                        "GETPUSHPARAMS",
                                        "GETCHANNELLIST",
                                        "SUBSCRIBE",
                                        "UNINSTALLAPP",
                                        "USERREGISTER",
                                        "QUERYFORMSUBMITSTAT",
                                        "GETCLIENTSTARTUPIMAGE",
                                        "",
                                        "SIGNATURE",
                                        "SIGNATURESUBMIT",
                                        "ERRORLOGUPLOAD",
                                        "NORMALLOGUPLOAD",
                                        "GETAPPCATEGORYLIST",
                                        "GETCATEGORYAPPLIST",
                                        "GETOFFICEAPPLIST"};

}  // namespace

HttpReqInfo::HttpReqInfo() {
    appId = new String();
}

HttpReqInfo::~HttpReqInfo() = default;

void HttpReqInfo::processHttpRequest() {
    const bool isKnown = requestType >= 1 && requestType <= int(std::size(commandNames));
    headers->put("cmd", isKnown ? commandNames[requestType - 1] : "");
    if (pushIdentifier > 0) headers->put("pushidentifier", pushIdentifier);
    if (!isEmpty(channelId)) headers->put("channelid", channelId->c_str());

    switch (requestType) {
        case RequestGetAppList:
            return processGetAppListRequest();
        case RequestGetApp:
            return processGetAppRequest();
        case RequestQueryLatestClient:
            headers->put("clientconfigurl", cText(Global::getGlobal()->getOaSetInfo()->ip_));
            headers->put("openudid", cText(Global::getGlobal()->getOpenudid()));
            return;
        case RequestUrl:
            return processURLReqRequest();
        case RequestFormSubmit:
            return processFormSubmitRequest();
        case RequestDownload:
            return processDownloadRequest();
        case RequestExitApp:
        case RequestGetChannelList:
        case RequestSubscribe:
        case RequestUninstallApp:
            headers->put("appid", cText(appId));
            return;
        case RequestExitClient:
            KEST_LOG(LogDebug, "Process the [EXITCLIENT] request!");
            return;
        case RequestAjax:
            return processAjaxReqRequest();
        case RequestQueryLatestApp:
            return processQueryLatestAppRequest();
        case RequestInterrupt:
            return processInterruptRequest();
        case RequestExpand:
            return processExpandRequest();
        case RequestPreview:
        case RequestSignature:
            return processPreViewRequest();
        case RequestExitPushProcess:
            return processClosePush();
        case RequestClientPackage:
            return processGetUpgradeClientRequest();
        case RequestGetPushParams:
            headers->put("clientconfigurl", cText(Global::getGlobal()->getOaSetInfo()->ip_));
            return;
        case RequestQueryFormSubmitState:
            return processFormSubmitStateRequest();
        case RequestSignatureSubmit:
            return processSignatureSubmitRequest();
        case RequestErrorLogUpload:
        case RequestNormalLogUpload:
            body->append(url);
            return;
        case RequestStoreCategories:
        case RequestStoreApps:
        case RequestStoreOfficeApps:
            return processNativeReqRequest(requestType);
        default:
            return;
    }
}

JRef<String*> HttpReqInfo::getAppUrl() const {
    const JRef<OaSetInfo*> server = Global::getGlobal()->getOaSetInfo();
    return newString(server->ip_->str() + "_" + std::to_string(server->port_) + "_" + cText(appId) + "_" +
                     cText(tagText));
}

void HttpReqInfo::processDownloadCache() {
    ConnectDelegate::current()->processDownloadCache(this);
}

void HttpReqInfo::setTransactionInfo(const JRef<HttpResponseProgressInfo*>& progress,
                                     const JRef<String*>& address) {
    if (progress->totalSize == 0) return;
    ++transactionCount;
    ConnectDelegate::current()->setTransactionInfo(this, progress, address);
}
