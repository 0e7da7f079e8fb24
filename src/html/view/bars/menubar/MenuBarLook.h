// How a menu bar and its panels look as a whole; what differs between an entry's states stands in its record.
#pragma once

#include "html/view/bars/menubar/threeStateView.h"

struct MenuBarLook {
    SHOWTYPE showType = MenuIconAbove;
    bool isVertical = false;  // sub-menus stand one under the other, not in rows
    int fontSize = 0;         // of the menus
    unsigned backgroundColor = 0;
    unsigned panelColor = 0;
    unsigned clickColor = 0;    // behind the pressed menu, under the overlay
    unsigned currentColor = 0;  // behind the current one
    JRef<ImageExt*> overlay;
};
