#include "conn/DirectHttp.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "conn/ConnectDelegate.h"
#include "conn/ContentDisposition.h"
#include "conn/DirectFormSubmitInfo.h"
#include "conn/Http.h"
#include "conn/LoginPage.h"
#include "conn/ReceivedFile.h"
#include "conn/events/HttpRspEvent.h"
#include "conn/request/MultipartBody.h"
#include "event/Alerts.h"
#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/net/Address.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/Language.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr int CancelledStatus = 1001;
constexpr char unwritten[] = "The file can't be written";
DirectHttp* instance = nullptr;

std::string param(const HttpReqEvent& event, const char* name) {
    const JRef<ByteStream*> value = event.params->get(name);
    return value ? value->toString()->str() : std::string();
}

/// One request of a script while it runs: shows how far it is, and keeps a download in its file.
class ScriptTransfer : public Weakable, public HttpRequestDelegate {
  public:
    ScriptTransfer(const HttpReqEvent& event, int number)
        : refId(event.refId),
          type(event.requestType),
          page(event.page),
          isUnasked(event.isUnasked),
          part(Utils::rootPath() + "/data/tmp/direct_" + std::to_string(number)) {
        NSFileManager::createFolder(Utils::rootPath() + "/data/tmp");  // scripts can remove it
        forms += isAwaitedForm();
    }
    ~ScriptTransfer() override {
        forms -= isAwaitedForm();
        if (std::erase(shown, this)) tell();
        NSFileManager::removeItem(part);
    }

    /// At once, also while the request waits for those before it: who sees nothing happen sends it again.
    void showProgress(const std::shared_ptr<HttpRequest>& request) {
        const auto window = UIApplication::sharedApplication().keyWindow();
        if (window && !(indicator && indicator->window())) indicator = ProgressIndicator::showInView(window);
        asked = request;
        shown.push_back(this);
        tell();
    }
    void requestStarted(HttpRequest&) override {
        const auto own = std::ranges::find(shown, this);
        if (own == shown.end()) return;
        std::rotate(shown.begin(), own, own + 1);
        tell();
    }
    void requestReceivedData(HttpRequest& request, std::string_view bytes) override {
        received += long(bytes.size());
        if (!isFile(request))
            request.keepInMemory(body, bytes);
        else if (isLost = !NSFileManager::appendToFile(part, bytes); isLost)
            request.cancel();
        progress = howFar(request);
        if (!shown.empty() && shown.front() == this) tell();
    }
    /// Many may wait, and share one box: it tells of the one that has started last, and its button cancels
    /// that.
    static void tell() {
        if (!indicator) return;
        if (shown.empty()) return std::exchange(indicator, nullptr)->hide(false);
        indicator->setLabelText(shown.front()->progress);
        indicator->setCancelled(
            [asked = shown.front()->asked] {
                if (const auto operation = asked.lock()) operation->cancel();
            },
            ProgressIndicator::Cancel::ByButton);
    }
    bool isAwaitedForm() const { return type == RequestDirectFormSubmit && !isUnasked; }
    /// The body of a refusal is no file.
    bool isFile(const HttpRequest& request) const {
        return type == RequestDirectDownload && request.responseStatusCode() == 200;
    }
    std::string howFar(const HttpRequest& request) const {
        // The length of a compressed answer isn't that of what arrives.
        if (request.isCompressed() || request.contentLength() <= 0)
            return Utils::parseFileSizeToString(received)->str();
        char text[32];
        snprintf(text, sizeof text, "%0.2f ％", double(received) / double(request.contentLength()) * 100);
        return text;
    }

    const int refId;
    const int type;
    const WeakRef<HtmlPage> page;
    const bool isUnasked;    // see RequestFields
    const std::string part;  // what has come of a download
    std::string target;      // where the script wants it; empty: in the download folder
    long received = 0;
    bool isLost = false;  // the file can't be written
    std::string body;
    std::shared_ptr<UploadFile> form;  // what is sent, when it carries files
    std::weak_ptr<HttpRequest> asked;
    std::string progress;
    static inline int forms = 0;                       // under way
    static inline std::vector<ScriptTransfer*> shown;  // the one that the box tells of first
    static inline std::shared_ptr<ProgressIndicator> indicator;
};

