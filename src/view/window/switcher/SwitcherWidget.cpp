#include "view/window/switcher/SwitcherWidget.h"

#include "event/CallbackEvent.h"
#include "os/graphics/Graphics.h"
#include "platform/views/UITouch.h"

void SwitcherWidget::drawRect(const CGRect&, CGContext& context) {
    const RectExt area(bounds());
    Graphics graphics(&context, area.width, area.height);
    paint(graphics, area);
}

int SwitcherWidget::cellOf(const UITouchSet& touches) {
    if (touches.front()->tapCount() > 1) return NoCell;
    const CGPoint at = touches.front()->locationInView(this);
    return cellAt({static_cast<int>(at.x), static_cast<int>(at.y)});
}

void SwitcherWidget::press(int cell) {
    if (std::exchange(pressed_, cell) != cell) setNeedsDisplay();
}

void SwitcherWidget::touchesBegan(const UITouchSet& touches, UIEvent&) {
    press(cellOf(touches));
}

void SwitcherWidget::touchesEnded(const UITouchSet& touches, UIEvent&) {
    const auto kept = shared_from_this();
    press(NoCell);
    if (const int cell = cellOf(touches); cell != NoCell && parent) onTap(cell);
}

void SwitcherWidget::touchesCancelled(const UITouchSet&, UIEvent&) {
    press(NoCell);
}

void SwitcherWidget::report(const char* command, const std::string& argument) {
    CallbackEvent event;
    event.texts = {newString(command), newString(argument)};
    parent->handleEvent(event);
}
