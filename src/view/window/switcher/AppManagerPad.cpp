#include "view/window/switcher/AppManagerPad.h"

#include "html/view/rows/IconFit.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/Paths.h"

namespace {

constexpr int Columns = 3;
constexpr int Left = 19, Top = 10;
constexpr int ColumnStep = 106, RowStep = 81;
constexpr int ImageWidth = 68, ImageHeight = 46;
constexpr int Radius = 6;
constexpr unsigned OutlineColor = MAKE_RGB(179, 179, 179, 255);
constexpr unsigned LabelColor = MAKE_RGB(255, 255, 255, 255);
constexpr unsigned PressedLabelColor = MAKE_RGB(255, 174, 0, 255);

JRef<Font*> labelFont() {
    return ResMng::getFont(FontBold, 13);
}

JRef<ImageExt*> imageAt(const std::string& path, const char* standIn) {
    const JRef<ImageExt*> image = ImageExt::LoadImageFromFile(path.c_str());
    return image ? image : ImageExt::LoadImageFromFile(Utils::getFilePath(standIn));
}

}  // namespace

void AppManagerPad::addApp(const std::string& appId, const std::string& name, const std::string& image,
                           const std::string& pressedImage) {
    const int index = static_cast<int>(cells_.size());
    const JRef<String*> label = newString(name);
    const int labelHeight = name.empty() ? 0 : labelFont()->measureText(label, ImageWidth)->height;
    cells_.push_back({appId,
                      label,
                      image,
                      pressedImage,
                      {Left + index % Columns * ColumnStep, Top + index / Columns * RowStep, ImageWidth,
                       std::min(ImageHeight + labelHeight, RowStep)}});
    setNeedsDisplay();
}

void AppManagerPad::clearImgs() {
    for (Cell& cell : cells_) cell.image = cell.pressedImage = nullptr;
    setNeedsDisplay();
}

int AppManagerPad::contentHeight() const {
    return Top + (static_cast<int>(cells_.size()) + Columns - 1) / Columns * RowStep;
}

void AppManagerPad::paint(Graphics& graphics, const RectExt& area) {
    graphics.setClip(area, Radius);
    graphics.fillGradienRectangle(MAKE_RGB(255, 255, 255, 59), MAKE_RGB(0, 0, 0, 59), area, FillTopToBottom);
    graphics.setClip();
    graphics.drawRoundRect(OutlineColor, area, Radius, 0, 1);
    const JRef<Font*> font = labelFont();
    for (int i = 0; i < std::ssize(cells_); ++i) {
        Cell& cell = cells_[size_t(i)];
        if (!cell.image) {
            cell.image = imageAt(cell.imagePath, "./res/img/home/logo_h.png");
            cell.pressedImage = imageAt(cell.pressedImagePath, "./res/img/home/selectlogo_h.png");
        }
        if (!cell.image) continue;
        const JRef<ImageExt*>& image = isPressed(i) && cell.pressedImage ? cell.pressedImage : cell.image;
        const auto& [x, y, width, height] = cell.place;
        const RectExt size = IconFit::within(*image, IconFit::sized(*image, width, 0), width, ImageHeight);
        graphics.drawImage(image, {x + (width - size.width) / 2, y + (ImageHeight - size.height) / 2,
                                   size.width, size.height});
        graphics.drawString(font, cell.label, {x, y + ImageHeight, width, height - ImageHeight},
                            isPressed(i) ? PressedLabelColor : LabelColor, AlignCenter | AlignMiddle);
    }
}

int AppManagerPad::cellAt(PointExt point) const {
    for (int i = 0; i < std::ssize(cells_); ++i) {
        const Cell& cell = cells_[size_t(i)];
        if (cell.image && cell.place.contains(point.x, point.y)) return i;
    }
    return NoCell;
}

void AppManagerPad::onTap(int cell) {
    CGRect below = frame();
    below.origin.y = Global::getGlobal()->getScreenHeight();
    setFrame(below);
    report("newapp", cells_[size_t(cell)].appId);
}
