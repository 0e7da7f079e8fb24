// Whose is what a server has said? A document, a picture or a message belongs to that server and to the user
// who was registered there. Who keeps one keeps this mark with it; under another mark it is asked for anew.
#pragma once

#include <string>

#include "os/base/String.h"

namespace Origin {

/// Before the settings change: that server keeps its mark also with another port for HTTPS. Counts once for
/// each host and plain port.
void know(const std::string& host, const std::string& port, const std::string& httpsPort);

/// Of the server and the user in force. Fit for the name of a file.
std::string inForce();
/// Of the server that an app belongs to, and its user; for what is cached. Who keeps an answer takes the mark
/// when he asks: by the time that it comes the user may be another one.
std::string ofApp(const JRef<String*>& appId);
/// The caches have been emptied, perhaps for the next user. Apps get other marks, so that nobody finds there
/// what is still under way for the last one.
void renewCaches();
/// Whether it is that of the server in force while nobody is registered, with or without the enterprise code,
/// or with first details that the server hasn't accepted yet: who corrects them is no other user.
bool isNobody(const std::string& origin);
/// Whether who is in force goes on with what was marked under that enterprise code: nobody's, or his own.
bool isContinued(const std::string& origin, const std::string& code);
/// Notes for it whether the server has accepted the details in force: false as somebody's first ones are
/// sent.
void setAccepted(bool isAccepted);

}  // namespace Origin
