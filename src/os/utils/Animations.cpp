#include "os/utils/Animations.h"

#include <iterator>

namespace {
// By number.
constexpr const char* Names[] = {
    "none",
    "flipfromLeft",
    "flipfromright",
    "curlup",
    "curldown",
    "fade",
    "flipfromtop",
    "flipfrombottom",
    "slideright",
    "slideleft",
    "slideup",
    "slidedown",
    "zoom",
    "diagonalexpandfromlefttop",
    "diagonalexpandfromleftbottom",
    "diagonalexpandfromrighttop",
    "diagonalexpandfromrightbottom",
    "diagonalshrinktolefttop",
    "diagonalshrinktoleftbottom",
    "diagonalshrinktorighttop",
    "diagonalshrinktorightbottom",
};
constexpr int NumberShift = 20;
}  // namespace

SwitchPageAnimationOptions Utils::parserAnimation(const JRef<String*>& name,
                                                  SwitchPageAnimationOptions defaultValue) {
    for (size_t i = 0; name && i < std::size(Names); ++i) {
        if (name->equals(Names[i])) return static_cast<SwitchPageAnimationOptions>(i << NumberShift);
    }
    return defaultValue;
}

JRef<String*> Utils::getAnimationStr(SwitchPageAnimationOptions animation) {
    const size_t number = animation >> NumberShift;
    const bool known = number << NumberShift == animation && number < std::size(Names);
    return new String(Names[known ? number : 0]);
}
