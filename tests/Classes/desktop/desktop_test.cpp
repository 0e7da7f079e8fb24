// The tablet's desktop with its tiles, its calendar and its control panel.
#include "Classes/PhoneClient.h"
#include "Classes/bridge/Bridge.h"
#include "Classes/desktop/DesktopViewController.h"
#include "Classes/desktop/LunarText.h"
#include "conn/ServerSettings.h"
#include "event/Alerts.h"
#include "platform/loop/NSNotificationCenter.h"
#include "view/screens/Screens.h"

TEST(Lunar, DatesComeFromTheTableAndAfterItsEndFromTheComputedCalendar) {
    const struct {
        int year, month, day;
        const char* text;
    } days[] = {{1921, 2, 7, "庚申年腊月三十"},   {1921, 2, 8, "辛酉年正月初一"},
                {2012, 2, 29, "壬辰年二月初八"},  {2012, 3, 1, "壬辰年二月初九"},
                {2014, 8, 29, "甲午年八月初五"},  {2014, 11, 20, "甲午年闰九月廿八"},
                {2021, 1, 1, "庚子年十一月十八"}, {2021, 2, 11, "庚子年腊月三十"},
                {2021, 2, 12, "辛丑年正月初一"},  {2023, 4, 10, "癸卯年闰二月二十"},
                {2024, 2, 19, "甲辰年正月初十"},  {2027, 2, 6, "丁未年正月初一"},
                {2030, 2, 3, "庚戌年正月初一"},   {2060, 2, 2, "庚辰年正月初一"}};
    for (const auto& one : days)
        EXPECT_EQ(lunarText(one.year, one.month, one.day), std::string("农历") + one.text);
}

class Desktop : public PhoneClient {
  public:
    /// With only these apps, by name and version.
    void launchWith(std::initializer_list<std::pair<const char*, const char*>> apps,
                    const char* language = "") {
        LaunchArguments options;
        options.tablet = options.desktop = true;
        options.language = language;
        launchConnected(options);
        removeShippedApps();
        for (const auto& [name, version] : apps) addApp(name, version);
        DesktopViewController::getInstance()->loadAppContainer();
    }
    void pressFirstTile() {
        command(R"({"do":"press","x":100,"y":520,"ms":900})");
        settle();
    }
    std::string lastOpened() {
        const JsonNode answer = command(R"({"do":"opened"})");
        const auto& opened = answer.find("opened")->children;
        return opened.empty() ? "" : opened.back().text;
    }
    static bool isOnItsSide() {
        return UIInterfaceOrientationMaskLandscape & 1u << Bridge().getDeviceOrientation();
    }
    void leavePanel() {
        touch(100, 120);
        settle();
    }
};

TEST_F(Desktop, TheCalendarTurnsOverAtMidnight) {
    launchWith({}, "zh");
    feed("date", R"("2014-08-28T23:59:58")");
    wait();
    EXPECT_TRUE(shows("星期四"));
    wait(2000);
    for (const char* text : {"星期五", "2014年8月", "农历甲午年八月初五"}) EXPECT_TRUE(shows(text));

    launchWith({}, "en");
    feed("date", R"("2014-12-29T12:00:00")");
    wait(1000);
    EXPECT_TRUE(shows("2014 year Dec"));
}

TEST_F(Desktop, TilesAreRemovedAfterALongTouchUntilAShakeEndsIt) {
    launchWith({{"Alpha", "1.0"}, {"Beta", "1.0"}});
    pressFirstTile();
    touch(222, 490);  // its mark
    settle();
    go({"Cancel"});
    EXPECT_TRUE(shows("Alpha"));
    touch(222, 490);
    settle();
    go({"OK"});
    EXPECT_EQ(read("apps/alpha/config.xml"), "");
    EXPECT_FALSE(shows("Alpha"));
    EXPECT_TRUE(shows("Done"));

    command(R"({"do":"shake"})");
    wait();
    EXPECT_FALSE(shows("Done"));
    touch(222, 490);
    settle();
    EXPECT_TRUE(shows("Inside Beta"));
}

TEST_F(Desktop, TheFirstTileThatIsSeenStaysSoWhenTheTabletIsTurned) {
    launchWith({});
    for (char name = 'A'; name <= 'R'; ++name) addApp(std::string("Tile ") + name, "1.0");
    DesktopViewController::getInstance()->loadAppContainer();
    const auto first = [this] {
        wait();
        const auto texts = screenTexts();
        const auto tile = std::ranges::find_if(texts, [](const PaintedText& one) {
            return one.text.starts_with("Tile ") && one.frame.right() > 0;
        });
        return tile == texts.end() ? "" : tile->text + " " + std::to_string(int(tile->frame.origin.x));
    };
    command(R"({"do":"drag","from":[600,600],"to":[100,600],"ms":300})");
    settle();
    const std::string before = first();
    EXPECT_TRUE(before.starts_with("Tile F")) << before;
    command(R"({"do":"rotate","to":"portrait"})");
    EXPECT_TRUE(first().starts_with("Tile D")) << "the row with it: " << first();
    command(R"({"do":"rotate","to":"landscape"})");
    EXPECT_EQ(first(), before);
}

