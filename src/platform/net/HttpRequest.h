// One request to a web server, with all that its owner wants to hear of it on the way. It runs on the network
// thread; everything it tells arrives on the main thread, in order. Put it into an HttpQueue, or run it
// synchronously on a worker thread.
#pragma once

#include <any>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/base/NSData.h"
#include "platform/device/NSURL.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/RunLoop.h"
#include "platform/net/CookieStore.h"

class HttpRequest;
class HttpTransfer;
class PostBody;

/// What went wrong before an answer was complete. A status such as 404 is an answer, no error.
enum HttpError {
    HttpErrorNone = 0,
    HttpErrorConnection = 1,
    HttpErrorTimeOut = 2,
    HttpErrorCertificate = 3,
    HttpErrorCancelled = 4,
    HttpErrorAddress = 5,
    HttpErrorFile = 6,  // a file to send can't be read
    HttpErrorRedirects = 7,
    HttpErrorTooLarge = 8  // for an answer that is held in memory
};

class HttpRequestDelegate {
  public:
    virtual ~HttpRequestDelegate() = default;
    virtual void requestStarted(HttpRequest&) {}
    virtual void requestWillRedirect(HttpRequest&, const std::string& /*address*/) {}
    /// Status and headers of the answer are there; not called for redirects that are followed.
    virtual void requestReceivedResponseHeader(HttpRequest&) {}
    /// Only with setStreamsResponse: one piece of the body, inflated.
    virtual void requestReceivedData(HttpRequest&, std::string_view /*bytes*/) {}
    /// So many more bytes of the body are on their way to the server.
    virtual void requestSentBytes(HttpRequest&, int64_t /*bytes*/) {}
    /// Exactly one of these two ends every request that was started or queued.
    virtual void requestFinished(HttpRequest&) {}
    virtual void requestFailed(HttpRequest&) {}
};

class HttpRequest : public NSOperation {
  public:
    static std::shared_ptr<HttpRequest> requestWithURL(const NSURL& url);
    ~HttpRequest() override;

    // ---- what to send; settled before the start
    const NSURL& url() const { return url_; }
    void setURL(const NSURL& url) { url_ = url; }
    /// "GET" unless set; a body makes it "POST".
    void setMethod(const std::string& method) { method_ = method; }
    std::string method() const;
    /// Replaces a header of the same name. An empty value is sent as an empty header.
    void addRequestHeader(const std::string& name, const std::string& value);
    /// Empty when it was never added.
    std::string requestHeader(const std::string& name) const;
    /// Seconds without any progress after which the request fails.
    void setTimeOutSeconds(NSTimeInterval seconds) { timeOut_ = seconds; }
    /// A shorter time for finding and reaching the server, where its answer may take long.
    void setConnectTimeOutSeconds(NSTimeInterval seconds) { connectTimeOut_ = seconds; }

    void appendPostData(std::string_view bytes);
    /// Streams the body from this file.
    void setPostBodyFilePath(const std::string& path) { bodyFile_ = path; }
    /// The same from texts and files.
    void setPostBody(std::shared_ptr<PostBody> body) { streamedBody_ = std::move(body); }

    /// A field of a form, whose texts travel url-encoded.
    void addPostValue(const std::string& value, const std::string& key);

    /// Asks for a compressed answer, which is inflated as it arrives. On unless switched off.
    void setAllowCompressedResponse(bool allow) { compressed_ = allow; }
    /// A redirect carries the added headers to the host that was asked and to these. Others get what any
    /// server may read.
    void setOwnHosts(std::vector<std::string> hosts) { ownHosts_ = std::move(hosts); }
    void setShouldAttemptPersistentConnection(bool keep) { keepAlive_ = keep; }
    void setUseCookies(bool use) { cookies_ = use; }
    /// Not for what the client asks by itself. Cookies that such an answer brings count only as long as the
    /// client still has those that it was asked with: a server begins a new session for whoever comes with
    /// one that has ended, and that would take the place of a login.
    void setMayLogIn(bool may) { mayLogIn_ = may; }
    /// Whose cookies they are; the company's unless set.
    void setCookieStorage(NSHTTPCookieStorage& storage) { cookieStorage_ = &storage; }
    /// A file with authorities that are trusted besides the system's, for all requests; empty: none.
    static void setExtraAuthorityFile(const std::string& path);
    static std::string extraAuthorityFile();

