// The management screens as a phone shows them: apps, downloads, messages, settings, registration, about.
#include "Classes/PhoneClient.h"
#include "Classes/bridge/Bridge.h"
#include "Classes/manage/about/UpgradeController.h"
#include "Classes/manage/apps/AppDetailCell.h"
#include "conn/ServerSettings.h"
#include "kestclient/KestClientMain.h"
#include "os/zip/Gzip.h"
#include "platform/device/UIApplication.h"
#include "view/download/DownLoadManager.h"
#include "view/screens/ScreenUtils.h"

class Manage : public PhoneClient {
  public:
    void rule(const char* cmd, const std::function<void(standin::Rule&)>& change) {
        standin::Rule one;
        one.when = {{"cmd", cmd}};
        change(one);
        server.addRule(one);
    }
    void present(const std::shared_ptr<UIViewController>& screen) {
        Utils::presentViewController(Bridge().getCurrentActiveViewController(), screen, false);
        settle();
    }
};

// ---- Apps

TEST_F(Manage, AnAppMovesBetweenTheListsAsItIsInstalledUpdatedAndRemoved) {
    launchConnected();
    removeShippedApps();
    go({"Enter", "Get apps"});
    const JRef<Bridge*> another = new Bridge();
    another->processAppListRequest();  // a second answer adds nothing
    settle();
    EXPECT_TRUE(shows("Canteen | Version:1.0"));
    EXPECT_EQ(paintedTexts().find("Canteen"), paintedTexts().rfind("Canteen"));

    go({"Weather", "Details", "Install", "OK"});
    settle();
    EXPECT_TRUE(shows("App manager")) << "the details have closed";
    EXPECT_FALSE(shows("Weather | Version"));
    go({"Done"});
    EXPECT_TRUE(shows("Weather | V1.0"));

    DataBase kept;  // what the user has typed into the app
    ASSERT_TRUE(kept.open(newString("weather.db3"), true));
    kept.executeUpdate("create table towns(name)");
    kept.close();
    go({"Apps", "Version:1.0"});
    EXPECT_TRUE(shows("Update | Remove | Details"));
    go({"Details"});
    EXPECT_TRUE(shows("Installed version | 1.0 | Version on the server | 2.0"));
    go({"Update", "OK"});
    settle();
    go({"Version:2.0"});
    EXPECT_TRUE(shows("Installed | Remove | Details"));
    ASSERT_TRUE(kept.open(newString("weather.db3"), true));
    EXPECT_TRUE(kept.isTableExit(newString("towns"))) << "an update leaves it alone";
    kept.close();

    go({"Remove", "OK"});
    settle();
    EXPECT_TRUE(shows("No apps yet"));
    go({"Not installed"});
    EXPECT_TRUE(shows("Weather | Version:2.0"));
}

TEST_F(Manage, TheActionsBelongToTheAppAboveThem) {
    launchConnected();
    removeShippedApps();
    addApp("Alpha", "1.1");
    addApp("Beta", "1.2");
    addApp("Notes", "9.0");
    go({"Enter", "Apps", "Version:1.1", "Version:9.0"});
    EXPECT_TRUE(shows("Sync | Remove | Details"));
    go({"Version:1.2", "Version:1.2"});
    EXPECT_FALSE(shows("Details"));
    go({"Version:1.1", "Version:1.2", "Remove", "OK"});
    settle();
    EXPECT_EQ(read("apps/beta/config.xml"), "");
    EXPECT_NE(read("apps/alpha/config.xml"), "");
}

TEST_F(Manage, AnActionIsNotRunWhenItIsGreyOrTheFingerSlidesOff) {
    launchConnected();
    removeShippedApps();
    addApp("Alpha", "1.1");
    go({"Enter", "Apps", "Version:1.1"});
    const std::string open = paintedTexts();
    touch(46, 214);  // "Installed"
    command(R"({"do":"drag","from":[138,214],"to":[46,214],"ms":900})");
    settle();
    EXPECT_EQ(paintedTexts(), open);
    touch(138, 214);
    settle();
    EXPECT_NE(alert().find("Alpha"), std::string::npos);
}

