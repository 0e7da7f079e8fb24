#include "html/view/maps/MarkBubbleView.h"

#include "conn/DeviceActions.h"
#include "os/base/Texts.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat Padding = 10;
constexpr CGFloat WidestText = 220;
constexpr CGFloat ButtonSide = 30;

CGSize fill(UILabel& label, const std::string& text, CGFloat top) {
    label.setText(text);
    const CGSize fitted = label.sizeThatFits({10'000, 10'000});
    const CGSize size{std::min(fitted.width, WidestText), fitted.height};
    label.setFrame({{Padding, top}, size});
    return size;
}

}  // namespace

MarkBubbleView::MarkBubbleView(const CGRect& frame)
    : UIView(frame),
      titleLabel_(std::make_shared<UILabel>()),
      detailLabel_(std::make_shared<UILabel>()),
      rightButton_(std::make_shared<UIButton>()) {
    setBackgroundColor(toUIColor(Palette::Surface));
    layer()->setCornerRadius(Palette::ControlRadius);
    titleLabel_->setFont(UIFont::systemFontOfSize(Palette::DetailSize));
    detailLabel_->setFont(UIFont::systemFontOfSize(Palette::CaptionSize));
    detailLabel_->setNumberOfLines(0);
    rightButton_->setTitle("›");
    rightButton_->setTitleColor(toUIColor(Palette::Accent));
    rightButton_->addTarget(
        this, [this](UIControl&) { makePhoneCall(); }, UIControlEventTouchUpInside);
    addSubview(titleLabel_);
    addSubview(detailLabel_);
    addSubview(rightButton_);
}

bool MarkBubbleView::showFromRect() {
    if (!infoDict) return false;
    std::string details = NSString::format(NSLocalizedString("map.address"), {infoDict->address});
    if (!infoDict->phone.empty())
        details += "\n" + NSString::format(NSLocalizedString("map.phone"), {infoDict->phone});
    const CGSize title = fill(*titleLabel_, infoDict->name, Padding);
    const CGSize detail = fill(*detailLabel_, details, title.height + 15);

    const CGFloat buttonLeft = std::max(title.width, detail.width) + 2 * Padding;
    const CGFloat height = title.height + detail.height + 35;
    rightButton_->setFrame({buttonLeft, height / 2 - 18, ButtonSide, ButtonSide});
    setFrame({frame().origin, {buttonLeft + ButtonSide + Padding, height}});
    return true;
}

void MarkBubbleView::makePhoneCall() {
    if (infoDict) Utils::makeCall(newString(infoDict->phone));
}
