// What screens ask of the engine through a bridge, and what they hear back.
#include "Classes/bridge/Bridge.h"

#include "Classes/PhoneClient.h"
#include "conn/Http.h"
#include "view/download/DownLoadManager.h"

class BridgeTest : public PhoneClient {
  public:
    struct Listener : Weakable, ApplicationManagementBridgeDelegate, DesktopManagementBridgeDelegate {
        void processAppListDictionary(const PropertyList& groups) override {
            for (const char* group : {"0", "1", "2", "3", "4"}) heard += group + (":" + idsOf(groups[group]));
        }
        void processAppListFailure(const std::string&) override { heard += "failed "; }
        void processInstallAppCallBack(const PropertyList& result) override {
            heard += result["isSuccess"].text() + " " + result["Application Version"].text();
        }
        void processLocalApplicationArray(const PropertyList& apps) override { heard += idsOf(apps); }
        static std::string idsOf(const PropertyList& apps) {
            std::string ids;
            for (const PropertyList& app : apps.array())
                if (!app["Application ID"].text().starts_with("home"))
                    ids += app["Application ID"].text() + " ";
            return ids;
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

TEST_F(BridgeTest, AppsComeInGroupsAndWithoutAServerAsOfflineOnes) {
    LaunchArguments tablet;  // only there a bridge hears how an installation went
    tablet.tablet = true;
    launchConnected(tablet);
    removeShippedApps();
    addApp("Notes", "0.9");
    addApp("Weather", "7.0");
    addApp("Own");
    bridge->processAppListRequest();
    EXPECT_EQ(heard(), "0:notes 1:2:own 3:weather 4:canteen ");

    bridge->processApplicationInstall(PropertyList::dictionary({{"Application ID", "canteen"}}));
    EXPECT_EQ(heard(), "1 1.0");
    bridge->processAppListRequest();
    EXPECT_EQ(heard(), "0:notes 1:canteen 2:own 3:weather 4:");

    standin::Rule broken;
    broken.cut = 50;
    server.addRule(broken);
    bridge->processAppListRequest();
    EXPECT_EQ(heard(), "failed 0:1:2:canteen notes own weather 3:4:");
    bridge->processApplicationInstall(PropertyList::dictionary({{"Application ID", "notes"}}));
    EXPECT_EQ(heard(), "0 ");

    bridge->desktopManagementBridgeDelegate = &listener;
    bridge->processLocalAppListRequest();
    EXPECT_EQ(heard(), "canteen notes own weather ");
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

    for (const char* noApp : {"", "..", "three"}) EXPECT_FALSE(bridge->processApplicationUninstall(noApp));
    EXPECT_TRUE(bridge->processApplicationUninstall("two"));
    EXPECT_EQ(opened(), "");
    EXPECT_EQ(read("apps/two/config.xml"), "");
    EXPECT_NE(read("apps/one/config.xml"), "");
}

TEST_F(BridgeTest, SettingsAreCheckedAndCountOnlyWhenTheyAreWritten) {
    const std::string range = "The port must be a number from 1 to 65535.";
    const std::pair<ServerSettings, std::string> refused[] = {
        {{"", "80", "", ""}, "Please check the server's address."},
        {{"127.0.0.1", "80.5", "", ""}, "The port must be a number."},
        {{"127.0.0.1", "99999", "", ""}, range},
        {{"127.0.0.1", "80", "0", ""}, range},
        {{"127.0.0.1", "80", "", "", true}, "The HTTPS port must be a number."},
        {{"127.0.0.1", "80", "", "-1"}, "Please enter a number of days."}};
    std::string error;
    for (const auto& [typed, reason] : refused) {
        EXPECT_FALSE(bridge->processSaveSettingInfo(typed, error));
        EXPECT_EQ(error, reason);
    }
    const ServerSettings good{"127.0.0.1", std::to_string(server.port()), "", "9"};
    EXPECT_TRUE(bridge->processSaveSettingInfo(good, error));
    EXPECT_EQ(stored("savecacheDays"), "9");

    NSFileManager::removeItem(file("data/sys/kestsetting.plist"));
    write("data/sys/kestsetting.plist/in the way", "");
    EXPECT_FALSE(bridge->processSaveSettingInfo({"127.0.0.1", "81", "", "5"}, error));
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

TEST_F(BridgeTest, AResumedDownloadEscapesTheSecondPauseAndADeletedOneLeavesNothing) {
    standin::Rule slow;
    slow.when = {{"cmd", "DOWNLOAD"}};
    slow.pace = 20;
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

    bridge->processDeleteDownloadFile(true, download->number);
    NSFileManager::appendToFile(download->path->str(), "bytes that were on their way");
    settle();
    EXPECT_EQ(unfinished.length(), 0);
    EXPECT_TRUE(NSFileManager::contentsOfFolder(file("data/downloadcache/normal"))->empty());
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