TEST_F(Desktop, TheListOfAppsAndTheTilesFollowWhatIsInstalledUpdatedAndRemoved) {
    launchWith({{"Notes", "0.9"}, {"Own", "3.0"}});
    EXPECT_FALSE(shows("On this device")) << "the server hasn't said yet what it offers";
    go({"Notes"});
    send("script:gohome");
    go({"Add apps", "Weather"});
    go({"Install"});
    settle();
    EXPECT_TRUE(shows("Installed version")) << "the details are filled anew";
    go({"Back"});
    for (const char* section : {"Updates", "On this device"}) EXPECT_TRUE(shows(section));
    go({"Update", "Update"});  // the rows' buttons, which lie in front of the menu's entry
    settle();
    EXPECT_FALSE(shows("Updates"));
    leavePanel();
    go({"Notes"});
    EXPECT_FALSE(shows("Inside Notes")) << "it was open, and starts anew with its new pages";
    send("script:gohome");
    EXPECT_TRUE(shows("On this device")) << "the mark of Own";

    go({"Apps", "Own", "Remove", "OK"});
    settle();
    EXPECT_TRUE(shows("App manager"));
    EXPECT_FALSE(shows("Own"));
    leavePanel();
    EXPECT_TRUE(shows("Notes | Weather"));

    go({"Apps", "Remove", "OK"});  // the button of the last row
    settle();
    EXPECT_EQ(read("apps/weather/config.xml"), "");
    EXPECT_FALSE(shows("Weather"));

    leavePanel();
    for (const std::string& address : {std::string("http://127.0.0.1:9"), server.address()}) {
        EXPECT_EQ(ServerSettings::apply({{"ip", address}}).fault, "");
        DesktopViewController::getInstance()->loadAppContainer();
    }
    EXPECT_FALSE(shows("On this device")) << "back at its server, which hasn't said anew what it offers";
}

TEST_F(Desktop, APackageThatCannotBeUnpackedIsNoSuccess) {
    launchWith({});
    go({"Add apps", "Weather"});
    server.addRule({.when = {{"cmd", "GETAPP"}}, .body = "no archive"});
    struct : Weakable {
    } observer;
    NSNotificationCenter::defaultCenter().addObserver(&observer, AppNotice::Installed,
                                                      [](const NSNotification&) { ADD_FAILURE(); });
    tap("Install");
    EXPECT_TRUE(comes([] { return bool(shows("could not be installed")); })) << paintedTexts();
    settle();
    alert();
    EXPECT_FALSE(shows("Installed version"));
}

TEST_F(Desktop, WithoutTheServerTheInstalledAppsAreListedAsOffline) {
    launchWith({{"Notes", "1.0"}});
    standin::Rule broken;
    broken.cut = 40;
    server.addRule(broken);
    go({"Apps"});
    alert();
    EXPECT_TRUE(shows("Version:1.0 · On this device"));
    go({"Not installed"});
    server.reset();
    go({"Try again"});
    EXPECT_TRUE(shows("Canteen"));
}

TEST_F(Desktop, EveryTabShowsItsScreenEitherWayUpAndASwipeClosesThePanel) {
    launchWith({});
    addMessage("1", "Hello there");
    for (const char* way : {"landscape", "portrait"}) {
        for (const auto& [tab, content] : {std::pair("Downloads", "No downloads"),
                                           {"Register", "Enterprise code"},
                                           {"Messages", "Hello there"},
                                           {"Update", "5.4.0.0"},
                                           {"Help", "server"},
                                           {"About", "IMSI"}}) {
            go({tab});
            EXPECT_TRUE(shows(content)) << way;
        }
        command(R"({"do":"rotate","to":"portrait"})");
        wait();
    }
    command(R"({"do":"drag","from":[368,335],"to":[398,340],"ms":200})");  // a tap that slips
    wait();
    EXPECT_TRUE(shows("server"));
    command(R"({"do":"drag","from":[360,800],"to":[420,800],"ms":200})");
    wait();
    EXPECT_FALSE(shows("server"));
    Bridge().pushInfoResponse();
    wait();
    EXPECT_TRUE(shows("Hello there"));
}

