// Keeps thin lines in sight in a window that is zoomed out. Only for sources inside src/platform/.
#pragma once

#include <QPainter>

/// Rectangles are filled on whole pixels, so one that is thinner than a pixel may fall between two. Such a
/// one gets the pixel that it starts in, where nothing that follows it paints; all others stay as they are.
QRectF keptInSight(const QRectF& rect, const QPainter& painter);
