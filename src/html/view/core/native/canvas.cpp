#include "html/view/core/native/canvas.h"

#include <cmath>

#include "event/ViewEvents.h"
#include "html/view/core/View.h"
#include "html/view/core/native/EventSender.h"
#include "html/view/core/native/PagePainter.h"
#include "html/view/core/native/TouchedViews.h"
#include "html/view/form/text/TabStop.h"
#include "platform/views/TouchDispatcher.h"

namespace {
constexpr double longPressTime = 0.8;
constexpr CGFloat stillDistance = 10;  // a finger that moves further isn't a long press
}  // namespace

canvas::~canvas() {
    closeLongPressTimer();
}

void canvas::setWnd(WeakRef<Module> owner) {
    wnd_ = owner;
    setNeedsDisplay();
}

void canvas::closeLongPressTimer() {
    RunLoop::main().cancel(std::exchange(longPressCall_, 0));
}

void canvas::drawRect(const CGRect& dirty, CGContext& context) {
    PagePainter::paint(wnd_, *this, dirty, context);
}

bool canvas::canBecomeFirstResponder() const {
    const auto* stop = dynamic_cast<const TabStop*>(wnd());
    return stop && stop->takesKeys();
}

bool canvas::becomeFirstResponder() {
    const JRef<View*> kept = dynamic_cast<View*>(wnd());
    if (!canBecomeFirstResponder()) return false;
    dynamic_cast<TabStop*>(kept.get())->startTyping();
    return true;
}

bool canvas::enterByTab(bool forward) {
    const auto* const first = dynamic_cast<const View*>(wnd());
    return (first && TabStop::goOn(*first, forward)) || becomeFirstResponder();
}

bool canvas::leaveByTab(bool forward) {
    auto* const view = dynamic_cast<View*>(wnd());
    return view && TabStop::leave(WeakRef<Module>(view), forward);
}

const UIView* canvas::addTouchedThings(CGPoint point, TouchedThings& things) const {
    return TouchedViews::add(wnd(), *this, point, things);
}

void canvas::touchesBegan(const UITouchSet& touches, UIEvent&) {
    start_ = touches.front()->locationInView(this);
    longPress_ = false;
    closeLongPressTimer();
    TouchDispatcher::whenHeld(
        longPressTime, this, [this] { longPressed(); }, &longPressCall_);
    PenDownEvent event(static_cast<int>(start_.x), static_cast<int>(start_.y), this);
    sendUIEvent(wnd_, event);
}

void canvas::touchesMoved(const UITouchSet& touches, UIEvent&) {
    const CGPoint at = touches.front()->locationInView(this);
    if (std::hypot(at.x - start_.x, at.y - start_.y) > stillDistance) closeLongPressTimer();
}

void canvas::touchesEnded(const UITouchSet& touches, UIEvent&) {
    // The client may have been too busy to see that it was long.
    if (longPressCall_ && touches.front()->duration() >= longPressTime) longPressed();
    closeLongPressTimer();
    if (longPress_) return;
    const CGPoint at = touches.front()->locationInView(this);
    PenUpEvent event(static_cast<int>(at.x), static_cast<int>(at.y), this);
    sendUIEvent(wnd_, event);
}

void canvas::touchesCancelled(const UITouchSet&, UIEvent&) {
    closeLongPressTimer();
    touchCancellEvent event;
    sendUIEvent(wnd_, event);
}

void canvas::longPressed() {
    longPressCall_ = 0;
    if (TouchDispatcher::hasScreenLeft(*this)) return;
    longPress_ = true;
    const auto self = shared_from_this();
    PenLongTouchEvent event(static_cast<int>(start_.x), static_cast<int>(start_.y), this);
    if (!sendUIEvent(wnd_, event)) longPress_ = false;
}
