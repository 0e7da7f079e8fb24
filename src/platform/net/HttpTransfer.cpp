#include "platform/net/HttpTransfer.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <mutex>
#include <set>

#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"
#include "platform/loop/Moment.h"
#include "platform/net/CookieStore.h"
#include "platform/net/HttpNetwork.h"
#include "platform/net/PostBody.h"

namespace {

// So many bytes may wait for the main thread before the server has to: a large download never piles up.
constexpr int64_t mostWaiting = 4 << 20;
constexpr long mostRedirects = 10;
constexpr long bufferSize = 256 << 10;  // bytes that are read or written at a time
/// A paused transfer keeps what one read inflates to, a thousand times as much at worst, and fails beyond 64
/// MiB.
constexpr long compressedBufferSize = 60 * 1024;

/// Seconds without use after which a kept connection gets no more requests. The server may be closing it just
/// then, and the device may have changed its network meanwhile: nothing would come back.
constexpr long longestIdle = 3;

std::mutex authorityLock;
std::string extraAuthority;

/// That connections have or have had. On the network thread.
std::set<curl_socket_t> sockets;

using End = std::pair<std::string, int>;  // of a connection: address and port

/// The library tells no more of a connection than its ends.
curl_socket_t socketBetween(const End& here, const End& there) {
    const auto isAt = [](const End& end, auto getName, curl_socket_t socket) {
        sockaddr_in6 name{};  // IPv4 has the port at the same place
        socklen_t length = sizeof name;
        const auto address = reinterpret_cast<sockaddr*>(&name);
        char text[INET6_ADDRSTRLEN] = "";
        return getName(socket, address, &length) == 0 && ntohs(name.sin6_port) == end.second &&
               getnameinfo(address, length, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0 &&
               text == end.first;
    };
    const auto found = std::ranges::find_if(sockets, [&](curl_socket_t socket) {
        return isAt(here, getsockname, socket) && isAt(there, getpeername, socket);
    });
    return found == sockets.end() ? CURL_SOCKET_BAD : *found;
}

/// A line break in a header's name or value would begin another header.
std::string oneLine(std::string text) {
    for (char& c : text)
        if (c == '\r' || c == '\n') c = ' ';
    return text;
}

struct Place {
    std::string scheme, host, path;  // with the query
};

/// Where a redirect leads to.
Place placeOf(const std::string& from, const std::string& location) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    curl_url_set(url.get(), CURLUPART_URL, from.c_str(), 0);
    curl_url_set(url.get(), CURLUPART_URL, location.c_str(), 0);  // may be relative
    const auto part = [&url](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(url.get(), which, &text, CURLU_URLDECODE);  // servers write the escapes anew
        const std::string result = text ? text : "";
        curl_free(text);
        return result;
    };
    return {part(CURLUPART_SCHEME), part(CURLUPART_HOST), part(CURLUPART_PATH) + "?" + part(CURLUPART_QUERY)};
}

/// Whether any server may read it. All others are for the one that was asked: they may tell who the user is.
bool isForAnybody(std::string_view header) {
    const std::string_view name = header.substr(0, header.find_first_of(":;"));
    return std::ranges::any_of(
        std::initializer_list<std::string_view>{"Accept", "Accept-Language", "User-Agent", "Content-Type",
                                                "Range", "If-Range", "Expect", "Connection"},
        [name](std::string_view one) { return equalsIgnoringCase(name, one); });
}

/// Whether the body is to be inflated. The library refuses one whose encoding it doesn't know, and servers
/// call theirs "UTF-8".
bool isCompressed(const std::vector<std::pair<std::string, std::string>>& headers) {
    static const auto known =
        NSRegularExpression::create(R"(^(?:\s*(?:(gzip|x-gzip|deflate|br|zstd)|identity|none)\s*,)+$)",
                                    NSRegularExpression::CaseInsensitive);
    std::string names;
    for (const auto& [name, value] : headers)
        if (equalsIgnoringCase(name, "Content-Encoding")) names += value + ",";
    const auto found = known->firstMatch(names);
    return found && !found->groups[1].empty();
}

HttpError errorOf(CURLcode code) {
    switch (code) {
        case CURLE_OK:
            return HttpErrorNone;
        case CURLE_OPERATION_TIMEDOUT:
            return HttpErrorTimeOut;
        case CURLE_TOO_MANY_REDIRECTS:
            return HttpErrorRedirects;
        case CURLE_URL_MALFORMAT:
        case CURLE_UNSUPPORTED_PROTOCOL:
            return HttpErrorAddress;
        case CURLE_PEER_FAILED_VERIFICATION:
        case CURLE_SSL_CACERT_BADFILE:
            return HttpErrorCertificate;
        case CURLE_READ_ERROR:
            return HttpErrorFile;
        default:
            return HttpErrorConnection;
    }
}

}  // namespace

