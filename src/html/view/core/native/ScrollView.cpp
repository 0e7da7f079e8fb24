#include "html/view/core/native/ScrollView.h"

#include "event/ViewEvents.h"
#include "html/view/core/native/EventSender.h"
#include "html/view/core/native/PagePainter.h"
#include "html/view/core/native/TouchedViews.h"

ScrollView::ScrollView(const CGRect& frame) : UIScrollView(frame) {
    setDelegate(this);
}

void ScrollView::setWnd(WeakRef<Module> owner) {
    wnd_ = owner;
    setNeedsDisplay();
}

void ScrollView::drawRect(const CGRect& dirty, CGContext& context) {
    PagePainter::paint(wnd_, *this, dirty, context);
}

const UIView* ScrollView::addTouchedThings(CGPoint point, TouchedThings& things) const {
    return TouchedViews::add(wnd(), *this, point, things);
}

bool ScrollView::ignores(const UITouchSet& touches) const {
    return touches.front()->tapCount() > 1 && !takesDoubleTaps_;
}

void ScrollView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    if (ignores(touches)) return;
    const CGPoint at = touches.front()->locationInView(this);
    PenDownEvent event(static_cast<int>(at.x), static_cast<int>(at.y), this);
    sendUIEvent(wnd_, event);
}

void ScrollView::touchesEnded(const UITouchSet& touches, UIEvent&) {
    if (ignores(touches)) return;
    const CGPoint at = touches.front()->locationInView(this);
    PenUpEvent event(static_cast<int>(at.x), static_cast<int>(at.y), this);
    sendUIEvent(wnd_, event);
}

void ScrollView::touchesCancelled(const UITouchSet&, UIEvent&) {
    touchCancellEvent event;
    sendUIEvent(wnd_, event);
}

void ScrollView::scrollViewDidScroll(UIScrollView&) {
    ScrollEvent event(this, false, false);
    sendEvent(wnd_, event);
}
