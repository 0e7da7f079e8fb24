// Decorative text: its size, and the colours that it is painted in.
#include "support/PageOnScreen.h"

namespace {

using ArtFont = PageOnScreen;

TEST_F(ArtFont, ShadeAndReflectionNeedTheirUnits) {
    for (const auto& [style, frame] : {std::pair{"padding:1px 2px", "0 0 34 22"},
                                       {"shade:2dp;invertimage:150%", "0 0 30 42"},
                                       {"shade:2;invertimage:50", "0 0 30 20"}}) {
        show(std::string("<artfont id='a' style='") + style + "'>abc</artfont>");
        EXPECT_EQ(frames("a"), frame) << style;
    }
}

TEST_F(ArtFont, AGradientRunsThroughTheLetters) {
    install("demo@kest", {{"index", "<body style='padding:0'><artfont style='font-size:100dp;"
                                    "fill:gradientv(#ff0000, #0000ff)'>█</artfont></body>"}});
    start();
    open("demo@kest", "index");
    const auto red = [](int y) { return std::stoi(screenColor({20, CGFloat(Top + y)}).substr(1, 2), nullptr, 16); };
    EXPECT_GT(red(20), 180);
    EXPECT_LT(red(80), 80);
}

}  // namespace
