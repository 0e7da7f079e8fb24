#include "conn/background/BackgroundTask.h"

#include <cstdio>

#include "conn/Faults.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "conn/request/MultipartBody.h"
#include "event/Alerts.h"
#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "os/json/JsonObject.h"
#include "os/net/Address.h"
#include "os/net/Network.h"
#include "os/utils/Dates.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"
#include "platform/loop/NSThread.h"
#include "platform/net/PostBody.h"
#include "platform/notices/Notifications.h"

/// A job in plain values, as its own thread prepares it.
struct BackgroundTask::Upload {
    Upload(int request, const std::string& formId)
        : requestId(request), formSubmitId(formId), file(formId + getFileNameSuffix(request), true) {}
    const int requestId;
    const std::string formSubmitId;
    std::string jobName;
    std::vector<std::pair<std::string, std::string>> headers;
    UploadFile file;
    std::shared_ptr<PostBody> toSend;  // none when it couldn't be made
    long size = 0;                     // of the whole body
    long received = 0;                 // what the server has
    bool wasInterrupted = false;
    bool hasBegun = false;    // bytes of this try have gone out
    bool hasArrived = false;  // with a try whose answer the client has missed

    static std::string getFileNameSuffix(int number) {
        char text[16];
        snprintf(text, sizeof text, "%08d", number);
        return text;
    }
    std::string header(const std::string& name) const {
        for (const auto& [key, value] : headers)
            if (key == name) return value;
        return {};
    }
    void prepare();
    long getSentLength() const;
    std::shared_ptr<HttpRequest> createUploadRequest() const;
};

