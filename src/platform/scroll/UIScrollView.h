// A view onto content larger than itself: follows the finger, runs on after it, springs back at the edges,
// or turns page by page. The wheel scrolls too, and ends like a run that comes to rest.
#pragma once

#include <optional>
#include <utility>

#include "platform/views/UIView.h"

class UIScrollView;

/// The order of a drag: will begin dragging, did scroll ..., did end dragging; then, if the content runs on,
/// will begin decelerating, did scroll ..., did end decelerating. The offset is the new one in each call.
class UIScrollViewDelegate {
  public:
    virtual void scrollViewDidScroll(UIScrollView&) {}
    virtual void scrollViewWillBeginDragging(UIScrollView&) {}
    virtual void scrollViewDidEndDragging(UIScrollView&, bool /*willDecelerate*/) {}
    virtual void scrollViewWillBeginDecelerating(UIScrollView&) {}
    virtual void scrollViewDidEndDecelerating(UIScrollView&) {}
    /// Ends every animated change of the offset, also one that was interrupted or had no way to go.
    virtual void scrollViewDidEndScrollingAnimation(UIScrollView&) {}
    /// The subview that the user scales; none: no zooming.
    virtual std::shared_ptr<UIView> viewForZoomingInScrollView(UIScrollView&) { return {}; }
    /// The zoomed subview lies at the content's corner: one that is smaller than the view can be moved now.
    virtual void scrollViewDidZoom(UIScrollView&) {}
    virtual void scrollViewDidEndZooming(UIScrollView&, CGFloat /*scale*/) {}

  protected:
    ~UIScrollViewDelegate() = default;
};

class UIScrollView : public UIView {
  public:
    explicit UIScrollView(const CGRect& frame = {});
    ~UIScrollView() override;

    void setDelegate(WeakRef<UIScrollViewDelegate> delegate) { delegate_ = delegate; }
    UIScrollViewDelegate* delegate() const { return delegate_.get(); }

    CGSize contentSize() const { return contentSize_; }
    void setContentSize(CGSize size) { changeContent(size, inset_); }
    /// The point of the content at the view's top left corner.
    CGPoint contentOffset() const { return bounds().origin; }
    void setContentOffset(CGPoint offset) { setContentOffset(offset, false); }
    void setContentOffset(CGPoint offset, bool animated);
    /// Free space around the content. At the top of the content the space above it comes into view with it.
    UIEdgeInsets contentInset() const { return inset_; }
    void setContentInset(const UIEdgeInsets& inset) { changeContent(contentSize_, inset); }
    /// Changes both in one step. What is seen stays in place as far as the new edges allow, at rest as well
    /// as under a finger and in a run, which goes on within them. That needs to know by how much the content
    /// grew (or, negative, shrank) before what is seen.
    void changeContent(CGSize size, const UIEdgeInsets& inset, CGPoint growthBefore = {});
    /// From here to the end, content may be taken away and built anew in several steps. What that cuts off
    /// the way scrolled comes back with the content, unless somebody scrolls meanwhile.
    static void beginRebuilding();
    static void endRebuilding();
    /// Where the content will stand when what runs now has ended.
    CGPoint restingOffset() const;
    /// For a change of the view's size that may be taken back, as when the device turns.
    struct Turn {
        CGPoint from;
        /// At first where the content stood before the last turn, unless somebody has scrolled since, or the
        /// content was laid out anew.
        std::optional<CGPoint> to;
    };
    Turn beginTurn();
    /// Whether it goes by itself to what is selected in it, whatever its size.
    virtual bool followsSelection() const { return paging_; }
    /// The view has its new size: the content goes to where it is to be, as far as the edges allow.
    void endTurn(const Turn& turn);
    /// The shortest way to see all of the rectangle, which is in the content's coordinates.
    void scrollRectToVisible(const CGRect& rect, bool animated);

    /// Whether the content is higher than the view.
    bool isLong() const { return largestOffset().y > smallestOffset().y; }
    bool isScrollEnabled() const { return scrollEnabled_; }
    void setScrollEnabled(bool enabled) { scrollEnabled_ = enabled; }
    bool isPagingEnabled() const { return paging_; }
    void setPagingEnabled(bool paging) { paging_ = paging; }
    /// Whether another page than the view's is turned to. In its own it may still be scrolled out of sight.
    bool isTurnedAwayFrom(const UIView& inside) const;
    /// A drag that begins along one axis stays on it.
    void setDirectionalLockEnabled(bool locked) { directionalLock_ = locked; }
    /// Off: the content stops dead at its edges.
    bool bounces() const { return bounces_; }
    void setBounces(bool bounces) { bounces_ = bounces; }
    void setAlwaysBounceVertical(bool always) { alwaysBounceVertical_ = always; }
    void setAlwaysBounceHorizontal(bool always) { alwaysBounceHorizontal_ = always; }
    void setShowsVerticalScrollIndicator(bool shows) { showsVertical_ = shows; }
    void setShowsHorizontalScrollIndicator(bool shows) { showsHorizontal_ = shows; }
    /// They are seen while the content moves. On: also from now on, until it has moved.
    void showIndicators(bool shown);

