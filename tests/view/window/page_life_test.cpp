// Whatever opens, closes, covers or ends pages: each hears of it once and in turn, and one that answers is in
// front in the end.
#include <random>

#include "support/RunningClient.h"

#include "conn/Faults.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "html/js/engine/JScript.h"
#include "os/global/Global.h"
#include "os/utils/Animations.h"
#include "platform/views/Display.h"
#include "view/window/WinManagerModule.h"

namespace {

/// A page that writes its life into the log: its name, a number of its own, and what has happened.
std::string diaryPage(const std::string& name, const std::string& root = "") {
    std::string handlers;
    for (const char* step : {"load", "start", "stop", "destroy"})
        handlers += std::string(" on") + step + "=\"note('" + step + "')\"";
    return "<html " + root +
           "><head><title show=\"false\"/><script>var number = String(Math.random()).slice(2, "
           "12); function note(what) { Log.i('life', '" +
           name +
           "#' + number + ':' + what + ';') }</script></head>"
           "<body" +
           handlers + "><div onclick=\"note('tap')\">" + name + "</div></body></html>";
}

class PageLife : public RunningClient {
  protected:
    void SetUp() override {
        for (const char* app : {"one@acme", "two@acme", "three@acme"}) {
            const std::string name = std::string(app).substr(0, 3);
            install(app, {{"index", diaryPage(name + "-home")},
                          {"next", diaryPage(name + "-next")},
                          {"pop", diaryPage(name + "-pop", "type='pop' style='width:200;height:100'")}});
        }
        start();
        feed("date", R"("2014-03-05T08:00:00")");  // the log, which is read here, begins anew at midnight
    }

    /// What the pages have written since the last call: "name:step" for each, in its order.
    std::string life() {
        std::string steps;
        for (const auto& [page, step] : entries()) steps += page.substr(0, page.find('#')) + ":" + step + " ";
        return steps;
    }

    std::vector<std::pair<std::string, std::string>> entries() {
        std::vector<std::pair<std::string, std::string>> found;
        const std::string log = read("vantroLog.txt");
        for (size_t at = seen_; (at = log.find('#', at)) != std::string::npos; ++at) {
            const size_t begin = log.find_last_of(" []:\t\n", at) + 1, colon = log.find(':', at),
                         end = log.find(';', at);
            if (end == std::string::npos) break;
            found.emplace_back(log.substr(begin, colon - begin), log.substr(colon + 1, end - colon - 1));
        }
        seen_ = log.size();
        return found;
    }

    static JRef<Window*> app(const char* id) {
        return WinManagerModule::instance()->findWindow(newString(id));
    }

  private:
    size_t seen_ = 0;
};

}  // namespace

TEST_F(PageLife, everyEndIsTold) {
    const struct {
        const char *how, *heard;
    } cases[] = {
        {"open('script:exitapp')", "one-next:stop one-next:destroy one-home:destroy "},
        {"open('script:exitallapp')", "one-next:stop one-next:destroy one-home:destroy "},
        {"open('script:reloadapp')",
         "one-next:stop one-next:destroy one-home:destroy one-home:load one-home:start "},
        {"util.setCdf('night')",
         "one-next:stop one-next:destroy one-home:destroy one-home:load one-home:start "},
        {"open('script:goapphome')", "one-next:stop one-next:destroy one-home:start "},
        {"closeTopPage()", "one-next:stop one-next:destroy one-home:start "},
        {"util.openApp('two@acme')", "one-next:stop two-home:load two-home:start "},
        {"open('pop.xhtml', true, true)", "one-pop:load one-pop:start "},
        {"open('next.xhtml'); open('next.xhtml')",
         "one-next:stop one-next:load one-next:load one-next:start "},
        {"close(); open('next.xhtml')", "one-next:stop one-next:destroy one-next:load one-next:start "},
        {"close(); open('next.xhtml', false)",
         "one-next:stop one-next:destroy one-next:load one-next:start "},
        {"open('next.xhtml', false); close()",
         "one-next:stop one-next:destroy one-next:load one-next:start "},
        {"var tell = note; note = function (what) { tell(what); if (what == 'stop') closeTopPage() }; "
         "open('next.xhtml')",
         "one-next:stop one-next:start "},
    };
    for (const auto& one : cases) {
        for (const char* open : {"one@acme", "two@acme"})
            EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString(open)));
        wait();
        open("one@acme", "index");
        open("one@acme", "next");
        life();
        script(one.how);
        wait(2000);
        EXPECT_EQ(life(), one.heard) << one.how;
    }
}

TEST_F(PageLife, theClientsEndIsTold) {
    open("one@acme", "index");
    open("one@acme", "next");
    open("two@acme", "index");
    life();
    command(R"({"do":"quit"})");
    EXPECT_EQ(life(), "two-home:stop two-home:destroy one-next:destroy one-home:destroy ");
}

TEST_F(PageLife, whatAnEditChangesIsCountedBeforeTheClientEnds) {
    std::string page = diaryPage("one-home");
    page.insert(page.find("<div onclick"), "<input type=\"text\" id=\"a\" onchange=\"note('change')\"/>");
    install("one@acme", {{"index", page}});
    open("one@acme", "index");
    script("document.getElementById('a').setFocus()");
    wait();
    Display::main().typeText("7");
    wait();
    life();
    command(R"({"do":"quit"})");
    EXPECT_EQ(life(), "one-home:change one-home:stop one-home:destroy ");
}

