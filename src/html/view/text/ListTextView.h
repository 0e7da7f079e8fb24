// Lists of lines: "ol" numbers its "li" lines, "ul" marks them with dots.
#pragma once

#include "html/view/core/VlayoutView.h"

class OlView : public VlayoutView {
  public:
    explicit OlView(Element* element) : VlayoutView(element) {}
};

class UlView : public VlayoutView {
  public:
    explicit UlView(Element* element) : VlayoutView(element) {}
};

/// One line: its number or dot in a column of its own, then the text and what else the line holds.
class LiView : public BlockView {
  public:
    explicit LiView(Element* element) : BlockView(element) {}

    void paint(Graphics* graphics, const RectExt& area) override;

  protected:
    EdgeSizes insets() const override;

  private:
    /// The list that numbers this line, or null.
    const BlockView* numberedList() const;
    std::string mark() const;
    /// With the gap; the same for all lines of a list.
    int markColumnWidth() const;
};
