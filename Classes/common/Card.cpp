#include "Classes/common/Card.h"

#include "Classes/common/Look.h"
#include "platform/graphics/CGContext.h"
#include "platform/views/CALayer.h"

Card::Card(Kind kind) : Column(kind == Kind::Text ? Palette::Gap : 0) {
    constexpr CGFloat Margin = Palette::Margin;
    if (kind == Kind::Text) setPadding({Margin, Margin, Margin, Margin});
    setBackgroundColor(Look::color(Palette::Surface));
    layer()->setCornerRadius(Palette::CardRadius);
    setClipsToBounds(true);
    setDrawsOver(kind == Kind::Rows);
}

void Card::drawOver(const CGRect&, CGContext& context) {
    context.setFillColor(Look::color(Palette::Separator));
    for (const auto& row : subviews()) {
        const CGFloat top = row->frame().origin.y;
        if (!row->isHidden() && top > 0)
            context.fillRect({Palette::Margin, top, bounds().size.width - 2 * Palette::Margin, 1});
    }
}
