#include "platform/dialogs/UIAlertView.h"

#include <algorithm>

#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/dialogs/StyledAlertView.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/CALayer.h"
#include "platform/views/Display.h"

namespace {

constexpr CGFloat boxWidth = 284;
constexpr CGFloat margin = 16;
constexpr CGFloat buttonHeight = 44;
const UIColor lines = UIColor::colorWithWhite(0.82, 1);

std::shared_ptr<UILabel> addText(UIView& box, const std::string& text, const UIFont& font, CGFloat top) {
    const auto label = std::make_shared<UILabel>(CGRect(margin, top, boxWidth - 2 * margin, 0));
    label->setText(text);
    label->setFont(font);
    label->setNumberOfLines(0);
    label->setLineBreakMode(UILineBreakModeWordWrap);
    label->setTextAlignment(UITextAlignmentCenter);
    label->setFrame(
        {margin, top, boxWidth - 2 * margin, label->sizeThatFits({boxWidth - 2 * margin, 0}).height});
    box.addSubview(label);
    return label;
}

void addLine(UIView& box, const CGRect& place) {
    const auto line = std::make_shared<UIView>(place);
    line->setBackgroundColor(lines);
    box.addSubview(line);
}

}  // namespace

UIAlertView::UIAlertView(const std::string& title, const std::string& message, Clicked clicked,
                         const std::string& cancelButtonTitle,
                         const std::vector<std::string>& otherButtonTitles)
    : title_(title), message_(message), clicked_(std::move(clicked)) {
    if (!cancelButtonTitle.empty()) buttons_.push_back(cancelButtonTitle);
    buttons_.insert(buttons_.end(), otherButtonTitles.begin(), otherButtonTitles.end());
}

UIAlertView::~UIAlertView() = default;

int UIAlertView::addButtonWithTitle(const std::string& title) {
    buttons_.push_back(title);
    return numberOfButtons() - 1;
}

std::shared_ptr<UIView> UIAlertView::makeBox() {
    const CGSize screen = Display::main().size();
    const auto box = std::make_shared<UIView>();
    box->setBackgroundColor(UIColor::colorWithWhite(0.98, 1));
    box->layer()->setCornerRadius(8);
    box->setClipsToBounds(true);

    CGFloat y = margin;
    if (!title_.empty())
        y += addText(*box, title_, UIFont::boldSystemFontOfSize(17), y)->frame().size.height + 6;
    // Two short titles stand side by side, more one above the other.
    const bool sideBySide = buttons_.size() == 2;
    const CGFloat rows = sideBySide ? 1 : static_cast<CGFloat>(buttons_.size());
    const CGFloat room = screen.height - 60 - y - margin - rows * buttonHeight;
    if (!message_.empty()) {
        const auto scroller = std::make_shared<UIScrollView>();
        const CGFloat height =
            addText(*scroller, message_, UIFont::systemFontOfSize(15), 0)->frame().size.height;
        scroller->setFrame({0, y, boxWidth, std::min(height, std::max(room, 40.0))});
        scroller->setContentSize({boxWidth, height});
        box->addSubview(scroller);
        y += scroller->frame().size.height;
    }
    y += margin;
    for (size_t i = 0; i < buttons_.size(); ++i) {
        const CGFloat width = sideBySide ? boxWidth / 2 : boxWidth;
        const CGRect place(sideBySide ? static_cast<CGFloat>(i) * width : 0, y, width, buttonHeight);
        const auto button = std::make_shared<UIButton>(place);
        button->setTitle(buttons_[i]);
        button->setTitleColor(UIColor(0, 0.4, 0.85));
        button->setTitleColor(UIColor(0, 0.25, 0.55), UIControlStateHighlighted);
        button->setFont(i == 0 ? UIFont::boldSystemFontOfSize(16) : UIFont::systemFontOfSize(16));
        button->addTarget(
            nullptr, [this, i](UIControl&) { dismissWithClickedButtonIndex(static_cast<int>(i), true); },
            UIControlEventTouchUpInside);
        box->addSubview(button);
        addLine(*box, {0, y, boxWidth, 1});
        if (sideBySide && i == 1) addLine(*box, {width, y, 1, buttonHeight});
        if (!sideBySide || i == 1) y += buttonHeight;
    }
    box->setFrame(
        {std::floor((screen.width - boxWidth) / 2), std::floor((screen.height - y) / 2), boxWidth, y});
    box->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                             UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
    return box;
}

void UIAlertView::show() {
    if (host_) return;
    host_ = std::make_shared<StyledAlertView>(CGRect({}, Display::main().size()));
    host_->setContainerView(makeBox());
    kept_ = shared_from_this();
    host_->show();
}

void UIAlertView::dismissWithClickedButtonIndex(int index, bool animated) {
    if (!host_) return;
    const auto self = std::exchange(kept_, nullptr);
    std::exchange(host_, nullptr)->dismissAnimated(animated);
    if (clicked_) clicked_(index);
}

int UIAlertView::askAndWait(const std::string& title, const std::string& message,
                            const std::vector<std::string>& buttonTitles) {
    int answer = -1;
    const auto alert = std::make_shared<UIAlertView>(
        title, message, [&answer](int index) { answer = index; }, "", buttonTitles);
    alert->show();
    RunLoop::main().runWhile([&answer] { return answer < 0; }, 1e7);
    alert->clicked_ = nullptr;
    return answer;
}
