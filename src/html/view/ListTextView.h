// Lists of lines: "ol" numbers its "li" lines, "ul" marks them with a dot.
#pragma once

#include "html/view/VlayoutView.h"

class OlView : public VlayoutView {
  public:
    explicit OlView(Element* element);
};

class UlView : public VlayoutView {
  public:
    explicit UlView(Element* element);
};

/// One line: the mark in a column of its own, then the text and what else the line holds.
class LiView : public BlockView {
  public:
    explicit LiView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;

  private:
    JRef<String*> mark() const;
};
