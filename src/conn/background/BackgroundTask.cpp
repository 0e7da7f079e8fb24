#include "conn/background/BackgroundTask.h"

#include <cstdio>

#include "event/Alerts.h"
#include "os/JsonObject.h"
#include "os/Logger.h"
#include "os/ResMng.h"
#include "os/net/Address.h"
#include "os/net/Network.h"
#include "os/utils/Dates.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSThread.h"
#include "platform/notices/Notifications.h"

/// A job in plain values, as its own thread prepares it.
struct BackgroundTask::Upload {
    struct Field {
        std::string name, value;
        bool isFile;
    };
    int requestId = 0;
    std::string jobName, formSubmitId;
    std::vector<std::pair<std::string, std::string>> headers;
    std::vector<Field> fields;
    std::string path;    // of the whole body
    std::string toSend;  // the same, or what the server doesn't have yet; empty when it couldn't be written
    long total = 0;
    long received = 0;  // what the server has

    std::string header(const std::string& name) const {
        for (const auto& [key, value] : headers)
            if (key == name) return value;
        return {};
    }
    void prepare();
    bool write() const;
    bool isCurrent() const;
    long askReceivedLength() const;
    void removeFiles() const;
};

namespace {

constexpr int LastRequestId = 89999999;
constexpr double QueryTime = 2;  // seconds
enum NoticeKind { LocalNotice = 0, ToastNotice = 1 };

BackgroundTask* instance = nullptr;
BackgroundJobs nobody;

std::string folder() {
    return Utils::rootPath() + "/data/formsubmit";
}

bool copy(FILE* to, const std::string& path, long from = 0) {
    FILE* source = fopen(path.c_str(), "rb");
    if (!source) return false;
    fseek(source, from, SEEK_SET);
    std::string bytes(65536, '\0');
    bool good = true;
    for (size_t count; good && (count = fread(bytes.data(), 1, bytes.size(), source)) > 0;)
        good = fwrite(bytes.data(), 1, count, to) == count;
    good = good && !ferror(source);
    fclose(source);
    return good;
}

void tellUser(const BgServiceStatus& status, int kind) {
    const std::string text = !isEmpty(status.resultText) ? status.resultText->str()
                             : status.result == 0        ? ResMng::getResVal(std::string("upload.done"))
                                                         : ResMng::getResVal(std::string("upload.failed"));
    const std::string message = status.jobName->str() + " " + text;
    if (kind == ToastNotice) {
        Utils::showToast(newString(message), 2, -1);
    } else if (kind == LocalNotice) {
        UILocalNotification notice;
        notice.fireDate = NSDate::date().dateByAddingTimeInterval(0.5);
        notice.alertBody = message;
        notice.alertAction = ResMng::getResVal(std::string("upload.open"));
        Notifications::shared().scheduleLocalNotification(notice);
    }
}

}  // namespace

// ---- Preparing, on the job's own thread

void BackgroundTask::Upload::prepare() {
    NSFileManager::createFolder(folder());
    char number[16];
    snprintf(number, sizeof number, "%08d", requestId);
    path = folder() + "/" + formSubmitId + number + ".data";
    if (!isCurrent() && !write()) return;
    total = long(NSFileManager::fileSize(path).value_or(0));
    toSend = path;
    received = askReceivedLength();
    if (received <= 0 || received >= total) {
        received = 0;
        return;
    }
    const std::string rest =
        path.substr(0, path.size() - 5) + "_offset_" + std::to_string(received) + ".data";
    FILE* file = fopen(rest.c_str(), "wb");
    const bool copied = file && copy(file, path, received);
    if (file && fclose(file) == 0 && copied)
        toSend = rest;
    else
        received = 0;
}

/// Whether the body is written already and none of its files has changed since.
bool BackgroundTask::Upload::isCurrent() const {
    const auto written = NSFileManager::modificationDate(path);
    if (!written) return false;
    return std::none_of(fields.begin(), fields.end(), [&](const Field& field) {
        const auto changed = field.isFile ? NSFileManager::modificationDate(field.value) : std::nullopt;
        return changed && *changed > *written;
    });
}

