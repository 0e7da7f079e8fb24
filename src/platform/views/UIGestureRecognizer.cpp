#include "platform/views/UIGestureRecognizer.h"

#include <cmath>

#include "platform/views/UIView.h"

namespace {
constexpr CGFloat stillDistance = 10;  // a finger that moves less stands still
constexpr double longestTap = 0.75;
constexpr CGFloat swipeDistance = 30;
constexpr double longestSwipe = 0.5;
}  // namespace

using State = UIGestureRecognizerState;

UIGestureRecognizer::UIGestureRecognizer(const Weakable* target, Action action)
    : target_(target), hasTarget_(target != nullptr), action_(std::move(action)) {}

CGPoint UIGestureRecognizer::locationInView(const UIView* view) const {
    return view ? view->convertPointFromView(location_, nullptr) : location_;
}

void UIGestureRecognizer::enter(State state) {
    state_ = state;
    if (state == State::Failed || state == State::Possible) return;
    if (action_ && (!hasTarget_ || target_)) action_(*this);
}

void UITapGestureRecognizer::follow(const UITouch& touch) {
    const CGPoint way{location_.x - start_.x, location_.y - start_.y};
    if (std::hypot(way.x, way.y) > stillDistance || touch.duration() > longestTap)
        return enter(State::Failed);
    if (touch.phase() == UITouchPhase::Ended) enter(State::Ended);
}

CGPoint UIPanGestureRecognizer::translationInView(const UIView* view) const {
    const CGPoint from = view ? view->convertPointFromView(start_, nullptr) : start_;
    const CGPoint to = locationInView(view);
    return {to.x - from.x, to.y - from.y};
}

void UIPanGestureRecognizer::follow(const UITouch& touch) {
    const bool running = state() == State::Began || state() == State::Changed;
    if (touch.phase() == UITouchPhase::Moved) {
        if (running) return enter(State::Changed);
        if (std::hypot(location_.x - start_.x, location_.y - start_.y) > stillDistance) enter(State::Began);
    } else if (touch.phase() != UITouchPhase::Began) {
        enter(!running                               ? State::Failed
              : touch.phase() == UITouchPhase::Ended ? State::Ended
                                                     : State::Cancelled);
    }
}

void UISwipeGestureRecognizer::follow(const UITouch& touch) {
    const CGFloat across =
        (location_.x - start_.x) * (direction_ == UISwipeGestureRecognizerDirection::Right ? 1 : -1);
    const CGFloat along = std::abs(location_.y - start_.y);
    if (touch.duration() > longestSwipe || across < -stillDistance || along > std::max(across, stillDistance))
        return enter(State::Failed);
    if (across > swipeDistance) enter(State::Ended);
}

/// The dispatcher lets it begin, as a resting finger brings no steps.
void UILongPressGestureRecognizer::follow(const UITouch& touch) {
    const bool moves = touch.phase() == UITouchPhase::Moved, ends = touch.phase() == UITouchPhase::Ended;
    if (state() == State::Possible) {
        const bool isStill = std::hypot(location_.x - start_.x, location_.y - start_.y) <= stillDistance;
        if (moves && isStill) return;
        // The client may have been too busy to see it begin.
        enter(ends && isStill && touch.duration() >= duration_ ? State::Began : State::Failed);
        if (state() == State::Failed) return;
    }
    enter(moves ? State::Changed : ends ? State::Ended : State::Cancelled);
}
