// Recognisers watch the touches on a view and on all inside it, and report a gesture. While they are
// undecided the touches reach the views; once one has recognised its gesture the views are told "cancelled".
#pragma once

#include <functional>
#include <memory>

#include "platform/base/WeakRef.h"
#include "platform/views/UITouch.h"

class UIGestureRecognizer;
class UIView;

enum class UIGestureRecognizerState { Possible, Began, Changed, Ended, Cancelled, Failed };

class UIGestureRecognizerDelegate {
  public:
    /// Asked for every touch before any view sees it. No: the recogniser leaves this touch alone.
    virtual bool gestureRecognizerShouldReceiveTouch(UIGestureRecognizer&, UITouch&) { return true; }

  protected:
    ~UIGestureRecognizerDelegate() = default;
};

class UIGestureRecognizer : public Weakable {
  public:
    using Action = std::function<void(UIGestureRecognizer&)>;
    /// The action isn't called any more once its target is gone.
    UIGestureRecognizer(const Weakable* target, Action action);
    virtual ~UIGestureRecognizer() = default;

    UIGestureRecognizerState state() const { return state_; }
    UIView* view() const { return view_; }
    CGPoint locationInView(const UIView* view) const;
    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled) { enabled_ = enabled; }
    void setDelegate(WeakRef<UIGestureRecognizerDelegate> delegate) { delegate_ = delegate; }

  protected:
    friend class TouchDispatcher;
    friend class UIView;
    /// One step of the finger; subclasses move the state on.
    virtual void follow(const UITouch& touch) = 0;
    virtual void reset() {}
    void enter(UIGestureRecognizerState state);

    CGPoint start_;     // on the screen, where the finger came down
    CGPoint location_;  // on the screen, now

  private:
    WeakRef<UIGestureRecognizerDelegate> delegate_;
    WeakRef<const Weakable> target_;
    bool hasTarget_;
    Action action_;
    UIView* view_ = nullptr;
    UIGestureRecognizerState state_ = UIGestureRecognizerState::Possible;
    bool enabled_ = true;
};

/// A short touch that hardly moves.
class UITapGestureRecognizer : public UIGestureRecognizer {
  public:
    using UIGestureRecognizer::UIGestureRecognizer;

  private:
    void follow(const UITouch& touch) override;
};

/// A finger that drags: Began, Changed ..., Ended.
class UIPanGestureRecognizer : public UIGestureRecognizer {
  public:
    using UIGestureRecognizer::UIGestureRecognizer;
    /// The way since the finger came down.
    CGPoint translationInView(const UIView* view) const;

  protected:
    void follow(const UITouch& touch) override;
};

enum class UISwipeGestureRecognizerDirection { Right = 1, Left = 2 };

/// More than 30 points sideways within half a second.
class UISwipeGestureRecognizer : public UIGestureRecognizer {
  public:
    using UIGestureRecognizer::UIGestureRecognizer;
    UISwipeGestureRecognizerDirection direction() const { return direction_; }
    void setDirection(UISwipeGestureRecognizerDirection direction) { direction_ = direction; }

  private:
    void follow(const UITouch& touch) override;
    UISwipeGestureRecognizerDirection direction_ = UISwipeGestureRecognizerDirection::Right;
};

/// A finger that rests: Began after its time, then Changed ..., Ended.
class UILongPressGestureRecognizer : public UIGestureRecognizer {
  public:
    using UIGestureRecognizer::UIGestureRecognizer;
    /// Seconds.
    double minimumPressDuration() const { return duration_; }
    void setMinimumPressDuration(double duration) { duration_ = duration; }

  private:
    void follow(const UITouch& touch) override;
    double duration_ = 0.5;
};
