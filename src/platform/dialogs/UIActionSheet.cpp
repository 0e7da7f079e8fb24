#include "platform/dialogs/UIActionSheet.h"

#include <algorithm>
#include <utility>

#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/dialogs/DialogBox.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/KeyAnswers.h"

namespace {
constexpr double slideTime = 0.3;
constexpr CGFloat buttonHeight = 46, gap = 8, margin = 10;
}  // namespace

UIActionSheet::UIActionSheet(const std::string& title, Clicked clicked, const std::string& cancelButtonTitle,
                             const std::string& destructiveButtonTitle,
                             const std::vector<std::string>& otherButtonTitles)
    : title_(title), clicked_(std::move(clicked)) {
    if (!destructiveButtonTitle.empty()) destructiveIndex_ = addButtonWithTitle(destructiveButtonTitle);
    buttons_.insert(buttons_.end(), otherButtonTitles.begin(), otherButtonTitles.end());
    if (!cancelButtonTitle.empty()) cancelIndex_ = addButtonWithTitle(cancelButtonTitle);
}

UIActionSheet::~UIActionSheet() = default;

int UIActionSheet::addButtonWithTitle(const std::string& title) {
    buttons_.push_back(title);
    return numberOfButtons() - 1;
}

std::shared_ptr<UIButton> UIActionSheet::makeButton(int index) {
    const auto button = std::make_shared<UIButton>(CGRect(), UIButtonType::RoundedRect);
    const DialogLook look;
    button->setFont(index == cancelIndex_ ? UIFont::boldSystemFontOfSize(look.messageSize)
                                          : UIFont::systemFontOfSize(look.messageSize));
    button->setTitleColor(UIColor::colorWithARGB(index == destructiveIndex_ ? look.danger : look.button));
    return button;
}

void UIActionSheet::build(UIView& view) {
    const CGRect all = view.bounds();
    layer_ = std::make_shared<UIView>(all);
    layer_->setBackgroundColor(UIColor(0, 0, 0, 0.4));
    layer_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    if (cancelIndex_ >= 0) {
        const auto outside = std::make_shared<UIControl>(all);
        outside->setAutoresizingMask(layer_->autoresizingMask());
        outside->addTarget(
            nullptr, [this](UIControl&) { dismissWithClickedButtonIndex(cancelIndex_, true); },
            UIControlEventTouchUpInside);
        layer_->addSubview(outside);
        KeyAnswers::set(*layer_, nullptr, [this] { dismissWithClickedButtonIndex(cancelIndex_, true); });
    }
    // With many buttons on a lying device it scrolls.
    const auto box = std::make_shared<UIScrollView>(CGRect(0, 0, all.size.width, 0));
    box_ = box;
    box_->setBackgroundColor(UIColor::colorWithWhite(0.93, 1));
    CGFloat y = margin;
    if (!title_.empty()) {
        const auto label = std::make_shared<UILabel>(CGRect(margin, y, all.size.width - 2 * margin, 20));
        label->setText(title_);
        label->setFont(UIFont::systemFontOfSize(13));
        label->setTextColor(UIColor::grayColor());
        label->setTextAlignment(UITextAlignmentCenter);
        box_->addSubview(label);
        y += 20 + gap;
    }
    const auto addButton = [&](int index) {
        const auto button = makeButton(index);
        button->setFrame(CGRect(margin, y, all.size.width - 2 * margin, buttonHeight));
        button->setTitle(buttons_[static_cast<size_t>(index)]);
        button->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
        button->addTarget(
            nullptr, [this, index](UIControl&) { dismissWithClickedButtonIndex(index, true); },
            UIControlEventTouchUpInside);
        box_->addSubview(button);
        y += buttonHeight + gap;
    };
    for (int i = 0; i < numberOfButtons(); ++i)
        if (i != cancelIndex_) addButton(i);
    if (cancelIndex_ >= 0 && cancelIndex_ < numberOfButtons()) addButton(cancelIndex_);
    box->setContentSize({0, y});
    box->setScrollEnabled(y > all.size.height);
    box_->setFrame({0, all.size.height, all.size.width, std::min(y, all.size.height)});
    box_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleTopMargin);
    layer_->addSubview(box_);
}

void UIActionSheet::showInView(const std::shared_ptr<UIView>& view) {
    if (!view || layer_) return;
    build(*view);
    view->addSubview(layer_);
    kept_ = shared_from_this();
    layer_->setAlpha(0);
    UIView::animateWithDuration(slideTime, [this] {
        layer_->setAlpha(1);
        box_->setFrame(box_->frame().offset(0, -box_->frame().size.height));
    });
}

void UIActionSheet::dismissWithClickedButtonIndex(int index, bool animated) {
    if (!layer_) return;
    const auto self = std::exchange(kept_, nullptr);
    const auto layer = std::exchange(layer_, nullptr);
    UIView::animateWithDuration(
        animated ? slideTime : 0,
        [&] {
            layer->setAlpha(0);
            box_->setFrame(box_->frame().offset(0, box_->frame().size.height));
        },
        [layer](bool) { layer->removeFromSuperview(); });
    if (clicked_) clicked_(index);
}