TEST_F(Manage, AListThatDoesNotComeSaysSoAndCanBeAskedForAgain) {
    launchConnected();
    go({"Enter"});
    const std::pair<std::function<void(standin::Rule&)>, const char*> mishaps[] = {
        {[](auto& one) { one.nonsense = true; }, "The server isn't responding."},
        {[](auto& one) { one.cut = 40; }, "The server isn't responding."},
        {[](auto& one) { one.status = 404; }, "find what was requested"},
        {[](auto& one) { one.body = "none"; }, "The list of apps"}};
    for (const auto& [mishap, reason] : mishaps) {
        rule("GETAPPLIST", mishap);
        go({"Apps"});
        alert();
        EXPECT_TRUE(shows("Postcards"));
        go({"Not installed"});
        EXPECT_TRUE(shows(reason)) << paintedTexts();
        server.reset();
        go({"Try again"});
        EXPECT_TRUE(shows("Canteen"));
        go({"Done"});
    }
}

TEST_F(Manage, TheCardOfAnAppHandsOverItsCommands) {
    struct Holder : UIViewController, AppDetailDelegate {
        void buttonDownWithHref(const std::string& href) override { commands += href + " "; }
        std::string commands;
    };
    launchConnected();
    const JRef<AppDataInfo*> app = new AppDataInfo();
    app->appId = app->name = newString("a@b");
    app->status = AppNeedsUpdate;
    const auto holder = std::make_shared<Holder>();
    const auto card = std::make_shared<AppDetailCell>(*app);
    card->delegateForDetail = holder.get();
    card->setFrame({0, 20, 320, card->getHeight(320)});
    holder->view()->addSubview(card);
    present(holder);
    go({"Update", "Remove"});
    EXPECT_EQ(holder->commands, "script:srvmng.update?id=a@b script:srvmng.remove?id=a@b ");
}

// ---- Downloads

TEST_F(Manage, ADownloadIsWatchedCancelledTakenUpAgainAndDeleted) {
    startConnected();
    rule("DOWNLOAD", [](auto& one) { one.pace = 20; });
    const std::string link = "open('download@http://demo/recipes.txt')";
    script(link);
    ASSERT_TRUE(comes([] { return bool(shows("B/1.0KB")); }));
    wait();
    go({"Cancel"});
    EXPECT_TRUE(shows("No downloads"));
    go({"Back"});

    server.reset();
    script(link);
    settle();
    EXPECT_TRUE(server.requests("DOWNLOAD").at(0)["range"].starts_with("bytes="));
    EXPECT_TRUE(shows("recipes.txt | 1.0KB"));
    EXPECT_EQ(read("data/download/recipes.txt"),
              NSFileManager::readFile(sourcePath("/tests/server/demo/files/recipes.txt")).view());
    go({"recipes.txt", "Delete", "OK"});
    EXPECT_TRUE(shows("No downloads"));
    EXPECT_EQ(read("data/download/recipes.txt"), "");
}

TEST_F(Manage, ADownloadOfUnknownLengthIsWatchedToo) {
    startConnected();
    const auto begin = [this](long cut) {
        server.reset();
        rule("DOWNLOAD", [cut](auto& one) {
            one.headers = {{"Content-Encoding", "gzip"}};  // the length is that of the encoded file
            one.body =
                gzipped(NSFileManager::readFile(sourcePath("/tests/server/demo/files/recipes.txt")).view());
            one.pace = 200, one.cut = cut;
        });
        script("open('download@http://demo/recipes.txt')");
        EXPECT_TRUE(comes([] { return bool(shows("0.1KB")); })) << paintedTexts();
    };
    begin(400);
    EXPECT_TRUE(comes([] { return bool(shows("OK")); }));
    wait();
    go({"OK"});
    EXPECT_TRUE(shows("No downloads")) << "it runs no longer";
    begin(-1);
    wait();
    go({"Cancel"});
    EXPECT_TRUE(shows("No downloads"));
}

