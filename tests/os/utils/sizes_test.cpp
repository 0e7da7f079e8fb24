#include "os/utils/Sizes.h"

#include <gtest/gtest.h>

#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/FontSizes.h"
#include "os/utils/PopupGeometry.h"
#include "platform/device/DeviceRecord.h"

namespace {

/// A client on a phone of a given density.
struct Device {
    explicit Device(int density = 160) {
        DeviceRecord::current() = DeviceRecord::phone();
        DeviceRecord::current().density = density;
        global = std::make_unique<Global>();
        fonts = std::make_unique<ResMng>();
    }
    ~Device() { DeviceRecord::current() = DeviceRecord::phone(); }
    std::unique_ptr<Global> global;
    std::unique_ptr<ResMng> fonts;
};

TEST(Sizes, DpBecomePixels) {
    const struct {
        int density, dp, pixels;
    } cases[] = {{120, 1, 1},   {120, 3, 2}, {160, 0, 0}, {160, 7, 7},
                 {240, 10, 15}, {320, 1, 2}, {120, -1, 1}};
    for (const auto& c : cases) EXPECT_EQ((Device(c.density), Utils::getPixelByDp(c.dp)), c.pixels) << c.dp;
    EXPECT_EQ(Utils::getDPI(320, 480, 3.5), 160);
    EXPECT_EQ(Utils::getDPI(375, 667, 3.5), 240);
    EXPECT_EQ(Utils::getDPI(640, 960, 3.5), 320);
    EXPECT_EQ(Utils::getDPI(768, 1024, 9.7), 160);
    EXPECT_EQ(Utils::getDPI(0, 0, 3.5), 120);
}

TEST(Sizes, TextsBecomePixels) {
    const Device device;  // 320 points wide: numbers made for 240 grow by a third
    const struct {
        const char* text;
        bool newApp, dp;
        int pixels;
    } cases[] = {{"", true, true, -1},      {"12dp", false, false, 12}, {"12px", true, true, 16},
                 {"50%", true, true, 150},  {"-5%", true, true, -1},    {"1.5em", false, false, 21},
                 {"12", true, true, 12},    {"12", true, false, 16},    {"12", false, true, 16},
                 {"wide", false, true, -1}, {"0%", true, true, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(Utils::getSize(newString(c.text), c.newApp, c.dp, 300), c.pixels) << c.text;
    }
    const struct {
        const char* text;
        double em;
        bool isNoSize;
    } ems[] = {{"10em", 8, false},    {"0.2em", 0.5, false}, {"0em", 0, false}, {"1.5EM", 1.5, false},
               {"LARGE", 1.5, false}, {"abc", 1, true},      {"12", 1, false}};
    for (const auto& c : ems) {
        bool isNoSize = false;
        EXPECT_EQ(Utils::getEmSize(newString(c.text), isNoSize), c.em) << c.text;
        EXPECT_EQ(isNoSize, c.isNoSize) << c.text;
    }
    EXPECT_EQ(Utils::getPixelByData(newString("12px"), true, 0, true), 12);
    EXPECT_EQ(Utils::getPixelByData(newString("x"), true, 10, false), 10);
    EXPECT_EQ(
        Utils::getBorderZoomSize(1) + 10 * Utils::getBorderZoomSize(3) + 100 * Utils::getBorderZoomSize(4),
        220);
    const Device dense(320);  // what is no number isn't scaled either
    for (const char* text : {"wide", "widedp"})
        EXPECT_EQ(Utils::getSize(newString(text), true, true, 300), -1);
}

TEST(Sizes, FontsFitTheirLine) {
    const Device device;
    for (int dp : {10, 14, 20, 160}) {
        const int size = device.fonts->getFontSize(dp);
        EXPECT_LE(UIFont::lineHeightOfSize(size), dp);
        EXPECT_GT(UIFont::lineHeightOfSize(size + 1), dp);
    }
    EXPECT_EQ(device.fonts->getFontSize(0), -1);
    EXPECT_EQ(device.fonts->getFontSize(161), -1);
    {
        const AppUnits::Use older({.useIos6Font = true});  // their table is shipped; 17 where it has no row
        EXPECT_LT(device.fonts->getFontSize(14), device.fonts->getFontSize(30));
        EXPECT_EQ(device.fonts->getFontSize(1000), 17);
    }
    EXPECT_EQ(Utils::getFontSizeByValue(newString(""), 20, false), 14);
    const AppUnits::Use newer({.isNewApp = true});
    EXPECT_EQ(Utils::getFontSizeByValue(newString(""), 20, false), device.fonts->getFontSize(20));
    EXPECT_EQ(Utils::getFontSizeByValue(newString("16dp"), 20, false), device.fonts->getFontSize(16));
    EXPECT_EQ(Utils::getFontSizeByValue(newString("none"), 20, true), 20);
}

TEST(Sizes, StylesPlacePopups) {
    const Device device;
    const struct {
        const char *style, *location;
        int left, right, x, width;
        bool relative;
    } cases[] = {{"", "normal", -1, -1, -1, 0, false},
                 {"location:relative left", "left", -1, -1, -1, 0, true},
                 {"location:owndefine(10,20);width:50%", "owndefine", -1, -1, 10, 0, false},
                 {"left:10dp;right:20dp", "position", 10, 20, -1, 0, false},
                 {"right:20dp;left:10dp", "position", 10, -1, -1, 0, false},
                 {"WIDTH:50%;location:LEFT", "normal", -1, -1, -1, 160, false},
                 {"vscreensize:(30,40);lscreensize:(50,60)", "normal", -1, -1, -1, 30, false}};
    for (const auto& c : cases) {
        PopPageStyle style;
        Utils::getPopPageAttributeByStyle(newString(c.style), true, true, style);
        EXPECT_EQ(std::tuple(style.location->str(), style.left, style.right, style.x, style.width,
                             style.isRelative),
                  std::tuple(std::string(c.location), c.left, c.right, c.x, c.width, c.relative))
            << c.style;
    }
    PopPageStyle spaced;
    Utils::getPopPageAttributeByStyle(newString("location: owndefine( 10, 20 )"), true, true, spaced);
    EXPECT_EQ(std::pair(spaced.x, spaced.y), std::pair(10, 20));
    EXPECT_EQ(Utils::getPopPageRect(6, false), RectExt(16, 114, 288, 232));
    EXPECT_EQ(Utils::getCenterImageRect({0, 0, 100, 100}, 200, 100), RectExt(0, 25, 100, 50));
    EXPECT_EQ(Utils::getCenterImageRect({0, 0, 100, 100}, 50, 50), RectExt(25, 25, 50, 50));
    EXPECT_EQ(Utils::getCenterImageRect({0, 0, 100, 100}, 0, 0), RectExt(50, 50, 0, 0));
}

}  // namespace
