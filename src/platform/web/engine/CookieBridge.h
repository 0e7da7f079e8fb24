// Who has which cookies, the client's own requests or the browser's pages:
// - Both have the same ones. What either gets from a server the other has at once. The demo centre and its
// apps
//   have others than the company's.
// - At the platform's servers only the pages of one profile have the client's. Those of the other have a
//   session of their own there, and the client keeps its.
// - All end with the client's session. The next user has another browser, and the old one is cut off.
#pragma once

#include <string>

class BrowserCookies;
class QByteArray;
class QUrl;
class QWebEngineProfile;

namespace CookieBridge {
/// Once for a profile.
void connect(QWebEngineProfile& profile, BrowserCookies& client, bool hasSession);
/// One of the platform's.
void nameServer(const std::string& host);
/// See Browser::setCookies.
void set(QWebEngineProfile& profile, const QUrl& url, const QByteArray& cookies);
}  // namespace CookieBridge
