// The panel to the right of the body.
#include <gtest/gtest.h>

#include "support/ShownPage.h"

namespace {

std::string pageWith(const std::string& style, const std::string& content) {
    return "<html><head><title show='false'/></head><body id='body'/><rightcontainer id='side' "
           "style='width:100px;height:300px;" +
           style + "'>" + content + "</rightcontainer></html>";
}

TEST_F(PageTest, ARightContainerStandsBesideTheBodyAndAlignsWhatIsShort) {
    const std::pair<const char*, int> cases[] = {{"top", 0}, {"middle", 100}, {"bottom", 200}};
    for (const auto& [alignment, y] : cases) {
        ShownPage shown(
            pageWith(std::string("vertical-align:") + alignment, "<div id='a' style='height:100px'/>"));
        EXPECT_EQ(shown.view("body")->rect.width, 220);
        EXPECT_EQ(shown.frames("side a"), "side 220 0 100 300; a 0 " + std::to_string(y) + " 100 100");
    }
}

TEST_F(PageTest, ARightContainerLetsThePageShineThroughAsFarAsItsOpacitySays) {
    const std::pair<const char*, int> cases[] = {{"1.5", 255}, {"0.2", 51}};
    for (const auto& [opacity, red] : cases) {
        ShownPage shown(pageWith(std::string("background-color:#ff0000;background-opacity:") + opacity, ""));
        const int behind = (shown.colorAt(250, 400) >> 16) & 0xFF;
        EXPECT_NEAR((shown.colorAt(250, 100) >> 16) & 0xFF, red + behind * (255 - red) / 255, 2) << opacity;
    }
}

}  // namespace
