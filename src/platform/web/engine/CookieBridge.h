// Who has which cookies, the client's own requests or the browser's pages:
// - Both have the same ones. What either gets from a server the other has at once. The demo centre
//   and its apps have a profile and cookies of their own.
// - At a host that is named as not shared, pages have a session of their own, and the client keeps its.
// - All end with the client's session. The next user has another browser, and the old one is cut off.
#pragma once

#include <string>

class BrowserCookies;
class QByteArray;
class QUrl;
class QWebEngineProfile;

namespace CookieBridge {
/// Once for a profile.
void connect(QWebEngineProfile& profile, BrowserCookies& client);
/// See UIWebView::shareCookies.
void share(QWebEngineProfile& profile, const std::string& host, bool shared);
/// See Browser::setCookies.
void set(QWebEngineProfile& profile, const QUrl& url, const QByteArray& cookies);
}  // namespace CookieBridge
