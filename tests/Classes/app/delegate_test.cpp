// What comes from outside: addresses that other programs open, push messages, the way to the background and
// back.
#include "Classes/app/LaunchArguments.h"
#include "Classes/app/kestAppDelegate.h"
#include "Classes/embedding/VantroEngine.h"
#include "Classes/embedding/vantroAppDelegate.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/utils/Wipe.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/controls/UILabel.h"
#include "platform/device/UIScreen.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/loop/RunLoop.h"
#include "platform/notices/Notifications.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/UIWindow.h"
#include "support/RunningClient.h"
#include "view/screens/Screens.h"
#include "view/window/WinManagerModule.h"

class Outside : public RunningClient {
  public:
    Outside() {
        Utils::claimStorageRoot();
        install("notes@acme", {{"index", "<body>first</body>"},
                               {"list", "<body>list</body>"},
                               {"Straßen 100%", "<body>streets</body>"}});
        install("notes@later", {{"index", "<body>later</body>"}});
        install("notestand@acme", {{"index", "<body>another</body>"}});
        write("apps/notes@acme/pay.xhtml", "<html><body>paid</body></html>");
        write("data/secret.xhtml", "<html><body>secret</body></html>");
        write("apps/notes@later/page/../../../apps/other.xhtml", "<html><body>other</body></html>");
    }
    void openAddress(const std::string& address) {
        const auto url = NSURL::URLWithString(address);
        ASSERT_TRUE(url) << address;
        UIApplication::sharedApplication().delegate()->openURL(*url, "");
        wait();
    }
    void push(const PropertyList& payload) {
        Notifications::shared().receive(payload);
        wait();
    }
    static PropertyList dictionary(PropertyList::Dictionary entries) {
        return PropertyList::dictionary(std::move(entries));
    }
};

TEST(LaunchArgumentsTest, anAddressMayStandAsPeopleWriteIt) {
    const std::string page = "kest://open/notes/list?x=";
    for (const auto& [written, meant] : {std::pair("Zürich", "Z%C3%BCrich"),
                                         {"a b", "a%20b"},
                                         {"a%20b", "a%20b"},
                                         {"50% ü", "50%25%20%C3%BC"}}) {
        std::string program = "kestclient", address = page + written, error;
        char* words[] = {program.data(), address.data()};
        const auto arguments = LaunchArguments::parse(2, words, error);
        ASSERT_TRUE(arguments && arguments->url) << error;
        EXPECT_EQ(arguments->url->absoluteString(), page + meant);
    }
}

TEST_F(Outside, aLanguageWhoseTextsAreGoneGivesWayToEnglish) {
    std::string program = "kestclient", option = "--lang", language = "de", error;
    char* words[] = {program.data(), option.data(), language.data()};
    const auto arguments = LaunchArguments::parse(3, words, error);
    ASSERT_TRUE(arguments) << error;
    start(*arguments);
    EXPECT_NE(texts().find("YOUR APPS"), std::string::npos) << texts();
}

TEST_F(Outside, anAddressOpensAPageOfTheFirstAppThatFits) {
    start();
    openAddress("kest://open/notes/list?x=1&y=a%20b");
    EXPECT_EQ(texts(), "list");
    EXPECT_EQ(script("getParameter('x') + getParameter('y')"), "1a b");
    EXPECT_EQ(Global::getGlobal()->getCurrentAppId()->str(), "notes@acme");
    openAddress("kest://open/notes/list");
    EXPECT_EQ(script("getParameter('x')"), "");
    openAddress("kest://open/Notes%40Later/index");
    EXPECT_EQ(texts(), "later");
    openAddress("kest://open/notes%40acme/list");
    openAddress("kest://open/notes/Stra%C3%9Fen%20100%25?gr%C3%B6%C3%9Fe=7%26");
    EXPECT_EQ(texts() + script("getParameter('größe')"), "streets7&");
    openAddress("KEST://open/notes/list?x=2");
    EXPECT_EQ(script("getParameter('x')"), "2");

    events();
    for (const char* address : {"kest://open/notes", "kest://open/list?x=1", "kest://open//list?x=1",
                                "kest://other/notes/list?x=1"})
        openAddress(address);
    EXPECT_EQ(texts() + events(), "list");
    openAddress("kest://open/absent/list?x=1");
    EXPECT_NE(texts().find("isn't on this device"), std::string::npos) << texts();
    tap("OK");
    for (const char* address :
         {"kest://open/notes/..%2F..%2F..%2Fdata%2Fsecret?x=1", "kest://open/notes/../../other?x=1",
          "kest://open/notes/..%2Fpay?x=1", "kest://open/notes/..%5C..%5C..%5Cdata%5Csecret?x=1"}) {
        openAddress(address);
        const std::string told = texts();
        EXPECT_TRUE(told == "Page not found" || told.ends_with("has no such page. | OK")) << told;
        if (told != "Page not found") tap("OK");
    }
}

