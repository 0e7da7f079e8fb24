// Menu bars and their panels of sub-menus.
#include "html/view/bars/menubar/MenuBarView.h"
#include "support/PageClient.h"

namespace {

class MenuBar : public PageClient {
  protected:
    static std::string subMenus(const std::string& names) {
        std::string markup;
        for (const char name : names) {
            markup += std::string("<submenu text='") + name + "' href=\"hear('" + name + "')\"/>";
        }
        return markup;
    }
    /// Menus "1" with seven sub-menus, "2" with two and "3" with a link, each a third of 320 wide.
    static std::string bar(const std::string& attributes = "") {
        return "<menubar id='bar' showtype='text' optiontype='text' " + attributes + "><menu text='1'>" +
               subMenus("abcdefg") + "</menu><menu text='2'>" + subMenus("xy") +
               "</menu><menu text='3' href='hear(3)'/></menubar>";
    }
};

TEST_F(MenuBar, OpensOnePanelAtATime) {
    showPage("<body><div href=\"hear('below')\" style='height:100'/></body>" + bar());
    const struct {
        const char *tapped, *seen, *heard;
    } steps[] = {
        {"1", "a | b | c | d | e | f | g | 1 | 2 | 3", ""},
        {"2", "x | y | 1 | 2 | 3", ""},
        {"2", "1 | 2 | 3", ""},
        {"2", "x | y | 1 | 2 | 3", ""},
        {"y", "1 | 2 | 3", "y"},
        {"2", "x | y | 1 | 2 | 3", ""},
        {"3", "1 | 2 | 3", "3"},
    };
    for (const auto& step : steps) {
        tap(step.tapped);
        EXPECT_EQ(paintedTexts(), step.seen) << step.tapped;
        EXPECT_EQ(heard(), step.heard) << step.tapped;
    }

    quickTap(50, 435);
    wait(300);
    quickTap(160, 50);
    wait();
    EXPECT_EQ(paintedTexts(), "1 | 2 | 3") << "a tap beside a panel that is still opening";
    EXPECT_EQ(heard(), "") << "the cover takes that tap";
    quickTap(160, 50);
    wait();
    EXPECT_EQ(heard(), "below");
    tap("2");
    command(R"({"do":"key","name":"Escape"})");
    wait();
    EXPECT_EQ(paintedTexts(), "1 | 2 | 3");
}

TEST_F(MenuBar, APanelOpensTowardsTheMiddleOfThePage) {
    showPage("<body/>" + bar());
    tap("1");
    EXPECT_EQ(placeOf("a"), "28,320");
    EXPECT_EQ(placeOf("g"), "91,370");
    rotate("landscape");
    EXPECT_EQ(paintedTexts(), "1 | 2 | 3");
    rotate("portrait");

    showPage(bar("layout='vertical'") + "<body/>");
    tap("2");
    EXPECT_EQ(placeOf("x"), "154,66");
    EXPECT_EQ(placeOf("y"), "154,106");
    script("$('bar').style.display = 'none'");
    EXPECT_EQ(paintedTexts(), "");
}

TEST_F(MenuBar, APanelStaysOverFixedBlocksWhenThePageChanges) {
    for (const std::string& markup : {bar(), "<footer>" + bar() + "</footer>"}) {
        showPage(
            "<header><div id='clock'>9:00</div></header><body/>" + markup +
            "<fixset><fix href=\"hear('fixed')\" style='left:0;bottom:60;width:320;height:60'/></fixset>");
        tap("2");
        script("$('clock').innerHTML = '9:01'");
        wait();
        tap("y");
        EXPECT_EQ(heard(), "y") << markup;
    }
}

TEST_F(MenuBar, APanelWithoutRoomScrolls) {
    const std::string markup =
        "<menubar layout='vertical'><menu text='1'>" + subMenus("abcdefghijklmn") + "</menu></menubar>";
    for (const bool isAtTop : {false, true}) {
        showPage(isAtTop ? markup + "<body/>" : "<body/>" + markup);
        tap("1");
        drag(160, 350, 160, 100);
        EXPECT_EQ(heard(), "");
        tap("n");
        tap("1");
        tap("a");
        EXPECT_EQ(heard(), "n a") << isAtTop;
    }
}

TEST_F(MenuBar, APanelClosesWhenItsBarMoves) {
    showPage("<body/><menubar style='width:200'><menu text='menu'><submenu text='item'/></menu></menubar>");
    tap("menu");
    EXPECT_EQ(paintedTexts(), "item | menu");
    rotate("landscape");
    rotate("portrait");
    EXPECT_EQ(paintedTexts(), "menu");
}

TEST_F(MenuBar, APanelIsntSeenBehindThePopupThatItOpens) {
    showPage(
        "<body/><menubar showtype='text'><menu text='1'><submenu text='a' "
        "href=\"open('popup.xhtml', true, true)\"/></menu><menu text='2'/></menubar>");
    install(App, {{"popup",
                   "<html type='pop' style='width:100;height:100'><head><title "
                   "show='false'/></head><body>popup</body></html>"}});
    const auto colors = [] {
        std::string all;
        for (int y = 200; y < 410; y += 3)
            for (const int x : {20, 80, 240}) all += colorAt(x, y) + " ";
        return all;
    };
    script("open('popup.xhtml', true, true)");
    wait();
    EXPECT_NE(paintedTexts().find("popup"), std::string::npos) << paintedTexts();
    const std::string alone = colors();
    script("closeTopPage()");
    wait();
    tap("1");
    tap("a");
    EXPECT_NE(paintedTexts().find("popup"), std::string::npos) << paintedTexts();
    EXPECT_EQ(colors(), alone);
}

TEST_F(MenuBar, ShowsPagesAndFollowsThem) {
    showPage(
        "<body><page id='one'>first</page><page id='two' show='true'>second</page><page "
        "id='three'>third</page></body>"
        "<menubar id='bar' showtype='text'><menu bindpage='one'/><menu bindpage='two'/>"
        "<menu><submenu bindpage='three'/></menu></menubar>");
    expectValues({{"$('bar').selectedIndex", "1"}});
    drag(300, 200, 20, 200);
    expectValues(
        {{"$('bar').selectedIndex", "2"}, {"/<submenu [^>]*selected/.test($('bar').innerHTML)", "true"}});
    drag(20, 200, 300, 200);
    expectValues(
        {{"$('bar').selectedIndex", "1"}, {"/<submenu [^>]*selected/.test($('bar').innerHTML)", "false"}});
    drag(300, 200, 20, 200);
    view<MenuBarView>("bar").removeAllSelectStatus();
    expectValues({{"[/selected/.test($('bar').innerHTML), $('bar').selectedIndex]", "false,2"}});
    script("$('bar').selectedIndex = 0");
    wait();
    EXPECT_EQ(paintedTexts(), "first");
}

TEST_F(MenuBar, ScriptsReadAndReplaceItsMenus) {
    showPage("<body/><menubar id='bar'/>");
    expectValues({
        {"[(bar = $('bar')).objName, bar.selectedIndex, bar.getMenus().length]", "menubar,-1,1"},
        {"(bar.innerHTML = '<menu id=\"m\" style=\"color:red\" selected=\"1\"><submenu "
         "text=\"a&amp;b\"/></menu>', "
         "bar.innerHTML)",
         "<menu id=\"m\" style=\"color:red\" selected=\"true\" target=\"\" >\r\n"
         "\t<submenu text=\"a&amp;b\" target=\"\" />\r\n</menu>\r\n"},
        {"[bar.selectedIndex, bar.getMenu('m').index, bar.getMenu('m').objName, $('m')]", "0,0,menubarmenu,"},
        {"(bar.append('<menu/>'.repeat(11)), bar.selectedIndex = 9, bar.selectedIndex = 10, "
         "bar.selectedIndex)",
         "9"},
    });
}

}  // namespace
