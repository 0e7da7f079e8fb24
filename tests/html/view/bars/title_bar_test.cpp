// Title bars, and the header and footer that they stand in.
#include "html/view/bars/TitleBarView.h"
#include "support/PageClient.h"

namespace {

class TitleBar : public PageClient {};

TEST_F(TitleBar, AButtonActsByWhereTheFingerLifts) {
    showPage("<titlebar id='bar' title='T' iconhref=\"hear('left')\" riconhref=\"hear('right')\"/><body/>");
    const struct {
        int down, up;
        const char* heard;
    } cases[] = {{10, 10, "left"}, {300, 300, "right"}, {10, 300, "right"}, {160, 10, "left"}, {10, 160, ""}};
    for (const auto& one : cases) {
        touch("down", one.down, 20);
        touch("up", one.up, 20);
        wait();
        EXPECT_EQ(heard(), one.heard) << one.down << " to " << one.up;
    }
    command(R"({"do":"press","x":300,"y":40,"ms":1000})");
    EXPECT_EQ(heard(), "right");
    EXPECT_EQ(view<TitleBarView>("bar").tappedPart(), RectExt(284, 0, 32, 44))
        << "a menu opens below that icon";

    script("$('bar').iconhref = \"hear('new')\"; $('bar').ishidericon = 'TRUE'");
    quickTap(300, 20);
    quickTap(10, 20);
    EXPECT_EQ(heard(), "new");
}

// With other buttons whose touches the page doesn't see.
TEST_F(TitleBar, ItsButtonsActAfterTheEditThatTheyEnd) {
    showPage(
        "<header><titlebar id='bar' rcaption='Save' riconhref=\"hear('old')\"/>"
        "<tabbar><tab text='Sum' href=\"hear('summed')\"/><tab text='More' href='script:popmenu(m)'/>"
        "</tabbar></header><body><input id='a' onchange=\"hear('counted'); $('bar').riconhref = link\"/>"
        "<grid><cell text='Tile' href=\"hear('chosen')\"/></grid>"
        "<menu caption='Pay' onclick=\"hear('paid')\"/>"
        "<toggle ricon='none.png' ricontext='Go' riconhref=\"hear('gone')\" style='riconwidth:60'/></body>"
        "<menubar><menu id='book' text='Book' href=\"hear('booked')\"/></menubar>"
        "<contextmenu id='m' showtype='menu'><option caption='Send' onclick=\"hear('sent')\"/></contextmenu>"
        "<fixset><animationmenu layout='circle' showtype='mix' style='left:132;bottom:60'><item/>"
        "<item text='Fly' href=\"hear('flown')\"/><item/></animationmenu></fixset>");
    script("var link = \"hear('saved')\"");
    const std::pair<std::vector<std::string>, const char*> buttons[] = {
        {{"Save"}, "counted saved"},  {{"Sum"}, "counted summed"},  {{"More", "Send"}, "counted sent"},
        {{"Book"}, "counted booked"}, {{"Tile"}, "counted chosen"}, {{"+", "Fly"}, "counted flown"},
        {{"Pay"}, "counted paid"},    {{"Go"}, "counted gone"}};
    for (const auto& [captions, expected] : buttons) {
        script("$('a').setFocus()");
        wait();
        Display::main().typeText("7");
        wait();
        for (const std::string& caption : captions) {
            if (caption == "+")
                quickTap(160, 372);
            else
                tap(caption);
            wait();
        }
        EXPECT_EQ(heard(), expected);
    }
}

TEST_F(TitleBar, ItsButtonsHaveAFieldTellOfEachChangeOnce) {
    showPage(
        "<header><titlebar rcaption='Save' riconhref=\"hear($('a').value)\"/></header>"
        "<body><input id='a' onchange=\"$('a').value += 'kg'\"/></body>");
    script("$('a').setFocus()");
    wait();
    Display::main().typeText("7");
    tap("Save");
    tapAt(100, 300);
    tap("Save");
    EXPECT_EQ(heard(), "7kg 7kg");
}

TEST_F(TitleBar, WhatIsTypedAgainAfterAScriptHasEmptiedItsFieldIsAnotherChange) {
    showPage(
        "<header><titlebar rcaption='Add' riconhref=\"hear(sum); sum = 0; $('a').value = ''\"/></header>"
        "<body><input id='a' onchange=\"sum = 10 * $('a').value; hear('counted')\"/></body>");
    script("var sum = 0; $('a').setFocus()");
    for (int i = 0; i < 2; ++i) {
        wait();
        Display::main().typeText("5");
        tap("Add");
    }
    tapAt(100, 300);
    EXPECT_EQ(heard(), "counted 50 counted 50");
}

TEST_F(TitleBar, KeepsWhatScriptsSetWhenItsStyleChanges) {
    showPage("<titlebar id='bar' title='Old' landstyle='background-color:#ff0000' ricon='none'/><body/>");
    script("var bar = $('bar'); bar.title = 'New'; bar.caption = 'Back'; bar.ishidericon = true");
    rotate("landscape");
    script("bar.className = 'other'");
    EXPECT_EQ(paintedTexts(), "Back | New");
    EXPECT_EQ(colorAt(120, 5), "#FF0000");
    expectValues({{"[bar.objName, bar.ishidericon]", "titlebar,true"}});
    EXPECT_FALSE(view<TitleBarView>("bar").right.icon.image);

    script("bar.icon = 'missing.png'");
    EXPECT_TRUE(view<TitleBarView>("bar").left.icon.image) << "a picture that doesn't load changes nothing";
    script("bar.icon = 'none'; bar.className = 'third'");
    EXPECT_FALSE(view<TitleBarView>("bar").left.icon.image);
}

TEST_F(TitleBar, ATitleThatIsTooLongEndsInAnEllipsis) {
    showPage("<titlebar id='bar'/><body/>");
    // There is room for 17 characters.
    const std::pair<std::string, std::string> cases[] = {{"Orders of the day", "Orders of the day"},
                                                         {"Orders of the week", "Orders of the we…"},
                                                         {"Orders of today and more", "Orders of today…"},
                                                         // joined, and so shorter
                                                         {"رسالة إلى المتبرعين", "رسالة إلى المتبرعين"}};
    for (const auto& [title, shown] : cases) {
        script("$('bar').title = '" + title + "'");
        EXPECT_EQ(paintedTexts(), shown);
        EXPECT_EQ(script("$('bar').title"), title);
    }
    script("$('bar').caption = $('bar').rcaption = 'Back to all orders'");
    EXPECT_EQ(paintedTexts(), "Back to all or… | Back to all or…");
}

TEST_F(TitleBar, SwipesOverHeaderAndFooterOpenTheirLinks) {
    showPage(
        "<header style='height:50' onl2rscroll=\"hear('header')\"/><body/>"
        "<footer style='height:50' onr2lscroll=\"hear('footer')\"/>");
    swipe(40, 280, 25);
    swipe(280, 40, 435);
    swipe(40, 280, 435);
    EXPECT_EQ(heard(), "header footer");
}

TEST_F(TitleBar, TheHeaderStaysInSightWhileTheKeyboardMovesThePage) {
    showPage(
        "<header id='top' style='background-color:#ff0000'><div href='hear(1)'>head</div></header>"
        "<body><div style='height:380'/><input type='text' value='typed'/></body>");
    const std::string home = placeOf("typed");
    feed("keyboard", "216");
    tap("typed");
    EXPECT_NE(placeOf("typed"), home);
    EXPECT_EQ(placeOf("head") + colorAt(200, 10), "0,0#FF0000");
    script("$('top').innerHTML = '<div>5 left</div>'");
    EXPECT_EQ(placeOf("5 left") + colorAt(200, 10), "0,0#FF0000")
        << "what a script changes as the user types";
    script("$('top').innerHTML = '<div>head</div>'");
    command(R"({"do":"key","name":"Return"})");
    wait();
    EXPECT_EQ(placeOf("head") + colorAt(200, 10) + colorAt(200, 200), "0,0#FF0000#F7F7F7");
    EXPECT_EQ(placeOf("typed"), home);
}

TEST_F(TitleBar, TheTitleStaysInSightWhileTheKeyboardMovesThePage) {
    const std::string title = "<title>Orders</title>",
                      low = "<div style='height:340'/><input type='text' value='typed'/></body></html>";
    install(App, {{"index", "<html><head>" + title + "</head><body>" + low},
                  {"inBody", "<html><body>" + title + low}});
    start();
    feed("keyboard", "216");
    for (const char* page : {"index", "inBody"}) {
        open(App, page);
        const std::string home = placeOf("Orders"), below = placeOf("typed");
        tap("typed");
        EXPECT_EQ(placeOf("Orders"), home) << page;
        EXPECT_NE(placeOf("typed"), below) << page;
        command(R"({"do":"key","name":"Return"})");
        wait();
        EXPECT_EQ(placeOf("Orders") + placeOf("typed"), home + below) << page;
    }
}

TEST_F(TitleBar, ADialogStaysAboveTheKeyboardWhenItChanges) {
    showPage(
        "<body/><dialogset><dialog id='ask'><div style='height:200'/><input type='text' id='name'/>"
        "<div id='note'>Your name</div></dialog></dialogset>");
    feed("keyboard", "216");
    script("$('ask').show()");
    script("$('name').setFocus()");
    const std::string above = placeOf("Your name");
    EXPECT_LT(std::stoi(above.substr(above.find(',') + 1)), 480 - 216);
    script("$('note').innerHTML = 'Too short'");
    EXPECT_EQ(placeOf("Too short"), above);
}

}  // namespace
