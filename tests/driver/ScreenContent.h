// What the user sees at this moment. Only what has asked for it is painted again, so stale parts show as they
// would in the window.
#pragma once

#include <string>
#include <vector>

#include "platform/graphics/PaintedTexts.h"

/// The contents of fields included, the status bar not. A text that is wrapped comes line by line.
std::vector<PaintedText> screenTexts();
/// The same in one text, from top to bottom: "Title | Name | OK".
std::string paintedTexts();
/// "#RRGGBB" at a point of the screen; empty outside it.
std::string screenColor(CGPoint point);
