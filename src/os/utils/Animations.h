// The animations that pages open and close with.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

/// The animation's number shifted left by 20 bits; 0 is none.
using SwitchPageAnimationOptions = unsigned;

enum PageAnimation : SwitchPageAnimationOptions {
    AnimationNone = 0,
    AnimationFlipFromLeft = 1 << 20,
    AnimationFlipFromRight = 2 << 20,
    AnimationCurlUp = 3 << 20,
    AnimationCurlDown = 4 << 20,
    AnimationFade = 5 << 20,
    AnimationFlipFromTop = 6 << 20,
    AnimationFlipFromBottom = 7 << 20,
    AnimationSlideRight = 8 << 20,
    AnimationSlideLeft = 9 << 20,
    AnimationSlideUp = 10 << 20,
    AnimationSlideDown = 11 << 20,
    AnimationZoom = 12 << 20,
    AnimationDiagonalExpandFromLeftTop = 13 << 20,
    AnimationDiagonalExpandFromLeftBottom = 14 << 20,
    AnimationDiagonalExpandFromRightTop = 15 << 20,
    AnimationDiagonalExpandFromRightBottom = 16 << 20,
    AnimationDiagonalShrinkToLeftTop = 17 << 20,
    AnimationDiagonalShrinkToLeftBottom = 18 << 20,
    AnimationDiagonalShrinkToRightTop = 19 << 20,
    AnimationDiagonalShrinkToRightBottom = 20 << 20
};

namespace Utils {

/// Letter case counts; the default for a text that names no animation.
SwitchPageAnimationOptions parserAnimation(const JRef<String*>& name,
                                           SwitchPageAnimationOptions defaultValue);
/// "none" for a number without an animation.
JRef<String*> getAnimationStr(SwitchPageAnimationOptions animation);

}  // namespace Utils
