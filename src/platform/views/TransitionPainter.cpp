#include "platform/views/TransitionPainter.h"

#include <QImage>
#include <QPainter>
#include <algorithm>

namespace {

enum Kind { FlipLeft = 1, FlipRight = 2, CurlUp = 3, CurlDown = 4, Fade = 5, FlipTop = 6, FlipBottom = 7 };

/// Half a turn: the old picture until it stands on its edge, then the new one from there.
void drawFlip(QPainter& painter, const QRectF& rect, const QImage& from, const QImage& to, int kind,
              double t) {
    const bool upright = kind == FlipLeft || kind == FlipRight;
    const double sign = kind == FlipLeft || kind == FlipBottom ? 1 : -1;
    const bool first = t < 0.5;
    painter.fillRect(rect, Qt::black);
    QTransform turn;
    turn.translate(rect.center().x(), rect.center().y());
    turn.rotate(sign * (first ? t * 180 : (t - 1) * 180), upright ? Qt::YAxis : Qt::XAxis);
    turn.translate(-rect.center().x(), -rect.center().y());
    painter.setWorldTransform(turn, true);
    painter.drawImage(rect, first ? from : to);
}

/// The sheet rolls up from its lower edge and uncovers what lies below it. lifted: 0 flat, 1 gone.
void drawCurl(QPainter& painter, const QRectF& rect, const QImage& sheet, const QImage& below,
              double lifted) {
    painter.drawImage(rect, below);
    const double roll = rect.height() * 0.12;
    const double edge = rect.bottom() - lifted * (rect.height() + roll);
    const double pixels = sheet.height() / rect.height();
    if (edge > rect.top()) {
        const QRectF flat(rect.x(), rect.y(), rect.width(), edge - rect.y());
        painter.drawImage(flat, sheet, QRectF(0, 0, sheet.width(), flat.height() * pixels));
    }
    if (lifted <= 0) return;
    const double height = std::min(roll, rect.bottom() - edge);
    QLinearGradient back(0, edge, 0, edge + height);  // light falls on the roll's upper side
    back.setColorAt(0, QColor(200, 200, 200));
    back.setColorAt(0.4, QColor(250, 250, 250));
    back.setColorAt(1, QColor(170, 170, 170));
    painter.fillRect(QRectF(rect.x(), edge, rect.width(), height), back);
    QLinearGradient shadow(0, edge + height, 0, edge + height * 1.8);
    shadow.setColorAt(0, QColor(0, 0, 0, 90));
    shadow.setColorAt(1, QColor(0, 0, 0, 0));
    painter.fillRect(QRectF(rect.x(), edge + height, rect.width(), height * 0.8), shadow);
}

}  // namespace

int TransitionPainter::kindOf(unsigned option) {
    const unsigned number = option >> 20;
    return number >= FlipLeft && number <= FlipBottom ? static_cast<int>(number) : Fade;
}

bool TransitionPainter::needsNewPicture(unsigned option) {
    return kindOf(option) != Fade;
}

void TransitionPainter::draw(QPainter& painter, const QRectF& rect, const QImage& oldPicture,
                             const QImage& newPicture, unsigned option, double progress) {
    painter.save();
    painter.setClipRect(rect, Qt::IntersectClip);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    switch (const int kind = kindOf(option)) {
        case CurlUp:
            drawCurl(painter, rect, oldPicture, newPicture, progress);
            break;
        case CurlDown:
            drawCurl(painter, rect, newPicture, oldPicture, 1 - progress);
            break;
        case Fade:
            painter.setOpacity(painter.opacity() * (1 - progress));
            painter.drawImage(rect, oldPicture);
            break;
        default:
            drawFlip(painter, rect, oldPicture, newPicture, kind, progress);
    }
    painter.restore();
}
