// One line of a list: its number or dot in a column of its own, then the text and what else the line holds.
#pragma once

#include "html/view/BlockView.h"

class LiView : public BlockView {
  public:
    explicit LiView(Element* element) : BlockView(element) {}

    void setParent(View* newParent) override;
    void paint(Graphics* graphics, const RectExt& area) override;

  protected:
    EdgeSizes insets() const override;

  private:
    std::string mark() const;
};