TEST_F(Outside, anAddressThatComesTooEarlyWaits) {
    LaunchArguments options;
    options.url = NSURL::URLWithString("kest://open/notes/list?x=1");
    start(options);
    wait();
    EXPECT_EQ(texts(), "list");
}

TEST_F(Outside, theIdentityIsReplacedOnlyWithTheUsersConsent) {
    start();
    const auto sync = [this](const std::string& query) {
        openAddress("kest://open/esnsync/?" + Utils::base64Encode(newString(query))->str());
    };
    const auto esn = [] { return Global::getGlobal()->getESN()->str(); };
    const std::string own = esn();
    sync("esn=other&imsi=also");
    EXPECT_EQ(esn(), own);
    tap("Cancel");
    EXPECT_EQ(esn(), own);
    openAddress("kest://open/esnsync/?ZXNuPW90aGVyJmltc2k9YWxzbw%3D%3D");  // the same, as many write it
    tap("OK");
    EXPECT_EQ(esn() + Global::getGlobal()->getIMSI()->str(), "otheralso");
}

TEST_F(Outside, pushMessagesTellAndOpenPages) {
    start();
    open("notes@acme", "index");
    push(dictionary({{"type", "notify"}, {"aps", dictionary({{"alert", "Lunch is ready"}})}}));
    EXPECT_EQ(texts(), "first | Note | Lunch is ready | OK");
    tap("OK");

    open("notes@later", "index");
    push(dictionary({{"type", "app"}, {"app", "Notes@ACME"}, {"page", "page/index.xhtml"}}));
    EXPECT_EQ(texts(), "first");
    push(dictionary({{"type", "app"},
                     {"app", "notes"},
                     {"page", "page/index.xhtml"},
                     {"param", PropertyList(PropertyList::Array{"q=a=b", "none", PropertyList(7)})}}));
    EXPECT_EQ(texts(), "later");  // the last app that fits
    EXPECT_EQ(script("getParameter('q')"), "a=b");

    for (const PropertyList& payload :
         {dictionary({{"type", "app"}, {"app", ""}, {"page", "page/index.xhtml"}}),
          dictionary({{"type", "app"}, {"app", "notes"}, {"page", "../../data/secret.xhtml"}}),
          dictionary({{"type", "app"}, {"app", "notes"}, {"page", "..\\..\\data\\secret.xhtml"}}),
          dictionary(
              {{"type", "app"}, {"app", PropertyList(7)}, {"page", PropertyList(PropertyList::Array{"x"})}}),
          dictionary({{"type", PropertyList(7)}, {"aps", "text"}}), PropertyList("text")}) {
        push(payload);
        EXPECT_EQ(texts().substr(0, 5), "later") << payload.toXml();
    }
    EXPECT_EQ(texts(), "later | Please confirm | You have a new message. Read it now? | OK | Cancel");
    // Who looks at the list already isn't asked.
    tap("OK");
    wait();
    push(dictionary({{"aps", "text"}}));
    EXPECT_EQ(texts().find("Please confirm"), std::string::npos) << texts();
}

