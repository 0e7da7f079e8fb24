#include "Classes/common/Row.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "platform/controls/UISwitch.h"
#include "platform/controls/UITextField.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr CGFloat Margin = Palette::Margin;
constexpr CGFloat TileSize = 32;
constexpr CGFloat Gap = 12;
constexpr CGFloat ArrowSize = 16;
constexpr CGFloat Padding = 9;  // above and below the texts
constexpr CGFloat FieldRowHeight = 56;
}  // namespace

Row::Row(const std::string& title, Icon icon)
    : title_(Look::label(Look::Text::Body, title, 0)),
      detail_(Look::label(Look::Text::Caption, {}, 0)),
      value_(Look::label(Look::Text::Detail, {}, 0)) {
    for (const auto& label : {title_, detail_, value_}) addSubview(label);
    if (icon == Icon::None) return;
    icon_ = std::make_shared<IconView>(icon, Look::color(Palette::Accent), TileSize);
    icon_->setTile(Look::color(Palette::AccentTint), Palette::ControlRadius);
    addSubview(icon_);
}

void Row::setDetail(const std::string& detail) {
    detail_->setText(detail);
    Look::resized(*this);
}

void Row::setValue(const std::string& value) {
    value_->setText(value);
    Look::resized(*this);
}

void Row::setAccessory(const std::shared_ptr<UIView>& view) {
    if (accessory_) accessory_->removeFromSuperview();
    accessory_ = view;
    if (view) addSubview(view);
    Look::resized(*this);
}

void Row::setArrow(Icon arrow) {
    arrow_ = arrow;
    setNeedsLayout();
    setNeedsDisplay();
}

Row::Places Row::placesAt(CGFloat width) const {
    const CGFloat left = Margin + (icon_ ? TileSize + Gap : 0);
    const CGFloat end = accessory_                            ? accessory_->frame().size.width + Gap
                        : hasAction() && arrow_ != Icon::None ? ArrowSize + 2
                                                              : 0;
    const CGFloat room = std::max(1.0, width - Margin - end - left);
    const CGFloat valueWidth = value_->text().empty() ? 0 : value_->sizeThatFits({}).width + 1;
    const bool valueFits = valueWidth == 0 || title_->sizeThatFits({}).width + Gap + valueWidth <= room;
    const CGFloat textWidth = valueFits && valueWidth > 0 ? room - valueWidth - Gap : room;

    Places places;
    const CGFloat title = Look::heightOf(*title_, textWidth), detail = Look::heightOf(*detail_, textWidth);
    const CGFloat value = valueFits ? 0 : Look::heightOf(*value_, room);
    const CGFloat texts = title + (detail > 0 ? detail + 2 : 0) + (value > 0 ? value + 2 : 0);
    places.height = std::max(Height, texts + 2 * Padding);
    const CGFloat top = std::floor((places.height - texts) / 2);
    places.title = {left, top, textWidth, title};
    places.detail = {left, top + title + 2, textWidth, detail};
    places.value = valueFits ? CGRect(left + room - valueWidth, 0, valueWidth, places.height)
                             : CGRect(left, top + texts - value, room, value);
    return places;
}

CGSize Row::sizeThatFits(CGSize available) const {
    return {available.width, placesAt(available.width).height};
}

void Row::layoutSubviews() {
    const CGRect all = bounds();
    const Places places = placesAt(all.size.width);
    const CGFloat extra = std::floor((all.size.height - places.height) / 2);
    title_->setFrame(places.title.offset(0, extra));
    detail_->setFrame(places.detail.offset(0, extra));
    value_->setFrame(places.value.offset(0, extra));
    const auto place = [&](UIView& view, CGFloat x) {
        view.setFrame({{x, std::floor((all.size.height - view.frame().size.height) / 2)}, view.frame().size});
    };
    if (icon_) place(*icon_, Margin);
    if (accessory_) place(*accessory_, all.right() - Margin - accessory_->frame().size.width);
}

void Row::drawRect(const CGRect&, CGContext& context) {
    if (!hasAction()) return;
    if (isHighlighted()) {
        context.setFillColor(Look::color(Palette::AccentTint));
        context.fillRect(bounds());
    }
    const CGRect place(bounds().right() - Margin - ArrowSize + 4, 0, ArrowSize, bounds().size.height);
    if (!accessory_) drawIcon(context, arrow_, place, Look::color(Palette::DisabledText));
}

void Row::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    const auto self = shared_from_this();
    UIView* top = this;
    while (top->superview()) top = top->superview();
    top->endEditing(true);
    TapControl::touchesEnded(touches, event);
}

// ---- With a switch

SwitchRow::SwitchRow(const std::string& title, bool on) : Row(title), switch_(std::make_shared<UISwitch>()) {
    switch_->setOn(on);
    switch_->setOnTintColor(Look::color(Palette::Accent));
    setAccessory(switch_);
    // The words belong to the switch.
    const auto flip = [this](UIControl&) {
        if (!switch_->isEnabled()) return;
        switch_->setOn(!switch_->isOn(), true);
        switch_->sendActionsForControlEvents(UIControlEventValueChanged);
    };
    addTarget(this, flip, UIControlEventTouchUpInside);
}

// ---- With a field

FieldRow::FieldRow(const std::string& caption, const std::string& text, const std::string& placeholder)
    : caption_(Look::label(Look::Text::Caption, caption)), field_(std::make_shared<UITextField>()) {
    field_->setText(text);
    field_->setPlaceholder(placeholder);
    field_->setFont(Look::font(Look::Text::Body));
    field_->setTextColor(Look::color(Palette::Text));
    field_->setClearButtonMode(UITextFieldViewMode::WhileEditing);
    addSubview(caption_);
    addSubview(field_);
    onTap(this, [this] { field_->becomeFirstResponder(); });
}

CGSize FieldRow::sizeThatFits(CGSize available) const {
    return {available.width, FieldRowHeight};
}

void FieldRow::layoutSubviews() {
    const CGFloat width = bounds().size.width - 2 * Margin;
    caption_->setFrame({Margin, 7, width, 17});
    field_->setFrame({Margin, 23, width, 28});
}
