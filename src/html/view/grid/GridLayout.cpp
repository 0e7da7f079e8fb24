#include "html/view/grid/GridLayout.h"

#include <algorithm>

namespace {
bool isSet(int size) {
    return size >= 0;
}
}  // namespace

GridLayout GridLayout::of(const Given& given) {
    GridLayout layout;
    const int columns = layout.columns = given.columns;
    layout.rowSpacing = given.rowSpacing;
    layout.columnSpacing = given.columnSpacing;
    int width = std::max(0, (given.width - given.columnSpacing * (columns - 1)) / columns);
    if (isSet(given.cell.width)) {
        width = std::min(given.width / columns, given.cell.width);
        layout.columnSpacing = (given.width - columns * width) / std::max(columns - 1, 1);
    }

    const int padding = given.padding;
    const int line = given.type == GridShowType::Icon ? 0 : given.lineHeight;
    const int iconHeight = isSet(given.icon.height) ? given.icon.height : given.icon.width;
    const int height = isSet(given.cell.height)           ? given.cell.height
                       : given.type == GridShowType::Text ? line + 2 * padding
                       : isSet(iconHeight)                ? line + iconHeight + 4 * padding
                                                          : line + width;
    layout.first = {columns == 1 ? (given.width - width) / 2 : 0, 0, width, height};

    const int inner = width - 2 * padding;
    if (given.type == GridShowType::Text) {
        layout.text = {padding, padding, inner, line};
        return layout;
    }
    const int aboveText = height - 2 * padding - line;
    const bool isSquare = given.type == GridShowType::Mixed && !isSet(given.cell.height);
    layout.background = {padding, padding, inner, isSquare ? inner : aboveText};
    if (given.type == GridShowType::Mixed) layout.text = {padding, height - padding - line, inner, line};

    const SizeExt room(inner - 2 * padding, aboveText - 2 * padding);
    const SizeExt size(isSet(given.icon.width) ? std::min(room.width, given.icon.width) : room.width,
                       isSet(iconHeight) ? std::min(room.height, iconHeight) : room.height);
    layout.icon = {2 * padding + (room.width - size.width) / 2, 2 * padding + (room.height - size.height) / 2,
                   size.width, size.height};
    return layout;
}

RectExt GridLayout::cellAt(int index) const {
    return {first.x + index % columns * (first.width + columnSpacing),
            index / columns * (first.height + rowSpacing), first.width, first.height};
}

int GridLayout::heightFor(int cellCount) const {
    return cellCount > 0 ? cellAt(cellCount - 1).y + first.height : 0;
}
