// Which texts the screen shows and where, for the driver and for tests. The record follows the pixels: a text
// leaves it when its place is painted again or covered, so one that should have gone but didn't is still
// there. Nothing is recorded until somebody asks for it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/CGGeometry.h"

class QPainter;
class QPoint;
class QRect;
class QRectF;

struct PaintedText {
    std::string text;  // one line, or one run of it
    CGRect frame;      // in points of the screen
};

namespace PaintedTexts {

/// Holds for all that is painted from now on.
void startRecording();
/// From top to bottom, and from left to right.
std::vector<PaintedText> onScreen();

// ---- For those who paint, inside src/platform/.

bool isRecording();

/// While it lives, what the painter paints is on the screen. Other painters make pictures and don't count.
class Surface {
  public:
    /// The screen itself, of which these pixels are painted anew.
    Surface(const QPainter& painter, const QRect& pixels, double pixelScale);
    /// A picture that another painter will put at that pixel.
    Surface(const QPainter& painter, const QPainter& into, const QPoint& at);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

  private:
    bool counts_ = false;
};

/// What is painted while it lives is not the client's.
struct Pause {
    Pause();
    ~Pause();
};

/// Rectangles are in the painter's coordinates. The text is seen as long as a part of its ink is.
void add(const QPainter& painter, std::string text, const QRectF& frame, const QRectF& ink);
/// The rectangle was filled with something that nothing shines through.
void cover(const QPainter& painter, const QRectF& rect);

}  // namespace PaintedTexts
