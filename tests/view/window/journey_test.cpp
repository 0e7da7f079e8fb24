// Journeys of a user through the pages of apps.
#include "support/RunningClient.h"

#include "conn/events/ConnentURLEvent.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "event/PopupPageEvent.h"
#include "event/SmartReqEvent.h"
#include "os/db/DataBase.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/utils/Animations.h"
#include "platform/views/Display.h"
#include "view/cache/DatabaseManager.h"
#include "view/screens/BaseViewController.h"
#include "view/window/WinManagerModule.h"

namespace {

/// Names of the handlers that have run, in the order in which they did.
const char* const Diary =
    "<script>function note(what) { setStringSession('diary', (getStringSession('diary') || '') + what + ' "
    "'); "
    "}</script>";

std::string page(const std::string& name, const std::string& body) {
    std::string handlers;
    for (const char* handler : {"onload", "onstart", "onstop", "ondestroy"})
        handlers += std::string(" ") + handler + "=\"note('" + name + "." + handler + "')\"";
    return std::string("<html><head><title show=\"false\"/>") + Diary + "</head><body" + handlers + ">" +
           body + "</body></html>";
}

}  // namespace

class Journey : public RunningClient {
  public:
    std::string diary() {
        const std::string written = script("getStringSession('diary') || ''");
        script("setStringSession('diary', '')");
        return written;
    }
};

TEST_F(Journey, linksLeadBackAndForth) {
    install("notes@acme", {{"index", page("index", "<a href=\"next.xhtml?n=2\">forth</a>")},
                           {"next", page("next", "<a href=\"javascript:close()\">back</a>")}});
    start();
    open("notes@acme", "index");
    EXPECT_EQ(texts(), "forth");
    EXPECT_EQ(diary(), "index.onload index.onstart ");
    events();
    tap("forth");
    EXPECT_EQ(texts(), "back");
    EXPECT_EQ(script("getParameter('n')"), "2");
    EXPECT_EQ(diary(), "index.onstop next.onload next.onstart ");
    tap("back");
    EXPECT_EQ(texts(), "forth");
    EXPECT_EQ(diary(), "next.onstop next.ondestroy index.onstart ");
    EXPECT_EQ(events(), "12>0 5>0");
}

TEST_F(Journey, aFieldTellsOfItsChangeBeforeItsPageStops) {
    install("notes@acme", {{"index", page("index", "<input id='a' onchange=\"note('changed')\"/>")},
                           {"next", page("next", "new")}});
    start();
    open("notes@acme", "index");
    script("document.getElementById('a').setFocus()");
    wait();
    Display::main().typeText("7");
    wait();
    diary();
    script("open('next.xhtml')");
    wait();
    EXPECT_EQ(diary(), "changed index.onstop next.onload next.onstart ");
    script("close()");
    wait();
    EXPECT_EQ(diary(), "next.onstop next.ondestroy index.onstart ");
}

TEST_F(Journey, aPageCanTakeThePlaceOfTheOneBefore) {
    install("notes@acme", {{"index", page("index", "<a href=\"next.xhtml\" target=\"_self\">instead</a>")},
                           {"next", page("next", "new")}});
    start();
    open("notes@acme", "index");
    tap("instead");
    EXPECT_EQ(texts(), "new");
    EXPECT_EQ(diary(), "index.onload index.onstart index.onstop index.ondestroy next.onload next.onstart ");
    EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->pages->length(), 1);
}

TEST_F(Journey, aPageStartsWhenItsAnimationHasEnded) {
    install("notes@acme",
            {{"index", page("index", "<a href=\"next.xhtml\">forth</a>")}, {"next", page("next", "new")}});
    start();
    const struct {
        SwitchPageAnimationOptions animation;
        int milliseconds;
    } cases[] = {{AnimationSlideLeft, 400}, {AnimationFade, 500}, {AnimationZoom, 600}, {0, 0}};
    for (const auto& way : cases) {
        WinManagerModule::instance()->setEnterPageAnimationOption(way.animation);
        open("notes@acme", "index");
        diary();
        command(R"({"do":"tap","x":10,"y":28})");
        if (way.milliseconds > 0) {
            wait(way.milliseconds - 10);
            EXPECT_EQ(diary(), "index.onstop ") << way.milliseconds;
            wait(10);
            EXPECT_EQ(diary(), "next.onload next.onstart ") << way.milliseconds;
        } else {
            EXPECT_EQ(diary(), "index.onstop next.onload next.onstart ");
        }
    }
    WinManagerModule::instance()->setEnterPageAnimationOption(AnimationZoom);
    open("notes@acme", "index");
    diary();
    command(R"({"do":"tap","x":10,"y":28})");
    wait(100);
    script("close()");
    wait(1000);
    EXPECT_EQ(diary().find("next.onload"), std::string::npos) << "closed before it came in";
    EXPECT_EQ(texts(), "forth");
}

