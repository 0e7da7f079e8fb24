// One open app in the switcher: its name above a picture of its screen. A tap on the picture is reported as
// "open" and the app's id.
#pragma once

#include "os/image/ImageExt.h"
#include "view/window/switcher/SwitcherWidget.h"

class PadView : public SwitcherWidget {
  public:
    static constexpr int NameHeight = 40;

    using SwitcherWidget::SwitcherWidget;

    std::string appId;
    std::string appName;
    JRef<ImageExt*> image;
    bool hidesName = false;

  protected:
    void paint(Graphics& graphics, const RectExt& area) override;
    int cellAt(PointExt point) const override;
    void onTap(int) override { report("open", appId); }

  private:
    RectExt imageRect() const;
};
