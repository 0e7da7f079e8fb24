#include "view/window/switcher/AppManagerBar.h"

#include "event/AppEvents.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"

namespace {
constexpr int IconSide = 24;
constexpr int IconTop = 6;
}  // namespace

void AppManagerBar::manbarshakeEvent(int value) {
    ShakeEvent event;
    event.value = value;
    if (parent) parent->handleEvent(event);
}

void AppManagerBar::paint(Graphics& graphics, const RectExt& area) {
    if (!background_) background_ = ImageExt::LoadImageFromFile("bundle:menubarbg_swithappview.png");
    graphics.drawImage(background_, area);
    const JRef<Font*> font = ResMng::getFont(0, Palette::CaptionSize);
    for (int i = 0; i < std::ssize(cells); ++i) {
        const Cell& cell = cells[size_t(i)];
        const std::string& usable = isPressed(i) ? cell.selectedImage : cell.image;
        const auto& [x, y, width, height] = cell.place;
        graphics.drawImage(
            ImageExt::LoadImageFromFile((cell.isEnabled ? usable : cell.disabledImage).c_str()),
            {x + (width - IconSide) / 2, y + IconTop, IconSide, IconSide});
        const int top = IconTop + IconSide;
        graphics.drawSingleLineString(font, newString(cell.label), {x, y + top, width, height - top},
                                      cell.isEnabled ? Palette::OnAccent : Palette::SecondaryText,
                                      AlignCenter, AlignMiddle);
    }
}

int AppManagerBar::cellAt(PointExt point) const {
    for (int i = 0; i < std::ssize(cells); ++i) {
        if (cells[size_t(i)].place.contains(point.x, point.y)) return i;
    }
    return NoCell;
}

void AppManagerBar::onTap(int cell) {
    if (!std::exchange(swallowsNextTap, false) && cells[size_t(cell)].isEnabled)
        report("appcmd", std::to_string(cell));
}