TEST_F(Journey, aPageThatIsClosedWhileItComesForwardStaysClosed) {
    install("notes@acme", {{"index", page("index", "<a href=\"next.xhtml\">forth</a>")},
                           {"next", page("next", "<a href=\"last.xhtml\">on</a>")},
                           {"last", page("last", "end")}});
    start();
    WinManagerModule::instance()->setClosePageAnimationOption(AnimationSlideRight);
    open("notes@acme", "index");
    tap("forth");
    tap("on");
    diary();
    script("close()");
    wait(100);
    script("close()");
    wait();
    EXPECT_EQ(diary(), "last.onstop last.ondestroy next.ondestroy index.onstart ");
    EXPECT_EQ(texts(), "forth");
}

TEST_F(Journey, aPageThatComesForwardStaysBelowAnAppThatWasOpenedMeanwhile) {
    install("notes@acme",
            {{"index", page("index", "<a href=\"next.xhtml\">forth</a>")}, {"next", page("next", "next")}});
    install("other@acme", {{"index", "<body>other</body>"}});
    start();
    WinManagerModule::instance()->setClosePageAnimationOption(AnimationSlideRight);
    open("notes@acme", "index");
    tap("forth");
    script("close()");
    wait(100);
    open("other@acme", "index");
    EXPECT_EQ(texts(), "other");
}

TEST_F(Journey, aPageStartsOnceItIsSeen) {
    install(
        "notes@acme",
        {{"index", page("index", "index")}, {"next", page("next", "next")}, {"last", page("last", "last")}});
    start();
    for (const SwitchPageAnimationOptions animation : {AnimationSlideRight, AnimationFade}) {
        WinManagerModule::instance()->setEnterPageAnimationOption(animation);
        WinManagerModule::instance()->setClosePageAnimationOption(animation);
        open("notes@acme", "index");
        open("notes@acme", "next");
        diary();
        script("close(); open('last.xhtml')");
        wait();
        EXPECT_EQ(diary().find("index.onstart"), std::string::npos) << animation;
        script("close()");
        wait();
        EXPECT_EQ(diary(), "last.onstop last.ondestroy index.onstart ") << animation;
        script("open('next.xhtml'); open('last.xhtml')");
        wait();
        EXPECT_EQ(diary().find("next.onstart"), std::string::npos) << animation;
        script("openData('<html type=\"pop\"><body>Saved</body></html>', true, true); close()");
        wait();
        EXPECT_TRUE(diary().ends_with("next.onstart ")) << animation << ": below a pop-up it is seen";
    }
}

TEST_F(Journey, aClosedMessageLeadsBackToTheirList) {
    install("notes@acme", {{"index", "<body>notes</body>"}});
    start();
    WinManagerModule::instance()->setClosePageAnimationOption(AnimationSlideRight);
    open("notes@acme", "index");
    auto* news = new OpenPageEvent();
    news->appId = newString("notes@acme");
    news->content = newString(
        "<html><head><script>var message = util.getPushidentifier()</script></head><body>news</body></html>");
    news->isNewPage = true;
    news->pushId = 7;
    EventManager::getInstance()->postEvent(ModuleWindows, news);
    wait();
    EXPECT_EQ(script("message"), "7");
    script("close()");
    wait(2000);
    EXPECT_TRUE(texts().starts_with("Messages")) << texts();
}

// A script may close the app's only page and open another one in the same breath.
TEST_F(Journey, anAppStaysWhenAPageFollowsItsLastOne) {
    install("notes@acme", {{"index", "<body>first</body>"}, {"next", "<body>second</body>"}});
    start();
    open("notes@acme", "index");
    script("close(); open('next.xhtml')");
    wait();
    EXPECT_EQ(texts(), "second");
}

