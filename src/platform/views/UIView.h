// A rectangle on the screen that draws, takes touches and holds other views. The tree of views is our own:
// one pass paints it into one picture, visiting only what lies in the area to refresh.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/CGAffineTransform.h"
#include "platform/graphics/UIColor.h"
#include "platform/views/UIResponder.h"

class CALayer;
class CGContext;
class UIGestureRecognizer;
class UIImage;
class UIViewController;
class UIWindow;

/// What grows or moves when the parent's size changes, added up.
enum UIViewAutoresizing : unsigned {
    UIViewAutoresizingNone = 0,
    UIViewAutoresizingFlexibleLeftMargin = 1,
    UIViewAutoresizingFlexibleWidth = 2,
    UIViewAutoresizingFlexibleRightMargin = 4,
    UIViewAutoresizingFlexibleTopMargin = 8,
    UIViewAutoresizingFlexibleHeight = 16,
    UIViewAutoresizingFlexibleBottomMargin = 32
};

enum class UIViewContentMode { ScaleToFill, ScaleAspectFit, ScaleAspectFill, Center, TopLeft };

enum class UIViewAnimationCurve { EaseInOut = 0, EaseIn = 1, EaseOut = 2, Linear = 3 };

/// The curve n is n * 0x10000, the transition n is n * 0x100000.
enum UIViewAnimationOptions : unsigned {
    UIViewAnimationOptionNone = 0,
    UIViewAnimationOptionCurveEaseInOut = 0,
    UIViewAnimationOptionCurveEaseIn = 0x10000,
    UIViewAnimationOptionCurveEaseOut = 0x20000,
    UIViewAnimationOptionCurveLinear = 0x30000,
    UIViewAnimationOptionTransitionFlipFromLeft = 0x100000,
    UIViewAnimationOptionTransitionFlipFromRight = 0x200000,
    UIViewAnimationOptionTransitionCurlUp = 0x300000,
    UIViewAnimationOptionTransitionCurlDown = 0x400000,
    UIViewAnimationOptionTransitionCrossDissolve = 0x500000,
    UIViewAnimationOptionTransitionFlipFromTop = 0x600000,
    UIViewAnimationOptionTransitionFlipFromBottom = 0x700000
};

class UIView : public UIResponder, public std::enable_shared_from_this<UIView> {
  public:
    explicit UIView(const CGRect& frame = {});
    ~UIView() override;

    // ---- Place and size, in points ----

    /// The box in the parent; of a turned view the box around it.
    CGRect frame() const;
    virtual void setFrame(const CGRect& frame);
    /// The view's own coordinates: its size, and the point of its content at its top left corner.
    CGRect bounds() const { return {boundsOrigin_, box_.size}; }
    virtual void setBounds(const CGRect& bounds);
    CGPoint center() const { return box_.center(); }
    void setCenter(CGPoint center);
    /// Turns or scales about the centre; bounds and centre stay as they are.
    CGAffineTransform transform() const;
    void setTransform(const CGAffineTransform& transform);

    // ---- Look ----

    bool isHidden() const { return hidden_; }
    void setHidden(bool hidden);
    /// 0 clear to 1 opaque, for the view with all inside.
    CGFloat alpha() const { return alpha_; }
    void setAlpha(CGFloat alpha);
    const UIColor& backgroundColor() const { return backgroundColor_; }
    virtual void setBackgroundColor(const UIColor& color);
    bool clipsToBounds() const { return clips_; }
    void setClipsToBounds(bool clips);
    UIViewContentMode contentMode() const { return contentMode_; }
    void setContentMode(UIViewContentMode mode);
    /// Border, corners and animations of the view's surface.
    CALayer* layer() const;

    // ---- Touches ----

    bool isUserInteractionEnabled() const { return takesTouches_; }
    void setUserInteractionEnabled(bool enabled) { takesTouches_ = enabled; }
    bool isMultipleTouchEnabled() const { return multipleTouch_; }
    void setMultipleTouchEnabled(bool enabled) { multipleTouch_ = enabled; }
    /// Points are in this view's coordinates. A view may claim points beyond its bounds.
    virtual bool pointInside(CGPoint point, UIEvent* event);
    /// The front-most view at a point that takes touches, or none.
    virtual std::shared_ptr<UIView> hitTest(CGPoint point, UIEvent* event);
    void addGestureRecognizer(const std::shared_ptr<UIGestureRecognizer>& recognizer);
    void removeGestureRecognizer(const std::shared_ptr<UIGestureRecognizer>& recognizer);
    std::vector<std::shared_ptr<UIGestureRecognizer>> gestureRecognizers() const;

    // ---- The tree ----

