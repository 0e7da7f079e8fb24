#include "platform/dialogs/ProgressIndicator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/controls/UIActivityIndicatorView.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/CALayer.h"

namespace {
constexpr double fadeTime = 0.3;
constexpr CGFloat room = 20;
constexpr CGFloat gap = 8;
constexpr CGFloat leastWidth = 100;
constexpr CGFloat buttonSide = 24;
}  // namespace

std::shared_ptr<ProgressIndicator> ProgressIndicator::showInView(const std::shared_ptr<UIView>& view,
                                                                 bool animated) {
    if (!view) return {};
    const auto indicator = std::make_shared<ProgressIndicator>(view->bounds());
    view->addSubview(indicator);
    indicator->show(animated);
    return indicator;
}

ProgressIndicator::ProgressIndicator(const CGRect& frame)
    : UIView(frame),
      box_(std::make_shared<UIView>()),
      wheel_(std::make_shared<UIActivityIndicatorView>(UIActivityIndicatorViewStyle::WhiteLarge)),
      picture_(std::make_shared<UIImageView>()),
      label_(std::make_shared<UILabel>()),
      button_(std::make_shared<UIButton>()) {
    setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    box_->setBackgroundColor(UIColor::colorWithARGB(0xff333b45));
    box_->layer()->setCornerRadius(10);
    box_->setUserInteractionEnabled(false);
    label_->setTextColor(UIColor::whiteColor());
    label_->setTextAlignment(UITextAlignmentCenter);
    label_->setNumberOfLines(0);
    label_->setLineBreakMode(UILineBreakModeTailTruncation);
    label_->setFont(UIFont::boldSystemFontOfSize(16));
    addSubview(box_);
    box_->addSubview(wheel_);
    box_->addSubview(picture_);
    box_->addSubview(label_);
    wheel_->startAnimating();
    button_->setBackgroundImage(UIImage::imageNamed("load_close.png"));
    button_->setBackgroundImage(UIImage::imageNamed("load_close_click.png"), UIControlStateHighlighted);
    button_->addTarget(
        this, [this](UIControl&) { cancel(); }, UIControlEventTouchUpInside);
    button_->setHidden(true);
    addSubview(button_);
    fade(false, 0);
}

void ProgressIndicator::setLabelText(const std::string& text) {
    label_->setText(text);
    setNeedsLayout();
}
void ProgressIndicator::setPicture(const std::string& name, bool hasWheel) {
    const auto image = name.empty() ? nullptr : UIImage::imageNamed(name);
    picture_->setImage(image);
    picture_->setFrame(CGRect(CGPoint(), image ? image->size() : CGSize()));
    wheel_->setHidden(image || !hasWheel);
    setNeedsLayout();
}

void ProgressIndicator::setCancelled(std::function<void()> cancelled, Cancel way) {
    cancelled_ = std::move(cancelled);
    button_->setHidden(!cancelled_ || way != Cancel::ByButton);
    setNeedsLayout();
}

void ProgressIndicator::setArea(const CGRect& area) {
    area_ = area;
    setNeedsLayout();
}

void ProgressIndicator::layoutSubviews() {
    const CGRect area = area_.isEmpty() ? bounds() : area_;
    const CGSize all = area.size;
    const CGSize available{std::max(80.0, all.width - 4 * room), 0};
    UIView& sign = wheel_->isHidden() ? static_cast<UIView&>(*picture_) : *wheel_;
    const CGSize signSize = sign.frame().size;
    CGSize text = label_->sizeThatFits(available);
    const CGFloat textTop = signSize.height + (signSize.height > 0 && text.height > 0 ? gap : 0);
    // The end of a text that is higher than the screen gives way to the button in the corner.
    text.height = std::min(text.height, std::max(0.0, all.height - textTop - 2 * room));
    const CGFloat width = std::max({leastWidth - 2 * room, signSize.width, text.width});
    const CGSize size{width + 2 * room, textTop + text.height + 2 * room};
    box_->setFrame(
        {{std::floor(area.center().x - size.width / 2), std::floor(area.center().y - size.height / 2)},
         size});
    sign.setFrame({{std::floor((size.width - signSize.width) / 2), room}, signSize});
    label_->setFrame({room, room + textTop, width, text.height});
    const CGRect box = box_->frame();
    button_->setFrame(
        {box.origin.x + box.size.width - buttonSide - 4, box.origin.y + 4, buttonSide, buttonSide});
}

void ProgressIndicator::show(bool animated) {
    fade(animated, 1);
}

void ProgressIndicator::hide(bool animated) {
    const auto self = shared_from_this();
    cancelled_ = nullptr;
    fade(animated, 0, [this, self](bool) {
        if (box_->alpha() == 0) removeFromSuperview();  // else it is shown again
    });
}

void ProgressIndicator::fade(bool animated, CGFloat alpha, Completion completion) {
    const auto change = [&] {
        box_->setAlpha(alpha);
        button_->setAlpha(alpha);
    };
    animateWithDuration(animated ? fadeTime : 0, change, std::move(completion));
}

bool ProgressIndicator::pointInside(CGPoint point, UIEvent* event) {
    return UIView::pointInside(point, event) &&
           (!letsTouchesThrough_ || (cancelled_ && box_->frame().contains(point)));
}

void ProgressIndicator::touchesEnded(const UITouchSet& touches, UIEvent&) {
    if (button_->isHidden() && box_->frame().contains(touches.front()->locationInView(this))) cancel();
}

void ProgressIndicator::cancel() {
    const auto self = shared_from_this();
    if (const auto cancelled = std::exchange(cancelled_, nullptr)) cancelled();
}