TEST_F(Manage, ADownloadThatBreaksOffInTheBackgroundIsTold) {
    startConnected();
    rule("DOWNLOAD", [](auto& one) { one.pace = 100, one.cut = 400; });
    script("open('download@http://demo/recipes.txt')");
    ASSERT_TRUE(comes([] { return bool(shows("B/1.0KB")); }));
    wait(1000);
    tap("Back");
    EXPECT_TRUE(comes([] { return bool(shows("The server isn't responding.")); }));
    settle();
    EXPECT_FALSE(shows("The server isn't responding.")) << "it goes by itself";
}

TEST_F(Manage, AFileThatALinkHasLedToComesAlsoWhenItsAppHasClosed) {
    install("notes@acme", {{"index", "<body><a href='http://any.host/plan'>Plan</a></body>"}});
    launchConnected();
    rule("URLREQ", [](auto& one) {
        one.headers = {{"Content-Type", "application/pdf"},
                       {"Content-Disposition", "attachment; filename=plan.pdf"}};
        one.body = std::string(1024, 'a'), one.pace = 400;
    });
    open("notes@acme", "index");
    tap("Plan");
    ASSERT_TRUE(comes([] { return bool(shows("B/1.0KB")); }));
    wait(1000);
    tap("Back");
    wait(1000);
    script("close()");
    EXPECT_TRUE(comes([] { return read("data/download/plan.pdf") == std::string(1024, 'a'); }));
}

TEST_F(Manage, DownloadsAreTheFilesThatAreThere) {
    write("data/download/a.txt", "a");
    launchConnected();
    go({"Enter", "More", "Download"});
    EXPECT_TRUE(shows("a.txt"));
    go({"Back"});
    write("data/download/b.txt", "by Wi-Fi");
    NSFileManager::removeItem(root() + "/data/download/a.txt");
    go({"Download", "b.txt"});
    EXPECT_FALSE(shows("a.txt"));
    NSFileManager::removeItem(root() + "/data/download/b.txt");
    go({"Open"});
    EXPECT_EQ(alert(), "This file is no longer there.");
    EXPECT_TRUE(shows("No downloads"));
}

TEST_F(Manage, TheOpenListOfDownloadsFollowsScripts) {
    addApp("Alpha");
    launchConnected();
    command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
    send("script:godownload");
    settle();
    EXPECT_TRUE(shows("No downloads"));
    script("util.download('http://demo/recipes.txt', '', () => 0, () => 0, false)");
    settle();
    EXPECT_TRUE(shows("recipes.txt"));
    go({"recipes.txt"});
    script("util.download('http://demo/recipes.txt', 'sys:data/kept.txt', () => 0, () => 0, false)");
    settle();
    EXPECT_NE(read("data/kept.txt"), "");
    EXPECT_TRUE(shows("Open")) << "the list is the same";
    server.addRule({.when = {{"path", "/plan.txt"}}, .status = 200, .body = "Plan"});
    script("new DirectDownload({url: '" + server.address() + "/plan.txt', isBlock: false}).send()");
    settle();
    EXPECT_TRUE(shows("plan.txt"));
    script("util.clearDownload()");
    settle();
    EXPECT_TRUE(shows("No downloads"));
}

TEST_F(Manage, TheNameOfADownloadNeverLeadsOutOfItsFolder) {
    write("data/download/a.txt", "a");
    launchConnected();
    DownLoadManager::getInstance()->downloaded().at<DownLoadInfo*>(0)->name = newString("../sys/applist.xml");
    write("data/sys/applist.xml", "kept");
    go({"Enter", "More", "Download", "../sys/applist.xml"});
    const size_t opened = command(R"({"do":"opened"})").find("opened")->children.size();
    go({"Open"});
    EXPECT_NE(alert(), "");
    EXPECT_EQ(command(R"({"do":"opened"})").find("opened")->children.size(), opened);
    go({"Delete", "OK"});
    EXPECT_EQ(read("data/sys/applist.xml"), "kept");
}

