// Keeps the cookies of the browser and those of the client's own requests the same.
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
void share(const std::string& host, bool shared);
/// See Browser::setCookies.
void set(const QUrl& url, const QByteArray& cookies);
/// Whether the address is one of a host that was named as shared.
bool hasSessionAt(const QUrl& url);
}  // namespace CookieBridge
