// The layer on which the strokes of a pen lie over the picture of a browse view.
#pragma once

#include <vector>

#include "platform/graphics/UIColor.h"
#include "platform/views/UIView.h"

class BrowseView;

/// A stroke of the pen. Points and width are in points of the picture as it was fitted into its view,
/// whatever the zoom.
struct SignLine {
    std::vector<CGPoint> points;
    UIColor color;
    CGFloat width = 5;
};

class SignView : public UIView {
  public:
    /// Draws the strokes of this browse view, which owns the layer.
    explicit SignView(const BrowseView& strokes);
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    const BrowseView& strokes_;
};
