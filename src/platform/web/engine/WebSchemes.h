// Addresses of our own for web views. Markup without an address gets one, so that its relative links arrive
// and its local files load. Others only carry a message from the page to the web view's delegate.
#pragma once

#include <QUrl>
#include <functional>
#include <string>

class BrowserCookies;
class QWebEngineProfile;

namespace WebSchemes {
/// Must be called before anything else of the browser's.
void registerSchemes();
void serve(QWebEngineProfile& profile, BrowserCookies& client);
/// Keeps the markup until it is dropped and answers its address.
QUrl keepMarkup(std::function<std::string()> html);
void dropMarkup(const QUrl& address);
/// Stands for whatever markup the client shows.
QUrl markupOrigin();
bool isMarkup(const QUrl& url);
/// The markup itself, or an address relative to it.
bool liesInMarkup(const QUrl& url);
/// Where markup gets what the client fetches for it from a web address.
QUrl throughClient(const QUrl& url, const QUrl& markup);
/// The web address that such a one stands for; else empty.
QUrl wantedOfClient(const QUrl& url);
/// Where the markup finds a local file as its own.
QUrl ofMarkup(const QUrl& file, const QUrl& markup);
/// The local file that an address names, as a file address or as a whole path within markup; else empty.
QString fileOf(const QUrl& url);
/// A navigation there never arrives, and leaves the page as it is.
bool isMessage(const QUrl& url);
}  // namespace WebSchemes
