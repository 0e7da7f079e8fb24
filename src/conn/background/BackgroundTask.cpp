#include "conn/background/BackgroundTask.h"

#include <algorithm>
#include <cstdio>

#include "conn/Faults.h"
#include "conn/JsonRefusal.h"
#include "conn/LoginPage.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "conn/background/JobFiles.h"
#include "event/Alerts.h"
#include "os/base/DateTime.h"
#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "os/json/JsonObject.h"
#include "os/net/Address.h"
#include "os/net/Network.h"
#include "os/utils/Dates.h"
#include "os/utils/Encodings.h"
#include "os/utils/Text.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"
#include "platform/device/UIApplication.h"
#include "platform/loop/NSThread.h"
#include "platform/net/PostBody.h"
#include "platform/notices/Notifications.h"

/// A job in plain values, as its own thread prepares it.
struct BackgroundTask::Upload {
    struct Entry {
        std::string name, value;  // the value of a file is its path
        bool isFile;
    };
    int requestId = 0;
    std::string formSubmitId;
    std::string jobName;
    using Headers = std::vector<std::pair<std::string, std::string>>;
    Headers headers, ownHeaders;
    std::vector<Entry> entries;
    bool hasPerhapsArrived = false;  // with a try whose answer the client has missed
    bool isPartlySent = false;
    bool isOnlyWifi = false;
    NSHTTPCookieStorage* cookies = nullptr;  // of the app that has made it
    bool hasLostWifi = false;                // before its turn came

    std::shared_ptr<PostBody> toSend;  // none when it couldn't be made
    std::string missingFile;
    long size = 0;            // of the whole body
    long received = 0;        // what the server has
    bool isUnderWay = false;  // all of it may have arrived now
    bool canTell = false;  // the server holds no equal job, so that it can say later whether it has this one
    bool isKnownWhole = false;  // to the server, from an earlier try or from another job with these contents

    std::string header(const std::string& name) const {
        for (const auto& [key, value] : headers)
            if (key == name) return value;
        return {};
    }
    void prepare();
    bool makeBody();
    std::optional<long> getSentLength() const;
    BgServiceStatus failure() const;
    std::shared_ptr<HttpRequest> createUploadRequest() const;
    static void add(const Headers& headers, HttpRequest& request);
};

namespace {

constexpr int LastRequestId = 89999999;
constexpr double LongestAnswer = 120;  // seconds, for a job whose first answer was missed
constexpr double LongestWay = 30;      // seconds, until such a job has its connection
constexpr double QueryTime = 2;        // seconds
constexpr double TimeOfOneTap = 60;    // in which the same job again is the same one
constexpr double TimeToTryAgain = 3600;
constexpr size_t ReadyAtOnce = 2;  // each of them holds its files open
enum NoticeKind { LocalNotice = 0, ToastNotice = 1, NoNotice = 2 };

BackgroundTask* instance = nullptr;

BackgroundTaskDBManager& store() {
    return *BackgroundTaskDBManager::getInstance();
}

JRef<BackgroundTaskItem*> itemOf(const BgServiceStatus& row) {
    const JRef<BackgroundTaskItem*> job =
        BackgroundTaskItem::initWithHttpParameterJson(JobFiles::parametersOf(row));
    if (!job) return nullptr;
    job->requestId = row.requestId;
    job->formSubmitId = row.formSubmitId->toByteStream();  // its first files may have gone
    job->hasPerhapsArrived = row.state == JobState::PerhapsArrived;
    JobFiles::find(*job);
    return job;
}

std::string addressOf(const BackgroundTaskItem& job) {
    const JRef<ByteStream*> url = job.requestHeaders->get("url");
    return url ? url->toString()->str() : "";
}

/// The reply itself. PHP writes its notices before it, "<br /> <b>Notice</b>: ... <br /> {", and older
/// services of .NET put it into quotes.
std::string replyIn(const std::string& answer) {
    constexpr char Around[] = " \xEF\xBB\xBF";  // marks of the files that are part of the program
    const std::string_view whole = trimmed(answer);
    if (whole.starts_with("\"{") && whole.ends_with("}\""))
        return unescapeJson(std::string(whole.substr(1, whole.size() - 2)));
    const size_t notice = answer.find_first_not_of(Around), reply = answer.find('{');
    if (reply == answer.npos || notice >= reply || answer.compare(notice, 3, "<br") != 0) return answer;
    return answer[answer.find_last_not_of(Around, reply - 1)] == '>' ? answer.substr(reply) : answer;
}

void tellUser(const BgServiceStatus& status, int kind) {
    const std::string text = !isEmpty(status.resultText) ? status.resultText->str()
                             : status.result == 0        ? ResMng::getResVal(std::string("upload.done"))
                                                         : ResMng::getResVal(std::string("upload.failed"));
    const std::string message = status.jobName->str() + " " + text;
    // A toast would have gone before the user is back. A notice stays on the desktop, or waits for him.
    if (kind == ToastNotice && UIApplication::sharedApplication().isOutOfSight()) kind = LocalNotice;
    if (kind == ToastNotice) {
        Utils::showToast(newString(message), 2, -1);
    } else if (kind == LocalNotice) {
        UILocalNotification notice;
        notice.fireDate = NSDate::date().dateByAddingTimeInterval(0.5);
        notice.alertBody = message;
        Notifications::shared().scheduleLocalNotification(notice);
    }
}

}  // namespace

