// What lies beyond the edges of a container's content: strips for pulling to refresh, and hidden panels.
#include "platform/dialogs/UIAlertView.h"
#include "platform/loop/RunLoop.h"
#include "support/PageClient.h"

namespace {

class Pulling : public PageClient {};

TEST_F(Pulling, AStripStaysUntilThePageEndsTheRefresh) {
    const std::string content =
        "<dragrefresh id='strip' showtype='oneline' onscroll='hear(1)'/><div>row</div>";
    for (const std::string& container :
         {"<body>" + content + "</body>", "<body><page>" + content + "</page></body>",
          "<body><scroll style='height:400;margin:0'>" + content + "</scroll></body>"}) {
        SCOPED_TRACE(container);
        showPage(container);
        touch("down", 100, 50);
        touch("move", 100, 140);
        EXPECT_EQ(paintedTexts(), "Pull down to refresh | row");
        touch("move", 100, 300);
        EXPECT_EQ(paintedTexts(), "Release to load | row");
        touch("up", 100, 300);
        wait(2000);
        drag(100, 100, 100, 350);
        EXPECT_EQ(heard(), "1") << "once, however often it is pulled meanwhile";
        EXPECT_EQ(paintedTexts(), "Loading… | row");
        EXPECT_EQ(placeOf("row"), "0,56");

        script("$('strip').setDisplay(); $('strip').disabled = 0");
        wait();
        EXPECT_EQ(placeOf("row"), "0,0");
        for (const char* way : {"landscape", "portrait"}) rotate(way);  // the page reads its attributes again
        drag(100, 50, 100, 300);
        EXPECT_EQ(heard(), "") << "disabled";
    }
}

TEST_F(Pulling, TheBottomStripFollowsTheContentAndGivesUpInTime) {
    showPage(
        "<body><div id='rows' style='height:500'/><dragrefresh type='bottom' showtype='oneline' "
        "timeout='3000' "
        "refreshcaption='busy' onscroll='hear(1)' ontimeout='hear(2)'/></body>");
    script("$('rows').style.height = '600'");
    drag(100, 450, 100, 50);
    EXPECT_EQ(placeOf("busy"), "166,422");
    EXPECT_EQ(heard(), "1");
    wait(2000);
    EXPECT_EQ(heard(), "2");
    EXPECT_EQ(paintedTexts(), "");
}

TEST_F(Pulling, TheWheelRefreshesTheBottomStripWhenItIsTurnedOnceMoreAtTheEnd) {
    const std::string rows =
        "<div id='rows' style='height:600'/><dragrefresh id='strip' type='bottom' showtype='oneline' "
        "refreshcaption='busy' onscroll='hear(1)'/>";
    for (const std::string& container :
         {"<body>" + rows + "</body>", "<body><page>" + rows + "</page></body>"}) {
        showPage(container);
        const auto turn = [this](int notches, int way) {
            for (int i = 0; i < notches; ++i) {
                Display::main().wheel({100, 200}, {0, CGFloat(way)});
                wait(50);
            }
            wait();
            return heard();
        };
        EXPECT_EQ(turn(20, 40), "") << "it only arrives";
        EXPECT_EQ(turn(5, 40), "1");
        EXPECT_EQ(placeOf("busy"), "166,422");
        EXPECT_EQ(turn(5, 40), "") << "it still loads";
        script("$('rows').style.height = '900'; $('strip').setDisplay()");
        EXPECT_EQ(turn(20, 40), "");
        EXPECT_EQ(turn(2, 40), "1");
        script("$('rows').style.height = '60'; $('strip').setDisplay()");
        EXPECT_EQ(turn(2, 40), "") << "there is nothing to scroll";
    }
}

TEST_F(Pulling, AStripTellsWhenItLastRefreshed) {
    showPage(
        "<body><scroll style='height:230;margin:0'><dragrefresh id='a' dragcaption='-'/></scroll>"
        "<scroll style='height:230;margin:0'><dragrefresh id='b' dragcaption='-' "
        "timetype='interval'/></scroll></body>");
    drag(100, 10, 100, 230);
    drag(100, 235, 100, 455);
    feed("date", R"("2014-03-05T12:00:00")");
    script("$('a').setDisplay(); $('b').setDisplay()");
    wait();
    const auto pulledAt = [this](int y) {
        touch("down", 100, y);
        touch("move", 100, y + 120);
        const std::string seen = paintedTexts();
        touch("cancel", 100, y + 120);
        wait();
        return seen;
    };
    const struct {
        int minutes;
        std::string day, elapsed;
    } cases[] = {{0, "Today 12:00", "just now"},
                 {59, "Today 12:00", "59 min ago"},
                 {22 * 60 + 5, "03-05 12:00", "23 h ago"}};
    for (const auto& one : cases) {
        wait(one.minutes * 60000);
        EXPECT_EQ(pulledAt(10), "- | Last updated: " + one.day);
        EXPECT_EQ(pulledAt(250), "- | Last updated: " + one.elapsed);
    }
}

TEST_F(Pulling, PanelsActEachTimeTheyArePulledOutWholly) {
    showPage(
        "<body><hdiv id='up' isup='true' style='height:60;display:none' onscroll=\"hear('up')\">upper</hdiv>"
        "<div style='height:460'>first</div><div>last</div>"
        "<hdiv style='height:40' onscroll=\"hear('down')\">lower</hdiv></body>");
    const struct {
        int from, to;
        const char *heard, *seen;
    } steps[] = {{100, 150, "", "first"},
                 {100, 400, "up", "first"},
                 {100, 400, "up", "first"},
                 {400, 360, "", "last"},
                 {400, 100, "down", "last"}};
    EXPECT_EQ(paintedTexts(), "first");
    for (const auto& step : steps) {
        drag(100, step.from, 100, step.to);
        EXPECT_EQ(heard(), step.heard) << step.to;
        EXPECT_EQ(paintedTexts(), step.seen) << step.to;
    }
    expectValues({{"[$('up').isup, $('up').onscroll = 'a.xhtml', $('up').onscroll, new hdiv().objName]",
                   "true,a.xhtml,a.xhtml,hdiv"}});
}

TEST_F(Pulling, APanelMayAskTheUser) {
    showPage(
        "<body><hdiv isup='true' style='height:60' onscroll='util.getVcards(); hear(1)'>upper</hdiv>"
        "<div style='height:600'>row</div></body>");
    feed("permissions", "null");
    bool isSeen = false;
    RunLoop::main().callAfter(2, [&] {
        isSeen = paintedTexts().find("Allow") != std::string::npos;
        isSeen ? RunningClient::tap("Allow") : UIAlertView::dismissAll();
    });
    drag(100, 100, 100, 400);
    EXPECT_TRUE(isSeen);
    EXPECT_EQ(heard(), "1");
}

TEST_F(Pulling, PanelsOfShortContentKeepOutOfSight) {
    const struct {
        int height, from, to;
        const char* heard;
    } pulls[] = {{30, 100, 130, ""},
                 {30, 100, 400, "up"},
                 {30, 400, 300, ""},
                 {440, 100, 400, "up"},
                 {440, 400, 60, "down"}};
    for (const auto& pull : pulls) {
        showPage(
            "<body><hdiv isup='true' style='height:60' onscroll=\"hear('up')\">upper</hdiv><div "
            "style='height:" +
            std::to_string(pull.height) +
            "'>row</div><hdiv style='height:50' onscroll=\"hear('down')\">lower</hdiv></body>");
        drag(100, pull.from, 100, pull.to);
        EXPECT_EQ(heard(), pull.heard) << pull.height << " " << pull.to;
        EXPECT_EQ(paintedTexts(), "row") << pull.height << " " << pull.to;
    }
}

TEST_F(Pulling, ScriptsScrollBetweenThePanels) {
    showPage(
        "<body><hdiv isup='true' style='height:60' onscroll=\"hear('up')\">upper</hdiv>"
        "<div style='height:460'>first</div><div style='height:440'>last</div>"
        "<hdiv style='height:40' onscroll=\"hear('down')\">lower</hdiv></body>");
    const struct {
        const char *code, *seen, *place;
        int pull;
    } steps[] = {{"scrollTo('bottom')", "last", "0,20", -20},
                 {"scrollTo('top')", "first", "0,0", 20},
                 {"scrollTo(460)", "last", "0,60", 0},
                 {"scrollBy(9999)", "last", "0,20", -20},
                 {"scrollBy(-9999)", "first", "0,0", 20}};
    for (const auto& step : steps) {
        script(std::string("window.") + step.code);
        wait();
        EXPECT_EQ(paintedTexts(), step.seen) << step.code;
        EXPECT_EQ(placeOf(step.seen), step.place) << step.code;
        drag(100, 200, 100, 200 + step.pull);
        EXPECT_EQ(heard(), "") << step.code;
    }
}

TEST_F(Pulling, WhatChangesOrGoesLeavesTheContentAtTheTop) {
    showPage("<body id='body'><dragrefresh onscroll=\"$('body').innerHTML = 'fresh'\"/>stale</body>");
    drag(100, 50, 100, 400);
    EXPECT_EQ(placeOf("fresh"), "0,0");

    showPage("<body id='body'><hdiv id='up' isup='true' style='height:60'/><div>row</div></body>");
    for (const char* code : {"$('up').style.height = '100'", "$('up').style.height = '30'",
                             "$('body').innerHTML = '<div>row</div>'"}) {
        script(code);
        wait();
        EXPECT_EQ(placeOf("row"), "0,0") << code;
    }
}

}  // namespace