TEST_F(Journey, anAppWithoutPagesGivesTheScreenBack) {
    install("notes@acme", {{"index", "<body>notes</body>"}});
    install("empty@acme", {{"index", "<html type=\"alert\"></html>"}});
    install("news@acme", {});
    start();
    open("notes@acme", "index");
    open("empty@acme", "index");  // has nothing to show
    EXPECT_EQ(texts(), "notes");

    // A push message opens a page in an app of its own, and takes it away again.
    auto* news = new OpenPageEvent();
    news->appId = newString("news@acme");
    news->content = newString("<html><body>news</body></html>");
    news->isNewPage = true;
    news->pushId = 7;
    EventManager::getInstance()->postEvent(ModuleWindows, news);
    wait();
    EXPECT_EQ(texts(), "news");
    EventManager::getInstance()->postEvent(ModuleWindows, new ClosePushEvent(7));
    wait();
    EXPECT_TRUE(texts().starts_with("Messages")) << texts();  // the list that it came from
    EXPECT_FALSE(texts().ends_with("OK")) << "nobody need hear that no server can be told: " << texts();
    tap("Back");
    EXPECT_EQ(texts(), "notes");
    EXPECT_EQ(Global::getGlobal()->getCurrentAppId()->str(), "notes@acme");
}

TEST_F(Journey, aRefreshedPageStartsWithoutItsDialogs) {
    install("notes@acme", {{"index",
                            "<head><title show=\"false\"/></head><body>first</body><dialogset><dialog "
                            "id=\"d\" title=\"Sure?\" oktext=\"Yes\"><a "
                            "href=\"script:refresh\">again</a></dialog></dialogset>"}});
    start();
    open("notes@acme", "index");
    const std::string before = texts();
    script("document.getElementById('d').show()");
    EXPECT_EQ(texts(), before + " | again | Yes");
    tap("again");
    EXPECT_EQ(texts(), before);
    EXPECT_TRUE(WinManagerModule::instance()->getActivePage()->shownDialogs->isEmpty());
    script("document.getElementById('d').show()");
    tap("Yes");
    EXPECT_EQ(texts(), before);
}

TEST_F(Journey, faultyAndMissingPagesAreTold) {
    install("notes@acme",
            {{"index", "<body><a href=\"gone.xhtml\">gone</a><a href=\"bad.xhtml\">bad</a></body>"},
             {"bad", "<html><body><div></body></html>"}});
    start();
    open("notes@acme", "index");
    for (const char* link : {"gone", "bad"}) {
        tap(link);
        EXPECT_NE(texts().find("| Note |"), std::string::npos) << texts();
        tap("OK");
        EXPECT_EQ(texts(), "gone | bad");
    }
    // On an empty window a page that says so has to do.
    open("notes@acme", "index");
    install("other@acme", {{"index", "<html><body></div></html>"}});
    open("other@acme", "index");
    tap("OK");
    EXPECT_EQ(texts(), "Page not found");
}

TEST_F(Journey, aPopupFloatsOverItsPage) {
    install(
        "notes@acme",
        {{"index", page("index", "<a href=\"javascript:openPage('pop.xhtml',true,true)\">more</a>")},
         {"pop",
          "<html type=\"pop\" style=\"location:bottom;width:100%;height:200dp\"><head><title "
          "show=\"false\"/></head><body style='margin:12dp'><a href=\"script:dd\">close</a></body></html>"}});
    start();
    open("notes@acme", "index");
    diary();
    tap("more");
    EXPECT_EQ(texts(), "close");
    const JRef<HtmlPage*> popup = WinManagerModule::instance()->getActivePage();
    EXPECT_EQ(popup->rect, RectExt(0, 260, 320, 200));
    command(R"({"do":"tap","x":160,"y":475})");  // on its lower margin
    wait();
    EXPECT_EQ(texts(), "close");
    tap("close");
    EXPECT_EQ(texts(), "more");
    tap("more");
    command(R"({"do":"tap","x":160,"y":100})");  // beside it
    wait();
    EXPECT_EQ(texts(), "more");
}