// ---- Preparing, on the job's own thread

void BackgroundTask::Upload::prepare() {
    if (!makeBody()) return toSend.reset();
    size = toSend->length();
    std::optional<long> sent = getSentLength();
    // A server that has rested may need the first question to wake up.
    if (!sent && hasPerhapsArrived) sent = getSentLength();
    canTell = sent && *sent < size;
    received = sent.value_or(0);
    isKnownWhole = received > 0 && received == size;
    hasPerhapsArrived = hasPerhapsArrived && (isKnownWhole || !sent);
    if (received < 0 || received >= size) received = 0;
    toSend->skip(received);
}

/// Entries "name:value", each with a zero byte behind it.
bool BackgroundTask::Upload::makeBody() {
    toSend = std::make_shared<PostBody>();
    for (const auto& [name, value, isFile] : entries) {
        toSend->addText(name + ":");
        if (!isFile || value.empty()) {
            toSend->addText(value);
        } else if (!toSend->addFile(value)) {
            if (NSFileManager::isMissing(value)) missingFile = value.substr(value.rfind('/') + 1);
            return false;
        }
        toSend->addText(std::string(1, '\0'));
    }
    return true;
}

/// How much of the body the server holds from an earlier try; none when it is asked and doesn't say.
std::optional<long> BackgroundTask::Upload::getSentLength() const {
    const auto url = webAddress(header("queryUrl"));
    if (!url) return 0;
    const std::shared_ptr<HttpRequest> query = HttpRequest::requestWithURL(*url);
    query->setCookieStorage(*cookies);
    query->setMayLogIn(false);
    // The network that has lost an answer may be slow, and without this one the job would come twice. Or it
    // would begin anew each time, and a film never arrive.
    if (!hasPerhapsArrived && !isPartlySent) query->setTimeOutSeconds(QueryTime);
    add(ownHeaders, *query);  // they may hold the job's login
    query->addRequestHeader("formsubmitid", formSubmitId);
    query->addRequestHeader("form-length", std::to_string(size));
    query->startSynchronous();
    JsonObject reply;
    if (query->error() || !reply.parse(newString(replyIn(query->responseString())))) return std::nullopt;
    const std::string error = unescapeJson(reply.getStr("error")->str());
    const bool hasFailed = error.starts_with("失败");
    if (!error.empty() && error != "0" && !hasFailed) return std::nullopt;
    if (!reply.has(newString("receivedlength"))) return std::nullopt;  // as when it asks for a login
    const long sent = std::strtol(reply.getStr("receivedlength")->c_str(), nullptr, 10);  // of "27.0", too
    // What it has had whole and hasn't taken goes there once more, and brings its reason.
    return hasFailed && sent >= size ? 0 : sent;
}

