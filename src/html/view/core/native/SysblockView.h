// The native view of blocks and pages: scrolls its content, shows a background picture, and tells its page
// view about touches, swipes and scrolling.
#pragma once

#include "event/Module.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/TouchedThing.h"
#include "platform/views/WheelTarget.h"

class UIImageView;

class SysblockView : public UIScrollView,
                     public UIScrollViewDelegate,
                     public TouchedThingSource,
                     public WheelBeyondEdge {
  public:
    explicit SysblockView(const CGRect& frame);
    ~SysblockView() override;

    /// A page as owner gets its touches in coordinates of the screen, a page view in those of this view. Not
    /// kept alive.
    Module* wnd() const { return wnd_.get(); }
    void setWnd(WeakRef<Module> owner) { wnd_ = owner; }
    /// The separate view that shows the background of body, header, footer and side containers.
    const std::shared_ptr<UIImageView>& bgimageview() const { return bgimageview_; }
    void setBgimageview(const std::shared_ptr<UIImageView>& view) { bgimageview_ = view; }
    /// On: the ends of drags and runs are reported too, not only the scrolling itself.
    void setResponseScroll(bool responds) { responseScroll_ = responds; }
    /// Swipes to the left and to the right run the owner's handlers for them when the finger lifts.
    void setrecognizer();

    const UIView* addTouchedThings(CGPoint point, TouchedThings& things) const override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    UIEdgeInsets coveredEdges() const override;
    void scrollViewDidScroll(UIScrollView&) override;
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override;
    void scrollViewDidEndDecelerating(UIScrollView&) override;
    bool wheelTurnedBeyond(CGPoint way) override;
    void report(bool dragEnded, bool atRest);
    class SidewaysDrag;
    void swiped(CGPoint from, CGPoint to);

    WeakRef<Module> wnd_;
    std::shared_ptr<UIImageView> bgimageview_;
    bool responseScroll_ = false;
};
