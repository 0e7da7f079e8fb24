// A page group in the running client: which page is seen and where, and which of them run.
#include <gtest/gtest.h>

#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/view/core/View.h"
#include "html/view/group/HtmlGroup.h"
#include "markup/HtmlIds.h"
#include "os/utils/Paths.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/UIResponder.h"
#include "platform/views/UIView.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

/// A page that shows its name and notes its life in the session.
std::string page(const std::string& name) {
    return "<html id='" + name +
           "'><head><title show='false'/><script>function note(what) { setStringSession('log', "
           "(getStringSession('log') || '') + '" +
           name +
           "' + what + ' '); }</script></head>"
           "<body onstart=\"note('+')\" onstop=\"note('-')\" ondestroy=\"note('x')\">" +
           name + "<div href='res:page/next.xhtml'>" + name +
           " link</div><input type='text' id='kept' value='1'/></body></html>";
}

class PageGroup : public RunningClient {
  protected:
    void show(const std::string& members =
                  "<main src='main.xhtml'/><left src='res:page/left.xhtml' width='50%'/>"
                  "<right src='right.xhtml' width='100'/>",
              LaunchArguments options = {}) {
        install("demo@acme",
                {{"index", "<htmlgroup id='g'>" + members + "</htmlgroup>"},
                 {"main", page("main")},
                 {"left", page("left")},
                 {"right", page("right")},
                 {"next", page("next")},
                 {"asking", "<body/><dialogset><dialog id='d'>sure?</dialog></dialogset>"},
                 {"form",
                  "<header>bar</header><body><div style='height:380'/><input type='text' value='typed'/>"
                  "</body>"}},
                "<access land='true'/>");
        start(options);
        open("demo@acme", "index");
    }
    static JRef<HtmlPage*> pageById(const char* id) {
        return Utils::getPageById(newString("demo@acme"), newString(id));
    }
    static HtmlGroup& group() { return dynamic_cast<HtmlGroup&>(*pageById("g")); }
    /// "name@x" for each of its pages on the screen.
    std::string places() {
        wait();
        std::string all;
        for (const char* id : {"left", "main", "right", "next"}) {
            const auto view = pageById(id) ? pageById(id)->getSysView() : nullptr;
            if (view && view->window()) all += id + ("@" + std::to_string(int(view->frame().origin.x))) + " ";
        }
        return all;
    }
    /// The files that no refusal needs to lead to.
    static std::string shown() {
        std::string all;
        for (const std::string name : {"left", "main", "right"}) {
            const JRef<String*> file = Utils::getAbsolutionPathByappid(
                newString("res:page/" + name + ".xhtml"), newString("demo@acme"));
            if (WinManagerModule::instance()->getActiveWindow()->pageShownAt(file)) all += name + " ";
        }
        return all;
    }
    std::string life() {
        return script("var log = getStringSession('log'); setStringSession('log', ''); log");
    }
    void swipe(int from, int to) {
        command(R"({"do":"drag","ms":150,"from":[)" + std::to_string(from) + R"(,300],"to":[)" +
                std::to_string(to) + ",300]}");
    }
};

TEST_F(PageGroup, clearingTheCachesLeavesTheFilesThatItsPagesAreToSend) {
    show();
    for (const std::string id : {"main", "left"}) {
        const std::string photo = write("data/tmp/" + id + ".jpeg", "x");
        script("util.getWindowById('" + id + "').document.getElementById('kept').value = '" + photo + "'");
    }
    write("data/tmp/other.jpeg", "x");
    script("util.cleanCache()");
    wait();
    EXPECT_EQ(read("data/tmp/main.jpeg") + read("data/tmp/left.jpeg") + read("data/tmp/other.jpeg"), "xx");
}

TEST_F(PageGroup, swipesAndTapsUncoverTheSidePages) {
    show();
    EXPECT_EQ(places(), "main@0 ");
    swipe(50, 200);
    EXPECT_EQ(places(), "left@0 main@160 ");
    EXPECT_TRUE(KeyAnswers::keepsTyping()) << "web pages of the main page hear nothing";
    swipe(20, 140);
    EXPECT_EQ(places(), "left@0 main@160 ");
    tap("main link");
    EXPECT_EQ(places(), "main@0 ") << "the tap only slides it back";
    EXPECT_FALSE(KeyAnswers::keepsTyping());
    swipe(200, 50);
    EXPECT_EQ(places(), "main@-100 right@220 ");
    swipe(50, 200);
    EXPECT_EQ(places(), "main@0 ");
    EXPECT_EQ(life(), "main+ main- left+ main+ left- main- right+ main+ right- ");
}

