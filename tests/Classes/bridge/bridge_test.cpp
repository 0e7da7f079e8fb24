// What screens ask of the engine through a bridge, and what they hear back.
#include "Classes/bridge/Bridge.h"

#include "Classes/PhoneClient.h"
#include "conn/Http.h"
#include "view/download/DownLoadManager.h"

class BridgeTest : public PhoneClient {
  public:
    struct Listener : Weakable, ApplicationManagementBridgeDelegate, DesktopManagementBridgeDelegate {
        void processAppListDictionary(const AppRecords& apps) override { heard += statesOf(apps); }
        void processAppListFailure(const std::string&) override { heard += "failed "; }
        void processLocalApplicationArray(const AppRecords& apps) override { heard += statesOf(apps); }
        static std::string statesOf(const AppRecords& apps) {
            std::string states;
            for (const auto& app : apps)
                states += app->appId->str() + ":" + std::to_string(app->status) + " ";
            return states;
        }
        std::string heard;
    };

    void SetUp() override {
        launchConnected();
        removeShippedApps();
        bridge->applicationManagementBridgeDelegate = &listener;
    }
    std::string heard() {
        settle();
        settle();
        return std::exchange(listener.heard, {});
    }

    Listener listener;
    JRef<Bridge*> bridge = new Bridge();
};

TEST_F(BridgeTest, AppsComeWithTheirStateWhichTheyKeepWithoutAServer) {
    LaunchArguments tablet;  // only there a bridge hears how an installation went
    tablet.tablet = true;
    launchConnected(tablet);
    removeShippedApps();
    addApp("Notes", "0.9");
    addApp("Weather", "7.0");
    addApp("Own");
    bridge->processAppListRequest();
    EXPECT_EQ(heard(), "notes:1 own:5 weather:3 canteen:2 ");

    bridge->processApplicationInstall("canteen");
    settle();
    bridge->processLocalAppListRequest();
    EXPECT_EQ(heard(), "canteen:4 notes:1 own:5 weather:3 ");

    standin::Rule broken;
    broken.cut = 50;
    server.addRule(broken);
    bridge->processAppListRequest();
    EXPECT_EQ(heard(), "failed canteen:4 notes:1 own:5 weather:3 ") << "as the server told last";
    bridge->desktopManagementBridgeDelegate = &listener;
    bridge->processLocalAppListRequest();
    EXPECT_EQ(heard(), "canteen:4 notes:1 own:5 weather:3 ");
}

TEST_F(BridgeTest, AppsAreEnteredListedClosedAndRemoved) {
    const auto opened = [this] {
        settle();
        std::string all;
        for (const OpenedApp& app : bridge->getOpenedApps()) all += app.appId + (app.isActive ? "* " : " ");
        return all;
    };
    for (const char* app : {"one", "two"}) {
        addApp(app);
        bridge->processEnterApplicationRequest(app);
        settle();
    }
    EXPECT_EQ(opened(), "one two* ");
    bridge->processEnterApplicationRequest("one");
    EXPECT_EQ(opened(), "two one* ");
    EXPECT_EQ(paintedTexts(), "Inside one");
    Http::getInstance()->openSessions.insert("one");
    bridge->closeApp("one");
    EXPECT_EQ(opened(), "two* ");
    EXPECT_EQ(asked("EXITAPP"), "one ");

    bridge->processApplicationUninstall("two");
    settle();
    EXPECT_NE(read("apps/two/config.xml"), "") << "not before the user has agreed";
    go({"OK"});
    EXPECT_EQ(opened(), "");
    EXPECT_EQ(read("apps/two/config.xml"), "");
    EXPECT_NE(read("apps/one/config.xml"), "");
}

TEST_F(BridgeTest, SettingsAreCheckedAndCountOnlyWhenTheyAreWritten) {
    const std::string range = "The port must be a number from 1 to 65535.";
    const std::string port = std::to_string(server.port());
    const std::pair<ServerSettings::Values, std::string> refused[] = {
        {{{"ip", ""}, {"port", "80"}}, "Please check the server's address."},
        {{{"ip", "127.0.0.1"}, {"port", "8o"}}, "The port must be a number."},
        {{{"ip", "127.0.0.1"}, {"port", "99999"}}, range},
        {{{"ip", "127.0.0.1"}, {"sslport", "0"}}, range},
        {{{"ip", "127.0.0.1"}, {"sslport", ""}, {"useHttps", "true"}}, "The HTTPS port must be a number."},
        {{{"ip", "127.0.0.1"}, {"savecachedays", "-1"}}, "Please enter a number of days."}};
    std::string error;
    for (const auto& [typed, reason] : refused) {
        EXPECT_FALSE(bridge->processSaveSettingInfo(typed, error));
        EXPECT_EQ(error, reason);
    }
    EXPECT_TRUE(
        bridge->processSaveSettingInfo({{"ip", "127.0.0.1"}, {"port", port}, {"savecachedays", "9"}}, error));
    EXPECT_EQ(stored("savecacheDays"), "9");

    NSFileManager::removeItem(file("data/sys/kestsetting.plist"));
    write("data/sys/kestsetting.plist/in the way", "");
    EXPECT_FALSE(bridge->processSaveSettingInfo({{"ip", "127.0.0.1"}, {"port", "81"}}, error));
    EXPECT_EQ(error, "The settings could not be saved.");
    EXPECT_EQ(settings().port_, server.port());
}

