// Keeps thin lines in sight, and all equally thick, in a window that is zoomed. Only for sources inside
// src/platform/.
#pragma once

#include <QPainter>
#include <array>

/// Rectangles are filled on whole pixels, so a thin one would take one pixel or two, or none, as its place
/// happens to be. Such a one gets the same number everywhere, where nothing that follows it paints; all
/// others stay as they are.
QRectF thinLine(const QRectF& rect, const QPainter& painter);

/// In points, for a frame's lines, which have to meet at its corners: so wide that each takes whole pixels.
double thinWidth(double width, const QPainter& painter);

/// The lines along the edges of a rectangle, from the pixels on where its fill ends: inside it, or around it
/// when the widths are negative. They meet at the corners, and lie over each other nowhere.
std::array<QRectF, 4> edgeLines(const QRectF& rect, const QMarginsF& widths, const QPainter& painter);
