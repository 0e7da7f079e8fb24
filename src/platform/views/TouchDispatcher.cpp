#include "platform/views/TouchDispatcher.h"

#include <cmath>

#include "platform/animation/ViewAnimator.h"
#include "platform/controls/UIControl.h"
#include "platform/device/UIApplication.h"
#include "platform/screens/UIViewController.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/UIGestureRecognizer.h"
#include "platform/views/UIWindow.h"
#include "platform/views/WheelTarget.h"

namespace {

constexpr CGFloat dragDistance = 10;  // a finger that moves further drags
constexpr double nextTapTime = 0.35;
constexpr CGFloat nextTapDistance = 30;
constexpr double answerTime = 0.1;  // an answer may pass the event queue
constexpr int turnsForInput = 5;    // of the loop, in which the window system tells what has happened
double secondTapEnded = -1e9;
double tapDropped = -1e9;
// What one notch of the wheel scrolls, and what it scales by.
constexpr CGFloat notchWay = 40;
constexpr CGFloat notchFactor = 1.1;

using State = UIGestureRecognizerState;

/// Follows a finger of its own.
bool isBusy(const UIGestureRecognizer& recognizer) {
    return recognizer.state() == State::Began || recognizer.state() == State::Changed;
}
bool isRecognized(const UIGestureRecognizer& recognizer) {
    return isBusy(recognizer) || recognizer.state() == State::Ended;
}

/// The nearest control, from the view upwards, that keeps moving fingers from all that lies around it.
const UIView* holderOfDrag(const UIView* view) {
    for (; view; view = view->superview())
        if (const auto* control = dynamic_cast<const UIControl*>(view); control && control->holdsDrag())
            break;
    return view;
}

std::shared_ptr<UIView> frontmostAt(CGPoint point) {
    const auto windows = UIApplication::sharedApplication().windows();
    UIEvent event;
    for (size_t i = windows.size(); i-- > 0;)
        if (auto hit = windows[i]->hitTest(windows[i]->convertPointFromView(point, nullptr), &event))
            return hit;
    return nullptr;
}

}  // namespace

bool TouchDispatcher::hasScreenLeft(const UIView& view) {
    if (view.window()) return ViewAnimator::shared().isExchanged(view);
    const UIView* top = &view;
    while (top->superview()) top = top->superview();
    return dynamic_cast<UIViewController*>(top->nextResponder()) != nullptr;
}

bool TouchDispatcher::touch(UITouchPhase phase, CGPoint point, int number, double time) {
    if (phase == UITouchPhase::Began) {
        if (fingers_.count(number)) touch(UITouchPhase::Cancelled, point, number, time);
        return began(point, number, time);
    }
    const auto entry = fingers_.find(number);
    if (entry == fingers_.end()) return false;
    // What a view does with the touch may bring further ones.
    Finger finger = entry->second;
    UITouch& touch = *finger.touch;
    // Another page or app may lie over what was touched by now. What the finger has drawn or set there stays.
    if (std::hypot(point.x - finger.start.x, point.y - finger.start.y) > dragDistance) finger.hasMoved = true;
    const bool hasDrawn = finger.hasMoved && holderOfDrag(touch.view_.get());
    if (phase == UITouchPhase::Ended && !hasDrawn && hasScreenLeft(*touch.view_))
        phase = UITouchPhase::Cancelled;
    touch.phase_ = phase;
    touch.previous_ = std::exchange(touch.location_, point);
    const double duration = time - finger.startTime;
    touch.previousTime_ = touch.timestamp_;
    touch.timestamp_ += duration - std::exchange(touch.duration_, duration);
    if (followPinch(number, phase)) return true;
    if (phase == UITouchPhase::Moved) {
        moved(finger);
        if (const auto still = fingers_.find(number);
            still != fingers_.end() && still->second.touch == finger.touch)
            still->second = finger;
        else if (finger.dragged)  // it has lifted meanwhile, as a script that hears of the drag asks the user
            finger.dragged->dragEnded(touch.timestamp_, true);
    } else {
        fingers_.erase(entry);
        ended(finger, time);
    }
    return true;
}

void TouchDispatcher::cancelAll() {
    while (!fingers_.empty()) {
        const auto& [number, finger] = *fingers_.begin();
        touch(UITouchPhase::Cancelled, finger.touch->location_, number, 0);
    }
}

