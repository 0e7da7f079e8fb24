// What comes from outside: addresses that other programs open, push messages, the way to the background and
// back.
#include "Classes/app/kestAppDelegate.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/utils/Wipe.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/loop/RunLoop.h"
#include "platform/notices/Notifications.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/UIWindow.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

class Outside : public RunningClient {
  public:
    Outside() {
        Utils::claimStorageRoot();
        install("notes@acme", {{"index", "<body>first</body>"}, {"list", "<body>list</body>"}});
        install("notes@later", {{"index", "<body>later</body>"}});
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

TEST_F(Outside, anAddressOpensAPageOfTheFirstAppThatFits) {
    start();
    openAddress("kest://open/notes/list?x=1&y=a%20b");
    EXPECT_EQ(texts(), "list");
    EXPECT_EQ(script("getParameter('x')"), "1");
    EXPECT_EQ(Global::getGlobal()->getCurrentAppId()->str(), "notes@acme");

    events();
    for (const char* address :
         {"kest://open/notes/list", "kest://open/list?x=1", "kest://open/absent/list?x=1",
          "kest://open//list?x=1", "kest://other/notes/list?x=1"})
        openAddress(address);
    EXPECT_EQ(texts() + events(), "list");
    for (const char* address :
         {"kest://open/notes/..%2F..%2F..%2Fdata%2Fsecret?x=1", "kest://open/notes/../../other?x=1",
          "kest://open/notes/..%5C..%5C..%5Cdata%5Csecret?x=1"}) {
        openAddress(address);
        EXPECT_EQ(texts(), "Page not found");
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
    sync("esn=other&imsi=also");
    tap("OK");
    EXPECT_EQ(esn() + Global::getGlobal()->getIMSI()->str(), "otheralso");
}

TEST_F(Outside, pushMessagesTellAndOpenPages) {
    start();
    open("notes@acme", "index");
    push(dictionary({{"type", "notify"}, {"aps", dictionary({{"alert", "Lunch is ready"}})}}));
    EXPECT_EQ(texts(), "first | Note | Lunch is ready | OK");
    tap("OK");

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
}

TEST_F(Outside, anOrderedWipeLeavesNothing) {
    start();
    push(dictionary({{"type", "bomb"}}));
    wait(1000);
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps/notes@acme")));
    EXPECT_NE(texts().find("closes now"), std::string::npos) << texts();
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
