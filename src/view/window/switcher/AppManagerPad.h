// Apps to choose from, each a picture over its name, on a phone three in a row. A tap is reported as "newapp"
// and the app's id, and moves the pad out of sight.
#pragma once

#include <vector>

#include "os/image/ImageExt.h"
#include "view/window/switcher/SwitcherWidget.h"

class AppManagerPad : public SwitcherWidget {
  public:
    static constexpr int UsualHeight = 230;

    using SwitcherWidget::SwitcherWidget;
    /// Pictures by their paths. An app without any keeps its place empty.
    void addApp(const std::string& appId, const std::string& name, const std::string& image,
                const std::string& pressedImage);
    /// Forgets the pictures; the next drawing loads them from their paths again.
    void clearImgs();
    /// Puts as many into a row as the width has room for. The scale is 1 on a phone.
    void layOut(int width, double scale);
    /// What all rows take.
    int contentHeight() const { return contentHeight_; }

  protected:
    void paint(Graphics& graphics, const RectExt& area) override;
    int cellAt(PointExt point) const override;
    void onTap(int cell) override;

  private:
    struct Cell {
        std::string appId;
        JRef<String*> label;
        std::string imagePath, pressedImagePath;
        RectExt place = {};                                       // of picture and label
        JRef<ImageExt*> image = nullptr, pressedImage = nullptr;  // loaded when the cell is drawn
    };
    std::vector<Cell> cells_;
    double scale_ = 1;
    int contentHeight_ = 0;
};
