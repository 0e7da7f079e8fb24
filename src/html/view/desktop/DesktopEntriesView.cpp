#include "html/view/desktop/DesktopEntriesView.h"

#include "html/view/desktop/DesktopView.h"
#include "os/graphics/Palette.h"
#include "platform/graphics/CGContext.h"
#include "platform/views/UITouch.h"

DesktopEntriesView::DesktopEntriesView(const DesktopMenu& entries, WeakRef<DesktopView> desktop)
    : desktopView_(desktop), menuArray_(entries) {}

void DesktopEntriesView::drawRect(const CGRect&, CGContext& context) {
    for (int i = 0; i < entryCount(); ++i) {
        const DesktopMenubarMenuInfo& shown = entry(i);
        const bool isPressed = pressed_ == i;
        const CGRect square = entryRect(i);
        const auto [x, y] = square.origin;
        if (const auto& picture = isPressed && shown.pressedImage ? shown.pressedImage : shown.image)
            context.drawImage(*picture->getImage(),
                              shown.caption.empty() ? square : CGRect(x + 16, y + 8, 28, 28));
        context.setFillColor(UIColor::colorWithARGB(isPressed ? Palette::Accent : Palette::Text));
        context.drawText(shown.caption, CGRect(x - 4, y + 39, EntrySide + 8, 18),
                         UIFont::systemFontOfSize(Palette::CaptionSize - 1), UILineBreakModeTailTruncation,
                         UITextAlignmentCenter, 1);
    }
}

void DesktopEntriesView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    if (touches.front()->tapCount() > 1) return;
    for (int i = 0; i < entryCount(); ++i)
        if (entryRect(i).contains(touches.front()->locationInView(this))) pressed_ = i;
    setNeedsDisplay();
}

void DesktopEntriesView::touchesEnded(const UITouchSet&, UIEvent&) {
    const auto self = shared_from_this();
    setNeedsDisplay();
    if (const auto index = std::exchange(pressed_, std::nullopt); index && desktopView_) choose(*index);
}

void DesktopEntriesView::touchesCancelled(const UITouchSet&, UIEvent&) {
    pressed_.reset();
    setNeedsDisplay();
}