TEST_F(PageGroup, callsInQuickSuccessionLeaveOnePageRunning) {
    show();
    life();
    group().showLeftPage();
    group().showLeftPage();
    group().showRightPage();
    EXPECT_EQ(places(), "main@-100 right@220 ");
    group().showMainPage();
    group().showRightPage();
    EXPECT_EQ(places(), "main@-100 right@220 ");
    EXPECT_EQ(life(), "main- left+ left- right+ main+ right- main- right+ ");
}

TEST_F(PageGroup, pagesKeepTheirPlacesWhenTheyChangeOrTheDeviceTurns) {
    show();
    group().showRightPage();
    group().refreshPage(GroupMainPage, newString("main.xhtml"));
    group().refreshPageByData(GroupRightPage, newString(page("right")));
    script("document.getElementsByTagName('body')[0].innerHTML = 'changed'");
    EXPECT_EQ(places(), "main@-100 right@220 ");
    command(R"({"do":"rotate","to":"landscape"})");
    EXPECT_EQ(places(), "main@-100 right@380 ");
    EXPECT_EQ(pageById("right")->rect.height, pageById("main")->rect.height);

    script("document.getElementsByTagName('body')[0].innerHTML = \"<div style='height:450px'/>\"");
    auto& scroll = dynamic_cast<UIScrollView&>(*pageById("right")->getSingleView(TagBody)->sysView);
    scroll.setContentOffset({0, 100});
    for (const char* way : {"portrait", "landscape"}) {
        command(std::string(R"({"do":"rotate","to":")") + way + "\"}");
        wait();
    }
    EXPECT_EQ(scroll.contentOffset().y, 100);
}

TEST_F(PageGroup, aSidePageIsNoWiderThanTheScreen) {
    show("<main src='main.xhtml'/><right src='right.xhtml' width='400'/>");
    group().showRightPage();
    EXPECT_EQ(places(), "main@-320 right@0 ");
}

TEST_F(PageGroup, nobodyWritesIntoAPageThatHasBeenSlidAside) {
    show();
    for (const char* slide : {"showLeftPage", "hideLeftPage"}) {
        tap("1");  // the field of the page on top
        EXPECT_TRUE(UIResponder::firstResponder()) << slide;
        script("util.getHtmlGroupById('g')." + std::string(slide) + "()");
        EXPECT_FALSE(UIResponder::firstResponder()) << slide;
        wait();
    }
}

TEST_F(PageGroup, aPageStaysAboveTheKeyboardWhileAnotherComes) {
    show("<main src='form.xhtml'/><left src='left.xhtml'/>");
    feed("keyboard", "216");
    const auto heights = [this] {
        wait();
        std::string all;
        for (const PaintedText& line : screenTexts())
            all += line.text + "@" + std::to_string(int(line.frame.origin.y)) + " ";
        return all;
    };
    const std::string idle = heights();
    tap("typed");
    const std::string typing = heights();
    EXPECT_NE(typing, idle);
    group().refreshPage(GroupLeftPage, newString("right.xhtml"));
    EXPECT_EQ(heights(), typing);
    command(R"({"do":"key","name":"Return"})");
    EXPECT_EQ(heights(), idle);
}

TEST_F(PageGroup, aDialogGoesWithItsPage) {
    show("<main src='asking.xhtml'/>");
    script("document.getElementById('d').show()");
    tap("sure?");
    group().refreshPage(GroupMainPage, newString("main.xhtml"));
    tap("main link");
    EXPECT_NE(texts().find("next link"), std::string::npos) << texts();
}

TEST_F(PageGroup, aRefreshBuildsOnlyThePageThatIsSeenAnew) {
    show();
    script("document.getElementById('kept').value = '2'");
    group().showLeftPage();
    wait();
    script("document.getElementById('kept').value = '2'");
    life();
    script("open('script:refresh')");
    EXPECT_EQ(places(), "left@0 main@160 ");
    EXPECT_EQ(script("document.getElementById('kept').value"), "1");
    EXPECT_EQ(life(), "");
    group().showMainPage();
    wait();
    EXPECT_EQ(script("document.getElementById('kept').value"), "2");
}

TEST_F(PageGroup, thePageThatIsSeenFeelsShakesAndKnowsItsMessage) {
    install("demo@acme", {{"index", "<htmlgroup><main src='main.xhtml'/></htmlgroup>"},
                          {"main", "<body onaccelerate=\"setStringSession('shaken', 'yes')\">main</body>"}});
    start();
    OpenPageEvent* group =
        OpenPageEvent::ofFile(newString(file("apps/demo@acme/page/index.xhtml")), newString("demo@acme"));
    group->pushId = 7;
    group->pushText = newString("news");
    EventManager::postEvent(ModuleWindows, group);
    wait(1000);
    EXPECT_EQ(script("util.getPushidentifier() + util.getPushchannelid()"), "7news");
    command(R"({"do":"shake"})");
    EXPECT_EQ(script("getStringSession('shaken')"), "yes");
}

