// A finger (or the mouse) on the screen, and the event that carries all fingers of one moment. A touch
// object lives from its beginning to its end and keeps the view that it hit first.
#pragma once

#include <memory>
#include <vector>

#include "platform/base/CGGeometry.h"

class UIView;

enum class UITouchPhase { Began, Moved, Stationary, Ended, Cancelled };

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

class UIEvent {
  public:
    explicit UIEvent(UITouchSet touches = {}, double timestamp = 0)
        : touches_(std::move(touches)), timestamp_(timestamp) {}
    const UITouchSet& allTouches() const { return touches_; }
    double timestamp() const { return timestamp_; }

  private:
    UITouchSet touches_;
    double timestamp_;
};