TEST_F(Manage, TheDownloadsOfAnAppWearItsTheme) {
    write("data/download/a.txt", "a");
    startConnected();
    for (const auto& [key, value] : {std::pair("title-title", "My files"),
                                     {"title-background-color", "#102030"},
                                     {"background-color", "#405060"}})
        Global::getGlobal()->setDownloadDicWithKeyValue(newString(key), newString(value));
    send("script:godownload");
    EXPECT_TRUE(shows("My files"));
    EXPECT_EQ(screenColor({300, 30}) + screenColor({300, 150}), "#102030#405060");
    go({"Back"});
    Bridge().showDownloadView(true);
    settle();
    EXPECT_TRUE(shows("Downloads"));
    EXPECT_EQ(screenColor({300, 150}), "#FFFFFF");
    go({"Back"});

    // A picture in place of the word leads back too.
    Global::getGlobal()->setDownloadDicWithKeyValue(
        newString("title-icon"), newString(*NSBundle::mainBundle().pathForResource("load_close", "png")));
    send("script:godownload");
    EXPECT_FALSE(shows("Back"));
    touch(24, 42);
    settle();
    EXPECT_FALSE(shows("My files"));
}

// ---- Messages

TEST_F(Manage, MessagesBringTheirListForwardOnceAndAreClearedAfterAQuestion) {
    launchConnected();
    UIApplication::sharedApplication().setApplicationIconBadgeNumber(2);
    for (const char* number : {"1", "2"}) {
        addMessage(number, std::string("News ") + number);
        EngineBridge::current().pushInfoResponse();
        settle();
    }
    EXPECT_TRUE(shows("News 2 | 09:05  2013.05.07 | News 1"));
    EXPECT_EQ(UIApplication::sharedApplication().applicationIconBadgeNumber(), 0);
    go({"Clear"});
    go({"Cancel", "Clear", "OK"});
    EXPECT_FALSE(shows("News 1"));
    go({"Back"});
    EXPECT_TRUE(shows("Enter"));
}

TEST_F(Manage, TheOpenListOfMessagesFollowsScriptsAndTheDate) {
    addApp("Alpha");
    launchConnected();
    command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
    feed("date", R"("2013-05-07T17:00:00")");
    for (const char* number : {"1", "2", "3"}) addMessage(number, std::string("News ") + number);
    EngineBridge::current().pushInfoResponse();
    settle();
    EXPECT_TRUE(shows("News 3 | 09:05  Today | News 2"));
    script("for (const id of [3, 1]) util.deletePushInfo(id)");
    settle();
    EXPECT_TRUE(shows("Clear | News 2 | 09:05  Today"));
    EXPECT_FALSE(shows("News 1"));
    command(R"({"do":"background"})");
    feed("date", R"("2013-05-08T08:00:00")");
    command(R"({"do":"foreground"})");
    wait();
    EXPECT_TRUE(shows("News 2 | 09:05  Yesterday"));
}

TEST_F(Manage, ANewMessageIsSeenInAListThatWasScrolledDown) {
    addApp("Alpha");
    launchConnected();
    command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
    for (int number = 1; number < 9; ++number)
        addMessage(std::to_string(number).c_str(), "News " + std::to_string(number));
    for (const std::string newest : {"9", "10"}) {
        addMessage(newest.c_str(), "News " + newest);
        script("util.execScript('script:showpushlist')");
        settle();
        EXPECT_TRUE(shows(("News " + newest).c_str()));
        command(R"({"do":"drag","from":[160,430],"to":[160,100],"ms":300})");
        settle();
        EXPECT_FALSE(shows(("News " + newest).c_str()));
        script("open('res:index.xhtml')");  // as a message's own page
        settle();
    }
}

TEST_F(Manage, AListOfMessagesThatWasScrolledDownKeepsWhatIsSeen) {
    launchConnected();
    for (int number = 1; number < 12; ++number)
        addMessage(std::to_string(number).c_str(), "News " + std::to_string(number));
    EngineBridge::current().pushInfoResponse();
    settle();
    command(R"({"do":"drag","from":[160,400],"to":[160,210],"ms":300})");
    settle();
    const std::string seen = paintedTexts();
    EXPECT_FALSE(shows("News 11"));
    addMessage("12", "News 12");
    EngineBridge::current().pushInfoResponse();
    settle();
    EXPECT_EQ(paintedTexts(), seen);
}

