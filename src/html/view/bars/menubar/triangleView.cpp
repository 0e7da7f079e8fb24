#include "html/view/bars/menubar/triangleView.h"

#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

triangleView::triangleView(const CGRect& frame) : UIView(frame) {
    setUserInteractionEnabled(false);
}

void triangleView::isTrangleUp(bool isFlatSideUp) {
    isUpTrangle_ = isFlatSideUp;
    setNeedsDisplay();
}

void triangleView::setTransColor(unsigned color) {
    color_ = color;
    setNeedsDisplay();
}

void triangleView::setAlpahValue(CGFloat opacity) {
    opacity_ = opacity;
    setNeedsDisplay();
}

void triangleView::drawRect(const CGRect&, CGContext& context) {
    if (color_ == 0) return;
    const RectExt area(bounds());
    const int base = Utils::getPixelByDp(8), height = Utils::getPixelByDp(5);
    const int left = (area.width - base) / 2;
    const int flatY = isUpTrangle_ ? 0 : height;
    Graphics graphics(&context, area.width, area.height);
    graphics.drawTriangle(color_, {left, flatY}, {left + base, flatY}, {left + base / 2, height - flatY},
                          true, color_, opacity_);
}
