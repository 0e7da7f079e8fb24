// Where the tiles of a grid lie, and where background, icon and text lie in each of them. All in pixels.
#pragma once

#include "os/graphics/Geometry.h"

enum class GridShowType { Text = 0, Icon = 1, Mixed = 2 };

struct GridLayout {
    struct Given {
        GridShowType type;
        int width;
        int columns;
        int columnSpacing;
        int rowSpacing;
        int lineHeight;
        int padding;  // around the background, and again around the icon
        // SizeNotSet where the style says nothing.
        SizeExt cell;
        SizeExt icon;
    };
    static GridLayout of(const Given& given);

    RectExt cellAt(int index) const;
    int heightFor(int cellCount) const;

    // Within a tile; empty for what its type doesn't show.
    RectExt background;
    RectExt icon;
    RectExt text;

    RectExt first;  // the first tile in the grid
    int columns = 1;
    int columnSpacing = 0;
    int rowSpacing = 0;
};
