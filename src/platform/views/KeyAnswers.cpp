#include "platform/views/KeyAnswers.h"

#include <ranges>
#include <vector>

#include "platform/animation/ViewAnimator.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/UIView.h"

namespace {

struct Answer {
    WeakRef<const UIView> box;
    std::function<bool(const std::string& key)> onKey;
};

constexpr double TypingPause = 1;  // seconds
double lastTyped = -TypingPause;

std::vector<Answer>& answers() {
    static auto* const all = new std::vector<Answer>;
    return *all;
}

}  // namespace

void KeyAnswers::set(const UIView& box, std::function<void()> onReturn, std::function<void()> onEscape) {
    set(box, [onReturn = std::move(onReturn), onEscape = std::move(onEscape)](const std::string& key) {
        const auto action = key == "Return" ? onReturn : key == "Escape" ? onEscape : nullptr;
        if (action) action();
        return action != nullptr;
    });
}

void KeyAnswers::set(const UIView& box, std::function<bool(const std::string& key)> onKey) {
    std::erase_if(answers(), [&](const Answer& known) { return !known.box || known.box == &box; });
    answers().push_back({&box, std::move(onKey)});
}

void KeyAnswers::typed() {
    lastTyped = RunLoop::main().now();
}

void KeyAnswers::finishedTyping() {
    lastTyped = -TypingPause;
}

bool KeyAnswers::press(const std::string& key) {
    if (key != "Return" && key != "Escape" && key != "Up" && key != "Down") return false;
    for (const Answer& answer : answers() | std::views::reverse) {
        const UIView* const box = answer.box.get();
        if (!box || !ViewAnimator::canBeTouched(*box)) continue;
        const CGPoint middle = box->convertPointToView(box->bounds().center(), nullptr);
        const bool isMeantForAField =
            !UIResponder::firstResponder() && RunLoop::main().now() < lastTyped + TypingPause;
        if (isMeantForAField || ViewAnimator::shared().isPassing(*box, middle)) return true;
        return std::function(answer.onKey)(key);  // a copy: the call may end this answer
    }
    return false;
}