TEST_F(PageLife, backLeadsToWhereTheUserWas) {
    open("one@acme", "index");
    open("one@acme", "next");
    open("two@acme", "index");
    open("one@acme", "next");  // as a message does
    open("one@acme", "pop");
    for (const char* seen : {"one-pop", "one-next", "two-home", "one-next", "one-home"}) {
        EXPECT_TRUE(texts().ends_with(seen)) << texts() << ", not " << seen;
        script("close()");
        wait();
    }
    // Also where the way has led in a circle.
    for (const char* name : {"one@acme", "two@acme", "three@acme"}) open(name, "index");
    open("one@acme", "next");
    for (const char* seen : {"one-next", "thr-home", "two-home", "one-home"}) {
        EXPECT_EQ(texts(), seen);
        script("close()");
        wait();
    }
    // So does what follows the message's page in its place, such as the answer to its form.
    const auto run = [this](const std::vector<const char*>& scripts) {
        for (const char* one : scripts) {
            script(one);
            wait();
        }
        return texts();
    };
    open("one@acme", "index");
    open("two@acme", "index");
    open("one@acme", "next");
    EXPECT_EQ(run({"open('next.xhtml', false)", "open('pop.xhtml', true, true)",
                   "openner.open('next.xhtml', false)", "open('next.xhtml'); close()"}),
              "one-next");
    EXPECT_EQ(run({"close()"}), "two-home");
    // So does the page that a message leads to, also by way of a question. Who has only followed a refusal's
    // login stays in the app.
    const auto lead = [this](const char* link, bool isMessage) {
        open("one@acme", "index");
        open("two@acme", "index");
        Utils::followNextAction(newString(link), newString("one@acme"), nullptr,
                                isMessage ? WinManagerModule::instance()->seenNow() : nullptr);
        wait();
    };
    install("one@acme", {{"ask",
                          "<html type='alert'><body><alert icontype='ask'><msg>3 payments?</msg>"
                          "<nextaction href='res:page/next.xhtml' target='_blank'/></alert></body></html>"}});
    lead("res:page/next.xhtml", true);
    EXPECT_EQ(run({"open('next.xhtml', false)"}), "one-next");
    EXPECT_EQ(run({"close()"}), "two-home");
    lead("res:page/ask.xhtml", true);
    tap("Cancel");
    EXPECT_EQ(texts(), "one-home") << "where the answer to an OK is awaited, too";
    lead("res:page/ask.xhtml", true);
    tap("OK");
    EXPECT_EQ(texts(), "one-next");
    EXPECT_EQ(run({"close()"}), "two-home");
    lead("res:page/next.xhtml", false);
    EXPECT_EQ(run({"close()"}), "one-home");
    // Who goes to the app himself is at home in it.
    open("one@acme", "index");
    open("two@acme", "index");
    open("one@acme", "next");
    script("open('next.xhtml')");
    open("two@acme", "next");
    WinManagerModule::instance()->switchToApp(newString("one@acme"));
    EXPECT_EQ(run({"close()", "close()"}), "one-home");
    // So is who asks for one of its pages, or goes on there because the message has led nowhere.
    install("one@acme", {{"list", diaryPage("one-list", "id='list'")}, {"next", diaryPage("one-next")}});
    open("one@acme", "list");
    open("two@acme", "index");
    open("one@acme", "next");
    EXPECT_EQ(run({"open('next.xhtml', false)", "util.goHtmlPageById('list')"}), "one-list");
    EXPECT_EQ(run({"open('next.xhtml')", "close()"}), "one-list");
    open("two@acme", "index");
    life();
    Utils::followNextAction(newString("res:page/gone.xhtml"), newString("one@acme"));
    wait();
    EXPECT_EQ(life(), "two-home:stop one-list:start ")
        << "a page that is seen also keeps what is typed there";
    tap("OK");
    EXPECT_EQ(run({"open('next.xhtml')", "close()"}), "one-list");
}

TEST_F(PageLife, aPageClosesUnderThePreviewOfItsChart) {
    const char* const chart =
        "<body onload='setTimeout(close, 3000)'><report type='columnchart' style='height:200'><source><excel>"
        "<row>Day|Tea</row><row>Mon|2</row></excel></source></report></body>";
    install("one@acme", {{"chart", chart}});
    install("two@acme", {{"chart", chart}});
    open("one@acme", "index");
    for (const char* app : {"one@acme", "two@acme"}) {
        life();
        open(app, "chart");
        command(R"({"do":"tap","x":160,"y":150})");
        wait();
        EXPECT_TRUE(WinManagerModule::instance()->getActivePage()->reportOpener);
        wait(3000);
        EXPECT_EQ(life(), "one-home:stop one-home:start ") << app;
    }
}

TEST_F(PageLife, theClientGoesAside) {
    install("one@acme",
            {{"index",
              "<head><script>function note(what) { Log.i('life', 'one#1:' + what + ';') }</script></head>"
              "<body onactivate=\"note('active')\" oninactivate=\"note('inactive')\"><select id='s' "
              "title='Choose'><option value='1'>First</option></select><div id='box'><report "
              "type='curvechart' style='height:200'><source><excel><row>Day|Tea</row><row>Mon|2</row>"
              "<row>Tue|3</row></excel></source></report></div></body>"},
             {"group", "<htmlgroup><main src='index.xhtml'/></htmlgroup>"},
             {"next", "<body>next</body>"}});
    const auto leave = [this] {
        life();
        for (const char* way : {"background", "foreground"}) command("{\"do\":\"" + std::string(way) + "\"}");
        return life();
    };
    for (const char* page : {"index", "group"}) {
        SCOPED_TRACE(page);
        open("one@acme", page);
        EXPECT_EQ(leave(), "one:inactive one:active ");
        tap("First");
        EXPECT_TRUE(WinManagerModule::instance()->getActivePage()->isPopup);
        EXPECT_EQ(leave(), "one:inactive one:active ") << "below the choice";
        tap("First");
        script("setTimeout(function () { document.getElementById('box').innerHTML = 'anew' }, 3000)");
        command(R"({"do":"tap","x":160,"y":150})");
        wait();
        EXPECT_TRUE(WinManagerModule::instance()->getActivePage()->reportOpener);
        EXPECT_EQ(leave(), "one:inactive one:active ") << "below the preview of a chart";
        wait(3000);
        EXPECT_EQ(leave(), "one:inactive one:active ") << "after its script has written the chart anew";
        open("one@acme", "next");
        EXPECT_EQ(leave(), "") << "the user has gone on from the preview";
        for (int i = 0; i < 2; i++) {
            script("close()");
            wait();
        }
        script("new FileChoice().start()");
        wait();
        EXPECT_EQ(leave(), "one:inactive one:active ") << "while a file is chosen";
        script("close()");
        wait();
        script("open('next.xhtml', true, true)");
        wait();
        script("new FileChoice().start()");
        wait();
        EXPECT_EQ(leave(), "one:inactive one:active ") << "while a file is chosen in a pop-up";
        script("open('script:gohome')");
        wait();
        EXPECT_EQ(leave(), "") << "behind the client's own screens";
    }
}

