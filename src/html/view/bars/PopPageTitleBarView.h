// The "poppagetitle" of a pop-up page: its caption, as an alert shows its title.
#pragma once

#include "html/view/core/View.h"

class PopPageTitleBarView : public View {
  public:
    explicit PopPageTitleBarView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void loadSkinStyle() override;
    void initCssProperties() override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;

  private:
    JRef<String*> text_;
};
