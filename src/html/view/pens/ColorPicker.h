// A strip of all colours from top to bottom, with a box beside it that shows the one under the finger. It
// goes when the finger lifts.
#pragma once

#include "platform/controls/UIControl.h"

class ColorPicker : public UIControl {
  public:
    explicit ColorPicker(const CGRect& frame);
    void onColorChange(std::function<void(const UIColor&)> changed) { changed_ = std::move(changed); }
    UIColor colorAt(CGFloat y) const;

    bool holdsDrag() const override { return true; }
    /// It takes the touches beside it too, which close it.
    bool pointInside(CGPoint, UIEvent*) override { return true; }
    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent&) override { pick(*touches.front()); }
    void touchesCancelled(const UITouchSet& touches, UIEvent&) override { pick(*touches.front()); }
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    void pick(const UITouch& touch);

    const std::shared_ptr<UIView> box_ = std::make_shared<UIView>(CGRect(-70, 100, 60, 60));
    std::function<void(const UIColor&)> changed_;
};