void HttpTransfer::setExtraAuthorityFile(const std::string& path) {
    std::lock_guard lock(authorityLock);
    extraAuthority = path;
}

std::string HttpTransfer::extraAuthorityFile() {
    std::lock_guard lock(authorityLock);
    return extraAuthority;
}

HttpTransfer::HttpTransfer(HttpRequest& request, Post post)
    : request_(std::static_pointer_cast<HttpRequest>(request.shared_from_this())),
      post_(std::move(post)),
      underWay_(RunLoop::main().beginWork()),
      cookieStorage_(*request.cookieStorage_),
      mayLogIn_(request.mayLogIn_),
      timeOut_(request.timeOut_),
      ownHosts_(request.ownHosts_) {
    ownHosts_.push_back(request.url_.host());
}

HttpTransfer::~HttpTransfer() {
    curl_easy_cleanup(easy_);
    curl_slist_free_all(headers_);
}

void HttpTransfer::start() {
    if (prepare())
        HttpNetwork::shared().add(shared_from_this());
    else
        ended(CURLE_READ_ERROR);
}

void HttpTransfer::cancel() {
    HttpNetwork::shared().cancel(shared_from_this());
}

// ---- before the start, on the request's thread ----

bool HttpTransfer::prepare() {
    easy_ = curl_easy_init();
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy_, option, value); };
    set(CURLOPT_PRIVATE, static_cast<void*>(this));
    set(CURLOPT_URL, request_->url_.absoluteString().c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    // All requests in one connection would all wait for it when the device has changed its network.
    set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_SOCKOPTFUNCTION, onSocket);
    set(CURLOPT_SOCKOPTDATA, static_cast<void*>(this));
    set(CURLOPT_PREREQFUNCTION, onRequest);
    set(CURLOPT_PREREQDATA, static_cast<void*>(this));
    set(CURLOPT_MAXAGE_CONN, longestIdle);
    // A name may have several addresses, and half of this time goes to the first one.
    const NSTimeInterval longestWay = request_->connectTimeOut_ > 0 ? request_->connectTimeOut_ : timeOut_;
    set(CURLOPT_CONNECTTIMEOUT_MS, long(longestWay * 1000));
    set(CURLOPT_QUICK_EXIT, 1L);  // who gives up doesn't wait for a name that can't be found
    set(CURLOPT_BUFFERSIZE, request_->compressed_ ? compressedBufferSize : bufferSize);
    set(CURLOPT_ERRORBUFFER, errorText_);
    const char* direct = getenv("no_proxy");
    if (!direct) direct = getenv("NO_PROXY");
    const std::string hosts = direct ? direct : "";
    // The mark for all hosts counts only alone.
    set(CURLOPT_NOPROXY, hosts == "*" ? "*" : (hosts + ",localhost,127.0.0.1,::1").c_str());
    set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);  // a proxy's own answer is none of the server's
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, mostRedirects);
    if (request_->compressed_) set(CURLOPT_ACCEPT_ENCODING, "gzip");
    if (request_->cookies_) {
        share_ = cookieStorage_.share();
        set(CURLOPT_SHARE, share_.get());
        set(CURLOPT_COOKIEFILE, "");  // switches cookies on
    }
    if (!request_->keepAlive_) {
        set(CURLOPT_FRESH_CONNECT, 1L);
        set(CURLOPT_FORBID_REUSE, 1L);
    }
    // Beside it the system's folder of authorities stays in use.
    if (const std::string file = extraAuthorityFile(); !file.empty()) set(CURLOPT_CAINFO, file.c_str());
    set(CURLOPT_HEADERFUNCTION, onHeader);
    set(CURLOPT_HEADERDATA, static_cast<void*>(this));
    set(CURLOPT_WRITEFUNCTION, onData);
    set(CURLOPT_WRITEDATA, static_cast<void*>(this));
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, onProgress);
    set(CURLOPT_XFERINFODATA, static_cast<void*>(this));
    if (!prepareBody()) return false;
    prepareHeaders();
    return true;
}

