// The tablet with its side menu, from the home screen on.
#include <QImage>

#include "Classes/PhoneClient.h"
#include "Classes/bridge/Bridge.h"
#include "platform/device/UIApplication.h"
#include "platform/notices/Notifications.h"
#include "platform/views/Display.h"

class MenuShell : public PhoneClient {
  public:
    void launchTablet(bool desktop = false) {
        LaunchArguments options;
        options.tablet = true;
        options.desktop = desktop;
        launchConnected(options);
    }
    static bool isLandscape() { return Display::main().size().width == 1024; }
};

TEST_F(MenuShell, StaysInLandscapeAndReturnsToItAfterAnUprightApp) {
    launchTablet();
    removeShippedApps();
    for (const char* name : {"Alpha", "Beta", "Delta", "Gamma"}) addApp(name);
    feed("date", R"("2014-12-29T12:00:00")");  // in the first week of 2015
    EXPECT_TRUE(isLandscape());
    go({"Enter"});
    command(R"({"do":"rotate","to":"portrait"})");
    EXPECT_TRUE(isLandscape());
    EXPECT_TRUE(shows("12-29-2014"));
    feed("date", R"("2014-12-30T08:00:00")");  // left open overnight
    wait(60000);
    EXPECT_TRUE(shows("12-30-2014"));
    // The machine has slept meanwhile, and its timers with it.
    const auto clock = [] { return Display::main().pixels().copy(0, 0, 1024, 20); };
    const QImage evening = clock();
    feed("date", R"("2014-12-31T08:59:58")");
    command(R"({"do":"background"})");
    command(R"({"do":"foreground"})");
    EXPECT_TRUE(shows("12-31-2014"));
    const QImage morning = clock();
    EXPECT_FALSE(morning == evening);
    wait(3000);
    EXPECT_FALSE(clock() == morning);

    go({"Gamma"});  // alone in the second row
    EXPECT_FALSE(isLandscape());
    go({"Inside Gamma"});
    EXPECT_TRUE(isLandscape());
    EXPECT_TRUE(shows("Alpha | Beta | Delta"));
    // One from a server turns the screen when it has come.
    write("apps/gamma/config.xml",
          "<config><appid>gamma</appid><appname>Gamma</appname>"
          "<homepage src=\"http://h/gamma.xhtml\"/></config>");
    for (const bool comes : {false, true}) {
        server.addRule({.when = {{"cmd", "URLREQ"}},
                        .status = comes ? 200 : 503,
                        .headers = {{"Content-Type", "text/html"}},
                        .body = "<html><body><div href='script:close'>From afar</div></body></html>"});
        go({"Gamma"});
        settle();
        EXPECT_EQ(isLandscape(), !comes);
        go({comes ? "From afar" : "OK"});
    }
    go({"Back"});
    EXPECT_TRUE(shows("Demo centre"));
}

TEST_F(MenuShell, AppsStandInOneOrderEverywhere) {
    for (const bool desktop : {false, true}) {
        launchTablet(desktop);
        removeShippedApps();
        for (const char* name : {"Delta", "Alpha", "Beta"}) addApp(name);
        const auto isInOrder = [] {
            const std::string texts = paintedTexts();
            const size_t alpha = texts.rfind("Alpha"), beta = texts.rfind("Beta"),
                         delta = texts.rfind("Delta");
            return testing::AssertionResult(delta != texts.npos && alpha < beta && beta < delta) << texts;
        };
        if (!desktop) go({"Enter"});
        EXPECT_TRUE(isInOrder());
        if (!desktop) go({"AppManager"});  // the panel of the other hides some of the tiles
        EXPECT_TRUE(isInOrder());
    }
}

TEST_F(MenuShell, AnAppIsInstalledInThePanelsAndComesToTheEntryScreen) {
    launchTablet();
    removeShippedApps();
    go({"Enter", "Get apps", "Weather", "Details", "Install", "OK"});
    settle();
    EXPECT_FALSE(shows("App details"));
    touch(900, 700);
    wait();
    EXPECT_FALSE(shows("App manager"));
    EXPECT_TRUE(shows("V1.0"));

    for (const auto& [entry, content] : {std::pair("Downloads", "No downloads"),
                                         {"Settings", "HTTPS port"},
                                         {"Register", "Enterprise code"},
                                         {"About", "Device type:phone"}}) {
        go({entry});
        EXPECT_TRUE(shows(content));
    }
    go({"Settings"});
    tap("Save");
    wait(500);
    EXPECT_TRUE(shows("Saved")) << "the box doesn't leave with the panel";
    EXPECT_FALSE(shows("HTTPS port"));
    go({"About"});
    addMessage("1", "Hello there");
    Bridge().pushInfoResponse();
    wait();
    EXPECT_TRUE(shows("Hello there"));
}

