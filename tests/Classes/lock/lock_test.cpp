// The pattern lock over a running app.
#include <dlfcn.h>
#include <fcntl.h>

#include <cstdarg>

#include "Classes/PhoneClient.h"
#include "event/AppEvents.h"
#include "html/view/notices/kestToastView.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/crypto/SecretStore.h"
#include "os/db/PatternLock.h"
#include "os/global/AccountGlobal.h"
#include "os/image/QrCode.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/Camera.h"
#include "platform/net/CookieStore.h"
#include "platform/notices/Notifications.h"
#include "platform/screens/UIViewController.h"
#include "platform/services/OtherPrograms.h"
#include "platform/views/Display.h"
#include "support/FullDisk.h"
#include "support/NoOpenFiles.h"

class Lock : public PhoneClient {
  public:
    void SetUp() override {
        PhoneClient::SetUp();
        install("a@b", {{"index", "<body>Log in</body>"},
                        {"forgot",
                         "<head><script src='res:words.js'/></head>"
                         "<body onload=\"document.getElementById('t').innerHTML = words\"><font "
                         "id='t'>-</font></body>"},
                        {"main",
                         "<html><head><title show='false'/><script>var log = '';"
                         "function note(isSet) { log += isSet + ' ' }</script></head>"
                         "<body onpattern='note(\"page\")'>Secret</body></html>"},
                        {"form",
                         "<body onaccelerate='document.getElementById(\"f\").value = 1'>"
                         "<input type='text' id='f'/></body>"}});
        write("apps/a@b/words.js", "var words = 'Ask your admin'");
        startConnected();
        open("a@b", "main");
        script("Util.enablePattern()");
    }
    void draw(const std::string& pattern, int rest = 1200) {
        const auto finger = [this](const std::string& phase, int dot) {
            command(R"({"do":"touch","phase":")" + phase + R"(","x":)" + std::to_string(60 + dot % 3 * 100) +
                    ",\"y\":" + std::to_string(200 + dot / 3 * 100) + "}");
        };
        finger("down", pattern.front() - '0');
        for (const char dot : pattern) finger("move", dot - '0');
        finger("up", pattern.back() - '0');
        wait(rest);
    }
    void forget() {
        for (const char* word : {"Forgot your pattern?", "Log out"}) tap(word);
    }
};

TEST_F(Lock, ANewPatternIsLongEnoughAndDrawnTwice) {
    script("Util.openSetPattern(note)");
    for (const auto& [pattern, answer] : {std::pair("012", "at least 4 dots"),
                                          {"0125", "again to confirm"},
                                          {"0124", "differ"},
                                          {"0367", "again to confirm"},
                                          {"0367", "Secret"}}) {
        draw(pattern);
        EXPECT_TRUE(shows(answer)) << pattern;
    }
    EXPECT_EQ(script("log + Util.getPatternPassword()"), "true 0367");

    script("Util.openSetPattern(note)");
    {
        const FullDisk full;
        for (const char* same : {"0125", "0125"}) draw(same);
    }
    EXPECT_TRUE(shows("could not be saved")) << paintedTexts();
    go({"Back"});
    script("Util.disablePattern(); Util.openSetPattern(note)");
    EXPECT_EQ(paintedTexts(), "Secret");
    EXPECT_EQ(script("log"), "true ");

    script("Util.enablePattern(); Util.setPatternMinLength(1); Util.openSetPattern()");
    for (const char* oneDot : {"0", "0"}) draw(oneDot);
    EXPECT_EQ(script("Util.getPatternPassword()"), "0");
}

TEST_F(Lock, TheOfferToSetAPatternGoesWhenAnAppIsOpened) {
    install("c@d", {{"index", "<body>Other app</body>"}});
    for (const auto& [opening, seen] :
         {std::pair("Util.openApp('c@d')", "Other app"), {"open('script:reloadapp')", "Log in"}}) {
        open("a@b", "main");
        script("Util.openSetPattern(note)");
        EXPECT_TRUE(shows("Draw a new pattern"));
        script(opening);
        wait();
        EXPECT_TRUE(shows(seen)) << paintedTexts();
    }
}

