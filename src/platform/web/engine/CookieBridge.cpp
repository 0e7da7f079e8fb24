#include "platform/web/engine/CookieBridge.h"

#include <QDateTime>
#include <QNetworkCookie>
#include <QUrl>
#include <QWebEngineCookieStore>
#include <QWebEngineProfile>
#include <algorithm>
#include <functional>
#include <map>

#include "platform/web/Browser.h"

namespace {

QNetworkCookie toQt(const NSHTTPCookie& cookie) {
    QNetworkCookie result(QByteArray::fromStdString(cookie.name), QByteArray::fromStdString(cookie.value));
    // Naming the domain would make it count for the hosts below too.
    if (cookie.domain.starts_with('.')) result.setDomain(QString::fromStdString(cookie.domain));
    result.setPath(QString::fromStdString(cookie.path));
    result.setSecure(cookie.secure);
    result.setHttpOnly(cookie.httpOnly);
    if (cookie.expires > 0)
        result.setExpirationDate(QDateTime::fromMSecsSinceEpoch(static_cast<qint64>(cookie.expires * 1000)));
    return result;
}

NSHTTPCookie fromQt(const QNetworkCookie& cookie) {
    NSHTTPCookie result;
    result.name = cookie.name().toStdString();
    result.value = cookie.value().toStdString();
    result.domain = cookie.domain().toStdString();
    result.path = cookie.path().isEmpty() ? "/" : cookie.path().toStdString();
    if (!cookie.isSessionCookie())
        result.expires = static_cast<double>(cookie.expirationDate().toMSecsSinceEpoch()) / 1000;
    result.secure = cookie.isSecure();
    result.httpOnly = cookie.isHttpOnly();
    return result;
}

/// The address that a cookie counts for.
QUrl addressOf(const NSHTTPCookie& cookie) {
    const std::string host = cookie.domain.substr(cookie.domain.find_first_not_of('.') == 0 ? 0 : 1);
    return QUrl(QString::fromStdString((cookie.secure ? "https://" : "http://") + host + cookie.path));
}

/// So that one takes the other's place.
bool isInPlaceOf(const NSHTTPCookie& one, const NSHTTPCookie& other) {
    return one.name == other.name && one.domain == other.domain && one.path == other.path;
}

bool isSame(const NSHTTPCookie& one, const NSHTTPCookie& other) {
    return isInPlaceOf(one, other) && one.value == other.value;
}

bool isOf(const NSHTTPCookie& cookie, const std::string& host) {
    return cookie.domain == host || (cookie.domain.starts_with('.') && ("." + host).ends_with(cookie.domain));
}

bool has(const std::vector<NSHTTPCookie>& cookies, const NSHTTPCookie& one) {
    return std::ranges::any_of(cookies, std::bind_front(isSame, one));
}

class Bridge {
  public:
    Bridge(QWebEngineCookieStore& browser, BrowserCookies& client)
        : browser_(browser), client_(client), user_(client.user()) {
        client.setChangeHandler([this](bool hasEnded) {
            if (hasEnded) forget();
            follow();
        });
        QObject::connect(&browser, &QWebEngineCookieStore::cookieAdded,
                         [this](const QNetworkCookie& added) { onAdded(fromQt(added)); });
        QObject::connect(&browser, &QWebEngineCookieStore::cookieRemoved, [this](const QNetworkCookie& gone) {
            const NSHTTPCookie cookie = fromQt(gone);
            // One that has been given again since then is on its way.
            if (has(given_, cookie)) return;
            std::erase_if(inBrowser_, std::bind_front(isSame, cookie));
            if (!isShared(cookie)) std::erase_if(own_, std::bind_front(isSame, cookie));
        });
        follow();
    }
    ~Bridge() { browser_.disconnect(); }

    bool isFor(QWebEngineProfile& profile) const { return profile.cookieStore() == &browser_; }

    void share(const std::string& host, bool shared) {
        const bool wasShared = std::exchange(hosts_.try_emplace(host, true).first->second, shared);
        if (!wasShared && !shared) return;
        if (wasShared != shared)
            for (const NSHTTPCookie& cookie : std::vector(inBrowser_))
                if (isOf(cookie, host) && has(own_, cookie) == shared) take(cookie);
        // A half-filled form of the page before may still need what that one has got.
        for (const NSHTTPCookie& cookie : shared ? client_.all() : own_)
            if (isOf(cookie, host)) give(cookie);
    }

