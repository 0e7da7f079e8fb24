#include "conn/HTTPLinker.h"

#include "conn/ConnectDelegate.h"
#include "conn/ContentDisposition.h"
#include "conn/Faults.h"
#include "conn/Http.h"
#include "conn/PartialDownload.h"
#include "conn/background/BackgroundTask.h"
#include "conn/request/RequestTable.h"
#include "event/PushEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/Address.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/loop/NSDate.h"
#include "platform/net/CookieStore.h"
#include "platform/web/UIWebView.h"

namespace {

constexpr int KeyLength = 1024;
constexpr int FewestReportedBytes = 10240;  // smaller uploads show no progress
constexpr long LongestFault = 65536;        // bytes
constexpr double FarewellTime = 5;          // seconds
constexpr double LongestGreeting = 5;       // seconds for which all others wait
constexpr double TimeOfOneSearch = 30;      // seconds until a platform that is away is looked for again
constexpr int RequestsAtOnce = 4;           // of each queue
constexpr int AsideAtOnce = 8;              // those of pages that were left go on

HTTPLinker* instance = nullptr;

/// "content-type" and "CONTENT-TYPE" become "Content-Type".
std::string capitalized(std::string name) {
    bool first = true;
    for (char& c : name) {
        c = first ? toUpper(c) : toLower(c);
        first = !isLetter(c) && !isDigit(c);
    }
    return name;
}

std::string md5Of(const JRef<String*>& text) {
    return Utils::md5(text)->toString()->str();
}

JRef<String*> urlParam(const HttpReqInfo& record) {
    const JRef<ByteStream*> url = record.params->get("url");
    return url ? url->toString() : String::nullString();
}

/// Of a direct request the host alone: the rest of its address may hold secrets.
std::string nameInLog(const HttpRequest& request, const HttpReqInfo& record) {
    const std::string command = RequestRow::of(record.requestType).command;
    return (command.empty() ? request.url().host() : command) + " of " + cText(record.appId);
}

PartialDownload partOf(const HttpReqInfo& record) {
    return PartialDownload(record.filePath->toString()->str());
}

/// A refusal has no name either, and isn't to be listed among the downloads.
bool looksLikeFault(const HttpReqInfo& record, long size) {
    return record.isUnnamed && size <= LongestFault && record.contentType.indexOf("xml") >= 0;
}

/// A document that names its own type, such as a PDF. Faults and pages come as text.
bool isDocument(const ByteStream& contentType) {
    return (contentType.startsWith("application/") && !contentType.startsWith("application/xhtml") &&
            HttpReqInfo::httpContentTypeToId(contentType) == ContentTypeOther) ||
           contentType.startsWith("image/") || contentType.startsWith("audio/") ||
           contentType.startsWith("video/");
}

/// What servers call a zip archive.
bool isPackage(const ByteStream& contentType) {
    return contentType.startsWith("application/octet-stream") || contentType.startsWith("application/zip") ||
           contentType.startsWith("application/x-zip");
}

/// Each try of a plain link has a file of its own, which no other goes on with.
void removeUselessPart(const HttpReqInfo& record) {
    const std::string path = record.filePath->toString()->str();
    if (path.starts_with(Utils::rootPath() + "/data/tmp/")) partOf(record).remove();
}

/// Such as the login page of a hotel's network.
bool isPage(const ByteStream& contentType) {
    return contentType.startsWith("text/html") || contentType.startsWith("application/xhtml") ||
           contentType.startsWith("application/uixml");
}

/// What went wrong with which server, for the user; empty when it just didn't answer.
std::string reasonOf(const HttpRequest& request) {
    const int status = request.responseStatusCode();
    const char* key = nullptr;
    if (request.error() == HttpErrorCertificate) key = "connection.certificate";
    if (request.error() == HttpErrorTooLarge) key = "connection.toolarge";
    if (request.error() == HttpErrorRedirects) key = "connection.redirects";
    if (request.error() == HttpErrorAddress) key = "connection.address";
    if (!request.error()) {
        key = request.hasLostItsBody() && request.isFromAnotherHost() ? "connection.elsewhere"
              : status == 401 || status == 403                        ? "connection.refused"
              : status == 404                                         ? "connection.notfound"
              : status >= 500                                         ? "connection.unavailable"
                                                                      : "connection.unexpected";
    }
    if (!key) return {};
    const NSURL& url = request.url();
    const std::string port = url.port() > 0 ? ":" + std::to_string(url.port()) : "";
    return NSString::format(NSLocalizedString(key),
                            {url.scheme() + "://" + url.host() + port, std::to_string(status)});
}

/// Who hears only that no answer has come sends his form once more. It may have arrived.
std::string reasonOf(const HttpRequest& request, const HttpReqInfo& record) {
    const std::string reason = reasonOf(request);
    if (record.requestType != RequestFormSubmit || record.isQuery) return reason;
    const int status = request.responseStatusCode();
    const bool isSilent = request.error() == HttpErrorConnection || request.error() == HttpErrorTimeOut;
    const bool isLedOn = request.hasLostItsBody() && !request.isFromAnotherHost();
    const bool isUncertain =
        request.error() ? isSilent && request.hasSentAll() : isLedOn || (status >= 502 && status <= 504);
    if (!isUncertain) return reason;
    return (reason.empty() ? NSLocalizedString("dialog.box.connection.timeout") : reason) + " " +
           NSLocalizedString("connection.uncertain");
}

}  // namespace

