// A finger (or the mouse) on the screen. A touch object lives from its beginning to its end and keeps the
// view that it hit first.
#pragma once

#include <memory>
#include <vector>

#include "platform/base/CGGeometry.h"

class UIView;

enum class UITouchPhase { Began, Moved, Ended, Cancelled };

class UITouch {
  public:
    UITouchPhase phase() const { return phase_; }
    /// 2 for the second touch of a double tap.
    int tapCount() const { return tapCount_; }
    /// Seconds on the run loop's clock, which count on from its beginning as the window system's do: right
    /// for speeds also after it has waited for a busy client.
    double timestamp() const { return timestamp_; }
    /// Seconds since it came down, counted in the same way.
    double duration() const { return duration_; }
    /// The view hit at the beginning; it gets all later phases, wherever the finger goes.
    const std::shared_ptr<UIView>& view() const { return view_; }
    /// In the coordinates of that view; without one, on the screen.
    CGPoint locationInView(const UIView* view) const;
    CGPoint previousLocationInView(const UIView* view) const;

  private:
    friend class TouchDispatcher;
    friend class UIScrollView;
    UITouchPhase phase_ = UITouchPhase::Began;
    int tapCount_ = 1;
    double timestamp_ = 0;
    double duration_ = 0;
    CGPoint location_;  // on the screen
    CGPoint previous_;
    double previousTime_ = 0;  // when it was there
    std::shared_ptr<UIView> view_;
};

using UITouchSet = std::vector<std::shared_ptr<UITouch>>;

/// Goes along with the touches of one moment. They say all that there is to say.
class UIEvent {};
