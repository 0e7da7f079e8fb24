// The bar at the bottom of a preview: pictures or a text to tap, side by side.
#pragma once

#include <vector>

#include "platform/graphics/UIFont.h"
#include "platform/views/UIView.h"

struct PageCell {
    std::function<void()> action;
    std::string image = {}, pressedImage = {};  // of the bundle
    std::string text = {};                      // in place of a picture
    bool isDimmed = false;                      // it would do nothing now
};

class PreviewBar : public UIView {
  public:
    static constexpr int HeightDp = 64;

    /// The actions aren't called any more once their target is gone.
    PreviewBar(const CGRect& frame, const std::vector<PageCell>& cells, const UIFont& font,
               const Weakable* target);
    CGFloat middleOfCell(int index) const { return subviewAt(index)->center().x; }

    void drawRect(const CGRect& dirty, CGContext& context) override;
    // A touch between the cells is none on the preview.
    void touchesBegan(const UITouchSet&, UIEvent&) override {}
    void touchesEnded(const UITouchSet&, UIEvent&) override {}
};