TEST_F(PageLife, whatIsBeingTypedIsToldBeforeAHandlerFillsTheFieldsAnew) {
    install("one@acme", {{"index", R"(<head><script>
        var kept = '', field = () => document.getElementById('t');
        function keep() { kept = field().value }
        function fill() { field().value = kept }
        </script></head><body onactivate='fill()' onresize='fill()'>
        <input type='text' id='t' style='height:200' onchange='keep()'/></body>)"}},
            "<access land='true'/>");
    open("one@acme", "index");
    std::string typed;
    for (const char* way : {"background", "rotate"}) {
        command(R"({"do":"tap","x":100,"y":100})");
        wait();
        command(R"({"do":"type","text":"8"})");
        typed += "8";
        command("{\"do\":\"" + std::string(way) + R"(","to":"landscape"})");
        command(R"({"do":"foreground"})");
        wait();
        EXPECT_EQ(script("kept + ',' + field().value"), typed + "," + typed) << way;
    }
}

TEST_F(PageLife, aPageThatHasNotLoadedYetSavesNothing) {
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"form",
              "<head><title show=\"false\"/><script/></head><body onload=\"loadPageData('draft')\" "
              "oninactivate=\"savePageData('draft')\" ondestroy=\"savePageData('draft')\">"
              "<input type=\"text\" id=\"a\"/></body>"}});
    open("one@acme", "index");
    open("one@acme", "form");
    script("document.getElementById('a').value = 'written'; close()");
    wait();
    for (const bool goesAside : {true, false}) {
        script("open('form.xhtml')");
        wait(100);  // it is still sliding in
        if (goesAside)
            for (const char* way : {"background", "foreground"})
                command("{\"do\":\"" + std::string(way) + "\"}");
        script("closeTopPage()");
        wait();
        open("one@acme", "form");
        EXPECT_EQ(script("document.getElementById('a').value"), "written") << goesAside;
        script("close()");
        wait();
    }
}

TEST_F(PageLife, whatAPageLeftBehindDoesLeavesTheNextOneAlone) {
    const std::string next = "<body><input type=\"text\" id=\"a\"/></body>";
    const std::string home =
        "<body>home<form id='f' action='res:page/news.xhtml' target='_self'/>"
        "<a id='l' href='news.xhtml' target='_self'>news</a></body>";
    install("one@acme", {{"index", home}, {"form", next}, {"news", "<body>news</body>"}});
    for (const char* late :
         {"open('news.xhtml', false)", "openData('<html><body>news</body></html>', false)",
          "lead = function () { open('news.xhtml', false) }; callFunction('lead()')",
          "document.getElementById('f').submit()", "document.getElementById('l').click()",
          "open('script:refresh')", "util.execScript('script:refresh')", "util.execScript('script:close')"}) {
        open("one@acme", "index");
        script("setTimeout(function () { " + std::string(late) + " }, 2000)");
        script("open('form.xhtml')");
        wait();
        script("document.getElementById('a').value = 'written'");
        wait(2000);
        if (texts() == "news") script("close()");
        wait();
        EXPECT_EQ(script("document.getElementById('a').value"), "written") << late;
    }
}

TEST_F(PageLife, aFormThatAnotherPageAnswersGivesItsPlaceAway) {
    install("one@acme", {{"index", "<body>home</body>"},
                         {"form", "<body>form</body>"},
                         {"choice", "<body>choice</body>"},
                         {"other", "<body>other</body>"},
                         {"news", "<body>news</body>"}});
    for (const std::string asks :
         {"chosen = function () { open('news.xhtml', false) }",
          "(async function () { await new Promise(function (done) { chosen = done }); await null; "
          "open('news.xhtml', false) })()"}) {
        // What is seen after the answer, and after "Back" from there.
        const auto seenAfter = [&](const char* answers) {
            open("one@acme", "index");
            script("open('form.xhtml')");
            wait();
            script(asks + "; open('choice.xhtml')");
            wait();
            script(answers);
            wait(1500);
            const std::string answer = texts();
            script("close()");
            wait();
            return answer + ", " + texts();
        };
        for (const char* answers :
             {"openner.callFunction('chosen()'); close()", "close(); openner.callFunction('chosen()')",
              "setTimeout(function () { openner.callFunction('chosen()'); close() }, 100)"})
            EXPECT_EQ(seenAfter(answers), "news, home") << asks << answers;
        // What that page opens itself isn't the form's to close.
        for (const char* answers : {"openner.callFunction('chosen()'); open('other.xhtml')",
                                    "open('other.xhtml'); openner.callFunction('chosen()')"}) {
            const std::string seen = seenAfter(answers);
            EXPECT_TRUE(seen == "news, other" || seen == "other, news") << asks << answers << ": " << seen;
        }
    }
}

TEST_F(PageLife, eachPageFindsWhoeverHasOpenedIt) {
    install("one@acme", {{"index", "<html id='home'><body>home</body></html>"},
                         {"next",
                          "<html><head><script>var early = openner ? openner.id : 'none'</script></head>"
                          "<body>next</body></html>"},
                         {"group", "<htmlgroup><main src='next.xhtml'/></htmlgroup>"},
                         {"asks",
                          "<html type='alert'><body><alert><msg>Go on?</msg>"
                          "<nextaction href='res:page/next.xhtml'/></alert></body></html>"}});
    install("two@acme", {{"index", "<body>two</body>"}});
    install("three@acme", {{"index", "<html id='other'><body>other</body></html>"}});
    for (const std::string link : {"next", "group", "asks"}) {
        open("one@acme", "index");
        script("open('" + link + ".xhtml')");
        wait();
        if (link == "asks") tap("OK");
        wait();
        EXPECT_EQ(script("early"), "home") << link;
    }
    open("one@acme", "index");
    script("util.openApp('two@acme')");
    wait();
    open("three@acme", "index");
    WinManagerModule::instance()->switchToApp(newString("two@acme"));
    wait();
    EXPECT_EQ(script("openner.id"), "home");
}