HTTPLinker* HTTPLinker::getInstance() {
    if (!instance) instance = new HTTPLinker();
    return instance;
}

void HTTPLinker::releaseInstance() {
    if (!instance) return;
    instance->networkQueue_.reset();
    for (HttpQueue* queue : instance->sideQueues()) queue->reset();
    instance->farewells_.reset();
    delete std::exchange(instance, nullptr);
}

HTTPLinker::HTTPLinker() {
    networkQueueInitialization();
    farewells_.setMaxConcurrentOperationCount(RequestsAtOnce);  // no server waits until another has heard it
    farewells_.setDelegate(this);
}

void HTTPLinker::networkQueueInitialization() {
    networkQueue_.setMaxConcurrentOperationCount(1);
    networkQueue_.setDelegate(this);
    for (HttpQueue* queue : sideQueues()) {
        queue->setMaxConcurrentOperationCount(RequestsAtOnce);
        queue->setDelegate(this);
    }
    for (HttpQueue* queue : {&errands_, &pictures_, &charts_})
        queue->setMaxConcurrentOperationCount(AsideAtOnce);
}

void HTTPLinker::networkQueueCancelAll() {
    networkQueue_.reset();
    for (HttpQueue* queue : sideQueues()) queue->reset();
    networkQueueInitialization();
}

// ---- Sending

/// A login page begins a session of its own: no answer to the user before belongs to it, but those to the
/// page.
static void beginLogin(const HttpReqInfo& record) {
    const auto isOther = [&record](const HttpReqInfo& one) {
        return &one != &record && one.page.get() == record.page.get();
    };
    NSHTTPCookieStorage& cookies = Http::cookiesOf(*record.server);
    Http::getInstance()->leaveFormsTheirSession(*record.server);
    Global::getGlobal()->setCookieRequest(nullptr);  // the session that an app has handed to a web page
    Http::getInstance()->findRequest(isOther) ? cookies.clearSession() : cookies.endSession();
    // Sites keep logins in more than cookies. Who only logs in again goes back to the web page that he has
    // open.
    const bool isDemo = &cookies != &NSHTTPCookieStorage::sharedHTTPCookieStorage();
    if (!isDemo && !UIWebView::isAnyOpen()) UIWebView::forgetUser();
}