TEST_F(Lock, TheFirstPatternIsStillSetAfterTheUserWasAway) {
    script("Util.setPatternTimeout(0); Util.openSetPattern(note)");
    draw("0125");
    command(R"({"do":"background"})");
    command(R"({"do":"foreground"})");
    EXPECT_TRUE(shows("again to confirm"));
    draw("0125");
    EXPECT_EQ(script("log + Util.getPatternPassword()"), "true 0125");
}

TEST_F(Lock, APatternIsKeptThoughTheSettingsHaveGoneMeanwhile) {
    script("Util.openSetPattern()");
    DataBase system;
    ASSERT_TRUE(system.open(newString("system.db3"), true) &&
                system.executeUpdate("delete from PqPasswordTable"));
    draw("0125");
    draw("0125");
    EXPECT_EQ(script("Util.isPattern() + Util.getPatternPassword()"), "true0125");
}

TEST_F(Lock, CoversAllAtOnceWhenTheClientComesBackAndOnlyThePatternOpensIt) {
    script("Util.setPatternPassword('0125'); Util.setPatternTimeout(0); alert('Private')");
    wait();
    command(R"({"do":"background"})");
    command(R"({"do":"foreground"})");
    EXPECT_EQ(paintedTexts(), "Draw your pattern | Forgot your pattern?");
    script("Util.openSetPattern(note); alert('Later')");
    for (const char* key : {"Return", "Escape"}) Display::main().pressKey(key);  // the alert stays unread
    wait();
    draw("0124");
    EXPECT_EQ(paintedTexts(), "Wrong pattern. Tries left: 4 | Forgot your pattern?");
    draw("0125");
    go({"OK", "OK"});
    EXPECT_EQ(script("log"), "page ");
}

TEST_F(Lock, ComesAlsoWhenNoFileCanBeOpenedButOnlyWhereThereIsOne) {
    const auto comeBack = [this] {
        command(R"({"do":"background"})");
        const NoOpenFiles none;
        command(R"({"do":"foreground"})");
        draw("0124");
        const std::string shown = paintedTexts();
        draw("0125");
        return shown;
    };
    script("Util.setPatternTimeout(0)");
    EXPECT_EQ(comeBack(), "Secret");
    script("Util.setPatternPassword('0125')");
    EXPECT_EQ(comeBack(), "Wrong pattern. Tries left: 4 | Forgot your pattern?");
    EXPECT_EQ(paintedTexts(), "Secret");
    script("Util.disablePattern()");
    EXPECT_EQ(comeBack(), "Secret");
}

static std::atomic<int> refusals{0};  // of the next openings of the file of keys

extern "C" int open(const char* path, int flags, ...) {
    va_list arguments;
    va_start(arguments, flags);
    const mode_t rights = va_arg(arguments, mode_t);
    va_end(arguments);
    if (std::string_view(path).ends_with("/.secrets.plist") && refusals > 0) {
        --refusals;
        return errno = EMFILE, -1;
    }
    return reinterpret_cast<int (*)(const char*, int, ...)>(dlsym(RTLD_NEXT, "open"))(path, flags, rights);
}

TEST_F(Lock, AndItsKeyStayWhenTheFileOfKeysCannotBeOpenedForAMoment) {
    // As after a start: the client hasn't read this pattern yet.
    script("Util.setPatternTimeout(0); Util.setPatternPassword('0125')");
    DataBase system;
    ASSERT_TRUE(system.open(newString("system.db3"), true) &&
                system.executeUpdate("create temp table drawn as select password from PqPasswordTable"));
    script("Util.setPatternPassword('0367')");
    ASSERT_TRUE(system.executeUpdate("update PqPasswordTable set password = (select password from drawn)"));

    for (const auto& key : {+[] { return SecretStore::key("pattern key"); }, &AccountGlobal::registerKey}) {
        const std::string before = key();
        for (int count = 1; count < 6; ++count) {
            refusals = count;
            const std::string now = key();
            EXPECT_TRUE(now.empty() || now == before) << count;
            refusals = 0;
            EXPECT_EQ(key(), before) << count;
        }
    }
    command(R"({"do":"background"})");
    refusals = 1000;
    command(R"({"do":"foreground"})");
    draw("0125");
    EXPECT_EQ(paintedTexts(), "Wrong pattern. Tries left: 4 | Forgot your pattern?");
    refusals = 0;
    draw("0125");
    EXPECT_EQ(paintedTexts(), "Secret");
}