bool HttpTransfer::prepareBody() {
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy_, option, value); };
    const std::string method = request_->method();
    streamedBody_ = request_->streamedBody_;
    if (!request_->bodyFile_.empty()) {
        streamedBody_ = std::make_shared<PostBody>();
        if (!streamedBody_->addFile(request_->bodyFile_)) return false;
    }
    if (streamedBody_) {
        set(CURLOPT_UPLOAD_BUFFERSIZE, bufferSize);
        set(CURLOPT_POST, 1L);
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(streamedBody_->length()));
        set(CURLOPT_READFUNCTION, onRead);
        set(CURLOPT_READDATA, static_cast<void*>(this));
        set(CURLOPT_SEEKFUNCTION, onSeek);
        set(CURLOPT_SEEKDATA, static_cast<void*>(this));
        request_->postLength_ = streamedBody_->length();
    } else if (request_->hasBody() || method == "POST") {
        body_ = request_->postData_;
        if (body_.empty()) {
            const auto escaped = [](const std::string& text) {
                return NSString::addPercentEscapes(text, NSString::Utf8, "!*'();:@&=+$,/?");
            };
            for (const auto& [key, value] : request_->fields_)
                body_ += (body_.empty() ? "" : "&") + escaped(key) + "=" + escaped(value);
        }
        set(CURLOPT_POST, 1L);
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body_.size()));
        set(CURLOPT_POSTFIELDS, body_.c_str());
        request_->postLength_ = int64_t(body_.size());
    }
    posts_ = request_->hasBody() || method == "POST";
    if (method != (posts_ ? "POST" : "GET")) set(CURLOPT_CUSTOMREQUEST, method.c_str());
    return true;
}

void HttpTransfer::prepareHeaders() {
    const auto add = [this](const std::string& line) {
        headers_ = curl_slist_append(headers_, line.c_str());
    };
    for (const auto& [name, value] : request_->headers_) {
        // The body's length is what it is; another one would make the server wait or cut.
        if (equalsIgnoringCase(name, "Content-Length") || name.empty()) continue;
        add(value.empty() ? oneLine(name) + ";" : oneLine(name + ": " + value));
    }
    add("Expect:");
    if (request_->requestHeader("Content-Type").empty()) {
        const bool fields = request_->postData_.empty() && !request_->fields_.empty();
        add(fields ? "Content-Type: application/x-www-form-urlencoded; charset=utf-8" : "Content-Type:");
    }
    if (!request_->keepAlive_ && request_->requestHeader("Connection").empty()) add("Connection: close");
    curl_easy_setopt(easy_, CURLOPT_HTTPHEADER, headers_);
}

