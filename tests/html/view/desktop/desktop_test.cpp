// The launcher, on the home app's page.
#include <filesystem>

#include "Classes/PhoneClient.h"
#include "view/window/AppActions.h"

class Launcher : public PhoneClient {
  public:
    void openWith(std::initializer_list<const char*> apps) {
        startConnected();
        removeShippedApps();
        for (const char* app : apps) addApp(app);
        go({"Launcher"});
    }
    void press(int x, int y) {
        touch(x, y);
        settle();
    }
    static constexpr int Logos = 98, Button = 375, Bar = 450;  // from the top of the screen
};

TEST_F(Launcher, PagesByLogoAndFingerAndOpensAnAppAfterAskingTheServer) {
    openWith({"One", "Two", "Zed"});
    EXPECT_TRUE(shows("One | Version  1.0"));
    const auto logoAt = [](int x) { return screenColor({x - 18.0, Logos}); };
    EXPECT_EQ(logoAt(160), logoAt(267));  // none is marked yet
    for (const auto& [x, card] :
         {std::pair(50, "One"), {270, "Two"}, {160, "Two"}, {270, "Zed"}, {270, "Zed"}}) {
        press(x, Logos);
        EXPECT_TRUE(shows(card)) << x;
    }
    EXPECT_NE(logoAt(160), logoAt(53));
    command(R"({"do":"drag","from":[60,375],"to":[280,375],"ms":150})");  // over the button
    settle();
    press(160, 200);
    EXPECT_EQ(asked("QUERYLATESTAPP"), "");
    press(160, Button);
    EXPECT_EQ(asked("QUERYLATESTAPP"), "two ");
    go({"Inside Two"});
    EXPECT_TRUE(shows("Two | Version"));
}

TEST_F(Launcher, OpensNothingWhenAScriptTakesItAwayUnderTheFinger) {
    install("own@acme", {{"index", "<body><div id='area'><homepage id='h'/></div></body>"}});
    startConnected();
    open("own@acme", "index");
    const auto all = screenTexts();
    const auto button = std::ranges::find(all, "Open", &PaintedText::text);
    ASSERT_NE(button, all.end()) << paintedTexts();
    const CGPoint at = button->frame.center();
    const std::string place = "\"x\":" + std::to_string(at.x) + ",\"y\":" + std::to_string(at.y) + "}";
    command(R"({"do":"touch","phase":"down",)" + place);
    script("var kept = document.getElementById('h'); document.getElementById('area').innerHTML = 'gone'");
    command(R"({"do":"touch","phase":"up",)" + place);
    EXPECT_TRUE(shows("gone"));
}

TEST_F(Launcher, ShowsPicturesOfItsApp) {
    install("own@acme", {{"index",
                          "<homepage><menu><item img='res:page/a.png'/><item img='a.png'/><item/>"
                          "</menu></homepage>"}});
    startConnected();
    std::filesystem::copy_file(file("apps/gallery@lumenwise/images/icon.png"),
                               file("apps/own@acme/page/a.png"));
    open("own@acme", "index");
    const auto entry = [](int number) { return screenColor({33.0 + 63 * number, Bar - 48}); };
    EXPECT_NE(entry(0), entry(2));
    EXPECT_EQ(entry(0), entry(1));
}

TEST_F(Launcher, AnAppOpensAsItIsWhenItsUpdateIsDeclinedOrFails) {
    openWith({"One"});
    standin::Rule newer;
    newer.when = {{"cmd", "QUERYLATESTAPP"}};
    newer.headers = {{"Content-Type", "text/xml"}};
    standin::Rule package;
    package.when = {{"cmd", "GETAPP"}};
    const struct {
        const char *policy, *answer;
        bool isBroken;  // something comes, and is no package
    } cases[] = {{"3", "Cancel", false},
                 {"3", "OK", false},
                 {"1", "OK", false},
                 {"2", nullptr, false},
                 {"3", "OK", true}};
    for (const auto& c : cases) {
        newer.body = "<app><latestversion>2.0</latestversion><msg>There is more</msg><updatepolicy>" +
                     std::string(c.policy) + "</updatepolicy></app>";
        server.addRule(newer);
        package.status = c.isBroken ? 200 : 500;
        package.headers = {{"Content-Type", c.isBroken ? "application/octet-stream" : "text/plain"},
                           {"Content-Disposition", "attachment;filename=YS56aXA="}};
        package.body = "no archive";
        server.addRule(package);
        press(160, Button);
        if (c.answer) go({"There is more"}), go({c.answer});
        if (shows("OK")) go({"OK"});  // the failure
        EXPECT_TRUE(shows("Inside One")) << c.policy << c.answer;
        script("close()");
        settle();
    }
}

