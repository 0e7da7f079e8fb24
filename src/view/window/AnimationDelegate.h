// What has to happen when the animation of a page ends: the page below is closed, its picture goes, and the
// new page starts. Set the fields that the animation needs and hand it to the animation.
#pragma once

#include <memory>

#include "os/base/JRef.h"
#include "platform/animation/CAAnimation.h"

class HtmlPage;
class UIView;
class View;
class Window;

class AnimationDelegate : public CAAnimationDelegate {
  public:
    // A page comes in.
    WeakRef<Window> win;
    WeakRef<HtmlPage> willShowPage;
    bool isNeedClosePreviousPage = false;
    std::shared_ptr<UIView> oldpage;  // what was seen behind it meanwhile

    // A page control turns to another page.
    WeakRef<View> pageControlView;
    unsigned animation = 0;

    // A view that only lives as long as the animation.
    std::shared_ptr<UIView> pView;

    void animationDidStop(CAAnimation& animation, bool finished) override;
};
