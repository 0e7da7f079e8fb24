// The native view of a page view that draws and takes touches itself: hands its owner draw and pen events.
#pragma once

#include "event/Module.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/TouchedThing.h"
#include "platform/views/UIView.h"

class canvas : public UIView, public TouchedThingSource {
  public:
    explicit canvas(const CGRect& frame) : UIView(frame) {}
    ~canvas() override;

    /// The page view whose picture and touches these are. Not kept alive.
    Module* wnd() const { return wnd_.get(); }
    void setWnd(WeakRef<Module> owner);
    /// The finger that is down won't become a long press any more.
    void closeLongPressTimer();

    void drawRect(const CGRect& dirty, CGContext& context) override;
    const UIView* addTouchedThings(CGPoint point, TouchedThings& things) const override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;
    /// For a page view that is typed into. Its editor takes the keyboard.
    bool canBecomeFirstResponder() const override;
    bool becomeFirstResponder() override;
    bool enterByTab(bool forward) override;
    bool leaveByTab(bool forward) override;

  private:
    void longPressed();
    WeakRef<Module> wnd_;
    RunLoop::CallId longPressCall_ = 0;
    CGPoint start_;
    bool longPress_ = false;  // taken as one: no pen-up follows
};
