// Tab bars: their tabs' places, what a touch chooses, and what scripts do with them.
#include "html/css/SkinInfo.h"
#include "html/view/bars/tabbar/TabBarView.h"
#include "html/view/bars/tabbar/tabBarSysView.h"
#include "support/PageClient.h"

namespace {

class TabBar : public PageClient {
  protected:
    /// Tabs "a", "b" ... whose links tell their names.
    static std::string tabs(int count) {
        std::string markup;
        for (char name = 'a'; name < 'a' + count; ++name) {
            const std::string text(1, name);
            markup += "<tab id='" + text + "' text='" + text + "' href=\"hear('" + text + "')\"/>";
        }
        return markup;
    }
    static UIScrollView& strip() { return dynamic_cast<tabBarSysView&>(*view("bar").sysView).strip(); }
    static std::string cell(const std::string& bar, int index) {
        const StateCell& native = *view<TabBarView>(bar).entries()[index]->cell.get();
        return describe(native.convertRectToView(native.bounds(), view(bar).sysView.get()));
    }
};

TEST_F(TabBar, PlacesItsTabsByItsType) {
    const struct {
        std::string attributes, second;
        int height;
    } cases[] = {
        {"", "109 4 101 56", 40},
        {"tabtype='RECT' col='4'", "84 4 76 32", 40},
        {"tabtype='rect' style='tabtype:slide' showtype='mixv' col='0'", "107 0 107 56", 56},
        {"tabtype='slide' col='2' style='height:30'", "160 0 160 30", 30},
    };
    std::string markup;
    for (const auto& one : cases)
        markup += "<tabbar id='" + one.second + "' " + one.attributes + ">" + tabs(4) + "</tabbar>";
    showPage("<body>" + markup + "</body>");
    for (const auto& one : cases) {
        EXPECT_EQ(cell(one.second, 1), one.second) << one.attributes;
        EXPECT_EQ(view(one.second).rect.height, one.height) << one.attributes;
    }
}

TEST_F(TabBar, ATouchChoosesOnceAndADragNever) {
    showPage("<header><tabbar id='few'>" + tabs(3) + "</tabbar><tabbar id='bar'>" + tabs(6) +
             "</tabbar></header><body/>");
    for (const char* phase : {"down", "move", "move", "up"}) touch(phase, 160 + (*phase == 'm'), 20);
    wait();
    EXPECT_EQ(heard(), "b") << "a shaky finger";
    quickTap(160, 20);
    wait(150);
    EXPECT_EQ(heard(), "") << "the pressed look is seen first";
    wait();
    EXPECT_EQ(heard(), "b") << "the current tab too";

    touch("down", 260, 60);
    touch("move", 257, 60);
    touch("move", 100, 60);
    touch("up", 100, 60);
    wait(3000);
    EXPECT_EQ(heard(), "");
    expectValues({{"[$('few').selectedIndex, $('bar').selectedIndex]", "1,0"}});
}

// Twice, it would send what it sends twice.
TEST_F(TabBar, ADoubleTapChoosesOnceAndTwoQuickTapsTwoTabs) {
    showPage("<header><tabbar id='bar'>" + tabs(3) + "</tabbar></header><body/>");
    for (const auto& [second, chosen] : {std::pair(160, "b"), std::pair(60, "b a")}) {
        quickTap(160, 20);
        wait(100);
        quickTap(second, 20);
        wait(1000);
        EXPECT_EQ(heard(), chosen);
    }
}

TEST_F(TabBar, ATabWithAMenuDoesNotBecomeTheCurrentOne) {
    showPage(
        "<header><tabbar id='bar'><tab text='a'/><tab text='more' "
        "href='script:popmenu(m)'/></tabbar></header>"
        "<body/><contextmenu id='m' showtype='menu'><item caption='option'/></contextmenu>");
    tap("more");
    EXPECT_EQ(paintedTexts(), "a | more | option");
    expectValues({{"$('bar').selectedIndex", "0"}});
}

TEST_F(TabBar, ComesToRestOnWholeTabsAndCentresTheCurrentOne) {
    showPage("<header><tabbar id='bar' tabtype='slide' col='4'>" + tabs(8) + "</tabbar></header><body/>");
    const struct { int way, rest; } cases[] = {{20, 0}, {30, 80}, {100, 160}, {-20, 160}, {-30, 80}};
    for (const auto& one : cases) {
        drag(160, 20, 160 - one.way, 20);
        EXPECT_EQ(strip().contentOffset().x, one.rest) << one.way;
    }
    wheel(160, 20, {0, 40});
    EXPECT_EQ(strip().contentOffset().x, 160) << "a mouse's only wheel moves it too";
    touch("down", 160, 20);
    for (const int x : {175, 185, 195}) wait(20), touch("move", x, 20);
    touch("up", 195, 20);
    wait(50);
    touch("down", 160, 20);
    wait(400);
    EXPECT_NE(std::fmod(strip().contentOffset().x, 80), 0) << "a finger has stopped it";
    touch("up", 160, 20);
    wait(1000);
    EXPECT_EQ(std::fmod(strip().contentOffset().x, 80), 0) << "and lets it go";
    script("$('bar').selectedIndex = 4");
    wait();
    EXPECT_EQ(placeOf("e"), "155,10");
    tap("f");
    EXPECT_EQ(heard(), "f");
}

TEST_F(TabBar, ScriptsReadAndReplaceItsTabs) {
    showPage(
        "<body><tabbar id='bar' landstyle='color:red'><tab id='a' text='&quot;A&lt;' target='xyz'/>"
        "<tab id='b' href='hear(1)' selected='true'/><tab selected='true'/></tabbar></body>");
    expectValues({
        {"(bar = $('bar')).innerHTML",
         "<tab id=\"a\" text=\"&quot;A&lt;\" target=\"_blank\" />\r\n"
         "<tab id=\"b\" href=\"hear(1)\" target=\"_blank\" selected=\"true\" />\r\n<tab target=\"_blank\" "
         "/>\r\n"},
        {"[bar.objName, bar.selectedIndex, bar.getTab('b').index, bar.getTab('b').objName]",
         "tabbar,1,1,tab"},
        {"JSON.stringify([bar.getTab(), bar.getTab(''), typeof bar.getTab('B'), bar.getTabByIndex(3)])",
         "[null,null,\"undefined\",null]"},
        {"[bar.append(), bar.append('no tab'), bar.append('<tab id=\"x\"/><tab id=\"y\"/>', 1)]",
         "false,false,true"},
        {"[bar.selectedIndex, bar.getTab('y').index, bar.getTab('y').isshowtip]", "3,1,true"},
        {"(bar.selectedIndex = 9, bar.selectedIndex)", "3"},
    });
    rotate("landscape");
    expectValues(
        {{"bar.getTabs().map(tab => tab.id)", "x,y,a,b,"},
         {"(old = bar.getTab('a'), bar.innerHTML = '<tab text=\"only\"/>', old.tiptext = 1, old.id)", "a"},
         {"(bar.innerHTML = '', bar.getTabs().length)", "1"}});
    EXPECT_EQ(paintedTexts(), "only");
    EXPECT_EQ(heard(), "") << "nothing of this opens a link";
}

TEST_F(TabBar, NewTabsMarkThePageThatIsShown) {
    showPage(
        "<header><tabbar id='bar'><tab bindpage='a'/><tab bindpage='b'/></tabbar></header>"
        "<body><page id='a'/><page id='b' show='true'/></body>");
    expectValues({{"$('bar').selectedIndex", "1"},
                  {"($('bar').innerHTML = '<tab/><tab bindpage=\"a\"/><tab bindpage=\"b\"/>', "
                   "$('bar').selectedIndex)",
                   "2"},
                  {"($('bar').innerHTML = '<tab selected=\"true\"/><tab bindpage=\"b\"/>', "
                   "$('bar').selectedIndex)",
                   "0"}});
}

TEST_F(TabBar, ALinkMayReplaceOrRemoveItsBar) {
    showPage("<body id='body'><tabbar id='bar'><tab text='new' href='renew()'/></tabbar></body>");
    script(
        "function renew() { $('bar').innerHTML = '<tab text=\"gone\" href=\"leave()\"/>' }"
        "function leave() { $('body').innerHTML = 'empty' }");
    tap("new");
    tap("gone");
    EXPECT_EQ(paintedTexts(), "empty");
}

TEST_F(TabBar, ItsSkinBeatsThePageButNotAScript) {
    showPage("<body><tabbar id='bar' tabtype='slide' style='tab-background-color:#ff0000'>" + tabs(2) +
             "</tabbar></body>");
    view("bar").skin->style.put("tab-background-color", "#0000ff");
    view("bar").setCssClassName(newString("again"));
    wait();
    EXPECT_EQ(colorAt(120, 2), "#0000FF");
    view("bar").setCssStyleFromJS(newString("tab-background-color"), newString("#ffff00"), 0);
    wait();
    EXPECT_EQ(colorAt(120, 2), "#FFFF00");
}

TEST_F(TabBar, ATipStandsBesideItsCaptionWithinTheTab) {
    showPage(
        "<body><tabbar id='bar' tabtype='slide' col='4' style='tip-top:3'><tab text='ab' "
        "isshowtip='true'/></tabbar></body>");
    const struct {
        std::string code, bubble;
    } cases[] = {{"tab.tiptext = 7", "50 3 20 26"},
                 {"tab.tiptext = 12345", "30 3 60 26"},
                 {"tab.isshowtip = false", ""},
                 {"tab.isshowtip = true", "30 3 60 26"},
                 {"tab.tiptext = ''", ""}};
    for (const auto& one : cases) {
        script("tab = $('bar').getTabByIndex(0); " + one.code);
        const auto bubble = view<TabBarView>("bar").entries()[0]->cell->subviews().back();
        EXPECT_EQ(bubble->isHidden() ? "" : describe(bubble->frame()), one.bubble) << one.code;
    }
}

}  // namespace
