// Sorts every answer: by what was asked for, by its content type, and by what the server says it can do. The
// handlers are in the files named after their kind of answer.
#include "conn/AuthenticationManager.h"
#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "conn/Http.h"
#include "conn/RequestOwners.h"
#include "conn/events/GetOfficeAppListResponseEvent.h"
#include "conn/events/HttpRspEvent.h"
#include "conn/store/StoreProtocol.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "os/global/Global.h"
#include "os/json/JsonMembers.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"

int HttpReqInfo::httpContentTypeToId(const ByteStream& type) {
    static constexpr std::pair<const char*, int> types[] = {{"image/png", ContentTypePng},
                                                            {"image/gif", ContentTypeGif},
                                                            {"application/uixml+xml", ContentTypePage},
                                                            {"text/xml", ContentTypeXml},
                                                            {"application/octet-stream", ContentTypeBinary},
                                                            {"application/json", ContentTypeJson},
                                                            {"image/jpeg", ContentTypeJpeg}};
    for (const auto& [prefix, id] : types)
        if (type.startsWith(prefix)) return id;
    return ContentTypeOther;
}

void HttpReqInfo::processHttpResponse() {
    if (const JRef<ByteStream*> features = responseHeaders->get("Accept-Feature")) {
        const JRef<ArrayList*> list = Utils::splitStr(features->toString(), ";");
        for (int i = 0; i < list->length(); ++i)
            if (list->at<String*>(i)->equals("breakpointupload"))
                Global::getGlobal()->setIsNeedQureyFormSubmitState(true);
    }
    if (directRequest) {
        processExpandResponse();
        return postProgressEnded();
    }
    if (requestType == RequestDemoCentre) return processDemoCentreResponse();

    processNetworkInfo();
    if (requestType == RequestFormSubmit && processFormCallBack()) return;
    if (requestType == RequestQueryFormSubmitState) return processFormSubmitStateResponse();
    if (contentType.getLength() == 0) return processWithoutContentType();
    int id = httpContentTypeToId(contentType);
    // What was sent as a file is one, whatever its type.
    if (saveToFile && !imageRequest && (id == ContentTypeOther || requestType == RequestDownload))
        id = ContentTypeBinary;
    if (!processByRequestType(id)) processByContentType(id);
}

bool HttpReqInfo::isOwnQuery() const {
    return requestType == RequestQueryLatestClient || requestType == RequestQueryLatestApp ||
           requestType == RequestStartupImages || requestType == RequestErrorLogUpload ||
           requestType == RequestNormalLogUpload;
}

/// Remembers the apps that have to say when they leave.
void HttpReqInfo::processNetworkInfo() {
    if (requestType == RequestExitApp || requestType == RequestQueryLatestApp) return;
    if (isEmpty(appId) || appId->startsWith(HomeAppId)) return;
    Http::getInstance()->openSessions.insert(appId->str());
}

JRef<String*> HttpReqInfo::decodeResponse() {
    // Bytes that are no UTF-8 text give none.
    const ByteStream raw(responseData.bytes(), 0, int(responseData.length()));
    const JRef<String*> text = newString(raw.GetNSString());
    responseText = text->toByteStream();
    return text;
}

void HttpReqInfo::processExpandResponse() {
    decodeResponse();
    auto* event = new HttpRspEvent();
    event->status = statusCode;
    event->body = responseText;
    event->headers = responseHeaders;
    event->filePath = new ByteStream(*filePath);
    event->responseEventType = responseEventType;
    event->callerView = callerView;
    event->formView = formView;
    if (tagText) event->tagText = tagText;
    if (sourceModule >= ModuleLogic)
        EventManager::getInstance()->handleEvent(sourceModule, event);
    else
        delete event;
}

void HttpReqInfo::processRegisterResponse() {
    const Fault fault(decodeResponse());
    const int status = fault.found ? fault.code : statusCode == 200 ? 0 : statusCode;
    if (!AuthenticationManager::excuseFun(page.get(), {status, fault.text}, formView)) processFaultResponse();
}

namespace {
void deleteCrashLog() {
    Utils::deleteFile((Utils::rootPath() + "/sys_crash_log.txt").c_str());
}
}  // namespace

/// Also the road of requests that failed before an answer began.
void HttpReqInfo::processWithoutContentType() {
    switch (requestType) {
        case RequestGetAppList:
            processGetAppListResponse();
            break;
        case RequestGetApp:
            processGetAppResponse();
            break;
        case RequestAjax:
            return processAjaxResponse();
        case RequestQueryLatestApp:
            processQueryLatestAppResponse();
            break;
        case RequestClientPackage:
            processGetUpgradeClientResponse();
            break;
        case RequestUserRegister:
            processRegisterResponse();
            break;
        case RequestErrorLogUpload:
            deleteCrashLog();
            break;
        case RequestUrl:
        case RequestDownload:
        case RequestPreview:
        case RequestSignature:
            tellNothingCame();
            break;
        default:
            break;
    }
    tellWaiting();
    postProgressEnded();
}

