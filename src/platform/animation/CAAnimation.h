// Animations of a view's surface. They change what is seen while they run, never the view itself, and are
// added to a layer.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/CGAffineTransform.h"

class CAAnimation;

class CAAnimationDelegate {
  public:
    virtual void animationDidStart(CAAnimation&) {}
    /// Once for each start; not finished when it was removed or its view left the screen.
    virtual void animationDidStop(CAAnimation&, bool /*finished*/) {}

  protected:
    ~CAAnimationDelegate() = default;
};

enum class CAMediaTimingFunction { Linear, EaseIn, EaseInEaseOut };

class CAAnimation {
  public:
    virtual ~CAAnimation() = default;

    double duration() const { return duration_; }
    void setDuration(double seconds) { duration_ = seconds; }
    void setBeginDelay(double seconds) { delay_ = seconds; }
    double beginDelay() const { return delay_; }
    void setTimingFunction(CAMediaTimingFunction function) { timing_ = function; }
    CAMediaTimingFunction timingFunction() const { return timing_; }
    /// How often; a huge number for ever.
    void setRepeatCount(double count) { repeatCount_ = count; }
    double repeatCount() const { return repeatCount_; }

    /// The delegate is kept until the animation has told it of its end.
    void setDelegate(std::shared_ptr<CAAnimationDelegate> delegate) { delegate_ = std::move(delegate); }
    const std::shared_ptr<CAAnimationDelegate>& delegate() const { return delegate_; }

  private:
    std::shared_ptr<CAAnimationDelegate> delegate_;
    double duration_ = 0.25;
    double delay_ = 0;
    double repeatCount_ = 1;
    CAMediaTimingFunction timing_ = CAMediaTimingFunction::Linear;
};

/// Runs one property through values. Properties: "opacity" (number), "transform" (scales and turns),
/// "transform.rotation" (radians), "transform.scale" (number), "position" (point of the centre).
class CAKeyframeAnimation : public CAAnimation {
  public:
    explicit CAKeyframeAnimation(const std::string& keyPath) : keyPath_(keyPath) {}
    const std::string& keyPath() const { return keyPath_; }

    struct Value {
        double number = 0;
        CGPoint point;
        CGAffineTransform transform;
        Value(double n) : number(n) {}
        Value(CGPoint p) : point(p) {}
        Value(const CGAffineTransform& t) : transform(t) {}
    };
    void setValues(std::vector<Value> values) { values_ = std::move(values); }
    const std::vector<Value>& values() const { return values_; }
    /// One for each value, from 0 to 1; evenly spread without them.
    void setKeyTimes(std::vector<double> times) { keyTimes_ = std::move(times); }
    const std::vector<double>& keyTimes() const { return keyTimes_; }
    /// Who uses the view after the first value of several doesn't wait for the others: they only swing.
    void setRestsWhenUsed(bool rests) { restsWhenUsed_ = rests; }
    bool restsWhenUsed() const { return restsWhenUsed_; }

  private:
    bool restsWhenUsed_ = false;
    std::string keyPath_;
    std::vector<Value> values_;
    std::vector<double> keyTimes_;
};

/// From one value to another.
class CABasicAnimation : public CAKeyframeAnimation {
  public:
    CABasicAnimation(const std::string& keyPath, Value from, Value to) : CAKeyframeAnimation(keyPath) {
        setValues({from, to});
    }
};

/// Several at once; the group's duration and delegate count.
class CAAnimationGroup : public CAAnimation {
  public:
    void setAnimations(std::vector<std::shared_ptr<CAKeyframeAnimation>> animations) {
        animations_ = std::move(animations);
    }
    const std::vector<std::shared_ptr<CAKeyframeAnimation>>& animations() const { return animations_; }

  private:
    std::vector<std::shared_ptr<CAKeyframeAnimation>> animations_;
};

/// Fades the view from what it shows when the animation is added to what it shows afterwards.
class CATransition : public CAAnimation {};
