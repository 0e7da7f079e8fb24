// Decorative text: its size, and the colours that it is painted in.
#include "html/view/core/View.h"
#include "platform/graphics/UIFont.h"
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
    show("<artfont id='a'>Tea&#10;now</artfont>");
    EXPECT_EQ(frames("a") + paintedTexts(), "0 0 70 20Tea now");
}

TEST_F(ArtFont, AGradientRunsThroughTheLetters) {
    install("demo@kest",
            {{"index",
              "<html><head><title show='false'/></head><body style='padding:0'><artfont "
              "style='font-size:40dp;fill:gradientv(#ff0000, #0000ff)'>H</artfont></body></html>"}});
    UIFont::useTestFont(false);  // its letters are too small, and an earlier test may have left it on
    start();
    open("demo@kest", "index");
    // Down the letter: the only pixels without any green.
    std::vector<int> reds;
    for (int y = Top; y < Top + 40; ++y) {
        for (int x = 0; x < 10; ++x) {
            const std::string color = screenColor({CGFloat(x), CGFloat(y)});
            if (color.substr(3, 2) == "00") reds.push_back(std::stoi(color.substr(1, 2), nullptr, 16));
        }
    }
    ASSERT_FALSE(reds.empty());
    EXPECT_GT(reds.front(), reds.back() + 100);
}

TEST_F(ArtFont, TheFillComesBackWhenTheColourIsTakenAway) {
    show("<artfont id='a' style='fill:#0000ff;color:#ff0000'>abc</artfont>");
    View& art = *activePage()->getElementById(newString("a"));
    EXPECT_EQ(art.fontColor, 0xFFFF0000);
    art.style.remove(std::string_view("color"));
    art.onCssChangedNoRedraw();
    EXPECT_EQ(art.fontColor, 0xFF0000FF);
}

}  // namespace
