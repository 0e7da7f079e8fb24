// One native view takes the place of another with a page animation: the pages of a paged container do so, and
// the old and new content of a scroll container.
#pragma once

#include <functional>
#include <memory>

#include "os/utils/Animations.h"
#include "platform/base/CGGeometry.h"

class UIView;

struct ContentSwitch {
    std::shared_ptr<UIView> holder;    // of both
    std::shared_ptr<UIView> outgoing;  // may be none; is left moved aside or hidden
    std::shared_ptr<UIView> incoming;
    CGRect place;  // where the incoming view ends

    /// The end is told once, on a later turn, also when the animation is cut short.
    void run(SwitchPageAnimationOptions animation, std::function<void()> ended) const;
};
