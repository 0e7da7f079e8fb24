// A message in a box of the desktop, for what must be said before the client has a window of its own. Who has
// started it by its icon sees nothing else.
#pragma once

#include <string>

/// Returns when the user has closed it, or at once where there is no screen.
void showDesktopMessage(const std::string& title, const std::string& text);
