// The bar at the top of a page with the page's name.
#pragma once

#include "html/view/core/View.h"

class TitleView : public View {
  public:
    /// The text in the element becomes the page's name.
    explicit TitleView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void initCssProperties() override;
    void loadSkinStyle() override;
    void createSysView() override;

    /// False for a page that says show="false": the bar then has no height.
    bool getIsShowTitleView() const { return isShown_; }

  private:
    void paint(Graphics* graphics, const RectExt& area) override;
    bool isShown_ = true;
};