bool TouchDispatcher::isPressed(const UIView& view) const {
    return std::ranges::any_of(fingers_, [&](const auto& entry) {
        return entry.second.delivers && entry.second.touch->view_->isDescendantOfView(&view);
    });
}

bool TouchDispatcher::followsLastTap(CGPoint point, double pause, double longest) const {
    // The window system's clock may begin anew: X11 counts 49 days.
    return std::abs(pause) < longest + lastTapBusy_ &&
           std::hypot(point.x - lastTap_.x, point.y - lastTap_.y) < nextTapDistance;
}

bool TouchDispatcher::isSecondPress(CGPoint point, double time) const {
    return followsLastTap(point, time - lastTapTime_, nextTapTime) ||
           followsLastTap(point, time - lastTapBegan_, longestDoubleClick);
}

bool TouchDispatcher::isMeantForWhatHasGone(CGPoint point, double time) const {
    return isSecondPress(point, time) && (!viewAt(lastTap_) || hasLastTapBeenAnswered());
}

bool TouchDispatcher::hasLastTapBeenAnswered() const {
    if (arrivalsAtLastTap_ != UIViewController::suddenArrivals()) return true;
    // The place of the first tap counts: the second may be meant for the key beside it.
    const std::shared_ptr<UIView> there = viewAt(lastTap_);
    return there && !isSameThing(lastThings_, touchedThings(there.get(), lastTap_));
}

void TouchDispatcher::whenHeld(double seconds, RunLoop::Target target, RunLoop::Call held,
                               RunLoop::CallId* call) {
    const auto callAfter = [target, call](double time, RunLoop::Call next) {
        const RunLoop::CallId id = RunLoop::main().callAfter(time, target, std::move(next));
        if (call) *call = id;
    };
    for (int i = 0; i < turnsForInput; ++i)
        held = [callAfter, next = std::move(held)] { callAfter(0, next); };
    callAfter(seconds, std::move(held));
}

bool TouchDispatcher::isSecondTapAnswered() {
    return RunLoop::main().now() - secondTapEnded < answerTime;
}

bool TouchDispatcher::goesOnTapping() {
    const double now = RunLoop::main().now();
    if (now - tapDropped > nextTapTime + answerTime) return false;
    tapDropped = now;
    return true;
}

bool TouchDispatcher::began(CGPoint point, int number, double time) {
    // A slow double click is meant for what has called the box.
    const bool isElsewhere = !followsLastTap(point, 0, nextTapTime);
    if (const auto used = isElsewhere ? frontmostAt(point) : nullptr) ViewAnimator::shared().endSwing(*used);
    const std::shared_ptr<UIView> hit = viewAt(point);
    if (!hit) return false;
    const bool isSecondTap = followsLastTap(point, time - lastTapTime_, nextTapTime);
    if (isSecondPress(point, time) && hasLastTapBeenAnswered()) {
        tapDropped = RunLoop::main().now();
        return false;
    }

    Finger finger;
    finger.start = point;
    finger.startTime = time;
    finger.things = touchedThings(hit.get(), point);
    finger.touch = std::make_shared<UITouch>();
    UITouch& touch = *finger.touch;
    touch.location_ = touch.previous_ = point;
    touch.timestamp_ = RunLoop::main().now();
    touch.view_ = hit;
    if (isSecondTap && lastTapped_.lock() == hit) touch.tapCount_ = lastTapCount_ + 1;
    for (const auto& [other, taken] : fingers_)
        if (taken.touch->view_ == hit && !hit->isMultipleTouchEnabled()) finger.delivers = false;

    for (UIView* view = hit.get(); view; view = view->superview()) {
        finger.surroundings.push_back(view->shared_from_this());
        if (view->controller_) finger.surroundings.push_back(view->controller_->weak_from_this().lock());
        for (const auto& recognizer : view->gestureRecognizers()) {
            if (!recognizer->enabled_ || isBusy(*recognizer)) continue;
            if (recognizer->delegate_ &&
                !recognizer->delegate_->gestureRecognizerShouldReceiveTouch(*recognizer, touch))
                continue;
            recognizer->state_ = State::Possible;
            recognizer->start_ = recognizer->location_ = point;
            recognizer->reset();
            finger.watchers.push_back({recognizer, nullptr});
            awaitLongPress(recognizer, number, finger.touch);
        }
        if (auto* scroller = dynamic_cast<UIScrollView*>(view)) {
            const auto kept = std::static_pointer_cast<UIScrollView>(scroller->shared_from_this());
            finger.watchers.push_back({nullptr, kept});
            // A finger on moving content only stops it.
            if (!finger.stopped && scroller->stopForTouch(*hit))
                finger.stopped = kept, finger.delivers = false;
            scroller->tracking_ = true;
        }
    }
    fingers_[number] = finger;
    for (const auto& [other, taken] : fingers_)
        if (other != number && beginPinch(other, number)) return true;
    deliver(finger);
    return true;
}

