#include "Classes/desktop/CloseMark.h"

#include "Classes/common/Icon.h"
#include "Classes/common/Look.h"
#include "platform/graphics/CGContext.h"

CloseMark::CloseMark(CGFloat cardWidth) {
    setFrame({cardWidth - Palette::TouchHeight, 0, Palette::TouchHeight, Palette::TouchHeight});
}

void CloseMark::drawRect(const CGRect&, CGContext& context) {
    context.setFillColor(Look::color(Palette::Surface));
    context.fillPath(CGPath::withEllipse(bounds().inset(6, 6)));
    context.setFillColor(Look::color(isHighlighted() ? Palette::Text : Palette::Danger));
    context.fillPath(CGPath::withEllipse(bounds().inset(8, 8)));
    drawIcon(context, Icon::Close, bounds().inset(13, 13), Look::color(Palette::OnAccent));
}