namespace {

constexpr int LastRequestId = 89999999;
constexpr double QueryTime = 2;    // seconds
constexpr size_t ReadyAtOnce = 2;  // each of them holds its files open
enum NoticeKind { LocalNotice = 0, ToastNotice = 1 };

BackgroundTask* instance = nullptr;

BackgroundTaskDBManager& store() {
    return *BackgroundTaskDBManager::getInstance();
}

/// The stored jobs that haven't arrived yet, the oldest first.
std::vector<JRef<BackgroundTaskItem*>> openJobs() {
    std::vector<JRef<BackgroundTaskItem*>> jobs;
    for (const JRef<BgServiceStatus*>& row : store().getAllBackgroundTasks()) {
        const JRef<BackgroundTaskItem*> job =
            row->isOpen() ? BackgroundTaskItem::initWithHttpParameterJson(row->parameter) : nullptr;
        if (!job) continue;
        job->requestId = row->requestId;
        job->wasInterrupted = row->result == BgServiceStatus::Waiting;
        jobs.push_back(job);
    }
    std::ranges::reverse(jobs);
    return jobs;
}

/// The new try of a failed job may arrive and lose its answer to a kill, just like a first one.
void forgetFailure(int requestId) {
    const JRef<BgServiceStatus*> row = store().getBackgroundTask(requestId);
    if (!row || row->result != BgServiceStatus::Failed) return;
    row->result = BgServiceStatus::Waiting;
    store().updateBackgroundTask(*row);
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
    toSend = file.open();
    if (!toSend) return;
    size = toSend->length();
    received = getSentLength();
    hasArrived = wasInterrupted && !file.isNew() && received > 0 && received == size;
    if (received < 0 || received >= size) received = 0;
    toSend->skip(received);
}

/// How much of the body the server holds from an earlier try; 0 when it doesn't say.
long BackgroundTask::Upload::getSentLength() const {
    const auto url = webAddress(header("queryUrl"));
    if (!url) return 0;
    const std::shared_ptr<HttpRequest> query = HttpRequest::requestWithURL(*url);
    query->setTimeOutSeconds(QueryTime);
    query->addRequestHeader("formsubmitid", formSubmitId);
    query->addRequestHeader("form-length", std::to_string(size));
    query->startSynchronous();
    JsonObject reply;
    if (query->error() || !reply.parse(newString(query->responseString()))) return 0;
    if (reply.has(newString("error")) && !unescapeJson(reply.getStr("error")->str()).starts_with("失败"))
        return 0;
    return reply.getStr("receivedlength")->parseToLong(0);
}

/// None without a usable address.
std::shared_ptr<HttpRequest> BackgroundTask::Upload::createUploadRequest() const {
    const auto url = webAddress(header("url"));
    if (!url) return nullptr;
    std::shared_ptr<HttpRequest> request = HttpRequest::requestWithURL(*url);
    request->setMethod("POST");
    for (const auto& [name, value] : headers)
        if (isHeaderName(name) && isHeaderText(value)) request->addRequestHeader(name, value);
    request->addRequestHeader("formsubmitid", formSubmitId);
    request->addRequestHeader("Content-Range", "bytes " + std::to_string(received) + "-" +
                                                   std::to_string(size - 1) + "/" + std::to_string(size));
    return request;
}

// ---- The queue

BackgroundTask* BackgroundTask::backgroundTaskInstance() {
    if (!instance) instance = new BackgroundTask();
    return instance;
}

void BackgroundTask::releaseBackgroundTaskInstance() {
    if (instance) instance->queue_.reset();
    delete std::exchange(instance, nullptr);
    BackgroundTaskDBManager::releaseInstance();
}

BackgroundTask::BackgroundTask() {
    defaultHostReach_.startNotifier([this](NetworkStatus) { startProcessBackgroundTasks(); });
}

void BackgroundTask::startProcessBackgroundTasks() {
    if (!Utils::getDeviceNetworkState()) {
        waiting_.clear();
        return queue_.cancelAllOperations();
    }
    for (const JRef<BackgroundTaskItem*>& job : openJobs()) {
        if (isInProcessQueue(job->requestId)) continue;
        KEST_LOG(LogDebug, "ready to resend request : %d", job->requestId);
        processBackgroundTaskHTTPRequestInfo(job);
    }
}

int BackgroundTask::createHTTPRequestID() {
    const int last = store().getCurrentMaxRequestId();
    int id = last >= LastRequestId ? 0 : std::max(last, -1) + 1;
    // A job that was removed from the store may still run, and would give its result to the new one.
    while (isInProcessQueue(id) || store().getBackgroundTask(id)) ++id;
    return id;
}

std::vector<std::string> BackgroundTask::pathsOfOpenJobs() {
    std::vector<std::string> paths;
    for (const JRef<BackgroundTaskItem*>& job : openJobs()) {
        const std::string body = Upload(job->requestId, job->formSubmitId->c_str()).file.path();
        paths.push_back(body.substr(0, body.rfind('.')));
        for (int i = 0; i < job->dataList->length(); ++i) {
            const DirectFormSubmitInfo& field = *job->dataList->at<DirectFormSubmitInfo*>(i);
            if (field.type == DirectFormSubmitInfo::File && !isEmpty(field.value))
                paths.push_back(Utils::normalizedPath(field.value->str()));
        }
    }
    return paths;
}

bool BackgroundTask::isCanSendRequest(bool onlyWifi) {
    const int connection = Utils::getConnectionType();
    return connection == ConnectionWifi || (connection == ConnectionOther && !onlyWifi);
}

void BackgroundTask::processBackgroundTaskHTTPRequestInfo(const JRef<BackgroundTaskItem*>& job) {
    if (!job || isInProcessQueue(job->requestId)) return;
    const std::string formSubmitId = job->formSubmitId->toString()->str();
    if (!formSubmitId.empty() && !Utils::isSingleName(formSubmitId)) return;
    waiting_.push_back(job);
    prepareNext();
}

void BackgroundTask::prepareNext() {
    const auto requests = queue_.requests();
    const size_t sending =
        std::ranges::count_if(requests, [](const auto& request) { return !request->isFinished(); });
    // One after the other: of two, the later might be ready first.
    while (!waiting_.empty() && preparing_.empty() && sending < ReadyAtOnce) {
        const JRef<BackgroundTaskItem*> job = waiting_.front();
        waiting_.pop_front();
        if (isCanSendRequest(job->isOnlyWifi))
            prepare(job);
        else
            defaultHostReach_.look();  // the network's way back sends the job
    }
}

void BackgroundTask::prepare(const JRef<BackgroundTaskItem*>& job) {
    const auto upload = std::make_shared<Upload>(job->requestId, job->formSubmitId->toString()->str());
    upload->jobName = cText(job->jobName);
    upload->wasInterrupted = job->wasInterrupted;
    for (int i = 0; i < job->requestHeaders->size(); ++i)
        upload->headers.emplace_back(job->requestHeaders->keyAt(i)->toString()->str(),
                                     job->requestHeaders->valueAt(i)->toString()->str());
    if (const std::string missing = missingFile(*job->dataList); !missing.empty()) {
        BgServiceStatus status;
        status.result = BgServiceStatus::Failed;
        status.resultText = newString(NSString::format(NSLocalizedString("upload.missing"), {missing}));
        return finish(*upload, status, LocalNotice);
    }
    for (int i = 0; i < job->dataList->length(); ++i) {
        const DirectFormSubmitInfo& field = *job->dataList->at<DirectFormSubmitInfo*>(i);
        upload->file.addEntry(cText(field.name), field.value->toByteStream(),
                              field.type == DirectFormSubmitInfo::File);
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
    RunLoop::main().callAfter(0, this, [this] { prepareNext(); });
    const JRef<BackgroundTaskItem*> job = preparing_[upload->requestId];
    preparing_.erase(upload->requestId);
    job->totalLength = upload->size;
    job->receivedLength = upload->received;
    if (givenUp_.erase(upload->requestId)) return upload->file.remove();
    if (upload->hasArrived) {
        BgServiceStatus status;
        return finish(*upload, status, LocalNotice);
    }
    const std::shared_ptr<HttpRequest> request = upload->createUploadRequest();
    if (!request) return;
    if (!upload->toSend) {
        BgServiceStatus status;
        status.result = BgServiceStatus::Failed;
        return finish(*upload, status, LocalNotice);
    }
    request->setPostBody(upload->toSend);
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

bool BackgroundTask::isWaiting(int requestId) const {
    return std::ranges::any_of(waiting_,
                               [requestId](const auto& job) { return job->requestId == requestId; });
}

bool BackgroundTask::isInProcessQueue(int requestId) {
    return isWaiting(requestId) || preparing_.contains(requestId) || findRequest(requestId);
}

bool BackgroundTask::isProcessing(const JRef<String*>& formSubmitId) {
    const auto requests = queue_.requests();
    return std::any_of(requests.begin(), requests.end(), [&](const auto& request) {
        return request->isExecuting() && request->requestHeader("formsubmitid") == cText(formSubmitId);
    });
}

void BackgroundTask::addProgress(BgServiceStatus& job) {
    const std::shared_ptr<HttpRequest> request = findRequest(job.requestId);
    if (!request || !request->isExecuting()) return;
    const long before = std::any_cast<std::shared_ptr<Upload>>(request->userInfo()["upload"])->received;
    job.status = BgServiceStatus::Running;
    job.uploadedByte = before + long(request->totalBytesSent());
    job.totalByte = before + long(request->postLength());
}

void BackgroundTask::cancelRequest(int requestId) {
    if (!isInProcessQueue(requestId)) return;
    for (auto job = waiting_.begin(); job != waiting_.end(); ++job) {
        if ((*job)->requestId != requestId) continue;
        Upload(requestId, (*job)->formSubmitId->c_str()).file.remove();
        waiting_.erase(job);
        return;
    }
    givenUp_.insert(requestId);
    if (const std::shared_ptr<HttpRequest> request = findRequest(requestId)) request->cancel();
}

// ---- How it goes

void BackgroundTask::requestStarted(HttpRequest& request) {
    const JRef<BgServiceStatus*> status = new BgServiceStatus();
    status->requestId = std::any_cast<std::shared_ptr<Upload>>(request.userInfo()["upload"])->requestId;
    status->status = BgServiceStatus::Running;
    if (watcher_) watcher_->uploadTableViewCell(*status, true);
}

void BackgroundTask::requestSentBytes(HttpRequest& request, int64_t) {
    const auto upload = std::any_cast<std::shared_ptr<Upload>>(request.userInfo()["upload"]);
    if (!std::exchange(upload->hasBegun, true)) forgetFailure(upload->requestId);
    if (!watcher_) return;
    watcher_->updateUploadProgress(upload->received + long(request.totalBytesSent()),
                                   upload->received + long(request.postLength()), upload->requestId);
}

/// A fault, or the login page of a hotel's network, has taken nothing, whatever its status says.
static bool isRefusal(const std::string& answer) {
    static const auto password = NSRegularExpression::create("<input[^>]*type\\s*=\\s*[\"']?password",
                                                             NSRegularExpression::CaseInsensitive);
    return Fault(newString(answer)).found || password->firstMatch(answer);
}

void BackgroundTask::requestBackgroundTaskDone(HttpRequest& request) {
    RunLoop::main().callAfter(0, this, [this] { prepareNext(); });
    const auto upload = std::any_cast<std::shared_ptr<Upload>>(request.userInfo()["upload"]);
    if (givenUp_.erase(upload->requestId)) return upload->file.remove();
    const bool isAnswered = !request.error() && request.responseStatusCode() / 100 == 2 &&
                            !request.hasLostItsBody() && !isRefusal(request.responseString());
    const JRef<BgServiceStatus*> status = new BgServiceStatus();
    status->result = isAnswered ? 0 : 1;
    int notice = LocalNotice;
    JsonObject reply;
    if (!request.error() && !request.hasLostItsBody() && reply.parse(newString(request.responseString()))) {
        if (reply.has(newString("result")) && (isAnswered || reply.getStr("result")->parseToInt(-1) != 0))
            status->result = Utils::parseToInt(reply.getStr("result"), -1);
        status->resultText = newString(unescapeJson(reply.getStr("resulttext")->str()));
        if (reply.has(newString("showtype"))) notice = Utils::parseToInt(reply.getStr("showtype"), -1);
    }
    finish(*upload, *status, notice);
}

void BackgroundTask::finish(const Upload& upload, BgServiceStatus& status, int noticeKind) {
    status.requestId = upload.requestId;
    status.jobName = newString(upload.jobName);
    status.endTime = Utils::gettimestring()->substring(0, 19);
    // The store first: a client that is killed in between must not find a waiting job without its body. A
    // failed job keeps that, as the next try goes on from there.
    store().updateBackgroundTask(status);
    if (!status.isOpen()) upload.file.remove();
    if (watcher_) watcher_->uploadTableViewCell(status, false);
    tellUser(status, noticeKind);
}