/// Of this try. What became of an earlier one stays open until the server says.
BgServiceStatus BackgroundTask::Upload::failure() const {
    BgServiceStatus status;
    status.result = BgServiceStatus::Failed;
    if (hasPerhapsArrived) status.state = JobState::PerhapsArrived;
    return status;
}

/// None without a usable address.
std::shared_ptr<HttpRequest> BackgroundTask::Upload::createUploadRequest() const {
    const auto url = webAddress(header("url"));
    if (!url) return nullptr;
    std::shared_ptr<HttpRequest> request = HttpRequest::requestWithURL(*url);
    request->setCookieStorage(*cookies);
    request->setMayLogIn(false);
    request->setMethod("POST");
    // The next job follows at once, and would take for its answer what a server sends behind this one.
    request->setShouldAttemptPersistentConnection(false);
    add(headers, *request);
    request->addRequestHeader("formsubmitid", formSubmitId);
    request->addRequestHeader("Content-Range", "bytes " + std::to_string(received) + "-" +
                                                   std::to_string(size - 1) + "/" + std::to_string(size));
    return request;
}

void BackgroundTask::Upload::add(const Headers& headers, HttpRequest& request) {
    for (const auto& [name, value] : headers) addGivenHeader(request, name, value);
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
    defaultHostReach_.startNotifier([this](NetworkStatus) {
        // What is under way may hang in the network that the device has left, and fail for that alone.
        isWorthARound_ = isWorthARound_ || !queue_.requests().empty();
        startProcessBackgroundTasks();
    });
    tryAgainLater();
}

void BackgroundTask::startProcessBackgroundTasks() {
    if (!Utils::getDeviceNetworkState()) {
        waiting_.clear();
        return queue_.cancelAllOperations();
    }
    keepToWifi();
    for (const JRef<BgServiceStatus*>& job : store().openJobs()) resend(*job);
}

void BackgroundTask::tryAgain() {
    if (!Utils::getDeviceNetworkState()) return;
    for (const JRef<BgServiceStatus*>& job : store().openJobs())
        if (job->state != JobState::Failed) resend(*job);
}

void BackgroundTask::comeToFront() {
    defaultHostReach_.look();  // a network that comes back right after the machine's sleep is a change, too
    // What was under way as the machine fell asleep hangs, and fails for that alone.
    isWorthARound_ = isWorthARound_ || !queue_.requests().empty();
    tryAgain();
}

void BackgroundTask::tryAgainLater() {
    RunLoop::main().callAfter(TimeToTryAgain, this, [this] {
        tryAgain();
        tryAgainLater();
    });
}

void BackgroundTask::resend(const BgServiceStatus& job) {
    if (isInProcessQueue(job.requestId)) return;
    KEST_LOG(LogDebug, "ready to resend request : %d", job.requestId);
    processBackgroundTaskHTTPRequestInfo(itemOf(job));
}

int BackgroundTask::createHTTPRequestID() {
    const int last = store().getCurrentMaxRequestId();
    int id = last >= LastRequestId ? 0 : std::max(last, -1) + 1;
    // A job that was removed from the store may still run, and would give its result to the new one.
    while (isInProcessQueue(id) || store().getBackgroundTask(id)) ++id;
    notes_[id].made = Moment();
    return id;
}

bool BackgroundTask::isCanSendRequest(bool onlyWifi) {
    const int connection = Utils::getConnectionType();
    return connection == ConnectionWifi || (connection == ConnectionOther && !onlyWifi);
}

void BackgroundTask::processBackgroundTaskHTTPRequestInfo(const JRef<BackgroundTaskItem*>& job) {
    if (!job || isInProcessQueue(job->requestId)) return;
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
    if (waiting_.empty() && preparing_.empty() && sending == 0 && std::exchange(isWorthARound_, false))
        tryAgain();
}