TEST_F(BridgeTest, ARegistrationIsCheckedAndSentWhenItHasChanged) {
    const std::pair<UserDetails, const char*> refused[] = {
        {{std::string(21, 'a'), "", ""}, "common.phonenumtoolong"},
        {{"12a", "", ""}, "common.phonenumerror"},
        {{"", "一二三四五六七八九十x", ""}, "common.nameerror"},
        {{"", "", std::string(65, 'a')}, "common.ecerror"},
        {{"", "a&b", ""}, "common.namespacilchar"},
        {{"", "", "a;b"}, "common.ecspacilchar"}};
    for (const auto& [typed, reason] : refused) {
        EXPECT_FALSE(bridge->processSaveRegisterInfo(typed)) << reason;
        wait(500);
        EXPECT_TRUE(shows(NSLocalizedString(reason).substr(0, 18)));
    }
    for (int times = 0; times < 2; ++times) {
        EXPECT_TRUE(bridge->processSaveRegisterInfo({"", "一二三四五六七八九十", "acme"}));
        settle();
    }
    EXPECT_EQ(stored("ec"), "acme");
    EXPECT_EQ(server.requests("USERREGISTER").size(), 1u);
}

TEST_F(BridgeTest, WhoIsRefusedCanRegisterWithTheDetailsOfBefore) {
    const UserDetails user{"", "Ann", "acme"};
    EXPECT_TRUE(bridge->processSaveRegisterInfo(user));
    settle();
    // A new server knows nobody; some tell that at the start, some only later.
    for (const char* command : {"QUERYLATESTCLIENT", "GETAPPLIST"}) {
        server.reset();
        server.addRule(
            {.when = {{"cmd", command}},
             .times = 1,
             .body = "<fault><faultcode>9</faultcode><faultstring>Please register</faultstring></fault>"});
        launchConnected();
        bridge->processAppListRequest();
        settle();
        for (int times = 0; times < 2; ++times) {
            EXPECT_TRUE(bridge->processSaveRegisterInfo(user));
            settle();
        }
        EXPECT_EQ(server.requests("USERREGISTER").size(), 1u) << command;
    }
}

TEST_F(BridgeTest, ARefusedRegistrationIsToldBesideAStartAppToo) {
    addApp("one");
    bridge->processEnterApplicationRequest("one");
    settle();
    Global::getGlobal()->setIsDirectLoadApp(true);
    server.addRule(
        {.when = {{"cmd", "USERREGISTER"}},
         .body = "<fault><faultcode>12</faultcode><faultstring>Unknown user</faultstring></fault>"});
    EXPECT_TRUE(bridge->processSaveRegisterInfo({"", "Ann", "acme"}));
    settle();
    go({"Cancel"});
    EXPECT_TRUE(shows("Unknown user"));
}

TEST_F(BridgeTest, AServerThatHasntSaidWhoItIsIsAskedAlsoOnceTheUserHasRegistered) {
    for (const auto& [name, status] : {std::pair("Bob", 503), {"Ann", 200}}) {
        SCOPED_TRACE(status);
        server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}},
                        .status = status,
                        .body = "<fault><faultcode>9</faultcode></fault>"});
        launchConnected();
        addApp("one");
        bridge->processEnterApplicationRequest("one");
        settle();
        server.reset();
        EXPECT_TRUE(bridge->processSaveRegisterInfo({"", name, ""}));
        settle();
        EXPECT_EQ(server.requests("QUERYLATESTCLIENT").size(), 1u);
        Http::getInstance()->askServerAgain();  // the network has come back
        settle();
        EXPECT_EQ(server.requests("QUERYLATESTCLIENT").size(), 1u);
    }
}

