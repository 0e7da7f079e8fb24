// The phone's start screen, its home screen with the two panels, and the demo centre.
#include "Classes/PhoneClient.h"
#include "conn/Faults.h"
#include "platform/screens/UIViewController.h"
#include "view/progress/ProgressManager.h"
#include "view/usage/UsageAgent.h"
#include "view/window/WinManagerModule.h"

using PhoneHome = PhoneClient;

TEST_F(PhoneHome, EveryScreenOfTheMenuLeadsBackToIt) {
    launchConnected();
    go({"Enter", "More"});
    for (const auto& [entry, content] : {std::pair("Download", "No downloads"),
                                         {"Message", "No messages"},
                                         {"Settings", "HTTPS port"},
                                         {"Register", "Enterprise code"},
                                         {"About", "Version:5."}}) {
        go({entry});
        EXPECT_TRUE(shows(content));
        go({"Back"});
        EXPECT_TRUE(shows("More options")) << entry;
    }
    touch(20, 300);  // what is left of the home screen
    wait();
    EXPECT_FALSE(shows("More options"));
    command(R"({"do":"drag","from":[40,200],"to":[260,200],"ms":120})");
    wait();
    EXPECT_TRUE(shows("App manager"));
    go({"Done", "More", "Back"});
    EXPECT_TRUE(shows("Demos"));
}

TEST_F(PhoneHome, ShowsUpToFiveAppsAsCardsAndMoreAsAList) {
    launchConnected();
    removeShippedApps();
    go({"Enter"});
    EXPECT_TRUE(shows("No apps yet"));
    for (int count = 1; count <= 6; ++count) {
        addApp("App" + std::to_string(count));
        go({"More", "Back", "Enter"});
        EXPECT_TRUE(shows(count <= 5 ? "App1 | V1.0 | Open" : "App1 | v1.0 | App2")) << count;
        go({"App1"});
        EXPECT_EQ(paintedTexts(), "Inside App1");
        go({"Inside App1"});
        EXPECT_TRUE(shows("Home"));
    }
}

TEST_F(PhoneHome, AnOpenAppShowsItsHomePageOverWhatIsHalfWritten) {
    launchConnected();
    removeShippedApps();
    addApp("Notes");
    go({"Enter", "Notes"});
    script("openData(\"<html><body><textarea name='a'>Half a sentence</textarea></body></html>\")");
    settle();
    for (const bool byLink : {false, true}) {
        send("script:gohome");
        byLink ? send("script:openapplication(notes)") : go({"Notes"});
        settle();
        EXPECT_EQ(paintedTexts(), "Inside Notes");
        go({"Inside Notes"});
        EXPECT_TRUE(shows("Half a sentence"));
    }
}

TEST_F(PhoneHome, AnAppThatHasNothingToShowIsNoEmptyScreen) {
    launchConnected();
    removeShippedApps();
    addApp("Notes");
    go({"Enter"});
    server.addRule({.body = "<fault><faultcode>7</faultcode><faultstring>No</faultstring></fault>"});
    for (const std::string action :
         {"<nextaction href='script:ok'/>",
          "<nextaction method='post' href='http://intranet/'/><input type='hidden' name='a' value='1'/>",
          ""}) {
        write("apps/notes/index.xhtml",
              "<html type='alert'><body><alert>" + action + "</alert></body></html>");
        go({"Notes"});
        if (action.find("post") != std::string::npos) go({"OK"});  // it has failed
        EXPECT_TRUE(shows(action.empty() ? "Page not found" : "V1.0")) << action;
    }
}

TEST_F(PhoneHome, ADoubleTapCountsOnce) {
    launchConnected();
    for (const int pause : {0, 120}) {
        touch(263, 365);  // Enter
        wait(pause);
        touch(263, 365);
        settle();
        ASSERT_TRUE(shows("Home"));
        go({"More", "Back"});
        EXPECT_TRUE(shows("Demos")) << pause;
    }
}

TEST_F(PhoneHome, StandsUprightAfterAnAppThatLayOnItsSide) {
    launchConnected();
    removeShippedApps();
    addApp("Wide", "1.0", "<access land=\"true\"/>");
    go({"Enter", "Wide"});
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    send("script:godownload");
    go({"Back"});
    EXPECT_NE(screenColor({400, 100}), "");
    go({"Inside Wide"});
    EXPECT_TRUE(shows("Home"));
    EXPECT_EQ(screenColor({400, 100}), "");
}

TEST_F(PhoneHome, AStartAppOpensDirectlyUnlessItIsGone) {
    launchConnected();
    addApp("Solo");
    configure("home", "solo");
    server.platform().takeStatistics();
    UsageAgent::getInstance().onEvent("sold", "", {"solo", ""}, "");
    launchConnected();
    EXPECT_EQ(paintedTexts(), "Inside Solo");
    EXPECT_EQ(std::ranges::count(server.requests(), "/uaaup", &standin::Request::path), 1);
    script("open('script:exitapp')");
    wait();
    go({"Enter", "Apps", "Not installed", "Notes", "Install", "OK"});
    settle();
    EXPECT_TRUE(shows("App manager")) << "another app's installation doesn't bring it back";

    NSFileManager::removeItem(file("apps/solo"));
    launchConnected();
    go({"Settings"});
    EXPECT_TRUE(shows("HTTPS port"));
}