void HTTPLinker::processHTTPRequest(const JRef<HttpReqInfo*>& record) {
    if (record->page && ConnectDelegate::current()->isLoginPage(record->page.get())) beginLogin(*record);

    const std::optional<NSURL> url = webAddress(record->url);
    // A form that couldn't be written would arrive empty, and the server would take that for the form.
    const bool isWritten = !record->upload || record->uploadPath->getLength() > 0;
    if (!isWritten) record->foundNoRoom = true;
    if (!url || !isWritten) {
        RunLoop::main().callAfter(0, this, [this, record] { fail(record, {RequestOutcome::Failed}); });
        return;
    }
    // The rest of a file that nobody can tell from the one before it might belong to another, and two that go
    // on with one part would damage it.
    if (record->isResume &&
        (partOf(*record).version().empty() ||
         Http::getInstance()->isWriting(record->filePath->toString()->str(), record.get())))
        record->askForAll();
    const std::shared_ptr<HttpRequest> request = HttpRequest::requestWithURL(*url);
    record->nativeRequest = request;
    request->userInfo()["reqid"] = std::to_string(record->requestId);
    request->setStreamsResponse(true);
    request->setCookieStorage(Http::cookiesOf(*record->server));
    if (record->isOutsideSession) request->setUseCookies(false);
    request->setMayLogIn(record->mayLogIn() && !ConnectDelegate::current()->asksFromBelow(*record));
    if (record->requestType == RequestAjax) request->setTimeOutSeconds(record->timeoutSeconds);
    // The rest of a file is counted in the file's own bytes, and packages are compressed already.
    if (record->isResume || record->requestType == RequestGetApp) request->setAllowCompressedResponse(false);
    if (record->isResume) request->addRequestHeader("If-Range", partOf(*record).version());
    const bool isFarewell = record->requestType == RequestExitClient;
    if (isFarewell) {
        request->setShouldAttemptPersistentConnection(false);
        request->setTimeOutSeconds(FarewellTime);
        // Names its own session: the next server may lie on the same host, and have begun another by the
        // answer.
        if (record->headers->get("Cookie")) request->setUseCookies(false);
    }
    if (!record->directRequest) addDefaultHeadersToRequest(*request, *record->server);
    for (int i = 0; i < record->headers->size(); ++i) {
        const std::string name = record->headers->keyAt(i)->toString()->str();
        const std::string value = record->headers->valueAt(i)->toString()->str();
        addGivenHeader(*request, name, value);
    }
    if (record->postAsForm || (record->method == 1 && !record->directRequest)) request->setMethod("POST");
    takeAddress(*record);
    takeSession(*record);
    processFormSubmitData(*request, *record);
    queueOf(*record).addRequest(request);
}

HttpQueue& HTTPLinker::queueOf(const HttpReqInfo& record) {
    if (record.requestType == RequestExitClient) return farewells_;
    if (record.responseEventType == PushReplyAttachment) return attachments_;
    if (!hasSession()) return record.background && record.directRequest ? errands_ : networkQueue_;
    // The user waits for a document to open.
    const bool isFile = record.requestType == RequestDownload && !record.openAfterDownload;
    if (isFile && record.isForView()) return charts_;
    if (isFile) return record.quietProgress ? scriptFiles_ : downloads_;
    if (record.requestType == RequestGetApp) return record.background ? scriptFiles_ : apps_;
    if (!record.background) return networkQueue_;
    const bool isOfAlbum = record.imageRequest && isEmpty(record.pageParam);
    return isOfAlbum ? albums_ : record.imageRequest ? pictures_ : errands_;
}

void HTTPLinker::takeAddress(const HttpReqInfo& record) {
    const std::shared_ptr<HttpRequest> request = record.nativeRequest.lock();
    const std::optional<NSURL> url = webAddress(record.url);
    if (!request || !url || request->isExecuting() || request->isFinished()) return;
    request->setURL(*url);
    request->setOwnHosts({cText(record.server->ip_), cText(record.server->bcshost_)});
}

