// Where a small menu stands beside the view that has opened it: below an anchor in the upper half of the
// screen, else above it, and within the page. All in pixels of the screen.
#pragma once

#include "os/graphics/Geometry.h"

struct MenuSurroundings {
    RectExt anchor;
    RectExt page;
    int menuWidth = 0;
    int menuHeight = 0;
    int screenHeight = 0;
    int topInset = 0;  // what the status bar covers
};

struct MenuPlacement {
    RectExt menu;
    RectExt pointer;  // the triangle is in its middle
    bool isAbove = false;
};

MenuPlacement placeMenu(const MenuSurroundings& around);
