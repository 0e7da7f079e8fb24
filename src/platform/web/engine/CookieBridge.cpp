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

bool isSame(const NSHTTPCookie& one, const NSHTTPCookie& other) {
    return one.name == other.name && one.value == other.value && one.domain == other.domain &&
           one.path == other.path;
}

bool isOf(const NSHTTPCookie& cookie, const std::string& host) {
    return cookie.domain == host || (cookie.domain.starts_with('.') && ("." + host).ends_with(cookie.domain));
}

class Bridge {
  public:
    Bridge(QWebEngineCookieStore& browser, BrowserCookies& client) : browser_(browser), client_(client) {
        client.setChangeHandler([this](const NSHTTPCookie& cookie, bool removed) {
            if (removed)
                take(cookie);
            else if (isShared(cookie))
                give(cookie);
        });
        QObject::connect(&browser, &QWebEngineCookieStore::cookieAdded,
                         [this](const QNetworkCookie& added) { onAdded(fromQt(added)); });
        QObject::connect(&browser, &QWebEngineCookieStore::cookieRemoved, [this](const QNetworkCookie& gone) {
            std::erase_if(inBrowser_, std::bind_front(isSame, fromQt(gone)));
        });
        for (const NSHTTPCookie& cookie : client.all()) give(cookie);
    }
    ~Bridge() { browser_.disconnect(); }

    void share(const std::string& host, bool shared) {
        hosts_[host] = shared;
        for (const NSHTTPCookie& cookie : shared ? client_.all() : inBrowser_)
            if (isOf(cookie, host)) shared ? give(cookie) : take(cookie);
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

    bool isNamedAsShared(const std::string& host) const { return hosts_.contains(host) && hosts_.at(host); }

  private:
    bool isShared(const NSHTTPCookie& cookie) const {
        return std::ranges::none_of(
            hosts_, [&](const auto& host) { return !host.second && isOf(cookie, host.first); });
    }
    bool isInBrowser(const NSHTTPCookie& cookie) const {
        return std::ranges::any_of(inBrowser_, std::bind_front(isSame, cookie));
    }
    void give(const NSHTTPCookie& cookie) {
        if (isInBrowser(cookie)) return;
        inBrowser_.push_back(cookie);
        browser_.setCookie(toQt(cookie), addressOf(cookie));
    }
    void take(const NSHTTPCookie& cookie) {
        browser_.deleteCookie(toQt(cookie), addressOf(cookie));
        std::erase_if(inBrowser_, std::bind_front(isSame, cookie));
    }
    void onAdded(const NSHTTPCookie& cookie) {
        if (isInBrowser(cookie)) return;
        inBrowser_.push_back(cookie);
        if (isShared(cookie)) client_.add(cookie);
    }

    QWebEngineCookieStore& browser_;
    BrowserCookies& client_;
    std::vector<NSHTTPCookie> inBrowser_;
    std::map<std::string, bool> hosts_;  // false: the browser has a session of its own there
};

Bridge* bridge = nullptr;  // of the latest profile

}  // namespace

void CookieBridge::connect(QWebEngineProfile& profile, BrowserCookies& client) {
    delete bridge;  // what the pages of the user before still get is their own
    bridge = new Bridge(*profile.cookieStore(), client);
}

bool CookieBridge::hasSessionAt(const QUrl& url) {
    return url.scheme().startsWith("http") && bridge->isNamedAsShared(url.host().toStdString());
}

void CookieBridge::set(const QUrl& url, const QByteArray& cookies) {
    bridge->set(url, cookies);
}

void CookieBridge::share(const std::string& host, bool shared) {
    bridge->share(host, shared);
}
