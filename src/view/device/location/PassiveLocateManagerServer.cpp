// The location task's side of the exchange with its server: asking for the task, confirming it, reporting.
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/json/JsonMembers.h"
#include "os/utils/Encodings.h"
#include "os/utils/Text.h"
#include "os/zip/Gzip.h"
#include "platform/device/NSString.h"
#include "platform/net/HttpRequest.h"
#include "view/device/location/LocationJournal.h"
#include "view/device/location/LocationRecords.h"
#include "view/device/location/PassiveLocateManager.h"

using LocationJournal::recordJournal;

namespace {

enum RequestId { Confirmation = 1, ReportOfPositions = 2, Query = 3 };
enum TaskStatus { TaskWasSet = 0, QueryHasFailed = 1 };

int idOf(HttpRequest& request) {
    return std::any_cast<int>(request.userInfo()["requestid"]);
}

bool isAccepted(const std::optional<JsonNode>& reply) {
    return reply && Utils::parseToInt(newString(memberText(*reply, "resultcode")), -1) == 0 &&
           !memberText(*reply, "resultcode").empty();
}

/// Some servers confirm without a word of JSON; an error page is no such answer.
bool isPlainConfirmation(const HttpRequest& request) {
    return request.responseStatusCode() / 100 == 2 &&
           !NSString::trim(request.responseBody()).starts_with('<');
}

const char* failureText(HttpError error) {
    if (error == HttpErrorConnection) return "网络连接失败";
    return error == HttpErrorTimeOut ? "网络连接超时" : "请求时发生错误";
}

/// Servers read the id as a number, when it is one.
std::string idAsJson(const std::string& id) {
    const bool isNumber = !id.empty() && Utils::IsNumber(newString(id), false);
    return isNumber ? id : "\"" + escapeJson(id) + "\"";
}

}  // namespace

bool PassiveLocateManager::setBgLocationUrl(const std::string& json, const JRef<String*>& appId) {
    const auto addresses = JsonNode::parse(json);
    const auto keep = [&](const char* member, const char* attribute, std::string& address) {
        address = memberText(*addresses, member);
        configDomElement_->setAttribute(newString(attribute), Utils::escapexml(newString(address)));
    };
    // On a new device a page may ask before it has said where.
    const bool isAwaited = gpsInfo_.querytaskUrl.empty() && queryTaskCallBack_;
    bool isKept = addresses && configDomElement_;
    if (isKept) {
        keep("queryTaskUrl", "querytaskUrl", gpsInfo_.querytaskUrl);
        keep("confirmTaskUrl", "confirmtaskUrl", gpsInfo_.confirmtaskUrl);
        keep("uploadUrl", "uploadurl", gpsInfo_.uploadurl);
        configDomElement_->setAttribute(OwnerAttribute, cText(appId));
        isKept = updateLocationTask();
    }
    recordJournal(isKept ? "设置定位服务器url地址成功!" : "设置定位服务器url地址失败!");
    if (isKept && isAwaited) queryTask(taskJsonStr_, queryTaskCallBack_);
    return isKept;
}

// ---- Requests

void PassiveLocateManager::queryTask(const std::string& json, QueryCallBack callBack) {
    taskJsonStr_ = json;
    reporttype_ = 1;
    queryTaskCallBack_ = std::move(callBack);
    const auto query = JsonNode::parse(json);
    if (!query) return recordJournal("向定位服务器查询定位任务配置传入的JSON错误!");
    userId_ = memberText(*query, "userId");
    ecid_ = memberText(*query, "ecId");
    lastQuery_ = gpsInfo_.querytaskUrl + "\n" + userId_ + "\n" + ecid_;
    send({.url = gpsInfo_.querytaskUrl, .requestId = Query, .context = lastQuery_});
}

void PassiveLocateManager::changeTaskStatus(int status) {
    recordJournal("更改任务状态!");
    send({.url = gpsInfo_.confirmtaskUrl,
          .body = "{\"taskid\":" + idAsJson(gpsInfo_.taskid) + ",\"status\":" + std::to_string(status) +
                  ",\"type\":" + std::to_string(reporttype_ - 1) + "}",
          .requestId = Confirmation});
}

void PassiveLocateManager::uploadLocationDataWithCallbackFun(CallBack callBack) {
    uploadDataCallBack_ = std::move(callBack);
    uploadLocationData();
}

/// What travels with a report until its answer.
struct PassiveLocateManager::Report {
    PropertyList::Array entries;  // of the record file, for which it stands
    bool isOnDemand = false;
    std::vector<CallBack> told = {};
};

void PassiveLocateManager::uploadLocationData() {
    // Before there is a plan nobody would know whose the records are: they wait for it.
    if (gpsInfo_.taskid.empty() && gpsInfo_.enddate.empty()) return;
    if (uploadDataCallBack_ && !gpsInfo_.isTaskEffective()) return;
    std::vector<CallBack> told;
    if (uploadDataCallBack_) told.push_back(uploadDataCallBack_);
    if (const auto underWay = reportUnderWay_.lock()) {  // the server would count its records twice
        underWay->told.insert(underWay->told.end(), told.begin(), told.end());
        uploadDataCallBack_ = nullptr;
        return;
    }
    PropertyList::Array entries = LocationRecords::all();
    if (entries.empty()) return recordJournal("本地上传文件没有内容!");
    std::vector<JsonNode> infos;
    for (const PropertyList& entry : entries) {
        JsonNode data = LocationRecords::toJson(entry);
        data.label = "data";
        infos.push_back({JsonNode::Object, {}, {}, {{JsonNode::Number, "1", "type", {}}, std::move(data)}});
    }
    uploadDataCallBack_ = nullptr;
    const auto report =
        std::make_shared<Report>(Report{.entries = std::move(entries), .told = std::move(told)});
    reportUnderWay_ = report;
    sendReport(gpsInfo_.taskid, std::move(infos), report);
}