TEST_F(Lock, ARightPatternOpensNothingForWhoeverIsBackFirst) {
    script("Util.setPatternPassword('0125'); Util.setPatternTimeout(0); Util.openPattern(note)");
    draw("0125", 500);
    command(R"({"do":"background"})");  // as when the machine falls asleep
    command(R"({"do":"foreground"})");
    wait(2000);
    EXPECT_EQ(paintedTexts(), "Draw your pattern | Forgot your pattern?");
    EXPECT_EQ(script("log"), "");
    draw("0124");
    EXPECT_EQ(paintedTexts(), "Wrong pattern. Tries left: 4 | Forgot your pattern?");
    draw("0125");
    EXPECT_EQ(script("log"), "false ");
}

TEST_F(Lock, StaysWhateverHappensBehindItAndComesBeforeTheOfferToSetAPattern) {
    script("Util.setPatternPassword('0125'); Util.setPatternTimeout(0); Util.openSetPattern(note)");
    wait();
    command(R"({"do":"background"})");
    command(R"({"do":"foreground"})");
    for (const char* behind :
         {"open('res:page/form.xhtml')", "open('script:reloadapp')", "Util.openApp('a@b')",
          "Util.setCdf('night')", "close(); close()", "open('script:exitapp')"}) {
        EXPECT_EQ(paintedTexts(), "Draw your pattern | Forgot your pattern?") << behind;
        script(behind);
        wait();
    }
    EXPECT_EQ(paintedTexts(), "Draw your pattern | Forgot your pattern?");
    draw("0125");
    EXPECT_FALSE(shows("pattern")) << paintedTexts();
}

TEST_F(Lock, TheFunctionMayOpenItAgainAndIsDroppedWithItsPage) {
    script(
        "Util.setPatternPassword('0125'); Util.openPattern(function (isSet) { note(isSet); "
        "Util.openSetPattern() })");
    draw("0125");
    EXPECT_TRUE(shows("Draw a new pattern"));
    go({"Back"});
    EXPECT_EQ(script("log"), "false ");

    open("a@b", "main");
    script("Util.openPattern(note); close()");
    wait();
    draw("0125");
    EXPECT_EQ(script("log"), "false ");
}

TEST_F(Lock, WithoutThePatternTheUserIsLoggedOut) {
    const struct {
        const char *settings, *next;
        int wrongPatterns;
    } cases[] = {{"Util.setPatternCheckNumber(3)", "Log in", 3},
                 {"Util.setPatternCheckNumber(0)", "Log in", 2},
                 {"Util.setPatternForgetUrl('res:page/forgot.xhtml')", "Ask your admin", 0},
                 {"Util.setPatternForgetUrl('res:renamed.xhtml')", "Log in", 0},
                 {"Util.setPatternForgetUrl('res:broken.xhtml')", "Log in", 0}};
    install("other@b", {{"index", "<body>Letters</body>"}});
    write("apps/a@b/broken.xhtml", "<html><body>Salt & pepper</body></html>");
    for (const auto& [settings, next, wrongPatterns] : cases) {
        open("other@b", "index");  // "Back" would lead there
        open("a@b", "main");
        Global::getGlobal()->setCookie(newString("session=1"));
        script(settings + std::string("; Util.setPatternPassword('0125'); Util.openPattern(note)"));
        script("document.cache.setCache('token', '1'); alert('Private'); alert('More')");
        WinManagerModule::instance()->getNavigationController()->presentViewController(
            std::make_shared<UIViewController>(), false);
        for (int i = 0; i < wrongPatterns; ++i) {
            EXPECT_TRUE(shows("Forgot")) << settings;
            draw("8");
        }
        if (wrongPatterns == 0) {
            open("other@b", "index");  // a message may bring another app to the front
            go({"Forgot your pattern?", "Log out"});
        }
        wait();
        EXPECT_EQ(paintedTexts(), next);
        EXPECT_FALSE(WinManagerModule::instance()->getNavigationController()->presentedViewController());
        EXPECT_TRUE(isEmpty(Global::getGlobal()->getCookie()));
        const bool hasNoPage = wrongPatterns == 0 && std::string(next) == "Log in";
        EXPECT_EQ(script("document.cache.getCache('token')"), hasNoPage ? "" : "1") << settings;
        EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->pages->length(), 1);
        EXPECT_FALSE(WinManagerModule::instance()->findWindow(newString("other@b")));
    }
}