void HTTPLinker::takeSession(const HttpReqInfo& record) {
    const std::shared_ptr<HttpRequest> request = record.nativeRequest.lock();
    if (!request || record.session.empty() || request->isExecuting() || request->isFinished()) return;
    request->setUseCookies(false);  // nor does the answer change the next user's
    request->addRequestHeader("Cookie", record.session);
}

void HTTPLinker::processFormSubmitData(HttpRequest& request, HttpReqInfo& record) {
    record.scramblePosition = 0;
    if (record.upload) {
        request.setPostBodyFilePath(record.uploadPath->toString()->str());
    } else if (const std::string_view body(record.body->c_str(), record.body->getLength()); !body.empty()) {
        request.appendPostData(record.scrambled ? getDataWithSecretKey(body, record) : std::string(body));
    }
    if (record.postAsForm && request.requestHeader("Content-Type").empty())
        request.addRequestHeader("Content-Type", "application/octet-stream");
    record.scramblePosition = 0;
}

std::string HTTPLinker::getDataWithSecretKey(std::string_view bytes, HttpReqInfo& record) {
    const char* key = Global::getGlobal()->getSecretKey();
    std::string result(bytes);
    for (char& byte : result) {
        if (record.scramblePosition == KeyLength) record.scramblePosition = 0;
        if (key) byte = char(byte ^ key[record.scramblePosition]);
        ++record.scramblePosition;
    }
    return result;
}

void HTTPLinker::cancel(HttpReqInfo& record) {
    const std::shared_ptr<HttpRequest> request = record.nativeRequest.lock();
    if (request && !request->isFinished()) request->cancel();
    removeUselessPart(record);
}

// ---- The answer as it arrives

JRef<HttpReqInfo*> HTTPLinker::getRequestInfoByRequest(HttpRequest& request) {
    const JRef<HttpReqInfo*> record =
        Http::getInstance()->getInfoByRequestID(atoi(request.userText("reqid").c_str()));
    // Where the others go may depend on all of the first answer, and one without cookies begins no session.
    if (!record || (record->requestType != RequestQueryLatestClient && !record->isOutsideSession))
        let4RequestsRun();
    return record;
}

void HTTPLinker::let4RequestsRun() {
    if (hasSession()) return;
    networkQueue_.setMaxConcurrentOperationCount(RequestsAtOnce);
    // The page that the user asks for next doesn't wait for the pictures of this one.
    for (const auto& request : networkQueue_.requests()) {
        const auto record = Http::getInstance()->getInfoByRequestID(atoi(request->userText("reqid").c_str()));
        if (record && record->background) queueOf(*record).addRequest(request);
    }
}

void HTTPLinker::requestReceivedResponseHeader(HttpRequest& request) {
    const JRef<HttpReqInfo*> record = getRequestInfoByRequest(request);
    if (!record) {
        request.cancel();
        return;
    }
    // A server that is slow to end its first answer doesn't hold up everything else.
    if (!hasSession())
        RunLoop::main().callAfter(LongestGreeting, this, [this, id = record->requestId] {
            if (Http::getInstance()->getInfoByRequestID(id)) let4RequestsRun();
        });
    KEST_LOG(LogInfo, "The status code is : [%d] %s", request.responseStatusCode(),
             nameInLog(request, *record).c_str());
    record->responseHeaders = new LinkerHashMap();
    for (const auto& [name, value] : request.responseHeaders())
        record->responseHeaders->put(capitalized(name).c_str(), value.c_str());
    record->contentType = plainHeader(request.responseHeader("Content-Type")).c_str();
    chooseResponseFile(request, *record);
    record->scramblePosition = 0;
}

