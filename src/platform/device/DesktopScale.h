// How many pixels the desktop gives a point, and how large its screen is. Both change while the client runs:
// for larger text, or with the screen that a notebook is docked to.
#pragma once

#include <functional>

void followDesktopScale(const std::function<void()>& changed);