TEST_F(PhoneHome, AStartAppAsksBeforeItIsLeft) {
    launchConnected();
    addApp("Solo");
    write("apps/solo/next.xhtml", "<html><head><title show=\"false\"/></head><body>Next</body></html>");
    configure("home", "solo");
    launchConnected();
    script("close()");
    wait();
    EXPECT_TRUE(shows("Demos")) << "the user has chosen it, and would find no way to choose another";

    PropertyList::dictionary({{"home", "Solo"}, {"Vantro_version", "99"}})
        .write(write("company/kestsetting.plist", ""));
    LaunchArguments options;
    options.bundle = file("company");
    launchConnected(options);
    for (const char* way : {"close()", "closeTopPage()", "open('script:close')"}) {
        script(way);
        wait();
        EXPECT_TRUE(shows("Inside Solo | ")) << way;
        go({"Cancel"});
    }
    // What the same script opens is no reason to ask.
    script("close(); open('res:next.xhtml')");
    wait();
    EXPECT_EQ(paintedTexts(), "Next");
    script("open('script:gosetting')");
    settle();
    EXPECT_TRUE(shows("HTTPS"));
    touch(20, 44);
    wait();
    EXPECT_EQ(paintedTexts(), "Next");

    NSBundle::mainBundle().setExtraFolder("");
    launchConnected();
    script("close()");
    wait();
    EXPECT_TRUE(shows("Do you want to close")) << "also where the company's folder can't be found";

    NSFileManager::removeItem(file("apps/solo/index.xhtml"));
    launchConnected();
    EXPECT_TRUE(shows("Page not found"));
    touch(20, 44);
    wait();
    EXPECT_TRUE(shows("Demos")) << "which lead to the next release";
}

// A server that is closed for the day, or the answer to a form that has closed itself.
TEST_F(PhoneHome, AStartAppWithNothingButAnAlertGivesWayToTheHomeScreen) {
    launchConnected();
    addApp("Solo");
    write("apps/solo/note.xhtml",
          "<html type=\"alert\"><body><alert title=\"Solo\"><msg>Closed today</msg></alert></body></html>");
    configure("home", "solo");
    launchConnected();
    script("open('res:note.xhtml'); setTimeout(close, 500)");
    wait(2000);
    EXPECT_TRUE(shows("Closed today"));
    go({"OK"});
    EXPECT_TRUE(shows("Demos"));
    EXPECT_FALSE(shows("Do you want to close"));
}

TEST_F(PhoneHome, AMessageIsReadOverWhateverIsBeingDone) {
    launchConnected();
    addApp("Solo");
    addMessage("11", "News");
    write("apps/solo/index.xhtml",
          "<html><head><title show=\"false\"/></head><body><input type=\"text\" id=\"f\" "
          "style=\"width:200\" value=\"Tea\"/></body></html>");
    open("solo", "../index");
    const auto picker = std::make_shared<UIViewController>();
    WinManagerModule::instance()->getNavigationController()->presentViewController(picker, false);
    script("open('script:showpushlist')");
    settle();
    EXPECT_TRUE(shows("News"));
    script("open('res:index.xhtml'); setTimeout(closeTopPage, 700)");  // pages come and go below
    wait(3000);
    go({"Back"});
    EXPECT_TRUE(picker->view()->window());
    picker->dismissViewControllerAnimated(false);
    EXPECT_EQ(paintedTexts(), "Tea");

    touch(100, 40);
    script("open('script:showpushlist')");
    settle();
    go({"Back"});
    command(R"({"do":"type","text":"s"})");
    EXPECT_NE(script("document.getElementById('f').value").find('s'), std::string::npos);
}

TEST_F(PhoneHome, AMessagesPageComesFromItsServerAlsoWhenNoAppIsOpen) {
    launchConnected();
    addApp("Solo");
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .delay = 2000,
                    .headers = {{"Content-Type", "application/uixml+xml"}},
                    .body = "<html><body>Offer</body></html>"});
    Utils::followNextAction(newString("http://demo/offer.xhtml"), newString("solo"));
    wait(700);
    EXPECT_FALSE(ProgressManager::getInstance()->isShow());
    settle();
    EXPECT_TRUE(shows("Offer"));
}

TEST_F(PhoneHome, AMessageThatLeadsToNoPageLeavesNoEmptyScreen) {
    launchConnected();
    addApp("Solo");
    for (const char* link : {"download:http://demo/plan.txt", "preview:http://demo/plan.doc", "tel:1"}) {
        Utils::followNextAction(newString(link), newString("solo"));
        settle();
        EXPECT_FALSE(paintedTexts().empty()) << link;
    }
}

TEST_F(PhoneHome, TheDemoCentreHasAppsOfItsOwn) {
    launchConnected();
    go({"Demos"});
    EXPECT_TRUE(shows("No apps yet"));
    go({"Get apps"});
    EXPECT_FALSE(shows("Weather"));
    go({"Dice", "Install", "OK"});
    settle();
    go({"Installed", "Dice", "Details"});
    EXPECT_TRUE(shows("Installed"));
    EXPECT_FALSE(shows("On this device"));
    go({"Back", "Back", "Dice", "Roll"});
    touch(20, 42);
    settle();
    EXPECT_TRUE(shows("Demo centre"));
    go({"Back", "Enter", "Apps"});
    EXPECT_EQ(Global::getGlobal()->getNetWorkSetingType(), NetWorkSettingOwnServer);
    EXPECT_FALSE(shows("Dice"));
    go({"Not installed"});
    EXPECT_TRUE(shows("Weather"));
}

TEST_F(PhoneHome, AClientInDemoModeOffersTheDemoAndTheSettings) {
    launchConnected();
    for (const bool isTablet : {false, true}) {
        configure("isdemo", "true");
        LaunchArguments options;
        options.tablet = isTablet;
        launchConnected(options);
        if (!isTablet) go({"Settings", "Back"});
        EXPECT_FALSE(shows("Enter"));
        server.reset();
        go({"Try the demo"});
        EXPECT_FALSE(server.requests().empty());
        EXPECT_TRUE(shows("Enter")) << "the start screen lies below";
    }
}