void BackgroundTask::prepare(const JRef<BackgroundTaskItem*>& job) {
    const auto upload = std::make_shared<Upload>();
    upload->requestId = job->requestId;
    upload->formSubmitId = job->formSubmitId->toString()->str();
    upload->jobName = cText(job->jobName);
    upload->hasPerhapsArrived = job->hasPerhapsArrived;
    const Notes& notes = notes_[upload->requestId];
    upload->isPartlySent = notes.isPartlySent || !notes.made;
    upload->isOnlyWifi = job->isOnlyWifi;
    upload->cookies =
        job->isOfDemo ? &NSHTTPCookieStorage::demoStorage() : &NSHTTPCookieStorage::sharedHTTPCookieStorage();
    for (int i = 0; i < job->requestHeaders->size(); ++i)
        upload->headers.emplace_back(job->requestHeaders->keyAt(i)->toString()->str(),
                                     job->requestHeaders->valueAt(i)->toString()->str());
    upload->ownHeaders = job->ownHeaders;
    for (int i = 0; i < job->dataList->length(); ++i) {
        const DirectFormSubmitInfo& field = *job->dataList->at<DirectFormSubmitInfo*>(i);
        upload->entries.push_back(
            {cText(field.name), cText(field.value), field.type == DirectFormSubmitInfo::File});
    }
    preparing_[upload->requestId] = job;
    NSThread::detachNewThread([upload, self = WeakRef<BackgroundTask>(this)] {
        upload->prepare();
        RunLoop::main().post([upload, self] {
            if (self) self->send(upload);
        });
    });
}

std::shared_ptr<BackgroundTask::Upload> BackgroundTask::uploadOf(HttpRequest& request) {
    return std::any_cast<std::shared_ptr<Upload>>(request.userInfo()["upload"]);
}

void BackgroundTask::send(const std::shared_ptr<Upload>& upload) {
    RunLoop::main().callAfter(0, this, [this] { prepareNext(); });
    const JRef<BackgroundTaskItem*> job = preparing_[upload->requestId];
    preparing_.erase(upload->requestId);
    job->totalLength = upload->size;
    job->receivedLength = upload->received;
    if (givenUp_.erase(upload->requestId)) return;
    BgServiceStatus status;
    if (!upload->missingFile.empty()) {
        status.state = JobState::Refused;  // its own files never come back
        status.result = BgServiceStatus::Failed;
        status.resultText =
            newString(NSString::format(NSLocalizedString("upload.missing"), {upload->missingFile}));
        return finish(*upload, status, LocalNotice);
    }
    if (upload->hasPerhapsArrived && upload->isKnownWhole) {
        status.state = JobState::Arrived;
        return finish(*upload, status, LocalNotice);
    }
    const std::shared_ptr<HttpRequest> request = upload->createUploadRequest();
    if (!request) return;
    // Before that, a server that has had these contents from elsewhere would seem to have this job, too.
    upload->isUnderWay = upload->toSend && !upload->isKnownWhole && store().markUnderWay(upload->requestId);
    // Without that mark the client's next run would send it once more: it waits until the disk has room.
    if (!upload->toSend || (!upload->isKnownWhole && !upload->isUnderWay)) {
        status = upload->failure();
        return finish(*upload, status, LocalNotice);
    }
    // Who reads a whole film before he answers may need longer than usual. Else it would go without end.
    if (job->hasPerhapsArrived) {
        request->setTimeOutSeconds(LongestAnswer);
        request->setConnectTimeOutSeconds(LongestWay);
    }
    request->setPostBody(upload->toSend);
    request->userInfo()["upload"] = upload;
    request->setDelegate(this);
    queue_.addRequest(request);
    keepToWifi();
    KEST_LOG(LogDebug, "doSendRequestProc: id: %d", upload->requestId);
}

