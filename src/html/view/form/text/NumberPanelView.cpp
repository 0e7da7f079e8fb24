#include "html/view/form/text/NumberPanelView.h"

#include "html/view/form/PopupChoice.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int Columns = 3;
constexpr int Rows = 5;
constexpr int Bar = 12;  // the last cell
constexpr int HeightDp = 172;
constexpr int HighlightPercent = 50;
}  // namespace

int NumberPanelView::getPreferredSpan(int axis) {
    if (axis == 1) return Utils::getPixelByDp(HeightDp);
    return axis == 0 ? Global::getGlobal()->getScreenWidth() : 0;
}

SizeExt NumberPanelView::setSize(int availableWidth, int, int, int) {
    rect.width = std::min(availableWidth, getPreferredSpan(0));
    rect.height = getPreferredSpan(1);
    return {rect.width, rect.height};
}

RectExt NumberPanelView::cellArea(int cell) const {
    // One pixel lies before each cell.
    const int width = (rect.width - Columns) / Columns, height = (rect.height - (Rows - 1)) / Rows;
    return {cell % Columns * (width + 1) + 1, cell / Columns * (height + 1) + 1,
            cell == Bar ? rect.width - 1 : width, height};
}

void NumberPanelView::paint(Graphics* graphics, const RectExt& area) {
    if (!backgroundImage) backgroundImage = getJImageFromBundle("numberpanel.png");
    graphics->drawImage(backgroundImage, area);
    for (int cell = 0; cell <= Bar; ++cell) {
        const JRef<ImageExt*> highlight = isPressed(cell) ? getJImageFromBundle("snumberpanel.png") : nullptr;
        if (!highlight) continue;
        highlight->setAlpha(HighlightPercent);
        graphics->drawImage(highlight, cellArea(cell));
    }
}

int NumberPanelView::partAt(PointExt point) {
    for (int cell = 0; cell <= Bar; ++cell) {
        const RectExt area = cellArea(cell);
        if (RectExt(area.x, area.y, area.width - 1, area.height - 1).contains(point.x, point.y)) return cell;
    }
    return DeadPart;
}

void NumberPanelView::onTap(int cell) {
    reportChoice(*this, cell);
}