TEST_F(Lock, ShowsTheLogoOverEachApp) {
    install("other@b", {{"index", "<body>Letters</body>"}});
    write("apps/a@b/logo.png", UIImage::imageWithColor(UIColor(1, 0, 0), {60, 60})->pngData().view());
    script("Util.setPatternPassword('0125'); Util.setPatternLogo('res:logo.png')");
    EXPECT_EQ(script("Util.getPatternLogo()"), "res:logo.png");
    const auto shown = [this] {
        script("Util.openPattern()");
        wait();
        const std::string colour = screenColor({160, 86});
        draw("0125");
        return colour;
    };
    open("other@b", "index");
    EXPECT_EQ(shown(), "#FF0000");

    DataBase system;
    ASSERT_TRUE(system.open(newString("system.db3"), true) &&
                system.executeUpdate("alter table PqPasswordTable drop column logoapp"));
    open("a@b", "main");
    EXPECT_EQ(shown(), "#FF0000") << "that of an older client";
}

// Its button may come under a finger that was about to send a form.
TEST_F(Lock, LogsNobodyOutWithoutAnAnswerWhichIsTheOnlyWayOn) {
    const std::string lock = "Draw your pattern | Forgot your pattern?";
    const auto twice = [this] {
        wait(600);
        touch(160, 450);
    };
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a second tap", twice},
        {"a tap beside", [this] { wait(600), touch(160, 60); }},
        {"Escape", [this] { wait(600), Display::main().pressKey("Escape"); }},
        {"Return", [this] { wait(600), Display::main().pressKey("Return"), tap("Cancel"); }},
        {"an alert", [this] { script("alert('Private')"), tap("Cancel"); }},
        {"a pattern", [this] { wait(600), draw("0125", 0), wait(600); }},
        {"away and back", [this] {
             for (const char* where : {"background", "foreground"})
                 command(R"({"do":")" + std::string(where) + "\"}");
             tap("Cancel");
         }}};
    script("Util.setPatternPassword('0125'); Util.setPatternTimeout(0); Util.openPattern(note)");
    wait();
    for (const auto& [name, way] : ways) {
        touch(160, 450);
        wait(400);
        EXPECT_TRUE(shows("Log out")) << name;
        way();
        wait(2000);
        EXPECT_EQ(paintedTexts(), lock) << name;
    }
    draw("8");
    EXPECT_TRUE(shows("Tries left: 4"));
    draw("0125");
    go({"OK"});
    EXPECT_EQ(script("log"), "false ");
}

TEST_F(Lock, WhoeverGetsPastItOverAnotherAppFindsNoMoreThere) {
    install("other@b", {{"index", "<body>Letters</body>"}});
    const size_t before = OtherPrograms::shared().opened().size();
    for (const bool isAppOpen : {true, false}) {
        server.reset();
        server.addRule(
            {.delay = 500, .headers = {{"Content-Type", "application/octet-stream"}}, .body = "Salary"});
        open("a@b", "main");
        script("Util.setPatternForgetUrl('" + std::string(isAppOpen ? "res:page/" : "") +
               "forgot.xhtml'); open('openfile:http://x/a" + (isAppOpen ? "" : "?2") + "')");
        RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
        open("other@b", "index");
        settle();  // the document has come, and waits for its app
        if (!isAppOpen) EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString("a@b")));
        wait();
        script("Util.setPatternPassword('0125'); Util.openPattern()");
        go({"Forgot your pattern?", "Log out"});
        wait();
        EXPECT_EQ(paintedTexts(), "Ask your admin") << isAppOpen;
        EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->pages->length(), 1);
        open("a@b", "main");
        wait();
        EXPECT_EQ(OtherPrograms::shared().opened().size(), before);
    }
}

