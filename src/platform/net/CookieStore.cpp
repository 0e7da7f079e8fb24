#include "platform/net/CookieStore.h"

#include <curl/curl.h>

#include <sstream>

#include "platform/device/NSString.h"
#include "platform/net/HttpNetwork.h"

namespace {

// libcurl keeps the cookies; an idle handle that shares them reads and changes them as lines of seven fields:
// domain, whether it holds below it, path, secure, expiry, name, value.
constexpr std::string_view httpOnlyMark = "#HttpOnly_";

struct Handle {
    const std::shared_ptr<CURLSH> share = HttpNetwork::shared().share();
    CURL* easy = curl_easy_init();
    Handle() {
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
    const std::string path = url.path().empty() ? "/" : url.path();
    const bool pathFits =
        path.starts_with(cookie.path) &&
        (cookie.path.ends_with('/') || path.size() == cookie.path.size() || path[cookie.path.size()] == '/');
    return cookie.isOf(url.host()) && pathFits && (!cookie.secure || url.scheme() == "https");
}

}  // namespace

bool NSHTTPCookie::isOf(const std::string& name) const {
    const std::string host = NSString::lowercase(name), wanted = NSString::lowercase(domain);
    return wanted.starts_with('.') ? ("." + host).ends_with(wanted) : host == wanted;
}

NSHTTPCookieStorage& NSHTTPCookieStorage::sharedHTTPCookieStorage() {
    static NSHTTPCookieStorage storage;
    return storage;
}

std::vector<NSHTTPCookie> NSHTTPCookieStorage::cookies() const {
    Handle handle;
    curl_slist* lines = nullptr;
    curl_easy_getinfo(handle.easy, CURLINFO_COOKIELIST, &lines);
    std::vector<NSHTTPCookie> result;
    for (const curl_slist* line = lines; line; line = line->next) result.push_back(readLine(line->data));
    curl_slist_free_all(lines);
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
    Handle().command(writeLine(cookie));
    reportChange();
}

void NSHTTPCookieStorage::deleteCookie(const NSHTTPCookie& cookie) {
    NSHTTPCookie expired = cookie;
    expired.expires = 1;
    Handle().command(writeLine(expired));
    reportChange();
}

void NSHTTPCookieStorage::deleteCookiesForURL(const NSURL& url) {
    for (const NSHTTPCookie& cookie : cookiesForURL(url)) deleteCookie(cookie);
}

void NSHTTPCookieStorage::clearSession(const std::vector<NSHTTPCookie>& kept) {
    Handle handle;
    handle.command("ALL");
    for (const NSHTTPCookie& cookie : kept) handle.command(writeLine(cookie));
    if (changed_) changed_(true);
}

void NSHTTPCookieStorage::endSession(const std::vector<NSHTTPCookie>& kept) {
    Handle().command("ALL");
    HttpNetwork::shared().shareAnew();
    clearSession(kept);
}

void NSHTTPCookieStorage::setChangeHandler(std::function<void(bool)> handler) {
    changed_ = std::move(handler);
}

void NSHTTPCookieStorage::reportChange() {
    if (changed_) changed_(false);
}
