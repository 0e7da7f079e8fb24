#include "conn/request/RequestTable.h"

#include <map>

#include "event/HttpReqEvent.h"

namespace {

using enum ServerOfRequest;

bool always(const HttpReqEvent&) {
    return true;
}

/// Who has tapped an app sees that it is about to open.
bool unlessOpening(const HttpReqEvent& event) {
    return !event.nextEvent;
}

bool asSubmitted(const HttpReqEvent& event) {
    return event.backgroundSubmit;
}

bool unlessFollowed(const HttpReqEvent& event) {
    return !event.showProgress || event.backgroundDownload || event.backgroundSubmit;
}

}  // namespace

const RequestRow& RequestRow::of(int requestType) {
    using Info = HttpReqInfo;
    static const RequestRow unknown;
    const auto storeList = [](const char* command) {
        return RequestRow{.command = command,
                          .build = &Info::processNativeReqRequest,
                          .answers = AnswerJson,
                          .read = &Info::processStoreResponse,
                          .fail = &Info::processStoreFailure,
                          .failure = "store.baddata",
                          .server = Store};
    };
    static const std::map<int, RequestRow> rows = {
        // ---- Apps
        {RequestGetAppList,
         {.command = "GETAPPLIST",
          .build = &Info::processGetAppListRequest,
          .answers = AnswerXml,
          .root = "applist",
          .read = &Info::processGetAppListResponse,
          .fail = &Info::processGetAppListFailure,
          .failure = "connection.noapplist",
          .server = Own}},
        {RequestGetApp,
         {.command = "GETAPP",
          .build = &Info::processGetAppRequest,
          .answers = AnswerFile,
          .read = &Info::processGetAppResponse,
          .fail = &Info::processGetAppFailure,
          .failure = "logic.installfailed",
          .server = Own}},
        {RequestQueryLatestApp,
         {.command = "QUERYLATESTAPP",
          .build = &Info::processQueryLatestAppRequest,
          .answers = AnswerXml,
          .root = "app",
          .read = &Info::processQueryLatestAppResponse,
          .fail = &Info::processQueryLatestAppFailure,
          .failure = "common.connectfail",
          .server = Own,
          .isInBackground = unlessOpening}},
        {RequestUninstallApp,
         {.command = "UNINSTALLAPP", .build = &Info::nameApp, .fail = &Info::nobodyWaits}},
        {RequestExitApp,
         {.command = "EXITAPP",
          .build = &Info::nameApp,
          .fail = &Info::nobodyWaits,
          .isInBackground = always}},

        // ---- The client
        {RequestQueryLatestClient,
         {.command = "QUERYLATESTCLIENT",
          .build = &Info::processLatestClientRequest,
          .answers = AnswerXml | AnswerNothing,
          .root = "client",
          .read = &Info::processClientUpdateRsp,
          .fail = &Info::processLatestClientFailure,
          .failure = "connection.noversion",
          .server = Own}},
        {RequestClientPackage,
         {.command = "DOWNLOAD",
          .build = &Info::processGetUpgradeClientRequest,
          .answers = AnswerFile | AnswerXml,
          .read = &Info::processGetUpgradeClientResponse,
          .fail = &Info::showNoConnection,
          .failure = "connection.nofile"}},
        {RequestUserRegister,
         {.command = "USERREGISTER",
          .answers = AnyOwnWords,
          .read = &Info::processRegisterResponse,
          .fail = &Info::processRegisterFailure,
          .failure = "connection.noregistration"}},
        {RequestStartupImages,
         {.command = "GETCLIENTSTARTUPIMAGE",
          .answers = AnswerXml,
          .root = "result",
          .read = &Info::processGetclinetimageResponse,
          .fail = &Info::nobodyWaits}},
        {RequestDemoCentre,
         {.answers = AnyOwnWords, .read = &Info::processDemoCentreResponse, .failure = "connection.nodemo"}},
        {RequestErrorLogUpload,
         {.command = "ERRORLOGUPLOAD",
          .build = &Info::processLogUploadRequest,
          .answers = AnswerXml | AnswerNothing,
          .read = &Info::deleteCrashLog,
          .fail = &Info::nobodyWaits,
          .isInBackground = always}},
        {RequestNormalLogUpload,
         {.command = "NORMALLOGUPLOAD",
          .build = &Info::processLogUploadRequest,
          .fail = &Info::nobodyWaits,
          .isInBackground = always}},
        {RequestExitClient,
         {.command = "EXITCLIENT",
          .fail = &Info::nobodyWaits,
          .isInBackground = always,
          .isHousekeeping = true}},

        // ---- Pages, forms and files
        {RequestUrl,
         {.command = "URLREQ",
          .build = &Info::processURLReqRequest,
          .read = &Info::processUrlResponse,
          .fail = &Info::processUrlFailure}},
        {RequestFormSubmit,
         {.command = "FORMSUBMIT",
          .build = &Info::processFormSubmitRequest,
          .answers = AnyAnswer,
          .read = &Info::processFormSubmitResponse,
          .fail = &Info::processFormSubmitFailure,
          .failure = "connection.uncertain",
          .isInBackground = asSubmitted}},
        {RequestQueryFormSubmitState,
         {.command = "QUERYFORMSUBMITSTAT",
          .build = &Info::processFormSubmitStateRequest,
          .answers = AnswerXml | AnswerFault,
          .root = "state",
          .read = &Info::processFormSubmitStateResponse,
          .fail = &Info::processFormSubmitStateFailure,
          .isInBackground = asSubmitted}},
        {RequestDownload,
         {.command = "DOWNLOAD",
          .build = &Info::processDownloadRequest,
          .answers = AnswerFile | AnswerPicture | AnswerXml | AnswerJson | AnswerText,
          .root = "excel",  // a chart's data
          .read = &Info::processBinaryResponse,
          .fail = &Info::processDownloadFailure,
          .failure = "connection.nofile",
          .isInBackground = unlessFollowed}},
        {RequestAjax,
         {.command = "AJAXREQ",
          .build = &Info::processAjaxReqRequest,
          .answers = AnyAnswer,
          .read = &Info::processAjaxResponse,
          .fail = &Info::processAjaxFailure}},
        {RequestExpand,
         {.build = &Info::processExpandRequest,
          .answers = AnyAnswer,
          .read = &Info::processExpandResponse,
          .fail = &Info::processExpandFailure}},

        // ---- Previews
        {RequestPreview,
         {.command = "PREVIEW",
          .build = &Info::processPreViewRequest,
          .read = &Info::processPreViewResponse,
          .fail = &Info::processPreViewFailure,
          .failure = "connection.nopreview",
          .server = Preview}},
        {RequestSignature,
         {.command = "SIGNATURE",
          .build = &Info::processPreViewRequest,
          .read = &Info::processPreViewResponse,
          .fail = &Info::processPreViewFailure,
          .failure = "connection.nopreview",
          .server = Preview}},
        {RequestSignatureSubmit,
         {.command = "SIGNATURESUBMIT",
          .build = &Info::processSignatureSubmitRequest,
          .answers = AnyOwnWords,
          .failure = "connection.nosignature"}},

        // ---- Push messages
        {RequestGetPushParams,
         {.command = "GETPUSHPARAMS",
          .build = &Info::processGetPushParamsRequest,
          .answers = AnswerXml | AnswerFault,
          .root = "params",
          .read = &Info::processPushResponse,
          .fail = &Info::nobodyWaits,
          .isHousekeeping = true}},
        {RequestGetChannelList,
         {.command = "GETCHANNELLIST",
          .build = &Info::nameApp,
          .answers = AnyAnswer,
          .read = &Info::processPushResponse,
          .fail = &Info::processPushFailure,
          .isHousekeeping = true}},
        {RequestSubscribe,
         {.command = "SUBSCRIBE",
          .build = &Info::nameApp,
          .answers = AnyAnswer,
          .read = &Info::processSubscribeResponse,
          .fail = &Info::processPushFailure,
          .isHousekeeping = true}},
        {RequestExitPushProcess,
         {.command = "EXITPUSHPROCESS", .build = &Info::processClosePush, .fail = &Info::nobodyWaits}},

        // ---- The native store
        {RequestStoreCategories, storeList("GETAPPCATEGORYLIST")},
        {RequestStoreApps, storeList("GETCATEGORYAPPLIST")},
        {RequestStoreOfficeApps, storeList("GETOFFICEAPPLIST")},

        {RequestInterrupt,
         {.build = &Info::processInterruptRequest,
          .isInBackground = always}},  // ends another request; never sent
    };
    const auto row = rows.find(requestType);
    return row == rows.end() ? unknown : row->second;
}
