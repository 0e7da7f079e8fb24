#include "platform/controls/UISearchBar.h"

#include "platform/controls/ControlColors.h"
#include "platform/controls/UIButton.h"
#include "platform/device/NSBundle.h"
#include "platform/graphics/CGContext.h"
#include "platform/loop/RunLoop.h"

namespace {
constexpr CGFloat barHeight = 44;
constexpr CGFloat margin = 8;
constexpr CGFloat glassWidth = 30;
constexpr CGFloat cancelWidth = 64;
}  // namespace

UISearchBar::UISearchBar(const CGRect& frame)
    : UIView(frame), field_(std::make_shared<UITextField>()), cancel_(std::make_shared<UIButton>()) {
    setBackgroundColor(UIColor::whiteColor());
    field_->setFont(UIFont::systemFontOfSize(15));
    field_->setClearButtonMode(UITextFieldViewMode::WhileEditing);
    field_->setDelegate(this);
    addSubview(field_);
    cancel_->setTitle(NSLocalizedString("programs.cancel"));
    cancel_->setFont(field_->font());
    cancel_->setTitleColor(ControlColors::tint());
    cancel_->setHidden(true);
    cancel_->addTarget(
        this,
        [this](UIControl&) {
            if (delegate_) delegate_->searchBarCancelButtonClicked(*this);
        },
        UIControlEventTouchUpInside);
    addSubview(cancel_);
}

void UISearchBar::setText(const std::string& text) {
    field_->setText(reported_ = text);
}

void UISearchBar::setShowsCancelButton(bool shows) {
    cancel_->setHidden(!shows);
    setNeedsLayout();
    setNeedsDisplay();
}

CGRect UISearchBar::well() const {
    CGRect area = bounds().inset(margin, 6);
    if (!cancel_->isHidden()) area.size.width -= cancelWidth;
    return area;
}

void UISearchBar::layoutSubviews() {
    const CGRect area = well();
    field_->setFrame(
        {area.origin.x + glassWidth, area.origin.y, area.size.width - glassWidth, area.size.height});
    cancel_->setFrame({area.right(), 0, cancelWidth + margin, bounds().size.height});
}

void UISearchBar::drawRect(const CGRect&, CGContext& context) {
    const CGRect area = well();
    context.setFillColor(ControlColors::well());
    context.fillPath(CGPath::withRoundedRect(area, 8));
    const CGPoint lens{area.origin.x + 14, area.center().y - 1};
    CGPath glass = CGPath::withEllipse({lens.x - 5, lens.y - 5, 10, 10});
    glass.moveTo({lens.x + 4, lens.y + 4});
    glass.lineTo({lens.x + 8, lens.y + 8});
    context.setStrokeColor(ControlColors::caption());
    context.setLineWidth(1.5);
    context.setLineCap(CGLineCapRound);
    context.strokePath(glass);
}

void UISearchBar::textFieldDidBeginEditing(UITextField&) {
    if (delegate_) delegate_->searchBarTextDidBeginEditing(*this);
}

bool UISearchBar::textFieldShouldChangeCharactersInRange(UITextField&, NSRange, const std::string&) {
    return reportChangeSoon();
}

bool UISearchBar::textFieldShouldReturn(UITextField&) {
    if (delegate_) delegate_->searchBarSearchButtonClicked(*this);
    return true;
}

bool UISearchBar::reportChangeSoon() {
    RunLoop::main().callAfter(0, this, [this] {
        if (text() == reported_) return;
        reported_ = text();
        if (delegate_) delegate_->searchBarTextDidChange(*this, std::string(reported_));
    });
    return true;
}