/// Those that were made ready on Wi-Fi and haven't begun wait for it again, when the device has left it.
void BackgroundTask::keepToWifi() {
    if (Utils::getConnectionType() != ConnectionOther) return;
    for (const std::shared_ptr<HttpRequest>& request : queue_.requests()) {
        const auto upload = uploadOf(*request);
        if (!upload->isOnlyWifi || request->isExecuting() || request->isFinished()) continue;
        upload->hasLostWifi = true;
        request->cancel();
    }
}

std::shared_ptr<HttpRequest> BackgroundTask::findRequest(int requestId) {
    for (const std::shared_ptr<HttpRequest>& request : queue_.requests())
        if (!request->isFinished() && uploadOf(*request)->requestId == requestId) return request;
    return nullptr;
}

bool BackgroundTask::isWaiting(int requestId) const {
    return std::ranges::any_of(waiting_,
                               [requestId](const auto& job) { return job->requestId == requestId; });
}

bool BackgroundTask::isInProcessQueue(int requestId) {
    return isWaiting(requestId) || preparing_.contains(requestId) || findRequest(requestId);
}

/// A job of an earlier run has only its date, which the clock may lie before.
double BackgroundTask::ageOf(const BgServiceStatus& job) {
    if (const auto& made = notes_[job.requestId].made) return made->ago();
    return std::abs(DateTime::getCurrentTimeSeconds() - Utils::gettimeTimeInterval(job.startTime));
}

std::optional<int> BackgroundTask::isProcessing(const BackgroundTaskItem& job, int run, bool isByTimer) {
    constexpr int TappedTwice = -1;
    const std::string address = addressOf(job);
    const auto repetition =
        SentBefore::add(sentTo_, address, job.formSubmitId->toString()->str(), run, isByTimer);
    if (repetition == SentBefore::SecondTap) return TappedTwice;
    bool isSentAgain = false;
    notes_[job.requestId].script = run;
    const auto others = store().openJobsOf(job.formSubmitId->toString());
    const auto same = std::ranges::find_if(others, [&](const JRef<BgServiceStatus*>& other) {
        const std::shared_ptr<HttpRequest> request = findRequest(other->requestId);
        const JRef<BackgroundTaskItem*> item = itemOf(*other);
        if (!item || addressOf(*item) != address || item->isOfDemo != job.isOfDemo) return false;
        // Another user may send the same: his headers tell.
        Notes& notes = notes_[other->requestId];
        const bool hasFailed =
            other->result != BgServiceStatus::Waiting && other->result != BgServiceStatus::Succeeded;
        if (!notes.made && hasFailed) notes.isTakenForLost = true;  // an earlier run has told so
        if (notes.script == run) return false;  // one script means all that it sends, such as equal rows
        isSentAgain = notes.isTakenForLost && (item->ownHeaders == job.ownHeaders || notes.isLoggedOut);
        const bool isUnderWay = (request && request->isExecuting()) || ageOf(*other) < TimeOfOneTap;
        // The digest knows a file's date to the second only.
        return (isSentAgain || (isUnderWay && repetition != SentBefore::News)) &&
               JobFiles::areEqual(job, other->requestId);
    });
    if (same == others.end()) return std::nullopt;
    const int id = (*same)->requestId;
    Notes& notes = notes_[id];
    if (notes.isLoggedOut) JobFiles::passOn(job, id);  // the user has logged in again
    if (std::exchange(notes.isTakenForLost, false)) {
        notes.told.clear();     // he wants to hear of this try, too
        notes.made = Moment();  // and another tap is meant for it
        notes.script = run;
        store().putLast(id);  // he may have changed his mind twice
    }
    return isSentAgain ? id : TappedTwice;
}

void BackgroundTask::addProgress(BgServiceStatus& job) {
    const std::shared_ptr<HttpRequest> request = findRequest(job.requestId);
    if (!request || !request->isExecuting()) return;
    const long before = uploadOf(*request)->received;
    job.status = BgServiceStatus::Running;
    job.uploadedByte = before + long(request->totalBytesSent());
    job.totalByte = before + long(request->postLength());
}

