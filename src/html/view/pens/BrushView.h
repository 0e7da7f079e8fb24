// The surface of a signature: a soft round tip is stamped once for each pixel that the finger travels.
#pragma once

#include <cstdint>

#include "html/view/pens/DrawingSurface.h"

class BrushView : public DrawingSurface {
  public:
    BrushView(const CGRect& frame, int penSize);

    void erase();
    void setPenSize(int size);
    /// 0xRRGGBB; the top byte is ignored.
    void setBrushColor(uint32_t color);
    /// Whether anything has been drawn since the last erase.
    bool isDrawImage() const { return isDrawImage_; }
    /// The strokes on nothing, at imageSize.
    std::shared_ptr<UIImage> getBrushImage() { return snapshotImage(imageSize(), 1); }
    CGSize imageSize() const;
    /// A large surface of a tablet gives a picture of half its size.
    bool isNeedZoom() const;
    void renderLineFromPoint(CGPoint from, CGPoint to);

    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;

  private:
    const UIImage& tip(CGFloat width);

    int penSize_ = 1;  // in pixels of the picture
    uint32_t color_ = 0;
    std::shared_ptr<UIImage> tip_;  // in that size and colour
    bool isDrawImage_ = false;
};
