// A caption line over a block; a tap on the caption shows or hides the block.
#pragma once

#include <string>

#include "html/view/core/BlockView.h"

class CollapseView : public BlockView {
  public:
    explicit CollapseView(Element* element);

    JRef<String*> caption;
    void setExpanded(bool expanded);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int handlePenUpEvent(PenUpEvent& event) override;

  protected:
    EdgeSizes insets() const override;

  private:
    void foldChildren();
    void wrapCaption(int width);
    /// Whether a fold stands right above this one.
    bool followsAnother() const;
    bool expanded_ = true;
    std::u16string captionLines_;
    int captionHeight_ = 0;
};