TEST_F(MenuShell, ItsRegistrationFollowsThatOfAnApp) {
    launchTablet();
    go({"Enter", "Register"});
    fill("User name", "Ann");
    go({"Save"});
    Bridge().processSaveRegisterInfo({"", "Bob", ""});
    go({"Register"});
    EXPECT_TRUE(shows("Bob"));
}

TEST_F(MenuShell, OnTheDesktopARegistrationOrAnotherServerClosesTheAppsOnlyWhereTheUserAgrees) {
    launchTablet(true);
    addApp("Alpha");
    for (const auto& [entry, field, values] : {std::tuple{"Register", "User name", std::pair{"Ann", "Anna"}},
                                               {"Settings", "HTTPS port", {"8444", "8445"}}}) {
        Bridge::sendCommand("script:openapplication(alpha)");
        settle();
        script("util.execScript('script:gohome')");
        settle();
        for (const auto& [value, choice, left] :
             {std::tuple{values.first, "Cancel", 1U}, {values.second, "OK", 0U}}) {
            go({entry});
            fill(field, value);
            go({"Save", choice});
            EXPECT_EQ(Bridge().getOpenedApps().size(), left) << entry;
        }
    }
}

TEST_F(MenuShell, AnAppsListOfDownloadsLeavesTheClientsOwnInItsPlace) {
    for (const bool isTablet : {false, true}) {
        isTablet ? launchTablet() : launchConnected();
        removeShippedApps();
        addApp("Alpha");
        const auto leaveFor = [this](const char* command) {
            script(std::string("util.execScript('script:") + command + "')");
            settle();
        };
        go({"Enter", "Alpha"});
        leaveFor("gohome");
        isTablet ? go({"Downloads"}) : go({"More", "Download"});
        EXPECT_TRUE(shows("No downloads"));
        command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
        settle();
        leaveFor("godownload");
        EXPECT_TRUE(shows("No downloads"));
        write("data/download/new.txt", "new");
        go({"Back"});
        EXPECT_EQ(paintedTexts(), "Inside Alpha");
        leaveFor("gohome");
        EXPECT_TRUE(shows("new.txt"));
        NSFileManager::removeItem(file("data/download/new.txt"));
    }
}

TEST_F(MenuShell, AnAppInFrontLeavesThePanelsAsTheUserHadThem) {
    const auto visitAlpha = [this] {
        command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
        settle();
        go({"Inside Alpha"});
    };
    launchTablet(true);
    removeShippedApps();
    addApp("Alpha");
    go({"Downloads", "Downloaded"});
    write("data/download/new.txt", "new");
    visitAlpha();
    EXPECT_TRUE(shows("new.txt"));

    launchTablet();
    go({"Enter", "Settings", "Advanced settings", "Days to keep cached files"});
    for (const char* key : {"Down", "Return"}) Display::main().pressKey(key);
    wait();
    visitAlpha();
    EXPECT_TRUE(shows("Days to keep cached files | 7")) << "not saved yet";
    go({"Save"});
    EXPECT_EQ(stored("savecacheDays"), "7");
}

TEST_F(MenuShell, WhatWasTypedIntoAPanelGoesWhenTheUserClosesItAndNotWhenAMessageComes) {
    for (const bool isDesktop : {false, true}) {
        launchTablet(isDesktop);
        if (!isDesktop) go({"Enter"});
        const auto close = [&](const std::string& content) {
            for (int taps = 0; taps < 2 && shows(content); ++taps) {  // the first may only take the keyboard
                isDesktop ? touch(100, 120) : touch(900, 700);
                settle();
            }
            EXPECT_FALSE(shows(content));
        };
        for (const auto& [entry, field] : {std::pair("Settings", "Address"), {"Register", "User name"}}) {
            SCOPED_TRACE(entry);
            go({entry});
            fill(field, "abandoned");
            Bridge().pushInfoResponse();
            settle();
            close("No messages");
            go({entry});
            EXPECT_TRUE(shows("abandoned"));
            close("abandoned");
            go({entry});
            EXPECT_TRUE(shows(field));
            EXPECT_FALSE(shows("abandoned"));
            close(field);
        }
    }
}

TEST_F(MenuShell, WhoHasTheListOfMessagesInFrontIsNeitherAskedNorShownTheirNumber) {
    UIApplication& icon = UIApplication::sharedApplication();
    const auto isAskedAboutANewOne = [&] {
        Notifications::shared().receive(PropertyList::dictionary({{"aps", "text"}}));
        settle();
        return shows("Read it now?");
    };
    for (const bool isDesktop : {false, true}) {
        SCOPED_TRACE(isDesktop);
        launchTablet(isDesktop);
        if (!isDesktop) go({"Enter"});
        for (int time = 0; time < 2; ++time) {
            icon.setApplicationIconBadgeNumber(2);
            go({"Messages"});
            EXPECT_EQ(icon.applicationIconBadgeNumber(), 0) << time;
            EXPECT_FALSE(isAskedAboutANewOne());
            isDesktop ? touch(100, 120) : touch(900, 700);
            settle();
            EXPECT_TRUE(isAskedAboutANewOne());
            go({"Cancel"});
        }
        addApp("Alpha");
        command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
        icon.setApplicationIconBadgeNumber(2);
        Bridge().pushInfoResponse();  // as after a message that a page has opened
        settle();
        EXPECT_EQ(icon.applicationIconBadgeNumber(), 0);
    }
}