/// Under its final name only when all of it is there.
bool BackgroundTask::Upload::write() const {
    const std::string unfinished = path + ".part";
    FILE* file = fopen(unfinished.c_str(), "wb");
    if (!file) return false;
    const auto put = [file](const std::string& text) {
        return fwrite(text.data(), 1, text.size(), file) == text.size();
    };
    bool good = true;
    for (const Field& field : fields) {
        const bool isThere = field.isFile && NSFileManager::fileExistsAtPath(field.value);
        good = good && put(field.name + ":") && (isThere ? copy(file, field.value) : put(field.value)) &&
               put(std::string(1, '\0'));
    }
    good = fclose(file) == 0 && good && rename(unfinished.c_str(), path.c_str()) == 0;
    if (!good) NSFileManager::removeItem(unfinished);
    return good;
}

/// How much of the body the server holds from an earlier try; 0 when it doesn't say.
long BackgroundTask::Upload::askReceivedLength() const {
    const auto url = webAddress(header("queryUrl"));
    if (!url) return 0;
    const std::shared_ptr<HttpRequest> query = HttpRequest::requestWithURL(*url);
    query->setTimeOutSeconds(QueryTime);
    query->addRequestHeader("formsubmitid", formSubmitId);
    query->addRequestHeader("form-length", std::to_string(total));
    query->startSynchronous();
    JsonObject reply;
    if (query->error() || !reply.parse(newString(query->responseString()))) return 0;
    if (reply.has(newString("error")) && !reply.getStr("error")->startsWith("失败")) return 0;
    return reply.getStr("receivedlength")->parseToLong(0);
}

void BackgroundTask::Upload::removeFiles() const {
    const std::string prefix = path.substr(folder().size() + 1, path.size() - folder().size() - 6);
    const auto names = NSFileManager::contentsOfFolder(folder());
    for (const std::string& name : names.value_or(std::vector<std::string>()))
        if (name.starts_with(prefix)) NSFileManager::removeItem(folder() + "/" + name);
}

// ---- The queue

BackgroundTask* BackgroundTask::backgroundTaskInstance() {
    if (!instance) instance = new BackgroundTask();
    return instance;
}

void BackgroundTask::releaseBackgroundTaskInstance() {
    if (instance) instance->queue_.reset();
    delete std::exchange(instance, nullptr);
}

BackgroundTask::BackgroundTask() : jobs_(&nobody) {
    defaultHostReach_.startNotifier([this](NetworkStatus) { startProcessBackgroundTasks(); });
}

void BackgroundTask::setJobs(BackgroundJobs* jobs) {
    jobs_ = jobs ? jobs : &nobody;
}

void BackgroundTask::startProcessBackgroundTasks() {
    if (Utils::getDeviceNetworkState())
        jobs_->startProcessBackgroundTasks();
    else
        queue_.cancelAllOperations();
}

int BackgroundTask::createHTTPRequestID() {
    const int last = jobs_->getCurrentMaxRequestId();
    return currentHttpRequestId_ = last >= LastRequestId ? 0 : last + 1;
}

bool BackgroundTask::isCanSendRequest(bool onlyWifi) {
    const int connection = Utils::getConnectionType();
    return connection == ConnectionWifi || (connection == ConnectionOther && !onlyWifi);
}

void BackgroundTask::processBackgroundTaskHTTPRequestInfo(const JRef<BackgroundTaskItem*>& job) {
    if (!job || !isCanSendRequest(job->isOnlyWifi) || isInProcessQueue(job->requestId)) return;
    const auto upload = std::make_shared<Upload>();
    upload->requestId = job->requestId;
    upload->jobName = cText(job->jobName);
    upload->formSubmitId = job->formSubmitId->toString()->str();
    if (!upload->formSubmitId.empty() && !Utils::isSingleName(upload->formSubmitId)) return;
    for (int i = 0; i < job->requestHeaders->size(); ++i)
        upload->headers.emplace_back(job->requestHeaders->keyAt(i)->toString()->str(),
                                     job->requestHeaders->valueAt(i)->toString()->str());
    for (int i = 0; i < job->dataList->length(); ++i) {
        const DirectFormSubmitInfo& field = *job->dataList->at<DirectFormSubmitInfo*>(i);
        const bool isFile = field.type == DirectFormSubmitInfo::File;
        const std::string value = cText(field.value);
        upload->fields.push_back({cText(field.name), isFile ? Utils::allowedPath(value) : value, isFile});
    }
    preparing_[upload->requestId] = job;
    NSThread::detachNewThread([upload, self = WeakRef<BackgroundTask>(this)] {
        upload->prepare();
        RunLoop::main().post([upload, self] {
            if (self) self->send(upload);
        });
    });
}

