#include "platform/web/engine/CookieBridge.h"

#include <QDateTime>
#include <QNetworkCookie>
#include <QUrl>
#include <QWebEngineCookieStore>
#include <QWebEngineProfile>
#include <algorithm>

#include "platform/web/Browser.h"

namespace {

QNetworkCookie toQt(const NSHTTPCookie& cookie) {
    QNetworkCookie result(QByteArray::fromStdString(cookie.name), QByteArray::fromStdString(cookie.value));
    result.setDomain(QString::fromStdString(cookie.domain));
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

bool isKnown(const NSHTTPCookie& cookie, BrowserCookies& client) {
    const auto known = client.all();
    return std::any_of(known.begin(), known.end(), [&](const NSHTTPCookie& other) {
        return other.name == cookie.name && other.value == cookie.value && other.domain == cookie.domain &&
               other.path == cookie.path;
    });
}

}  // namespace

void CookieBridge::connect(QWebEngineProfile& profile, BrowserCookies& client) {
    QWebEngineCookieStore* const browser = profile.cookieStore();
    for (const NSHTTPCookie& cookie : client.all()) browser->setCookie(toQt(cookie), addressOf(cookie));
    client.setChangeHandler([browser](const NSHTTPCookie& cookie, bool removed) {
        if (removed)
            browser->deleteCookie(toQt(cookie), addressOf(cookie));
        else
            browser->setCookie(toQt(cookie), addressOf(cookie));
    });
    QObject::connect(browser, &QWebEngineCookieStore::cookieAdded, [&client](const QNetworkCookie& added) {
        const NSHTTPCookie cookie = fromQt(added);
        if (!isKnown(cookie, client)) client.add(cookie);
    });
}
