#include "html/view/containers/ContentSwitch.h"

#include <optional>

#include "platform/animation/CAAnimation.h"
#include "platform/views/CALayer.h"
#include "platform/views/UIView.h"

namespace {
constexpr double SwitchSeconds = 0.4;
constexpr double ZoomSeconds = 0.6;
constexpr CGFloat SeedSide = 2;

/// How far both views move in a slide.
std::optional<CGPoint> wayOfSlide(SwitchPageAnimationOptions animation, CGSize size) {
    switch (animation) {
        case AnimationSlideRight:
            return CGPoint{size.width, 0};
        case AnimationSlideLeft:
            return CGPoint{-size.width, 0};
        case AnimationSlideUp:
            return CGPoint{0, -size.height};
        case AnimationSlideDown:
            return CGPoint{0, size.height};
        default:
            return std::nullopt;
    }
}

/// The corner that the incoming view grows from.
std::optional<CGPoint> cornerOfExpansion(SwitchPageAnimationOptions animation, const CGRect& place) {
    switch (animation) {
        case AnimationDiagonalExpandFromLeftTop:
            return place.origin;
        case AnimationDiagonalExpandFromLeftBottom:
            return CGPoint{place.origin.x, place.bottom()};
        case AnimationDiagonalExpandFromRightTop:
            return CGPoint{place.right(), place.origin.y};
        case AnimationDiagonalExpandFromRightBottom:
            return CGPoint{place.right(), place.bottom()};
        default:
            return std::nullopt;
    }
}

class EndListener : public CAAnimationDelegate {
  public:
    explicit EndListener(std::function<void()> ended) : ended_(std::move(ended)) {}
    virtual ~EndListener() = default;
    void animationDidStop(CAAnimation&, bool) override { ended_(); }

  private:
    std::function<void()> ended_;
};

void zoomIn(UIView& view, std::function<void()> ended) {
    const auto zoom = std::make_shared<CAKeyframeAnimation>("transform.scale");
    zoom->setValues({0.1, 0.5, 0.9, 1.0});
    zoom->setDuration(ZoomSeconds);
    zoom->setTimingFunction(CAMediaTimingFunction::EaseInEaseOut);
    zoom->setDelegate(std::make_shared<EndListener>(std::move(ended)));
    view.layer()->addAnimation(zoom, "zoom");
}
}  // namespace

void ContentSwitch::run(SwitchPageAnimationOptions animation, std::function<void()> ended) const {
    const auto comeIn = [this](const CGRect& at) {
        incoming->setFrame(at);
        incoming->setHidden(false);
        holder->addSubview(incoming);
    };
    const UIView::Completion completion = [ended](bool) { ended(); };

    if (const std::optional<CGPoint> way = wayOfSlide(animation, place.size)) {
        comeIn(place.offset(-way->x, -way->y));
        const auto slide = [&] {
            incoming->setFrame(place);
            if (outgoing) outgoing->setFrame(outgoing->frame().offset(way->x, way->y));
        };
        UIView::animateWithDuration(SwitchSeconds, slide, completion);
    } else if (const std::optional<CGPoint> corner = cornerOfExpansion(animation, place)) {
        comeIn({*corner, {SeedSide, SeedSide}});
        UIView::animateWithDuration(
            SwitchSeconds, [&] { incoming->setFrame(place); }, completion);
    } else if (animation == AnimationZoom) {
        comeIn(place);
        zoomIn(*incoming, ended);
    } else {
        // The platform knows the turns and curls by the same numbers. What shrinks to a corner just fades.
        const unsigned transition = animation > AnimationFlipFromBottom ? AnimationFade : animation;
        incoming->setHidden(true);
        const auto swap = [&] {
            comeIn(place);
            if (outgoing) outgoing->setHidden(true);
        };
        UIView::transitionWithView(holder, SwitchSeconds, transition, swap, completion);
    }
}
