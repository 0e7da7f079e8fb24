// Whose is what a server has said? A document, a picture or a message belongs to that server and to the user
// who was registered there. Who keeps one keeps this mark with it; under another mark it is asked for anew.
#pragma once

#include <string>

#include "os/base/String.h"

namespace Origin {

/// Of the server and the user in force. Fit for the name of a file.
std::string inForce();
/// Of the server that an app belongs to, and its user.
std::string ofApp(const JRef<String*>& appId);
/// Whether it is that of the server in force while nobody is registered, with or without the enterprise code.
bool isNobody(const std::string& origin);

}  // namespace Origin
