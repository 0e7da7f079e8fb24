#include "html/view/pens/penSizeView.h"

#include "os/utils/Sizes.h"
#include "platform/controls/UISlider.h"
#include "platform/graphics/CGContext.h"

namespace {

constexpr int DotDp = 22;
constexpr CGFloat SliderHeight = 44;  // for a fingertip; its track is thin

class circleView : public UIView {
  public:
    circleView(const CGRect& frame, int radius) : UIView(frame), radius_(radius) {}
    void setRadius(int radius) {
        radius_ = radius;
        setNeedsDisplay();
    }
    void drawRect(const CGRect&, CGContext& context) override {
        context.setFillColor(UIColor::whiteColor());
        context.fillPath(CGPath::withEllipse(CGRect(bounds().center(), {}).inset(-radius_, -radius_)));
    }

  private:
    int radius_;
};

}  // namespace

penSizeView::penSizeView(const CGRect& frame, CGFloat pointerX, int penSize, bool isTuYa,
                         std::function<void(int)> chosen)
    : PenPopup(frame, pointerX) {
    const CGFloat margin = Utils::getPixelByDp(MarginDp), side = Utils::getPixelByDp(DotDp);
    const CGFloat length = frame.size.width - 3 * margin - side;
    const int unshown = isTuYa ? 0 : 6;  // of a width, in the dot
    const auto dot =
        std::make_shared<circleView>(CGRect(length + 2 * margin, margin, side, side), penSize - unshown);
    const auto slider =
        std::make_shared<UISlider>(CGRect(margin, dot->center().y - SliderHeight / 2, length, SliderHeight));
    slider->setMaximumValue(isTuYa ? 8 : 16);
    slider->setMinimumValue(isTuYa ? 1 : 7);
    slider->setValue(penSize);
    const auto moved = [dot, unshown, chosen](UIControl& sender) {
        const int width = int(static_cast<UISlider&>(sender).value());
        dot->setRadius(width - unshown);
        chosen(width);
    };
    slider->addTarget(this, moved, UIControlEventValueChanged);
    addSubview(slider);
    addSubview(dot);
}
