// Whether one of the desktop's programs opens the addresses of a scheme. Read from the desktop's own files:
// its tool for the question is a shell script that may keep the window waiting for seconds.
#pragma once

#include <string>

namespace SchemeHandlers {

bool exists(const std::string& scheme);
/// The desktop names no program at all, as when the client runs outside a session: a "no" proves nothing
/// then.
bool isInDoubt();

}  // namespace SchemeHandlers
