#include "platform/dialogs/DialogBox.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/CALayer.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/TouchDispatcher.h"

namespace {

constexpr CGFloat Margin = 16;  // around the box
constexpr CGFloat Indent = 20;  // around its texts
constexpr CGFloat MostWidth = 380;

/// Added at the top of a view that is as wide as the box.
std::shared_ptr<UILabel> addText(UIView& parent, const std::string& text, const UIFont& font, unsigned colour,
                                 int lines) {
    const CGFloat width = parent.bounds().size.width - 2 * Indent;
    const auto label = std::make_shared<UILabel>();
    label->setText(text);
    label->setFont(font);
    label->setTextColor(UIColor::colorWithARGB(colour));
    label->setNumberOfLines(lines);
    if (lines == 0) label->setLineBreakMode(UILineBreakModeWordWrap);
    label->setTextAlignment(UITextAlignmentCenter);
    label->setFrame({Indent, 0, width, std::ceil(label->sizeThatFits({width, 0}).height)});
    parent.addSubview(label);
    return label;
}

std::shared_ptr<UIView> addPlain(UIView& box, const CGRect& place, unsigned colour) {
    const auto view = std::make_shared<UIView>(place);
    view->setBackgroundColor(UIColor::colorWithARGB(colour));
    box.addSubview(view);
    return view;
}

/// Keys read what only tells something, and Escape takes back a question. None agrees to one: who is typing,
/// or strikes twice, would lose what it asks about.
void takeKeys(const UIView& box, const std::vector<DialogBox::Button>& buttons) {
    const auto weak =
        std::ranges::find(buttons.rbegin(), buttons.rend(), false, &DialogBox::Button::isStrong);
    KeyAnswers::set(
        box,
        [isQuestion = buttons.size() > 1,
         action = (weak == buttons.rend() ? buttons.back() : *weak).action](const std::string& key) {
            const bool isAnswer = key == "Escape" || (key == "Return" && !isQuestion);
            if (isAnswer) action();
            return isAnswer || !UIResponder::firstResponder();
        },
        true);
}

void addButton(UIView& box, const CGRect& place, const DialogBox::Button& from, const DialogLook& look) {
    const auto button = std::make_shared<UIButton>(place);
    button->setTitle(from.title);
    button->setFont(from.isStrong ? UIFont::boldSystemFontOfSize(look.messageSize)
                                  : UIFont::systemFontOfSize(look.messageSize));
    button->setTitleColor(UIColor::colorWithARGB(look.button));
    button->setTitleColor(UIColor::colorWithARGB(look.pressedButton), UIControlStateHighlighted);
    const auto paintWith = [](unsigned colour) {
        return [colour](UIControl& sender) { sender.setBackgroundColor(UIColor::colorWithARGB(colour)); };
    };
    paintWith(look.buttonGround)(*button);
    button->addTarget(nullptr, paintWith(look.pressedButtonGround), UIControlEventTouchDown);
    button->addTarget(nullptr, paintWith(look.buttonGround),
                      UIControlEventTouchUpInside | UIControlEventTouchUpOutside | UIControlEventTouchCancel);
    button->addTarget(
        nullptr, [action = from.action](UIControl&) { action(); }, UIControlEventTouchUpInside);
    box.addSubview(button);
}

}  // namespace

std::shared_ptr<UIView> DialogBox::makeView(CGSize screen) const {
    const CGFloat width = std::min(screen.width - 2 * Margin, MostWidth),
                  buttonHeight = DialogLook::ButtonHeight;
    const auto box = std::make_shared<UIView>(CGRect(0, 0, width, 0));
    box->setBackgroundColor(UIColor::colorWithARGB(look.box));
    box->layer()->setCornerRadius(look.radius);
    box->setClipsToBounds(true);

    CGFloat y = Indent;
    if (!title.empty()) {
        const auto band = addPlain(*box, {0, 0, width, 0}, look.titleBand);
        const auto label = addText(*band, title, UIFont::boldSystemFontOfSize(look.titleSize), look.title, 2);
        const CGFloat above = look.titleBand ? 12 : Indent, below = look.titleBand ? 12 : 8;
        label->setFrame(label->frame().offset(0, above));
        band->setFrame({0, 0, width, label->frame().bottom() + below});
        y = band->frame().bottom() + (look.titleBand ? Indent : 0);
    }
    const bool sideBySide = buttons.size() == 2;
    const CGFloat foot = buttonHeight * (sideBySide ? 1 : static_cast<CGFloat>(buttons.size()));
    const CGFloat fieldHeight = field ? field->frame().size.height + Indent / 2 : 0;
    if (!message.empty()) {
        const auto scroller = std::make_shared<UIScrollView>(CGRect(0, y, width, 0));
        const CGFloat height =
            addText(*scroller, message, UIFont::systemFontOfSize(look.messageSize), look.message, 0)
                ->frame()
                .size.height;
        const CGFloat room = screen.height - 2 * Margin - y - Indent - foot - fieldHeight;
        scroller->setFrame({0, y, width, std::min(height, std::max(room, 40.0))});
        scroller->setContentSize({width, height});
        box->addSubview(scroller);
        y = scroller->frame().bottom();
    }
    if (field) {
        field->setFrame({Indent, y + Indent / 2, width - 2 * Indent, field->frame().size.height});
        box->addSubview(field);
        y = field->frame().bottom();
    }
    y += Indent;

    // The first answer counts: a finger may still lie on another button.
    std::vector<Button> answers = buttons;
    for (const auto isAnswered = std::make_shared<bool>(false); Button & button : answers)
        button.action = [isAnswered, action = std::move(button.action)] {
            // Nobody has read it yet who still taps for what has brought it.
            if (!TouchDispatcher::goesOnTapping() && !std::exchange(*isAnswered, true)) action();
        };
    for (size_t i = 0; i < answers.size(); ++i) {
        const CGFloat index = static_cast<CGFloat>(i);
        const CGRect place = sideBySide ? CGRect(index * width / 2, y, width / 2, buttonHeight)
                                        : CGRect(0, y + index * buttonHeight, width, buttonHeight);
        addButton(*box, place, answers[i], look);
        addPlain(*box, {place.origin, {place.size.width, 1}}, look.lines);
    }
    if (sideBySide) addPlain(*box, {width / 2, y + 1, 1, buttonHeight - 1}, look.lines);
    y += foot;
    if (!answers.empty()) takeKeys(*box, answers);
    box->setFrame({std::floor((screen.width - width) / 2), std::floor((screen.height - y) / 2), width, y});
    return box;
}