void BackgroundTask::send(const std::shared_ptr<Upload>& upload) {
    const JRef<BackgroundTaskItem*> job = preparing_[upload->requestId];
    preparing_.erase(upload->requestId);
    job->totalLength = upload->total;
    job->receivedLength = upload->received;
    if (givenUp_.erase(upload->requestId)) return upload->removeFiles();
    const auto url = webAddress(upload->header("url"));
    if (!url || upload->toSend.empty()) return;
    const std::shared_ptr<HttpRequest> request = HttpRequest::requestWithURL(*url);
    request->setMethod("POST");
    for (const auto& [name, value] : upload->headers)
        if (isHeaderName(name) && isHeaderText(value)) request->addRequestHeader(name, value);
    request->addRequestHeader("formsubmitid", upload->formSubmitId);
    request->addRequestHeader("Content-Range", "bytes " + std::to_string(upload->received) + "-" +
                                                   std::to_string(upload->total - 1) + "/" +
                                                   std::to_string(upload->total));
    request->setPostBodyFilePath(upload->toSend);
    request->userInfo()["upload"] = upload;
    request->setDelegate(this);
    queue_.addRequest(request);
    KEST_LOG(LogDebug, "doSendRequestProc: id: %d", upload->requestId);
}

std::shared_ptr<HttpRequest> BackgroundTask::findRequest(int requestId) {
    for (const std::shared_ptr<HttpRequest>& request : queue_.requests())
        if (std::any_cast<std::shared_ptr<Upload>>(request->userInfo()["upload"])->requestId == requestId)
            return request;
    return nullptr;
}

bool BackgroundTask::isInProcessQueue(int requestId) {
    return preparing_.contains(requestId) || findRequest(requestId);
}

bool BackgroundTask::isProcessing(const JRef<String*>& formSubmitId) {
    const auto requests = queue_.requests();
    return std::any_of(requests.begin(), requests.end(), [&](const auto& request) {
        return request->isExecuting() && request->requestHeader("formsubmitid") == cText(formSubmitId);
    });
}

void BackgroundTask::cancelRequest(int requestId) {
    if (!isInProcessQueue(requestId)) return;
    givenUp_.insert(requestId);
    if (const std::shared_ptr<HttpRequest> request = findRequest(requestId)) request->cancel();
}

// ---- How it goes

void BackgroundTask::requestStarted(HttpRequest& request) {
    const JRef<BgServiceStatus*> status = new BgServiceStatus();
    status->requestId = std::any_cast<std::shared_ptr<Upload>>(request.userInfo()["upload"])->requestId;
    status->status = 1;
    jobs_->uploadTableViewCell(status, true);
}

void BackgroundTask::requestSentBytes(HttpRequest& request, int64_t) {
    const auto upload = std::any_cast<std::shared_ptr<Upload>>(request.userInfo()["upload"]);
    jobs_->updateUploadProgress(upload->received + long(request.totalBytesSent()),
                                upload->received + long(request.postLength()), upload->requestId);
}

void BackgroundTask::requestBackgroundTaskDone(HttpRequest& request) {
    const auto upload = std::any_cast<std::shared_ptr<Upload>>(request.userInfo()["upload"]);
    const bool wasGivenUp = givenUp_.erase(upload->requestId) > 0;
    const bool isAnswered = !request.error() && request.responseStatusCode() == 200;
    const JRef<BgServiceStatus*> status = new BgServiceStatus();
    status->requestId = upload->requestId;
    status->jobName = newString(upload->jobName);
    status->endTime = Utils::gettimestring()->substring(0, 19);
    status->result = isAnswered ? 0 : 1;
    int notice = LocalNotice;
    JsonObject reply;
    if (!request.error() && reply.parse(newString(request.responseString()))) {
        if (reply.has(newString("result")) && (isAnswered || reply.getStr("result")->parseToInt(-1) != 0))
            status->result = Utils::parseToInt(reply.getStr("result"), -1);
        status->resultText = newString(unescapeJson(reply.getStr("resulttext")->str()));
        if (reply.has(newString("showtype"))) notice = Utils::parseToInt(reply.getStr("showtype"), -1);
    }
    // A failed job keeps its files: the next try goes on from there.
    if (wasGivenUp || status->result == 0) upload->removeFiles();
    jobs_->updateBackgroundTask(status);
    jobs_->uploadTableViewCell(status, false);
    tellUser(*status, notice);
}
