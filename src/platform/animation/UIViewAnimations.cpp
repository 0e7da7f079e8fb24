// The animation calls of UIView: blocks and transitions.
#include "platform/animation/ViewAnimator.h"
#include "platform/views/UIView.h"

namespace {

constexpr unsigned transitionBits = 0xFFF00000;

std::shared_ptr<AnimationGroup> makeGroup(double duration, double delay, unsigned options,
                                          UIView::Completion completion) {
    auto group = std::make_shared<AnimationGroup>();
    group->duration = duration;
    group->delay = delay;
    group->curve = static_cast<UIViewAnimationCurve>(options >> 16 & 3);
    group->completion = std::move(completion);
    return group;
}

}  // namespace

void UIView::animateWithDuration(double duration, const Step& animations, Completion completion) {
    animateWithDuration(duration, 0, UIViewAnimationOptionNone, animations, std::move(completion));
}

void UIView::animateWithDuration(double duration, double delay, unsigned options, const Step& animations,
                                 Completion completion) {
    ViewAnimator& animator = ViewAnimator::shared();
    animator.begin(makeGroup(duration, delay, options, std::move(completion)));
    if (animations) animations();
    animator.commit();
}

void UIView::transitionWithView(const std::shared_ptr<UIView>& view, double duration, unsigned options,
                                const Step& animations, Completion completion) {
    ViewAnimator& animator = ViewAnimator::shared();
    const auto group = makeGroup(duration, 0, options, std::move(completion));
    group->transition = options & transitionBits;
    group->transitionView = view;
    if (group->transition) animator.startTransition(group);
    animator.begin(group);
    if (animations) animations();
    animator.commit();
}

void UIView::setAnimationsEnabled(bool enabled) {
    ViewAnimator::shared().setEnabled(enabled);
}
bool UIView::areAnimationsEnabled() {
    return ViewAnimator::shared().enabled();
}