    // ---- who listens
    void setDelegate(WeakRef<HttpRequestDelegate> delegate) { delegate_ = delegate; }
    /// The delegate gets the body piece by piece, and none is kept here.
    void setStreamsResponse(bool stream) { streams_ = stream; }
    /// An answer that is held in memory, here or by the delegate, fails beyond MostInMemory inflated bytes. A
    /// delegate that keeps the pieces says so with each.
    static constexpr size_t MostInMemory = 256 << 20;
    void keepInMemory(std::string& body, std::string_view piece);
    /// Called once at the end, finished or failed, after the delegate; dropped when the target is gone.
    void setCompletion(RunLoop::Target target, std::function<void(HttpRequest&)> done);
    /// What the owner wants to find again with the request.
    std::map<std::string, std::any>& userInfo() { return userInfo_; }
    std::string userText(const std::string& key) const;

    // ---- running
    /// Starts it outside any queue.
    void startAsynchronous();
    /// Runs it to its end on this thread. Nothing is told to the delegate or the completion.
    void startSynchronous();
    /// Ends it with HttpErrorCancelled. Any thread.
    void cancel() override;

    // ---- the answer
    HttpError error() const { return error_; }
    std::string errorText() const { return errorText_; }
    int responseStatusCode() const { return status_; }
    /// The server has said so. After any other refusal there may be something later.
    bool isNothingThere() const { return !error_ && (status_ == 404 || status_ == 410); }
    /// Whatever the case of the name; several of one name are joined by ", ". Empty when missing.
    std::string responseHeader(const std::string& name) const;
    const std::vector<std::pair<std::string, std::string>>& responseHeaders() const {
        return responseHeaders_;
    }
    /// Where the answer came from in the end.
    const std::string& finalAddress() const { return finalAddress_; }
    /// A redirect has turned the POST into a GET. A hotel's network sends what is posted on to its own login
    /// page, and nobody has taken it; a site may lead to the page that it shows after a form.
    bool hasLostItsBody() const { return lostBody_; }
    bool isFromAnotherHost() const;
    const std::string& responseBody() const { return body_; }
    /// The body as text, by the encoding that the answer names, else UTF-8, GB 18030 or Latin 1.
    std::string responseString() const;
    /// Bytes of the body as the server announced them; 0 when it didn't.
    int64_t contentLength() const { return contentLength_; }
    /// The announced length isn't that of what arrives.
    bool isCompressed() const { return isCompressed_; }
    /// Bytes read and sent so far, as they travel.
    int64_t totalBytesRead() const { return bytesRead_; }
    int64_t totalBytesSent() const { return bytesSent_; }
    int64_t postLength() const { return postLength_; }
    /// Whether the server may have taken the body. One that never began has nothing to send yet.
    bool hasSentAll() const { return bytesSent_ > 0 && bytesSent_ >= postLength_; }

  protected:
    void start() override;
    void endedUnstarted() override;

  private:
    friend class HttpQueue;
    friend class HttpTransfer;
    explicit HttpRequest(const NSURL& url) : url_(url) {}
    bool hasBody() const {
        return !postData_.empty() || !bodyFile_.empty() || streamedBody_ || !fields_.empty();
    }
    void tell(const std::function<void(HttpRequestDelegate&)>& what);
    void end(HttpError error, const std::string& text);

    NSURL url_;
    std::string method_;
    std::vector<std::pair<std::string, std::string>> headers_;
    NSTimeInterval timeOut_ = 30;
    NSTimeInterval connectTimeOut_ = 0;  // none of its own
    std::string postData_;
    std::string bodyFile_;
    std::shared_ptr<PostBody> streamedBody_;
    std::vector<std::pair<std::string, std::string>> fields_;
    bool compressed_ = true;
    std::vector<std::string> ownHosts_;
    bool keepAlive_ = true;
    bool cookies_ = true;
    bool mayLogIn_ = true;
    NSHTTPCookieStorage* cookieStorage_ = &NSHTTPCookieStorage::sharedHTTPCookieStorage();
    bool streams_ = false;
    WeakRef<HttpRequestDelegate> delegate_;
    WeakRef<class HttpQueue> queue_;
    RunLoop::Target completionTarget_;
    std::function<void(HttpRequest&)> completion_;
    std::map<std::string, std::any> userInfo_;

    bool isTooLarge_ = false;
    HttpError error_ = HttpErrorNone;
    std::string errorText_;
    int status_ = 0;
    std::vector<std::pair<std::string, std::string>> responseHeaders_;
    std::string finalAddress_;
    bool lostBody_ = false;
    std::string body_;
    int64_t contentLength_ = 0;
    bool isCompressed_ = false;
    int64_t bytesRead_ = 0;
    int64_t bytesSent_ = 0;
    int64_t postLength_ = 0;
    std::shared_ptr<HttpTransfer> transfer_;  // while it runs
};
