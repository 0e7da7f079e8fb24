// The button that closes an open app in the switcher. A tap is reported as "close" and the app's id; a
// hidden button takes none.
#pragma once

#include "view/window/switcher/SwitcherWidget.h"

class CloseRectView : public SwitcherWidget {
  public:
    using SwitcherWidget::SwitcherWidget;

    std::string appId;

  protected:
    void paint(Graphics& graphics, const RectExt& area) override;
    int cellAt(PointExt point) const override;
    void onTap(int) override { report("close", appId); }
};
