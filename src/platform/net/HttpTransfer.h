// One request on its way: what libcurl needs of it, on the network thread. It works on copies and hands every
// piece of news over to the request, which lives on the main thread.
#pragma once

#include <curl/curl.h>

#include <atomic>
#include <cstdio>
#include <functional>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "platform/net/HttpRequest.h"

class HttpTransfer : public std::enable_shared_from_this<HttpTransfer> {
  public:
    /// Takes over news for the request: runs it at once, or posts it to the main thread.
    using Post = std::function<void(std::function<void()>)>;

    explicit HttpTransfer(HttpRequest& request, Post post);
    ~HttpTransfer();

    /// Sends the request on its way. What can't be sent at all ends it here.
    void start();
    void cancel();
    static void setExtraAuthorityFile(const std::string& path);
    static std::string extraAuthorityFile();

  private:
    friend class HttpNetwork;
    bool prepare();
    bool prepareBody();
    void prepareHeaders();
    void prepareRedirect(const std::string& location);

    // On the network thread
    void leaveConnectionsFromBeforeSleep();
    static int onSocket(void* transfer, curl_socket_t socket, curlsocktype);
    static int onRequest(void* transfer, char* server, char* own, int serverPort, int ownPort);
    static size_t onHeader(char* line, size_t size, size_t count, void* transfer);
    static size_t onData(char* bytes, size_t size, size_t count, void* transfer);
    static size_t onRead(char* to, size_t size, size_t count, void* transfer);
    static int onSeek(void* transfer, curl_off_t to, int origin);
    static int onProgress(void* transfer, curl_off_t, curl_off_t, curl_off_t toSend, curl_off_t sent);
    void headersComplete();
    using Cookies = std::set<std::pair<std::string, std::string>>;  // names and values
    /// All that the client has.
    Cookies cookies(bool onlySecure = false) const;
    /// Of an answer that mustn't log in only what nobody else has changed since the request went is taken.
    void findChangedCookies();
    void keepCookiesApart();
    /// The one that the last header has set.
    void takeCookie();
    void ended(CURLcode code);
    bool isIdleTooLong(double now) const { return !paused_ && now - lastActivity_ > timeOut_; }

    void news(std::function<void(HttpRequest&)> what);
    /// On the main thread: hands on all of the body that has come since the last time.
    void deliverData(HttpRequest& request);

    std::shared_ptr<HttpRequest> request_;  // looked at through news() only, once it has started
    Post post_;
    RunLoop::UnderWay underWay_;

    NSHTTPCookieStorage& cookieStorage_;
    std::shared_ptr<CURLSH> share_;  // that was in force when it began
    bool mayLogIn_ = false;
    Cookies cookiesBefore_;   // when the last request went
    Cookies changedCookies_;  // by others since then; if there are any, the answer's are kept apart
    CURL* easy_ = nullptr;
    curl_slist* headers_ = nullptr;
    std::shared_ptr<PostBody> streamedBody_;
    std::string body_;
    char errorText_[CURL_ERROR_SIZE] = "";
    double timeOut_ = 0;
    std::vector<std::string> ownHosts_;  // that may read all headers
    bool isRedirected_ = false;
    bool hasHeaders_ = false;       // of the last answer, all of them
    bool isAnswered_ = true;        // nothing that was sent waits for its answer
    bool posts_ = false;            // and so mustn't be sent again
    bool isConnectionNew_ = false;  // since the last request

    double lastActivity_ = 0;
    bool timedOut_ = false;
    bool cancelled_ = false;
    std::atomic<bool> paused_{false};
    curl_off_t sent_ = 0;
    std::vector<std::pair<std::string, std::string>> received_;  // headers of the present answer
    std::atomic<int64_t> waiting_{0};  // bytes that the main thread hasn't taken yet
    std::mutex arrivedLock_;
    std::string arrived_, delivered_;  // they change places, and so keep their room
    curl_off_t read_ = 0;              // bytes as they have travelled, up to the end of arrived_
};
