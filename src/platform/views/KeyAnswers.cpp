#include "platform/views/KeyAnswers.h"

#include <ranges>
#include <vector>

#include "platform/animation/ViewAnimator.h"
#include "platform/views/UIView.h"

namespace {

struct Answer {
    WeakRef<const UIView> box;
    std::function<void()> onReturn, onEscape;
};

std::vector<Answer>& answers() {
    static auto* const all = new std::vector<Answer>;
    return *all;
}

}  // namespace

void KeyAnswers::set(const UIView& box, std::function<void()> onReturn, std::function<void()> onEscape) {
    std::erase_if(answers(), [&](const Answer& known) { return !known.box || known.box == &box; });
    answers().push_back({&box, std::move(onReturn), std::move(onEscape)});
}

bool KeyAnswers::press(const std::string& key) {
    if (key != "Return" && key != "Escape") return false;
    for (const Answer& answer : answers() | std::views::reverse) {
        const UIView* const box = answer.box.get();
        if (!box || !ViewAnimator::canBeTouched(*box)) continue;
        const CGPoint middle = box->convertPointToView(box->bounds().center(), nullptr);
        if (ViewAnimator::shared().isPassing(*box, middle)) return true;  // as for a finger
        const auto action = key == "Return" ? answer.onReturn : answer.onEscape;
        if (action) action();
        return action != nullptr;
    }
    return false;
}
