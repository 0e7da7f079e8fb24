// Keeps the cookies of the browser and those of the client's own requests the same.
#pragma once

class BrowserCookies;
class QWebEngineProfile;

namespace CookieBridge {
/// Once for a profile.
void connect(QWebEngineProfile& profile, BrowserCookies& client);
}  // namespace CookieBridge
