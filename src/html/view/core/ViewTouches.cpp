// How events reach a view's typed calls, and how a press becomes a tap.
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/TouchedRoles.h"
#include "html/view/core/View.h"
#include "os/global/Global.h"
#include "platform/views/UIView.h"

namespace {
WeakRef<const Object> pressedThing;  // there is one finger for all

const Object* thingIn(View& view, int part) {
    const auto* parts = dynamic_cast<ChangingPartsRole*>(&view);
    return parts && part >= View::WholeView ? parts->thingIn(part) : nullptr;
}
}  // namespace

int View::handleUIEvent(EventObj& event) {
    if (event.typeId == EventDraw && !getVisible()) return 0;
    return handleEvent(event);
}

int View::handleEvent(EventObj& event) {
    if (event.typeId == EventDraw) return handleDrawEvent(static_cast<DrawEvent&>(event));
    // What is being destroyed has no references left and must not get one.
    HtmlPage* page = getPage();
    const JRef<HtmlPage*> keptPage = page && page->references() > 0 ? page : nullptr;
    const JRef<View*> kept = isShared() ? this : nullptr;
    switch (event.typeId) {
        case EventPenDown:
            return handlePenDownEvent(static_cast<PenDownEvent&>(event));
        case EventPenUp:
            return handleLiftedPen(static_cast<PenUpEvent&>(event));
        case EventTouchCancel:
            return handleTouchCancelEvent(event);
        case EventPenLongTouch: {
            if (!knowsLongTouch()) return 0;
            touchCancellEvent over;
            handleTouchCancelEvent(over);
            handlePenLongTouchEvent(static_cast<PenLongTouchEvent&>(event));
            return 1;
        }
        default:
            return handleOtherEvent(event);
    }
}

int View::handleDrawEvent(DrawEvent& event) {
    paint(event.graphics, GetClientRect());
    return 1;
}

PointExt View::pointOf(const PenEvent& event) {
    PointExt origin;
    const std::shared_ptr<UIView> native = getSuperViewAndLocation(origin);
    CGPoint at = {CGFloat(event.x), CGFloat(event.y)};
    if (native && event.source) at = native->convertPointFromView(at, event.source);
    const PointExt scrolled = GetContentOffSet();
    return {int(at.x) - origin.x - scrolled.x, int(at.y) - origin.y - scrolled.y};
}

int View::handleLiftedPen(PenUpEvent& event) {
    if (event.source) {
        const CGPoint at = event.source->convertPointToView({CGFloat(event.x), CGFloat(event.y)}, nullptr);
        Global& global = *Global::getGlobal();
        global.setLastStaticPenUpPoint(int(at.x), int(at.y));
        global.setLastPenUpPoint(int(at.x), int(at.y));
        global.setLastPenUpPointRelativeToScreen(int(at.x), int(at.y));  // where a relative pop-up opens
    }
    const PointExt point = pointOf(event);
    if (isSetByTouch(point) || Container(rect.x + point.x, rect.y + point.y)) return handlePenUpEvent(event);
    // A finger that has left a text may still be inside the linked block around it.
    if (passesTouchOn()) return View::handlePenUpEvent(event);
    touchCancellEvent left;
    return handleTouchCancelEvent(left);
}

void View::setPressedPart(int part) {
    const bool wasPressed = isPressed();
    if (std::exchange(pressedPart_, part) != part && (wasPressed || isPressed())) onPressChanged();
}

int View::handlePenDownEvent(PenDownEvent& event) {
    const int part = partAt(pointOf(event));
    pressedThing = thingIn(*this, part);
    setPressedPart(part);
    return passesTouchOn() ? parentDoWithTouchEvent(event) : isPressed();
}

int View::handlePenUpEvent(PenUpEvent& event) {
    const bool passesOn = passesTouchOn();
    const int part = pressedPart_;
    cancelPress();
    if (passesOn) return parentDoWithTouchEvent(event);
    if (part < WholeView || partAt(pointOf(event)) != part) return 0;
    // Its content may have changed under the finger.
    if (pressedThing.isGone() || pressedThing.get() != thingIn(*this, part)) return 0;
    onTap(part);
    return 1;
}

int View::handleTouchCancelEvent(EventObj& event) {
    const bool passesOn = passesTouchOn(), wasPressed = isPressed();
    cancelPress();
    return passesOn ? parentDoWithTouchEvent(event) : wasPressed;
}

int View::handlePenLongTouchEvent(PenLongTouchEvent&) {
    return execLongClick() ? 1 : 0;
}

bool View::parentDoWithTouchEvent(EventObj& event) {
    for (View* above = parent; above; above = above->parent) {
        if (above->takesTouchesFromBelow()) return above->handleEvent(event) != 0;
    }
    return false;
}
