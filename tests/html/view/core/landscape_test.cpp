// Styles of their own for a device that lies on its side.
#include <gtest/gtest.h>

#include "kestclient/KestClientMain.h"
#include "platform/scroll/UIScrollView.h"
#include "support/ShownPage.h"
#include "support/StorageRoot.h"
#include "view/window/WinManagerModule.h"

namespace {

class Landscape : public StorageRoot {
  protected:
    Landscape() { KestClientMain::getInstance(); }
    ~Landscape() override { KestClientMain::release(); }
};

TEST_F(Landscape, StylesAreLaidOverTheUprightOnes) {
    ShownPage shown(
        "<html><head><title "
        "show='false'/><style>.a{height:10px;width:50px}.wide{width:90px}</style></head><body>"
        "<div id='a' class='a' landclass='wide' landstyle='height:20px'/><div id='b' "
        "class='a'/></body></html>");
    const auto turn = [&](bool landscape, int width, int height) {
        WinManagerModule::instance()->setIsUIInterfaceOrientationLands(landscape);
        shown.page().resetPageSize(width, height, landscape);
        return shown.frames("a b");
    };
    EXPECT_EQ(shown.frames("a b"), "a 0 0 50 10; b 50 0 50 10");
    EXPECT_EQ(turn(true, 480, 320), "a 0 0 90 20; b 90 0 50 10");
    shown.view("a")->setCssStyleFromJS(newString("width"), newString("70px"), 22);
    EXPECT_EQ(turn(false, 320, 480), "a 0 0 70 10; b 70 0 50 10") << "what a script has set stays";
}

TEST_F(Landscape, AViewThatIsTurnedIsAsLargeAsAFreshOne) {
    const auto turn = [](ShownPage& shown, bool landscape) {
        WinManagerModule::instance()->setIsUIInterfaceOrientationLands(landscape);
        shown.page().resetPageSize(landscape ? 480 : 320, landscape ? 320 : 480, landscape);
    };
    for (const char* view :
         {"<artfont X>a</artfont>", "<div X>a</div>", "<ediv X>a</ediv>", "<button X value='a'/>",
          "<input type='checkbox' caption='a' X/>", "<switch X/>", "<titlebar X title='a'/>",
          "<listitem type='oneline' caption='a' X/>", "<grid X><cell text='a'/></grid>", "<efont X>a</efont>",
          "<toggle caption='a' X/>", "<tree caption='a' X/>"}) {
        std::string markup = view;
        markup.replace(markup.find('X'), 1,
                       "id='v' style='font-size:14dp;padding:2dp' landstyle='font-size:50dp;padding:9dp'");
        markup = "<html><head><title show='false'/></head><body>" + markup + "</body></html>";
        ShownPage shown(markup);
        const std::string upright = shown.frames("v");
        turn(shown, true);
        const std::string turned = shown.frames("v");
        ShownPage fresh(markup);
        turn(fresh, true);
        EXPECT_EQ(turned, fresh.frames("v")) << view;
        EXPECT_NE(turned, upright) << view;
        turn(shown, false);
        EXPECT_EQ(shown.frames("v"), upright) << view;
    }
}

TEST_F(Landscape, APageIsBackAtItsPlaceUnlessSomethingElseIsSeenThereNow) {
    const struct {
        const char* meanwhile;
        double place;
        void (*act)(ShownPage& shown, UIScrollView& scroll);
    } cases[] = {
        {"nothing", 500, [](ShownPage&, UIScrollView&) {}},
        {"laid out", 430, [](ShownPage& shown, UIScrollView&) { shown.page().setNeedsLayout(true); }},
        {"scrolled", 430,
         [](ShownPage&, UIScrollView& scroll) {
             scroll.setContentOffset({0, 430});
         }},
        {"other content", 430,
         [](ShownPage& shown, UIScrollView&) {
             shown.view("last")->setCssStyleFromJS(newString("height"), newString("900px"), 22);
         }},
    };
    std::string boxes;
    for (int i = 0; i < 60; ++i) boxes += "<div style='width:100px;height:50px'/>";
    for (const auto& one : cases) {
        ShownPage shown("<html><head><title show='false'/></head><body id='b'>" + boxes +
                        "<div id='last'/></body></html>");
        const auto turn = [&](bool landscape) {
            WinManagerModule::instance()->setIsUIInterfaceOrientationLands(landscape);
            shown.page().resetPageSize(landscape ? 480 : 320, landscape ? 320 : 480, landscape);
            shown.draw();
        };
        auto& scroll = dynamic_cast<UIScrollView&>(*shown.view("b")->sysView);
        scroll.setContentOffset({0, 500});
        turn(true);
        EXPECT_EQ(scroll.contentOffset().y, 430) << "its end";
        one.act(shown, scroll);
        shown.draw();
        EXPECT_EQ(scroll.contentOffset().y, 430) << one.meanwhile;
        turn(false);
        EXPECT_EQ(scroll.contentOffset().y, one.place) << one.meanwhile;
    }
}

TEST_F(Landscape, TheColourOfTheBodyReachesOverItsMarginsAndIsAsHighAsThePanelBesideIt) {
    const struct {
        const char* parts;
        bool landscape;
        std::vector<std::pair<int, int>> red;
    } cases[] = {
        {"<leftcontainer style='width:80px;margin:12px'/><body X/>", true, {{200, 2}, {200, 317}}},
        {"<leftcontainer style='width:80px;height:200px'/><body X/>", true, {{200, 2}, {200, 317}}},
        {"<leftcontainer style='width:80px'/><body X style='height:200px'/>", true, {{200, 2}, {200, 317}}},
        {"<body X style='margin:4%'/>", false, {{2, 240}, {317, 240}, {160, 2}, {160, 477}}},
        {"<header X style='margin:4%;height:20px'/><body/>", false, {{2, 20}, {160, 2}, {160, 40}}},
    };
    for (const auto& one : cases) {
        std::string parts = one.parts;
        parts.replace(parts.find('X'), 1, "class='red'");
        WinManagerModule::instance()->setIsUIInterfaceOrientationLands(false);
        ShownPage shown(
            "<html><head><title show='false'/><style>.red{background-color:#ff0000}</style></head>" + parts +
            "</html>");
        WinManagerModule::instance()->setIsUIInterfaceOrientationLands(one.landscape);
        if (one.landscape) shown.page().resetPageSize(480, 320, true);
        shown.draw();
        for (const auto& [x, y] : one.red)
            EXPECT_EQ(shown.colorAt(x, y), 0xFFFF0000) << one.parts << ' ' << x << ' ' << y;
    }
}

}  // namespace
