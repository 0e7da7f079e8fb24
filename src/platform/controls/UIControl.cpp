#include "platform/controls/UIControl.h"

void UIControl::addTarget(const Weakable* target, Action action, unsigned events) {
    targets_.push_back({target, target != nullptr, std::move(action), events});
}

void UIControl::removeTarget(const Weakable* target, unsigned events) {
    for (Target& known : targets_)
        if (!target || known.target == target) known.events &= ~events;
    std::erase_if(targets_, [](const Target& known) { return known.events == 0; });
}

void UIControl::sendActionsForControlEvents(unsigned events) {
    const auto self = weak_from_this().lock();
    // A copy: an action may add or remove targets.
    for (const Target& known : std::vector<Target>(targets_))
        if (known.events & events && (!known.hasTarget || known.target)) known.action(*this);
}

void UIControl::setEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    stateChanged();
}
void UIControl::setHighlighted(bool highlighted) {
    if (highlighted == highlighted_) return;
    highlighted_ = highlighted;
    stateChanged();
}
void UIControl::setSelected(bool selected) {
    if (selected == selected_) return;
    selected_ = selected;
    stateChanged();
}

unsigned UIControl::state() const {
    return (highlighted_ ? UIControlStateHighlighted : 0u) | (enabled_ ? 0u : UIControlStateDisabled) |
           (selected_ ? UIControlStateSelected : 0u);
}

/// A disabled control takes the touch all the same, so that nothing behind it does.
std::shared_ptr<UIView> UIControl::hitTest(CGPoint point, UIEvent* event) {
    const auto hit = UIView::hitTest(point, event);
    return hit && !enabled_ ? shared_from_this() : hit;
}

void UIControl::touchesBegan(const UITouchSet&, UIEvent&) {
    if (!enabled_) return;
    setHighlighted(true);
    sendActionsForControlEvents(UIControlEventTouchDown);
}

void UIControl::touchesMoved(const UITouchSet& touches, UIEvent&) {
    if (enabled_)
        setHighlighted(bounds().inset(-Slack, -Slack).contains(touches.front()->locationInView(this)));
}

void UIControl::touchesEnded(const UITouchSet& touches, UIEvent&) {
    setHighlighted(false);
    if (!enabled_) return;
    const bool inside = bounds().inset(-Slack, -Slack).contains(touches.front()->locationInView(this));
    sendActionsForControlEvents(inside ? UIControlEventTouchUpInside : UIControlEventTouchUpOutside);
}

void UIControl::touchesCancelled(const UITouchSet&, UIEvent&) {
    setHighlighted(false);
    if (enabled_) sendActionsForControlEvents(UIControlEventTouchCancel);
}
