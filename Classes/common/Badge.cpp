#include "Classes/common/Badge.h"

#include "Classes/common/Look.h"
#include "platform/views/CALayer.h"

namespace {
constexpr CGFloat Height = 20;
}

Badge::Badge() {
    setFont(Look::font(Look::Text::Caption));
    setTextAlignment(UITextAlignmentCenter);
    layer()->setCornerRadius(Height / 2);
    setHidden(true);
}

void Badge::show(const std::string& text, unsigned paletteColor) {
    setText(text);
    setTextColor(Look::color(paletteColor));
    setBackgroundColor(Look::color(paletteColor).colorWithAlphaComponent(0.12));
    setHidden(text.empty());
    sizeToFit();
}

CGSize Badge::sizeThatFits(CGSize) const {
    return {UILabel::sizeThatFits({}).width + 2 * Palette::Gap, Height};
}