void HTTPLinker::chooseResponseFile(HttpRequest& request, HttpReqInfo& record) {
    const int status = request.responseStatusCode();
    chooseFileName(request, record);
    // The body of a refusal is no part of the file.
    if (status / 100 != 2) record.saveToFile = false;
    if (record.saveToFile && record.isFollowedLink()) {
        record.background = false;
        record.showProgress = true;  // the user gets the file, and finds it in the list
        downloads_.addRequest(record.nativeRequest.lock());  // no page waits for it any longer
    }
    if (record.isResume) return continueFile(request, record);

    // Of a compressed file nobody knows the length, so it can't be continued either.
    if (record.saveToFile || record.directRequest)
        record.contentLength = request.isCompressed() ? 0 : long(request.contentLength());
    std::string path = Utils::rootPath() + "/data/";
    if (record.requestType == RequestDownload && record.openAfterDownload)
        path += "openedcache/" + md5Of(record.downloadKey) + "." +
                Utils::getFileExtByString(record.fileName)->str() + PartialDownload::OpenedEnding;
    else if (record.requestType == RequestDownload)
        path += "downloadcache/normal/" + md5Of(record.downloadKey) + ".data";
    else if (record.requestType == RequestGetApp)
        path += "downloadcache/app/" + md5Of(record.getAppUrl()) + ".zip";
    // Two answers in one file would damage both.
    if (path.ends_with("/data/") || Http::getInstance()->isWriting(path, &record))
        path = Utils::rootPath() + "/data/tmp/" + std::to_string(fileMark_++) + "_" + cText(record.fileName);
    if (record.requestType == RequestGetApp) record.fileName = record.appId;
    record.filePath = new ByteStream(path.c_str());
    if (!record.saveToFile && !record.directRequest) return;
    // What a run that was killed has left there would come before the new answer.
    partOf(record).begin(request);
}

void HTTPLinker::chooseFileName(const HttpRequest& request, HttpReqInfo& record) {
    const ContentDisposition disposition(request.responseHeader("Content-Disposition"));
    const int type = record.requestType, content = HttpReqInfo::httpContentTypeToId(record.contentType);
    const bool isShown = content == ContentTypePng || content == ContentTypeJpeg ||
                         content == ContentTypeGif || content == ContentTypePage;
    // Somebody reads these at once, whatever the server calls them. So do pictures and pages that a link
    // leads to, and whatever else is to be shown in place.
    const bool isRead =
        type == RequestFormSubmit || type == RequestAjax || type == RequestPreview ||
        type == RequestSignature ||
        (type == RequestUrl && (isShown || (disposition.isInline && !isDocument(record.contentType) &&
                                            content != ContentTypeBinary && !record.isCalledFile())));
    const bool isWanted = (type == RequestDownload && !record.isForView()) || type == RequestClientPackage;
    record.isUnnamed = !disposition.isGiven &&
                       (isWanted                ? !isPage(record.contentType)
                        : type == RequestGetApp ? isPackage(record.contentType)
                                                : type == RequestDownload && isDocument(record.contentType));
    if (isRead || (!disposition.isGiven && !record.isUnnamed)) {
        record.saveToFile = false;
        record.fileName =
            newString(NSDateFormatter("yyyy-MM-dd HH:mm:ss_SSS").stringFromDate(NSDate::date()) + ".tmp");
    } else if (const std::string name = disposition.fileName(type != RequestExpand); !name.empty()) {
        const std::string whole = Utils::nameOfType(Utils::storableName(name), record.contentType.c_str());
        const JRef<ByteStream*> free = newString(whole)->toByteStream();
        // What is handed to another program lies in no other file's way.
        if (!record.openAfterDownload)
            Utils::getFileNameIfFileExist((Utils::rootPath() + "/data/download").c_str(), free);
        record.fileName = free->toString();
        record.saveToFile = true;
    } else if (type == RequestDownload) {
        const std::string address = urlParam(record)->str(), path = address.substr(0, address.find('?'));
        std::string name = NSString::removePercentEscapes(path).value_or(path);
        name = isEmpty(record.fileName) ? name.substr(name.rfind('/') + 1) : record.fileName->str();
        // A page's own "Plan" is looked for under that name when it comes again.
        const std::string extension = Utils::getFileExtByString(newString(name))->str();
        if (isEmpty(record.fileName) || (!extension.empty() && extension.find(' ') == extension.npos))
            name = Utils::nameOfType(Utils::storableName(name), record.contentType.c_str());
        record.fileName = newString(name);
    }
    record.fileName = newString(Utils::storableName(cText(record.fileName)));
    if (record.contentType.getLength() == 0) record.saveToFile = false;
}

