// Runs the animations of views. A view's own values are the new ones from the start; what runs here is the
// way in which the drawing follows them. Ends are calls of the run loop at their exact time.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/animation/CAAnimation.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/UIView.h"

/// What painting needs to know of a view, as it is or as an animation shows it now.
struct ViewLook {
    CGRect box;  // size and place before the turn
    CGPoint boundsOrigin;
    CGAffineTransform transform;
    CGFloat alpha = 1;
    UIColor background;
};

enum class AnimatedProperty { Center, Size, BoundsOrigin, Transform, Alpha, Background };

/// One animation block: all that changes in it shares its time and its end.
struct AnimationGroup {
    double start = 1e300;  // not begun before the block ends
    double duration = 0.2;
    double delay = 0;
    UIViewAnimationCurve curve = UIViewAnimationCurve::EaseInOut;
    unsigned transition = 0;  // an option; the view below turns, curls or fades
    std::weak_ptr<UIView> transitionView;
    UIView::Completion completion;
    std::vector<std::weak_ptr<UIView>> views;
    RunLoop::CallId end = 0;
    bool interrupted = false;  // a view left the screen
    bool done = false;

    /// 0 to 1 along the curve.
    double progressAt(double now) const;
};

/// The animations that run on one view.
struct ViewAnimations {
    using Numbers = std::array<double, 6>;
    struct Track {  // from an old value to the view's present one
        AnimatedProperty property;
        Numbers from;
        std::shared_ptr<AnimationGroup> group;
    };
    struct OnLayer {
        std::shared_ptr<CAAnimation> animation;
        std::string key;
        double start;
        RunLoop::CallId end;
        std::shared_ptr<UIImage> oldContent;  // of a CATransition
    };
    struct Transition {
        unsigned option;
        std::shared_ptr<UIImage> oldContent;
        std::shared_ptr<AnimationGroup> group;
    };
    std::vector<Track> tracks;
    std::vector<OnLayer> onLayer;
    std::unique_ptr<Transition> transition;
    CGRect lastArea;  // on the screen, where it was painted last
    bool empty() const { return tracks.empty() && onLayer.empty() && !transition; }
};

class ViewAnimator {
  public:
    static ViewAnimator& shared();

    /// A view's value is about to change. In an animation block the drawing will follow slowly, outside of
    /// one it follows at once.
    static void willChange(UIView& view, AnimatedProperty property) {
        if (recording_ || animatedViews_) shared().noteChange(view, property);
    }
    /// How to paint the view now.
    static ViewLook look(const UIView& view);
    /// Pictures taken meanwhile show what moves where it comes to rest: they outlive the movement.
    struct AtRest {
        AtRest() { ++atRest_; }
        ~AtRest() { --atRest_; }
    };
    static bool showsAtRest() { return atRest_ > 0; }
    static bool isAnimating(const UIView& view);
    /// 0 to 1 along a curve.
    static double progress(double fraction, UIViewAnimationCurve curve);

    void begin(std::shared_ptr<AnimationGroup> group);
    /// The innermost open block.
    AnimationGroup& current();
    /// Takes the picture of what the group's view shows before the change.
    void startTransition(const std::shared_ptr<AnimationGroup>& group);
    void commit();
    /// For whoever lets the run loop go on inside a block, as a script that asks the user: what comes and
    /// changes meanwhile is no part of the block, and would stay unseen until its end.
    class Pause {
      public:
        Pause() : open_(std::exchange(shared().open_, {})), recorded_(std::exchange(recording_, false)) {}
        ~Pause() {
            shared().open_ = std::move(open_);
            recording_ = recorded_;
        }
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

      private:
        std::vector<std::shared_ptr<AnimationGroup>> open_;
        bool recorded_;
    };
    bool enabled() const { return enabled_; }
    void setEnabled(bool enabled) { enabled_ = enabled; }

    void addToLayer(UIView& view, const std::shared_ptr<CAAnimation>& animation, const std::string& key);
    /// Without a key all go.
    void removeFromLayer(UIView& view, const std::string* key);

    /// Has what moves drawn anew, for a picture of this very moment. False when nothing moves.
    bool refresh();
    /// A view came off the screen. Its animations end on the next turn unless it is back by then.
    void viewLeftWindow(UIView& view);
    void viewDies(UIView& view);
    /// Whether anything comes, goes or is exchanged.
    bool isBusy() const;
    /// Whether it is seen elsewhere than it will stand, or the content around it is being exchanged.
    bool isOnItsWay(const UIView& view) const;
    /// Whether a finger at this point of the screen, where the view was hit, meets something that comes, goes
    /// or is exchanged: around the view or seen before it. What only glows, scrolls or moves for ever doesn't
    /// count.
    bool isPassing(const UIView& hit, CGPoint point) const;
    /// See CAKeyframeAnimation::setRestsWhenUsed.
    void endSwing(const UIView& used);
    /// Whether it is on the screen, and neither it nor a view around it is hidden or takes no touches.
    static bool canBeTouched(const UIView& view);
    /// Whether the content around the view is being exchanged.
    bool isExchanged(const UIView& view) const;

  private:
    static bool moves(const UIView& view);
    static bool wasSeenAt(const UIView& view, CGPoint point);
    void noteChange(UIView& view, AnimatedProperty property);
    ViewAnimations& animationsOf(UIView& view);
    void join(AnimationGroup& group, UIView& view);
    void finish(const std::shared_ptr<AnimationGroup>& group);
    void endOnLayer(UIView& view, const std::shared_ptr<CAAnimation>& animation, bool finished);
    void dropIfEmpty(UIView& view);
    void tick();

    static bool recording_;  // what changes now is animated
    static int animatedViews_;
    static int atRest_;
    std::vector<std::shared_ptr<AnimationGroup>> open_;       // nested blocks
    std::vector<std::shared_ptr<AnimationGroup>> exchanges_;  // running transitions
    std::vector<UIView*> views_;                              // those with animations
    RunLoop::CallId tick_ = 0;
    bool enabled_ = true;
};