TEST_F(PageLife, ofPopupsWithOneIdAPageFindsItsOwn) {
    const std::string menu =
        "openData('<html id=\"menu\" type=\"pop\"><body>menu</body></html>', true, true)";
    install("one@acme", {{"index", "<body>home</body>"}, {"next", "<body>next</body>"}});
    open("one@acme", "index");
    script(menu);
    wait();
    script("open('next.xhtml')");
    wait();
    script("choose = function () { util.getWindowById('menu').close() }; " + menu);
    wait();
    script("openner.callFunction('choose()')");
    wait();
    EXPECT_EQ(texts(), "next");
    script("close()");
    wait();
    EXPECT_EQ(texts(), "menu");
    // One that has opened the next level finds itself.
    script(
        "choose = function () { util.getWindowById('menu').close() };"
        "openData('<html id=\"menu\" type=\"pop\"><body>level</body></html>', true, true)");
    wait();
    script("openner.callFunction('choose()')");
    wait();
    EXPECT_EQ(texts(), "level");
}

TEST_F(PageLife, aFormThatRefreshesThePageBelowKeepsItsOwnFields) {
    install("one@acme", {{"index", "<body><div id='d'>home</div></body>"},
                         {"form", "<body><input type='text' id='a'/></body>"}});
    for (const std::string refresh : {"open('script:refresh')", "util.execScript('script:refresh')"}) {
        open("one@acme", "index");
        script("document.getElementById('d').innerHTML = 'old'; again = function () { " + refresh +
               " }; open('form.xhtml')");
        wait();
        script("document.getElementById('a').value = 'written'; openner.callFunction('again()')");
        wait();
        EXPECT_EQ(texts(), "written") << refresh;
        script("close()");
        wait();
        EXPECT_EQ(texts(), "home") << refresh;
    }
}

TEST_F(PageLife, aMenuStaysWhenThereIsNoPageBelowToRefresh) {
    install("one@acme", {{"index", "<body>home</body>"},
                         {"menu",
                          "<html type='pop' style='width:200;height:100'><head><script/></head><body>"
                          "<div href='script:refresh'>Again</div></body></html>"}});
    open("one@acme", "index");
    script("open('menu.xhtml'); close()");
    wait();
    tap("Again");
    EXPECT_EQ(texts(), "Again");
}

TEST_F(PageLife, aRefreshedPageFindsItsFilesWhereTheyWere) {
    install("one@acme", {{"index",
                          "<html><head><base href='sub/'/><link href='own.css'/><title show='false'/>"
                          "</head><body>home<a href='next.xhtml'>on</a><div class='x'>x</div></body></html>"},
                         {"sub/next", "<body>next</body>"}});
    write("apps/one@acme/page/own.css", ".x { display: none }");
    open("one@acme", "index");
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(texts(), "home | on") << i;
        script("util.execScript('script:refresh')");
        wait();
    }
    tap("on");
    wait();
    EXPECT_EQ(texts(), "next");
}

// A board that renews itself for days.
TEST_F(PageLife, aRefreshedPageHasEachTimerOnce) {
    const char* const starts[][2] = {{"tick()", ""}, {"setInterval('count()', 100)", ""}, {"", "tick()"}};
    for (const auto& [byScript, onload] : starts) {
        install("board@acme",
                {{"index", std::string("<head><script>function count() { setStringSession('n', "
                                       "getStringSession('n') + 'i') } function tick() { count(); "
                                       "setTimeout('tick()', 100) } ") +
                               byScript + "</script></head><body onload=\"" + onload + "\">board</body>"}});
        start();
        open("board@acme", "index");
        for (int i = 0; i < 4; i++) {
            script("util.execScript('script:refresh')");
            wait();
        }
        script("setTimeout('1', 1); setStringSession('n', '')");
        wait(1000);
        EXPECT_NEAR(script("getStringSession('n')").size(), 10, 1) << byScript << onload;
    }
}

TEST_F(PageLife, anAppBehindLeavesTheOneInFrontItsKeyboardAndItsScreen) {
    install("one@acme", {{"index", "<body>home</body>"}, {"news", "<body>news</body>"}});
    install("two@acme", {{"index", "<body><input type='text' id='a' style='width:300;height:300'/></body>"}});
    install("three@acme", {{"index", "<body>three</body>"}});
    const struct {
        std::string late, seenBack;
    } cases[] = {{"open('news.xhtml')", "news"},
                 {"close()", "home"},
                 {"open('script:reloadapp')", "home"},
                 {"Util.openApp('three@acme')", "home"},
                 {"util.hideSip()", "home"},
                 {"showNetConnectView('busy')", "home"},
                 {"util.execScript('script:gohome')", "home"},
                 {"util.execScript('script:gosetting')", "Your server"},
                 {"open('script:godownload')", "No downloads"},
                 {"util.openBgServiceManagerUI()", "Background jobs"},
                 {"util.openSystemContact()", "All contacts"},
                 {"new Decode().startDecode()", "Scan a code"},
                 // The scripts that have asked are gone.
                 {"util.openSystemContact(); util.execScript('script:refresh')", "home"}};
    command(R"({"do":"feed","permissions":true})");
    command(R"({"do":"picture","file":")" + file("seen.png") + "\"}");
    command(R"({"do":"feed","camera":")" + file("seen.png") + "\"}");
    for (const auto& [late, seenBack] : cases) {
        open("one@acme", "index");
        if (late == "close()") script("open('news.xhtml')");
        wait();
        script("setTimeout(function () { " + late + " }, 1500)");
        open("two@acme", "index");
        script("var toast = new Toast(); toast.setText('sent'); toast.show()");
        command(R"({"do":"tap","x":100,"y":200})");
        wait(1500);
        command(R"({"do":"type","text":"x"})");
        EXPECT_EQ(script("document.getElementById('a').value"), "x") << late;
        EXPECT_NE(texts().find("sent"), std::string::npos) << late;
        script("open('script:exitapp')");
        wait();
        EXPECT_NE(texts().find(seenBack), std::string::npos) << late << ": " << texts();
        script("open('script:exitapp')");
        wait();
    }
}

