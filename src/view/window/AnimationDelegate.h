// What has to happen when the animation of a page ends: the page that it replaces is closed, the picture of
// that goes, and the new page starts. Set the fields that the animation needs and hand it to the animation.
#pragma once

#include <memory>

#include "platform/animation/CAAnimation.h"
#include "platform/base/WeakRef.h"

class HtmlPage;
class UIView;
class Window;

class AnimationDelegate : public CAAnimationDelegate {
  public:
    WeakRef<Window> win;
    WeakRef<HtmlPage> willShowPage;
    std::shared_ptr<UIView> oldpage;  // what was seen behind it meanwhile

    void animationDidStop(CAAnimation& animation, bool finished) override;
};