/// The file holds a part already. A server that can't go on sends all of it again, and the file begins anew;
/// one whose file has changed since has nothing that fits, and is asked anew.
void HTTPLinker::continueFile(HttpRequest& request, HttpReqInfo& record) {
    const PartialDownload part = partOf(record);
    const bool isBeyondTheEnd = request.responseStatusCode() == 416;
    if (!record.saveToFile && !isBeyondTheEnd) return;
    const long length = long(request.contentLength());
    switch (isBeyondTheEnd ? PartialDownload::Outdated : part.fitOf(request, record.contentLength)) {
        case PartialDownload::Rest:
            if (length > 0) record.contentLength = part.size() + length;
            break;
        case PartialDownload::Whole:
            if (length > 0 && looksLikeFault(record, length)) {
                record.saveToFile = false;  // the part is still of use once the user has logged in
                break;
            }
            // Without a length it might be only the rest after all: the old size will show that at the end.
            if (length > 0 || part.hasChanged(request)) record.contentLength = length;
            part.begin(request);
            break;
        case PartialDownload::Outdated:
            part.remove();
            record.partIsOutdated = true;
            request.cancel();
            break;
    }
}

/// A network's login page, a proxy's word or another server's fault, which know nothing of the key.
static bool isPlain(std::string_view begin) {
    if (begin.starts_with("\xEF\xBB\xBF")) begin.remove_prefix(3);
    begin = trimmed(begin);
    return std::ranges::any_of(
        std::initializer_list<std::string_view>{"<!doctype", "<!--", "<html", "<?xml", "<fault"},
        [begin](std::string_view start) {
            return findIgnoringCase(begin.substr(0, start.size()), start) == 0;
        });
}

void HTTPLinker::requestReceivedData(HttpRequest& request, std::string_view bytes) {
    const JRef<HttpReqInfo*> record = getRequestInfoByRequest(request);
    if (!record) return;
    if (record->scrambled && record->scramblePosition == 0) record->scrambled = !isPlain(bytes);
    std::string plain;
    if (record->scrambled) bytes = plain = getDataWithSecretKey(bytes, *record);
    if (!record->saveToFile) request.keepInMemory(record->receivedBytes, bytes);
    if (!record->saveToFile && !record->directRequest) return;

    const std::string path = record->filePath->toString()->str();
    if (!NSFileManager::appendToFile(path, bytes)) {
        KEST_LOG(LogError, "An answer can't be written to its file");
        record->foundNoRoom = true;
        request.cancel();  // ends as a failure: half a file is none
        return;
    }
    const long size = long(NSFileManager::fileSize(path).value_or(0));
    if (record->saveToFile && !looksLikeFault(*record, size)) reportReceived(request, record, size);
}

