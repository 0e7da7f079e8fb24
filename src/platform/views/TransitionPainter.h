// Draws the moment of a transition between two pictures of a view.
#pragma once

class QImage;
class QPainter;
class QRectF;

namespace TransitionPainter {
/// The option's number (1, 2, 6, 7 flips from left, right, top, bottom; 3, 4 curl up, down; else a fade).
int kindOf(unsigned option);
/// The old picture fades over what is painted already: only flips and curls need a picture of the new
/// content.
bool needsNewPicture(unsigned option);
/// From 0, all old, to 1, all new.
void draw(QPainter& painter, const QRectF& rect, const QImage& oldPicture, const QImage& newPicture,
          unsigned option, double progress);
}  // namespace TransitionPainter
