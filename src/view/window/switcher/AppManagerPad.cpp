#include "view/window/switcher/AppManagerPad.h"

#include "html/view/rows/IconFit.h"
#include "html/view/text/WrappedText.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/Paths.h"

namespace {

// On a phone, in points.
constexpr int ColumnWidth = 106, RowStep = 81, Top = 10;
constexpr int ImageWidth = 68, ImageHeight = 46, LabelGap = 4;
constexpr int LabelSize = 13;
constexpr int Radius = 6;
constexpr unsigned OutlineColor = MAKE_RGB(179, 179, 179, 255);
constexpr unsigned LabelColor = MAKE_RGB(255, 255, 255, 255);
constexpr unsigned PressedLabelColor = MAKE_RGB(255, 174, 0, 255);

JRef<Font*> labelFont(double scale) {
    return ResMng::getFont(FontBold, static_cast<int>(LabelSize * scale));
}

JRef<ImageExt*> imageAt(const std::string& path, const char* standIn) {
    const JRef<ImageExt*> image = ImageExt::LoadImageFromFile(path.c_str());
    return image ? image : ImageExt::LoadImageFromFile(Utils::getFilePath(standIn));
}

}  // namespace

void AppManagerPad::addApp(const std::string& appId, const std::string& name, const std::string& image,
                           const std::string& pressedImage) {
    cells_.push_back({appId, newString(name), image, pressedImage});
}

void AppManagerPad::layOut(int width, double scale) {
    scale_ = scale;
    const auto scaled = [scale](int points) { return static_cast<int>(points * scale); };
    const int columns = std::max(1, width / scaled(ColumnWidth)), columnWidth = width / columns;
    const int imageWidth = scaled(ImageWidth), left = (columnWidth - imageWidth) / 2;
    const JRef<Font*> font = labelFont(scale);
    for (int i = 0; i < std::ssize(cells_); ++i) {
        Cell& cell = cells_[size_t(i)];
        const int labelHeight =
            cell.label->length() == 0 ? 0 : font->measureText(cell.label, imageWidth)->height;
        cell.place = {left + i % columns * columnWidth, scaled(Top) + i / columns * scaled(RowStep),
                      imageWidth, std::min(scaled(ImageHeight + LabelGap) + labelHeight, scaled(RowStep))};
    }
    const int rows = (static_cast<int>(cells_.size()) + columns - 1) / columns;
    contentHeight_ = scaled(Top) + rows * scaled(RowStep);
    setNeedsDisplay();
}

void AppManagerPad::clearImgs() {
    for (Cell& cell : cells_) cell.image = cell.pressedImage = nullptr;
    setNeedsDisplay();
}

void AppManagerPad::paint(Graphics& graphics, const RectExt& area) {
    graphics.setClip(area, Radius);
    graphics.fillGradienRectangle(MAKE_RGB(255, 255, 255, 59), MAKE_RGB(0, 0, 0, 59), area, FillTopToBottom);
    graphics.setClip();
    graphics.drawRoundRect(OutlineColor, area, Radius, 0, 1);
    const JRef<Font*> font = labelFont(scale_);
    const int imageHeight = static_cast<int>(ImageHeight * scale_);
    for (int i = 0; i < std::ssize(cells_); ++i) {
        Cell& cell = cells_[size_t(i)];
        if (!cell.image) {
            cell.image = imageAt(cell.imagePath, "./res/img/home/logo_h.png");
            cell.pressedImage = imageAt(cell.pressedImagePath, "./res/img/home/selectlogo_h.png");
        }
        if (!cell.image) continue;
        const JRef<ImageExt*>& image = isPressed(i) && cell.pressedImage ? cell.pressedImage : cell.image;
        const auto& [x, y, width, height] = cell.place;
        const RectExt size = IconFit::within(*image, IconFit::sized(*image, width, 0), width, imageHeight);
        graphics.drawImage(image, {x + (width - size.width) / 2, y + (imageHeight - size.height) / 2,
                                   size.width, size.height});
        const int labelTop = static_cast<int>((ImageHeight + LabelGap) * scale_);
        // The row has room for two lines.
        const JRef<String*> lines = WrappedText::within(*font, cell.label, width, 2 * font->getHeight());
        const std::u16string_view label = utf16(lines);
        const int first = font->measureTextPos(label, 0, width);
        const int shown = std::max(first, font->measureTextPos(label, first, width));
        graphics.drawString(font, label, 0, shown, {x, y + labelTop, width, height - labelTop},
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