void TouchDispatcher::awaitLongPress(const std::shared_ptr<UIGestureRecognizer>& recognizer, int number,
                                     const std::shared_ptr<UITouch>& touch) {
    const auto* press = dynamic_cast<UILongPressGestureRecognizer*>(recognizer.get());
    if (!press) return;
    const auto begin = [this, number, weak = std::weak_ptr(recognizer), began = std::weak_ptr(touch)] {
        const auto entry = fingers_.find(number);
        const auto waiting = weak.lock();
        if (entry == fingers_.end() || entry->second.touch != began.lock()) return;
        if (entry->second.dragged || entry->second.recognized || waiting->state_ != State::Possible) return;
        if (hasScreenLeft(*entry->second.touch->view_)) return;
        Finger told = entry->second;
        waiting->enter(State::Began);
        const auto still = fingers_.find(number);
        if (!isRecognized(*waiting) || still == fingers_.end()) return;
        still->second.recognized = waiting;
        still->second.delivers = false;
        takeAway(told);
    };
    whenHeld(press->minimumPressDuration(), press, begin);
}

/// Two fingers on the same content scale it, and no view gets them any more.
bool TouchDispatcher::beginPinch(int first, int second) {
    Finger &one = fingers_[first], &other = fingers_[second];
    if (pinch_ || one.recognized) return false;
    std::shared_ptr<UIScrollView> scroller;
    for (const Watcher& watcher : other.watchers)
        for (const Watcher& known : one.watchers)
            if (!scroller && watcher.scroller && watcher.scroller == known.scroller &&
                watcher.scroller->canZoom())
                scroller = watcher.scroller;
    if (!scroller) return false;
    const CGPoint a = one.touch->location_, b = other.touch->location_;
    pinch_ = Pinch{
        scroller, {first, second}, {(a.x + b.x) / 2, (a.y + b.y) / 2}, std::hypot(b.x - a.x, b.y - a.y)};
    scroller->zooming_ = true;
    other.delivers = false;
    const Finger before = one;
    for (Finger* finger : {&one, &other}) finger->watchers.clear(), finger->dragged = nullptr;
    one.delivers = false;
    // Last, as what is told now may bring further touches.
    Finger told = before;
    if (told.dragged) told.dragged->dragEnded(RunLoop::main().now(), true);
    takeAway(told);
    return true;
}

bool TouchDispatcher::followPinch(int number, UITouchPhase phase) {
    if (!pinch_ || (number != pinch_->fingers[0] && number != pinch_->fingers[1])) return false;
    const auto scroller = pinch_->scroller;
    if (phase != UITouchPhase::Moved) {
        fingers_.erase(number);
        pinch_.reset();  // the finger that is left does nothing more
        scroller->zoomEnded();
        return true;
    }
    const CGPoint a = fingers_[pinch_->fingers[0]].touch->location_,
                  b = fingers_[pinch_->fingers[1]].touch->location_;
    const CGPoint middle{(a.x + b.x) / 2, (a.y + b.y) / 2};
    const CGFloat distance = std::hypot(b.x - a.x, b.y - a.y);
    if (distance < 1 || pinch_->distance < 1) return true;
    const CGFloat factor = distance / std::exchange(pinch_->distance, distance);
    const CGPoint from = scroller->convertPointFromView(std::exchange(pinch_->middle, middle), nullptr);
    scroller->zoomTo(scroller->zoomScale() * factor, from, scroller->convertPointFromView(middle, nullptr));
    return true;
}