TEST_F(Manage, APageOverAListStaysWhenTheListIsCalledAgain) {
    addApp("Alpha");
    write("apps/alpha/form.xhtml", "<body><input type='text' id='f'/></body>");
    launchConnected();
    command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
    for (const auto& [command, title] : {std::pair("util.execScript('script:showpushlist')", "Messages"),
                                         {"util.openBgServiceManagerUI()", "Background jobs"}}) {
        script(command);
        settle();
        script("open('res:form.xhtml')");  // as a message's own page
        settle();
        script("document.getElementById('f').value = 'Half a letter'");
        script(command);
        settle();
        EXPECT_TRUE(shows(title));
        go({"Back"});
        EXPECT_TRUE(shows("Half a letter"));
        script("close()");
        settle();
        EXPECT_EQ(paintedTexts(), "Inside Alpha");
    }
}

// ---- Settings and registration

TEST_F(Manage, TheServerIsSavedOnlyWithSaveAndTheScreenStaysWhileAValueIsWrong) {
    launchConnected();
    const std::string port = stored("Http port");
    go({"Settings"});
    fill("HTTPS port", "444");
    fill("Port", "99999");
    tap("Save");
    wait(500);
    EXPECT_TRUE(shows("The port must be a number"));
    EXPECT_TRUE(shows("444"));
    settle();
    go({"Back"});
    EXPECT_EQ(stored("Http port") + " " + stored("Http sslport"), port + " 8443");

    go({"Settings"});
    fill("HTTPS port", "444");
    go({"Advanced settings", "Days to keep cached files", "7 days"});
    tap("Save");
    wait(500);
    EXPECT_TRUE(shows("Saved"));
    EXPECT_EQ(stored("Http sslport") + " " + stored("savecacheDays"), "444 7");
}

TEST_F(Manage, WhoeverChangesTheServerTheNewOneIsAskedAndTheOldOneForgotten) {
    install("set@acme", {{"index", "<body/>"}});
    launchConnected();
    const std::string port = std::to_string(server.port());
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"the phone's screen",
         [&] {
             go({"Settings"});
             fill("Port", port);
             go({"Save"});
         }},
        {"a page",
         [&] {
             send("script:savesetting", {"ip", "127.0.0.1", "port", port, "sslport", "8443"});
         }},
        {"the control panel",
         [&] {
             std::string error;
             Bridge().processSaveSettingInfo({{"ip", "127.0.0.1"}, {"port", port}}, error);
         }},
        {"a program around the client",
         [&] { KestClientMain::getInstance()->setSeting({.ip = "127.0.0.1", .port = server.port()}); }},
        {"a script's own settings",
         [&] {
             open("set@acme", "index");
             script("s = new SettingInfo(); s.port = " + port + "; util.saveSetting(s)");
         }},
        {"a script that writes into those in force",
         [&] { script("s = util.getSetting(); s.port = " + port + "; util.saveSetting(s)"); }},
    };
    for (const auto& [who, change] : ways) {
        ServerSettings::apply({{"port", "1"}});
        settle();
        settings().bcshost_ = newString("platform.of.the.old.one");
        settings().serverKind_ = ServerKindAnnounced;
        settings().bcsport_ = 1;
        server.reset();
        change();
        settle();
        EXPECT_EQ(stored("Http port"), port) << who;
        EXPECT_EQ(settings().bcshost_->str(), "") << who;
        EXPECT_EQ(server.requests("QUERYLATESTCLIENT").size(), 1u) << who;
    }
}

