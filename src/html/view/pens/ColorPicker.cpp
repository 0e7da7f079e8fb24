#include "html/view/pens/ColorPicker.h"

#include <cmath>

#include "platform/graphics/CGContext.h"

namespace {
constexpr unsigned Stops[] = {0x000000, 0xFF0000, 0xFF00FF, 0x0000FF, 0x00FFFF, 0x00FF00, 0xFFFF00, 0xFFFFFF};
constexpr int Bands = std::size(Stops) - 1;
}  // namespace

ColorPicker::ColorPicker(const CGRect& frame) : UIControl(frame) {
    setBackgroundColor(UIColor::whiteColor());
    box_->setBackgroundColor(UIColor::redColor());
    box_->setUserInteractionEnabled(false);
    addSubview(box_);
}

UIColor ColorPicker::colorAt(CGFloat y) const {
    const CGFloat place = std::clamp(y / std::max(1.0, bounds().size.height), 0.0, 1.0) * Bands;
    const int band = std::min(int(place), Bands - 1);
    const auto channel = [&](int shift) {
        return std::lerp(CGFloat(Stops[band] >> shift & 255), CGFloat(Stops[band + 1] >> shift & 255),
                         place - band) /
               256;
    };
    return {channel(16), channel(8), channel(0)};
}

void ColorPicker::drawRect(const CGRect&, CGContext& context) {
    for (CGFloat y = 0; y < bounds().size.height; ++y) {
        context.setFillColor(colorAt(y));
        context.fillRect({0, y, bounds().size.width, 1});
    }
}

void ColorPicker::pick(const UITouch& touch) {
    if (!superview()) return;
    box_->setBackgroundColor(colorAt(touch.locationInView(this).y));
    if (changed_) changed_(box_->backgroundColor());
}

void ColorPicker::touchesBegan(const UITouchSet& touches, UIEvent&) {
    if (!bounds().contains(touches.front()->locationInView(this))) return removeFromSuperview();
    pick(*touches.front());
}

void ColorPicker::touchesEnded(const UITouchSet& touches, UIEvent&) {
    pick(*touches.front());
    removeFromSuperview();
}
