// The strip at the top of the screen that belongs to the system: carrier and time.
#pragma once

#include "platform/base/CGGeometry.h"

class QPainter;

namespace StatusBar {
/// Nothing while the application hides it.
void draw(QPainter& painter, CGFloat width, const CGRect& area);
}  // namespace StatusBar