TEST_F(Desktop, SettingsStayWhileAValueIsWrongAndEmptyFieldsGetTheUsualOnes) {
    launchWith({});
    command(R"({"do":"rotate","to":"portrait"})");
    go({"Settings"});
    fill("Port", "99999");
    go({"Save"});
    EXPECT_TRUE(shows("HTTPS port"));
    fill("Port", "81");
    Bridge().pushInfoResponse();
    settle();
    leavePanel();
    go({"Settings"});  // what isn't saved yet is still there
    for (const char* caption : {"HTTPS port", "Days to keep cached files"}) fill(caption, " ");
    go({"Save"});
    EXPECT_FALSE(shows("HTTPS port"));
    EXPECT_EQ(stored("Http port") + " " + stored("Http sslport") + " " + stored("savecacheDays"),
              "81 8443 3");
    go({"Settings"});
    fill("Port", "8282");
    leavePanel();
    go({"Settings"});
    EXPECT_TRUE(shows("HTTPS port"));
    EXPECT_FALSE(shows("8282")) << "the user has closed it";
}

TEST_F(Desktop, AnOpenAppIsBroughtBackAndClosedInTheSwitcher) {
    launchWith({{"Alpha", "1.0"}});
    go({"Alpha"});
    send("script:gohome");
    go({"Open apps", "Alpha"});
    EXPECT_TRUE(shows("Inside Alpha"));
    EXPECT_EQ(WinManagerModule::instance()->getActiveWindow()->pages->length(), 1);
    send("script:gohome");
    go({"Open apps"});
    touch(605, 108);  // the mark of its card
    settle();
    EXPECT_TRUE(shows("No app is open"));
    EXPECT_TRUE(WinManagerModule::instance()->getWindows().isEmpty());
}

TEST_F(Desktop, ADownloadIsPausedTakenUpAgainAndDeletedInThePanel) {
    launchWith({{"Alpha", "1.0"}});
    standin::Rule slow;
    slow.when = {{"cmd", "DOWNLOAD"}};
    slow.pace = 20;
    server.addRule(slow);
    go({"Alpha"});
    script("open('download@http://demo/recipes.txt')");
    ASSERT_TRUE(comes([] { return bool(shows("B/1.0KB")); }));
    wait();
    go({"Cancel", "Back", "Inside Alpha", "Control panel", "Downloads"});
    Bridge().downloadComplete();  // of another one
    EXPECT_TRUE(shows("Paused"));
    tap("Resume");
    ASSERT_TRUE(comes([this] { return server.requests("DOWNLOAD").size() == 2; }));
    go({"Pause"});
    standin::Rule refusal;
    refusal.when = slow.when;
    refusal.headers = {{"Content-Type", "text/xml"}, {"Content-Disposition", ""}};
    refusal.body = "<fault><faultcode>12</faultcode><faultstring>Withdrawn</faultstring></fault>";
    server.reset();
    server.addRule(refusal);
    go({"Resume", "OK"});
    EXPECT_TRUE(shows("Paused"));
    server.reset();
    go({"Resume"});
    EXPECT_TRUE(shows("recipes.txt | 1.0KB"));
    go({"Edit", "Delete", "OK"});
    EXPECT_EQ(read("data/download/recipes.txt"), "");
}

TEST_F(Desktop, ThePanelRegistersClearsTheCacheOpensAFileAndOffersTheUpdate) {
    write("data/download/notes.txt", "Buy some tea");
    launchWith({});
    go({"Register"});
    fill("Enterprise code", "acme");
    go({"Help", "Register", "Save"});
    EXPECT_EQ(stored("ec"), "acme");

    go({"Downloads", "Downloaded", "notes.txt"});
    EXPECT_TRUE(lastOpened().ends_with("/notes.txt"));

    go({"Settings"});
    tap("Clear the cache");
    EXPECT_TRUE(shows("Cache cleared"));
    settle();

    touch(390, 355);  // the menu's entry: other things have its word too
    settle();
    go({"Update", "OK"});
    EXPECT_TRUE(lastOpened().ends_with("/newclient.txt"));
}

TEST_F(Desktop, MessagesComeOverAnAppAndTurnWithTheDevice) {
    launchWith({{"Alpha", "1.0"}});
    addMessage("1", "Hello there");
    go({"Alpha"});
    Bridge().pushInfoResponse();
    settle();
    for (const char* way : {"portrait", "landscape"})
        command(std::string(R"({"do":"rotate","to":")") + way + "\"}");
    wait();
    EXPECT_TRUE(shows("Hello there"));
    EXPECT_TRUE(isOnItsSide());
    go({"Back"});
    EXPECT_TRUE(shows("Inside Alpha"));
    EXPECT_FALSE(isOnItsSide()) << "the app only stands upright";
}

