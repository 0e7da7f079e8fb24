#include "Classes/voice/RotatingRingView.h"

#include <numbers>

#include "Classes/common/Look.h"
#include "platform/animation/CAAnimation.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/CGPath.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat DiscSize = 132;
constexpr CGFloat RingWidth = 4;
constexpr double RotationDuration = 8;
constexpr double FullTurn = 2 * std::numbers::pi;

class Ring : public UIView {
  public:
    void drawRect(const CGRect&, CGContext& context) override {
        const CGFloat middle = RotatingRingView::Size / 2;
        context.setStrokeColor(Look::color(Palette::Accent));
        context.setLineWidth(RingWidth);
        for (int third = 0; third < 3; ++third) {
            CGPath arc;
            arc.addArc({middle, middle}, middle - RingWidth, third * FullTurn / 3,
                       (third + 0.7) * FullTurn / 3, false);
            context.strokePath(arc);
        }
    }
};

}  // namespace

RotatingRingView::RotatingRingView()
    : UIView({0, 0, Size, Size}),
      ring_(std::make_shared<Ring>()),
      microphone_(std::make_shared<IconView>(Icon::Microphone, UIColor(), DiscSize)) {
    ring_->setFrame(bounds());
    microphone_->setFrame({(Size - DiscSize) / 2, (Size - DiscSize) / 2, DiscSize, DiscSize});
    addSubview(ring_);
    addSubview(microphone_);
    setIsPlay(false);
}

void RotatingRingView::setIsPlay(bool turns) {
    microphone_->setColor(Look::color(turns ? Palette::OnAccent : Palette::Accent));
    microphone_->setTile(Look::color(turns ? Palette::Accent : Palette::AccentTint), DiscSize / 2);
    ring_->setHidden(!turns);
    ring_->layer()->removeAllAnimations();
    if (!turns) return;
    const auto rotation = std::make_shared<CABasicAnimation>("transform.rotation", 0.0, FullTurn);
    rotation->setDuration(RotationDuration);
    rotation->setRepeatCount(1e9);
    ring_->layer()->addAnimation(rotation, "rotation");
}