TEST_F(Journey, aPageHearsOnceThatItHasBeenDrawn) {
    const std::string body =
        "<html><head><script>var heard = '';</script></head><body onload=\"heard += 'loaded '\" "
        "onstart=\"heard += 'started '\" onloaded=\"heard += 'drawn '\"><div id='a' "
        "href='res:page/next.xhtml' target='_blank'>Next</div></body></html>";
    install("one@acme",
            {{"index", body}, {"next", body}, {"lying", "<html orientation='land'" + body.substr(5)}});
    start();
    open("one@acme", "index");
    for (const char* seen : {"slides in", "is changed"}) {
        tap("Next");
        script("document.getElementById('a').innerHTML = 'Next'");
        wait();
        EXPECT_EQ(script("heard"), "loaded started drawn ") << seen;
    }
    script("open('lying.xhtml')");
    wait();
    EXPECT_EQ(script("heard"), "loaded started drawn ") << "turns the device as it comes in";
}

TEST_F(Journey, aPopupOfAFixedSizeHearsThatItHasBeenDrawnAnew) {
    install("notes@acme",
            {{"index", "<body>notes</body>"},
             {"pop",
              "<html type='pop' style='location:bottom;width:200;height:200'><head><script>"
              "var drawn = 0</script></head><body onloaded='drawn++'>more</body></html>"}},
            "<access land=\"true\"/>");
    start();
    open("notes@acme", "index");
    open("notes@acme", "pop");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(script("drawn"), "2");
}

// It turns the page below, and back as it goes: so it would come again for ever.
TEST_F(Journey, whatAPageOpensOnceItIsDrawnMayStandAnotherWayUp) {
    const struct {
        bool tablet;
        const char *opening, *seen, *leaving;
    } cases[] = {{false, "open('lying.xhtml')", "lying", "lying"},
                 {true, "open('upright.xhtml')", "upright", "upright"},
                 {true, "util.openSystemContact()", "All contacts", "Done"}};
    const auto turn = [this](bool isLying) {
        command("{\"do\":\"rotate\",\"to\":\"" + std::string(isLying ? "landscape" : "portrait") + "\"}");
        wait();
    };
    for (const auto& [tablet, opening, seen, leaving] : cases) {
        install(
            "notes@acme",
            {{"greets", std::string("<head><script>var drawn = 0</script></head><body onloaded=\"drawn++; ") +
                            opening + "\">greets</body>"},
             {"lying", "<html orientation='land'><body><div href='script:close'>lying</div></body></html>"},
             {"upright",
              "<html orientation='port'><body><div href='script:close'>upright</div></body></html>"}},
            "<access land=\"true\"/>");
        LaunchArguments options;
        options.tablet = tablet;
        start(options);
        turn(tablet);
        open("notes@acme", "greets");
        for (const char* times : {"1", "2"}) {
            wait();
            EXPECT_NE(paintedTexts().find(seen), std::string::npos) << paintedTexts();
            tap(leaving);
            wait();
            EXPECT_EQ(paintedTexts(), "greets") << opening;
            EXPECT_EQ(script("drawn"), times) << opening;
            turn(!tablet);  // by the user: it is drawn anew
        }
    }
}

TEST_F(Journey, severalAppsStayOpen) {
    install("one@acme", {{"index", "<body onstart=\"var again = 1\">first</body>"}});
    install("two@acme", {{"index", "<body>second</body>"}});
    start();
    open("one@acme", "index");
    script("setStringSession('who', 'one')");
    open("two@acme", "index");
    EXPECT_EQ(texts(), "second");
    EXPECT_EQ(script("String(getStringSession('who'))"), "null");
    script("close()");
    wait();
    EXPECT_EQ(texts(), "first");
    EXPECT_EQ(script("getStringSession('who')"), "one");
    EXPECT_EQ(Global::getGlobal()->getCurrentAppId()->str(), "one@acme");
}

TEST_F(Journey, aCoveredPageLaysItselfOutForTheWayThatTheDeviceIsTurned) {
    install("both@acme",
            {{"index", "<body onresize=\"setStringSession('width', util.getWindowWidth())\">below</body>"},
             {"top", "<body>top</body>"}},
            "<access land=\"true\"/>");
    start();
    open("both@acme", "index");
    open("both@acme", "top");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(script("getStringSession('width')"), "480");
}