/// Follows with what the next server may know. From a secure one no way leads down.
void HttpTransfer::prepareRedirect(const std::string& location) {
    isRedirected_ = true;
    char* from = nullptr;
    curl_easy_getinfo(easy_, CURLINFO_EFFECTIVE_URL, &from);
    const std::string here = from ? from : "";
    const Place old = placeOf(here, here), next = placeOf(here, location);
    if (old.scheme == "https") curl_easy_setopt(easy_, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    // A server that has moved to HTTPS gets what is posted. Any other place may be a login page, or say
    // thanks.
    const bool isMove = old.scheme == "http" && next.scheme == "https" &&
                        equalsIgnoringCase(old.host, next.host) && old.path == next.path;
    curl_easy_setopt(easy_, CURLOPT_POSTREDIR, isMove ? CURL_REDIR_POST_301 | CURL_REDIR_POST_302 : 0L);
    if (std::ranges::any_of(ownHosts_,
                            [&](const std::string& own) { return equalsIgnoringCase(own, next.host); }))
        return;
    curl_slist* open = nullptr;
    for (const curl_slist* header = headers_; header; header = header->next)
        if (isForAnybody(header->data)) open = curl_slist_append(open, header->data);
    curl_easy_setopt(easy_, CURLOPT_HTTPHEADER, open);
    curl_slist_free_all(std::exchange(headers_, open));
}

// ---- on the network thread ----

void HttpTransfer::news(std::function<void(HttpRequest&)> what) {
    post_([self = shared_from_this(), what = std::move(what)] {
        if (self->request_ && !self->request_->isCancelled()) what(*self->request_);
    });
}

/// The machine's sleep doesn't count as idle time, but the way to the server has forgotten them meanwhile.
void HttpTransfer::leaveConnectionsFromBeforeSleep() {
    static Moment last;
    static double tooOldFrom = 0;  // by the count of the library, which is in whole seconds
    const double now = RunLoop::machineTime();
    if (std::exchange(last, Moment()).asleep() > 0) tooOldFrom = now + longestIdle + 1;
    if (now < tooOldFrom) curl_easy_setopt(easy_, CURLOPT_FRESH_CONNECT, 1L);
}

int HttpTransfer::onSocket(void* context, curl_socket_t socket, curlsocktype) {
    sockets.insert(socket);
    static_cast<HttpTransfer*>(context)->isConnectionNew_ = true;
    // Else the system takes much more than a slow line carries, and the time for the answer runs out while
    // that is still on its way.
    constexpr int most = 16 << 10;  // bytes
    setsockopt(socket, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &most, sizeof most);
    return CURL_SOCKOPT_OK;
}

int HttpTransfer::onRequest(void* context, char* server, char* own, int serverPort, int ownPort) {
    auto& transfer = *static_cast<HttpTransfer*>(context);
    transfer.sent_ = 0;  // after a redirect the body may go once more
    if (!transfer.mayLogIn_) {
        if (transfer.share_) curl_easy_setopt(transfer.easy_, CURLOPT_SHARE, transfer.share_.get());
        transfer.cookiesBefore_ = transfer.cookies();
    }
    // The library sends a request again when a kept connection ends without an answer. The server may have
    // taken it all the same: an order placed twice.
    if (transfer.posts_ && !transfer.isAnswered_) return CURL_PREREQFUNC_ABORT;
    const bool isNew = std::exchange(transfer.isConnectionNew_, false);
    pollfd kept{isNew ? CURL_SOCKET_BAD : socketBetween({own, ownPort}, {server, serverPort}), POLLIN, 0};
    if (poll(&kept, 1, 0) > 0) {
        // What the server has sent behind its last answer, were it a line break, would be taken for the next
        // one. So nothing may leave here, and the library begins again with a connection of its own.
        shutdown(kept.fd, SHUT_RDWR);
        curl_easy_setopt(transfer.easy_, CURLOPT_FRESH_CONNECT, 1L);
    } else {
        transfer.isAnswered_ = false;
    }
    return CURL_PREREQFUNC_OK;
}

size_t HttpTransfer::onHeader(char* line, size_t size, size_t count, void* context) {
    auto& transfer = *static_cast<HttpTransfer*>(context);
    const std::string_view text = trimmed({line, size * count});
    transfer.lastActivity_ = RunLoop::machineTime();
    if (text.starts_with("HTTP/")) {
        transfer.received_.clear();
        if (!transfer.mayLogIn_ && transfer.share_) transfer.findChangedCookies();
    } else if (text.empty()) {
        transfer.headersComplete();
    } else if (const size_t colon = text.find(':'); colon != std::string_view::npos) {
        transfer.received_.emplace_back(text.substr(0, colon), trimmed(text.substr(colon + 1)));
        if (!transfer.changedCookies_.empty()) transfer.takeCookie();
    }
    return size * count;
}

HttpTransfer::Cookies HttpTransfer::cookies(bool onlySecure) const {
    Cookies result;
    for (const NSHTTPCookie& cookie : cookieStorage_.cookies())
        if (cookie.secure || !onlySecure) result.emplace(cookie.name, cookie.value);
    return result;
}

void HttpTransfer::findChangedCookies() {
    changedCookies_.clear();
    std::ranges::set_symmetric_difference(cookiesBefore_, cookies(),
                                          std::inserter(changedCookies_, changedCookies_.end()));
    if (changedCookies_.empty()) return;
    const char* scheme = nullptr;
    curl_easy_getinfo(easy_, CURLINFO_SCHEME, &scheme);
    // Nor does what comes unencrypted replace what is sent only encrypted.
    if (!scheme || !equalsIgnoringCase(scheme, "https")) changedCookies_.merge(cookies(true));
    keepCookiesApart();
}

void HttpTransfer::keepCookiesApart() {
    curl_easy_setopt(easy_, CURLOPT_SHARE, nullptr);
    curl_easy_setopt(easy_, CURLOPT_COOKIELIST, "");  // begins a list of its own
}

void HttpTransfer::takeCookie() {
    curl_slist* line = nullptr;
    curl_easy_getinfo(easy_, CURLINFO_COOKIELIST, &line);
    if (!line) return;
    const std::string_view fields = line->data;  // the last two are its name and value
    const size_t end = fields.rfind('\t'), start = fields.rfind('\t', end - 1) + 1;
    const std::string_view name = fields.substr(start, end - start);
    curl_easy_setopt(easy_, CURLOPT_SHARE, share_.get());
    if (std::ranges::none_of(changedCookies_, [name](const auto& one) { return one.first == name; }))
        curl_easy_setopt(easy_, CURLOPT_COOKIELIST, line->data);
    curl_slist_free_all(line);
    keepCookiesApart();
}

void HttpTransfer::headersComplete() {
    long status = 0;
    curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
    if (status < 200) return;  // the real answer is still to come
    isAnswered_ = true;
    const auto find = [this](const char* name) {
        return std::ranges::find_if(
            received_, [name](const auto& header) { return equalsIgnoringCase(header.first, name); });
    };
    // First: who hears of the answer may show a web page that needs the login.
    if (find("Set-Cookie") != received_.end())
        RunLoop::main().post([&storage = cookieStorage_] { storage.reportChange(); });
    const auto location = find("Location");
    if (status / 100 == 3 && location != received_.end()) {
        prepareRedirect(location->second);
        news([to = location->second](HttpRequest& request) {
            request.tell([&](HttpRequestDelegate& delegate) { delegate.requestWillRedirect(request, to); });
        });
        return;
    }
    hasHeaders_ = true;
    const bool inflates = isCompressed(received_);
    curl_easy_setopt(easy_, CURLOPT_HTTP_CONTENT_DECODING, long(inflates));
    news([status, inflates, headers = received_](HttpRequest& request) {
        request.status_ = int(status);
        request.isCompressed_ = inflates;
        request.responseHeaders_ = headers;
        request.contentLength_ = NSString::longLongValue(request.responseHeader("Content-Length"));
        request.tell([&](HttpRequestDelegate& delegate) { delegate.requestReceivedResponseHeader(request); });
    });
}

size_t HttpTransfer::onData(char* bytes, size_t size, size_t count, void* context) {
    auto& transfer = *static_cast<HttpTransfer*>(context);
    const size_t length = size * count;
    transfer.lastActivity_ = RunLoop::machineTime();
    if (transfer.waiting_ > mostWaiting) {
        transfer.paused_ = true;
        // The main thread may have caught up just now and then sees no pause to end.
        if (transfer.waiting_ > 0) return CURL_WRITEFUNC_PAUSE;
        transfer.paused_ = false;
    }
    transfer.waiting_ += int64_t(length);
    {
        const std::lock_guard lock(transfer.arrivedLock_);
        curl_easy_getinfo(transfer.easy_, CURLINFO_SIZE_DOWNLOAD_T, &transfer.read_);
        const bool isAnnounced = !transfer.arrived_.empty();
        transfer.arrived_.append(bytes, length);
        if (isAnnounced || length == 0) return length;
    }
    transfer.news([&transfer](HttpRequest& request) { transfer.deliverData(request); });
    return length;
}

void HttpTransfer::deliverData(HttpRequest& request) {
    // Not a member meanwhile: a delegate may run the loop, and get the next piece before it returns.
    std::string piece = std::move(delivered_);
    piece.clear();
    {
        const std::lock_guard lock(arrivedLock_);
        piece.swap(arrived_);
        request.bytesRead_ = read_;
    }
    if (request.streams_)
        request.tell([&](HttpRequestDelegate& delegate) { delegate.requestReceivedData(request, piece); });
    else
        request.keepInMemory(request.body_, piece);
    if (request.isTooLarge_) cancel();  // a synchronous request doesn't know its transfer
    const int64_t left = waiting_ -= int64_t(piece.size());
    delivered_ = std::move(piece);
    if (paused_ && left <= 0) HttpNetwork::shared().resume(shared_from_this());
}

size_t HttpTransfer::onRead(char* to, size_t size, size_t count, void* context) {
    return static_cast<HttpTransfer*>(context)
        ->streamedBody_->read(to, size * count)
        .value_or(CURL_READFUNC_ABORT);
}

int HttpTransfer::onSeek(void* context, curl_off_t to, int origin) {
    if (origin != SEEK_SET) return CURL_SEEKFUNC_CANTSEEK;
    static_cast<HttpTransfer*>(context)->streamedBody_->seek(to);
    return CURL_SEEKFUNC_OK;
}

int HttpTransfer::onProgress(void* context, curl_off_t, curl_off_t, curl_off_t toSend, curl_off_t sent) {
    auto& transfer = *static_cast<HttpTransfer*>(context);
    if (sent <= transfer.sent_) return 0;
    transfer.lastActivity_ = RunLoop::machineTime();
    const int64_t more = sent - std::exchange(transfer.sent_, sent);
    transfer.news([more, sent, toSend](HttpRequest& request) {
        request.bytesSent_ = sent;
        request.postLength_ = std::max(request.postLength_, int64_t(toSend));
        request.tell([&](HttpRequestDelegate& delegate) { delegate.requestSentBytes(request, more); });
    });
    return 0;
}

void HttpTransfer::ended(CURLcode code) {
    // Not asked for: what answered speaks something else than HTTP.
    if (code == CURLE_UNSUPPORTED_PROTOCOL && !isRedirected_) code = CURLE_WEIRD_SERVER_REPLY;
    // There can be no such server, as with a port beyond all numbers.
    if (code == CURLE_URL_MALFORMAT && !isRedirected_) code = CURLE_COULDNT_CONNECT;
    // The library takes half a header for a whole one.
    if (code == CURLE_OK && !hasHeaders_) code = CURLE_GOT_NOTHING;
    const HttpError error = cancelled_ ? HttpErrorCancelled : timedOut_ ? HttpErrorTimeOut : errorOf(code);
    std::string text = cancelled_  ? "The request was cancelled"
                       : timedOut_ ? "The request timed out"
                                   : errorText_;
    if (error && text.empty()) text = curl_easy_strerror(code);
    // The library quotes the whole address, with its password.
    if (text.starts_with("Unsupported proxy")) text = "The environment names a proxy by a wrong address";
    char *address = nullptr, *method = nullptr;
    curl_easy_getinfo(easy_, CURLINFO_EFFECTIVE_URL, &address);
    curl_easy_getinfo(easy_, CURLINFO_EFFECTIVE_METHOD, &method);
    const bool hasBecomeGet = isRedirected_ && method && std::string_view(method) == "GET";
    curl_off_t sent = 0;
    curl_easy_getinfo(easy_, CURLINFO_SIZE_UPLOAD_T, &sent);
    post_([self = shared_from_this(), error, text, hasBecomeGet, sent,
           address = std::string(address ? address : "")] {
        const std::shared_ptr<HttpRequest> request = std::exchange(self->request_, nullptr);
        // A cancelled one has heard no more of it, but the server may have got all.
        request->bytesSent_ = std::max(request->bytesSent_, int64_t(sent));
        request->finalAddress_ = address;
        request->lostBody_ = hasBecomeGet && request->method() == "POST";
        request->end(error, text);
        self->underWay_.reset();
    });
}
