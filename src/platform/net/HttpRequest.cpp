#include "platform/net/HttpRequest.h"

#include <algorithm>
#include <condition_variable>

#include "platform/base/Ascii.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"
#include "platform/net/HttpQueue.h"
#include "platform/net/HttpTransfer.h"

std::shared_ptr<HttpRequest> HttpRequest::requestWithURL(const NSURL& url) {
    return std::shared_ptr<HttpRequest>(new HttpRequest(url));
}

HttpRequest::~HttpRequest() = default;

std::string HttpRequest::method() const {
    return !method_.empty() ? method_ : hasBody() ? "POST" : "GET";
}

void HttpRequest::addRequestHeader(const std::string& name, const std::string& value) {
    for (auto& header : headers_)
        if (equalsIgnoringCase(header.first, name)) {
            header.second = value;
            return;
        }
    headers_.emplace_back(name, value);
}

std::string HttpRequest::requestHeader(const std::string& name) const {
    for (const auto& header : headers_)
        if (equalsIgnoringCase(header.first, name)) return header.second;
    return {};
}

void HttpRequest::appendPostData(std::string_view bytes) {
    postData_ += bytes;
}

void HttpRequest::addPostValue(const std::string& value, const std::string& key) {
    fields_.emplace_back(key, value);
}

void HttpRequest::setExtraAuthorityFile(const std::string& path) {
    HttpTransfer::setExtraAuthorityFile(path);
}

std::string HttpRequest::extraAuthorityFile() {
    return HttpTransfer::extraAuthorityFile();
}

void HttpRequest::setCompletion(RunLoop::Target target, std::function<void(HttpRequest&)> done) {
    completionTarget_ = target;
    completion_ = std::move(done);
}

std::string HttpRequest::userText(const std::string& key) const {
    const auto entry = userInfo_.find(key);
    const auto* text = entry == userInfo_.end() ? nullptr : std::any_cast<std::string>(&entry->second);
    return text ? *text : std::string();
}

void HttpRequest::startAsynchronous() {
    run();
}

void HttpRequest::start() {
    tell([this](HttpRequestDelegate& delegate) { delegate.requestStarted(*this); });
    transfer_ = std::make_shared<HttpTransfer>(
        *this, [](std::function<void()> news) { RunLoop::main().post(std::move(news)); });
    transfer_->start();
    if (isCancelled()) transfer_->cancel();
}

void HttpRequest::startSynchronous() {
    std::mutex mutex;
    std::condition_variable ended;
    bool done = false;
    const WeakRef<HttpRequestDelegate> delegate = std::exchange(delegate_, nullptr);
    setCompletion(nullptr, [&](HttpRequest&) {
        std::lock_guard lock(mutex);
        done = true;
        ended.notify_one();
    });
    std::make_shared<HttpTransfer>(*this, [](const std::function<void()>& news) { news(); })->start();
    std::unique_lock lock(mutex);
    ended.wait(lock, [&] { return done; });
    delegate_ = delegate;
}

void HttpRequest::cancel() {
    NSOperation::cancel();
    RunLoop::main().callOnMainThread(
        [self = std::static_pointer_cast<HttpRequest>(shared_from_this())] {
            if (self->transfer_) self->transfer_->cancel();
        },
        false);
}

void HttpRequest::keepInMemory(std::string& body, std::string_view piece) {
    if (body.size() + piece.size() <= MostInMemory) {
        body += piece;
        return;
    }
    std::string().swap(body);
    isTooLarge_ = true;
    cancel();
}

void HttpRequest::endedUnstarted() {
    end(HttpErrorCancelled, "The request was cancelled");
}

void HttpRequest::tell(const std::function<void(HttpRequestDelegate&)>& what) {
    if (HttpRequestDelegate* delegate = delegate_.get()) what(*delegate);
    const HttpQueue* queue = queue_.get();
    if (HttpRequestDelegate* delegate = queue ? queue->delegate_.get() : nullptr) what(*delegate);
}

void HttpRequest::end(HttpError error, const std::string& text) {
    const auto self = shared_from_this();
    if (isCancelled()) error = HttpErrorCancelled;  // also when the answer was complete by then
    if (isTooLarge_) error = HttpErrorTooLarge;
    error_ = error;
    errorText_ = isTooLarge_ ? "The answer is too large" : text;
    transfer_.reset();
    tell([&](HttpRequestDelegate& delegate) {
        error ? delegate.requestFailed(*this) : delegate.requestFinished(*this);
    });
    const auto completion = std::exchange(completion_, nullptr);
    if (completion && !completionTarget_.isGone()) completion(*this);
    if (!isFinished()) finish();
}

std::string HttpRequest::responseHeader(const std::string& name) const {
    std::string joined;
    for (const auto& header : responseHeaders_)
        if (equalsIgnoringCase(header.first, name)) joined += (joined.empty() ? "" : ", ") + header.second;
    return joined;
}

bool HttpRequest::isFromAnotherHost() const {
    // Without its path, in which servers write what may not stand in an address.
    const size_t path = finalAddress_.find_first_of("/?#", finalAddress_.find("//") + 2);
    const std::optional<NSURL> place = NSURL::URLWithString(finalAddress_.substr(0, path));
    return !place || !equalsIgnoringCase(place->host(), url_.host());
}

std::string HttpRequest::responseString() const {
    static const auto charset =
        NSRegularExpression::create("charset\\s*=\\s*\"?([^\\s;\"]+)", NSRegularExpression::CaseInsensitive);
    if (const auto named = charset->firstMatch(responseHeader("Content-Type")))
        if (const auto text = NSString::decode(body_, named->groups[1])) return *text;
    return NSString::decode(body_);
}