TEST_F(Manage, AnimationsAreSavedAtOnceAndATipLeavesTheScreenAsItIs) {
    launchConnected();
    go({"Settings", "Advanced settings", "Zoom"});  // the lower of the two
    const auto animations = [] {
        return stored("openanimation") + " " + stored("closeanimation") + " " + stored("isanimation");
    };
    EXPECT_EQ(animations(), "slideleft zoom true");
    go({"Animate closing pages", "Animate opening pages"});
    EXPECT_EQ(animations(), "none none false");
    go({"Animate closing pages"});
    EXPECT_EQ(animations(), "none slideright true");

    go({"Clear the cache"});
    tap("OK");
    EXPECT_TRUE(shows(NSLocalizedString("dialog.box.successfully.cleans")));
    EXPECT_TRUE(shows("Advanced settings"));
}

TEST_F(Manage, TheSettingsFollowThoseOfAnAppThatWasInFront) {
    launchConnected();
    addApp("Alpha");
    go({"Settings"});
    command(R"({"do":"open","app":"alpha","page":"res:index.xhtml"})");
    settle();
    script("var info = util.getSetting(); info.ip = '127.0.0.2'; util.saveSetting(info)");
    script("close()");
    settle();
    EXPECT_TRUE(shows("127.0.0.2")) << "\"Save\" would bring the old one back";
}

TEST_F(Manage, TheReturnKeySavesTheRegistration) {
    launchConnected();
    go({"Enter", "More", "Register"});
    fill("Phone number", "12345 ");
    fill("User name", " Li Lei");
    command(R"({"do":"key","name":"Return"})");
    settle();
    EXPECT_EQ(stored("phone") + " " + stored("name"), "12345 Li Lei");
    EXPECT_EQ(server.requests("USERREGISTER").size(), 1u);
}

TEST_F(Manage, APhoneRegistersWithTheSameDetailsAgain) {  // the server may have forgotten them
    launchConnected();
    go({"Enter", "More", "Register"});
    fill("User name", "Li Lei");
    go({"Save"});
    server.reset();
    go({"Register", "Save"});
    EXPECT_EQ(server.requests("USERREGISTER").size(), 1u);
}

TEST_F(Manage, WhoRegistersGoesOnWithWhatHeHasWrittenInAnApp) {
    install("notes@acme", {{"index", "<body><input type='text' id='t'/></body>"}});
    launchConnected();
    open("notes@acme", "index");
    script("document.getElementById('t').value = 'half a report'");
    send("script:gohome");
    go({"Enter", "More", "Register"});
    fill("User name", "Li Lei");
    go({"Save", "Register", "Save"});  // for the first time, and again with the same details
    EXPECT_EQ(server.requests("USERREGISTER").size(), 2u);
    ASSERT_TRUE(WinManagerModule::instance()->switchToApp(newString("notes@acme")));
    EXPECT_EQ(script("document.getElementById('t').value"), "half a report");
}

TEST_F(Manage, WhoCorrectsHisNameIsAskedBeforeAnAppLosesWhatHeHasWritten) {
    install("notes@acme", {{"index", "<body><input type='text' id='t' value='a report'/></body>"}});
    launchConnected();
    go({"Enter", "More", "Register"});
    fill("User name", "Li Le");
    go({"Save"});
    open("notes@acme", "index");
    fill("a report", "half a report");
    for (const auto& [name, choice, left] :
         {std::tuple{"Li Lei", "Cancel", "half a report"}, {"Han Meimei", "OK", "a report"}}) {
        send("script:gohome");
        go({"Register"});
        fill("User name", name);
        go({"Save"});
        ASSERT_TRUE(WinManagerModule::instance()->switchToApp(newString("notes@acme")));
        settle();
        go({choice});
        EXPECT_EQ(script("document.getElementById('t').value"), left);
    }
}

