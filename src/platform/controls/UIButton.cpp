#include "platform/controls/UIButton.h"

#include <algorithm>

#include "platform/controls/ControlColors.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

UIButton::UIButton(const CGRect& frame, UIButtonType type)
    : UIControl(frame),
      titleLabel_(std::make_shared<UILabel>()),
      imageView_(std::make_shared<UIImageView>()),
      type_(type) {
    titleLabel_->setFont(UIFont::systemFontOfSize(type == UIButtonType::RoundedRect ? 15 : 18));
    titleLabel_->setLineBreakMode(UILineBreakModeMiddleTruncation);
    addSubview(imageView_);
    addSubview(titleLabel_);
    UIButton::stateChanged();
}

void UIButton::setTitle(const std::string& title) {
    titleLabel_->setText(title);
    setNeedsLayout();
}
const std::string& UIButton::currentTitle() const {
    return titleLabel_->text();
}
void UIButton::setTitleColor(const UIColor& color, unsigned state) {
    looks_[state].titleColor = color;
    stateChanged();
}
void UIButton::setImage(const std::shared_ptr<UIImage>& image, unsigned state) {
    looks_[state].image = image;
    stateChanged();
}
void UIButton::setBackgroundImage(const std::shared_ptr<UIImage>& image, unsigned state) {
    looks_[state].background = image;
    stateChanged();
}

/// What the state sets, else what the normal one does.
template <class Part>
static auto partFor(const auto& looks, unsigned state, Part part) {
    for (const unsigned wanted : {state, unsigned{UIControlStateNormal}})
        if (const auto look = looks.find(wanted); look != looks.end() && look->second.*part)
            return look->second.*part;
    return std::decay_t<decltype(looks.begin()->second.*part)>();
}

void UIButton::setFont(const UIFont& font) {
    titleLabel_->setFont(font);
    setNeedsLayout();
}

void UIButton::stateChanged() {
    const unsigned now = state();
    const UIColor plain = type_ == UIButtonType::RoundedRect ? UIColor(0.2, 0.3, 0.5) : UIColor::whiteColor();
    titleLabel_->setTextColor(partFor(looks_, now, &Look::titleColor).value_or(plain));
    imageView_->setImage(partFor(looks_, now, &Look::image));
    const auto own = looks_.find(now);
    const bool hasOwnImage = own != looks_.end() && own->second.image;
    imageView_->setAlpha(now != UIControlStateNormal && !hasOwnImage ? 0.5 : 1);
    setNeedsLayout();
    setNeedsDisplay();
}

/// Picture and title side by side, aligned together.
void UIButton::layoutSubviews() {
    const CGRect room = bounds();
    const auto& image = imageView_->image();
    CGSize picture = image ? image->size() : CGSize();
    if (picture.width > room.size.width || picture.height > room.size.height) {
        const CGFloat scale = std::min(room.size.width / picture.width, room.size.height / picture.height);
        picture = {picture.width * std::max(scale, 0.0), picture.height * std::max(scale, 0.0)};
    }
    CGSize title = titleLabel_->sizeThatFits({});
    title.width = std::clamp(title.width, 0.0, std::max(0.0, room.size.width - picture.width));
    const CGFloat free = room.size.width - picture.width - title.width;
    const CGFloat left = room.origin.x + free / 2;
    const CGFloat middle = room.center().y;
    imageView_->setFrame({left, middle - picture.height / 2, picture.width, picture.height});
    titleLabel_->setFrame({left + picture.width, middle - title.height / 2, title.width, title.height});
}

void UIButton::drawRect(const CGRect&, CGContext& context) {
    if (const auto background = partFor(looks_, state(), &Look::background))
        return context.drawImage(*background, bounds(), isEnabled() ? 1 : 0.5);
    if (type_ != UIButtonType::RoundedRect) return;
    const CGPath shape = CGPath::withRoundedRect(bounds().inset(0.5, 0.5), 8);
    context.setFillColor(isHighlighted() ? UIColor(0.8, 0.86, 0.95) : UIColor::whiteColor());
    context.setStrokeColor(ControlColors::idle());
    context.drawPath(shape, CGPathFillStroke);
}
