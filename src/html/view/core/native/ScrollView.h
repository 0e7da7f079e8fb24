// The native view of page views that scroll a picture of their own: draws through draw events and passes on
// taps, both in the coordinates of the content.
#pragma once

#include "event/Module.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/TouchedThing.h"

class ScrollView : public UIScrollView, public UIScrollViewDelegate, public TouchedThingSource {
  public:
    explicit ScrollView(const CGRect& frame);

    Module* wnd() const { return wnd_.get(); }
    void setWnd(WeakRef<Module> owner);
    /// For content where the second tap of a double tap means something of its own.
    void setTakesDoubleTaps(bool takes) { takesDoubleTaps_ = takes; }

    void drawRect(const CGRect& dirty, CGContext& context) override;
    const UIView* addTouchedThings(CGPoint point, TouchedThings& things) const override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    bool ignores(const UITouchSet& touches) const;
    void scrollViewDidScroll(UIScrollView&) override;

    WeakRef<Module> wnd_;
    bool takesDoubleTaps_ = false;
};
