#include "platform/dialogs/StyledAlertView.h"

#include "platform/device/UIApplication.h"
#include "platform/views/CALayer.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr double openTime = 0.2;
constexpr double closeTime = 0.2;
const UIColor dimmed(0, 0, 0, 0.5);

/// The one that is shown, then those that wait for it.
StyledAlertView::Queue& queue() {
    static auto* alerts = new StyledAlertView::Queue;
    return *alerts;
}

}  // namespace

StyledAlertView::StyledAlertView(const CGRect& frame) : frame_(frame) {}
StyledAlertView::~StyledAlertView() = default;

void StyledAlertView::setContainerView(const std::shared_ptr<UIView>& view) {
    if (container_ && container_ != view) container_->removeFromSuperview();
    container_ = view;
    if (window_ && view) window_->addSubview(view);
}

void StyledAlertView::show() {
    if (place_) return;
    place_ = queue().insert(queue().end(), shared_from_this());
    if (queue().size() == 1) open();
}

void StyledAlertView::leaveQueue() {
    if (const auto place = std::exchange(place_, std::nullopt)) queue().erase(*place);
}

void StyledAlertView::open() {
    window_ = std::make_shared<UIWindow>(frame_);
    window_->setWindowLevel(UIWindowLevelAlert);
    window_->setBackgroundColor(dimmed);
    if (container_) window_->addSubview(container_);
    window_->makeKeyAndVisible();
    window_->setAlpha(0);
    UIView::animateWithDuration(openTime, [this] { window_->setAlpha(1); });
}

void StyledAlertView::dismissAnimated(bool animated) {
    const auto self = shared_from_this();
    if (!window_) {  // it may still wait for its turn
        leaveQueue();
        return;
    }
    if (std::exchange(closing_, true)) return;
    UIView::animateWithDuration(
        animated ? closeTime : 0, [this] { window_->setAlpha(0); }, [self](bool) { self->closed(); });
}

void StyledAlertView::closed() {
    const auto self = shared_from_this();
    const auto window = std::exchange(window_, nullptr);
    closing_ = false;
    window->close();
    if (container_ && container_->superview() == window.get()) container_->removeFromSuperview();
    leaveQueue();
    if (!queue().empty()) queue().front()->open();
}
