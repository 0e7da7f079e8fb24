// The canvas element: a picture, white at first, that scripts draw into. It is made at the view's size when
// it is first needed and keeps that size; a view that changes its own stretches it.
#pragma once

#include <optional>

#include "html/view/core/View.h"

class Bitmap;

class CanvasView : public View {
  public:
    explicit CanvasView(Element* source);
    ~CanvasView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void paint(Graphics* graphics, const RectExt& area) override;

    /// The number of the attribute "width" or "height"; 0 without one.
    int attributeSize(int attributeId) const;
    /// Null for a canvas without width or height.
    JRef<Graphics*> getGraphics();
    /// Shows what was drawn, with the next frame.
    void update() { redrawSelf(); }
    /// Doesn't update.
    void clearScreen();

  private:
    JRef<Bitmap*> bitmap_;
    RectExt surface_;                   // what scripts can draw on
    std::optional<SizeExt> shownSize_;  // a hidden view has none of its own
};