TEST_F(Journey, pagesTurnWithTheDeviceWhereTheAppAllowsIt) {
    install("both@acme", {{"index", "<body onresize=\"setStringSession('turned','yes')\">both</body>"}},
            "<access land=\"true\"/>");
    install("upright@acme", {{"index", "<body>upright</body>"}});
    install("lying@acme", {{"index", "<body>lying</body>"}}, "<access orientation=\"land\"/>");
    start();
    const auto size = [] {
        const RectExt rect = WinManagerModule::instance()->getActivePage()->rect;
        return std::to_string(rect.width) + "x" + std::to_string(rect.height);
    };
    open("both@acme", "index");
    EXPECT_EQ(size(), "320x460");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(size(), "480x300");
    EXPECT_EQ(script("getStringSession('turned')"), "yes");
    open("upright@acme", "index");
    EXPECT_EQ(size(), "320x460");
    command(R"({"do":"rotate","to":"portrait"})");
    open("lying@acme", "index");
    EXPECT_EQ(size(), "480x300");
}

TEST_F(Journey, aPageThatLiesInAnUprightAppStillDoesWhenTheUserComesBack) {
    install("notes@acme", {{"index", "<body>notes</body>"},
                           {"table", "<html orientation='land'><body>table</body></html>"}});
    install("news@acme", {{"index", "<body>news</body>"}});
    start();
    open("news@acme", "index");
    for (const char* name : {"index", "table"}) open("notes@acme", name);
    const auto expectLying = [](const char* way) {
        EXPECT_EQ(texts(), "table") << way;
        EXPECT_EQ(WinManagerModule::instance()->getActivePage()->rect.width, 480) << way;
        EXPECT_GT(Display::main().size().width, Display::main().size().height) << way;
    };
    expectLying("opened");
    open("news@acme", "index");  // as a message does
    EXPECT_LT(Display::main().size().width, Display::main().size().height);
    script("close()");
    wait();
    expectLying("Back");
    for (const char* other : {"news@acme", ""}) {
        WinManagerModule& windows = *WinManagerModule::instance();
        *other ? void(windows.switchToApp(newString(other))) : windows.setFront(nullptr);
        wait();
        windows.switchToApp(newString("notes@acme"));
        wait();
        expectLying(other);
    }
    script("close()");
    wait();
    EXPECT_LT(Display::main().size().width, Display::main().size().height);
}

TEST_F(Journey, aShakeReachesThePage) {
    install("notes@acme", {{"index", "<html/>"}});
    start();
    for (const std::string page :
         {"<html shake=\"setStringSession('shaken','yes')\"><body>x</body></html>",
          "<html><body onaccelerate=\"setStringSession('shaken','yes')\"/></html>"}) {
        SCOPED_TRACE(page);
        install("notes@acme", {{"index", page}});
        open("notes@acme", "index");
        events();
        command(R"({"do":"shake"})");
        EXPECT_EQ(script("getStringSession('shaken')"), "yes");
        EXPECT_EQ(events(), "35>0");
        // Another page that listens comes and goes.
        open("notes@acme", "index");
        script("setStringSession('shaken', 'no'); close()");
        wait(3000);
        command(R"({"do":"shake"})");
        EXPECT_EQ(script("getStringSession('shaken')"), "yes");
    }
}

TEST_F(Journey, aThemeIsKeptAndOpensTheAppAnew) {
    install("notes@acme", {{"index", "<body>themed</body>"}}, "<x/>");
    start();
    open("notes@acme", "index");
    const JRef<Window*> window = WinManagerModule::instance()->getActiveWindow();
    script("setStringSession('old', 'yes')");
    // Quotes in a name must not end the statement that stores it.
    EXPECT_TRUE(window->setCdf(newString("night\" or \"1\"=\"1")));
    wait();
    EXPECT_EQ(texts(), "themed");
    EXPECT_EQ(window->themeName->str(), "night\" or \"1\"=\"1");
    EXPECT_EQ(script("String(getStringSession('old'))"), "null");
}