bool BackgroundTask::removeJob(int requestId) {
    if (!store().removeBackgroundTask(requestId)) return false;
    cancelRequest(requestId);
    JobFiles::remove(requestId);
    notes_.erase(requestId);
    return true;
}

void BackgroundTask::cancelRequest(int requestId) {
    if (std::erase_if(waiting_, [&](const auto& job) { return job->requestId == requestId; })) return;
    if (!isInProcessQueue(requestId)) return;
    givenUp_.insert(requestId);
    if (const std::shared_ptr<HttpRequest> request = findRequest(requestId)) request->cancel();
}

// ---- How it goes

void BackgroundTask::requestStarted(HttpRequest& request) {
    const JRef<BgServiceStatus*> status = new BgServiceStatus();
    status->requestId = uploadOf(request)->requestId;
    status->status = BgServiceStatus::Running;
    if (watcher_) watcher_->uploadTableViewCell(*status, true);
}

void BackgroundTask::requestSentBytes(HttpRequest& request, int64_t) {
    const auto upload = uploadOf(request);
    if (!upload->isUnderWay && request.hasSentAll())
        upload->isUnderWay = store().markUnderWay(upload->requestId);
    if (!watcher_) return;
    watcher_->updateUploadProgress(upload->received + long(request.totalBytesSent()),
                                   upload->received + long(request.postLength()), upload->requestId);
}

/// What a reply says that can't be read, as it holds the words of a database with their quotes. 0 if nothing.
static int resultOfUnreadable(const std::string& answer) {
    // Its own, not that of something in it.
    static const auto result = NSRegularExpression::create(
        "^\\s*\\{(?:[^{]*\\{[^{}]*\\})*[^{]*[\"']result[\"']\\s*:\\s*[\"']?(-?\\d+)");
    const auto found = result->firstMatch(withoutByteOrderMark(answer));
    return found ? NSString::intValue(found->groups[1]) : 0;
}

void BackgroundTask::hearFrom(const NSURL& server) {
    if (instance && instance->silent_.erase({server.host(), server.port()})) instance->tryAgain();
}

/// Nobody is there. The other jobs for that server would keep those for others waiting, each until its time
/// is up.
void BackgroundTask::holdBack(const NSURL& server) {
    silent_.emplace(server.host(), server.port());
    std::erase_if(waiting_, [&](const auto& job) {
        const auto url = webAddress(addressOf(*job));
        return url && url->host() == server.host() && url->port() == server.port();
    });
}

