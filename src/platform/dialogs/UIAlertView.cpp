#include "platform/dialogs/UIAlertView.h"

#include <algorithm>

#include "platform/animation/ViewAnimator.h"
#include "platform/controls/UITextField.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/DialogBox.h"
#include "platform/dialogs/StyledAlertView.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/Display.h"

static constexpr CGFloat FieldHeight = 36, FieldMargin = 8;

/// Those that are shown or wait for their turn.
static std::vector<UIAlertView*>& openAlerts() {
    static auto* const alerts = new std::vector<UIAlertView*>;
    return *alerts;
}

UIAlertView::UIAlertView(const std::string& title, const std::string& message, Clicked clicked,
                         const std::string& cancelButtonTitle,
                         const std::vector<std::string>& otherButtonTitles)
    : title_(title), message_(message), clicked_(std::move(clicked)), hasCancel_(!cancelButtonTitle.empty()) {
    if (hasCancel_) buttons_.push_back(cancelButtonTitle);
    buttons_.insert(buttons_.end(), otherButtonTitles.begin(), otherButtonTitles.end());
}

UIAlertView::~UIAlertView() = default;

std::shared_ptr<UIView> UIAlertView::makeBox() {
    DialogBox dialog{title_, message_, {}};
    if (field_) {
        dialog.field = std::make_shared<UIView>(field_->frame().inset(-FieldMargin, 0));
        dialog.field->setBackgroundColor(UIColor::colorWithWhite(0.95, 1));
        dialog.field->addSubview(field_);
        field_->setFrame({{FieldMargin, 0}, field_->frame().size});
        field_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
    }
    for (const std::string& title : buttons_) {
        const int index = static_cast<int>(dialog.buttons.size());
        dialog.buttons.push_back(
            {title, false, [this, index] { dismissWithClickedButtonIndex(index, true); }});
    }
    // As in the alerts of pages: what goes ahead comes first, and stands out.
    if (hasCancel_) std::ranges::rotate(dialog.buttons, dialog.buttons.begin() + 1);
    if (!dialog.buttons.empty()) dialog.buttons.front().isStrong = true;
    const auto box = dialog.makeView(Display::main().size());
    box->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin |
                             UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin);
    return box;
}

void UIAlertView::show() {
    if (host_) return;
    host_ = std::make_shared<StyledAlertView>(CGRect({}, Display::main().size()));
    host_->setContainerView(makeBox());
    kept_ = shared_from_this();
    openAlerts().push_back(this);
    host_->show();
}

void UIAlertView::dismissWithClickedButtonIndex(int index, bool animated) {
    if (!host_) return;
    const auto self = std::exchange(kept_, nullptr);
    std::erase(openAlerts(), this);
    answer_ = index;
    std::exchange(host_, nullptr)->dismissAnimated(animated);
    if (clicked_) clicked_(index);
}

void UIAlertView::dismissAll() {
    for (size_t left = openAlerts().size(); left > 0; --left)  // an answer may bring the next question
        if (!openAlerts().empty()) openAlerts().front()->dismissWithClickedButtonIndex(-1, false);
}

/// The script whose question was taken away goes on, and may have the next one.
static bool wasTakenAway = false;

/// A page that hears of the client's end may ask as well. The window has gone by then, and the client would
/// wait for the answer out of sight.
static bool isNobodyToAsk() {
    return wasTakenAway || UIApplication::sharedApplication().hasEnded();
}

int UIAlertView::askAndWait(const std::string& title, const std::string& message,
                            const std::vector<std::string>& buttonTitles, std::string* text) {
    if (isNobodyToAsk()) return -1;
    const auto alert = std::make_shared<UIAlertView>(title, message, nullptr, "", buttonTitles);
    if (text) {
        alert->field_ = std::make_shared<UITextField>(CGRect(0, 0, 0, FieldHeight));
        alert->field_->setText(*text);
    }
    const ViewAnimator::Pause outsideOfBlocks;
    alert->show();
    if (text) alert->field_->becomeFirstResponder();
    const int answer = alert->waitForAnswer();
    if (text) *text = alert->field_->text();
    return answer;
}

int UIAlertView::askOnceAndWait(const std::string& key, const std::string& message,
                                const std::vector<std::string>& buttonTitles) {
    if (isNobodyToAsk()) return -1;
    const ViewAnimator::Pause outsideOfBlocks;
    const auto same = std::ranges::find(openAlerts(), key, &UIAlertView::key_);
    if (same != openAlerts().end()) return (*same)->waitForAnswer();
    const auto alert = std::make_shared<UIAlertView>("", message, nullptr, "", buttonTitles);
    alert->key_ = key;
    alert->show();
    return alert->waitForAnswer();
}

int UIAlertView::waitForAnswer() {
    const auto self = shared_from_this();
    const auto isOpen = [this] {
        while (host_ && whileAsking) whileAsking();
        return host_ != nullptr;
    };
    RunLoop::main().runWhile(isOpen, 1e7);
    if (answer_ < 0) {
        wasTakenAway = true;
        RunLoop::main().post([] { wasTakenAway = false; });
    }
    return answer_;
}
