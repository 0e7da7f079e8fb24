#include "platform/views/KeyAnswers.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "platform/animation/ViewAnimator.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/HostedWidget.h"
#include "platform/views/TouchDispatcher.h"
#include "platform/views/UIView.h"

namespace {

struct Answer {
    WeakRef<const UIView> box;
    std::function<bool(const std::string& key)> onKey;
    bool takesTab;
};

// Seconds.
constexpr double TypingPause = 1;
constexpr double SecondStrike = 0.7;

double lastTyped = -TypingPause;
bool isInWord = false;  // no other key has come since
struct Taken {          // by a box
    std::string key;
    WeakRef<const UIView> box;
    double time = 0;
} lastTaken;

std::vector<Answer>& answers() {
    static auto* const all = new std::vector<Answer>;
    return *all;
}

/// Another screen, such as the lock, lies over all of it. A panel may lie over its middle.
bool isCovered(const UIView& box) {
    const CGRect area = box.bounds().inset(1, 1);
    const CGPoint points[] = {area.center(),
                              area.origin,
                              {area.right(), area.origin.y},
                              {area.origin.x, area.bottom()},
                              {area.right(), area.bottom()}};
    return std::ranges::none_of(points, [&](CGPoint point) {
        const auto hit = TouchDispatcher::viewAt(box.convertPointToView(point, nullptr));
        return hit && hit->isDescendantOfView(&box);
    });
}

/// An open editor beside which something else is typed: it asks nothing.
bool isLeftEditor(const UIView& box) {
    return box.canBecomeFirstResponder() && !box.isFirstResponder();
}

}  // namespace

void KeyAnswers::set(const UIView& box, std::function<void()> onReturn, std::function<void()> onEscape) {
    set(box, [onReturn = std::move(onReturn), onEscape = std::move(onEscape)](const std::string& key) {
        const auto action = key == "Return" ? onReturn : key == "Escape" ? onEscape : nullptr;
        if (action) action();
        return action != nullptr;
    });
}

void KeyAnswers::set(const UIView& box, std::function<bool(const std::string& key)> onKey, bool takesTab) {
    forget(box);
    answers().push_back({&box, std::move(onKey), takesTab});
}

void KeyAnswers::forget(const UIView& box) {
    std::erase_if(answers(), [&](const Answer& known) { return !known.box || known.box == &box; });
}

void KeyAnswers::typed() {
    lastTaken.key.clear();
    isInWord = true;
    lastTyped = RunLoop::main().now();
}

void KeyAnswers::clicked() {
    isInWord = false;
    lastTyped = -TypingPause;
}

bool KeyAnswers::keepsTyping() {
    if (UIResponder::firstResponder()) return false;
    bool isOpen = false;
    for (const Answer& answer : answers()) {
        const UIView* const box = answer.box.get();
        if (!box || isLeftEditor(*box) || !ViewAnimator::canBeTouched(*box) || isCovered(*box)) continue;
        if (HostedWidget::hasKeyboard(*box)) return false;
        isOpen = true;
    }
    return isOpen;
}

bool KeyAnswers::press(const std::string& key) {
    const bool isTab = key == "Tab" || key == "Backtab";
    if (!isTab && key != "Return" && key != "Escape" && key != "Up" && key != "Down") return false;
    for (const Answer& answer : std::vector(answers()))  // a copy: pages start then
        if (const UIView* const box = answer.box.get()) ViewAnimator::shared().endSwing(*box);
    const double now = RunLoop::main().now();
    const bool endsWord = std::exchange(isInWord, false) && key == "Return" && now < lastTyped + TypingPause;
    // The second strike is meant for the box that the first has closed, not for what lies below.
    if (key != lastTaken.key) lastTaken.key.clear();
    const bool isSecondStrike = !lastTaken.key.empty() && now < lastTaken.time + SecondStrike;
    for (const Answer& answer : answers() | std::views::reverse) {
        const UIView* const box = answer.box.get();
        if (!box || isLeftEditor(*box) || !ViewAnimator::canBeTouched(*box)) continue;
        const CGPoint middle = box->convertPointToView(box->bounds().center(), nullptr);
        // A scanner's code may have come before the box, and would be joined with the next one.
        if (ViewAnimator::shared().isPassing(*box, middle)) return !endsWord;
        if (isCovered(*box)) continue;
        if (isSecondStrike && lastTaken.box != box) return true;
        const bool isTyping = UIResponder::firstResponder() != nullptr;
        if (!isTyping) {
            const bool isOfWebPage = HostedWidget::hasKeyboard(*box);
            if ((!isTab || isOfWebPage) && now < lastTyped + TypingPause) return !isOfWebPage;
            // They send a form there, or close a menu.
            if (isOfWebPage && (key == "Return" || key == "Escape")) return false;
        }
        // Copies: the call may end this answer, and the box.
        const WeakRef<const UIView> kept = answer.box;
        if ((!isTab || answer.takesTab) && std::function(answer.onKey)(key)) {
            if (key == "Escape" || (key == "Return" && !isTyping))
                lastTaken = {key, kept, RunLoop::main().now()};
            return true;
        }
        break;
    }
    if (isTab) typed();
    return isSecondStrike;
}