void BackgroundTask::requestBackgroundTaskDone(HttpRequest& request) {
    RunLoop::main().callAfter(0, this, [this] { prepareNext(); });
    keepToWifi();  // the next one hasn't begun yet
    const auto upload = uploadOf(request);
    if (givenUp_.erase(upload->requestId)) return;
    BgServiceStatus status = upload->failure();
    if (upload->hasLostWifi) {
        status.result = BgServiceStatus::Waiting;
        finish(*upload, status, NoNotice);
        return defaultHostReach_.look();  // Wi-Fi's way back sends it
    }
    KEST_LOG(LogInfo, "Job %d at %s: [%d] %s", upload->requestId, request.url().host().c_str(),
             request.responseStatusCode(), request.errorText().c_str());
    // A gateway that has waited in vain says no more than a lost answer: the server may have taken it.
    if (request.error() || request.responseStatusCode() == 504) {
        if (request.totalBytesSent() == 0 &&
            (request.error() == HttpErrorConnection || request.error() == HttpErrorTimeOut))
            holdBack(request.url());
        if (request.totalBytesSent() > 0) notes_[upload->requestId].isPartlySent = true;
        if (!request.hasSentAll()) return finish(*upload, status, LocalNotice);
        status.state = JobState::PerhapsArrived;
        status.result = BgServiceStatus::Waiting;
        return finish(*upload, status, NoNotice);
    }
    std::string answer =
        Utils::inUtf8(newString(request.responseBody()), request.responseHeader("Content-Type"))->str();
    // Within a text JSON knows no line breaks, but many programs write them there.
    std::ranges::replace_if(
        answer, [](unsigned char c) { return c < ' '; }, ' ');
    const int code = request.responseStatusCode();
    JsonObject reply;
    const bool isReply = !request.hasLostItsBody() && reply.parse(newString(replyIn(answer)));
    const JsonNode::Kind said = isReply ? reply.kindOf("result") : JsonNode::Null;
    // Many programs put there what they have made, or that all is well.
    const bool hasResult = said == JsonNode::Text || said == JsonNode::Number || said == JsonNode::False;
    const int refusal = isReply && !hasResult && code / 100 == 2 ? refusalIn(reply) : 0;
    // The session has ended, as it does with each run of the client.
    const bool isLoggedOut = code == 401 || refusal == 401;
    notes_[upload->requestId].isLoggedOut = isLoggedOut;
    const bool canPass = code / 100 == 5 || isLoggedOut || code == 407 || code == 408 || code == 429 ||
                         request.hasLostItsBody() || asksForPassword(answer);
    const bool isTaken = !canPass && code / 100 == 2 && !Fault(newString(answer)).found;
    // The server's own program has answered, not who stands before it or in its place. It holds this try now:
    // that says nothing of an earlier one.
    const bool hasCome = !request.hasLostItsBody() && (code == 500 || (!canPass && code != 404));
    // A gateway whose server has gone before it answered, as in a restart.
    const bool isCutShort = code == 502 || (code >= 520 && code <= 524);
    int notice = LocalNotice;
    const int ownNo = refusal && !isLoggedOut ? std::max(refusal, 2) : 0;  // 1 is a try that has failed
    const int result = hasResult                             ? Utils::parseToInt(reply.getStr("result"), -1)
                       : isReply || request.hasLostItsBody() ? ownNo
                                                             : resultOfUnreadable(replyIn(answer));
    if (isTaken || result != 0) status.result = result;
    if (isReply) {
        status.resultText = newString(unescapeJson(reply.getStr("resulttext")->str()));
        if (refusal && isEmpty(status.resultText)) status.resultText = reasonIn(reply);
        const JRef<String*> kind = reply.getStr("showtype");  // empty for a null, too
        if (!isEmpty(kind)) notice = Utils::parseToInt(kind, -1);
    }
    if (!canPass && result != 0)
        status.state = JobState::Refused;
    else if (isTaken)
        status.state = JobState::Arrived;
    else if (hasCome || !upload->hasPerhapsArrived)
        status.state = !canPass                        ? JobState::Failed
                       : isCutShort && upload->canTell ? JobState::PerhapsArrived
                                                       : JobState::Waiting;
    finish(*upload, status, notice);
}

void BackgroundTask::finish(const Upload& upload, BgServiceStatus& status, int noticeKind) {
    status.requestId = upload.requestId;
    status.jobName = newString(upload.jobName);
    status.endTime = Utils::gettimestring()->substring(0, 19);
    // The store first: a client that is killed in between must not find a waiting job without its files.
    store().updateBackgroundTask(status);
    KEST_LOG(LogInfo, "Job %d has the state %d after the result %d", upload.requestId, int(status.state),
             status.result);
    if (status.state == JobState::Arrived) isWorthARound_ = true;
    if (!status.isOpen()) JobFiles::remove(upload.requestId);
    if (watcher_) watcher_->uploadTableViewCell(status, false);
    // A failure is no news when the same job has met it before.
    const std::string news = std::to_string(status.result) + status.resultText->str();
    Notes& notes = notes_[upload.requestId];
    if (std::exchange(notes.told, news) != news) {
        tellUser(status, noticeKind);
        if (status.result != 0 && noticeKind != NoNotice) notes.isTakenForLost = true;
    }
    if (!status.isOpen()) notes_.erase(upload.requestId);
}