/// True when the request type alone decides about the answer.
bool HttpReqInfo::processByRequestType(int contentTypeId) {
    const auto endShownProgress = [this] {
        if (progressShown) postProgressEnded();
        return true;
    };
    switch (requestType) {
        case RequestExitApp:
        case RequestExitClient:
        case RequestUninstallApp:
            postProgressEnded();
            return true;
        case RequestAjax:
            processAjaxResponse();
            return true;
        case RequestExitPushProcess:
            return endShownProgress();
        case RequestGetPushParams:
            processPushResponse(2);
            return endShownProgress();
        case RequestGetChannelList:
            processPushResponse(3);
            return endShownProgress();
        case RequestSubscribe:
            processPushResponse(5);
            return false;
        case RequestUserRegister:
            processRegisterResponse();
            postProgressEnded();
            return true;
        case RequestPreview:
        case RequestSignature:
            if (contentTypeId == ContentTypePage) return false;
            processPreViewResponse();
            return endShownProgress();
        case RequestSignatureSubmit:
            processSignatureSubmitResponse();
            return true;
        default:
            return false;
    }
}

void HttpReqInfo::processByContentType(int contentTypeId) {
    const bool isPackage = contentTypeId == ContentTypeBinary && hasPackage();
    switch (contentTypeId) {
        case ContentTypePng:
        case ContentTypeJpeg:
            processImageResponse(false);
            break;
        case ContentTypeGif:
            processImageResponse(true);
            break;
        case ContentTypeBinary:
            if (requestType == RequestClientPackage)
                processGetUpgradeClientResponse();
            else if (requestType == RequestGetApp)
                processGetAppResponse();
            else
                processBinaryResponse();
            break;
        case ContentTypeXml:
            if (processFaultResponse()) {
                if (imageRequest) processImageResponse(false);
            } else {
                processXmlByRequestType();
            }
            break;
        case ContentTypeJson:
            processAjaxJSONResponse();
            break;
        case ContentTypePage:
            if (isAlbum) return;
            processPageResponse();
            break;
        default:
            // Such as the login page of a hotel's network.
            if (isOwnQuery() && !Fault(decodeResponse()).found) return processWithoutContentType();
            processPageResponse();
            break;
    }
    processStoreResponse();
    if (isPackage) return;  // the box goes on with its unpacking
    tellWaiting();
    if (progressShown) postProgressEnded();
}

/// Whoever still waits for an app, a file or a picture hears that none has come.
void HttpReqInfo::tellWaiting() {
    if (imageRequest && !isEmpty(pageParam))
        ConnectDelegate::current()->completeImageFetch(std::exchange(pageParam, nullptr), NSData());
    tellInstaller(false);
    processJSDownloadFileCallBack(false, nullptr);
}

void HttpReqInfo::processXmlByRequestType() {
    switch (requestType) {
        case RequestGetAppList:
            return processGetAppListResponse();
        case RequestQueryLatestClient:
            return processClientUpdateRsp();
        case RequestQueryLatestApp:
            processQueryLatestAppResponse();
            return postProgressEnded();
        case RequestClientPackage:
            return processGetUpgradeClientResponse();
        case RequestStartupImages:
            return processGetclinetimageResponse();
        case RequestErrorLogUpload:
            return deleteCrashLog();
        case RequestNormalLogUpload:
            return;
        default:
            return processXMLResponse();
    }
}

void HttpReqInfo::processStoreResponse() {
    if (requestType == RequestStoreCategories || requestType == RequestStoreApps) {
        if (auto* screen = dynamic_cast<StoreCaller*>(storeCallback.get()))
            screen->processHttpResponse(responseText->toString(), requestType);
    } else if (requestType == RequestStoreOfficeApps) {
        auto* module = dynamic_cast<Module*>(storeCallback.get());
        if (!module) return;
        const auto reply = JsonNode::parse(responseText->toString()->str());
        if (!reply) return Utils::showAlertTexts(AlertPlain, "common.tip", "store.badreply");
        if (memberText(*reply, "resultcode") != "0") return;
        GetOfficeAppListResponseEvent event;
        event.appList = GetNativeOfficeAppListRsp(*reply).appList;
        module->handleEvent(event);
    }
}

// ---- Progress

void HttpReqInfo::postProgressEnded() {
    postProgressMsgToNcView(new HttpResponseProgressInfo(ProgressEnded));
}

void HttpReqInfo::postProgressMsgToNcView(const JRef<HttpResponseProgressInfo*>& progress,
                                          const JRef<String*>& text) {
    ConnectDelegate& screens = *ConnectDelegate::current();
    const bool silent = quietProgress && background;
    switch (progress->kind) {
        case ProgressStarted:
        case ProgressPackageData:
        case ProgressFormData:
        case ProgressUnpack:
        case ProgressDownloadStarted:
        case ProgressQuietStarted: {
            const bool isForm =
                requestType == RequestFormSubmit || requestType == RequestQueryFormSubmitState;
            if (silent || (isForm && background && progress->kind != ProgressUnpack)) return;
            return screens.showProgressDialog(progress, this);
        }
        case ProgressEnded:
            return screens.showProgressDialog(progress, this);
        case ProgressFailed:
            if (!silent) screens.showProgressDialog(progress, this);
            if (requestType == RequestGetApp && !Global::getGlobal()->getCurrentAppId()->equals(HomeAppId))
                askToUpdateAgain();
            return;
        case ProgressFileData: {
            screens.showProgressDialog(progress, this);
            setTransactionInfo(progress, text ? text : String::nullString());
            if (!background && !quietProgress && !screens.isDownloadScreenShowing())
                screens.checkIsDownloadingAndShow(screens.getUUidString(text, openAfterDownload ? "2" : "0"));
            firstProgress = false;
            return;
        }
        default:
            return screens.showNetConnectPage(progress);
    }
}
