// The bar of the app switcher, with cells for commands. A tap is reported as "appcmd" and the cell's number;
// a shake of the device is passed on too.
#pragma once

#include <vector>

#include "html/view/core/native/DispatchView.h"
#include "os/image/ImageExt.h"
#include "view/window/switcher/SwitcherWidget.h"

class AppManagerBar : public SwitcherWidget, public AppManagerBarShake {
  public:
    struct Cell {
        std::string image, selectedImage, disabledImage;  // paths
        std::string label;
        RectExt place = {};
        bool isEnabled = true;
    };

    using SwitcherWidget::SwitcherWidget;
    void manbarshakeEvent(int value) override;

    std::vector<Cell> cells;
    bool swallowsNextTap = false;

  protected:
    void paint(Graphics& graphics, const RectExt& area) override;
    int cellAt(PointExt point) const override;
    void onTap(int cell) override;

  private:
    JRef<ImageExt*> background_;
};