TEST_F(Desktop, AListOfMessagesThatWasScrolledDownKeepsWhatIsSeen) {
    launchWith({{"Alpha", "1.0"}});
    for (int number = 10; number < 30; ++number)
        addMessage(std::to_string(number).c_str(), "News " + std::to_string(number));
    go({"Alpha"});
    Bridge().pushInfoResponse();
    settle();
    command(R"({"do":"drag","from":[400,600],"to":[400,290],"ms":300})");
    settle();
    const std::string seen = paintedTexts();
    EXPECT_FALSE(shows("News 29"));
    addMessage("30", "News 30, with a title of several lines: " + std::string(300, 'x'));
    Bridge().pushInfoResponse();
    settle();
    EXPECT_EQ(paintedTexts(), seen);
}

TEST_F(Desktop, ThePanelsRowsAndBoxesFollowWhenTheTabletIsTurned) {
    launchWith({});
    addApp("Notes", "1.0", "<date>2024-06-01</date>");
    go({"Apps"});
    Bridge::showProcessDialog(Bridge::Dialog::Text, "Just a moment");
    wait();
    command(R"({"do":"rotate","to":"portrait"})");
    wait();
    EXPECT_TRUE(shows("2024-06-01"));  // the date, under a line that is longer than the narrow row
    const auto texts = screenTexts();
    const auto box = std::ranges::find(texts, "Just a moment", &PaintedText::text);
    ASSERT_NE(box, texts.end());
    EXPECT_NEAR(box->frame.center().x, 768 - 354 / 2, 2);
}

TEST_F(Desktop, ServicesOfTheDeviceStandTheirOwnWayUpAndTheDesktopAsBefore) {
    launchWith({{"Notes", "1.0"}});
    feed("network", R"("wifi")");
    for (const char* held : {"portrait", "landscape"}) {
        command(std::string(R"({"do":"rotate","to":")") + held + "\"}");
        wait();
        const bool before = isOnItsSide();
        for (const auto& [screen, liesDown] : {std::pair(ScreenId::PeoplePicker, false),
                                               {ScreenId::WifiTransfer, true},
                                               {ScreenId::NativeStore, true}}) {
            const auto shown = Screens::make(screen);
            DesktopViewController::getInstance()->presentViewController(shown, false);
            settle();
            EXPECT_EQ(isOnItsSide(), liesDown) << int(screen) << held;
            shown->dismissViewControllerAnimated(false);
            settle();
            EXPECT_EQ(isOnItsSide(), before) << int(screen) << held;
        }
        go({"Notes"});  // which only stands upright
        script("open('script:gohome')");
        settle();
        EXPECT_EQ(isOnItsSide(), before) << held;
    }
}

TEST_F(Desktop, AQuestionOverTheStoreStandsInTheMiddle) {
    launchWith({{"Notes", "1.0"}});
    go({"Notes"});
    script("util.openAdminSelectedAppUI()");
    settle();
    EXPECT_TRUE(isOnItsSide());
    Utils::showAlertTexts(AlertPlain, "common.tip", "http.readurlfail");
    settle();
    const auto texts = screenTexts();
    const auto button = std::ranges::find(texts, "OK", &PaintedText::text);
    ASSERT_NE(button, texts.end());
    EXPECT_NEAR(button->frame.center().x, 1024 / 2, 2);
}

TEST_F(Desktop, WhatIsPresentedOverItHasAWayBack) {
    launchWith({{"Alpha", "1.0"}});
    const auto desktop = DesktopViewController::getInstance();
    desktop->showApplicationListView();
    settle();
    go({"Not installed", "Weather", "Install"});
    settle();
    go({"Back", "Back"});
    EXPECT_FALSE(desktop->presentedViewController());
    EXPECT_TRUE(shows("Alpha | Weather"));

    desktop->basePageManagement().showSettingView();
    settle();
    go({"Save"});
    EXPECT_FALSE(desktop->presentedViewController());
    EXPECT_TRUE(isOnItsSide());
}

TEST_F(Desktop, TheConnectingWheelTakesTheTouchesUntilItIsClosed) {
    launchWith({{"Alpha", "1.0"}});
    const auto desktop = DesktopViewController::getInstance();
    for (int i = 0; i < 2; ++i) desktop->bridge().processShowConnectingDialog();
    wait();
    touch(100, 520);
    settle();
    EXPECT_FALSE(shows("Inside Alpha"));
    const UIView& closer = *desktop->view()->subviews().back()->subviews().back();
    const CGPoint middle = closer.convertPointToView(closer.bounds().center(), nullptr);
    touch(static_cast<int>(middle.x), static_cast<int>(middle.y));
    wait();
    touch(100, 520);
    settle();
    EXPECT_TRUE(shows("Inside Alpha"));
}
