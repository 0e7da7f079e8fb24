#include "platform/web/engine/CookieBridge.h"

#include <QDateTime>
#include <QNetworkCookie>
#include <QTimer>
#include <QUrl>
#include <QWebEngineCookieStore>
#include <QWebEngineProfile>
#include <algorithm>
#include <functional>
#include <map>
#include <set>

#include "platform/web/Browser.h"

namespace {

constexpr int changeTime = 100;  // milliseconds until another cookie has taken the place of one, at most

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

std::set<std::string> servers;  // the platform's

bool isOfServers(const NSHTTPCookie& cookie) {
    return std::ranges::any_of(servers, std::bind_front(isOf, cookie));
}

class Bridge {
  public:
    Bridge(QWebEngineCookieStore& browser, BrowserCookies& client, bool hasSession)
        : browser_(browser), client_(client), user_(client.user()), hasSession_(hasSession) {
        QObject::connect(&browser, &QWebEngineCookieStore::cookieAdded,
                         [this](const QNetworkCookie& added) { onAdded(fromQt(added)); });
        QObject::connect(&browser, &QWebEngineCookieStore::cookieRemoved, [this](const QNetworkCookie& gone) {
            const NSHTTPCookie cookie = fromQt(gone);
            // One that has been given again since then is on its way.
            if (has(given_, cookie) || !std::erase_if(inBrowser_, std::bind_front(isSame, cookie))) return;
            QTimer::singleShot(changeTime, &alive_, [this, cookie] { onRemoved(cookie); });
        });
        follow();
    }
    ~Bridge() { browser_.disconnect(); }

    /// Before, the pages may have had the client's there, as at any other host.
    void meetServer(const std::string& host) {
        for (const NSHTTPCookie& cookie : std::vector(inBrowser_)) {
            if (!isOf(cookie, host)) continue;
            take(cookie);
            if (hasSession_) give(cookie);
        }
    }

    void onClientsChange(bool hasEnded) {
        if (hasEnded) forget();
        follow();
    }

  private:
    bool isShared(const NSHTTPCookie& cookie) const {
        return user_ == client_.user() && (hasSession_ || !isOfServers(cookie));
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
    }
    void give(const NSHTTPCookie& cookie) {
        const auto there = std::ranges::find_if(inBrowser_, std::bind_front(isSame, cookie));
        // Many servers prolong their session with each answer.
        if (there != inBrowser_.end() && std::abs(there->expires - cookie.expires) < 1) return;
        noteInBrowser(cookie);
        given_.push_back(cookie);
        QNetworkCookie given = toQt(cookie);
        // Else a foreign site's form would take it along while it is new.
        if (isOfServers(cookie)) given.setSameSitePolicy(QNetworkCookie::SameSite::Lax);
        browser_.setCookie(given, addressOf(cookie));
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
        if (isShared(cookie)) client_.add(cookie);
    }

    /// At the platform's servers the client keeps its session.
    void onRemoved(const NSHTTPCookie& cookie) {
        const bool isReplaced = std::ranges::any_of(inBrowser_, std::bind_front(isInPlaceOf, cookie));
        if (!isReplaced && !isOfServers(cookie) && user_ == client_.user()) client_.remove(cookie);
    }

    QWebEngineCookieStore& browser_;
    BrowserCookies& client_;
    const int user_;
    const bool hasSession_;  // at the servers, too
    std::vector<NSHTTPCookie> inBrowser_;
    std::vector<NSHTTPCookie> given_;  // on their way there
    std::vector<NSHTTPCookie> known_;  // the client's, as they were last
    QObject alive_;
};

/// Of the latest profiles, by whose cookies they follow and whether they have the session.
auto& bridges = *new std::map<std::pair<BrowserCookies*, bool>, Bridge*>;

}  // namespace

void CookieBridge::connect(QWebEngineProfile& profile, BrowserCookies& client, bool hasSession) {
    Bridge*& bridge = bridges[{&client, hasSession}];
    delete bridge;  // what the pages of the user before still get is their own
    bridge = new Bridge(*profile.cookieStore(), client, hasSession);
    client.setChangeHandler([&client](bool hasEnded) {
        for (const auto& [whose, one] : bridges)
            if (whose.first == &client) one->onClientsChange(hasEnded);
    });
}

void CookieBridge::set(QWebEngineProfile& profile, const QUrl& url, const QByteArray& cookies) {
    for (const QByteArray& pair : cookies.split(';')) {
        const qsizetype equals = pair.indexOf('=');
        if (equals < 0) continue;
        QNetworkCookie cookie(pair.left(equals).trimmed(), pair.mid(equals + 1).trimmed());
        cookie.setPath("/");
        cookie.setSecure(url.scheme() == "https");
        profile.cookieStore()->setCookie(cookie, url);
    }
}

void CookieBridge::nameServer(const std::string& host) {
    if (!servers.insert(host).second) return;
    for (const auto& [whose, bridge] : bridges) bridge->meetServer(host);
}