    void set(const QUrl& url, const QByteArray& cookies) {
        for (const QByteArray& pair : cookies.split(';')) {
            const qsizetype equals = pair.indexOf('=');
            if (equals < 0) continue;
            QNetworkCookie cookie(pair.left(equals).trimmed(), pair.mid(equals + 1).trimmed());
            cookie.setPath("/");
            cookie.setSecure(url.scheme() == "https");
            browser_.setCookie(cookie, url);
        }
    }

  private:
    bool isShared(const NSHTTPCookie& cookie) const {
        return user_ == client_.user() && std::ranges::none_of(hosts_, [&](const auto& host) {
                   return !host.second && isOf(cookie, host.first);
               });
    }
    /// Only what has changed: a page may have ended a session that the client still has.
    void follow() {
        const std::vector<NSHTTPCookie> before = std::exchange(known_, client_.all());
        for (const NSHTTPCookie& cookie : before)
            if (isShared(cookie) && std::ranges::none_of(known_, std::bind_front(isInPlaceOf, cookie)))
                take(cookie);
        for (const NSHTTPCookie& cookie : known_)
            if (isShared(cookie) && (!has(before, cookie) || has(inBrowser_, cookie))) give(cookie);
    }
    void forget() {
        browser_.deleteAllCookies();
        inBrowser_.clear();
        known_.clear();
        own_.clear();
    }
    void give(const NSHTTPCookie& cookie) {
        const auto there = std::ranges::find_if(inBrowser_, std::bind_front(isSame, cookie));
        // Many servers prolong their session with each answer.
        if (there != inBrowser_.end() && std::abs(there->expires - cookie.expires) < 1) return;
        noteInBrowser(cookie);
        given_.push_back(cookie);
        browser_.setCookie(toQt(cookie), addressOf(cookie));
    }
    void noteInBrowser(const NSHTTPCookie& cookie) {
        std::erase_if(inBrowser_, std::bind_front(isSame, cookie));
        inBrowser_.push_back(cookie);
    }
    void take(const NSHTTPCookie& cookie) {
        browser_.deleteCookie(toQt(cookie), addressOf(cookie));
        std::erase_if(inBrowser_, std::bind_front(isSame, cookie));
    }
    void onAdded(const NSHTTPCookie& cookie) {
        // The client may have lost its own meanwhile, and mustn't get it back.
        const auto own = std::ranges::find_if(given_, std::bind_front(isSame, cookie));
        if (own != given_.end()) return void(given_.erase(own));
        noteInBrowser(cookie);
        isShared(cookie) ? client_.add(cookie) : own_.push_back(cookie);
    }

    QWebEngineCookieStore& browser_;
    BrowserCookies& client_;
    const int user_;
    std::vector<NSHTTPCookie> inBrowser_;
    std::vector<NSHTTPCookie> given_;    // on their way there
    std::vector<NSHTTPCookie> known_;    // the client's, as they were last
    std::map<std::string, bool> hosts_;  // false: the browser has a session of its own there
    std::vector<NSHTTPCookie> own_;      // of those sessions, also while the browser has the client's there
};

/// Of the latest profiles, by whose cookies they follow.
auto& bridges = *new std::map<BrowserCookies*, Bridge*>;

/// None for a profile of the user before.
Bridge* bridgeOf(QWebEngineProfile& profile) {
    for (const auto& [client, bridge] : bridges)
        if (bridge->isFor(profile)) return bridge;
    return nullptr;
}

}  // namespace

void CookieBridge::connect(QWebEngineProfile& profile, BrowserCookies& client) {
    Bridge*& bridge = bridges[&client];
    delete bridge;  // what the pages of the user before still get is their own
    bridge = new Bridge(*profile.cookieStore(), client);
}

void CookieBridge::set(QWebEngineProfile& profile, const QUrl& url, const QByteArray& cookies) {
    if (Bridge* const bridge = bridgeOf(profile)) bridge->set(url, cookies);
}

void CookieBridge::share(QWebEngineProfile& profile, const std::string& host, bool shared) {
    if (Bridge* const bridge = bridgeOf(profile)) bridge->share(host, shared);
}