/// The name that the server gives the file, else the one in its address.
std::string downloadName(const HttpRequest& request) {
    static constexpr std::string_view mark = "filename=";
    std::string name = ContentDisposition(request.responseHeader("Content-Disposition")).fileName(false);
    if (name.empty()) {
        name = request.url().path();
        name.erase(0, name.rfind('/') + 1);
        if (const size_t at = name.find(mark); at != std::string::npos && at > 0)
            name.erase(0, at + mark.size());
    }
    return Utils::nameOfType(Utils::storableName(name), request.responseHeader("Content-Type"));
}

/// Puts the download in its place, whole or not at all, and answers that place; empty when it has none.
std::string placeFile(const HttpRequest& request, const ScriptTransfer& transfer) {
    NSFileManager::appendToFile(transfer.part, "");  // an empty file is one too
    if (NSFileManager::fileSize(transfer.part) != uint64_t(transfer.received)) return {};
    const std::string own = Utils::rootPath() + "/data/download/" + downloadName(request);
    for (const std::string& file :
         {Utils::allowedPath(transfer.target, true), Utils::getFileName(newString(own))->str()}) {
        if (!file.empty() && NSFileManager::createFolder(file.substr(0, file.rfind('/'))) &&
            NSFileManager::putInPlace(transfer.part, file))
            return file;
    }
    return {};
}

/// Hands on a failure, with the words for the user when no script hears of it.
void answerFailure(HttpRspEvent& event, const WeakRef<HtmlPage>& page, bool isUnasked, const char* words) {
    if (event.requestType == RequestDirectFormSubmit) event.failure = words;
    // What a person has asked for may outlive its page, which would have told of a failure.
    if (page.isGone() && event.requestType != RequestDirectAjax && !isUnasked)
        Utils::showAlertTexts(AlertError, "common.tip", words);
    ConnectDelegate::current()->processDirectHttpResponse(event);
}

/// Nothing was sent.
void answerUnsent(const HttpReqEvent& request, HttpError error, const std::string& reason) {
    HttpRspEvent event;
    event.refId = request.refId;
    event.requestType = request.requestType;
    event.status = error;
    event.body = new ByteStream(reason.c_str());
    answerFailure(event, request.page, request.isUnasked,
                  error == HttpErrorFile ? "files.missing" : "dialog.box.connection.timeout");
}

/// A file may lie elsewhere.
bool isAstray(const HttpRequest& request, const ScriptTransfer& transfer) {
    return request.hasLostItsBody() && request.isFromAnotherHost() && transfer.type != RequestDirectDownload;
}

/// The session has ended, and what was sent isn't taken. Only who logs in may get this page as an answer, and
/// whoever comes back to where he has sent it.
bool isLedToLogin(const HttpRequest& request, const ScriptTransfer& transfer) {
    return request.hasLostItsBody() && !request.finalAddress().starts_with(request.url().absoluteString()) &&
           !ConnectDelegate::current()->isLoginPage(transfer.page.get()) && asksForPassword(transfer.body);
}

