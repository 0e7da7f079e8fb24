#include "Classes/common/ActionButton.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/screens/UIViewController.h"

namespace {

constexpr CGFloat CompactHeight = 32;
constexpr CGFloat IconSize = 18;
constexpr CGFloat IconGap = 5;
// The arrow of "Back" has the picture and the place that it has in the title bars of pages.
constexpr CGFloat BackSlot = 32, BackRoom = 19;

struct Colors {
    unsigned text, fill, pressedFill;
};

Colors colorsOf(ActionButton::Kind kind, bool enabled) {
    using enum ActionButton::Kind;
    constexpr unsigned DangerTint = 0xfffbeceb, DangerPressed = 0xfff5d3d1, TintPressed = 0xffcfe0f8;
    if (kind == OnAccent) return {enabled ? Palette::OnAccent : 0x80ffffff, 0, 0x26000000};
    const bool isPlain = kind == Plain;
    if (!enabled) return {Palette::DisabledText, isPlain ? 0 : Palette::DisabledSurface, 0};
    if (kind == Primary) return {Palette::OnAccent, Palette::Accent, Palette::AccentPressed};
    if (kind == Danger) return {Palette::Danger, DangerTint, DangerPressed};
    return {Palette::Accent, isPlain ? 0 : Palette::AccentTint, TintPressed};
}

}  // namespace

ActionButton::ActionButton(Kind kind, const std::string& title, Icon icon)
    : kind_(kind),
      icon_(icon),
      label_(Look::label(kind == Kind::OnAccent ? Look::Text::Body : Look::Text::Strong, title)) {
    addSubview(label_);
    stateChanged();
    sizeToFit();
}

void ActionButton::setTitle(const std::string& title) {
    // Another word does another thing, which the second tap of a double tap doesn't mean.
    if (title != label_->text()) UIViewController::addSuddenArrival();
    label_->setText(title);
    setNeedsLayout();
    setNeedsDisplay();
}

void ActionButton::setCompact() {
    compact_ = true;
    label_->setFont(label_->font().fontWithSize(Palette::DetailSize));
    sizeToFit();
}

void ActionButton::stateChanged() {
    label_->setTextColor(Look::color(colorsOf(kind_, isEnabled()).text));
    setNeedsDisplay();
}

CGFloat ActionButton::iconRoom() const {
    if (icon_ == Icon::Back) return BackRoom;
    return icon_ == Icon::None ? 0 : IconSize + IconGap;
}

CGSize ActionButton::sizeThatFits(CGSize) const {
    const CGFloat margin = kind_ == Kind::OnAccent ? Palette::Gap : compact_ ? 12 : 24;
    return {label_->sizeThatFits({}).width + iconRoom() + 2 * margin,
            compact_ ? CompactHeight : Palette::TouchHeight};
}

void ActionButton::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat width = std::min(label_->sizeThatFits({}).width + 1, size.width - iconRoom());
    label_->setFrame({std::floor((size.width - width + iconRoom()) / 2), 0, width, size.height});
}

void ActionButton::drawRect(const CGRect&, CGContext& context) {
    const Colors colors = colorsOf(kind_, isEnabled());
    context.setFillColor(Look::color(isHighlighted() ? colors.pressedFill : colors.fill));
    const CGRect area = kind_ == Kind::OnAccent ? bounds().inset(0, 5) : bounds();
    context.fillPath(CGPath::withRoundedRect(area, Palette::ControlRadius));
    if (icon_ == Icon::None) return;
    if (icon_ == Icon::Back) {
        static const auto arrow = UIImage::imageNamed("titlebar_back.png");
        if (arrow) arrow->drawInRect(context, {0, (bounds().size.height - BackSlot) / 2, BackSlot, BackSlot});
        return;
    }
    const CGRect place(label_->frame().origin.x - iconRoom(), 0, IconSize, bounds().size.height);
    drawIcon(context, icon_, place, Look::color(colors.text));
}

// ---- Side by side

ButtonRow::ButtonRow(CGFloat gap) : gap_(gap) {}

std::shared_ptr<ActionButton> ButtonRow::add(ActionButton::Kind kind, const std::string& title, Icon icon) {
    const auto button = std::make_shared<ActionButton>(kind, title, icon);
    addSubview(button);
    setNeedsLayout();
    return button;
}

CGSize ButtonRow::sizeThatFits(CGSize available) const {
    return {available.width, Palette::TouchHeight};
}

void ButtonRow::layoutSubviews() {
    const CGFloat step = (bounds().size.width + gap_) / std::max(1, subviewCount());
    for (int i = 0; i < subviewCount(); ++i)
        subviewAt(i)->setFrame({std::round(i * step), 0, std::round(step - gap_), bounds().size.height});
}
