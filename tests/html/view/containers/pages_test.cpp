// Containers that show one of several pages.
#include "server/StandInServer.h"
#include "support/PageClient.h"

namespace {

class Pages : public PageClient {
  protected:
    static std::string page(const std::string& id, const std::string& attributes = "") {
        return "<page id='" + id + "' onstart=\"hear('+" + id + "')\" onstop=\"hear('-" + id + "')\" " +
               attributes + ">" + id + "</page>";
    }
    static std::string three() { return page("a") + page("b", "show='true'") + page("c", "show='true'"); }
    static constexpr char Tabs[] =
        "<footer><tabbar id='bar'><tab bindpage='a'/><tab bindpage='b'/><tab "
        "bindpage='c'/></tabbar></footer>";

    /// What is seen, which tab is current, and what has started and stopped.
    std::string state() { return paintedTexts() + " " + script("$('bar').selectedIndex") + " " + heard(); }
};

TEST_F(Pages, AreTurnedBySwipeWheelTabAndScriptWhereverTheyStand) {
    for (const std::string& container :
         {"<body>" + three() + "</body>", "<body><form>" + three() + "</form></body>",
          "<leftcontainer style='width:300'>" + three() + "</leftcontainer><body/>"}) {
        SCOPED_TRACE(container);
        showPage(container + Tabs);
        EXPECT_EQ(state(), "b 1 +b");
        drag(280, 200, 20, 200);
        EXPECT_EQ(state(), "c 2 -b +c");
        drag(100, 200, 140, 200);
        EXPECT_EQ(state(), "c 2 ");
        quickTap(50, 440);
        wait();
        EXPECT_EQ(state(), "a 0 -c +a");
        wheel(100, 200, {40, 0});
        EXPECT_EQ(state(), "b 1 -a +b");
        script("$('c').show()");
        wait();
        script("$('c').append('<div>!</div>')");
        rotate("landscape");
        EXPECT_EQ(state(), "c | ! 2 -b +c");
        EXPECT_EQ(placeOf("c"), "0,0");
        rotate("portrait");
    }
}

TEST_F(Pages, EveryAnimationEndsWithTheNewPageAlone) {
    for (const char* animation : {"none", "slideup", "zoom", "fade", "flipfromleft",
                                  "diagonalexpandfromrighttop", "diagonalshrinktolefttop"}) {
        for (const char* drags : {"true", "false"}) {
            SCOPED_TRACE(std::string(animation) + " " + drags);
            showPage(std::string("<body pageanimation='") + animation + "' pagedrag='" + drags + "'>" +
                     three() + "</body>" + Tabs);
            script("$('c').show(); $('c').innerHTML = 'new'");
            wait();
            EXPECT_EQ(state(), "new 2 +b -b +c");
            script("$('b').show()");
            wait();
            EXPECT_EQ(state(), "b 1 -c +b");
            EXPECT_EQ(placeOf("b"), "0,0");
        }
    }
}

TEST_F(Pages, BothGoOnWhenAScriptFillsThePageThatItShows) {
    for (const char* change : {"$('step').innerHTML = '2'", "$('text').innerHTML = 'new'",
                               "$('red').style.height = '90'", "$('a').className = 'done'"}) {
        showPage(
            "<header><div id='step'>1</div></header><body><page id='a'><div id='red' "
            "style='height:100;background-color:#ff0000'/></page><page id='b'><div "
            "id='text'>old</div></page></body>");
        script(std::string("$('b').show(); ") + change);
        wait(300);
        EXPECT_EQ(colorAt(200, 80), "#F7F7F7") << change;
    }
}

TEST_F(Pages, ASwitchMayBeOvertakenOrLoseItsPages) {
    showPage("<body id='body'>" + three() + "</body>" + Tabs);
    quickTap(50, 440);
    wait(300);
    quickTap(270, 440);
    wait(250);
    expectValues({{"[$('bar').selectedIndex, $('c').isShow]", "2,true"}});
    wait();
    EXPECT_EQ(state(), "c 2 +b -b +a -a +c");

    script("$('a').show(); $('body').innerHTML = '<div href=\"hear(1)\">plain</div>'");
    wait();
    tap("plain");
    EXPECT_EQ(state(), "plain 2 1");
}

TEST_F(Pages, AreTurnedFromASwitchOnlyIfItCantBePushedThatWay) {
    for (const auto& [can, answer] : {std::pair{"checked='true'", "false,true"},
                                      {"", "false,false"},
                                      {"checked='true' disabled='true'", "true,false"}}) {
        showPage(std::string("<body><page id='a' show='true'><switch id='s' style='width:300;height:60' ") +
                 can + "/></page><page id='b'>b</page></body>" + Tabs);
        drag(280, 50, 20, 50);
        expectValues({{"[$('s').checked, $('a').isShow]", answer}});
    }
}

TEST_F(Pages, AreScrolledAlsoWhileTheyComeIn) {
    const std::string tall = "<div style='height:900'>top</div>";
    for (const char* drags : {"true", "false"}) {
        showPage(std::string("<body pagedrag='") + drags + "'><page id='a'>" + tall +
                 "first</page><page id='b'>" + tall + "<div id='q'>question</div></page></body>");
        script("$('b').show(); scrollToCtrl('q')");
        wait();
        EXPECT_EQ(paintedTexts(), "question") << drags;
        script("$('a').show()");
        wait();
        EXPECT_EQ(paintedTexts(), "top") << drags;
        script("$('b').show(); scrollTo('top')");
        wait();
        EXPECT_EQ(paintedTexts(), "top") << drags;
    }
}

TEST_F(Pages, MayShowAnotherAsTheyStop) {
    showPage("<body pageanimation='none' pagebackanimation='none'>" + page("a", "show='true'") + page("b") +
             page("c") + "</body>" + Tabs);
    heard();
    script("var tell = hear; hear = function(what) { tell(what); if (what == '-a') $('c').show() }");
    script("$('b').show()");
    wait();
    EXPECT_EQ(state(), "c 2 -a +c");
    script("$('b').show()");
    wait();
    EXPECT_EQ(state(), "b 1 -c +b");
}

TEST_F(Pages, ComeInAlthoughTheOneBeforeChangesAsItStops) {
    showPage("<body>" + three() + "</body>" + Tabs);
    heard();
    script(
        "var tell = hear; hear = function(what) { tell(what); if (what == '-b') $('b').innerHTML = 'left' }");
    drag(280, 200, 20, 200);
    EXPECT_EQ(state(), "c 2 -b +c");
    quickTap(160, 440);
    wait();
    EXPECT_EQ(state(), "left 1 -c +b");
    quickTap(50, 440);
    wait();
    EXPECT_EQ(state(), "a 0 -b +a");
}

TEST_F(Pages, AreSeenAloneAlthoughAnotherIsAddedAsOneStops) {
    for (const char* animation : {"none", "slideleft"}) {
        showPage(std::string("<body id='body' pagedrag='false' pagebackanimation='") + animation + "'>" +
                 three() + "</body>" + Tabs);
        script(
            "var tell = hear; hear = function(what) { tell(what); "
            "if (what == '-b') $('body').append('<page>d</page>') }; $('a').show()");
        wait();
        EXPECT_EQ(state(), "a 0 +b -b +a") << animation;
        EXPECT_EQ(script("$('b').isShow"), "false");
    }
}

TEST_F(Pages, StartOnceWhenTabAndFingerTurnToThem) {
    showPage("<body>" + three() + "</body>" + Tabs);
    quickTap(270, 440);
    wheel(100, 200, {40, 0});
    EXPECT_EQ(state(), "c 2 +b -b +c");
}

TEST_F(Pages, StopAlthoughAnotherIsAddedMeanwhile) {
    for (const char* drags : {"true", "false"}) {
        showPage(std::string("<body id='body' pagedrag='") + drags + "'>" + three() + "</body>" + Tabs);
        script("$('c').show()");
        wait(100);
        script("$('body').append('<page>d</page>')");
        wait();
        EXPECT_EQ(state(), "c 2 +b -b +c") << drags;
        script("$('a').show()");
        wait();
        EXPECT_EQ(state(), "a 0 -c +a") << drags;
    }
}

TEST_F(Pages, StartOnceAlsoWhenTheyComeLater) {
    write(std::string("apps/") + App + "/page/part.xhtml", "<div>part</div>");
    const std::string first = page("b", "url='res:page/part.xhtml'"), both = "`" + first + page("a") + "`";
    for (const char* box : {"<body id='box'/>", "<leftcontainer id='box' style='width:300'/><body/>"}) {
        for (const std::string& code : {"$('box').innerHTML = " + both, "$('box').append(" + both + ")",
                                        "$('box').append(`" + first + "`)",
                                        "$('box').style.display = 'none'; $('box').innerHTML = " + both +
                                            "; setTimeout(() => $('box').style.display = 'block', 100)"}) {
            showPage(std::string(box) + Tabs);
            script(code);
            wait();
            EXPECT_EQ(state(), "part 1 +b") << box << code;
        }
    }
}

TEST_F(Pages, StartOnceWhenTheyComeInBehindAnotherPage) {
    const struct {
        std::string animation, code;
    } cases[] = {{"slideleft", "$('c').show(); open('next.xhtml')"},
                 {"slideleft", "open('next.xhtml'); setTimeout(() => $('c').show(), 2000)"},
                 {"none", "open('next.xhtml'); setTimeout(() => $('c').show(), 2000)"}};
    for (const auto& [animation, code] : cases) {
        showPage("<body pageanimation='" + animation + "'>" + three() + "</body>" + Tabs);
        write(std::string("apps/") + App + "/page/next.xhtml", "<html><body>next</body></html>");
        EXPECT_EQ(state(), "b 1 +b");
        script(code);
        wait(4000);
        EXPECT_EQ(paintedTexts(), "next");
        script("close()");
        wait();
        EXPECT_EQ(state(), "c 2 -b +c") << animation << code;
    }
}

TEST_F(Pages, StartAfterTheWholePageAndStopBeforeIt) {
    const std::string whole = " onload=\"hear('load')\" onstart=\"hear('start')\" onstop=\"hear('stop')\"";
    const struct {
        std::string markup, first, covered, coveredInMotion;
    } cases[] = {{"<body" + whole + ">" + three() + "</body>", "load start +b", "-b stop start +b",
                  "-b stop start +c"},
                 {"<leftcontainer style='width:300'>" + three() + "</leftcontainer><body" + whole + "/>",
                  "+b load start", "stop start", "stop -b +c start"}};
    for (const auto& [markup, first, covered, coveredInMotion] : cases) {
        showPage(markup + Tabs);
        write(std::string("apps/") + App + "/page/next.xhtml", "<html><body>next</body></html>");
        EXPECT_EQ(heard(), first);
        for (const auto& [code, expected] :
             {std::pair("", covered), std::pair("$('c').show(); ", coveredInMotion)}) {
            script(std::string(code) + "open('next.xhtml')");
            wait(3000);
            script("close()");
            wait();
            EXPECT_EQ(heard(), expected) << markup << code;
        }
    }
}

TEST_F(Pages, StopOnlyAfterAStart) {
    for (const char* handler : {"onload", "onstart"}) {
        showPage(std::string("<body ") + handler + "=\"$('c').show()\">" + three() + "</body>" + Tabs);
        EXPECT_EQ(state(), "c 2 +c") << handler;
        script("$('b').show()");
        wait();
        EXPECT_EQ(state(), "b 1 -c +b") << handler;
    }
}

TEST_F(Pages, ReadTheirFilesWhenTheyFirstStart) {
    const std::string folder = std::string("apps/") + App + "/page/";
    write(folder + "whole.xhtml", "<html>before<body class='x'><div>inside</div></body>after</html>");
    write(folder + "part.xhtml", "<div>part</div>");
    showPage("<body pageanimation='none' pagebackanimation='none'>" +
             page("a", "url='res:page/whole.xhtml'") + page("b", "url='part.xhtml' isrefresh='true'") +
             page("c", "url='res:../../../../../../etc/passwd'") + page("d", "url='part.xhtml'") + "</body>");
    const struct {
        std::string code, seen;
    } steps[] = {{"", "inside"},
                 {"$('a').innerHTML = 'changed'; $('b').show()", "part"},
                 {"$('b').innerHTML = 'changed'; $('c').show()", "c"},
                 {"$('b').show()", "part"},
                 {"$('a').show()", "changed"},
                 {"$('a').refresh()", "inside"},
                 {"$('d').refresh(); $('d').innerHTML += 'filled'; $('d').show()", "part | filled"}};
    for (const auto& step : steps) {
        script(step.code + ";0");
        EXPECT_EQ(paintedTexts(), step.seen) << step.code;
    }
}

TEST_F(Pages, StayAsTheyAreWhileTheUserChoosesAFile) {
    write("data/docs/notes.txt", "notes");
    write(std::string("apps/") + App + "/page/part.xhtml",
          "<body><input id='t'/><input type='file' id='f' defaultpath='sys:data/docs'/></body>");
    showPage("<body pageanimation='none'>" + page("a", "url='part.xhtml' isrefresh='true'") + page("b") +
             "</body>");
    const auto state = [this] { return script("$('t').value + $('f').value.split('/').pop()"); };
    script("$('t').value = 'x'; $('f').click()");
    wait();
    tap("notes.txt");
    command(R"({"do":"settle","ms":120000})");
    wait();
    EXPECT_EQ(state(), "xnotes.txt");
    script("$('b').show(); $('a').show()");
    wait();
    EXPECT_EQ(state(), "") << "refreshed";
}

TEST_F(Pages, AskTheServerUntilItHasAnswered) {
    write("site/files/other.txt", "");
    standin::StandInServer server(root() + "/site");
    LaunchArguments options;
    options.server = server.address();
    showPage("<body>" + page("a") + page("b", "url='http://x/b.txt'") + "</body>", options);
    const auto turn = [this](int from, int to) {
        drag(from, 200, to, 200);
        command(R"({"do":"settle","ms":120000})");
        wait();
        return paintedTexts() + " " + heard();
    };
    command(R"({"do":"settle","ms":120000})");
    EXPECT_NE(turn(300, 20).find("couldn't find"), std::string::npos) << paintedTexts();
    tap("OK");
    EXPECT_EQ(paintedTexts(), "b");
    EXPECT_EQ(turn(20, 300), "a -b +a") << "paging is on again after a failure";
    write("site/files/b.txt", "<html><head><title>b</title></head><body><div>served</div></body></html>");
    EXPECT_EQ(turn(300, 20), "served -a +b");
    write("site/files/b.txt", "<div>later</div>");
    turn(20, 300);
    EXPECT_EQ(turn(300, 20), "served -a +b");
}

TEST_F(Pages, StartWithTheirAnswerOnlyWhereTheyAreStillShown) {
    write("site/files/b.txt", "<div>served</div>");
    standin::StandInServer server(root() + "/site");
    LaunchArguments options;
    options.server = server.address();
    showPage("<body>" + page("a") + page("b", "url='http://x/b.txt'") + "</body>", options);
    heard();
    server.addRule({.when = {{"cmd", "AJAXREQ"}}, .times = 1, .delay = 2000});
    for (const char* id : {"b", "a"}) {
        script(std::string("$('") + id + "').show()");
        wait();
    }
    command(R"({"do":"settle","ms":120000})");
    EXPECT_EQ(heard(), "-a +a");
    script("$('b').show()");
    wait();
    EXPECT_EQ(paintedTexts() + " " + heard(), "served -a +b");
}

TEST_F(Pages, StartWithEachAnswerWhileTheyAreSeen) {
    write("site/files/b.txt", "<div>served</div>");
    standin::StandInServer server(root() + "/site");
    LaunchArguments options;
    options.server = server.address();
    showPage("<body pageanimation='none' pagebackanimation='none'>" + page("a") +
                 page("b", "url='http://x/b.txt' isrefresh='true'") + "</body>",
             options);
    write(std::string("apps/") + App + "/page/next.xhtml", "<html><body>next</body></html>");
    const auto run = [this](const std::string& code) {
        script(code + ";0");
        wait();
        command(R"({"do":"settle","ms":120000})");
        wait();
    };
    const struct {
        std::string code, seen;
    } steps[] = {{"", "a +a"},
                 {"$('b').refresh()", "a "},
                 {"$('b').innerHTML = 'new'; $('b').show()", "served -a +b"},
                 {"$('b').refresh()", "served +b"},
                 {"$('a').show()", "a -b +a"}};
    for (const auto& [code, seen] : steps) {
        run(code);
        EXPECT_EQ(paintedTexts() + " " + heard(), seen) << code;
    }
    server.addRule({.when = {{"cmd", "AJAXREQ"}}, .times = 1, .delay = 1000});
    run("$('b').show(); open('next.xhtml')");
    run("close()");
    EXPECT_EQ(paintedTexts() + " " + heard(), "served -a +b");
}

TEST_F(Pages, CanBeLeftWhenThereIsNoServerToAsk) {
    showPage("<body>" + page("a") + page("b", "url='http://x/b.txt'") + "</body>");
    drag(300, 200, 20, 200);
    tap("OK");
    drag(20, 200, 300, 200);
    EXPECT_EQ(paintedTexts(), "a");
}

}  // namespace
