#include "platform/scroll/UITableViewCell.h"

#include <algorithm>

#include "platform/controls/ControlColors.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/device/NSBundle.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr CGFloat margin = 10;
constexpr CGFloat signWidth = 30;
constexpr CGFloat deleteWidth = 76;
}  // namespace

UITableViewCell::UITableViewCell(UITableViewCellStyle style, const std::string& reuseIdentifier)
    : UIView({0, 0, 320, 44}), style_(style), reuseIdentifier_(reuseIdentifier) {}

const std::shared_ptr<UIView>& UITableViewCell::contentView() {
    if (!contentView_) {
        contentView_ = std::make_shared<UIView>(bounds());
        contentView_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
        insertSubview(contentView_, 0);
    }
    return contentView_;
}

const std::shared_ptr<UILabel>& UITableViewCell::textLabel() {
    if (!textLabel_) {
        textLabel_ = std::make_shared<UILabel>();
        textLabel_->setFont(UIFont::boldSystemFontOfSize(style_ == UITableViewCellStyle::Subtitle ? 18 : 17));
        contentView()->addSubview(textLabel_);
    }
    return textLabel_;
}

const std::shared_ptr<UILabel>& UITableViewCell::detailTextLabel() {
    if (!detailTextLabel_) {
        detailTextLabel_ = std::make_shared<UILabel>();
        detailTextLabel_->setFont(UIFont::systemFontOfSize(14));
        detailTextLabel_->setTextColor(UIColor::grayColor());
        contentView()->addSubview(detailTextLabel_);
    }
    return detailTextLabel_;
}

const std::shared_ptr<UIImageView>& UITableViewCell::imageView() {
    if (!imageView_) {
        imageView_ = std::make_shared<UIImageView>();
        imageView_->setContentMode(UIViewContentMode::ScaleAspectFit);
        contentView()->addSubview(imageView_);
    }
    return imageView_;
}

void UITableViewCell::setSelected(bool selected, bool) {
    selected_ = selected;
    setNeedsDisplay();
}
void UITableViewCell::setHighlighted(bool highlighted, bool) {
    highlighted_ = highlighted;
    setNeedsDisplay();
}

void UITableViewCell::setAccessoryType(UITableViewCellAccessoryType type) {
    accessoryType_ = type;
    makeRoomAtRight();
}

void UITableViewCell::showDeleteButton(const Weakable* target, std::function<void()> action) {
    if (deleteButton_) std::exchange(deleteButton_, nullptr)->removeFromSuperview();
    if (action) {
        const auto button = std::make_shared<UIButton>();
        button->setTitle(NSLocalizedString("screens.delete"));
        button->setFont(UIFont::systemFontOfSize(16));
        button->setTitleColor(UIColor::whiteColor());
        button->setBackgroundColor(ControlColors::destructive());
        button->addTarget(
            target, [action = std::move(action)](UIControl&) { action(); }, UIControlEventTouchUpInside);
        addSubview(deleteButton_ = button);
    }
    makeRoomAtRight();
}

void UITableViewCell::makeRoomAtRight() {
    const CGFloat room = deleteButton_                                          ? deleteWidth
                         : accessoryType_ != UITableViewCellAccessoryType::None ? signWidth
                                                                                : 0;
    contentView()->setFrame({0, 0, bounds().size.width - room, bounds().size.height});
    setNeedsLayout();
    setNeedsDisplay();
}

void UITableViewCell::drawAccessory(CGContext& context) const {
    if (accessoryType_ == UITableViewCellAccessoryType::None || deleteButton_) return;
    const CGPoint at{bounds().right() - signWidth / 2 - 4, bounds().center().y};
    const bool isTick = accessoryType_ == UITableViewCellAccessoryType::Checkmark;
    CGPath sign;
    sign.moveTo(isTick ? CGPoint{at.x - 6, at.y} : CGPoint{at.x - 2, at.y - 5});
    sign.lineTo(isTick ? CGPoint{at.x - 2, at.y + 4} : CGPoint{at.x + 3, at.y});
    sign.lineTo(isTick ? CGPoint{at.x + 6, at.y - 5} : CGPoint{at.x - 2, at.y + 5});
    context.setStrokeColor(isTick ? ControlColors::tint() : ControlColors::idle());
    context.setLineWidth(2);
    context.setLineCap(CGLineCapRound);
    context.setLineJoin(CGLineJoinRound);
    context.strokePath(sign);
}

void UITableViewCell::layoutSubviews() {
    const CGRect all = bounds();
    if (deleteButton_) deleteButton_->setFrame({all.right() - deleteWidth, 0, deleteWidth, all.size.height});
    if (!contentView_) return;
    const CGSize size = contentView_->bounds().size;
    CGFloat left = margin;
    if (imageView_ && imageView_->image()) {
        const CGSize picture = imageView_->image()->size();
        const CGFloat height = std::min(picture.height, size.height - 2);
        const CGFloat width = picture.height > 0 ? picture.width * height / picture.height : 0;
        imageView_->setFrame({left, (size.height - height) / 2, width, height});
        left += width + margin;
    }
    const CGFloat width = std::max(0.0, size.width - left - margin);
    if (!textLabel_) return;
    const bool twoLines =
        style_ == UITableViewCellStyle::Subtitle && detailTextLabel_ && !detailTextLabel_->text().empty();
    if (!twoLines) return textLabel_->setFrame({left, 0, width, size.height});
    const CGFloat first = textLabel_->font().lineHeight(), second = detailTextLabel_->font().lineHeight();
    const CGFloat top = (size.height - first - second) / 2;
    textLabel_->setFrame({left, top, width, first});
    detailTextLabel_->setFrame({left, top + first, width, second});
}

void UITableViewCell::drawRect(const CGRect&, CGContext& context) {
    if (!highlighted_ && !selected_) return drawAccessory(context);
    UIColor color = highlightColor_;
    if (color.isClear() && selectionStyle_ == UITableViewCellSelectionStyle::Blue)
        color = UIColor(0.75, 0.86, 0.97);
    if (color.isClear() && selectionStyle_ == UITableViewCellSelectionStyle::Gray)
        color = UIColor::colorWithWhite(0.85, 1);
    context.setFillColor(color);
    context.fillRect(bounds());
    drawAccessory(context);
}
