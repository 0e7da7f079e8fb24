// What a finger draws on. The ink is kept in a picture, so a move costs the same however much is drawn.
#pragma once

#include "platform/controls/UIControl.h"

class CGBitmapContext;

class DrawingSurface : public UIControl {
  public:
    ~DrawingSurface() override;
    /// A stroke is never taken for a swipe.
    bool holdsDrag() const override { return true; }
    void drawRect(const CGRect& dirty, CGContext& context) override;

  protected:
    explicit DrawingSurface(const CGRect& frame);
    /// To draw into, in the view's coordinates. It is made at the first use, and what it holds is stretched
    /// when the view's size has changed since.
    CGContext& ink();
    void wipeInk();
    bool hasInk() const { return ink_ != nullptr; }
    /// Shows what was drawn between two points with a pen of that width.
    void inked(CGPoint from, CGPoint to, CGFloat width);
    /// Where there is ink.
    const CGRect& inkArea() const { return inkArea_; }

  private:
    void didMoveToWindow() override;

    std::shared_ptr<const void> wholeWay_;
    std::unique_ptr<CGBitmapContext> ink_;
    CGRect inkArea_;
};
