// Addresses of our own for web views: markup without an address gets one, so that its relative links arrive
// and its pictures from local files load.
#pragma once

#include <string>

class QWebEngineProfile;

namespace WebSchemes {
/// Must be called before anything else of the browser's.
void registerSchemes();
void serve(QWebEngineProfile& profile);
/// Keeps the markup for as long as the view is there and answers its address.
std::string keepMarkup(const std::string& html);
void dropMarkup(const std::string& address);
}  // namespace WebSchemes