TEST_F(Outside, anOrderedWipeLeavesNothing) {
    start();
    open("notes@acme", "index");
    script("setInterval(() => util.writeFile('sys:data/list.txt', 'mine'), 200)");
    wait(1000);
    EXPECT_TRUE(read("data/list.txt").ends_with("mine"));
    Notifications::shared().receive(dictionary({{"type", "bomb"}}));
    EXPECT_TRUE(Utils::checkIsVantroBeenDestroyed());  // the next start goes on if the client is killed now
    wait(5000);
    EXPECT_EQ(NSFileManager::contentsOfFolder(root()), std::vector<std::string>{".storage-root"});
    EXPECT_NE(texts().find("will now close"), std::string::npos) << texts();
}

TEST_F(Outside, aWipeEndsTheQuestionThatAPageWaitsFor) {
    install("notes@acme",
            {{"ask", "<body onload='setInterval(util.getVcards, 20); util.getVcards()'>x</body>"}});
    start();
    feed("permissions", "null");
    bool isAsked = false, isLeft = false;
    RunLoop::main().callAfter(1, [&] {
        isAsked = texts().find("Allow") != std::string::npos;
        Notifications::shared().receive(dictionary({{"type", "bomb"}}));
    });
    RunLoop::main().callAfter(3, [&] {
        isLeft = texts().find("Allow") != std::string::npos;
        if (isLeft) tap("Allow");
    });
    open("notes@acme", "ask");
    wait(4000);
    EXPECT_TRUE(isAsked);
    EXPECT_FALSE(isLeft);
    EXPECT_NE(texts().find("will now close"), std::string::npos) << texts();
}

TEST_F(Outside, anInterruptedWipeIsFinishedBeforeAnythingIsShown) {
    write("sys_bomb_tag", "bomb");
    start();
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps/notes@acme")));
    wait(5000);
    EXPECT_NE(texts().find("will now close"), std::string::npos) << texts();
    EXPECT_FALSE(Utils::checkIsVantroBeenDestroyed());
}

TEST_F(Outside, pagesHearOfTheBackground) {
    install("notes@acme",
            {{"index", "<body onactivate=\"note('on')\" oninactivate=\"note('off')\">x</body>"}});
    start();
    open("notes@acme", "index");
    script("var diary = ''; function note(what) { diary += what + ' '; }");
    UIApplication::sharedApplication().enterBackground();
    wait();
    EXPECT_EQ(script("diary"), "off ");
    UIApplication::sharedApplication().enterForeground();
    wait();
    EXPECT_EQ(script("diary"), "off on ");
}

TEST_F(StorageRoot, theSplashGoesAsSoonAsTheFirstScreenStands) {
    QtLoopHost::install();
    RunLoop::main().useManualClock();
    UIApplication& application = UIApplication::sharedApplication();
    application.setDelegate(std::make_shared<kestAppDelegate>());
    application.launch({});
    const std::shared_ptr<UIView> splash = application.keyWindow()->rootViewController()->view();
    RunLoop::main().step(0.9);
    EXPECT_TRUE(splash->superview());
    RunLoop::main().step(0.2);
    EXPECT_FALSE(splash->superview());
    application.terminate();
}

