// A block that stays where it is while the body scrolls: placed against the whole page by "left", "top",
// "right" and "bottom", and centred where neither side is given. It stands in a "fixset" beside the body.
#pragma once

#include "html/view/core/DivView.h"

class FixView : public DivView {
  public:
    explicit FixView(Element* element) : DivView(element) {}

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    /// The page's own native view: nothing of it scrolls.
    std::shared_ptr<UIView> parentSysView() override;
    bool canScroll() const override { return false; }
    void resetAllAttrsAndStyle(bool force) override;
    void initCssProperties() override;

    /// Of markup that holds <fix> ... </fix> only that stretch counts.
    void setInnerHtml(const JRef<String*>& markup);

  protected:
    bool alwaysNeedsSysView() const override { return true; }

  private:
    bool isInFixset() const;
    /// In landscape a side replaces the opposite one that the upright page sets.
    void dropOppositeSides();
};
