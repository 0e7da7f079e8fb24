#include "html/view/bars/radial/RadialMenu.h"

#include <algorithm>
#include <numbers>

#include "platform/animation/CAAnimation.h"
#include "platform/views/CALayer.h"

namespace {
using std::numbers::pi;
using Values = std::vector<CAKeyframeAnimation::Value>;

constexpr double FrameSeconds = 1.0 / 60;
constexpr double TurnSeconds = 0.2;
constexpr double ExpandSeconds = 0.5;
constexpr double CloseSeconds = 0.3;
constexpr double VanishSeconds = 0.3;
constexpr CGPoint Start{0, 0};
constexpr char MoveKey[] = "move";  // an item's next move replaces the one before

std::shared_ptr<CAKeyframeAnimation> keyframes(const char* property, Values values,
                                               std::vector<double> times = {}) {
    const auto animation = std::make_shared<CAKeyframeAnimation>(property);
    animation->setValues(std::move(values));
    animation->setKeyTimes(std::move(times));
    return animation;
}

std::shared_ptr<CAAnimationGroup> together(double seconds,
                                           std::vector<std::shared_ptr<CAKeyframeAnimation>> parts) {
    const auto group = std::make_shared<CAAnimationGroup>();
    for (const auto& part : parts) part->setDuration(seconds);
    group->setAnimations(std::move(parts));
    group->setDuration(seconds);
    group->setTimingFunction(CAMediaTimingFunction::EaseIn);
    return group;
}

/// Fades where it stands while it grows or shrinks, and is back under the button afterwards.
void vanish(RadialMenuItem& item, double scale) {
    const CGPoint at = item.center();
    item.isShow = false;
    item.showTitle(false);
    item.layer()->addAnimation(
        together(VanishSeconds, {keyframes("position", {at, at}), keyframes("transform.scale", {1.0, scale}),
                                 keyframes("opacity", {1.0, 0.0})}),
        MoveKey);
    item.setCenter(Start);
}

/// A title appears only when its item has arrived.
class TitleOnArrival : public CAAnimationDelegate {
  public:
    explicit TitleOnArrival(RadialMenuItem& item) : item_(&item) {}
    virtual ~TitleOnArrival() = default;
    void animationDidStop(CAAnimation&, bool) override {
        if (item_) item_->showTitle(item_->isShow);
    }

  private:
    WeakRef<RadialMenuItem> item_;
};
}  // namespace

RadialMenu::RadialMenu(const CGRect& frame, const std::shared_ptr<RadialMenuItem>& addButton, Items items,
                       std::vector<RadialPath> paths)
    : UIView(frame), addButton_(addButton), items_(std::move(items)), paths_(std::move(paths)) {
    Items all = items_;
    all.push_back(addButton_);
    for (const std::shared_ptr<RadialMenuItem>& item : all) {
        item->setCenter(Start);
        item->setDelegate(*this);
        addSubview(item);
    }
}

// Opening and closing.

void RadialMenu::setExpanding(bool isOpen) {
    expanding_ = isOpen;
    turnButton();
    RunLoop::main().cancel(nextItemCall_);
    moveNextItem();
}

void RadialMenu::turnButton() {
    const double angle = expanding_ && isAnimation ? -pi / 4 : 0;
    animateWithDuration(TurnSeconds, [&] { addButton_->setTransform(CGAffineTransform::rotation(angle)); });
}

void RadialMenu::moveNextItem() {
    for (size_t i = 0; i < items_.size(); ++i) {
        const size_t index = expanding_ ? i : items_.size() - 1 - i;
        if (items_[index]->isShow == expanding_) continue;
        items_[index]->isShow = expanding_;
        expanding_ ? expand(index) : close(index);
        nextItemCall_ = RunLoop::main().callAfter(FrameSeconds, this, [this] { moveNextItem(); });
        return;
    }
}

void RadialMenu::expand(size_t index) {
    RadialMenuItem& item = *items_[index];
    const auto& [end, near, far] = paths_[index];
    const auto flight = together(
        ExpandSeconds, {keyframes("transform.rotation", {pi, pi, 0.0, 0.0}, {0, 0.27, 0.36, 1}),
                        keyframes("position", {Start, far, near, end, end}, {0, 0.27, 0.53, 0.8, 1})});
    flight->setDelegate(std::make_shared<TitleOnArrival>(item));
    item.layer()->addAnimation(flight, MoveKey);
    item.setCenter(end);
}

void RadialMenu::close(size_t index) {
    RadialMenuItem& item = *items_[index];
    const RadialPath& path = paths_[index];
    item.showTitle(false);
    item.layer()->addAnimation(
        together(CloseSeconds, {keyframes("transform.rotation", {0.0, 2 * pi, 0.0, 0.0}, {0, 0.4, 0.5, 1}),
                                keyframes("position", {path.endPoint, path.farPoint, Start})}),
        MoveKey);
    item.setCenter(Start);
}

// Touches.

bool RadialMenu::pointInside(CGPoint point, UIEvent*) {
    return expanding_ || addButton_->frame().contains(point);
}

void RadialMenu::radialMenuItemTouchesBegan(RadialMenuItem& touched) {
    if (&touched == addButton_.get()) return setExpanding(!expanding_);
    for (const std::shared_ptr<RadialMenuItem>& item : items_) item->highlight(item.get() == &touched);
}

void RadialMenu::radialMenuItemTouchesEnd(RadialMenuItem& touched) {
    const auto chosen = std::ranges::find(items_, &touched, &std::shared_ptr<RadialMenuItem>::get);
    if (chosen == items_.end()) return;
    for (const std::shared_ptr<RadialMenuItem>& item : items_) vanish(*item, item == *chosen ? 3 : 0.01);
    setExpanding(false);
    const std::shared_ptr<UIView> kept = shared_from_this();  // the item's script may replace the menu
    if (delegate) delegate->didSelectIndex(int(chosen - items_.begin()));
}
