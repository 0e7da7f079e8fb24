#include "platform/scroll/UITableViewCell.h"

#include <algorithm>

#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr CGFloat margin = 10;
}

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

void UITableViewCell::setIndentationLevel(int level) {
    indentationLevel_ = level;
    setNeedsLayout();
}
void UITableViewCell::setIndentationWidth(CGFloat width) {
    indentationWidth_ = width;
    setNeedsLayout();
}

void UITableViewCell::setSelected(bool selected, bool) {
    selected_ = selected;
    setNeedsDisplay();
}
void UITableViewCell::setHighlighted(bool highlighted, bool) {
    highlighted_ = highlighted;
    setNeedsDisplay();
}

void UITableViewCell::layoutSubviews() {
    if (!contentView_) return;
    const CGSize size = contentView_->bounds().size;
    CGFloat left = margin + indentationWidth_ * indentationLevel_;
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
    if (!highlighted_ && !selected_) return;
    UIColor color = highlightColor_;
    if (color.isClear() && selectionStyle_ == UITableViewCellSelectionStyle::Blue)
        color = UIColor(0.75, 0.86, 0.97);
    if (color.isClear() && selectionStyle_ == UITableViewCellSelectionStyle::Gray)
        color = UIColor::colorWithWhite(0.85, 1);
    context.setFillColor(color);
    context.fillRect(bounds());
}