    UIView* superview() const { return superview_; }
    UIWindow* window() const { return window_; }
    /// A copy, back to front, so that a loop over it may add and remove views.
    std::vector<std::shared_ptr<UIView>> subviews() const { return subviews_; }
    int subviewCount() const { return static_cast<int>(subviews_.size()); }
    /// None outside 0 ... count - 1.
    std::shared_ptr<UIView> subviewAt(int index) const;
    /// Puts the view on top. One that has a parent changes parents in one step; a subview moves to the front.
    void addSubview(const std::shared_ptr<UIView>& view);
    void insertSubview(const std::shared_ptr<UIView>& view, int index);
    void insertSubviewBelow(const std::shared_ptr<UIView>& view, const UIView* sibling);
    void insertSubviewAbove(const std::shared_ptr<UIView>& view, const UIView* sibling);
    void bringSubviewToFront(const std::shared_ptr<UIView>& view);
    void removeFromSuperview();
    void removeAllSubviews();
    bool isDescendantOfView(const UIView* ancestor) const;
    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }
    /// This view or the first one below it with that tag, or none.
    std::shared_ptr<UIView> viewWithTag(int tag);
    UIResponder* nextResponder() const override;

    // ---- Drawing and layout ----

    void setNeedsDisplay();
    /// In this view's coordinates.
    void setNeedsDisplayInRect(const CGRect& rect);
    /// Draws the view's own content, under its subviews; the context's origin is the bounds' origin. Runs in
    /// each draw pass that touches the view, for the part that the pass covers.
    virtual void drawRect(const CGRect& dirty, CGContext& context);
    void setNeedsLayout();
    void layoutIfNeeded();
    /// Places the subviews: after a change of size and after setNeedsLayout, before the next draw pass.
    virtual void layoutSubviews() {}
    /// Whether it keeps its place while the content around it runs sideways, or else up and down.
    virtual bool standsStill(bool /*sideways*/) const { return false; }
    unsigned autoresizingMask() const { return autoresizing_; }
    void setAutoresizingMask(unsigned mask) { autoresizing_ = static_cast<unsigned char>(mask); }
    virtual CGSize sizeThatFits(CGSize available) const;
    void sizeToFit();
    /// A picture of the view with all inside, at a size in points (none: its own) and pixels per point
    /// (0: the screen's).
    std::shared_ptr<UIImage> snapshotImage(CGSize size = {}, CGFloat scale = 0);

    // ---- Coordinates; without a view, those of the screen ----

    CGPoint convertPointToView(CGPoint point, const UIView* view) const;
    CGPoint convertPointFromView(CGPoint point, const UIView* view) const;
    CGRect convertRectToView(const CGRect& rect, const UIView* view) const;
    CGRect convertRectFromView(const CGRect& rect, const UIView* view) const;

    /// Ends the edit of the text field or area in this view, if there is one. Forced, no field can refuse.
    bool endEditing(bool force);

    // ---- Animations (seconds). Values set inside count at once, only the drawing lags ----

    using Step = std::function<void()>;
    /// Called exactly once, by the run loop; false when the animation was cut short.
    using Completion = std::function<void(bool finished)>;
    static void animateWithDuration(double duration, const Step& animations, Completion completion = {});
    static void animateWithDuration(double duration, double delay, unsigned options, const Step& animations,
                                    Completion completion = {});
    /// Turns, curls or fades the view from its old content to what the step leaves. With no transition in
    /// the options the step's own changes are animated.
    static void transitionWithView(const std::shared_ptr<UIView>& view, double duration, unsigned options,
                                   const Step& animations, Completion completion = {});
    /// Off: what would be animated happens at once, and completions come on the next turn.
    static void setAnimationsEnabled(bool enabled);
    static bool areAnimationsEnabled();

  protected:
    virtual void didMoveToSuperview() {}
    /// After the view, or a parent of it, came into a window, left it or went to another one.
    virtual void didMoveToWindow() {}
    virtual void didAddSubview(UIView&) {}
    virtual void willRemoveSubview(UIView&) {}
    /// Draws over the subviews. Only asked of views that say so with setDrawsOver.
    virtual void drawOver(const CGRect& /*dirty*/, CGContext&) {}
    void setDrawsOver(bool draws) { drawsOver_ = draws; }

  private:
    friend class CALayer;
    friend class UIViewController;
    friend class TouchDispatcher;
    friend class ViewAnimator;
    friend class ViewPainter;
    friend class UIScrollView;
    friend class UIWindow;

    struct Extras;  // what few views have: a turn, a layer, recognisers, running animations
    Extras& extras() const;
    void insertAt(std::shared_ptr<UIView> view, size_t index);
    size_t indexOf(const UIView* view) const;
    void setBox(const CGRect& box);
    void resizeSubviews(CGSize from);
    void enterWindow(UIWindow* window);
    /// What the view, with all that sticks out of it, covers in its parent.
    const CGRect& reach() const;
    void measureReach() const;
    void forgetReach();
    void layoutTree();
    CGAffineTransform toParent() const;
    CGAffineTransform toScreen() const;

    CGRect box_;  // size and place before the turn
    CGPoint boundsOrigin_;
    std::vector<std::shared_ptr<UIView>> subviews_;
    UIView* superview_ = nullptr;
    UIWindow* window_ = nullptr;
    UIViewController* controller_ = nullptr;  // the screen whose view this is
    mutable std::unique_ptr<Extras> extras_;
    UIColor backgroundColor_;
    mutable CGRect reach_;
    int tag_ = 0;
    float alpha_ = 1;
    unsigned char autoresizing_ = 0;
    UIViewContentMode contentMode_ = UIViewContentMode::ScaleToFill;
    bool hidden_ : 1 = false;
    bool clips_ : 1 = false;
    bool takesTouches_ : 1 = true;
    bool multipleTouch_ : 1 = false;
    bool drawsOver_ : 1 = false;
    bool needsLayout_ : 1 = false;
    bool needsLayoutBelow_ : 1 = false;  // a view further down does
    mutable bool reachKnown_ : 1 = false;
    mutable bool inRows_ : 1 = false;     // the subviews lie one below the other, in their order
    mutable bool overflows_ : 1 = false;  // a subview sticks out of the bounds
};