TEST_F(MenuShell, TheDesktopsListOfOpenAppsHasTheOneThatWasInFront) {
    launchTablet(true);
    removeShippedApps();
    addApp("Alpha");
    go({"Open apps"});
    EXPECT_TRUE(shows("No app is open"));
    command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
    settle();
    script("util.execScript('script:gohome')");
    settle();
    EXPECT_TRUE(shows("Open apps"));
    EXPECT_FALSE(shows("No app is open"));
}

TEST_F(MenuShell, AQuestionOfAnAppBehindSaysWhoseItIs) {
    launchTablet(true);
    removeShippedApps();
    for (const char* name : {"Alpha", "Beta"}) addApp(name);
    const auto visit = [this](const std::string& app) {
        command(R"({"do":"open","app":")" + app + R"(","page":"res:index.xhtml"})");
        settle();
    };
    visit("alpha");
    script("setTimeout(function () { confirm('Delete it?', close) }, 3000)");
    visit("beta");
    wait(4000);
    EXPECT_TRUE(shows("Alpha | Delete it?"));
}

TEST_F(MenuShell, AnAppsDownloadBringsItsListOverNoOtherApp) {
    launchConnected();
    removeShippedApps();
    for (const char* name : {"Alpha", "Beta"}) addApp(name);
    server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .pace = 20});
    go({"Enter", "Alpha"});
    script("open('download@http://demo/recipes.txt')");
    ASSERT_TRUE(comes([] { return bool(shows("B/1.0KB")); }));
    command(R"({"do":"open","app":"beta","page":"res:index.xhtml"})");
    int turns = 0;
    comes([&] { return ++turns > 100; });  // its bytes go on arriving
    EXPECT_EQ(paintedTexts(), "Inside Beta");
    tap("Inside Beta");
    wait(1000);
    EXPECT_TRUE(shows("recipes.txt"));
}

TEST_F(MenuShell, ThePanelOfDownloadsOpensWithWhatIsUnderWay) {
    launchTablet();
    removeShippedApps();
    addApp("Alpha");
    server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .pace = 20});
    go({"Enter", "Downloads"});
    EXPECT_TRUE(shows("Files that you download")) << "nothing is";
    touch(900, 700);
    wait();
    go({"Alpha"});
    script("open('download@http://demo/recipes.txt')");
    ASSERT_TRUE(comes([] { return bool(shows("B/1.0KB")); }));
    tap("Back");
    script("util.execScript('script:gohome')");
    ASSERT_TRUE(comes([] { return bool(shows("Downloads")); })) << paintedTexts();
    tap("Downloads");
    EXPECT_TRUE(shows("recipes.txt"));
}

TEST_F(MenuShell, TheWayBackFromTheListTakesOpenDetailsAlong) {
    launchTablet();
    removeShippedApps();
    go({"Enter", "Get apps", "Not installed", "Weather", "Details"});
    touch(135, 42);  // the list's "Back"; the details have one too
    wait();
    EXPECT_FALSE(shows("App details"));
    EXPECT_FALSE(shows("App manager"));
}

TEST_F(MenuShell, TheDemoCentreHasItsOwnServerAndAShortMenu) {
    launchTablet();
    go({"Demo centre"});
    EXPECT_EQ(Global::getGlobal()->getNetWorkSetingType(), NetWorkSettingDemoCentre);
    EXPECT_FALSE(shows("Settings"));
    go({"Back"});
    EXPECT_EQ(Global::getGlobal()->getNetWorkSetingType(), NetWorkSettingOwnServer);
    go({"Enter"});
    EXPECT_EQ(Global::getGlobal()->getNetWorkSetingType(), NetWorkSettingOwnServer);
    EXPECT_TRUE(shows("Settings"));
}

TEST_F(MenuShell, AStartAppOpensDirectlyAndLeavesTheShellUncovered) {
    launchTablet();
    addApp("Solo");
    configure("home", "solo");
    for (const bool desktop : {false, true}) {
        launchTablet(desktop);
        EXPECT_EQ(paintedTexts(), "Inside Solo");
        script("open('script:exitapp')");
        settle();
        EXPECT_TRUE(shows(desktop ? "Control panel" : "Enter"));
    }
}