TEST_F(PageLife, whatAPageShowsWhileItLoadsComesOverIt) {
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"book", "<head><script>util.openSystemContact()</script></head><body>book</body>"}});
    open("one@acme", "book");
    wait();
    EXPECT_NE(texts().find("All contacts"), std::string::npos) << texts();
    script("open('script:exitapp')");
    wait();
    open("one@acme", "index");
    script("open('book.xhtml')");
    wait();
    EXPECT_NE(texts().find("All contacts"), std::string::npos) << texts();
    open("one@acme", "index");
    wait();
    EXPECT_EQ(texts().find("All contacts"), std::string::npos) << texts();
    script("util.openSystemContact()");
    wait();
    EXPECT_NE(texts().find("All contacts"), std::string::npos) << "the covered one doesn't answer here";
}

TEST_F(PageLife, aPopUpThatAPageOpensWhileItLoadsFloatsOverThatPage) {
    const std::string colour = "<body style='background-color:#C80000'/>";
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"late", colour},
             {"early", "<head><script>open('pop.xhtml', true, true)</script></head>" + colour},
             {"pop", "<html type='pop' style='width:100dp;height:100dp'><body>pop</body></html>"}});
    open("one@acme", "late");
    wait();
    script("open('pop.xhtml', true, true)");
    wait();
    const std::string dimmed = screenColor({5, 400});
    open("one@acme", "index");
    wait();
    script("open('early.xhtml')");
    wait(2000);
    EXPECT_EQ(texts() + screenColor({5, 400}), "pop" + dimmed);
}

TEST_F(PageLife, whatClosesIsNotLeftBehindThePopUpThatFollows) {
    const std::string large = "type='pop' style='width:300;height:400;closeanimation:";
    install("one@acme", {{"index", "<body>home</body>"},
                         {"pop", "<html type='pop' style='width:100;height:100'><body>pop</body></html>"},
                         {"fade", "<html " + large + "fade'><body/></html>"},
                         {"curl", "<html " + large + "curlup'><body/></html>"},
                         {"zoom", "<html " + large + "zoom'><body/></html>"}});
    open("one@acme", "index");
    script("open('pop.xhtml', true, true)");
    wait(2000);
    const std::string dimmed = screenColor({160, 100});
    for (const std::string first : {"fade", "curl", "zoom"}) {
        script("closeTopPage()");
        wait(2000);
        script("open('" + first + ".xhtml', true, true)");
        wait(2000);
        EXPECT_NE(screenColor({160, 100}), dimmed) << first;
        script("closeTopPage(); open('pop.xhtml', true, true)");
        wait(2000);
        EXPECT_EQ(texts() + screenColor({160, 100}), "pop" + dimmed) << first;
    }
}

TEST_F(PageLife, aPopUpStaysAsItWasOnceItsDialogHasBeenAnswered) {
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"pop",
              "<html type='pop' style='width:100dp;height:100dp'><body>pop</body>"
              "<dialogset><dialog id='d' style='width:50dp;height:50dp'>Well</dialog></dialogset></html>"}});
    open("one@acme", "index");
    script("open('pop.xhtml', true, true)");
    wait(2000);
    const std::string dimmed = screenColor({5, 400});
    script("document.getElementById('d').show()");
    wait();
    EXPECT_NE(screenColor({5, 400}), dimmed);
    for (const std::string& left : {"pop" + dimmed, std::string("home#F7F7F7")}) {
        command(R"({"do":"tap","x":5,"y":400})");
        if (left != "home#F7F7F7") command(R"({"do":"tap","x":5,"y":400})");  // a double tap means the dialog
        wait(2000);
        EXPECT_EQ(texts() + screenColor({5, 400}), left);
    }
}

TEST_F(PageLife, whatAPageShowsIsSeenHoweverEarlyItAsks) {
    for (const auto& [show, seen] : std::vector<std::pair<const char*, const char*>>{
             {"document.getElementById('d').show()", "Hello"},
             {"var box = new ProgressBar(); box.setMessage('Busy'); box.show()", "Busy"},
             {"showNetConnectView('Busy')", "Busy"},
             {"new FileChoice().start()", "Please choose"},
             {"document.getElementById('m').open()", "Tea"},
             {"document.getElementById('l').open()", "Milk"}})
        for (const bool whileItLoads : {true, false})
            for (const char* opened : {"early.xhtml", "group.xhtml"}) {
                install("one@acme",
                        {{"index", "<body>home</body>"},
                         {"group", "<htmlgroup><main src='early.xhtml'/></htmlgroup>"},
                         {"early", std::string("<head><script>function greet() { ") + show + " }" +
                                       (whileItLoads ? "; greet()" : "") + "</script></head><body onload=\"" +
                                       (whileItLoads ? "" : "greet()") +
                                       "\"><contextmenu id='m'><option caption='Tea'/></contextmenu>"
                                       "<contextmenu id='l' showtype='list'><option caption='Milk'/>"
                                       "</contextmenu></body><dialogset><dialog id='d'>Hello</dialog>"
                                       "</dialogset>"}});
                open("one@acme", "index");
                script(std::string("open('") + opened + "')");
                wait(1500);  // a chooser slides in after its page
                EXPECT_NE(paintedTexts().find(seen), std::string::npos) << show << whileItLoads << opened;
                script("open('script:exitapp')");
                wait();
            }
}