void HTTPLinker::reportReceived(HttpRequest& request, const JRef<HttpReqInfo*>& record, long currentSize) {
    const int type = record->requestType;
    const bool opens = type == RequestDownload && record->openAfterDownload;
    const auto info = [&](int kind) {
        const JRef<HttpResponseProgressInfo*> progress = new HttpResponseProgressInfo(kind);
        progress->fileName = Utils::getFileShortName(record->fileName);
        progress->requestId = record->requestId;
        progress->totalSize = record->contentLength;
        progress->currentSize = currentSize;
        progress->bytesRead = record->isResume ? currentSize : long(request.totalBytesRead());
        return progress;
    };
    const bool isPackage =
        (type == RequestDownload && (record->openAfterDownload || record->quietProgress)) ||
        (type == RequestGetApp && !record->background);
    const JRef<HttpResponseProgressInfo*> progress = info(isPackage ? ProgressPackageData : ProgressFileData);
    if (opens) {
        if (record->params->size() > 0)
            ConnectDelegate::current()->showOpenFileDownLoading(record, progress, progress->totalSize);
    } else if (record->showProgress) {
        record->postProgressMsgToNcView(progress, record->downloadKey);
    } else if (type == RequestDownload && record->backgroundDownload) {
        record->setTransactionInfo(progress, record->downloadKey);
        record->firstProgress = false;
    }
    if (record->backgroundDownload && !record->background)
        record->postProgressMsgToNcView(info(ProgressPackageData));
}

void HTTPLinker::requestSentBytes(HttpRequest& request, int64_t) {
    if (request.postLength() <= FewestReportedBytes) return;
    const JRef<HttpReqInfo*> record = getRequestInfoByRequest(request);
    if (!record || record->requestType != RequestFormSubmit) return;
    const JRef<HttpResponseProgressInfo*> progress = new HttpResponseProgressInfo(ProgressFormData);
    progress->requestId = record->requestId;
    progress->currentSize = record->sentBefore + long(request.totalBytesSent());
    progress->totalSize = record->sentBefore + long(request.postLength());
    record->postProgressMsgToNcView(progress);
}

// ---- The end

/// It may have moved since its server said so. Polls don't ask, nor does each tap while it is away: the
/// answer insists once more on a client that has to be replaced, and leads to further requests.
void HTTPLinker::askWherePlatformIs(const HttpReqInfo& record) {
    if (record.background || record.directRequest || record.useOwnServer || !record.isForServerInForce() ||
        record.server->serverKind_ != ServerKindAnnounced || (sought_ && sought_->ago() < TimeOfOneSearch))
        return;
    sought_ = Moment();
    Http::askServer();
}

void HTTPLinker::requestFinished(HttpRequest& request) {
    const JRef<HttpReqInfo*> record = getRequestInfoByRequest(request);
    if (!record) return;
    if (!record->isOutsideSession) let4RequestsRun();
    BackgroundTask::hearFrom(request.url());
    if (Utils::isReqSupportSecretWithHttpReq(record)) {
        readKeepCookie(request, *record->server);
        if (!record->isOutsideSession && record->isForServerInForce()) keepCookies(request);
    }
    const int status = request.responseStatusCode();
    // An error page is worth showing only to somebody who has asked for a page.
    const bool explains =
        (status == 500 || status == 412) && (RequestRow::of(record->requestType).answers & AnswerPage ||
                                             Fault(newString(record->receivedBytes)).found);
    const bool isDone = status / 100 == 2 && (status != 206 || record->isResume);
    // A login page that a redirect led to has taken nothing. The platform may send on to a page of its own.
    const bool isOwnPage = record->requestType == RequestUrl &&
                           HttpReqInfo::httpContentTypeToId(record->contentType) == ContentTypePage;
    const bool isLost = request.hasLostItsBody() && !isOwnPage;
    if (isLost && record->saveToFile) partOf(*record).remove();  // or it would count as the file
    const std::string reason = isDone && !isLost ? "" : reasonOf(request, *record);
    if ((!isDone && !explains) || isLost) {
        KEST_LOG(LogWarn, "Response receiving complete fail! The status code is : [%d] %s%s", status,
                 nameInLog(request, *record).c_str(),
                 isLost ? ", behind a redirect where the answer itself should stand" : "");
        const bool isAway = status >= 502 && status <= 504;  // as a proxy says it
        if (isAway) askWherePlatformIs(*record);
        fail(record, {.how = RequestOutcome::Failed,
                      .reason = reason,
                      .isAway = isAway || (isLost && request.isFromAnotherHost()),
                      .isNothingThere = request.isNothingThere()});
        return;
    }
    const PartialDownload part = partOf(*record);
    const std::string path = record->filePath->toString()->str();
    const long inMemory = long(record->receivedBytes.size());
    // No fault but a small file has come in place of the rest.
    if (isDone && record->isResume && !record->saveToFile && looksLikeFault(*record, inMemory) &&
        !Fault(newString(record->receivedBytes)).found) {
        part.begin(request);
        NSFileManager::appendToFile(path, record->receivedBytes);
        record->contentLength = inMemory;
        record->saveToFile = true;
    }
    if (record->saveToFile && record->isUnnamed && part.size() <= LongestFault)
        if (std::string text(NSFileManager::readFile(path).view()); Fault(newString(text)).found) {
            record->saveToFile = false;
            record->receivedBytes = std::move(text);
            part.remove();
        }
    if (record->saveToFile && record->contentLength > 0 && part.size() != record->contentLength) {
        part.remove();
        return fail(record, {RequestOutcome::Failed, NSLocalizedString("connection.nofile")});
    }
    // Of these nothing has been reported yet.
    if (record->saveToFile && (part.size() == 0 || looksLikeFault(*record, part.size())))
        reportReceived(request, record, part.size());
    if (record->saveToFile || record->directRequest) part.finish();
    record->nativeRequest.reset();
    record->statusCode = isDone ? 200 : status;
    if (!record->saveToFile) record->responseData = NSData(std::move(record->receivedBytes));
    Http::getInstance()->removeInfoByRequestID(record->requestId, {RequestOutcome::Answered, reason});
}