TEST_F(Journey, whatHoldsForTheAppInFrontGoesAndComesBackWithIt) {
    install("notes@acme", {{"index", "<html onpush='got'><body>new</body></html>"}});
    install("old@acme", {{"index", "<body>old</body>"}});
    write("apps/old@acme/config.xml", "<config clientversion='3'><appid>old@acme</appid></config>");
    start();
    const Global& global = *Global::getGlobal();
    const auto expectNotesInFront = [&](bool inFront) {
        EXPECT_EQ(global.isNewApp(), inFront);
        EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->takesPushMessages(), inFront);
    };
    open("notes@acme", "index");
    const DataBase* database = DatabaseManager::getInstance()->openDataBase(newString("notes@acme"));
    open("old@acme", "index");
    expectNotesInFront(false);
    WinManagerModule::instance()->switchToApp(newString("notes@acme"));
    expectNotesInFront(true);
    EXPECT_TRUE(database->checkDB());
    script("close()");
    wait();
    expectNotesInFront(false);
    EXPECT_FALSE(database->checkDB());
}

TEST_F(Journey, aScriptGoesBackToAPageByItsId) {
    install("notes@acme",
            {{"index", "<html id='first'><body>first</body></html>"}, {"next", page("next", "")}});
    start();
    for (const char* name : {"index", "next", "next", "next"}) open("notes@acme", name);
    diary();
    script("util.goHtmlPageById('first')");
    wait();
    EXPECT_EQ(texts(), "first");
    EXPECT_EQ(diary(), "next.ondestroy next.ondestroy next.onstop next.ondestroy ");

    for (const char* name : {"index", "next", "next"}) open("notes@acme", name);
    diary();
    script("util.goHtmlPageById('first')");
    wait();
    EXPECT_EQ(diary(), "next.ondestroy next.onstop next.ondestroy ") << "not to the one further below";
    EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->getActivePageIndex(), 1);
    script("util.goHtmlPageById('first')");
    wait();
    EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->getActivePageIndex(), 0) << "from its like";
}

TEST_F(Journey, aPageGoesBackByItsIdWhileItsSelectIsOpen) {
    install("notes@acme",
            {{"index", "<html id='first'><body>first</body></html>"},
             {"next", page("next", "<select><option>one</option><option>two</option></select>")}});
    start();
    for (const int pagesBetween : {1, 2, 3}) {
        open("notes@acme", "index");
        for (int i = 0; i < pagesBetween; ++i) open("notes@acme", "next");
        diary();
        script("setTimeout(\"util.goHtmlPageById('first')\", 300)");
        tap("one");
        EXPECT_EQ(texts(), "first");
        EXPECT_EQ(diary().find("onstart"), std::string::npos) << "of a page that closes";
        EXPECT_EQ(WinManagerModule::instance()->getActivePage()->life(), HtmlPage::Life::Awake);
        script("close()");
        wait();
    }
}

TEST_F(Journey, aSelectOpensWithoutTurningAPageThatLies) {
    install("notes@acme", {{"index",
                            "<html orientation='land'><body><select><option>one</option><option>two</option>"
                            "</select></body></html>"}});
    start();
    open("notes@acme", "index");
    const CGSize lying = Display::main().size();
    EXPECT_GT(lying.width, lying.height);
    tap("one");
    wait();
    EXPECT_NE(paintedTexts().find("two"), std::string::npos) << paintedTexts();
    EXPECT_EQ(Display::main().size(), lying);
}

TEST_F(Journey, thePageBelowAPreviewGoesOnWhenThatClosesWithTheCaches) {
    install("notes@acme", {{"index", page("index", "below")},
                           {"preview", "<html id='previewpagecolseidentifier'><body>preview</body></html>"}});
    start();
    for (const char* name : {"index", "preview"}) open("notes@acme", name);
    diary();
    script("open('script:clearallcacheandclosepage')");
    wait();
    EXPECT_EQ(texts(), "below | Cache cleared");
    EXPECT_EQ(diary(), "index.onstart ");
}

TEST_F(Journey, thePageHearsWhatTheVpnReports) {
    install("notes@acme", {{"index", page("index", "")}});
    start();
    open("notes@acme", "index");
    diary();
    script("function vpncallback(n) { note('page' + n); } util.stopSangforVpn(function (n) { note(n); })");
    wait();
    BaseViewController& screen = *WinManagerModule::instance()->getActivePage()->getHostWindow();
    for (const auto& [result, next] : {std::pair(1, 0), {-2, 0}, {-1, 0}, {2, 17}, {2, 9}, {3, 0}})
        screen.onCallBack(result, next);
    EXPECT_EQ(diary(), "0 1 2 0 page0 0 ");
}

