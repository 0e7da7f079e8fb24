// The animations with which pages come and go. Settings and page styles choose them by name; their numbers,
// times 2^20, are also the options of native transitions.
#pragma once

enum PageAnimation : int {
    PageAnimationNone = 0,
    PageAnimationFlipFromLeft = 1 << 20,
    PageAnimationFlipFromRight = 2 << 20,
    PageAnimationCurlUp = 3 << 20,
    PageAnimationCurlDown = 4 << 20,
    PageAnimationFade = 5 << 20,
    PageAnimationFlipFromTop = 6 << 20,
    PageAnimationFlipFromBottom = 7 << 20,
    PageAnimationSlideRight = 8 << 20,
    PageAnimationSlideLeft = 9 << 20,
    PageAnimationSlideUp = 10 << 20,
    PageAnimationSlideDown = 11 << 20,
    PageAnimationZoom = 12 << 20,
    PageAnimationExpandFromLeftTop = 13 << 20,
    PageAnimationExpandFromLeftBottom = 14 << 20,
    PageAnimationExpandFromRightTop = 15 << 20,
    PageAnimationExpandFromRightBottom = 16 << 20,
    PageAnimationShrinkToLeftTop = 17 << 20,
    PageAnimationShrinkToLeftBottom = 18 << 20,
    PageAnimationShrinkToRightTop = 19 << 20,
    PageAnimationShrinkToRightBottom = 20 << 20
};
