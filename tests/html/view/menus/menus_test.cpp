// Menus in the running client: what a tap opens, what a choice runs, and what is left on the screen.
#include <gtest/gtest.h>

#include "html/view/menus/MenuPlacement.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"

namespace {

class Menus : public RunningClient {
  protected:
    void show(const std::string& body, const LaunchArguments& options = {}) {
        install("demo@acme",
                {{"index",
                  "<html><head><title show='false'/><script>var log = []; function say(text) { "
                  "log.push(text); }</script></head><body>" +
                      body + "</body></html>"},
                 {"next", "<body>next page</body>"}},
                "<access land='true'/>");
        start(options);
        open("demo@acme", "index");
    }
    void showContextMenu(const std::string& form, const std::string& options) {
        show("<div><div id='anchor' href='script:popmenu(m)'>open</div></div><contextmenu id='m' showtype='" +
             form + "'>" + options + "</contextmenu>");
    }
    static bool isShown(const std::string& text) { return paintedTexts().find(text) != std::string::npos; }
    /// How much of a pop-up's rows has no room in it.
    static double cutOff() {
        ScreenView rows;
        for (const ScreenView& view : screenViews())
            if (view.scrolling) rows = view;
        return rows.scrolling->content.height - rows.frame.size.height;
    }
    static CGRect frameOf(const std::string& className) {
        for (const ScreenView& view : screenViews())
            if (view.className == className) return view.frame;
        return {};
    }
};

TEST_F(Menus, aButtonOpensItsOptionsLevelByLevelWithTheirTextsAsTheyAre) {
    show(R"x(<menu caption="open"><option>plain</option><option caption="hidden" display="none"/>
            <option caption="off" disabled="true" onclick="say('off')"/>
            <option caption="&quot;/&gt;&lt;b &amp; c"><option caption="inner" onclick='say("a&lt;b")'/></option>
            </menu>)x");
    tap("open");
    EXPECT_TRUE(isShown("plain | off | \"/><b & c")) << paintedTexts();
    EXPECT_EQ(cutOff(), 0);
    tap("off");
    tap("\"/><b & c");
    tap("inner");
    EXPECT_EQ(paintedTexts(), "open");
    EXPECT_EQ(script("log.join()"), "a<b");
}

TEST_F(Menus, longChoicesAreShownWholeAndBreakBetweenWords) {
    show(
        "<select multiple='true'><option>a</option><option>Transport of international goods and refrigerated "
        "containers</option></select>");
    tap("a");
    EXPECT_TRUE(isShown("a | Transport of international goods and | refrigerated containers"))
        << paintedTexts();
    EXPECT_EQ(cutOff(), 0);
}

TEST_F(Menus, aButtonWithoutOptionsFollowsItsLink) {
    show(
        "<menu caption='off' disabled='true' onclick='next.xhtml'/><menu caption='go' "
        "onclick='next.xhtml'/>");
    tap("off");
    tap("go");
    EXPECT_EQ(paintedTexts(), "next page");
}

class ContextMenuForms : public Menus, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(All, ContextMenuForms, testing::Values("normal", "list", "menu"));

TEST_P(ContextMenuForms, runTheChosenOptionOnceAndGo) {
    showContextMenu(GetParam(),
                    "stray<option caption='off' disabled='true' onclick='say(0)'/>"
                    "<option caption='one' onclick='say(1)'/><option caption='away' onclick='next.xhtml'/>");
    tap("open");
    tap("off");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    tap("one");
    EXPECT_EQ(paintedTexts(), "open");
    EXPECT_EQ(script("log.join()"), "1");
    tap("open");
    tap("away");
    EXPECT_EQ(paintedTexts(), "next page");
}

TEST_P(ContextMenuForms, areNotSeenBehindThePopupThatAnOptionOpens) {
    showContextMenu(GetParam(),
                    "<option caption='edit' onclick=\"open('next.xhtml', true, true)\"/>"
                    "<option caption='b'/><option caption='c'/><option caption='d'/>");
    const auto colors = [] {
        std::string all;
        for (int y = 5; y < 480; y += 10) all += screenColor({20, double(y)}) + " ";
        return all;
    };
    script("open('next.xhtml', true, true)");
    wait();
    const std::string alone = colors();
    EXPECT_TRUE(isShown("next page"));
    script("closeTopPage()");
    wait();
    tap("open");
    tap("edit");
    EXPECT_TRUE(isShown("next page"));
    EXPECT_EQ(colors(), alone);
}

TEST_P(ContextMenuForms, refuseAnOptionThatIsLockedWhileTheyAreOpen) {
    showContextMenu(GetParam(),
                    "<option caption='one' onclick='say(1)'/>"
                    "<option caption='more'><option caption='inner' onclick='say(2)'/></option>");
    script("setTimeout(function() { document.getElementById('m').options[0].disabled = true }, 500)");
    tap("open");
    wait();
    tap("one");
    EXPECT_EQ(paintedTexts(), "open");
    EXPECT_EQ(script("log.join()"), "");
    if (std::string(GetParam()) != "normal") return;
    for (const char* text : {"open", "more", "inner"}) tap(text);
    EXPECT_EQ(script("log.join()"), "2") << "the first of the next level isn't the first of the menu";
}

TEST_P(ContextMenuForms, goWithTheirPage) {
    showContextMenu(GetParam(), "<option caption='one' onclick='say(1)'/>");
    open("demo@acme", "index");
    script("say('upper'); setTimeout(close, 500)");
    tap("open");
    wait();
    EXPECT_EQ(paintedTexts(), "open");
    EXPECT_EQ(script("log.join()"), "") << "the page below is there again";
}

TEST_P(ContextMenuForms, leadToTheSamePageWithAnotherQuery) {
    showContextMenu(GetParam(), "<option caption='by name' onclick='?sort=name' target='_self'/>");
    tap("open");
    tap("by name");
    EXPECT_EQ(paintedTexts(), "open");
    EXPECT_EQ(script("getParameter('sort')"), "name");
}

TEST_P(ContextMenuForms, openASmallMenuWhereTheyWereAskedFor) {
    show(std::string("<div href='script:popmenu(m)'>open</div><div style='height:900px'/><contextmenu id='m' "
                     "showtype='") +
         GetParam() +
         "'><option caption='more' onclick='script:popmenu(n)'/></contextmenu><contextmenu id='n' "
         "showtype='menu'><option caption='one' onclick='say(1)'/></contextmenu>");
    tap("open");
    tap("more");
    EXPECT_EQ(frameOf("menuSysView").origin.y, frameOf("LabelView").bottom() + 5);
    tap("one");
    EXPECT_EQ(script("log.join()"), "1");
    if (std::string(GetParam()) == "menu") return;
    script("document.getElementById('m').open()");  // stands nowhere
    wait();
    tap("more");
    tap("one");
    EXPECT_EQ(script("log.join()"), "1,1");
}

TEST_F(Menus, aChoiceOfAServersPageAsksForThatPageAgain) {
    write("site/pages/list.xhtml",
          "<html><head><title show='false'/></head><body><menu caption='sort'><option caption='by'><option "
          "caption='name' onclick='?sort=name'/></option></menu></body></html>");
    standin::StandInServer server(file("site"));
    LaunchArguments options;
    options.server = server.address();
    show("", options);
    const auto settle = [this] {
        command(R"({"do":"settle","ms":120000})");
        wait();
    };
    script("open('http://any.host/list.xhtml')");
    settle();
    for (const char* text : {"sort", "by", "name"}) tap(text);
    settle();
    const auto asked = server.requests("URLREQ");
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_EQ(asked[1].field("url"), "http://any.host/list.xhtml?sort=name");
}

TEST_F(Menus, aChoiceReachesItsPageAlthoughTheButtonHasGone) {
    show("<div id='d'><menu caption='open'><option caption='one' onclick='say(1)'/></menu></div>");
    script("setTimeout(function() { document.getElementById('d').innerHTML = 'new' }, 500)");
    tap("open");
    tap("one");
    EXPECT_EQ(paintedTexts(), "new");
    EXPECT_EQ(script("log.join()"), "1");
}

TEST_F(Menus, aSheetOffersSevenOptionsAndCanBeCancelled) {
    std::string options;
    for (const char caption : std::string("abcdefghi"))
        options += std::string("<option caption='") + caption + "'/>";
    showContextMenu("list", options);
    tap("open");
    EXPECT_TRUE(paintedTexts().ends_with("f | g | Cancel")) << paintedTexts();
    command(R"({"do":"tap","x":3,"y":300})");  // on the sheet, beside a button
    wait();
    tap("Cancel");
    EXPECT_EQ(paintedTexts(), "open");

    tap("open");
    command(R"({"do":"tap","x":300,"y":30})");
    wait();
    EXPECT_EQ(paintedTexts(), "open");
}

TEST_F(Menus, aSmallMenuGoesWithATapBesideItAndWithItsElement) {
    showContextMenu("menu", "<option caption='one'/>");
    tap("open");
    EXPECT_EQ(frameOf("menuSysView").origin.y, frameOf("LabelView").bottom() + 5);
    command(R"({"do":"tap","x":300,"y":400})");
    wait();
    EXPECT_EQ(paintedTexts(), "open");

    tap("open");
    script("document.getElementsByTagName('body')[0].innerHTML = '<div href=\"say(1)\">new</div>'");
    tap("new");
    EXPECT_EQ(paintedTexts(), "new");
    EXPECT_EQ(script("log.join()"), "1");
}

TEST_F(Menus, scriptsFillAndChangeAContextMenu) {
    showContextMenu("menu", "<option caption='a'/><option caption='b' selected='true'/>");
    script(
        "var m = document.getElementById('m'); function option(text) { var o = new Option(); o.text = text; "
        "return o; }"
        "function state() { return m.options.map(o => o.selected ? '[' + o.text + ']' : o.text).join(''); }");
    const std::pair<const char*, const char*> steps[] = {
        {"m.add(option('c'), -5); m.add(option('<'), 99); m.add('x'); m.add(option('x'), 0, 0)", "ca[b]<"},
        {"m.adds([option('d'), 5, option('e')], 0); m.adds([option('x')], 'x')", "edca[b]<"},
        {"var held = m.options[3]; m.remove(0); m.remove(9)", "dca[b]<"},
        {"held.text = 'A'", "dcA[b]<"},
        {"m.remove(3); m.remove(3)", "dcA"},
        {"while (m.length) m.remove(0)", ""},
    };
    for (const auto& [code, options] : steps) {
        EXPECT_EQ(script(std::string(code) + "; state()"), options) << code;
        EXPECT_EQ(script("m.open('anchor'); state()"), options) << code;
    }
    wait();
    EXPECT_EQ(paintedTexts(), "open") << "nothing is shown without options";

    script("held = option('new'); m.add(held); held.onclick = 'say(1)'; m.open('nobody')");
    wait();
    EXPECT_EQ(paintedTexts(), "open") << "nor without an anchor";
    tap("open");
    tap("new");
    EXPECT_EQ(script("m.open('nobody'); log + state()"), "1[new]");
}

TEST_F(Menus, aSmallMenuStaysOnThePageAndMeetsItsPointer) {
    start();
    const struct {
        RectExt anchor;
        int width, height;
        PointExt place;
        bool isAbove;
    } cases[] = {
        {{100, 50, 40, 30}, 100, 80, {70, 85}, false},
        {{100, 300, 40, 30}, 100, 80, {70, 215}, true},
        {{100, 230, 40, 30}, 100, 240, {70, 0}, true},  // too high for either side: it scrolls
        {{100, 130, 40, 30}, 100, 900, {70, 165}, false},
        {{0, 20, 320, 460}, 100, 200, {110, 45}, true},  // over an anchor that fills the screen
        {{0, 0, 20, 20}, 100, 80, {2, 25}, false},
        {{300, 0, 20, 20}, 100, 80, {218, 25}, false},
        {{150, 0, 60, 20}, 200, 80, {60, 25}, false},  // wide: in the middle of the page
        {{10, 0, 20, 20}, 200, 80, {10, 25}, false},
        {{280, 0, 20, 20}, 200, 80, {118, 25}, false},
    };
    for (const auto& one : cases) {
        const MenuPlacement place = placeMenu({one.anchor, {0, 0, 320, 480}, one.width, one.height, 480, 0});
        EXPECT_EQ(place.menu.getLocation(), one.place) << one.anchor.x << "," << one.anchor.y;
        EXPECT_EQ(place.isAbove, one.isAbove) << one.anchor.x << "," << one.anchor.y;
        EXPECT_TRUE(place.menu.y >= 0 && place.menu.y + place.menu.height <= 480);
    }
}

TEST_F(Menus, aRowOfOptionsTakesTheWidthThatThereIsOrTheOneOfItsStyle) {
    LaunchArguments tablet;
    tablet.tablet = true;
    const std::string options = "<option caption='a'/><option caption='b'/></contextmenu>";
    show(
        "<div href='script:popmenu(wide)'>wide</div><div href='script:popmenu(narrow)'>narrow</div>"
        "<contextmenu id='wide' showtype='menu' layout='horizontal'>" +
            options + "<contextmenu id='narrow' showtype='menu' layout='horizontal' style='width:200'>" +
            options,
        tablet);
    tap("wide");
    EXPECT_EQ(frameOf("menuSysView").size.width, 768 - 4);
    command(R"({"do":"tap","x":300,"y":900})");
    wait();
    tap("narrow");
    EXPECT_EQ(frameOf("menuSysView").size.width, 200 - 4);
}

TEST_F(Menus, aLauncherScrollsWithinAPageAndChangesPages) {
    std::string cells;
    for (int i = 0; i < 30; ++i)
        cells += "<cell text='c" + std::to_string(i) + "' href='say(" + std::to_string(i) + ")'/>";
    show("<jiugong><page buttontext='A'>" + cells +
         "</page><page buttontext='B'><cell text='other' href='say(99)'/></page></jiugong>");
    tap("c4");
    EXPECT_FALSE(isShown("c29"));
    for (int i = 0; i < 3; ++i) command(R"({"do":"drag","from":[100,380],"to":[100,40],"ms":300})");
    wait(3000);
    tap("c29");
    tap("B");
    EXPECT_EQ(paintedTexts(), "other | A | B");
    command(R"({"do":"tap","x":160,"y":60})");  // where the other page has a cell
    tap("other");
    EXPECT_EQ(script("log.join()"), "4,29,99");
}

TEST_F(Menus, aLaunchersLongCaptionsHaveASecondLine) {
    LaunchArguments options;
    options.testFont = true;
    show(
        "<jiugong><page><cell text='Mail'/><cell text='Travel expenses'/>"
        "<cell text='Calendar of the whole company'/></page></jiugong>",
        options);
    EXPECT_EQ(paintedTexts(), "Travel | Calendar | Mail | expenses | of the wh\u2026");
}

TEST_F(Menus, scrollingAPopupLeavesItsMarkOnTheChosenRow) {
    show(
        "<menu caption='open'><option selected='true'>a</option><option>b</option><option>c</option>"
        "<option>d</option><option>e</option></menu>");
    tap("open");
    const auto rowEnds = [first = frameOf("MenuItemView")] {
        std::string colors;
        for (int y = 0; y < 3 * first.size.height; y += 2)
            colors += screenColor({first.right() - 16, first.origin.y + y});
        return colors;
    };
    const std::string before = rowEnds();
    command(R"({"do":"drag","from":[160,240],"to":[160,300],"ms":600})");
    wait(3000);
    EXPECT_TRUE(rowEnds() == before);
}

TEST_F(Menus, aSmallMenuOfCellsHasFiveInARow) {
    std::string options;
    for (const char caption : std::string("abcdefg"))
        options += std::string("<option caption='") + caption + "' onclick='say(\"" + caption + "\")'/>";
    showContextMenu("menu' layout='horizontal", options);
    tap("open");
    const CGRect menu = frameOf("menuSysView");
    EXPECT_EQ(menu.size.height, 100);
    EXPECT_EQ(frameOf("menuThreeStateView").size.width, std::floor(menu.size.width / 5));
    tap("g");
    EXPECT_EQ(script("log.join()"), "g");
}

}  // namespace