TEST_F(Lock, NoOpenQuestionIsLeftForWhoeverGetsPastItNorWhatItsScriptDoesNext) {
    feed("permissions", "null");
    for (const std::string next : {"alert('Private')", "open('res:page/main.xhtml')",
                                   "Util.getRecord().startRecord(); open('res:page/main.xhtml')"}) {
        open("a@b", "main");
        script("Util.setPatternPassword('0125'); setTimeout(function () { Util.openPattern() }, 500)");
        for (const auto& [when, word] : {std::pair(2, "Forgot your pattern?"), {3, "Log out"}})
            RunLoop::main().callAfter(when, [this, word] {
                const auto all = screenTexts();
                const auto button = std::ranges::find(all, word, &PaintedText::text);
                ASSERT_NE(button, all.end());
                const std::string at = R"(","x":)" + std::to_string(button->frame.center().x) + R"(,"y":)" +
                                       std::to_string(button->frame.center().y) + "}";
                for (const std::string phase : {"down", "up"})  // and no wait: the script is in the middle
                    command(R"({"do":"touch","phase":")" + phase + at);
            });
        RunLoop::main().callAfter(5, [this] {
            if (shows("Allow")) ADD_FAILURE(), tap("Don’t allow");
        });
        script("Util.getRecord().startRecord(); " + next);
        wait(3000);
        EXPECT_EQ(paintedTexts(), "Log in") << next;
    }
}

TEST_F(Lock, AnAnswerThatComesWhenTheUserIsLoggedOutLogsHimInNoMore) {
    server.addRule({.when = {{"path", "/news"}}, .delay = 500, .headers = {{"Set-Cookie", "session=1"}}});
    script("new DirectAjax({url: '" + server.address() + "/news', isBlock: 'false'}).send()");
    RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
    script("Util.setPatternPassword('0125'); Util.openPattern(note)");
    tap("Forgot your pattern?");
    go({"Log out"});
    const NSURL url = *NSURL::URLWithString(server.address());
    EXPECT_TRUE(NSHTTPCookieStorage::sharedHTTPCookieStorage().cookiesForURL(url).empty());
}

TEST_F(Lock, WhatTheUserStillWaitsForIsNotForWhoeverGetsPastIt) {
    write("apps/web@b/config.xml", "<config><appid>web@b</appid><homepage src='http://x/a'/></config>");
    const struct {
        const char *asking, *type, *seen;
        int documents;
    } cases[] = {{"open('http://x/a')", "text/html", "Salary", 0},
                 {"Util.openApp('web@b')", "text/html", "Salary", 0},
                 {"open('preview:http://x/a')", "text/plain", "Salary", 0},
                 {"open('openfile:http://x/a')", "application/octet-stream", "Secret", 1}};
    for (const auto& [asking, type, seen, documents] : cases)
        for (const bool forgets : {true, false}) {
            const size_t before = OtherPrograms::shared().opened().size();
            server.reset();
            server.addRule({.delay = documents ? 2000 : 500,  // the lock has to come before the document
                            .headers = {{"Content-Type", type}},
                            .body = "<html><body>Salary</body></html>"});
            open("a@b", "main");
            script(asking);
            RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
            script("Util.setPatternPassword('0125'); Util.openPattern()");
            if (forgets) forget();
            settle();
            EXPECT_EQ(OtherPrograms::shared().opened().size(), before) << asking;
            if (!forgets) draw("0125");
            EXPECT_TRUE(shows(forgets ? "Log in" : seen)) << asking;
            EXPECT_EQ(OtherPrograms::shared().opened().size(), before + (forgets ? 0 : documents)) << asking;
        }
}

TEST_F(Lock, NoticesThatWaitBehindItAreForTheUserAlone) {
    for (const bool forgets : {true, false}) {
        open("a@b", "main");
        script("Util.setPatternPassword('0125'); Util.openPattern()");
        Notifications::shared().scheduleLocalNotification({NSDate::date(), "Order refused"});
        wait();
        forgets ? forget() : draw("0125");
        wait(600);
        EXPECT_EQ(shows("Order refused"), !forgets);
    }
}

