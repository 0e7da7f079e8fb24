#include "platform/graphics/QtGraphics.h"

#include "platform/graphics/FontFace.h"

QColor toQt(const UIColor& color) {
    return QColor::fromRgba(color.argb());
}

QBrush toQtBrush(const UIColor& color) {
    if (!color.patternImage()) return toQt(color);
    QBrush brush(toQt(*color.patternImage()));
    const CGFloat size = 1 / color.patternImage()->scale();
    brush.setTransform(QTransform::fromScale(size, size));
    return brush;
}

QFont toQt(const UIFont& font) {
    return font.face().editorFont();
}