TEST_F(StorageRoot, anotherProgramRunsTheEngineInItsWindow) {
    QtLoopHost::install();
    RunLoop::main().useManualClock();
    // Nothing of a client that ran before.
    UIApplication::sharedApplication().setDelegate(nullptr);
    Screens::install({});
    std::string answers;
    const auto done = [&answers] { answers += "ok "; };
    const auto failed = [&answers](int code) { answers += std::to_string(code) + " "; };
    const std::string app = "notes@acme", package = file("app.zip");
    VantroEngine::setupApp(app, package, done, failed);
    EXPECT_FALSE(VantroEngine::getSettingInfo());

    const auto window = std::make_shared<UIWindow>(UIScreen::mainScreen().bounds());
    const auto ownScreen = std::make_shared<UIViewController>();
    const auto greeting = std::make_shared<UILabel>();
    greeting->setFrame({0, 100, 300, 40});
    greeting->setText("own screen");
    ownScreen->view()->addSubview(greeting);
    window->setRootViewController(ownScreen);
    window->makeKeyAndVisible();
    VantroSettingInfo settings;
    settings.cachetime = 9;
    VantroEngine::initSettingInfo(settings, {"123", "Ann", "acme"});
    RunLoop::main().step(1);
    EXPECT_TRUE(Screens::isScreen(
        WinManagerModule::instance()->getTopViewControllerWithinAllChildsIncludeSelf().get(),
        ScreenId::Start));
    EXPECT_EQ(VantroEngine::getSettingInfo()->cachetime, 9);
    EXPECT_EQ(VantroEngine::getRegisterInfo()->name, "Ann");

    VantroEngine::setupApp(app, package, done, failed);
    VantroEngine::removeApp(app, done, failed);
    VantroEngine::setupApp(app, write("broken.zip", "no archive"), done, failed);
    vantroZipArchive archive;
    const std::string description =
        "<config><appid>notes@acme</appid><version>2</version>"
        "<homepage src='res:a.xhtml'/></config>";
    ASSERT_TRUE(archive.CreateZipFile(package) && archive.addToZip(write("new/config.xml", description)) &&
                archive.addToZip(write("new/a.xhtml", "<html><body>embedded</body></html>")) &&
                archive.CloseZipFile());
    VantroEngine::setupApp(app, package, done, failed);
    VantroEngine::upadateApp(app, 0, package, done, failed);
    VantroEngine::setupApp("other@acme", package, done, failed);
    VantroEngine::upadateApp(app, 0, write("broken.zip", "no archive"), done, failed);
    EXPECT_FALSE(VantroEngine::isAppExist("other@acme"));
    EXPECT_EQ(VantroEngine::getAppInfo(app).value().localVersion, "2");
    VantroEngine::openApp(app, "");
    RunLoop::main().step(1);
    EXPECT_EQ(paintedTexts(), "embedded");
    EXPECT_EQ(window->rootViewController(), ownScreen);
    // An open app doesn't go on with the old half of itself.
    ASSERT_TRUE(archive.CreateZipFile(package) && archive.addToZip(write("new/config.xml", description)) &&
                archive.addToZip(write("new/a.xhtml", "<html><body>renewed</body></html>")) &&
                archive.CloseZipFile());
    VantroEngine::upadateApp(app, 0, package, nullptr, failed);
    RunLoop::main().step(2);
    EXPECT_EQ(paintedTexts(), "renewed");
    for (int time = 0; time < 2; ++time) {
        VantroEngine::exit();
        EXPECT_FALSE(VantroEngine::isInit());
        EXPECT_EQ(paintedTexts(), "own screen");
        VantroEngine::getInstance();
        EXPECT_EQ(paintedTexts(), "renewed");
    }
    VantroEngine::removeApp(app, done, failed);
    EXPECT_FALSE(VantroEngine::getAppInfo(app));
    EXPECT_EQ(answers, "-3 -1 -1 -2 ok ok -2 -2 ok ");

    write("data/download/a.txt", "abc");
    EXPECT_EQ(VantroEngine::getDownloadInfos().at(0).totalSize, 3);
    VantroEngine::getInstance()->getdelegate()->applicationWillTerminate();
    VantroEngine::exit();
    EXPECT_FALSE(VantroEngine::isInit());
}

TEST_F(Outside, aMessageThatStartedTheClientIsShownOnceItRuns) {
    QtLoopHost::install();
    RunLoop::main().useManualClock();
    UIApplication& application = UIApplication::sharedApplication();
    application.setDelegate(std::make_shared<kestAppDelegate>());
    UILaunchOptions options;
    options.remoteNotification =
        dictionary({{"type", "app"}, {"app", "notes@a"}, {"page", "page/list.xhtml"}});
    application.launch(options);
    RunLoop::main().step(3);
    EXPECT_EQ(texts().substr(0, 4), "list");
    application.terminate();
}

TEST_F(Outside, theSecondDelegateShowsTheDesktopOfATablet) {
    LaunchArguments tablet;
    tablet.tablet = true;
    launch(tablet);
    vantroAppDelegate other;
    ASSERT_TRUE(other.didFinishLaunchingWithOptions({}));
    wait();
    EXPECT_EQ(UIApplication::sharedApplication().keyWindow(), other.window);
    EXPECT_TRUE(Screens::isScreen(other.window->rootViewController().get(), ScreenId::PadDesktop));
    other.window->close();
}
