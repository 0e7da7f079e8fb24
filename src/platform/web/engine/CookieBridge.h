// Who has which cookies, the client's own requests or the browser's pages:
// - Both have the same ones. What either gets from a server the other has at once.
// - At the platform's servers only the pages of one profile have the client's, and not where a foreign site
//   leads to. Those of the other have a session of their own there, and the client keeps its.
// - All end with the client's session. The next user has another browser, and the old one is cut off.
#pragma once

#include <string>

class BrowserCookies;
class BrowserPage;
class QByteArray;
class QUrl;
class QWebEngineProfile;

namespace CookieBridge {
/// Once for a profile.
void connect(QWebEngineProfile& profile, BrowserCookies& client, bool hasSession);
/// One of the platform's.
void nameServer(const std::string& host);
/// The page that is on its way from there has no cookies at a server, and sets none, until it has come and is
/// let go.
void holdBack(const BrowserPage& page, const QUrl& url);
void letGo(const BrowserPage& page, const QUrl& url);
/// See Browser::setCookies.
void set(QWebEngineProfile& profile, const QUrl& url, const QByteArray& cookies);
}  // namespace CookieBridge