TEST_F(Journey, bothPagesAreSeenHalfWayThroughAnAnimation) {
    const auto coloured = [](const std::string& colour, const std::string& style) {
        return "<html style='" + style + "'><body style='background-color:" + colour + "'/></html>";
    };
    install("notes@acme", {{"index", coloured("#0000FF", "")},
                           {"next", coloured("#FF0000", "openanimation:curlup;closeanimation:zoom")}});
    start();
    open("notes@acme", "index");
    command(R"({"do":"open","app":"notes@acme","page":"res:page/next.xhtml"})");
    wait(200);
    EXPECT_EQ(screenColor({160, 100}), "#0000FF");
    wait();
    script("close()");
    wait(200);
    EXPECT_EQ(screenColor({160, 250}) + screenColor({10, 250}), "#FF0000#0000FF");
}

TEST_F(Journey, aPopupBelowAnotherStaysInSightWhenTheDeviceTurns) {
    const auto popup = [](const std::string& place) {
        return "<html type='pop' style='width:100;height:100;location:" + place +
               "'><head><title show='false'/></head><body style='background-color:#FF0000'/></html>";
    };
    install("notes@acme", {{"index", "<body/>"}, {"left", popup("left")}, {"right", popup("right")}},
            "<access land='true'/>");
    start();
    for (const char* name : {"index", "left", "right"}) open("notes@acme", name);
    const std::string dimmed = screenColor({160, 400});
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_EQ(screenColor({50, 170}) + screenColor({430, 170}), "#FF0000#FF0000");
    EXPECT_EQ(screenColor({350, 300}), dimmed);

    // Also when that happens in another app.
    install("other@acme", {{"index", "<body/>"}}, "<access land='true'/>");
    open("other@acme", "index");
    command(R"({"do":"rotate","to":"portrait"})");
    script("close()");
    wait();
    EXPECT_EQ(screenColor({50, 250}) + screenColor({270, 250}), "#FF0000#FF0000");
    EXPECT_EQ(screenColor({160, 400}), dimmed);
}

TEST_F(Journey, linksOfAServersPageLeadToThatServer) {
    start();
    auto* answer = new OpenPageEvent();
    answer->isNewPage = true;
    answer->basePath = newString("http://oa.example/a/b.jsp?x=/y");
    answer->serverPageId = newString("7");
    answer->content = newString("<html><body/></html>");
    EventManager::postEvent(ModuleWindows, answer);
    wait();
    std::string asked;
    EventManager::getInstance()->setObserver([&asked](const EventObj& event) {
        if (const auto* page = dynamic_cast<const ConnentURLEvent*>(&event))
            asked += std::string(page->params->valueAt(0)->c_str()) + " ";
        if (const auto* logic = dynamic_cast<const SmartReqEvent*>(&event))
            asked += std::string(logic->params->valueAt(1)->c_str()) + logic->params->valueAt(5)->c_str();
    });
    const JRef<HtmlPage*> shown = WinManagerModule::instance()->getActivePage();
    for (const char* link : {"c.jsp", "/d.jsp", "server:save"})
        shown->handleLinkOpen(new AttributeLink(newString(link), LinkTargetBlank), nullptr, false);
    wait(1);
    EventManager::getInstance()->setObserver({});
    EXPECT_EQ(asked, "http://oa.example/a/c.jsp http://oa.example/d.jsp 7save");
}

TEST_F(Journey, aBrokenPopupLeavesThePageAsItWas) {
    install("notes@acme", {{"index", page("index", "first")}});
    start();
    open("notes@acme", "index");
    for (const char* app : {"notes@acme", "other@acme"}) {
        auto* popup = new PopupPageEvent();
        popup->appId = newString(app);
        popup->content = newString("<html><body><div></body></html>");
        EventManager::postEvent(ModuleWindows, popup);
        wait();
        EXPECT_EQ(texts(), "first | Error | Load xml error... | OK") << app;
        tap("OK");
        EXPECT_EQ(Global::getGlobal()->getCurrentAppId()->str(), "notes@acme");
    }
}
