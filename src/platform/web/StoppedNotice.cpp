#include "platform/web/StoppedNotice.h"

#include <algorithm>

#include "platform/controls/ControlColors.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/device/NSBundle.h"

static constexpr CGFloat Margin = 16, TextSize = 16, ButtonHeight = 44;

StoppedNotice::StoppedNotice(const CGRect& frame, std::function<void()> loadAgain)
    : UIView(frame), text_(std::make_shared<UILabel>()), button_(std::make_shared<UIButton>()) {
    setBackgroundColor(UIColor::whiteColor());
    setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    text_->setText(NSLocalizedString("web.stopped"));
    text_->setFont(UIFont::systemFontOfSize(TextSize));
    text_->setTextColor(ControlColors::caption());
    text_->setTextAlignment(UITextAlignmentCenter);
    text_->setNumberOfLines(0);
    text_->setLineBreakMode(UILineBreakModeWordWrap);
    button_->setTitle(NSLocalizedString("web.loadagain"));
    button_->setFont(UIFont::systemFontOfSize(TextSize));
    button_->setTitleColor(ControlColors::tint());
    button_->addTarget(
        this,
        [this, loadAgain = std::move(loadAgain)](UIControl&) {
            const auto self = shared_from_this();  // it goes with this call
            loadAgain();
        },
        UIControlEventTouchUpInside);
    addSubview(text_);
    addSubview(button_);
}

void StoppedNotice::layoutSubviews() {
    const CGSize room = bounds().size;
    const CGFloat width = std::max(0.0, room.width - 2 * Margin);
    const CGFloat height = text_->sizeThatFits({width, 0}).height;
    const CGFloat top = std::max(0.0, (room.height - height - ButtonHeight) / 2);
    text_->setFrame({Margin, top, width, height});
    button_->setFrame({Margin, top + height, width, ButtonHeight});
}
