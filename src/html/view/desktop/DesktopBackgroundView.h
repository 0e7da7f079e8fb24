// The ground of the launcher with the strip for the logos. It places the pages and the bar under them.
#pragma once

#include "platform/views/UIView.h"

class DesktopBackgroundView : public UIView {
  public:
    DesktopBackgroundView(const std::shared_ptr<UIView>& pages, const std::shared_ptr<UIView>& bar);

    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    std::shared_ptr<UIView> pages_, bar_;
};
