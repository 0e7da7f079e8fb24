#include "platform/views/StatusBar.h"

#include <QPainter>

#include "platform/device/DeviceRecord.h"
#include "platform/device/UIApplication.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/Display.h"

namespace {

/// Draws the strip again when the next minute begins. That is reckoned anew each time: the call stands while
/// the machine sleeps.
void drawAgainNextMinute(CGFloat width, CGFloat height) {
    static RunLoop::CallId next = 0;
    RunLoop::main().cancel(next);
    const double now = RunLoop::main().date();
    const double rest = 60 - (now - 60 * static_cast<double>(static_cast<long long>(now / 60)));
    next = RunLoop::main().callAfter(rest, [width, height] {
        Display::main().setNeedsDisplayInRect({0, 0, width, height});
    });
}

}  // namespace

void StatusBar::draw(QPainter& painter, CGFloat width, const CGRect& area) {
    const CGFloat height = UIApplication::sharedApplication().statusBarFrame().size.height;
    const CGRect strip(0, 0, width, height);
    if (!strip.intersects(area)) return;
    painter.fillRect(toQt(strip), Qt::black);
    CGContext context(painter, strip.size);
    context.setFillColor(UIColor::colorWithWhite(0.85, 1));
    const UIFont font = UIFont::boldSystemFontOfSize(13);
    const CGRect line(6, (height - font.lineHeight()) / 2, width - 12, font.lineHeight());
    const NSDateFormatter format("HH:mm");
    context.drawText(format.stringFromDate(NSDate::date()), line, font, UILineBreakModeClip,
                     UITextAlignmentCenter, 1);
    context.drawText(DeviceRecord::current().carrierName, line, font, UILineBreakModeClip,
                     UITextAlignmentLeft, 1);
    drawAgainNextMinute(width, height);
}