TEST_F(Launcher, AnAppThatComesLateStaysBehindTheOneThatTheUserHasGoneOnToAndIsSeenOnTheWayBack) {
    openWith({"One", "Two"});
    const struct {
        const char *homePage, *slow, *shown;
    } cases[] = {{"res:index.xhtml", "QUERYLATESTAPP", "Inside One"},
                 {"http://intranet/far.xhtml", "URLREQ", "From far away"}};
    for (const auto& c : cases) {
        write("apps/one/config.xml",
              "<config clientversion='5'><appid>one</appid><appname>One</appname><version>1.0</version>"
              "<homepage src='" +
                  std::string(c.homePage) + "'/></config>");
        server.reset();
        server.addRule({.when = {{"cmd", "URLREQ"}},
                        .delay = std::string(c.slow) == "URLREQ" ? 3000 : 0,
                        .headers = {{"Content-Type", "text/html"}},
                        .body = "<html><body>From far away</body></html>"});
        if (std::string(c.slow) != "URLREQ") server.addRule({.when = {{"cmd", c.slow}}, .delay = 3000});
        touch(160, Button);
        command(R"({"do":"open","app":"two","page":"res:index.xhtml"})");
        wait();
        EXPECT_TRUE(shows("Inside Two"));
        EXPECT_EQ(screenColor({130, 270}), screenColor({10, 270}))
            << "the box that waits stays with the launcher";
        settle();
        EXPECT_EQ(asked("QUERYLATESTAPP"), "one ");
        EXPECT_TRUE(shows("Inside Two"));
        script("close()");
        settle();
        EXPECT_TRUE(shows(c.shown));
        script("close()");
        settle();
        EXPECT_TRUE(shows("One | Version"));
    }
}

TEST_F(Launcher, StaysWhenAnAppOnlyHasAnAlertToShow) {
    openWith({"One"});
    write("apps/one/index.xhtml",
          "<html type=\"alert\"><body><alert type=\"ask\" title=\"One\"><msg>Closed today</msg>"
          "<nextaction href=\"script:close\"/></alert></body></html>");
    press(160, Button);
    EXPECT_TRUE(shows("Closed today"));
    go({"OK"});
    EXPECT_TRUE(shows("One | Version"));
}

TEST_F(Launcher, ARefreshReplacesTheCardsAndAClosedOneIsForgotten) {
    openWith({});
    EXPECT_TRUE(shows("No apps yet"));
    addApp("One");
    Utils::refreshHomePage();
    wait();
    EXPECT_TRUE(shows("One"));
    EXPECT_EQ(texts().find("No apps yet"), std::string::npos);

    WinManagerModule& windows = *WinManagerModule::instance();
    EXPECT_FALSE(windows.openApp(newString("none"), true));
    EXPECT_TRUE(windows.openApp(newString("ONE"), true));
    settle();
    go({"Inside One"});
    script("close()");
    wait();
    Utils::refreshHomePage();
    wait();
    EXPECT_FALSE(windows.openApp(newString("none"), true));
}

TEST_F(Launcher, ThePanelRunsAnEntryOrClosesAtATouchBesideItOrATurn) {
    openWith({"One"});
    press(285, Bar);
    EXPECT_TRUE(shows("Register | Help | About"));
    press(160, 200);
    EXPECT_FALSE(shows("Help"));
    press(285, Bar);
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    EXPECT_FALSE(shows("Help"));
    command(R"({"do":"rotate","to":"portrait"})");
    wait();
    press(285, Bar);
    press(135, 375);
    EXPECT_TRUE(shows("Connect to your server"));
}

TEST_F(Launcher, AClientForOneAppOpensThatOneInPlaceOfIt) {
    launchConnected();
    addApp("One");
    configure("home", "one");
    launchConnected();
    server.reset();
    command(R"({"do":"open","app":"home_kest@lumenwise","page":"res:launcher.xhtml"})");
    settle();
    EXPECT_EQ(paintedTexts(), "Inside One");
    EXPECT_EQ(asked("QUERYLATESTAPP"), "one ");

    write("apps/one/index.xhtml", "<html><body><homepage/></body></html>");
    launchConnected();
    EXPECT_TRUE(shows("Gallery | Version")) << "the app may be a launcher itself";
}

TEST_F(Launcher, LeadsToTheLoginOfAnAppWhoseServerWantsOne) {
    for (const char* refused : {"QUERYLATESTAPP", "URLREQ"}) {
        openWith({"One"});
        write("apps/one/config.xml",
              "<config clientversion='5'><appid>one</appid><appname>One</appname><version>1.0</version>"
              "<homepage src='http://intranet/message.xhtml'/><faultconfig src='faults.xml'/></config>");
        write("apps/one/faults.xml",
              "<f><fault><code>1001</code><nextaction>res:login.xhtml</nextaction></fault></f>");
        write("apps/one/login.xhtml", "<html><body>Your name</body></html>");
        server.addRule({.when = {{"cmd", refused}},
                        .status = 200,
                        .body = "<fault><faultcode>1001</faultcode></fault>"});
        press(160, Button);
        EXPECT_TRUE(shows("Your name")) << refused;
    }
}

TEST_F(Launcher, AHomePageMayLieOnTheServerOrBeMissing) {
    openWith({"One", "Two"});
    NSFileManager::removeItem(file("apps/one/index.xhtml"));
    write("apps/two/config.xml",
          "<config clientversion='5'><appid>two</appid><appname>Two</appname><version>1.0</version>"
          "<homepage src='http://intranet/message.xhtml'/></config>");
    press(160, Button);
    EXPECT_TRUE(shows("Page not found"));
    press(20, 44);
    EXPECT_TRUE(shows("One | Version"));
    press(270, Logos);
    press(160, Button);
    EXPECT_EQ(asked("URLREQ"), "two ");
    EXPECT_EQ(WinManagerModule::instance()->getActivePage()->appId->str(), "two");
}