/// The scroll view further out that goes on where this one's content ends; none when it goes on itself.
/// Content that bounces is left only by a drag that begins at its edge.
std::shared_ptr<UIScrollView> TouchDispatcher::heirOf(const Finger& finger, const UIScrollView& scroller,
                                                      CGPoint way) {
    if (scroller.hasRoomFor(way) || (scroller.bounces() && finger.dragged)) return nullptr;
    bool isFurtherOut = false;
    for (const Watcher& watcher : finger.watchers) {
        const auto& other = watcher.scroller;
        const bool goesOn = isFurtherOut && other && other->canDrag(way) &&
                            (other->hasRoomFor(way) || (other->bounces() && !scroller.bounces()));
        if (goesOn) return other;
        isFurtherOut = isFurtherOut || other.get() == &scroller;
    }
    return nullptr;
}

void TouchDispatcher::moved(Finger& finger) {
    UITouch& touch = *finger.touch;
    if (finger.dragged) {
        const CGPoint step{touch.location_.x - touch.previous_.x, touch.location_.y - touch.previous_.y};
        const CGPoint whole{touch.location_.x - finger.start.x, touch.location_.y - finger.start.y};
        // A finger that only trembles sideways stays with its content.
        const bool keepsAxis =
            (std::abs(step.x) > std::abs(step.y)) == (std::abs(whole.x) > std::abs(whole.y));
        const auto heir = keepsAxis ? heirOf(finger, *finger.dragged, step) : nullptr;
        if (!heir) return finger.dragged->dragMoved(touch.location_, touch.timestamp_);
        std::exchange(finger.dragged, heir)->dragEnded(touch.timestamp_, true);
        return heir->dragBegan(touch.previous_, touch);
    }
    letWatch(finger);
    if (!finger.dragged) deliver(finger);
}

void TouchDispatcher::ended(Finger& finger, double time) {
    UITouch& touch = *finger.touch;
    for (const auto& watcher : finger.watchers)
        if (watcher.scroller) watcher.scroller->tracking_ = false;
    if (finger.stopped && finger.stopped != finger.dragged) finger.stopped->settle();
    if (finger.dragged)
        return finger.dragged->dragEnded(touch.timestamp_, touch.phase_ == UITouchPhase::Cancelled);
    if (finger.stopped && !finger.recognized) return;  // it wasn't meant for what it happened to hit
    if (touch.phase_ == UITouchPhase::Ended) {
        lastTap_ = finger.start;
        lastThings_ = finger.things;
        lastTapBegan_ = finger.startTime;
        lastTapTime_ = time;
        lastTapBusy_ = 0;
        lastTapCount_ = touch.tapCount_;
        secondTapEnded = touch.tapCount_ > 1 ? RunLoop::main().now() : -1e9;
        lastTapped_ = touch.view_;
        arrivalsAtLastTap_ = UIViewController::suddenArrivals();
    }
    const double start = RunLoop::main().now();
    letWatch(finger);
    deliver(finger);
    if (touch.phase_ == UITouchPhase::Ended) noteBusy(time, start, turnsForInput);
}

void TouchDispatcher::noteBusy(double tap, double start, int turns) {
    if (lastTapTime_ != tap) return;  // who has tapped something else meanwhile has seen what came
    lastTapBusy_ = RunLoop::main().now() - start;
    if (turns > 0) RunLoop::main().post([=, this] { noteBusy(tap, start, turns - 1); });
}

