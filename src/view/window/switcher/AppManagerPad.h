// Apps to choose from, three in a row, each a picture over its name. A tap is reported as "newapp" and the
// app's id, and moves the pad out of sight.
#pragma once

#include <vector>

#include "os/image/ImageExt.h"
#include "view/window/switcher/SwitcherWidget.h"

class AppManagerPad : public SwitcherWidget {
  public:
    static constexpr int Width = 320;
    static constexpr int UsualHeight = 230;

    using SwitcherWidget::SwitcherWidget;
    /// Pictures by their paths. An app without any keeps its place empty.
    void addApp(const std::string& appId, const std::string& name, const std::string& image,
                const std::string& pressedImage);
    /// What all its rows take.
    int contentHeight() const;

  protected:
    void paint(Graphics& graphics, const RectExt& area) override;
    int cellAt(PointExt point) const override;
    void onTap(int cell) override;

  private:
    struct Cell {
        std::string appId;
        JRef<String*> label;
        JRef<ImageExt*> image, pressedImage;
        RectExt place;  // of picture and label
    };
    std::vector<Cell> cells_;
};