TEST_F(PageLife, aFingerHeldOnACoveredPageDoesNothingThere) {
    const std::string look = " name='a' id='a' style='width:300;height:300'/></body>";
    install("one@acme", {{"text", "<body><input type='text'" + look},
                         {"box", "<body><input type='checkbox' value='ticked'" + look},
                         {"news", "<body>news</body>"}});
    const auto touch = [this](const std::string& phase) {
        command("{\"do\":\"touch\",\"phase\":\"" + phase + "\",\"x\":100,\"y\":200}");
    };
    for (const bool isCovered : {false, true})
        for (const char* page : {"text", "box"}) {
            open("one@acme", page);
            touch("down");
            if (isCovered) script("open('news.xhtml')");
            wait(2000);
            touch("up");
            if (isCovered) script("close()");
            wait();
            const bool isTicked = script("document.getElementById('a').checked") == "true";
            const bool isTyping =
                std::ranges::any_of(screenViews(), [](const ScreenView& view) { return view.focus; });
            EXPECT_EQ(isTicked || isTyping, !isCovered) << page;
            script("close()");
            wait();
        }
}

TEST_F(PageLife, whatAnAppOpensBehindTheHomeScreenWaitsThere) {
    install("one@acme", {{"index", "<body>home</body>"},
                         {"news", "<body>news</body>"},
                         {"sent",
                          "<html type='alert'><body><alert><nextaction href='res:page/news.xhtml'/></alert>"
                          "</body></html>"}});
    open("one@acme", "index");
    WinManagerModule& windows = *WinManagerModule::instance();
    const std::pair<std::string, std::string> cases[] = {
        {"open('news.xhtml')", "news"},
        {"open('script:reloadapp')", "home"},
        {"open('sent.xhtml')", "news"},
        {"open('script:reloadapp'); open('script:reloadapp')", "home"}};
    for (const auto& [late, seenBack] : cases) {
        script("setTimeout(function () { " + late + " }, 900)");
        windows.setFront(nullptr);  // the client's own home screen; a start app is one more app
        wait(2000);
        EXPECT_FALSE(windows.front()) << late;
        windows.switchToApp(newString("one@acme"));
        wait();
        EXPECT_EQ(texts(), seenBack) << late;
    }
    script("setTimeout(function () { confirm('More?', function () { open('news.xhtml') }) }, 900)");
    windows.setFront(nullptr);
    wait(2000);
    tap("OK");
    wait();
    EXPECT_TRUE(windows.front()) << "the user himself has asked for it";
    EXPECT_EQ(texts(), "news");
}

TEST_F(PageLife, aPageThatClosesItselfLeadsOn) {
    install("one@acme", {{"index", "<body>home</body>"},
                         {"login", "<body>login</body>"},
                         {"group", "<htmlgroup><main src='res:page/login.xhtml'/></htmlgroup>"},
                         {"news", "<body>news</body>"}});
    install("two@acme", {{"index", "<body>two</body>"}});
    install("login@acme", {{"index", "<body>login</body>"}});
    open("one@acme", "index");
    for (const bool isHome : {true, false})
        for (const char* login : {"login", "group"}) {
            isHome ? WinManagerModule::instance()->setFront(nullptr) : open("two@acme", "index");
            open("one@acme", login);  // a message, say
            script("close(); open('news.xhtml')");
            wait();
            EXPECT_EQ(texts(), "news") << login << " over " << (isHome ? "the home screen" : "another app");
        }

    for (const char* app : {"two@acme", "login@acme"}) open(app, "index");
    script("close(); Util.openApp('one@acme')");
    wait();
    EXPECT_EQ(texts(), "home") << "though another app lies below";
}

TEST_F(PageLife, whatAMenuOrAnAlertLeadsToTakesThePlaceOfThePageBelow) {
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"form", "<body>form</body>"},
             {"menu",
              "<html type='pop' style='width:200;height:100'><head><script/></head><body>menu</body></html>"},
             {"sent",
              "<html type='alert'><body><alert><msg>Sent</msg><nextaction href='res:page/news.xhtml' "
              "target='_self'/></alert></body></html>"},
             {"first",
              "<html type='alert'><body><alert><msg>First</msg><nextaction href='res:page/sent.xhtml' "
              "target='_self'/></alert></body></html>"},
             {"news", "<body>news</body>"}});
    for (const std::string over : {"menu", "sent"}) {
        for (const char* page : {"index", "form"}) open("one@acme", page);
        script("open('" + over + ".xhtml')");
        wait();
        if (over == "menu")
            script("openner.open('news.xhtml', false); close()");
        else
            tap("OK");
        wait();
        EXPECT_EQ(texts(), "news");
        script("close()");
        wait();
        EXPECT_EQ(texts(), "home") << over;
    }
    // A message has no page to give away.
    for (const std::string message : {"sent", "first"}) {
        for (const std::string& page : {std::string("form"), message}) open("one@acme", page);
        for (int boxes = message == "first" ? 2 : 1; boxes > 0; --boxes) {
            tap("OK");
            wait();
        }
        EXPECT_EQ(texts(), "news") << message;
        script("close()");
        wait();
        EXPECT_EQ(texts(), "form") << message;
    }
    install("one@acme", {{"news",
                          "<html type='alert'><body><alert><msg>News</msg><nextaction href='script:close'/>"
                          "</alert></body></html>"}});
    open("one@acme", "news");
    tap("OK");
    wait();
    EXPECT_EQ(texts(), "form");
}

// A board that renews itself, or the answer to a form.
TEST_F(PageLife, aPageTakesThePlaceOfTheOneThatAskedAndOfThePopupsOverIt) {
    install("one@acme", {{"index", "<body>home</body>"},
                         {"form", "<body><select id='s'><option>a</option></select>form</body>"},
                         {"pop", "<html type='pop' style='width:200;height:100'><body>pop</body></html>"},
                         {"news", "<body>news</body>"}});
    for (const bool isChooser : {true, false}) {
        open("one@acme", "index");
        script("open('form.xhtml')");
        wait();
        script("setTimeout(function () { open('news.xhtml', false) }, 2000)");
        if (isChooser)
            command(R"({"do":"tap","x":160,"y":40})");
        else
            script("open('pop.xhtml', true, true)");
        wait();
        EXPECT_NE(texts(), "a, form");
        wait(2500);
        EXPECT_EQ(texts(), "news");
        script("close()");
        wait();
        EXPECT_EQ(texts(), "home") << isChooser;
    }
}