void answerScript(HttpRequest& request, ScriptTransfer& transfer) {
    HttpRspEvent event;
    event.refId = transfer.refId;
    event.requestType = transfer.type;
    event.status = request.responseStatusCode();
    const std::string finalAddress = NSURL::withoutLogins(request.finalAddress());
    if (transfer.isLost) {
        event.status = HttpErrorFile;
        event.body = new ByteStream(unwritten);
    } else if (request.error()) {
        event.status = request.error() == HttpErrorCancelled ? CancelledStatus
                       : request.error() == HttpErrorTimeOut ? 404
                                                             : int(request.error());
        event.body = new ByteStream(request.errorText().c_str());
    } else if (isAstray(request, transfer)) {
        event.status = HttpErrorRedirects;
        event.body = new ByteStream(("Sent on to " + finalAddress).c_str());
    } else if (transfer.isFile(request) &&
               (ReceivedFile::isMessage(request.url().path() + transfer.target, transfer.part) ||
                ReceivedFile::wouldSpoil(transfer.target, transfer.part))) {
        event.status = HttpErrorRedirects;
        event.body = new ByteStream(("Something else than the file came from " + finalAddress).c_str());
    } else if (!transfer.isFile(request)) {
        if (isLedToLogin(request, transfer)) event.status = HttpErrorRedirects;
        event.headers->put("Content-Type", plainHeader(request.responseHeader("Content-Type")).c_str());
        event.body = new ByteStream(transfer.body.data(), 0, int(transfer.body.size()));
    } else if (const std::string file = placeFile(request, transfer); !file.empty()) {
        event.savedPath = newString(file);
        event.body = new ByteStream(file.c_str());
        NSNotificationCenter::defaultCenter().postSoon(ReceivedFile::ByScript);
    } else {
        event.status = HttpErrorFile;
        event.body = new ByteStream(unwritten);
    }
    const bool isForm = transfer.type == RequestDirectFormSubmit;
    // Who cancels a form that has been sent doesn't take it back.
    const bool isLeft = event.status == CancelledStatus && !(isForm && request.hasSentAll());
    if (event.status / 100 == 2 || isLeft)
        return ConnectDelegate::current()->processDirectHttpResponse(event);
    KEST_LOG(LogWarn, "HTTP request failed! %s: [%d] %s", request.url().host().c_str(), event.status,
             request.errorText().c_str());
    answerFailure(event, transfer.page, transfer.isUnasked,
                  event.status == HttpErrorFile              ? "logic.noroom"
                  : !isForm                                  ? "connection.nofile"
                  : request.error() && !request.hasSentAll() ? "dialog.box.connection.timeout"
                                                             : "connection.uncertain");
}

}  // namespace

DirectHttp* DirectHttp::directHttpInstance() {
    if (!instance) instance = new DirectHttp();
    return instance;
}

void DirectHttp::releaseDirectHttpInstance() {
    if (!instance) return;
    for (auto& [host, queue] : instance->queues_) queue.reset();
    instance->audioQueue_.reset();
    delete std::exchange(instance, nullptr);
}

bool DirectHttp::isSendingForm() {
    return ScriptTransfer::forms > 0;
}

/// None without an address that a request can go to.
std::shared_ptr<HttpRequest> DirectHttp::createRequest(const HttpReqEvent& event) {
    const std::optional<NSURL> url = webAddress(param(event, "url"));
    if (!url) return nullptr;
    const std::shared_ptr<HttpRequest> request = HttpRequest::requestWithURL(*url);
    request->setTimeOutSeconds(event.timeoutSeconds);
    Global& global = *Global::getGlobal();
    const JRef<String*> appId = isEmpty(event.appId) ? global.getCurrentAppId() : event.appId;
    request->setCookieStorage(Http::cookiesOf(*global.getServerOf(appId)));
    return request;
}