void PassiveLocateManager::uploadImmediateEntry(const PropertyList& entry, const OnDemand& asked) {
    PropertyList sent = entry;
    sent.remove("batterystatus");
    sendReport(
        asked.taskId, {LocationRecords::toJson(sent)},
        std::make_shared<Report>(Report{.entries = {entry}, .isOnDemand = true, .told = {asked.told}}));
}

void PassiveLocateManager::sendReport(const std::string& taskId, std::vector<JsonNode> infos,
                                      const std::shared_ptr<Report>& report) {
    recordJournal("开始上报位置信息!");
    const JRef<String*> reportId = Utils::base64Encode(newString(LocationJournal::timeText(NSDate::date())));
    const JsonNode body{JsonNode::Object,
                        {},
                        {},
                        {{JsonNode::Text, escapeJson(taskId), "taskid", {}},
                         {JsonNode::Number, std::to_string(reporttype_), "reporttype", {}},
                         {JsonNode::Text, reportId->str(), "reportid", {}},
                         {JsonNode::Array, {}, "locationinfos", std::move(infos)}}};
    send({.url = gpsInfo_.uploadurl,
          .headers = {{"Content-Encoding", "gzip"}},
          .body = gzipped(body.write()),
          .requestId = ReportOfPositions,
          .context = report});
}

void PassiveLocateManager::send(PlainHttpRequest request) {
    request.headers.emplace_back("x-location-key",
                                 Global::getGlobal()->getXLocationKey(userId_, ecid_)->str());
    request.delegate = this;
    PlainHttpNetwork::sharedInstance().sendHttpRequestWithInfo(request);
}

// ---- Replies

/// To a query for another user, or at another server, than the last one.
bool PassiveLocateManager::isOutdated(HttpRequest& request) const {
    return idOf(request) == Query && std::any_cast<std::string>(request.userInfo()["context"]) != lastQuery_;
}

void PassiveLocateManager::requestDone(HttpRequest& request) {
    if (isOutdated(request)) return;
    const auto reply = JsonNode::parse(request.responseString());
    const bool accepted = isAccepted(reply);
    switch (idOf(request)) {
        case Confirmation:
            if (reply ? !accepted : !isPlainConfirmation(request)) return recordJournal("任务状态变更失败!");
            recordJournal("任务状态变更成功,启动被动定位任务!");
            stopLocationTask();
            startLocationTask();
            return uploadLocationData();  // each plan starts the timers anew: their tick may never come
        case ReportOfPositions: {
            const auto report = std::any_cast<std::shared_ptr<Report>>(request.userInfo()["context"]);
            if (accepted) LocationRecords::remove(report->entries);  // the script may ask for the next report
            endReport(report, accepted ? Succeeded : Refused);
            return recordJournal(accepted ? "上报位置信息成功!" : "上报位置信息失败!");
        }
        case Query:
            if (accepted) return takeTask(reply->find("config"));
            recordJournal("设置本地任务失败!");
            return callQueryTaskCallBackWithResultCode(Refused);
    }
}

void PassiveLocateManager::requestWrong(HttpRequest& request) {
    if (isOutdated(request)) return;
    const std::string reason = failureText(request.error());
    switch (idOf(request)) {
        case Confirmation:
            return recordJournal(reason + ",任务状态变更失败!");
        case ReportOfPositions:
            endReport(std::any_cast<std::shared_ptr<Report>>(request.userInfo()["context"]), NetworkFailed);
            return recordJournal(reason + ",上传位置信息失败!");
        case Query:
            callQueryTaskCallBackWithResultCode(NetworkFailed);
            changeTaskStatus(QueryHasFailed);
            return recordJournal(reason + ",查询定位任务失败!");
    }
}

void PassiveLocateManager::takeTask(const JsonNode* config) {
    if (!config || config->kind != JsonNode::Object) return callQueryTaskCallBackWithResultCode(Refused);
    taskJsonStr_ = JsonNode{JsonNode::Object, {}, {}, config->children}.write();
    gpsInfo_.takeTask(*config);
    const bool canRun = gpsInfo_.hasEnd();
    recordJournal(!canRun ? "设置本地任务失败!" : isTaskRunning_ ? "本地任务重置!" : "设置本地任务成功!");
    callQueryTaskCallBackWithResultCode(canRun ? Succeeded : Refused);
    startLocationTask();
    changeTaskStatus(canRun ? TaskWasSet : QueryHasFailed);
}

void PassiveLocateManager::callQueryTaskCallBackWithResultCode(Result result) {
    const QueryCallBack callBack = std::exchange(queryTaskCallBack_, nullptr);
    callBack ? callBack(result, gpsInfo_.taskid)
             : recordJournal("_queryTaskCallBack 为空，查询任务回调函数失败!");
}

void PassiveLocateManager::endReport(const std::shared_ptr<Report>& report, Result result) {
    if (!report->isOnDemand) reportUnderWay_.reset();
    for (const CallBack& told : report->told) told(result);
    if (!report->told.empty()) return;
    recordJournal(report->isOnDemand ? "_immediateLocationCallBack 为空，立即定位回调函数失败!"
                                     : "_uploadDataCallBack 为空，立即定位回调函数失败!");
}