    /// The finger is down on the content.
    bool isTracking() const { return tracking_; }
    /// The finger moves the content.
    bool isDragging() const { return drag_ != nullptr; }
    /// The content runs on after the finger.
    bool isDecelerating() const { return decelerating_; }

    /// Two fingers change it, or the wheel while Ctrl is held, about the point where they are; this call does
    /// it about the middle.
    CGFloat zoomScale() const { return zoomScale_; }
    void setZoomScale(CGFloat scale);
    /// Two fingers are scaling the content.
    bool isZooming() const { return zooming_; }
    /// 1, as it is at first, leaves nothing to zoom.
    void setMaximumZoomScale(CGFloat scale) { maximumZoom_ = scale; }

    void layoutSubviews() override;
    /// What lies over the upper and the lower edge while the content scrolls. What is brought into sight
    /// stays clear of it.
    virtual UIEdgeInsets coveredEdges() const { return {}; }

  protected:
    friend class TouchDispatcher;
    /// A run ends where it is now.
    void stopRun();
    /// Called after each change of the offset, before the delegate is.
    virtual void didScroll() {}
    /// What the user scrolls down or up comes to rest on a multiple of it. 0: anywhere.
    void setRestingStep(CGFloat step) { restingStep_ = step; }
    void drawOver(const CGRect& dirty, CGContext& context) override;

  private:
    struct Motion;  // the run after a drag, the way back from beyond an edge, an animated offset
    struct Drag;
    bool canScrollAlong(bool horizontal) const;
    bool canDrag(CGPoint way) const;
    /// Whether the content can follow a finger going this way without leaving its edges.
    bool hasRoomFor(CGPoint way) const;
    /// With the touch as it is now: it may go on while the delegate hears of the drag.
    void dragBegan(CGPoint start, UITouch touch);
    void dragMoved(CGPoint at, double time);
    void dragEnded(double time, bool cancelled);
    /// A finger came down on the view: whether that was moving with the content. Ends most runs.
    bool stopForTouch(const UIView& touched);
    /// Takes the content back into its limits and onto a page.
    void settle();
    /// What the content does by itself from an offset; false when it stays.
    bool plan(CGPoint from, CGPoint velocity, Motion& motion) const;
    bool wheel(CGPoint way);
    std::shared_ptr<UIView> zoomedView();
    bool canZoom() { return maximumZoom_ > 1 && zoomedView(); }
    /// The content at one point of the view is seen at the other one afterwards.
    void zoomTo(CGFloat scale, CGPoint from, CGPoint to);
    void zoomEnded();
    CGPoint smallestOffset() const;
    CGPoint largestOffset() const;
    CGPoint limited(CGPoint offset) const;
    /// Somebody scrolls: nothing comes back to where it was.
    void forgetPlaces();
    /// The edges have let the content go to the second place only.
    void noteCut(CGPoint wanted, CGPoint given);
    void moveTo(CGPoint offset);
    /// What the finger moves the content to: beyond an edge less and less.
    CGPoint heldBack(CGPoint wanted) const;
    /// The other way round: what the finger wants where the content stands.
    CGPoint letGo(CGPoint offset) const;
    /// The edges have moved, and the content with them: what runs goes on from this offset, within the new
    /// ones.
    void redirect(CGPoint from, CGPoint growthBefore);
    void run(std::unique_ptr<Motion> motion);
    void step();
    void endMotion();

    WeakRef<UIScrollViewDelegate> delegate_;
    std::unique_ptr<Motion> motion_;
    std::unique_ptr<Drag> drag_;
    CGSize contentSize_;
    UIEdgeInsets inset_;
    CGPoint cut_;                  // off the way scrolled, while content is built anew
    std::optional<CGPoint> left_;  // with the last turn
    CGFloat zoomScale_ = 1, maximumZoom_ = 1;
    CGFloat restingStep_ = 0;
    uint64_t call_ = 0;        // the motion's next step, or the end of the wheel's turning
    uint64_t hidingCall_ = 0;  // of the indicators
    bool scrollEnabled_ : 1 = true;
    bool paging_ : 1 = false;
    bool directionalLock_ : 1 = false;
    bool bounces_ : 1 = true;
    bool alwaysBounceVertical_ : 1 = false;
    bool alwaysBounceHorizontal_ : 1 = false;
    bool showsVertical_ : 1 = true;
    bool showsHorizontal_ : 1 = true;
    bool indicatorsShown_ : 1 = false;
    bool tracking_ : 1 = false;
    bool decelerating_ : 1 = false;
    bool lifting_ : 1 = false;  // the finger has just gone, and what comes then is still to be settled
    bool zooming_ : 1 = false;
};