// An order that is on its way: the answer may come before the page that waits for it has slid in.
TEST_F(PageLife, aSentFormIsGoneHoweverEarlyThePageAfterItEnds) {
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"close()", "home", ""},
        {"closeTopPage()", "home", ""},
        {"open('main.xhtml'); close()", "main", "home"},
        {"close(); open('main.xhtml')", "main", "home"},
        {"open('main.xhtml', false)", "main", "home"},
        {"setTimeout(function () { openner.callFunction('lead()'); close() }, 50)", "main", "home"},
        {"util.goHtmlPageById('form')", "form", "home"},
        {"open('script:goapphome')", "home", ""}};
    for (const bool isLoading : {true, false})
        for (const auto& [code, seen, below] : cases) {
            if (isLoading && code == "closeTopPage()") continue;  // it never gets as far as to be shown
            WinManagerModule::instance()->setEnterPageAnimationOption(isLoading ? AnimationSlideLeft
                                                                                : AnimationFade);
            const std::string when = isLoading ? code : "setTimeout(function () { " + code + " }, 100)";
            install("one@acme",
                    {{"index",
                      "<html><head><script>function lead() { open('main.xhtml') }</script></head>"
                      "<body>home</body></html>"},
                     {"form", "<html id='form'><body>form</body></html>"},
                     {"wait", "<html><head><script>" + when + "</script></head><body>wait</body></html>"},
                     {"main", "<html style='openanimation:none'><body>main</body></html>"}});
            open("one@acme", "index");
            script("open('form.xhtml')");
            wait();
            script("open('wait.xhtml', false)");
            wait(1500);
            // An answer that says what is wrong, and closes at once, leaves the form to be corrected.
            EXPECT_EQ(texts(), when == "close()" ? "form" : seen) << when;
            if (below.empty()) continue;
            script("close()");
            wait();
            EXPECT_EQ(texts(), below) << when;
        }

    // An app doesn't end by that.
    install("two@acme",
            {{"index", "<body>login</body>"},
             {"wrong", "<html type='alert'><body><alert><msg>Wrong</msg></alert></body></html>"},
             {"wait",
              "<html><head><script>open('wrong.xhtml'); close()</script></head><body>wait</body></html>"}});
    open("two@acme", "index");
    script("open('wait.xhtml', false)");
    wait();
    tap("OK");
    wait();
    EXPECT_EQ(texts(), "login");
}

// Such an answer closes as it loads. What it opens beside that may lead on: then the form has been taken.
TEST_F(PageLife, anAnswerThatOnlyTellsWhatIsWrongLeavesTheForm) {
    const std::pair<std::string, std::string> cases[] = {{"", "typed"},
                                                         {"alert('Wrong')", "typed"},
                                                         {"open('wrong.xhtml')", "typed"},
                                                         {"openData(wrong)", "typed"},
                                                         {"open('close.xhtml')", "typed"},
                                                         {"open('more.xhtml')", "typed"},
                                                         {"open('fix.xhtml')", "typed, mended"},
                                                         {"open('pop.xhtml', true, true)", "typed"},
                                                         {"openner.callFunction('tell()')", "typed"},
                                                         {"open('main.xhtml')", "home"},
                                                         {"open('main.xhtml', false)", "home"},
                                                         {"open('group.xhtml')", "home"},
                                                         {"openData('<body>main</body>')", "home"},
                                                         {"open('sent.xhtml')", "home"},
                                                         {"open('on.xhtml')", "home"},
                                                         {"openner.callFunction('lead()')", "home"},
                                                         {"open('http://any.host/main.xhtml')", "home"},
                                                         {"openPage('http://any.host/main.xhtml')", "home"}};
    const auto alert = [](const std::string& parts) {
        return "<html type='alert'><body><alert>" + parts + "</alert></body></html>";
    };
    const std::string wrong = "<msg>Wrong</msg>", on = "<nextaction href='res:page/main.xhtml'/>";
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"form",
              "<head><script>function tell() { open('wrong.xhtml') } function lead() { open('main.xhtml') } "
              "function fix() { document.getElementById('a').value += ', mended' }</script></head>"
              "<body><input type='text' id='a'/></body>"},
             {"wrong", alert(wrong)},
             {"close", alert(wrong + "<nextaction href='script:close'/>")},
             {"fix", alert(wrong + "<nextaction href='javascript:fix()'/>")},
             {"more", alert(wrong + "<nextaction href='res:page/wrong.xhtml'/>")},
             {"sent", alert("<msg>Sent</msg>" + on)},
             {"on", alert(on)},
             {"pop", "<html type='pop' style='width:200;height:100'><body>pop</body></html>"},
             {"group", "<htmlgroup><main src='res:page/main.xhtml'/></htmlgroup>"},
             {"main", "<body>main</body>"}});
    for (const unsigned animation : {unsigned{AnimationSlideLeft}, 0U})
        for (const auto& [what, left] : cases)
            for (const std::string& code : {what + "; close()", "close(); " + what}) {
                WinManagerModule::instance()->setEnterPageAnimationOption(animation);
                install("one@acme",
                        {{"answer", "<html><head><script><![CDATA[var wrong = \"" + alert(wrong) + "\"; " +
                                        code + "]]></script></head><body>answer</body></html>"}});
                open("one@acme", "index");
                script("open('form.xhtml')");
                wait();
                script("document.getElementById('a').value = 'typed'; open('answer.xhtml', false)");
                wait();
                for (int over = 0; over < 3; over++) {
                    const bool isAsked = texts().ends_with("OK");
                    if (!isAsked && (texts().starts_with("typed") || texts() == "home")) break;
                    isAsked ? void(tap("OK")) : void(script("close()"));
                    wait();
                }
                EXPECT_EQ(texts(), left) << code << ", animation " << animation;
            }
    // Also where the form is all that the app has.
    install("two@acme", {{"index", "<body>form</body>"},
                         {"answer", "<html><head><script>open('sent.xhtml'); close()</script></head></html>"},
                         {"sent", alert("<msg>Sent</msg>" + on)},
                         {"main", "<body>main</body>"}});
    open("two@acme", "index");
    script("open('answer.xhtml', false)");
    wait();
    tap("OK");
    wait();
    EXPECT_EQ(texts(), "main");
    script("close()");
    wait();
    EXPECT_EQ(texts(), "home");
}

