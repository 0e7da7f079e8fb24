// The store of native apps against the demo server, and the folders in which it keeps them.
#include <algorithm>

#include "Classes/PhoneClient.h"
#include "conn/store/NativeLocalAppManager.h"
#include "event/RequestFields.h"
#include "os/global/AccountGlobal.h"
#include "platform/services/OtherPrograms.h"
#include "server/Packages.h"

class Store : public PhoneClient {
  public:
    void connect() {
        startConnected();
        OtherPrograms::shared().setBackend(desktop);
    }
    void openStore() {
        script("util.openAdminSelectedAppUI()");
        settle();
    }
    static void addPackage(const std::string& folder, const std::string& id, const std::string& more) {
        write("nativeapps/" + folder + "/config.xml", "<c><appid>" + id + "</appid>" + more + "</c>");
    }
    std::shared_ptr<RecordingPrograms> desktop = std::make_shared<RecordingPrograms>();
};

TEST_F(Store, AnAppIsDownloadedInstalledAndRemoved) {
    addApp("Reader");  // an app of pages with the same id
    connect();
    openStore();
    EXPECT_TRUE(shows("No apps"));
    go({"Categories", "Documents", "Reader", "Download"});
    EXPECT_TRUE(shows("Download “Reader”?"));
    go({"OK"});
    settle();
    EXPECT_EQ(server.requests("GETAPP").at(0)["nativeurl"], server.address() + "/clientdownload?reader");
    EXPECT_TRUE(shows("Downloaded"));
    EXPECT_TRUE(isStored("nativeapps/reader/nosignfile.txt"));

    go({"Details", "Install"});
    EXPECT_TRUE(desktop->started.at(0).back().ends_with("/install.html"));
    desktop->schemes.push_back("demoreader");
    command(R"({"do":"background"})");
    command(R"({"do":"foreground"})");
    settle();
    EXPECT_TRUE(shows("Installed"));
    EXPECT_FALSE(isStored("nativeapps/reader/nosignfile.txt"));

    go({"Back", "Back", "My apps"});
    EXPECT_TRUE(shows("Version："));
    go({"Reader", "Remove", "OK"});
    EXPECT_TRUE(shows("No apps"));
    EXPECT_FALSE(isStored("nativeapps/reader"));
    EXPECT_TRUE(isStored("apps/reader/index.xhtml"));
    go({"Back"});
    EXPECT_FALSE(Global::getGlobal()->isInNativeView());
}

TEST_F(Store, APackageStaysNativeWhenTheStoreHasClosedMeanwhile) {
    connect();
    openStore();
    go({"Featured", "Mail", "Download"});
    Global::getGlobal()->setisInNativeView(false);
    go({"OK"});
    settle();
    EXPECT_TRUE(isStored("nativeapps/mail/config.xml"));
    EXPECT_FALSE(isStored("apps/mail") || isStored("nativeapps/mail/nosignfile.txt"));
    go({"Back", "Back"});
    openStore();
    EXPECT_NE(server.requests("GETAPPCATEGORYLIST").back().body.find(R"("applicationid":"mail")"),
              std::string::npos);
}

TEST_F(Store, APackageWithoutItsDescriptionAtTheTopIsRefused) {
    connect();
    server.addRule({.when = {{"cmd", "GETAPP"}},
                    .body = standin::zip({{"mail/config.xml", "<c><appid>mail</appid></c>"}})});
    openStore();
    go({"Featured", "Mail", "Download"});
    tap("OK");
    EXPECT_TRUE(comes([] { return bool(shows("could not be installed")); })) << paintedTexts();
    EXPECT_FALSE(isStored("nativeapps/mail/mail"));
}

TEST_F(Store, ClosesThoughAFingerIsOnAnApp) {
    connect();
    openStore();
    go({"Featured"});
    const auto painted = screenTexts();
    const auto name = std::ranges::find(painted, "Mail", &PaintedText::text);
    ASSERT_NE(name, painted.end());
    const auto finger = [this](int number, const std::string& phase, CGPoint at) {
        command(R"({"do":"touch","finger":)" + std::to_string(number) + R"(,"phase":")" + phase +
                R"(","x":)" + std::to_string(int(at.x)) + R"(,"y":)" + std::to_string(int(at.y)) + "}");
    };
    const CGPoint icon{name->frame.center().x, name->frame.origin.y - 74}, back{20, 42};
    finger(0, "down", icon);
    finger(1, "down", back);
    finger(1, "up", back);
    wait();
    command(R"({"do":"gc"})");
    finger(0, "up", icon);
    settle();
    EXPECT_FALSE(shows("Featured"));
}

TEST_F(Store, APageBelowItMeansAppsOfPages) {
    addApp("Reader");
    install("a@a", {{"a", "<body>a</body>"}});
    connect();
    open("a@a", "a");
    openStore();
    script("util.execScript('script:srvmng.remove?id=reader')");
    wait();
    go({"OK"});
    settle();
    EXPECT_FALSE(isStored("apps/reader/config.xml"));
}

TEST_F(Store, AListOfAttachmentsShowsTheAppsForAFile) {
    install("a@a", {{"a",
                     "<body><fileset showrecommendapp='true'><item text='notes.txt' "
                     "href='http://files.example/notes.txt' options='111'/></fileset></body>"}});
    connect();
    open("a@a", "a");
    const auto ask = [&] {
        go({"notes.txt", NSLocalizedString("common.showrecommedapp").c_str()});
        settle();
    };
    server.addRule({.when = {{"cmd", "GETOFFICEAPPLIST"}}, .times = 1, .body = "[1"});
    ask();
    EXPECT_EQ(alert(), NSLocalizedString("store.baddata"));
    ask();
    EXPECT_TRUE(shows("Recommended apps"));
    EXPECT_TRUE(shows("Reader"));
    EXPECT_NE(server.requests("GETOFFICEAPPLIST").at(0).body.find("notes.txt"), std::string::npos);
}