TEST_F(Manage, WhoCorrectsHisFirstRegistrationGoesOnWithWhatHeHasWrittenInAnApp) {
    install("notes@acme", {{"index", "<body><input type='text' id='t'/></body>"}});
    launchConnected();
    open("notes@acme", "index");
    script("document.getElementById('t').value = 'half a report'");
    send("script:gohome");
    rule("USERREGISTER", [](standin::Rule& one) { one.status = 500, one.times = 1; });
    go({"Enter", "More", "Register"});
    fill("User name", "Li Le");
    go({"Save", "OK", "Register"});
    fill("User name", "Li Lei");
    go({"Save"});
    EXPECT_EQ(server.requests("USERREGISTER").size(), 2u);
    ASSERT_TRUE(WinManagerModule::instance()->switchToApp(newString("notes@acme")));
    EXPECT_EQ(script("document.getElementById('t').value"), "half a report");
}

// The server was away when he registered for the first time.
TEST_F(Manage, WhoRegistersAgainGoesOnWithWhatHeHasWrittenSince) {
    install("notes@acme", {{"index", "<body><input type='text' id='t'/></body>"}});
    launchConnected();
    open("notes@acme", "index");
    send("script:gohome");
    go({"Enter", "More", "Register"});
    fill("User name", "Li Lei");
    go({"Save"});
    rule("USERREGISTER", [](standin::Rule& one) { one.status = 500; });
    go({"Register"});
    fill("User name", "Han Meimei");
    go({"Save", "OK"});
    script("document.getElementById('t').value = 'half a report'");
    server.reset();
    go({"Register", "Save"});
    EXPECT_EQ(script("document.getElementById('t').value"), "half a report");
}

TEST_F(Manage, AnAppThatRegistersItsUserStartsNoOtherOneAnew) {
    install("login@acme", {{"index",
                            "<head><script>setTimeout(function () { util.setRegister(util.getRegister()); }, "
                            "5000)</script></head><body>Log in</body>"}});
    install("notes@acme", {{"index", "<body><input type='text' id='t'/></body>"}});
    launchConnected();
    open("login@acme", "index");
    open("notes@acme", "index");
    script("document.getElementById('t').value = 'half a report'");
    wait(5000);
    settle();
    EXPECT_FALSE(server.requests("USERREGISTER").empty());
    EXPECT_EQ(script("document.getElementById('t').value"), "half a report");
}

TEST_F(Manage, TheTabKeyGoesRoundTheFieldsOfAForm) {
    launchConnected();
    go({"Enter", "More", "Register"});
    for (const auto& [key, text] :
         {std::pair{"Tab", "1"}, {"Tab", "Li"}, {"Tab", "acme"}, {"Tab", "2"}, {"Backtab", "tea"}}) {
        command(std::string(R"({"do":"key","name":")") + key + "\"}");
        command(std::string(R"({"do":"type","text":")") + text + "\"}");
    }
    go({"Save"});
    EXPECT_EQ(stored("phone") + " " + stored("name") + " " + stored("ec"), "2 Li tea");
}

// ---- The client's own version

TEST_F(Manage, ANewerClientIsOfferedWhenTheUserAsks) {
    launchConnected();
    go({"About", "Check for updates"});
    EXPECT_TRUE(shows("5.4.0.0"));
    go({"OK"});
    const JsonNode opened = command(R"({"do":"opened"})");
    ASSERT_FALSE(opened.find("opened")->children.empty());
    EXPECT_TRUE(opened.find("opened")->children.back().text.ends_with("/newclient.txt"));
}

TEST_F(Manage, TheAboutScreenLeadsToTheMaker) {
    launchConnected();
    go({"About", "Website", "Community"});
    const JsonNode answer = command(R"({"do":"opened"})");
    const auto& opened = answer.find("opened")->children;
    ASSERT_GE(opened.size(), 2u);
    EXPECT_TRUE(opened[opened.size() - 2].text.ends_with("www.lumenwise.example"));
    EXPECT_NE(opened.back().text, opened[opened.size() - 2].text);
}

TEST_F(Manage, TheUpgradeScreenOfATabletTellsBothVersions) {
    LaunchArguments tablet;
    tablet.tablet = true;
    launchConnected(tablet);
    present(std::make_shared<UpgradeController>());
    EXPECT_TRUE(shows("Installed version | 5.3.1.0 | Latest version | 5.4.0.0"));
    EXPECT_EQ(alert(), "");
}