TEST_F(PageGroup, aPageCanReplaceItselfAndGoOn) {
    show();
    life();
    script(
        "var g = util.getHtmlGroupById('g'); g.refreshLeftPage('right.xhtml', 2); "
        "g.refreshMainPage('next.xhtml'); "
        "g.showLeftPage(); note('!')");
    EXPECT_EQ(places(), "left@0 next@160 ");
    EXPECT_EQ(life(), "main- mainx next+ next- main! left+ ");
}

TEST_F(PageGroup, aPageThatItsPredecessorReplacesAtItsEndNeverRuns) {
    show();
    write("apps/demo@acme/page/leaving.xhtml",
          "<html><body ondestroy=\"util.getHtmlGroupById('g').refreshMainPage('next.xhtml')\"/></html>");
    write("apps/demo@acme/page/late.xhtml",
          "<html><body onload=\"setStringSession('log', 'late')\"/></html>");
    group().refreshPage(GroupMainPage, newString("leaving.xhtml"));
    life();
    group().refreshPage(GroupMainPage, newString("late.xhtml"));
    EXPECT_EQ(places(), "next@0 ");
    EXPECT_EQ(life(), "next+ ");
}

TEST_F(PageGroup, scriptsReachTheirOwnGroupWhenItIsOpenedAgainAboveItself) {
    show();
    open("demo@acme", "index");
    script("util.getHtmlGroupById('g').showLeftPage()");
    wait();
    EXPECT_EQ(life(), "main+ main- main+ main- left+ ");
}

TEST_F(PageGroup, isOnePageOfItsWindow) {
    show();
    tap("main link");
    WinManagerModule::instance()->getActiveWindow()->goHtmlPageById(newString("left"));
    EXPECT_EQ(places(), "left@0 main@160 ");
    EXPECT_EQ(script("util.getHtmlGroupById('left')"), "null");
    tap("main");
    life();
    script("util.goHtmlPageById('left')");
    EXPECT_EQ(life(), "main- left+ ");
    pageById("left")->closePage();
    EXPECT_EQ(places(), "");
}

TEST_F(PageGroup, eachPageHasItsOwnDraftsAndIsReachedFromThePageAbove) {
    show();
    script("savePageData('draft')");
    swipe(50, 200);
    wait();
    EXPECT_EQ(script("savePageData('draft') + ' ' + removePageData('draft')"), "true true");
    tap("main link");  // slides the main page back
    EXPECT_EQ(script("isSavedPageData('draft')"), "true");
    life();
    script("open('next.xhtml')");
    wait();
    EXPECT_EQ(script("openner.callFunction(\"note('ab')\"); openner.id"), "main");
    EXPECT_EQ(life(), "main- next+ mainab ");
}

TEST_F(PageGroup, aPageOutsideRemovesTheDraftsOfAllItsPages) {
    show();
    const JRef<String*> whole = newString("whole"), part = newString("part"), id = newString("kept");
    for (const char* each : {"main", "left", "right"}) {
        EXPECT_TRUE(pageById(each)->savePageData(whole)) << each;
        EXPECT_TRUE(pageById(each)->saveCtrlData(part, id)) << each;
    }
    script("open('next.xhtml')");
    wait();
    EXPECT_EQ(script("removePageData('whole') + ' ' + removeCtrlData('part', 'kept')"), "true true");
    for (const char* each : {"main", "left", "right"}) {
        EXPECT_FALSE(pageById(each)->isSavedPageData(whole)) << each;
        EXPECT_FALSE(pageById(each)->isSavedCtrlData(part, id)) << each;
    }
}

TEST_F(PageGroup, itsPagesKnowWhatItWasOpenedForUnlessTheirAddressSaysOtherwise) {
    show("<main src='main.xhtml?view=boss'/><left src='left.xhtml'/>");
    script("open('res:page/index.xhtml?id=7')");
    wait();
    EXPECT_EQ(script("(getParameter('id') || '') + getParameter('view')"), "boss");
    EXPECT_EQ(script("util.getWindowById('left').getParameter('id')"), "7");
    for (const auto& [address, id] :
         {std::pair("next.xhtml", "7"), {"next.xhtml?kind=sick", "none"}, {"next.xhtml?id=", "none"}}) {
        script(std::string("util.getHtmlGroupById('g').refreshMainPage('") + address + "')");
        wait();
        EXPECT_EQ(script("getParameter('id') || 'none'"), id) << address;
    }
}

