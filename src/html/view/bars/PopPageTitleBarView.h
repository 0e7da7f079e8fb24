// The "poppagetitle" of a pop-up page: its caption, on a tab that hangs from the top edge.
#pragma once

#include "html/view/core/View.h"

class PopPageTitleBarView : public View {
  public:
    explicit PopPageTitleBarView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void loadSkinStyle() override;
    void onCssChangedNoRedraw() override;
    void paint(Graphics* graphics, const RectExt& area) override;

  private:
    JRef<String*> text_;
};