void HTTPLinker::requestFailed(HttpRequest& request) {
    const JRef<HttpReqInfo*> record = getRequestInfoByRequest(request);
    if (!record) return;
    if (!record->isOutsideSession) let4RequestsRun();
    KEST_LOG(LogWarn, "HTTP request failed! %s: %s", nameInLog(request, *record).c_str(),
             request.errorText().c_str());
    // The server has another version by now: nobody need hear of that.
    if (std::exchange(record->partIsOutdated, false)) {
        record->askForAll();
        return processHTTPRequest(record);
    }
    if (request.error() == HttpErrorConnection || request.error() == HttpErrorTimeOut)
        askWherePlatformIs(*record);
    fail(record, {.how = RequestOutcome::Failed,
                  .reason = reasonOf(request, *record),
                  .isAway = request.error() == HttpErrorCertificate});
}

/// Every platform answer says anew whether bodies are scrambled: "name=1" does.
void HTTPLinker::readKeepCookie(const HttpRequest& request, OaSetInfo& server) {
    const std::string value = plainHeader(request.responseHeader("session-keepcookie"));
    const size_t equals = value.find('=');
    server.wantsScrambledBodies_ =
        equals != std::string::npos && value.substr(equals + 1) == "1" && Global::getGlobal()->getSecretKey();
}

/// The session of the platform's server, which embedded web pages go on with.
void HTTPLinker::keepCookies(const HttpRequest& request) {
    std::string cookies;
    for (const auto& [name, value] : request.responseHeaders())
        if (capitalized(name) == "Set-Cookie")
            cookies += (cookies.empty() ? "" : "; ") + value.substr(0, value.find(';'));
    if (!cookies.empty()) Global::getGlobal()->setCookie(newString(cookies));
}

void HTTPLinker::fail(const JRef<HttpReqInfo*>& record, const RequestOutcome& outcome) {
    record->nativeRequest.reset();
    if (record->directRequest && record->filePath->getLength() > 0) partOf(*record).remove();
    removeUselessPart(*record);
    record->receivedBytes.clear();
    record->contentType.clear();
    record->scramblePosition = 0;
    Http::getInstance()->removeInfoByRequestID(record->requestId, outcome);
}