TEST_F(Store, OddAnswersLeaveTheScreenAsItIs) {
    connect();
    server.addRule({.when = {{"cmd", "GETAPPCATEGORYLIST"}}, .times = 1, .body = "none"});
    openStore();
    EXPECT_EQ(alert(), NSLocalizedString("store.baddata")) << "of the list that the store asks for by itself";
    go({"Categories"});
    EXPECT_TRUE(shows(NSLocalizedString("connection.noapplist")));
    go({"Try again"});
    server.addRule({.when = {{"cmd", "GETCATEGORYAPPLIST"}}, .times = 1, .body = "[1"});
    go({"Documents"});
    EXPECT_EQ(alert(), NSLocalizedString("store.baddata"));
    server.addRule({.when = {{"cmd", "GETCATEGORYAPPLIST"}}, .body = R"({"resultcode":"1"})"});
    go({"Documents"});
    EXPECT_EQ(alert(), "") << "a refusal";
    EXPECT_TRUE(shows("Communication"));
}

TEST_F(Store, OnlyTheFolderOfAnAppThatHasLeftTheDeviceIsDeleted) {
    addApp("Notes");
    connect();
    addPackage("there", "There", "<urlscheme> tel </urlscheme>");
    addPackage("waits", "waits", "");
    write("nativeapps/waits/nosignfile.txt", "");
    addPackage("gone", "gone", "<urlscheme>gone</urlscheme>");
    addPackage("empty", "", "");
    addPackage("climbs", "../apps", "");
    write("nativeapps/broken/config.xml", "<c");

    ArrayList offered;
    for (const char* id : {"there", "waits", "gone", "broken", "../apps/notes"}) {
        const JRef<NApplicationInfo*> app = new NApplicationInfo();
        app->appId = newString(id);
        offered.addElement(app);
    }
    std::string states;
    for (const auto& app : NativeLocalAppManager::sortWithNetApp(offered))
        states += app->appId->str() + std::to_string(app->appState) + " ";
    EXPECT_EQ(states, "gone1 broken1 ../apps/notes1 waits2 there3 ");
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("nativeapps")),
              (std::vector<std::string>{"broken", "climbs", "empty", "there", "waits"}));
    EXPECT_TRUE(isStored("apps/notes/config.xml"));
}

TEST_F(Store, ADesktopThatGivesNoAnswerCostsNoPackage) {
    startConnected();
    OtherPrograms::shared().setBackend(nullptr);
    for (const char* name : {"XDG_DATA_HOME", "XDG_DATA_DIRS", "XDG_CONFIG_HOME", "XDG_CONFIG_DIRS"})
        setenv(name, file("desktop").c_str(), 1);
    const std::vector<std::string> ids = {"chosen", "declared", "gone", "hidden", "stale"};
    for (const std::string& id : ids) addPackage(id, id, "<urlscheme>X" + id + "://start</urlscheme>");
    const NativeApps apps = NativeLocalAppManager::loadLocalApp();
    ASSERT_EQ(apps.size(), ids.size());
    EXPECT_EQ(apps[0]->appState, NativeInstalledLocally);

    // One that names its programs is believed.
    write("desktop/applications/a.desktop",
          "[Desktop Entry]\nMimeType=text/plain;x-scheme-handler/xdeclared;\n");
    write("desktop/applications/b.desktop",
          "[Desktop Entry]\nHidden=true\nMimeType=x-scheme-handler/xhidden\n");
    write("desktop/applications/maker/c.desktop", "[Desktop Entry]\n");
    write("desktop/mimeapps.list",
          "[Default "
          "Applications]\nx-scheme-handler/xchosen=maker-c.desktop\nx-scheme-handler/xstale=d.desktop\n"
          "[Removed Associations]\nx-scheme-handler/xgone=a.desktop\n");
    NativeLocalAppManager::loadLocalApp();
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("nativeapps")),
              (std::vector<std::string>{"chosen", "declared"}));
    for (const char* name : {"XDG_DATA_HOME", "XDG_DATA_DIRS", "XDG_CONFIG_HOME", "XDG_CONFIG_DIRS"})
        unsetenv(name);
}

TEST_F(Store, AddressesFromOutsideAreHeldToTheirSchemes) {
    connect();
    desktop->schemes.push_back("appstream");
    NApplicationInfo app;
    app.appId = newString("a");
    app.appState = NativeDownloaded;
    for (const auto& [address, opens] : {std::pair<std::string, bool>("https://a.example/", true),
                                         {"appstream://org.example.A", true},
                                         {"tel:123", false},
                                         {"file://" + write("a.txt", "a"), false},
                                         {"", false}}) {
        desktop->started.clear();
        app.plistDownloadUrl = newString(address);
        NativeLocalAppManager::installOrDownload(app);
        wait();
        EXPECT_EQ(!desktop->started.empty(), opens) << address;
    }
    settings().usessl_ = true;
    settings().sslport_ = 8443;
    EXPECT_EQ(AccountGlobal::getAccountGlobal()->getDownAddrWithInfoAddr("a"),
              "https://127.0.0.1:8443/clientdownload?a");
}