TEST_F(Lock, MailsCallsAndAddressesOfALateScriptWaitForTheUser) {
    const auto telephone = std::make_shared<RecordingPrograms>();
    telephone->texts = true;
    OtherPrograms::shared().setBackend(telephone);
    for (const bool forgets : {true, false}) {
        const size_t before = OtherPrograms::shared().opened().size();
        open("a@b", "main");
        script(
            "setTimeout(function () { var mail = new MailObject(); mail.subject = 'Salary'; mail.show();"
            "Util.browser('http://x/salary'); Util.tel('10086'); Util.sendSms('10086', 'Salary') }, 500);"
            "Util.setPatternPassword('0125'); Util.openPattern()");
        wait(1000);
        EXPECT_EQ(OtherPrograms::shared().opened().size(), before);
        forgets ? forget() : draw("0125");
        wait(1000);
        EXPECT_EQ(OtherPrograms::shared().opened().size(), before + (forgets ? 0 : 4));
    }
}

TEST_F(Lock, NothingOfTheAppShowsOnItOrHearsKeysAndShakes) {
    open("a@b", "form");
    script("Util.setPatternPassword('0125'); Util.openPattern(); alert('Private')");
    wait();
    alert();
    script("var t = new Toast(); t.setText('Code 1234'); t.show(); document.getElementById('f').setFocus()");
    kestToastView::getInstance()->showToastViewWithContent("Salary");
    wait(300);
    EXPECT_EQ(paintedTexts(), "Draw your pattern | Forgot your pattern?");
    Display::main().typeText("blind");
    command(R"({"do":"shake"})");
    wait();
    draw("0125");
    EXPECT_EQ(script("document.getElementById('f').value"), "");
}

TEST_F(Lock, NoCodeIsScannedThroughItNorIntoAClientOutOfSight) {
    Camera::setMissing(false);
    Camera::setTestPicture(UIImage::imageWithColor(UIColor(1, 0, 0), {640, 480}));
    script("var d = new Decode(); d.onCallback = function () { log += d.result }; d.startDecode()");
    settle();
    command(R"({"do":"background"})");
    Camera::setTestPicture(makeQrImage("ticket", 280));
    settle();
    command(R"({"do":"foreground"})");
    script("Util.setPatternPassword('0125'); Util.openPattern()");
    Camera::setTestPicture(makeQrImage("ticket", 240));
    settle();
    EXPECT_EQ(script("log"), "");
    draw("0125");
    Camera::setTestPicture(makeQrImage("ticket", 200));
    settle();
    EXPECT_EQ(script("log"), "page ticket");
    Camera::setTestPicture(nullptr);
}

TEST_F(Lock, GuardsTheOtherAppsThoughSomebodyRemovesTheOneThatHasSetIt) {
    script("Util.setPatternPassword('8')");
    LogicManagerModule::instance()->srvManager().processRemoveScript(newString("a@b"));
    wait();
    EXPECT_TRUE(PatternLockSettings::read()->isOn);
    EXPECT_EQ(PatternLockSettings::read()->pattern, "8");
}

TEST_F(Lock, WearsTheSkinOfTheAppAndGivesItsOrientationBack) {
    install("wide@b", {{"index", "<body>Wide</body>"}}, "<access orientation='land'/>");
    write("apps/wide@b/config.xml", "<config theme='red'" + read("apps/wide@b/config.xml").substr(7));
    write("apps/wide@b/theme/red/cdf.xml",
          "<theme><pattern title-background-color='#aa0000' title-icon='res:green.png' "
          "setting-background-image='res:green.png' pattern-background-image='res:green.png'/></theme>");
    write("apps/wide@b/green.png", UIImage::imageWithColor(UIColor(0, 1, 0), {32, 32})->pngData().view());
    open("wide@b", "index");
    script("Util.openSetPattern()");
    wait();
    EXPECT_EQ(screenColor({310, 24}), "#AA0000");
    EXPECT_EQ(screenColor({24, 42}) + screenColor({5, 300}), "#00FF00#00FF00");
    touch(24, 42);
    wait();
    EXPECT_EQ(Display::main().size().width, 480);

    // A page that opens below the lock turns it on its side.
    script("Util.setPatternPassword('8'); Util.openPattern(); open('res:page/index.xhtml')");
    wait();
    EXPECT_TRUE(shows("Forgot your pattern?"));
    EXPECT_EQ(screenColor({5, 300}), "#00FF00");
    touch(440, 270);
    wait(1200);
    EXPECT_EQ(paintedTexts(), "Wide");
}
