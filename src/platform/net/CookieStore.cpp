#include "platform/net/CookieStore.h"

#include <curl/curl.h>

#include <ctime>
#include <sstream>

#include "platform/device/NSString.h"
#include "platform/net/HttpNetwork.h"

namespace {

// libcurl keeps the cookies; an idle handle that shares them reads and changes them as lines of seven fields:
// domain, whether it holds below it, path, secure, expiry, name, value.
constexpr std::string_view httpOnlyMark = "#HttpOnly_";

// Each kind of shared data has its lock; transfers and the cookie store ask from several threads.
std::mutex shareLocks[CURL_LOCK_DATA_LAST];
void lockShare(CURL*, curl_lock_data data, curl_lock_access, void*) {
    shareLocks[data].lock();
}
void unlockShare(CURL*, curl_lock_data data, void*) {
    shareLocks[data].unlock();
}

std::shared_ptr<CURLSH> makeShare() {
    HttpNetwork::shared();  // begins to use the library
    const std::shared_ptr<CURLSH> fresh(curl_share_init(), curl_share_cleanup);
    curl_share_setopt(fresh.get(), CURLSHOPT_LOCKFUNC, lockShare);
    curl_share_setopt(fresh.get(), CURLSHOPT_UNLOCKFUNC, unlockShare);
    curl_share_setopt(fresh.get(), CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
    return fresh;
}

struct Handle {
    const std::shared_ptr<CURLSH> share;
    CURL* easy = curl_easy_init();
    explicit Handle(std::shared_ptr<CURLSH> shared) : share(std::move(shared)) {
        curl_easy_setopt(easy, CURLOPT_SHARE, share.get());
        curl_easy_setopt(easy, CURLOPT_COOKIEFILE, "");
    }
    ~Handle() { curl_easy_cleanup(easy); }
    void command(const std::string& text) { curl_easy_setopt(easy, CURLOPT_COOKIELIST, text.c_str()); }
};

NSHTTPCookie readLine(std::string line) {
    NSHTTPCookie cookie;
    if (line.starts_with(httpOnlyMark)) {
        cookie.httpOnly = true;
        line.erase(0, httpOnlyMark.size());
    }
    std::istringstream fields(line);
    std::string below, secure, expires;
    std::getline(fields, cookie.domain, '\t');
    std::getline(fields, below, '\t');
    std::getline(fields, cookie.path, '\t');
    std::getline(fields, secure, '\t');
    std::getline(fields, expires, '\t');
    std::getline(fields, cookie.name, '\t');
    std::getline(fields, cookie.value, '\t');
    cookie.secure = secure == "TRUE";
    cookie.expires = NSString::doubleValue(expires);
    return cookie;
}

std::string writeLine(const NSHTTPCookie& cookie) {
    // A tab or line break would begin another field or cookie.
    const auto plain = [](std::string text) {
        for (char& c : text)
            if (static_cast<unsigned char>(c) < 0x20) c = ' ';
        return text;
    };
    return (cookie.httpOnly ? std::string(httpOnlyMark) : "") + plain(cookie.domain) + "\t" +
           (cookie.domain.starts_with('.') ? "TRUE" : "FALSE") + "\t" + plain(cookie.path) + "\t" +
           (cookie.secure ? "TRUE" : "FALSE") + "\t" + std::to_string(int64_t(cookie.expires)) + "\t" +
           plain(cookie.name) + "\t" + plain(cookie.value);
}

bool belongsTo(const NSHTTPCookie& cookie, const NSURL& url) {
    const std::string host = NSString::lowercase(url.host());
    const std::string domain = NSString::lowercase(cookie.domain);
    const bool hostFits =
        domain.starts_with('.') ? host == domain.substr(1) || host.ends_with(domain) : host == domain;
    const std::string path = url.path().empty() ? "/" : url.path();
    const bool pathFits =
        path.starts_with(cookie.path) &&
        (cookie.path.ends_with('/') || path.size() == cookie.path.size() || path[cookie.path.size()] == '/');
    return hostFits && pathFits && (!cookie.secure || url.scheme() == "https");
}

}  // namespace

NSHTTPCookieStorage::NSHTTPCookieStorage() : share_(makeShare()) {}

NSHTTPCookieStorage& NSHTTPCookieStorage::sharedHTTPCookieStorage() {
    static NSHTTPCookieStorage storage;
    return storage;
}

NSHTTPCookieStorage& NSHTTPCookieStorage::demoStorage() {
    static NSHTTPCookieStorage storage;
    return storage;
}

std::shared_ptr<void> NSHTTPCookieStorage::share() const {
    const std::lock_guard lock(mutex_);
    return share_;
}

std::vector<NSHTTPCookie> NSHTTPCookieStorage::cookies() const {
    Handle handle(share());
    curl_slist* lines = nullptr;
    curl_easy_getinfo(handle.easy, CURLINFO_COOKIELIST, &lines);
    std::vector<NSHTTPCookie> result;
    for (const curl_slist* line = lines; line; line = line->next) result.push_back(readLine(line->data));
    curl_slist_free_all(lines);
    // One that was deleted stays in the list until another comes.
    std::erase_if(result, [now = double(time(nullptr))](const NSHTTPCookie& cookie) {
        return cookie.expires > 0 && cookie.expires < now;
    });
    return result;
}

std::vector<NSHTTPCookie> NSHTTPCookieStorage::cookiesForURL(const NSURL& url) const {
    std::vector<NSHTTPCookie> result = cookies();
    std::erase_if(result, [&](const NSHTTPCookie& cookie) { return !belongsTo(cookie, url); });
    return result;
}

void NSHTTPCookieStorage::setCookie(NSHTTPCookie cookie, const NSURL& url) {
    if (cookie.domain.empty()) cookie.domain = url.host();
    if (cookie.path.empty()) cookie.path = "/";
    Handle(share()).command(writeLine(cookie));
    reportChange();
}

void NSHTTPCookieStorage::deleteCookie(const NSHTTPCookie& cookie) {
    NSHTTPCookie expired = cookie;
    expired.expires = 1;
    Handle(share()).command(writeLine(expired));
    reportChange();
}

void NSHTTPCookieStorage::clearSession() {
    Handle(share()).command("ALL");
    if (changed_) changed_(true);
}

void NSHTTPCookieStorage::endSession() {
    Handle(share()).command("ALL");
    {
        const std::lock_guard lock(mutex_);
        share_ = makeShare();
    }
    if (changed_) changed_(true);
}

void NSHTTPCookieStorage::setChangeHandler(std::function<void(bool)> handler) {
    changed_ = std::move(handler);
}

void NSHTTPCookieStorage::reportChange() {
    if (changed_) changed_(false);
}
