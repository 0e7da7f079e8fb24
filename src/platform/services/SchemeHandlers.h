// Asks the desktop whether one of its programs opens the addresses of a scheme. Main thread.
#pragma once

#include <string>

namespace SchemeHandlers {

/// False also when the desktop gives no answer.
bool exists(const std::string& scheme);
/// Whether the last question about the scheme went unanswered, so that its "no" proves nothing.
bool isInDoubt(const std::string& scheme);

}  // namespace SchemeHandlers