TEST_F(PageGroup, markupThatAScriptPutsInPlaceOfAPageIsntThatPage) {
    show("<main src='main.xhtml?id=7'/>");
    const auto put = [this](const std::string& visit) {
        script(
            "util.getHtmlGroupById('g').refreshMainPageByData(\"<html><body>"
            "<input type='hidden' id='visit' value='" +
            visit + "'/></body></html>\")");
        wait();
    };
    put("4711");
    EXPECT_EQ(script("savePageData('draft') + (getParameter('id') || '')"), "true");
    put("");
    EXPECT_EQ(script("loadPageData('draft'); document.getElementById('visit').value"), "4711");
    EXPECT_EQ(shown(), "");
}

TEST_F(PageGroup, aSidePageCountsAsShownOnlyWhileItIsUncovered) {
    show();
    EXPECT_EQ(shown(), "main ");
    swipe(50, 200);
    wait();
    EXPECT_EQ(shown(), "left main ");
    tap("main");
    wait();
    EXPECT_EQ(shown(), "main ");
}

TEST_F(PageGroup, itsPagesHearThatTheyAreDrawnOnceTheyHaveStarted) {
    show();
    for (const std::string name : {"main", "left"})
        write("apps/demo@acme/page/" + name + ".xhtml",
              "<html><head><script>var heard = ''</script></head><body onload=\"heard += 'loaded '\" "
              "onstart=\"heard += 'started '\" onloaded=\"heard += 'drawn '\">page</body></html>");
    script("open('index.xhtml')");
    wait();
    EXPECT_EQ(script("heard"), "loaded started drawn ");
    swipe(50, 200);
    wait();
    EXPECT_EQ(script("heard"), "loaded started drawn ");
}

TEST_F(PageGroup, anAlertInPlaceOfAPageCallsTheFunctionsOfTheOneThatIsSeen) {
    show();
    life();
    group().refreshPageByData(GroupMainPage,
                              newString("<html type='alert'><alert><msg>Approved</msg><nextaction "
                                        "href=\"javascript:note('!')\"/></alert></html>"));
    wait();
    tap("OK");
    EXPECT_EQ(life(), "main- main! main+ ");
}

TEST_F(PageGroup, stopsAtAFileThatIsMissingOrNotTheApps) {
    install("other@acme", {{"index", page("left")}});
    for (const std::string source : {"gone.xhtml", "res:../other@acme/page/index.xhtml"}) {
        show("<main src='main.xhtml'/><left src='" + source + "'/><right src='right.xhtml'/>");
        tap("OK");
        EXPECT_FALSE(pageById("left") || pageById("right")) << source;
        EXPECT_EQ(places(), "main@0 ");
    }
}

TEST_F(PageGroup, takesAPageOfTheAppThatTheLinkNames) {
    install("other@acme", {{"index", page("lent")}});
    show("<main src='res:{Other@acme}page/index.xhtml?a=1'/>");
    EXPECT_TRUE(pageById("lent"));
}

TEST_F(PageGroup, aMainPageThatCannotBeHadLeavesAWayBack) {
    write("apps/demo@acme/page/told.xhtml",
          "<html type='alert'><alert title='T'><msg>Log in again</msg></alert></html>");
    for (const char* source : {"gone.xhtml", "http://any.host/main.xhtml", "told.xhtml"}) {
        show("<main src='" + std::string(source) + "'/><left src='left.xhtml'/>");
        command(R"({"do":"settle","ms":120000})");
        tap("OK");
        wait();
        command(R"({"do":"tap","x":20,"y":42})");
        wait();
        EXPECT_FALSE(pageById("g")) << source;
    }
}

TEST_F(PageGroup, takesItsPagesFromTheServer) {
    write("site/pages/main.xhtml", page("main"));
    write("site/pages/left.xhtml", page("left"));
    standin::StandInServer server(root() + "/site");
    LaunchArguments options;
    options.server = server.address();
    show("<main src='http://any.host/main.xhtml'/><left src='http://any.host/left.xhtml'/>", options);
    command(R"({"do":"settle","ms":120000})");
    EXPECT_EQ(places(), "main@0 ");
    swipe(50, 200);
    EXPECT_EQ(places(), "left@0 main@256 ");

    group().refreshPage(GroupLeftPage, newString("right.xhtml?of=right"));
    EXPECT_TRUE(pageById("right")->params->get(newString("of")));
    group().refreshPage(GroupLeftPage, newString("http://any.host/left.xhtml"));
    command(R"({"do":"settle","ms":120000})");
    EXPECT_FALSE(pageById("left")->params && pageById("left")->params->get(newString("of")));

    for (int i = 0; i != 2; ++i) group().refreshPage(GroupLeftPage, newString("http://any.host/left.xhtml"));
    group().pagecallback(5, newString(page("next")));
    group().pagecallback(4, newString(page("right")));
    EXPECT_EQ(places(), "main@256 next@0 ") << "the first request is answered last";
}

}  // namespace