void DirectHttp::processHTTPRequestInfo(const HttpReqEvent& event) {
    static int lastNumber = 0;
    const std::shared_ptr<HttpRequest> request = createRequest(event);
    if (!request) return answerUnsent(event, HttpErrorAddress, "The address is no web address");
    if (event.requestType == RequestDirectFormSubmit)
        if (const std::string missing = missingFile(*event.storeParams); !missing.empty())
            return answerUnsent(event, HttpErrorFile, "The file " + missing + " is missing");
    request->setMayLogIn(!ConnectDelegate::current()->asksFromBelow(event));
    const auto transfer = std::make_shared<ScriptTransfer>(event, ++lastNumber);
    if (!event.background) transfer->showProgress(request);
    if (event.extra) transfer->target = cText(jrefCast<String*>(event.extra->get(TargetPath)));
    for (int i = 0; i < event.params->size(); ++i) {
        const std::string name = event.params->keyAt(i)->toString()->str();
        const std::string value = event.params->valueAt(i)->toString()->str();
        addGivenHeader(*request, name, value);
    }
    if (param(event, "method") == "2") {
        request->setMethod("POST");
        if (event.requestType != RequestDirectFormSubmit) {
            request->appendPostData({event.body->c_str(), size_t(event.body->getLength())});
        } else if (param(event, "Content-Type").starts_with("multipart/")) {
            // The header names the boundary, so the body is made here, with that very one.
            transfer->form = std::make_shared<UploadFile>("direct_" + std::to_string(lastNumber), false);
            addMultipart(*transfer->form, *event.storeParams);
            // When it can't be written, no file is there and the request fails.
            request->setPostBodyFilePath(transfer->form->path());
        } else {
            for (int i = 0; i < event.storeParams->length(); ++i) {
                const DirectFormSubmitInfo& field = *event.storeParams->at<DirectFormSubmitInfo*>(i);
                request->addPostValue(field.value->str(), field.name->str());
            }
        }
    }
    request->setStreamsResponse(true);
    request->setDelegate(transfer.get());
    request->setCompletion(this, [transfer](HttpRequest& ended) { answerScript(ended, *transfer); });
    HttpQueue& queue = queueFor(*request);
    // Written in its turn: what is sent after it would overtake it otherwise.
    if (transfer->form) queue.addOperationWithBlock([form = transfer->form] { form->write(); });
    queue.addRequest(request);
}

void DirectHttp::addToQueue(HttpQueue& queue, const std::shared_ptr<HttpRequest>& request, CallBack done) {
    request->setCompletion(this, [done = std::move(done)](HttpRequest& ended) {
        Answer answer;
        if (!ended.error()) answer.status = ended.responseStatusCode();
        answer.contentType = plainHeader(ended.responseHeader("Content-Type"));
        answer.body = NSData(ended.responseBody());
        answer.text = ended.responseString();
        done(answer);
    });
    queue.addRequest(request);
}

bool DirectHttp::Answer::isPicture() const {
    return contentType.find("image/png") != std::string::npos ||
           contentType.find("image/jpeg") != std::string::npos ||
           contentType.find("image/gif") != std::string::npos;
}

void DirectHttp::processImageHTTPRequestInfo(const HttpReqEvent& event, CallBack callBack) {
    const std::shared_ptr<HttpRequest> request = createRequest(event);
    if (!request) return;
    addToQueue(queueFor(*request), request,
               [callBack = std::move(callBack), view = event.callerView](const Answer& answer) {
                   if (answer.status != 200 || answer.contentType.empty()) return;
                   Answer picture = answer;
                   if (!answer.isPicture()) {
                       const auto file = NSBundle::mainBundle().pathForResource("errorimage", "png");
                       if (!file) return;
                       picture.body = NSFileManager::readFile(*file);
                   }
                   if (callBack)
                       callBack(picture);
                   else if (view)
                       ConnectDelegate::current()->setNSImageBody(view.get(), picture.body);
               });
}

void DirectHttp::processAudioHTTPRequestInfo(const HttpReqEvent& event, CallBack callBack) {
    const std::shared_ptr<HttpRequest> request = createRequest(event);
    if (!request) return;
    audioQueue_.cancelAllOperations();
    addToQueue(audioQueue_, request, [callBack = std::move(callBack)](const Answer& answer) {
        if (answer.status == 200) callBack(answer);
    });
}

void DirectHttp::processBaiduLocationRequestInfo(const HttpReqEvent& event, CallBack callBack) {
    const std::shared_ptr<HttpRequest> request = createRequest(event);
    if (!request) return;
    request->addRequestHeader("Accept-Language", Language::spoken());
    addToQueue(queueFor(*request), request, std::move(callBack));
}