TEST_F(PageLife, whatAnAlertLeadsToTakesThePlaceOfThePageThatItAnswersOnly) {
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"form", "<body>form</body>"},
             {"next", "<body>next</body>"},
             {"pop", "<html type='pop' style='width:200;height:100'><body>pop</body></html>"},
             {"sent",
              "<html type='alert'><body><alert><msg>Sent</msg><nextaction href='res:page/news.xhtml' "
              "target='_self'/></alert></body></html>"},
             {"news", "<body>news</body>"}});
    const std::pair<std::string, std::string> cases[] = {
        {"open('pop.xhtml', true, true)", "home"},
        {"open('pop.xhtml', true, true); open('pop.xhtml', true, true)", "home"},
        {"open('next.xhtml')", "next"},       // where the user has gone on to
        {"setTimeout(close, 2600)", "home"},  // below the alert
    };
    for (const auto& [over, below] : cases) {
        open("one@acme", "index");
        script("open('form.xhtml')");
        wait();
        script("setTimeout(function () { open('sent.xhtml') }, 2000); " + over);
        wait(3000);
        tap("OK");
        wait();
        EXPECT_EQ(texts(), "news") << over;
        script("close()");
        wait();
        EXPECT_EQ(texts(), below) << over;
    }
}

TEST_F(PageLife, aPopUpTakesThePlaceOfThePageThatItsScriptMeans) {
    install("one@acme",
            {{"index", "<body>home</body>"},
             {"form", "<body>form</body>"},
             {"pop", "<html type='pop' style='width:200;height:100'><body>pop</body></html>"},
             {"typed", "<html type='pop' style='width:200;height:100'><body>typed</body></html>"}});
    const std::string later = "open('typed.xhtml', true, true); setTimeout(function () { ";
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"close(); open('pop.xhtml', false, true)", "pop", "home"},
        {"open('pop.xhtml', false, true)", "pop", "home"},
        {later + "open('pop.xhtml', false, true) }, 1000)", "pop", "form"},
        {later + "close(); open('pop.xhtml', false, true) }, 1000)", "pop", "home"},
        {later + "util.execScript('script:close') }, 1000)", "form", "home"}};
    for (const auto& [code, seen, below] : cases) {
        open("one@acme", "index");
        script("open('form.xhtml')");
        wait();
        script(code);
        wait(3000);
        EXPECT_EQ(texts(), seen) << code;
        script("close()");
        wait();
        EXPECT_EQ(texts(), below) << code;
    }
}

TEST_F(PageLife, aListOfMessagesThatIsOpenedAgainLooksForNewOnes) {
    install("one@acme", {{"index", diaryPage("home")},
                         {"next", diaryPage("next")},
                         {"list", diaryPage("list", "id='pushlist'")}});
    open("one@acme", "list");
    life();
    open("one@acme", "list");
    EXPECT_EQ(life(), "list:stop list:start ");
    open("one@acme", "next");
    life();
    open("one@acme", "list");
    EXPECT_EQ(life(), "next:stop list:load list:start ") << "it would stay unseen below the page";
}

/// LIFE_TURNS and LIFE_SEED run it longer, or otherwise.
TEST_F(PageLife, afterManyRandomTurnsOnePageAnswers) {
    const char *const turns = std::getenv("LIFE_TURNS"), *const seed = std::getenv("LIFE_SEED");
    const char* const actions[] = {"open('next.xhtml')",
                                   "open('next.xhtml')",
                                   "open('next.xhtml', false)",
                                   "open('pop.xhtml')",
                                   "open('pop.xhtml', true, true)",
                                   "close()",
                                   "close()",
                                   "closeTopPage()",
                                   "close(); close()",
                                   "close(); open('next.xhtml')",
                                   "open('next.xhtml'); close()",
                                   "setTimeout(close, 300)",
                                   "setTimeout(function () { open('next.xhtml') }, 300)",
                                   "open('script:reloadapp')",
                                   "open('script:exitapp')",
                                   "open('script:goapphome')",
                                   "util.setCdf('night')",
                                   "util.openApp('one@acme')",
                                   "util.openApp('two@acme')",
                                   "util.openApp('three@acme')",
                                   "open('script:gohome')"};
    std::mt19937 random(seed ? static_cast<unsigned>(std::atoi(seed)) : 7);
    const auto upTo = [&random](size_t end) { return random() % end; };
    std::map<std::string, std::string> last;
    std::string recent;
    for (int turn = 0, all = turns ? std::atoi(turns) : 150; turn < all; ++turn) {
        const JRef<HtmlPage*> page = WinManagerModule::instance()->pageInFront();
        if (!page || !page->script || page->appId->equals(HomeAppId)) {
            open(std::array{"one@acme", "two@acme", "three@acme"}[upTo(3)], "index");
            continue;
        }
        const char* action = actions[upTo(std::size(actions))];
        recent = (recent + "\n" + action).substr(recent.size() > 400 ? recent.find('\n', 40) : 0);
        page->script->callFunction(newString(action));
        wait(static_cast<int>(std::array{0, 50, 200, 500, 900}[upTo(5)]));
        for (const auto& [who, step] : entries()) {
            std::string& before = last[who];
            const bool isInTurn = step == "load"      ? before.empty()
                                  : step == "start"   ? before == "load" || before == "stop"
                                  : step == "stop"    ? before == "start"
                                  : step == "destroy" ? before != "start" && before != "destroy"
                                                      : before == "start";
            ASSERT_TRUE(isInTurn) << who << " " << step << " after " << before << " by" << recent;
            if (step != "tap") before = step;
        }
    }
    open("one@acme", "index");
    wait(2000);
    entries();
    tap("one-home");
    EXPECT_EQ(life(), "one-home:tap ") << texts() << recent;
    int awake = 0;
    for (const auto& [who, step] : last) awake += step == "start";
    EXPECT_LE(awake, 2) << "a page, and a pop-up over it";
}
