#include "platform/map/MapCallout.h"

#include <cmath>

#include "platform/controls/ControlColors.h"
#include "platform/graphics/CGContext.h"

namespace {

constexpr CGFloat Padding = 12;
constexpr CGFloat ButtonSide = 20;
constexpr CGFloat TitleHeight = 22;
constexpr CGFloat SubtitleHeight = 18;
constexpr CGFloat TopPadding = 9;
constexpr CGFloat TipHeight = 8;
constexpr CGFloat Radius = 10;
constexpr CGFloat RoomBesideTexts = 3 * Padding + ButtonSide;
constexpr uint32_t TitleColor = 0xff26323f;

UIFont titleFont() {
    return UIFont::boldSystemFontOfSize(15);
}

UIFont subtitleFont() {
    return UIFont::systemFontOfSize(12);
}

}  // namespace

MapCallout::MapCallout(const MKAnnotation& annotation, CGFloat mostWidth)
    : title_(annotation.title), subtitle_(annotation.subtitle), buttonImage_(annotation.buttonImage) {
    const CGFloat texts = std::max(titleFont().widthOfText(title_), subtitleFont().widthOfText(subtitle_));
    const CGFloat width =
        std::min(std::ceil(texts) + RoomBesideTexts, std::max(mostWidth, 2 * RoomBesideTexts));
    const CGFloat height =
        2 * TopPadding + TitleHeight + (subtitle_.empty() ? 0 : SubtitleHeight) + TipHeight;
    setFrame({0, 0, width, height});
}

CGRect MapCallout::frameAbove(CGPoint tip) const {
    const CGSize size = bounds().size;
    return {{std::round(tip.x - size.width / 2), std::round(tip.y - size.height)}, size};
}

void MapCallout::drawRect(const CGRect&, CGContext& context) {
    const CGRect body(0, 0, bounds().size.width, bounds().size.height - TipHeight);
    drawBubble(context, body);
    drawButton(context, {body.right() - Padding - ButtonSide / 2, body.center().y});

    const auto write = [&](const std::string& text, const UIFont& font, CGFloat top, CGFloat height) {
        const CGRect line(Padding, top + std::round((height - font.lineHeight()) / 2),
                          body.size.width - RoomBesideTexts, font.lineHeight());
        context.drawText(text, line, font, UILineBreakModeTailTruncation, UITextAlignmentLeft, 1);
    };
    context.setFillColor(UIColor::colorWithARGB(TitleColor));
    write(title_, titleFont(), TopPadding, TitleHeight);
    context.setFillColor(ControlColors::caption());
    write(subtitle_, subtitleFont(), TopPadding + TitleHeight, SubtitleHeight);
}

void MapCallout::drawBubble(CGContext& context, const CGRect& body) const {
    context.setFillColor(isHighlighted() ? ControlColors::well() : UIColor::whiteColor());
    context.setStrokeColor(ControlColors::idle());
    context.setLineWidth(1);
    context.drawPath(CGPath::withRoundedRect(body.inset(0.5, 0.5), Radius), CGPathFillStroke);
    // Left open, so that it covers the border where it joins the body.
    CGPath tip;
    tip.moveTo({body.center().x - TipHeight, body.bottom() - 1});
    tip.lineTo({body.center().x, body.bottom() + TipHeight - 1});
    tip.lineTo({body.center().x + TipHeight, body.bottom() - 1});
    context.drawPath(tip, CGPathFillStroke);
}

void MapCallout::drawButton(CGContext& context, CGPoint middle) const {
    const CGRect frame(middle.x - ButtonSide / 2, middle.y - ButtonSide / 2, ButtonSide, ButtonSide);
    if (buttonImage_) return context.drawImage(*buttonImage_, frame);
    context.setFillColor(ControlColors::tint());
    context.fillPath(CGPath::withEllipse(frame));
    CGPath arrow;
    arrow.moveTo({middle.x - 1.5, middle.y - 4});
    arrow.lineTo({middle.x + 2.5, middle.y});
    arrow.lineTo({middle.x - 1.5, middle.y + 4});
    context.setStrokeColor(UIColor::whiteColor());
    context.setLineWidth(2);
    context.setLineCap(CGLineCapRound);
    context.setLineJoin(CGLineJoinRound);
    context.strokePath(arrow);
}