/// Shows the touch to the watchers until one of them takes it.
void TouchDispatcher::letWatch(Finger& finger) {
    const UITouch& touch = *finger.touch;
    if (finger.recognized) {
        finger.recognized->location_ = touch.location_;
        if (finger.recognized->state_ != State::Ended) finger.recognized->follow(touch);
        return;
    }
    const CGPoint way{touch.location_.x - finger.start.x, touch.location_.y - finger.start.y};
    const bool isFar = std::hypot(way.x, way.y) > dragDistance;
    const int push = isFar && std::abs(way.x) > std::abs(way.y) ? (way.x < 0 ? -1 : 1) : 0;
    if (push && std::ranges::count(finger.things, push, &TouchedThing::push) > 0) return;
    const bool drags = isFar && touch.phase_ == UITouchPhase::Moved;
    const auto* const control = dynamic_cast<UIControl*>(touch.view_.get());
    const UIView* const holder = holderOfDrag(touch.view_.get());
    for (const Watcher& watcher : finger.watchers) {
        const UIView* const watching = watcher.scroller ? watcher.scroller.get() : watcher.recognizer->view_;
        if (holder && !(watching && watching->isDescendantOfView(holder))) continue;
        if (const auto& scroller = watcher.scroller) {
            if (!drags || !scroller->canDrag(way) || heirOf(finger, *scroller, way)) continue;
            if (scroller->isDragging()) {  // by another finger: this one may go on when that has lifted
                takeAway(finger);
                finger.start = touch.location_;
                return;
            }
            finger.dragged = scroller;
            takeAway(finger);
            scroller->dragBegan(finger.start, touch);
            return;
        }
        UIGestureRecognizer& recognizer = *watcher.recognizer;
        if (recognizer.state_ != State::Possible) continue;
        const bool isTap = dynamic_cast<UITapGestureRecognizer*>(&recognizer) != nullptr;
        if (isTap && control && control != recognizer.view_) continue;  // a button keeps its taps
        recognizer.location_ = touch.location_;
        recognizer.follow(touch);
        if (isRecognized(recognizer)) {
            finger.recognized = watcher.recognizer;
            takeAway(finger);
            return;
        }
        // A swipe that may still come goes before what lies further out.
        if (drags && recognizer.state_ == State::Possible &&
            dynamic_cast<UISwipeGestureRecognizer*>(&recognizer))
            return;
    }
}

void TouchDispatcher::deliver(Finger& finger) {
    if (!finger.delivers) return;
    UITouch& touch = *finger.touch;
    const UITouchSet touches{finger.touch};
    UIEvent event;
    const std::shared_ptr<UIView> view = touch.view_;
    switch (touch.phase_) {
        case UITouchPhase::Began:
            return view->touchesBegan(touches, event);
        case UITouchPhase::Ended:
            return view->touchesEnded(touches, event);
        case UITouchPhase::Cancelled:
            return view->touchesCancelled(touches, event);
        default:
            return view->touchesMoved(touches, event);
    }
}

void TouchDispatcher::takeAway(Finger& finger) {
    if (!finger.delivers) return;
    const UITouchPhase phase = std::exchange(finger.touch->phase_, UITouchPhase::Cancelled);
    deliver(finger);
    finger.delivers = false;
    finger.touch->phase_ = phase;
}

std::shared_ptr<UIView> TouchDispatcher::viewAt(CGPoint point) {
    const auto hit = frontmostAt(point);
    return hit && ViewAnimator::shared().isPassing(*hit, point) ? nullptr : hit;
}

void TouchDispatcher::wheel(CGPoint at, CGPoint way) {
    const auto hit = viewAt(at);
    UIScrollView* strip = nullptr;  // the innermost that scrolls sideways, and not by pages
    bool scrollsDown = false;
    std::vector<WheelBeyondEdge*> beyond;
    for (UIView* view = hit.get(); view; view = view->superview()) {
        if (auto* target = dynamic_cast<WheelTarget*>(view))
            return target->wheelTurned(at, -way.y / notchWay);
        auto* const scroller = dynamic_cast<UIScrollView*>(view);
        if (!scroller || !scroller->isScrollEnabled()) continue;
        if (scroller->wheel(way)) return;
        if (auto* delegate = dynamic_cast<WheelBeyondEdge*>(scroller->delegate())) beyond.push_back(delegate);
        scrollsDown = scrollsDown || scroller->isLong();
        if (!strip && !scroller->isPagingEnabled() && scroller->canScrollAlong(true)) strip = scroller;
    }
    for (WheelBeyondEdge* each : beyond)
        if (each->wheelTurnedBeyond(way)) return;
    // Most mice have one wheel only: where nothing scrolls down, it moves a row of tabs or the like.
    if (strip && !scrollsDown && way.x == 0) strip->wheel({way.y, 0});
}

void TouchDispatcher::zoom(CGPoint at, CGFloat factor) {
    const auto hit = viewAt(at);
    for (UIView* view = hit.get(); view; view = view->superview()) {
        if (auto* target = dynamic_cast<WheelTarget*>(view))
            return target->wheelTurned(at, std::log(factor) / std::log(notchFactor));
        auto* const scroller = dynamic_cast<UIScrollView*>(view);
        if (!scroller || !scroller->canZoom()) continue;
        const CGPoint place = scroller->convertPointFromView(at, nullptr);
        scroller->zoomTo(scroller->zoomScale() * factor, place, place);
        return scroller->zoomEnded();
    }
}