TEST_F(BridgeTest, AResumedDownloadGoesOnAndADeletedOneLeavesNothing) {
    standin::Rule slow;
    slow.when = {{"cmd", "DOWNLOAD"}};
    slow.pace = 2;
    server.addRule(slow);
    ArrayList& unfinished = DownLoadManager::getInstance()->downloading();
    const auto runs = [&] { return unfinished.length() == 1 && unfinished.at<DownLoadInfo*>(0)->isActive; };
    Bridge::sendCommand("script:download.notes.*UTF-8.*a.txt.*http://demo/handbook.txt");
    ASSERT_TRUE(comes(runs));
    const JRef<DownLoadInfo*> download = unfinished.at<DownLoadInfo*>(0);
    DownloadEntry entry;
    entry.uuid = download->id->str();
    bridge->processDownloadPause(entry);
    wait(100);
    bridge->processDownloadRestart(entry);
    ASSERT_TRUE(comes(runs));
    wait(1000);
    EXPECT_TRUE(download->isActive && !download->isPausedByUser);

    const JRef<DownLoadInfo*> resting = new DownLoadInfo();  // numbers of requests begin anew with the client
    resting->number = download->number;
    resting->id = newString("resting");
    unfinished.insert(resting, 0);
    bridge->processDeleteDownloadFile(true, entry);
    settle();
    ASSERT_EQ(unfinished.length(), 1);
    EXPECT_EQ(unfinished.at<DownLoadInfo*>(0), resting.get());
    EXPECT_TRUE(NSFileManager::contentsOfFolder(file("data/downloadcache/normal"))->empty());
}

TEST_F(BridgeTest, ADeletedDownloadComesWhenItIsAskedForAgainAtOnceAndOnlyThen) {
    standin::Rule slow;
    slow.when = {{"cmd", "DOWNLOAD"}};
    slow.body = std::string(2000, 'a');
    slow.pace = 2000;
    server.addRule(slow);
    ArrayList& unfinished = DownLoadManager::getInstance()->downloading();
    const auto runs = [&] { return unfinished.length() == 1 && unfinished.at<DownLoadInfo*>(0)->isActive; };
    const auto ask = [] {
        Bridge::sendCommand("script:download.notes.*UTF-8.*a.txt.*http://demo/handbook.txt");
    };
    DownloadEntry entry;
    const auto begin = [&] {
        ask();
        ASSERT_TRUE(comes(runs));
        entry.uuid = unfinished.at<DownLoadInfo*>(0)->id->str();
    };
    begin();
    bridge->processDeleteDownloadFile(true, entry);
    ask();
    settle();
    EXPECT_EQ(read("data/download/handbook.txt").size(), 2000u);

    // One that goes on, but hasn't been answered yet.
    begin();
    bridge->processDownloadPause(entry);
    settle();
    slow.delay = 1000;
    server.reset();
    server.addRule(slow);
    bridge->processDownloadRestart(entry);
    wait(200);
    bridge->processDeleteDownloadFile(true, entry);
    settle();
    EXPECT_TRUE(unfinished.isEmpty());
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("data/download"))->size(), 1u);
}

TEST_F(BridgeTest, WhatAFormAsksForIsAnotherDownloadWithOtherValues) {
    DownLoadManager& downloads = *DownLoadManager::getInstance();
    standin::Rule report;
    report.when = {{"cmd", "DOWNLOAD"}};
    report.headers = {{"ETag", "\"1\""}};
    const auto get = [&](const char* month, long cut, char content) {
        report.cut = cut;
        report.body = std::string(400, content);
        server.addRule(report);
        Bridge::sendCommand("script:download.notes.*UTF-8.*.*http://demo/handbook.txt", {{"#month", month}});
        settle();
    };
    get("may=1", 100, 'a');
    get("june", -1, 'b');
    EXPECT_EQ(read("data/download/handbook.txt"), std::string(400, 'b'));
    const std::string database = read("data/db/system.db3") + read("data/db/system.db3-wal");
    EXPECT_NE(database.find("handbook.txt"), std::string::npos);
    EXPECT_EQ(database.find("may=1"), std::string::npos);

    downloads.loadDataBaseData();  // as the next run does
    ASSERT_EQ(downloads.downloading().length(), 1);
    DownloadEntry rest;
    rest.uuid = downloads.downloading().at<DownLoadInfo*>(0)->id->str();
    bridge->processDownloadRestart(rest);
    settle();
    const standin::Request asked = server.requests("DOWNLOAD").back();
    EXPECT_EQ(asked.field("#month") + " " + asked["range"], "may=1 bytes=100-");
}

TEST_F(BridgeTest, MessagesComeInTextOrderWithCommandsThatKeepTheirFields) {
    EXPECT_TRUE(Bridge::getLocalPushList().empty());
    addMessage("10", "T");
    addMessage("9", "R&D 100%");
    const auto messages = Bridge::getLocalPushList();
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(messages[0].request, "9&main.xhtml&a@b&R%26D 100%25&");

    feed("date", R"("2014-03-02T12:00:00")");
    for (const auto& [stamp, text] : {std::pair("2014-03-02 09:05:00", "09:05  Today"),
                                      {"2014-03-01 23:10:59", "23:10  Yesterday"},
                                      {"2013-03-02 00:00:00", "00:00  2013.03.02"},
                                      {"soon", "soon"}})
        EXPECT_EQ(Bridge::getDateValue(stamp), text);
}
