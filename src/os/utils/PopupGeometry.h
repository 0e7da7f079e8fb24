// Where pop-up pages, toasts and menus stand, by the style text of their page or by default, and how a
// picture is fitted into a box.
#pragma once

#include <cstdint>

#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "os/utils/Animations.h"

/// What a pop-up's style says. -1 means not given.
struct PopPageStyle {
    JRef<String*> location =
        new String("normal");  // or relative, left, right, top, bottom, owndefine, position
    int x = -1;                // for owndefine
    int y = -1;
    bool isRelative = false;  // stands beside the view that opened it
    bool isDialog = false;    // what lies below takes no touches
    int top = -1;             // distances from the screen's edges, for position
    int bottom = -1;
    int left = -1;
    int right = -1;
    int width = 0;
    int height = 0;
    double opacity = 1;
    uint32_t backgroundColor = 0;
    SwitchPageAnimationOptions openAnimation{};
    SwitchPageAnimationOptions closeAnimation{};
};

namespace Utils {

/// Reads the location only.
void getPopPageAttributeByStyle(const JRef<String*>& style, JRef<String*>& location, int& x, int& y,
                                bool& isRelative);
/// Reads all of it into the record, whose opacity, colour and animations hold where the style is silent.
void getPopPageAttributeByStyle(const JRef<String*>& style, bool isNewApp, bool isDp, PopPageStyle& into);

int getPopPageDefaultWidth();
/// Centred on the screen. More than 4 rows count as 4 unless unlimited.
RectExt getPopPageRect(int rows, bool unlimited);
/// A picture of that size in the middle of the box, made smaller when it doesn't fit.
RectExt getCenterImageRect(const RectExt& box, int width, int height);

}  // namespace Utils
