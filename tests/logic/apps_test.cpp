// Apps as the server offers them: compared, installed, updated, removed; and what no command may touch.
#include "logic/LogicClient.h"

#include "conn/Faults.h"
#include "conn/Http.h"
#include "event/AppEvents.h"
#include "event/HttpReqEvent.h"
#include "event/OpenPageEvent.h"
#include "html/HtmlPage.h"
#include "os/global/AppDataInfo.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "server/Packages.h"
#include "view/cache/DatabaseManager.h"
#include "view/progress/ProgressManager.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"
#include "view/window/Window.h"

namespace {

std::string list(const ArrayList& apps) {
    std::string all;
    for (int i = 0; i < apps.length(); ++i) {
        const AppDataInfo& app = *apps.at<AppDataInfo*>(i);
        all += app.appId->str() + ":" + std::to_string(app.status) + " ";
    }
    return all;
}

bool isUnderWay(int requestType) {
    return bool(Http::getInstance()->findRequest(
        [requestType](const HttpReqInfo& request) { return request.requestType == requestType; }));
}

/// The package of "weather", which shows "new".
std::string newWeather(const std::string& version) {
    return standin::zip({{"config.xml", "<app><appid>weather</appid><version>" + version +
                                            "</version><homepage src=\"res:page/index.xhtml\"/></app>"},
                         {"page/index.xhtml", "<html><body>new</body></html>"}});
}

std::string app(const std::string& id, const std::string& version, const std::string& more = "") {
    return "<app size=\"12KB\"><appid>" + id + "</appid><appname>" + id + "</appname><version>" + version +
           "</version>" + more + "</app>";
}

}  // namespace

class Apps : public LogicClient {
  public:
    void installVersion(const std::string& id, const std::string& version) {
        write("apps/" + id + "/config.xml",
              "<config><appid>" + id + "</appid><appname>" + id + "</appname>" +
                  (version.empty() ? "" : "<version>" + version + "</version>") +
                  "<homepage src=\"res:index.xhtml\"/></config>");
        write("apps/" + id + "/index.xhtml", "<html><body>page of " + id + "</body></html>");
    }
    bool isInstalled(const std::string& id) {
        return NSFileManager::fileExistsAtPath(file("apps/" + id + "/config.xml"));
    }
    /// With an app whose first page comes from there, after a while.
    void startWithShopOnServer() {
        write("apps/shop@acme/config.xml",
              "<config><appid>shop@acme</appid><homepage src='http://shop.test/home'/></config>");
        startConnected();
        server.addRule({.when = {{"cmd", "URLREQ"}},
                        .delay = 600,
                        .headers = {{"Content-Type", "text/html"}},
                        .body = "<html><body>shop</body></html>"});
    }
    /// The server announces that version of each app, to be installed unasked, and sends this package.
    void offerUpdate(const std::string& version, const std::string& package) {
        server.addRule({.when = {{"cmd", "QUERYLATESTAPP"}},
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<app><latestversion>" + version +
                                "</latestversion><updatepolicy>2</updatepolicy></app>"});
        server.addRule({.when = {{"cmd", "GETAPP"}},
                        .headers = {{"Content-Type", "application/octet-stream"},
                                    {"Content-Disposition", "attachment;filename=dy56aXA="}},
                        .body = package});
    }
};

TEST_F(Apps, EachGetsItsStatusAndItsPlace) {
    startConnected();
    for (const auto& [id, version] :
         {std::pair("old", "1.0"), {"new", "3.0"}, {"same", "2.0"}, {"own", "1.0"}, {"bare", ""}})
        installVersion(id, version);
    for (const char* shipped : {"tea@lumenwise", "postcards@lumenwise", "gallery@lumenwise"})
        NSFileManager::removeItem(file(std::string("apps/") + shipped));
    const std::string reply = "<list>" + app("OLD", "2.0") + app("absent", "1.0") + app("new", "2.0") +
                              app("same", "2.0") + app("bare", "1.0") + app("second", "1.0") +
                              app("../old", "9") + app("", "9") + "</list>";
    SrvManager& apps = logic().srvManager();
    apps.processSrvMngListRsp(new ByteStream(reply.c_str()), nullptr);
    EXPECT_EQ(list(*apps.localApps), "second:2 absent:2 bare:5 new:3 old:1 own:5 same:4 ");
    EXPECT_EQ(list(*apps.comparedApps), "old:1 absent:2 second:2 new:3 same:4 own:5 ");
    EXPECT_FALSE(apps.isIncrementUpdate(newString("old")));
    write("apps/old/MANIFEST.data", "x");
    EXPECT_TRUE(apps.isIncrementUpdate(newString("old")));

    // A fault is told, and leaves no app of the server.
    apps.processSrvMngListRsp(
        new ByteStream("<fault><faultcode>9</faultcode><faultstring>no list</faultstring></fault>"), nullptr);
    EXPECT_NE(alert().find("no list"), std::string::npos);
    EXPECT_EQ(list(*apps.comparedApps), "bare:5 new:5 old:5 own:5 same:5 ");
}

TEST_F(Apps, TheirRulesForFaultsHoldWhateverTheyAskFor) {
    install("shop@acme", {{"index", "<body>shop</body>"}}, "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>12</code><description>Call 555</description></fault></f>");
    startConnected();
    open("shop@acme", "index");
    server.addRule(
        {.headers = {{"Content-Type", "text/xml"}}, .body = "<fault><faultcode>12</faultcode></fault>"});
    for (const int type : {RequestGetAppList, RequestQueryLatestClient, RequestUserRegister}) {
        EventManager::postEvent(ModuleConnect, new HttpReqEvent(newString(HomeAppId), type));
        settle();
        EXPECT_EQ(alert(), "Call 555") << type;
    }
    EventManager::postEvent(ModuleConnect, new HttpReqEvent(newString("tea@acme"), RequestGetApp));
    settle();
    EXPECT_EQ(alert(), "Call 555");
}

TEST_F(Apps, TheirRulesForFaultsLeadToTheirOwnPages) {
    install("shop@acme", {{"index", "<body>shop</body>"}, {"help", "<body>Shop help</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>12</code><description>Call 555</description><nextaction>res:page/help.xhtml"
          "</nextaction></fault><fault><code>13</code><nextaction>res:page/help.xhtml</nextaction></fault></"
          "f>");
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    open("shop@acme", "index");
    for (const char* front : {"shop@acme", "tea@acme"}) {
        open(front, "index");
        Utils::showHtmlFault(12, newString(""), newString("shop@acme"));
        wait();
        tap("OK");
        wait();
        const JRef<HtmlPage*> page = WinManagerModule::instance()->getActiveWindow()->getActivePage();
        EXPECT_EQ(page->appId->str() + " " + page->appWindow()->appId->str(), "shop@acme shop@acme") << front;
        EXPECT_NE(texts().find("Shop help"), std::string::npos);
    }

    // An app that has to start anew takes no other one along.
    const auto pageOf = [](const char* app) {
        return WinManagerModule::instance()->findWindow(newString(app))->getActivePage();
    };
    open("tea@acme", "index");
    const JRef<HtmlPage*> tea = pageOf("tea@acme"), shop = pageOf("shop@acme");
    Utils::showHtmlFault(13, newString(""), newString("shop@acme"), shop->uniqueId);
    wait();
    EXPECT_EQ(texts(), "tea") << "what nobody has tapped disturbs nobody";
    Utils::showHtmlFault(1032, newString("Again"), newString("shop@acme"));
    wait();
    tap("OK");
    wait();
    EXPECT_EQ(pageOf("tea@acme"), tea);
    EXPECT_NE(pageOf("shop@acme"), shop);

    // Nor does it come back when it has been closed.
    open("tea@acme", "index");
    server.addRule({.when = {{"cmd", "FORMSUBMIT"}},
                    .delay = 300,
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<fault><faultcode>1032</faultcode></fault>"});
    auto* form = new HttpReqEvent(newString("shop@acme"), RequestFormSubmit);
    form->pageUrl = newString("5");
    EventManager::getInstance()->handleEvent(ModuleConnect, form);
    CloseApplicationEvent close(newString("shop@acme"));
    WinManagerModule::instance()->handleEvent(close);
    settle();
    tap("OK");
    wait();
    EXPECT_FALSE(WinManagerModule::instance()->findWindow(newString("shop@acme")));
}

TEST_F(Apps, WhatComesLateIsSeenAndToldWhereItWasAskedFor) {
    install("shop@acme", {{"index", "<body>shop</body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    write("apps/far@acme/config.xml",
          "<config><appid>far@acme</appid><homepage src=\"http://h/far.xhtml\"/></config>");
    startConnected();
    const std::string fault = "<fault><faultcode>9</faultcode><faultstring>Sold out</faultstring></fault>";
    const struct {
        std::string asked, answer, seenBack;
    } cases[] = {
        {"open('preview:http://h/a.txt')", fault, "Sold out"},
        {"open('http://h/a.xhtml')", fault, "Sold out"},
        {"open('openfile:http://h/a.txt')", fault, "Sold out"},
        {"open('http://h/a.xhtml')", "<html><body>Cut</bo", "a.xhtml"},
        {"util.openApp('far@acme')", fault, "Sold out"},
        {"util.openApp('far@acme')", "<html><body>Far away</body></html>", "Far away"},
        {"open('preview:http://h/a.txt'); open('script:exitapp')", fault, ""},
    };
    for (const auto& [asked, answer, seenBack] : cases) {
        open("shop@acme", "index");
        for (const char* cmd : {"URLREQ", "PREVIEW", "DOWNLOAD"})
            server.addRule({.when = {{"cmd", cmd}},
                            .delay = 300,
                            .headers = {{"Content-Type", answer == fault ? "text/xml" : "text/html"}},
                            .body = answer});
        script(asked);
        open("tea@acme", "index");
        settle();
        EXPECT_EQ(texts(), "tea") << asked;
        script("open('script:exitapp')");
        wait();
        const std::string back = texts();
        EXPECT_NE(back.find(seenBack), std::string::npos) << asked << ": " << back;
        EXPECT_EQ(back.find("Sold out") != std::string::npos, seenBack == "Sold out") << asked;
        alert();
        for (const char* app : {"far@acme", "shop@acme"})
            EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString(app)));
        wait();
        server.reset();
    }

    // Also when the other app was open already, and only its page on top closes.
    open("tea@acme", "index");
    open("shop@acme", "index");
    for (const bool isHome : {false, true}) {
        server.addRule({.when = {{"cmd", "URLREQ"}},
                        .delay = 300,
                        .headers = {{"Content-Type", "text/html"}},
                        .body = "<html><body>Far away</body></html>"});
        if (isHome) {
            script("open('script:gohome')");
            wait();
            EventManager::postEvent(ModuleWindows, new OpenAppEvent(newString("far@acme")));
        } else {
            script("util.openApp('far@acme')");
        }
        open("tea@acme", "index");
        settle();
        EXPECT_EQ(texts(), "tea");
        script("close()");
        wait();
        EXPECT_EQ(texts(), "Back | Far away");
        script("close()");
        wait();
        EXPECT_NE(texts().find(isHome ? "YOUR APPS" : "shop"), std::string::npos) << texts();
        server.reset();
    }

    // Nor over the client's own screens, where "Home" leads without a home app.
    EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString(HomeAppId)));
    open("shop@acme", "index");
    server.addRule({.when = {{"cmd", "URLREQ"}}, .delay = 300, .body = "<html><body>Cut</bo"});
    script("open('http://h/a.xhtml'); open('script:gohome')");
    settle();
    EXPECT_EQ(texts().find("a.xhtml"), std::string::npos);
    EXPECT_FALSE(WinManagerModule::instance()->front());
}

TEST_F(Apps, OneThatAPageBehindOpensLiesBelowThoseThatTheUserHasOpened) {
    for (const std::string name : {"shop", "coffee", "tea"})
        install(name + "@acme", {{"index", "<body>" + name + "</body>"}});
    write("apps/far@acme/config.xml",
          "<config><appid>far@acme</appid><homepage src=\"http://h/far.xhtml\"/></config>");
    startConnected();
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .headers = {{"Content-Type", "text/html"}},
                    .body = "<html><body>Far away</body></html>"});
    open("shop@acme", "index");
    script("setTimeout(function () { util.openApp('far@acme') }, 2000)");
    open("coffee@acme", "index");
    open("tea@acme", "index");
    settle();
    ASSERT_TRUE(WinManagerModule::instance()->findWindow(newString("far@acme")));
    script("open('script:exitapp')");
    wait();
    EXPECT_EQ(texts(), "coffee");
}

TEST_F(Apps, WhatAnAppBehindFetchesCoversNobodyAndADocumentOpensOnTheWayBack) {
    install("shop@acme", {{"index",
                           "<body>shop<form id='f' action='http://h/handbook.txt' "
                           "urltype='openfile'/></body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const auto opened = [this] { return command(R"({"do":"opened"})").find("opened")->children.size(); };
    for (const std::string asked :
         {"apps.startGetApps()", "apps.startSetupApp('notes')", "pushes.startGetChannel()",
          "open('openfile:http://h/recipes.txt')", "document.getElementById('f').submit()"}) {
        const bool isDocument = asked.starts_with("open") || asked.starts_with("doc");
        server.reset();
        server.addRule({.delay = 1500});
        open("shop@acme", "index");
        script(
            "var apps = new AppManager(), pushes = new PushManager(); pushes.isGetChannelShowProgress = true;"
            "setTimeout(function () { " +
            asked + " }, 700)");
        open("tea@acme", "index");
        wait(700);
        EXPECT_TRUE(ProgressManager::getInstance()->isShow()) << asked;
        const size_t before = opened();
        settle();
        EXPECT_EQ(opened(), before) << asked;
        script("open('script:exitapp')");
        settle();
        EXPECT_EQ(opened(), before + isDocument) << asked;
    }
}

// On a device that goes from hand to hand the first page is a login.
TEST_F(Apps, OneThatStartsAnewOpensNothingThatTheLastUserHasWaitedFor) {
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const auto opened = [this] { return command(R"({"do":"opened"})").find("opened")->children.size(); };
    enum How { AtOnce, Behind, ByUpdate };
    const struct {
        const char* asked;
        std::vector<How> ways;
    } cases[] = {{"open('openfile:http://h/pay.txt?' + visit)", {AtOnce, Behind, ByUpdate}},
                 {"document.getElementById('bill').submit()", {AtOnce, Behind, ByUpdate}},
                 {"document.getElementById('order').submit()", {AtOnce}},
                 {"open('http://h/pay.xhtml')", {AtOnce}}};
    int visit = 0;  // documents are kept for the day
    for (const auto& [asked, ways] : cases)
        for (const How how : ways) {
            const std::string number = std::to_string(++visit);
            install("shop@acme", {{"index", "<head><script>var visit = " + number +
                                                "</script></head><body>shop<form id='order' "
                                                "hideprocess='true' action='http://h/order'/><form id='bill' "
                                                "action='http://h/bill.txt?" +
                                                number + "' urltype='openfile'/></body>"}});
            server.reset();
            server.addRule(
                {.delay = 500,
                 .headers = {{"Content-Type", ways.size() > 1 ? "application/octet-stream" : "text/html"}},
                 .body = "<html><body>Salary</body></html>"});
            open("shop@acme", "index");
            const size_t before = opened();
            script(asked);
            wait(100);
            if (how == Behind) {  // it has come, and waits until the user is back
                open("tea@acme", "index");
                settle();
            }
            auto* reload = new ReloadApplicationEvent(newString("shop@acme"));
            if (how == ByUpdate) reload->sessions = new HashMap();
            EventManager::postEvent(ModuleWindows, reload);
            settle();
            if (how == Behind) script("open('script:exitapp')");
            settle();
            EXPECT_EQ(texts(), "shop") << asked << how;
            EXPECT_EQ(opened(), before + (how == ByUpdate)) << asked << how;
        }
}

TEST_F(Apps, APageWhoseRequestsAreAllRefusedLeadsToTheLoginOnce) {
    install("shop@acme", {{"index", "<body>shop</body>"}, {"login", "<body>Log in</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    const std::string next = "<nextaction>res:page/login.xhtml</nextaction></fault>";
    write("apps/shop@acme/faults.xml", "<f><fault><code>12</code><description>Who are you?</description>" +
                                           next + "<fault><code>13</code>" + next + "</f>");
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const JRef<String*> login =
        AuthenticationManager::getInstance()->getAttributeFromCode(newString("shop@acme"), 12)->nextAction;
    for (const auto& [code, isBehind] : {std::pair(12, false), {13, false}, {12, true}}) {
        open("shop@acme", "index");
        const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
        const int pages = shop->pages->length();
        // The second time the user has gone back and tries again.
        for (int time = 1; time <= 2; ++time) {
            if (isBehind) open("tea@acme", "index");
            const JRef<String*> asking = shop->getActivePage()->uniqueId;
            for (const auto& page : {JRef<String*>(), login, JRef<String*>()})
                Utils::showHtmlFault(code, newString(""), newString("shop@acme"), asking, {.page = page});
            wait();
            while (texts().find("OK") != std::string::npos) {
                tap("OK");
                wait();
            }
            EXPECT_EQ(shop->pages->length(), pages + 1) << code << isBehind;
            shop->getActivePage()->closePage();
            wait(1500);
        }
    }
}

// Of a rule without words: what was sent, and what starts the app anew again and again.
TEST_F(Apps, ARefusalWhoseCommandTakesThePageAwayIsTold) {
    install("shop@acme", {{"index", "<body>shop</body>"}}, "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>13</code><nextaction>script:reloadapp</nextaction></fault></f>");
    startConnected();
    open("shop@acme", "index");
    const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
    const auto refuse = [&](bool isSent) {
        wait(1500);
        Utils::showHtmlFault(13, newString("No"), newString("shop@acme"), shop->getActivePage()->uniqueId,
                             {.isSent = isSent});
        wait();
        return texts();
    };
    EXPECT_EQ(refuse(true), "shop | Note | No Error code:13 | OK");
    tap("OK");
    EXPECT_EQ(refuse(false), "shop | Note | No Error code:13 | OK | Cancel");
}

TEST_F(Apps, WhoHasLeftWhatHeHasSentHearsThatItWasRefusedAndLogsInOnce) {
    install(
        "shop@acme",
        {{"index", "<body>shop</body>"}, {"order", "<body>order</body>"}, {"login", "<body>Log in</body>"}},
        "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>13</code><nextaction>res:page/login.xhtml</nextaction></fault></f>");
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const auto refuse = [](const JRef<String*>& page) {
        Utils::showHtmlFault(13, newString("Refused"), newString("shop@acme"), page, {.isSent = true});
    };
    open("shop@acme", "index");
    const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
    const JRef<String*> first = shop->getActivePage()->uniqueId;
    open("shop@acme", "order");
    const JRef<String*> second = shop->getActivePage()->uniqueId;
    const int pages = shop->pages->length();
    open("tea@acme", "index");
    refuse(first);
    refuse(second);
    wait();
    while (texts().find("OK") != std::string::npos) {
        tap("OK");
        wait();
    }
    EXPECT_EQ(shop->pages->length(), pages + 1);
    open("shop@acme", "index");
    WinManagerModule::instance()->findPage(second)->closePage();
    wait(1500);
    refuse(second);
    wait();
    EXPECT_NE(texts().find("Refused"), std::string::npos) << texts();
}

TEST_F(Apps, WhoAgreesInVainToWhatAServerAsksHearsOfIt) {
    install("shop@acme",
            {{"index", "<body>shop</body>"},
             {"login", "<body>Log in</body>"},
             {"ask",
              "<html type='alert'><body><alert icontype='ask'><msg>Approve?</msg><nextaction "
              "href='http://h/approve' method='post' target='_self'/><input type='hidden' name='id' "
              "value='7'/></alert>"
              "</body></html>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>13</code><nextaction>res:page/login.xhtml</nextaction></fault></f>");
    startConnected();
    server.addRule({.status = 500,
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<fault><faultcode>13</faultcode><faultstring>Too late</faultstring></fault>"});
    open("shop@acme", "index");
    script("open('ask.xhtml')");
    wait();
    tap("OK");
    settle();
    EXPECT_EQ(texts(), "shop | Note | Too late Error code:13 | OK");
    tap("OK");
    settle();
    EXPECT_EQ(texts(), "Log in");
}

TEST_F(Apps, OneThatStartsAnewLeadsToTheLoginThoughItsOldPagesWereWaitingForThat) {
    install("shop@acme",
            {{"index",
              "<head><script>function ask() { new Ajax('http://h/news', 'get', '', null).send() }"
              "</script></head><body onload='ask()'>shop</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>13</code><nextaction>http://h/login</nextaction></fault></f>");
    startConnected();
    server.addRule({.when = {{"cmd", "AJAXREQ"}},
                    .status = 500,
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<fault><faultcode>13</faultcode></fault>"});
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .delay = 2000,
                    .headers = {{"Content-Type", "text/html"}},
                    .body = "<html><body>Log in</body></html>"});
    open("shop@acme", "index");
    RunLoop::main().runWhile([this] { return server.requests("URLREQ").empty(); }, 120);
    wait(1500);
    EventManager::postEvent(ModuleWindows, new ReloadApplicationEvent(newString("shop@acme")));
    settle();
    EXPECT_EQ(texts(), "Back | Log in");
    EXPECT_EQ(server.requests("URLREQ").size(), 2u);
}

TEST_F(Apps, WhoMistypesHisPasswordHearsOfIt) {
    install("shop@acme",
            {{"login",
              "<body><form id='f' method='post' action='http://h/login'><input name='p'/></form></body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>13</code><nextaction>res:page/login.xhtml</nextaction></fault></f>");
    startConnected();
    server.addRule({.status = 500,
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<fault><faultcode>13</faultcode><faultstring>Wrong</faultstring></fault>"});
    open("shop@acme", "login");
    for (const char* send :
         {"new Ajax('http://h/login', 'get', '', null).send()", "document.getElementById('f').submit()"})
        for (int time = 1; time <= 2; ++time) {
            script(send);
            settle();
            EXPECT_NE(alert().find("Wrong"), std::string::npos) << send << time;
        }
    EXPECT_EQ(WinManagerModule::instance()->findWindow(newString("shop@acme"))->pages->length(), 1);
}

TEST_F(Apps, ARuleLeadsFromAPageToItsFolderAndToTheSameFileWithAQuery) {
    install("shop@acme", {{"index", "<body>shop</body>"}}, "<faultconfig src='res:faults.xml'/>");
    const std::string home = "res:page/index.xhtml";
    const std::vector<std::pair<std::string, std::string>> cases{
        {"http://h/crm/orders", "http://h/crm/"},
        {"http://h/index.php", "http://h/index.php?page=login"},
        {home, home + "?view=login"}};
    std::string rules;
    for (size_t i = 0; i < cases.size(); ++i)
        rules += "<fault><code>" + std::to_string(i) + "</code><nextaction>" + cases[i].second +
                 "</nextaction></fault>";
    write("apps/shop@acme/faults.xml", "<f>" + rules + "</f>");
    startConnected();
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .headers = {{"Content-Type", "text/html"}},
                    .body = "<html><body>Far away</body></html>"});
    open("shop@acme", "index");
    const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
    for (size_t i = 0; i < cases.size(); ++i) {
        script("open('" + cases[i].first + "')");
        settle();
        // The second time he is there.
        for (int time = 1; time <= 2; ++time) {
            Utils::showHtmlFault(int(i), newString(""), newString("shop@acme"),
                                 shop->getActivePage()->uniqueId, {.isByTimer = true});
            settle();
            wait(1500);
            EXPECT_EQ(shop->pages->length(), 3) << cases[i].second << time;
        }
        while (shop->pages->length() > 1) {
            shop->getActivePage()->closePage();
            wait();
        }
    }
}

/// Whoever fills in the login isn't led to another, empty one by what the page below goes on asking.
TEST_F(Apps, APageThatAsksAgainAndAgainLeadsToOneLogin) {
    startConnected();
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>12</code><description>Who are you?</description><nextaction>res:page/login.xhtml"
          "</nextaction></fault><fault><code>13</code><nextaction>res:page/login.xhtml</nextaction></fault>"
          "</f>");
    const std::string ajax = "new Ajax('http://h/news', 'get', '', function () { heard++ }).send()";
    const std::string direct = "new DirectAjax({url: '" + server.address() +
                               "/news?' + Date.now(), successFunction: function () { heard++ }}).send()";
    const auto asking = [](const std::string& send, const std::string& more) {
        return "<html><head><title show='false'/><script>var heard = 0; function ask() { " + send +
               "; } setInterval(ask, 2000)" + more + "</script></head><body>";
    };
    const struct {
        int code;
        std::string send, chain;
    } cases[] = {{12, ajax, ""}, {13, direct, "; function go() { ask(); setTimeout(go, 1500) } go()"}};
    for (const auto& [code, send, chain] : cases) {
        SCOPED_TRACE(std::to_string(code) + send);
        // Also the login asks, as pages with a script in common do.
        install("shop@acme",
                {{"index", asking(send, chain) + "shop</body></html>"},
                 {"login", asking(send, "") + "Log in</body></html>"},
                 {"forgotten", "<body>Your address?</body>"}},
                "<faultconfig src='res:faults.xml'/>");
        server.addRule({.status = 500,
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<fault><faultcode>" + std::to_string(code) + "</faultcode></fault>"});
        open("shop@acme", "index");
        const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
        // Who leaves the login without one is asked again.
        for (int time = 1; time <= 2; ++time) {
            int alerts = 0;
            for (int tick = 0; tick < 5; ++tick) {
                settle();
                if (texts().find("OK") == std::string::npos) continue;
                wait(400);  // until it takes taps
                tap("OK");
                alerts++;
            }
            EXPECT_EQ(texts(), "Log in");
            EXPECT_EQ(shop->pages->length(), 2);
            EXPECT_LE(alerts, code == 12 ? 2 : 0) << "one below, and one of the login itself";
            script("open('res:page/forgotten.xhtml')");
            for (int tick = 0; tick < 3; ++tick) settle();
            EXPECT_EQ(texts(), "Your address?");
            script("close()");
            wait();
            script("close()");
            wait();
        }
        server.reset();
        server.addRule({.status = 200, .body = "news"});
        settle();
        for (int left = 0; texts() != "shop"; ++left) {
            ASSERT_LT(left, 5) << texts();
            if (alert().empty()) shop->getActivePage()->closePage();
            settle();
        }
        script("heard = 0");
        settle();
        EXPECT_NE(script("heard"), "0");
        EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString("shop@acme")));
        wait();
        server.reset();
    }
}

TEST_F(Apps, WhatAPageAsksForAgainAndAgainFailsWithOneWord) {
    install("shop@acme",
            {{"index",
              "<html><head><title show='false'/><script>function ask(what) { new Ajax('http://h/' + what, "
              "'get', '', null).send() }"
              "setInterval(function () { ask('news') }, 2000)</script></head><body>shop</body></html>"}});
    startConnected();
    const std::string fault = "<fault><faultcode>0</faultcode></fault>";
    const auto answer = [this](int status, const std::string& body) {
        server.reset();
        server.addRule({.status = status, .headers = {{"Content-Type", "text/xml"}}, .body = body});
    };
    answer(500, fault);
    open("shop@acme", "index");
    const auto told = [this] {
        int count = 0;
        for (int tick = 0; tick < 4; ++tick) {
            settle();
            count += !alert().empty();
        }
        return count;
    };
    EXPECT_EQ(told(), 1);
    for (const std::string& failure : {fault, std::string("<html>Error</html>")}) {
        answer(200, "<news/>");
        EXPECT_EQ(told(), 0);
        answer(500, failure);
        EXPECT_EQ(told(), 1) << failure;
    }
    // What the user does is answered each time, also when the page puts it off a little.
    for (int time = 1; time <= 2; ++time) {
        script("setTimeout(function () { ask('save') }, 100)");
        EXPECT_EQ(told(), 1) << time;
    }
}

TEST_F(Apps, TwoBehindThatAreRefusedInTheSameWordsAreBothLedToTheirLogin) {
    const std::vector<std::string> both{"shop@acme", "cafe@acme"};
    for (const std::string& app : both) {
        install(app, {{"index", "<body>in</body>"}, {"login", "<body>Log in</body>"}},
                "<faultconfig src='res:faults.xml'/>");
        write("apps/" + app + "/faults.xml",
              "<f><fault><code>12</code><description>Who are you?</description>"
              "<nextaction>res:page/login.xhtml</nextaction></fault></f>");
    }
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const auto pageOf = [](const std::string& app) {
        return WinManagerModule::instance()->findWindow(newString(app))->getActivePage();
    };
    for (const std::string& app : both) open(app, "index");
    open("tea@acme", "index");
    for (const std::string& app : both)
        Utils::showHtmlFault(12, newString(""), newString(app), pageOf(app)->uniqueId);
    wait();
    for (int alert = 0; alert < 2; ++alert) {
        tap("OK");
        wait();
    }
    for (const std::string& app : both)
        EXPECT_TRUE(pageOf(app)->pageUrl->endsWith("login.xhtml")) << pageOf(app)->pageUrl->str();
}

TEST_F(Apps, ARuleThatClosesThePageLeavesTheOneThatTheUserHasGoneOnTo) {
    install("shop@acme",
            {{"index", "<body>shop</body>"}, {"order", "<body>order</body>"}, {"note", "<body>note</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>12</code><description>It is "
          "closed</description><nextaction>script:close</nextaction></fault></f>");
    startConnected();
    open("shop@acme", "index");
    open("shop@acme", "order");
    const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
    const JRef<String*> asking = shop->getActivePage()->uniqueId;
    open("shop@acme", "note");
    for (int request = 0; request < 3; ++request)
        Utils::showHtmlFault(12, newString(""), newString("shop@acme"), asking);
    wait();
    tap("OK");
    wait();
    EXPECT_EQ(texts(), "note");
    EXPECT_EQ(shop->pages->length(), 2);
}

TEST_F(Apps, OneThatStartsAnewFromItsServerStaysBehindAndLeavesNoEmptyScreen) {
    install("shop@acme", {{"index", "<body>shop</body>"}});
    write("apps/shop@acme/config.xml",
          "<config><appid>shop@acme</appid><homepage src='http://shop.test/home'/></config>");
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    // A page, a fault, and a document in place of the page.
    for (const auto& [status, type] :
         {std::pair(200, "text/html"), {500, "text/html"}, {200, "application/octet-stream"}}) {
        const bool isPage = status == 200 && type == std::string("text/html");
        server.addRule({.when = {{"cmd", "URLREQ"}},
                        .status = status,
                        .headers = {{"Content-Type", type}},
                        .body = isPage          ? "<html><body>new shop</body></html>"
                                : status == 200 ? "PK"
                                                : ""});
        open("shop@acme", "index");
        script("setTimeout(function () { open('script:reloadapp') }, 1500)");
        open("tea@acme", "index");
        wait(1500);
        settle();
        EXPECT_EQ(texts(), "tea") << status << type;
        script("open('script:exitapp')");
        wait();
        if (status == 500) tap("OK");
        wait();
        EXPECT_EQ(texts() == "Back | new shop", isPage);
        EXPECT_EQ(bool(WinManagerModule::instance()->findWindow(newString("shop@acme"))), isPage) << type;
    }
}

TEST_F(Apps, OneThatStartsAnewFromItsServerIsntClosedByWhatItsOldPageHasAskedFor) {
    install("shop@acme", {{"index", "<body>shop<img id='i' style='width:9;height:9'/></body>"}});
    write("apps/shop@acme/config.xml",
          "<config><appid>shop@acme</appid><homepage src='http://shop.test/home'/></config>");
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    open("tea@acme", "index");
    for (const std::string asks :
         {"document.getElementById('i').src = 'http://shop.test/a'", "open('http://shop.test/a')"}) {
        for (const int status : {200, 500}) {
            open("shop@acme", "index");
            server.addRule({.when = {{"cmd", "URLREQ"}},
                            .delay = 600,
                            .status = 200,
                            .headers = {{"Content-Type", "text/html"}},
                            .body = "<html><body>new shop</body></html>"});
            server.addRule({.when = {{"cmd", "URLREQ"}},
                            .times = 1,
                            .delay = 200,
                            .status = status,
                            .headers = {{"Content-Type", "application/octet-stream"}},
                            .body = "PK"});
            const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
            const size_t before = server.requests("URLREQ").size();
            script(asks);
            RunLoop::main().runWhile([&] { return server.requests("URLREQ").size() == before; }, 20);
            script("open('script:reloadapp')");
            settle();
            EXPECT_EQ(WinManagerModule::instance()->findWindow(newString("shop@acme")), shop)
                << asks << status;
        }
    }
}

TEST_F(Apps, AMessageThatIsClosedEndsNoneThatIsStartingAnew) {
    startWithShopOnServer();
    install("tea@acme", {{"index", "<body>tea</body>"}});
    Utils::openApp(newString("shop@acme"));
    settle();
    script("setTimeout(function () { open('script:reloadapp') }, 1500)");
    open("tea@acme", "index");
    const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
    RunLoop::main().runWhile([&] { return !shop->pages->isEmpty(); }, 20);
    send("script:closepush(0,17)");
    EXPECT_EQ(WinManagerModule::instance()->findWindow(newString("shop@acme")), shop);
    settle();
    EXPECT_EQ(server.requests("EXITPUSHPROCESS").size(), 3U) << "one for each open app";
}

TEST_F(Apps, WhatAsksForANewStartMayCloseMeanwhile) {
    startWithShopOnServer();
    for (const char* how : {"util.setCdf('night'); close()", "confirm('Anew?', () => util.setCdf('day'))"}) {
        Utils::openApp(newString("shop@acme"));
        settle();
        const JRef<Window*> shop = WinManagerModule::instance()->findWindow(newString("shop@acme"));
        script(how);
        if (std::string(how).starts_with("confirm")) {
            wait();
            tap("OK");
        }
        settle();
        EXPECT_EQ(WinManagerModule::instance()->findWindow(newString("shop@acme")), shop) << how;
        EXPECT_EQ(texts(), "Back | shop") << how;
    }
}

TEST_F(Apps, AnUpdateAsksAlsoWhenWhatWasTappedLastIsOutOfSightOrGone) {
    const std::string form =
        "<div id='d'><input type='button' value='Add'/></div><input type='text' id='t'/>";
    install("shop@acme", {{"index", "<body>" + form + "</body>"}});
    install("tabs@acme", {{"index", "<body><page>" + form + "</page><page id='p'>two</page></body>"}});
    install("menu@acme",
            {{"index", "<htmlgroup id='g'><main src='form.xhtml'/><left src='side.xhtml'/></htmlgroup>"},
             {"form", "<body>" + form + "</body>"},
             {"side", "<body>menu</body>"}});
    startConnected();
    for (const auto& [app, next] : {std::pair("shop@acme", "document.getElementById('d').innerHTML = 'row'"),
                                    {"tabs@acme", "document.getElementById('p').show()"},
                                    {"menu@acme", "util.getHtmlGroupById('g').showLeftPage()"}}) {
        open(app, "index");
        tap("Add");
        script(next);
        wait();
        send(std::string("script:closesrv?id=") + app);
        EXPECT_NE(alert().find("Start it anew now?"), std::string::npos) << app;
    }
}

TEST_F(Apps, AnUpdateAsksAlsoWhereOnlyABarOrASliderWasUsed) {
    install("shop@acme",
            {{"index",
              "<head><title show='false'/><script>function scan() { document.getElementById('d').innerHTML = "
              "'row' }</script></head><header><titlebar rcaption='Scan' riconhref='scan()'/></header>"
              "<body><slider id='s' maxvalue='10'/><div id='d'/></body>"}});
    startConnected();
    const auto slide = [this] {
        for (const ScreenView& view : screenViews()) {
            if (view.id != "s") continue;
            const std::string y = std::to_string(int(view.frame.center().y));
            const std::string from = std::to_string(int(view.frame.origin.x) + 12);
            command(R"({"do":"drag","ms":300,"from":[)" + from + "," + y + R"(],"to":[160,)" + y + "]}");
        }
    };
    const auto value = [this] { return script("document.getElementById('s').value"); };
    const std::tuple<const char*, std::function<void()>, bool> cases[] = {
        {"nothing", [] {}, false},
        {"bar", [this] { tap("Scan"); }, true},
        {"slider", slide, true},
        {"bar, then built anew",
         [this] {
             tap("Scan");
             wait();
             script("open('script:refresh')");
         },
         false}};
    for (const auto& [what, use, asks] : cases) {
        open("shop@acme", "index");
        const std::string before = value() + texts();
        use();
        wait();
        EXPECT_EQ(value() + texts() != before, asks) << what;
        send("script:closesrv?id=shop@acme");
        EXPECT_EQ(alert().find("Start it anew now?") != std::string::npos, asks) << what;
        send("script:exitallapp");
    }
}

TEST_F(Apps, WhatLeadsIntoAnAppIsSeenBeforeItStartsAnewInItsNewVersion) {
    install("shop@acme", {{"index", "<body>old</body>"}, {"order", "<body>order 7</body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    open("shop@acme", "index");
    open("tea@acme", "index");
    install("shop@acme", {{"index", "<body>new</body>"}});
    send("script:closesrv?id=shop@acme");
    open("shop@acme", "order");  // as a message or a link does
    settle();
    EXPECT_EQ(alert() + texts(), "order 7");
    script("open('script:close')");
    settle();
    EXPECT_EQ(alert() + texts(), "tea");
    WinManagerModule::instance()->switchToApp(newString("shop@acme"));
    settle();
    EXPECT_EQ(alert() + texts(), "new");
}

TEST_F(Apps, OneThatIsOpenedAgainKeepsNothingOfTheTimeBefore) {
    install("shop@acme", {{"index", "<body/>"}});
    write("apps/shop@acme/config.xml",
          "<config><appid>shop@acme</appid><homepage src='http://shop.test/home'/>"
          "<faultconfig src='res:faults.xml'/></config>");
    const auto sayOnFault = [](const std::string& text) {
        write("apps/shop@acme/faults.xml",
              "<f><fault><code>12</code><description>" + text + "</description></fault></f>");
    };
    sayOnFault("Call 555");
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    open("tea@acme", "index");
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .headers = {{"Content-Type", "application/uixml+xml"}},
                    .body = "<html><body>shop</body></html>"});
    server.addRule({.when = {{"cmd", "URLREQ"}}, .times = 1, .status = 503});
    script(
        "var order = new ParamerInfo(); order.key = 'order'; order.value = '7';"
        "setTimeout(function () { util.openApp('shop@acme', [order]) }, 900)");
    WinManagerModule::instance()->setFront(nullptr);  // the app that asks is behind
    wait(2000);
    settle();
    while (!alert().empty()) settle();
    EXPECT_FALSE(WinManagerModule::instance()->findWindow(newString("shop@acme")));
    open("shop@acme", "index");  // as an address from outside does
    EXPECT_EQ(script("String(getStringSession('order'))"), "null") << "was meant for the opening that failed";
    Utils::openApp(newString("shop@acme"));
    settle();
    EXPECT_EQ(texts(), "shop");
    EXPECT_EQ(script("String(getStringSession('order'))"), "null");

    sayOnFault("Call 556");  // as an update brings it
    script("open('script:reloadapp')");
    settle();
    Utils::showHtmlFault(12, newString(""), newString("shop@acme"));
    EXPECT_EQ(alert(), "Call 556");
}

TEST_F(Apps, WhatOneIsOpenedWithWaitsForALoginButNotForWhoComesFromOutside) {
    install("tea@acme", {{"index", "<body>tea</body>"}});
    install("shop@acme", {{"index", "<body>shop</body>"}});
    write("apps/shop@acme/config.xml",
          "<config><appid>shop@acme</appid><homepage src='http://shop.test/home'/>"
          "<faultconfig src='res:faults.xml'/></config>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>12</code><nextaction>http://shop.test/login</nextaction></fault></f>");
    startConnected();
    const JRef<String*> shop = newString("shop@acme");
    const std::function<void()> fromOutside[] = {
        [] {},
        [&] {
            EventManager::postEvent(
                ModuleWindows,
                OpenPageEvent::ofFile(newString(file("apps/shop@acme/page/index.xhtml")), shop));
        },
        [&] {  // a message
            Utils::followNextAction(newString("res:page/index.xhtml"), shop, nullptr,
                                    WinManagerModule::instance()->seenNow());
        }};
    for (const auto& comes : fromOutside) {
        const bool hasLogin = &comes == fromOutside;
        server.reset();
        if (hasLogin)
            server.addRule({.when = {{"cmd", "URLREQ"}},
                            .headers = {{"Content-Type", "application/uixml+xml"}},
                            .body = "<html><body>shop</body></html>"});
        server.addRule({.when = {{"cmd", "URLREQ"}},
                        .times = hasLogin ? 1 : -1,
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<fault><faultcode>12</faultcode><faultstring>No</faultstring></fault>"});
        open("tea@acme", "index");
        script(
            "var order = new ParamerInfo(); order.key = 'order'; order.value = '7';"
            "util.openApp('shop@acme', [order])");
        settle();
        while (!alert().empty()) settle();
        EXPECT_EQ(texts(), hasLogin ? "shop" : "tea");
        comes();
        settle();
        EXPECT_EQ(texts(), "shop");
        EXPECT_EQ(script("String(getStringSession('order'))"), hasLogin ? "7" : "null");
        script("open('script:exitapp')");
        wait();
    }
}

TEST_F(Apps, OneThatIsAskedForAgainOnItsWayGetsWhatWasMeantForIt) {
    write("apps/shop@acme/config.xml",
          "<config><appid>shop@acme</appid><homepage src='http://shop.test/home'/></config>");
    startConnected();
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .delay = 300,
                    .headers = {{"Content-Type", "application/uixml+xml"}},
                    .body = "<html><body>shop</body></html>"});
    const JRef<HashMap*> order = new HashMap();
    order->put("order", "7");
    Utils::openApp(newString("shop@acme"), nullptr, order);
    Utils::openApp(newString("shop@acme"));
    settle();
    EXPECT_EQ(script("getStringSession('order')"), "7");
}

TEST_F(Apps, NoCommandDeletesAnythingButTheAppThatItNames) {
    startConnected();
    installVersion("notes", "1.0");
    installVersion("other", "1.0");
    write("apps/loose.txt", "x");
    const auto everything = [this] {
        return isInstalled("notes") && isInstalled("other") && isInstalled("home_kest@lumenwise") &&
               NSFileManager::fileExistsAtPath(file("apps/loose.txt")) &&
               NSFileManager::fileExistsAtPath(file("data/sys"));
    };
    for (const char* id : {"", ".", "..", "../data", "other/..", "a\\b", "home_kest@lumenwise"}) {
        for (const char* name : {"doremoveapp", "doremove", "srvmng.remove", "srvmng.removeimmediate",
                                 "dosetup", "srvmng.setupimmediate", "srvmng.sync"})
            send(std::string("script:") + name + "?id=" + id);
        EXPECT_EQ(logic().srvManager().processRemoveScript(newString(id)), 0) << id;
        EXPECT_TRUE(everything()) << id;
    }
    // Before any app was named.
    send("script:doremoveapp");
    send("script:doremove");
    EXPECT_TRUE(everything());
    EXPECT_EQ(asked("UNINSTALLAPP"), "");

    // An app that is called like the client's own database doesn't take that along.
    DatabaseManager& databases = *DatabaseManager::getInstance();
    databases.executeUpdate(newString("create table proof(x)"));
    installVersion("system", "1.0");
    EXPECT_EQ(logic().srvManager().processRemoveScript(newString("system")), 1);
    settle();  // or the next report may overtake this one
    databases.createSysDataBase(newString("SYSTEM"));
    EXPECT_TRUE(databases.isTableExit(newString("proof")));

    databases.openDataBase(newString("notes"));
    send("script:doremoveapp?id=NOTES");
    EXPECT_FALSE(isInstalled("notes"));
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/db/notes.db3")));
    EXPECT_TRUE(isInstalled("other"));
    EXPECT_EQ(asked("UNINSTALLAPP"), "system notes ");
}

TEST_F(Apps, AnAnsweredQuestionMeansTheAppThatItAskedAbout) {
    startConnected();
    installVersion("notes", "1.0");
    installVersion("other", "1.0");
    send("script:srvmng.remove?id=notes");
    send("script:srvmng.remove?id=other");
    EXPECT_NE(alert(), "");
    tap("OK");
    settle();
    EXPECT_FALSE(isInstalled("notes"));
    EXPECT_TRUE(isInstalled("other"));

    // Another app is named before the box has been shown.
    installVersion("notes", "1.0");
    EventManager::getInstance()->postEvent(ModuleLogic,
                                           new ExecuteScriptEvent(newString("script:doremove?id=notes")));
    send("script:srvmng.open?id=other");
    EXPECT_FALSE(isInstalled("notes"));
    EXPECT_TRUE(isInstalled("other"));
}

TEST_F(Apps, APageThatIsCalledLikeTheClientsOwnStaysWhenAnotherAppGoes) {
    startConnected();
    installVersion("notes", "1.0");
    installVersion("shop", "1.0");
    for (const std::string id : {"appinfo", "srvmng"}) {
        write("apps/shop/page/" + id + ".xhtml",
              "<html id='" + id + "'><body>about " + id + "</body></html>");
        open("shop", id);
        installVersion("notes", "1.0");
        send("script:doremoveapp?id=notes");
        EXPECT_NE(texts().find("about " + id), std::string::npos) << texts();
    }
}

TEST_F(Apps, AUserSetsTheServerThenInstallsOpensUpdatesAndRemovesOne) {
    start();  // knows no server
    const auto follow = [this](const std::string& link) {
        script("open('" + link + "')");
        settle();
    };
    follow("script:srvmng.list");
    EXPECT_EQ(alert(), "Please enter the address of your server in the settings.");
    EXPECT_NE(texts().find("Postcards"), std::string::npos) << texts();  // what is installed can be seen
    follow("script:gosetting");
    const auto tapRightOfBar = [this] { command(R"({"do":"tap","x":300,"y":44})"); };
    const auto fill = [this](const std::string& id, const std::string& text) {
        for (const ScreenView& view : screenViews())
            if (view.id == id && view.visible) {
                const CGPoint at = view.frame.center();
                command("{\"do\":\"tap\",\"x\":" + std::to_string(at.x) + ",\"y\":" + std::to_string(at.y) +
                        "}");
            }
        command(R"({"do":"key","name":"SelectAll"})");
        command("{\"do\":\"type\",\"text\":\"" + text + "\"}");
    };
    fill("ip", "127.0.0.1");
    fill("port", std::to_string(server.port()));
    tapRightOfBar();
    settle();
    EXPECT_EQ(read("data/sys/kestsetting.plist").find("127.0.0.1") != std::string::npos, true);
    EXPECT_EQ(server.requests("QUERYLATESTCLIENT").size(), 1u);

    follow("script:srvmng.list");
    tapRightOfBar();
    settle();
    EXPECT_NE(texts().find("Notes"), std::string::npos) << texts();
    const auto agree = [&](const std::string& link, const std::string& question, const std::string& done) {
        follow(link);
        EXPECT_NE(texts().find(question), std::string::npos) << texts();
        tap("OK");
        command(R"({"do":"settle","ms":120000})");
        EXPECT_NE(texts().find(done), std::string::npos) << texts();
        settle();
    };
    agree("script:srvmng.setup?id=notes", "Install “Notes”?", "The app is ready");
    ASSERT_TRUE(isInstalled("notes")) << texts();
    follow("script:openapplication(notes)");
    EXPECT_EQ(Global::getGlobal()->getCurrentAppId()->str(), "notes");
    EXPECT_NE(texts().find("No notes yet"), std::string::npos) << texts();
    send("script:exitallapp");

    follow("script:srvmng.list");
    agree("script:srvmng.update?id=notes", "Update “Notes”?", "The app is ready");
    EXPECT_NE(read("apps/notes/config.xml").find("<version>1.1"), std::string::npos);
    follow("script:srvmng.list");
    agree("script:srvmng.remove?id=notes", "Remove “Notes” and its data?", "Removed");
    EXPECT_FALSE(isInstalled("notes"));
    EXPECT_EQ(asked("UNINSTALLAPP"), "notes ");
    EXPECT_EQ(alert(), "");  // the server's empty answer is no page
}

TEST_F(Apps, TheirListIsShownAlsoWhenItLiesBelowAnotherPage) {
    startConnected();
    for (const std::string command : {"srvmng.list", "goabout", "srvmng.list"}) {
        script("open('script:" + command + "')");
        settle();
    }
    EXPECT_NE(texts().find("Postcards"), std::string::npos) << texts();
    script("close()");
    settle();
    EXPECT_NE(texts().find("Version"), std::string::npos) << texts();
}

TEST_F(Apps, AnUpdateKeepsWhatPeopleHaveEnteredHoweverTheIdIsWritten) {
    standin::Rule offer;
    offer.when = {{"cmd", "GETAPP"}};
    offer.headers = {{"Content-Type", "application/octet-stream"},
                     {"Content-Disposition", "attachment;filename=dy56aXA="}};
    offer.body = standin::zip({{"config.xml", "<app><appid>Weather</appid><version>2.0</version></app>"}});
    startConnected();
    server.addRule(offer);
    logic().srvManager().processSrvMngListRsp(
        new ByteStream(("<list>" + app("Weather", "2.0") + "</list>").c_str()), nullptr);
    send("script:dosetup?id=WEATHER");
    DatabaseManager& databases = *DatabaseManager::getInstance();
    const auto hasEntries = [&] {
        databases.closeDataBase(newString("weather"));
        return databases.openDataBase(newString("weather"))->isTableExit(newString("entries"));
    };
    EXPECT_TRUE(databases.openDataBase(newString("weather"))->executeUpdate("create table entries(x)"));
    for (const char* command : {"script:doupdate?id=Weather", "script:doupdatenoask?id=Weather&version=2.0",
                                "script:srvmng.setupimmediate?id=weather"}) {
        installVersion("weather", "1.0");
        send(command);
        EXPECT_NE(read("apps/weather/config.xml").find("2.0"), std::string::npos) << command;
        EXPECT_TRUE(hasEntries()) << command;
    }
    // Its description was damaged and has been set aside.
    NSFileManager::removeItem(file("apps/weather/config.xml"));
    send("script:dosetup?id=weather");
    EXPECT_TRUE(isInstalled("weather") && hasEntries());
    EXPECT_EQ(asked("GETAPP"), "Weather Weather Weather Weather Weather ");
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("apps")).value_or(std::vector<std::string>()),
              (std::vector<std::string>{"gallery@lumenwise", "home_kest@lumenwise", "postcards@lumenwise",
                                        "tea@lumenwise", "weather"}));
}

TEST_F(Apps, AnAppThatIsInstalledTwiceAtOnceKeepsWhatPeopleEnterInBetween) {
    standin::Files files{{"config.xml", "<app><appid>weather</appid><version>2.0</version></app>"}};
    for (int i = 0; i < 600; ++i) files["days/" + std::to_string(i)] = "sunny";
    startConnected();
    server.addRule({.when = {{"cmd", "GETAPP"}},
                    .headers = {{"Content-Type", "application/octet-stream"},
                                {"Content-Disposition", "attachment;filename=dy56aXA="}},
                    .body = standin::zip(files)});
    script(
        "var ended = 0, apps = new AppManager(); apps.isSetupAppShowProgress = false;"
        "apps.onSetupAppCallback = function() { ended++; };"
        "apps.startSetupApp('weather'); apps.startSetupApp('weather');");
    RunLoop::main().runWhile([this] { return script("ended") == "0"; }, 120);
    DataBase* entries = DatabaseManager::getInstance()->openDataBase(newString("weather"));
    EXPECT_TRUE(entries->executeUpdate("create table entries(x)"));
    settle();
    EXPECT_EQ(script("ended"), "2");
    EXPECT_TRUE(DatabaseManager::getInstance()
                    ->openDataBase(newString("weather"))
                    ->isTableExit(newString("entries")));
}

TEST_F(Apps, AnInstallThatWasBrokenOffGoesOnWithTheServersNewVersion) {
    startConnected();
    standin::Rule broken;
    broken.when = {{"cmd", "GETAPP"}};
    broken.cut = 100;
    broken.times = 1;
    server.addRule(broken);
    send("script:dosetup?id=notes");
    EXPECT_NE(alert(), "");
    EXPECT_FALSE(isInstalled("notes"));
    // The server offers the next version from now on.
    send("script:dosetup?id=notes");
    EXPECT_EQ(alert(), "");
    EXPECT_NE(read("apps/notes/config.xml").find("<version>1.1"), std::string::npos);
}

TEST_F(Apps, AnInstallThatWasBrokenOffGoesOnAlsoWhenItIsAskedForTwiceAtOnce) {
    startConnected();
    standin::Rule broken, slow;
    broken.when = slow.when = {{"cmd", "GETAPP"}};
    broken.cut = 100;
    broken.times = 1;
    slow.pace = 2000;
    server.addRule(slow);
    server.addRule(broken);
    send("script:dosetup?id=notes");
    EXPECT_NE(alert(), "");
    script(
        "var done = '', apps = new AppManager(); apps.isSetupAppShowProgress = false;"
        "apps.onSetupAppCallback = function() { done += apps.isSetupAppSuccess() + ' '; };"
        "apps.startSetupApp('notes'); apps.startSetupApp('notes');");
    settle();
    EXPECT_EQ(script("done"), "true true ");
    EXPECT_TRUE(isInstalled("notes"));
}

TEST_F(Apps, APackageIsOneWhateverItsTypeAndARefusalInItsPlaceLeavesNoProgressBehind) {
    startConnected();
    standin::Rule answer{.when = {{"cmd", "GETAPP"}}, .headers = {{"Content-Type", "text/xml"}}};
    for (const bool isRefused : {true, false}) {
        answer.body = isRefused ? std::optional("<fault/>") : std::nullopt;
        server.addRule(answer);
        send("script:dosetup?id=notes");
        wait(5000);
        EXPECT_EQ(texts().find("％"), std::string::npos) << texts();
        EXPECT_EQ(isInstalled("notes"), !isRefused);
    }
}

TEST_F(Apps, TheirListIsRightAgainThoughTheUserHasTurnedToAnotherAppMeanwhile) {
    for (const char* app : {"shop@acme", "tasks@acme"}) install(app, {{"index", "<body>At work</body>"}});
    startConnected();
    open("shop@acme", "index");
    script("open('script:srvmng.list')");
    settle();
    EXPECT_NE(texts().find("Postcards"), std::string::npos) << texts();
    open("tasks@acme", "index");
    LogicManagerModule::instance()->srvManager().processRemoveScript(newString("postcards@lumenwise"));
    settle();
    WinManagerModule::instance()->switchToApp(newString("shop@acme"));
    settle();
    EXPECT_NE(texts().find("Gallery"), std::string::npos) << texts();
    EXPECT_EQ(texts().find("Postcards"), std::string::npos) << texts();
}

TEST_F(Apps, AnAppThatIsRemovedWhileItsUpdateComesStaysAway) {
    startConnected();
    installVersion("weather", "1.0");
    server.addRule({.when = {{"cmd", "GETAPP"}}, .delay = 500});
    logic().srvManager().processSetupScript(newString("weather"), {}, false);
    RunLoop::main().runWhile([this] { return server.requests("GETAPP").empty(); }, 120);
    logic().srvManager().processRemoveScript(newString("weather"));
    settle();
    EXPECT_FALSE(isInstalled("weather"));
    EXPECT_EQ(alert(), "");
}

TEST_F(Apps, AnAppThatIsRemovedWhileItsUpdateIsUnpackedStaysAway) {
    standin::Files files{{"config.xml", "<app><appid>weather</appid><version>2.0</version></app>"}};
    for (int i = 0; i < 600; ++i) files["days/" + std::to_string(i)] = "sunny";
    startConnected();
    installVersion("weather", "1.0");
    server.addRule({.when = {{"cmd", "GETAPP"}},
                    .headers = {{"Content-Type", "application/octet-stream"},
                                {"Content-Disposition", "attachment;filename=dy56aXA="}},
                    .body = standin::zip(files)});
    logic().srvManager().processSetupScript(newString("weather"), {}, false);
    RunLoop::main().runWhile([this] { return server.requests("GETAPP").empty(); }, 120);
    const auto isPackage = [](const HttpReqInfo& request) { return request.requestType == RequestGetApp; };
    RunLoop::main().runWhile([&] { return bool(Http::getInstance()->findRequest(isPackage)); }, 120);
    logic().srvManager().processRemoveScript(newString("weather"));
    settle();
    EXPECT_FALSE(isInstalled("weather"));
}

TEST_F(Apps, WhatOneWritesAtItsEndGoesWithIt) {
    const std::string remove =
        "m = new AppManager(); m.isRemoveAppShowProgress = false; m.startRemoveApp('notes@acme')";
    install("other@acme", {{"index", "<body>other</body>"}});
    install("next@acme", {{"index", "<body>next</body>"}});
    startConnected();
    const std::string leadsOn = "m.onRemoveAppCallback = () => util.openApp('next@acme')";
    for (const auto& [app, removal] : {std::pair("notes@acme", remove),
                                       {"notes@acme", remove + "; " + leadsOn},
                                       {"other@acme", remove},
                                       {"other@acme", "open('script:doremoveapp?id=notes@acme')"}}) {
        install("notes@acme",
                {{"index",
                  "<head><script>function end() { savePageData('draft');"
                  "util.getAppDb('notes@acme') }</script></head>"
                  "<body ondestroy='end()'><form><input type='text' id='t' name='t'/></form></body>"}});
        open("notes@acme", "index");
        script("document.getElementById('t').value = 'of before'");
        if (app != std::string("notes@acme")) open(app, "index");
        script(removal);
        settle();
        EXPECT_EQ(texts() == "next", std::string(removal).ends_with(leadsOn)) << texts();
        EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps/notes@acme"))) << app;
        EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/db/notes@acme.db3"))) << app;
        install("notes@acme", {{"index", "<body><form><input type='text' id='t' name='t'/></form></body>"}});
        open("notes@acme", "index");
        EXPECT_EQ(script("loadPageData('draft'); document.getElementById('t').value"), "") << app;
        send("script:exitallapp");
    }
}

TEST_F(Apps, AnUpdateThatIsLeftToTheUserCanBeStoppedHalfWay) {
    install("weather", {{"index", "<body>half written</body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const auto isPackage = [](const HttpReqInfo& request) { return request.requestType == RequestGetApp; };
    for (const auto& [policy, isRequired] : {std::pair("3", false), {"1", true}}) {
        standin::Rule offer;
        offer.when = {{"cmd", "QUERYLATESTAPP"}};
        offer.headers = {{"Content-Type", "text/xml"}};
        offer.body = "<app><latestversion>2.0</latestversion><msg>There is more</msg><updatepolicy>" +
                     std::string(policy) + "</updatepolicy></app>";
        server.reset();
        server.addRule(offer);
        server.addRule({.when = {{"cmd", "GETAPP"}},
                        .headers = {{"Content-Type", "application/octet-stream"}},
                        .body = std::string(2'000'000, 'x'),
                        .pace = 20'000});
        open("weather", "index");
        script("util.startAppUpdate()");
        settle();
        tap("OK");
        const auto isSeen = [this] { return texts().find("％") != std::string::npos; };
        RunLoop::main().runWhile([&] { return !isSeen(); }, 120);
        open("tea@acme", "index");
        wait();
        EXPECT_EQ(texts(), "tea") << "the box of the update stays with its app";
        script("open('script:exitapp')");
        wait();
        EXPECT_TRUE(isSeen()) << texts();
        HttpReqEvent stop(newString("weather"), RequestInterrupt);
        stop.refId = Http::getInstance()->findRequest(isPackage)->requestId;
        EventManager::getInstance()->getModule(ModuleConnect)->handleEvent(stop);
        wait();
        EXPECT_TRUE(texts().starts_with("half written")) << policy << texts();
        EXPECT_EQ(alert().find("required update") != std::string::npos, isRequired) << policy;
    }
}

TEST_F(Apps, AnUpdateIsOfferedAndSeenOnlyInTheAppThatHasAskedForIt) {
    install("weather", {{"index", "<body>weather</body>"}, {"storm", "<body>storm</body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const auto isSeen = [this] { return texts().find("％") != std::string::npos; };
    const auto find = [](int type) {
        return Http::getInstance()->findRequest(
            [type](const HttpReqInfo& request) { return request.requestType == type; });
    };
    for (const char* policy : {"1", "2", "3"}) {
        server.reset();
        server.addRule({.when = {{"cmd", "QUERYLATESTAPP"}},
                        .delay = 1000,
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<app><latestversion>2.0</latestversion><msg>There is more</msg>"
                                "<updatepolicy>" +
                                std::string(policy) + "</updatepolicy></app>"});
        server.addRule({.when = {{"cmd", "GETAPP"}},
                        .headers = {{"Content-Type", "application/octet-stream"}},
                        .body = std::string(2'000'000, 'x'),
                        .pace = 20'000});
        open("weather", "index");
        script("util.startAppUpdate()");
        open("weather", "storm");  // the whole app waits, not only the page that has asked
        open("tea@acme", "index");
        wait();
        RunLoop::main().runWhile([&] { return bool(find(RequestQueryLatestApp)); }, 20);
        wait();
        EXPECT_EQ(texts(), "tea") << policy;
        if (*policy != '2') {
            script("open('script:exitapp')");
            wait();
            EXPECT_NE(texts().find("There is more"), std::string::npos) << policy << texts();
            open("tea@acme", "index");  // by a link of another program, which doesn't wait for the answer
            tap("OK");
            wait();
            EXPECT_EQ(texts(), "tea") << policy;
        }
        script("open('script:exitapp')");
        wait();
        RunLoop::main().runWhile([&] { return !isSeen(); }, 20);
        EXPECT_TRUE(isSeen()) << policy << texts();
        const JRef<HttpReqInfo*> package = find(RequestGetApp);
        ASSERT_TRUE(package);
        Http::getInstance()->removeInfoByRequestID(package->requestId, {RequestOutcome::Dropped});
        wait();
        script("open('script:exitapp')");
        wait();
    }
}

/// What the user has sent he takes for done, and hears of at once.
TEST_F(Apps, AFailureIsToldOnceAndInTheAppThatHasAsked) {
    install("shop@acme",
            {{"index",
              "<head><script/></head><body>shop<form id='f' method='post' action='http://h/order'>"
              "<input name='n' value='3'/></form></body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const struct {
        std::string asked, toldWhen;
    } cases[] = {{"document.getElementById('f').submit()", "at once"},
                 {"new DirectFormSubmit({url: '" + server.address() +
                      "/order', method: 'post', data: [{name: 'n', value: '3'}]}).send()",
                  "at once"},
                 {"new Ajax('http://h/stock', 'get', '', null).send()", "back"},
                 {"new AppManager().startGetApps()", "back home"}};
    for (const auto& [asked, toldWhen] : cases)
        for (const std::string way : {"back", "closed", "home"}) {
            SCOPED_TRACE(asked + " " + way);
            server.reset();
            server.addRule(
                {.delay = 300,
                 .status = 500,
                 .headers = {{"Content-Type", "text/xml"}},
                 .body = "<fault><faultcode>9</faultcode><faultstring>Sold out</faultstring></fault>"});
            open("shop@acme", "index");
            script(asked);
            open("tea@acme", "index");
            settle();
            EXPECT_EQ(alert().find("Sold out") != std::string::npos, toldWhen == "at once");
            EXPECT_EQ(texts(), "tea");
            if (way == "home") script("open('script:gohome')");
            if (way == "closed") Utils::closeApp(newString("shop@acme"));
            if (way == "back") script("open('script:exitapp')");
            settle();
            const bool isTold = alert().find("Sold out") != std::string::npos;
            EXPECT_EQ(isTold, toldWhen.find(way) != std::string::npos);
            send("script:exitallapp");
            EXPECT_TRUE(!isTold || alert().empty());
            alert();
        }
}

TEST_F(Apps, WhatHasBeenSentInVainIsToldAlsoAtHomeAndWhenItsAppHasEnded) {
    // A rule that only leads somewhere, unseen.
    install("shop@acme", {{"index", "<body>shop</body>"}, {"help", "<body>help</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>9</code><nextaction>res:page/help.xhtml</nextaction></fault></f>");
    startConnected();
    for (const int type : {RequestFormSubmit, RequestSignatureSubmit}) {
        for (const char* answer : {"text/xml", "text/html"}) {
            for (const char* way : {"script:gohome", "script:exitapp"}) {
                server.addRule({.delay = 600,
                                .status = 500,
                                .headers = {{"Content-Type", answer}},
                                .body = answer == std::string("text/xml")
                                            ? "<fault><faultcode>9</faultcode></fault>"
                                            : "<html><body>Error 500</body></html>"});
                open("shop@acme", "index");
                auto* sent = new HttpReqEvent(newString("shop@acme"), type);
                sent->pageUrl = WinManagerModule::instance()->getActivePage()->uniqueId;
                EventManager::getInstance()->handleEvent(ModuleConnect, sent);
                script("open('" + std::string(way) + "')");
                settle();
                EXPECT_NE(alert(), "") << type << answer << way;
                EXPECT_EQ(alert(), "");
                server.reset();
            }
        }
    }
}

TEST_F(Apps, OneThatIsCoveredDownloadsWithoutComingInFront) {
    for (const std::string app : {"shop", "tea"})
        install(app + "@acme", {{"index", "<body>" + app + "</body>"}});
    startConnected();
    for (const std::string file : {"plan", ""}) {
        server.reset();
        server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .body = file});
        open("shop@acme", "index");
        script("setTimeout(() => open('download:http://demo/" + file + ".txt'), 2000)");
        open("tea@acme", "index");
        wait(3000);
        settle();
        EXPECT_EQ(server.requests("DOWNLOAD").size(), 1u);
        EXPECT_EQ(texts(), "tea") << file;
    }
}

TEST_F(Apps, OneThatHasClosedStaysSoWhenWhatItDownloadsFails) {
    install("shop@acme", {{"index", "<body>shop</body>"}, {"help", "<body>help</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/shop@acme/faults.xml",
          "<f><fault><code>7001</code><nextaction>res:page/help.xhtml</nextaction></fault></f>");
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    for (const auto& [command, asking] : {std::pair("DOWNLOAD", "open('download:http://demo/plan.pdf')"),
                                          {"GETAPPLIST", "open('script:srvmng.list')"}}) {
        server.addRule({.when = {{"cmd", command}}, .delay = 600, .status = 404});
        open("tea@acme", "index");
        open("shop@acme", "index");
        script(asking);
        wait(100);
        script("open('script:exitapp')");
        settle();
        EXPECT_FALSE(WinManagerModule::instance()->findWindow(newString("shop@acme"))) << command;
        EXPECT_NE(alert(), "") << command;
    }
}

TEST_F(Apps, WhoInstallsOneThatIsOpenHearsWhereHeIsThatItHasFailed) {
    install("tea@acme", {{"index", "<body>tea</body>"}});
    install("store@acme", {{"index", "<body>store</body>"}, {"detail", "<body>detail</body>"}});
    startConnected();
    server.addRule({.when = {{"cmd", "GETAPP"}}, .delay = 600, .status = 404});
    open("tea@acme", "index");
    open("store@acme", "index");
    script("open('res:page/detail.xhtml')");
    wait();
    script(
        "var apps = new AppManager(); apps.isSetupAppShowProgress = false;"
        "apps.onSetupAppCallback = function () {}; apps.startSetupApp('tea@acme')");
    script("close()");
    settle();
    EXPECT_NE(alert().find("couldn't find"), std::string::npos) << texts();
}

TEST_F(Apps, OneThatAStoreHasUpdatedShowsItsNewPagesWhenItIsSeenAgain) {
    install("weather", {{"index", "<body>old</body>"}});
    install("store@acme", {{"index", "<body>store</body>"}});
    startConnected();
    offerUpdate("2.0", standin::zip({{"config.xml",
                                      "<app><appid>weather</appid><version>2.0</version><homepage "
                                      "src=\"res:page/index.xhtml\"/></app>"},
                                     {"page/index.xhtml", "<html><body>new</body></html>"}}));
    for (const bool isBehind : {false, true}) {
        install("weather", {{"index", "<body>old</body>"}});
        if (!isBehind) open("weather", "index");
        open("store@acme", "index");
        script(
            "var apps = new AppManager(); apps.isSetupAppShowProgress = false; "
            "apps.onSetupAppCallback = function () {}; "
            "setTimeout(function () { apps.startSetupApp('weather') }, 1000)");
        if (isBehind) open("weather", "index");
        wait(1000);
        settle();
        if (!isBehind) script("close()");
        settle();
        EXPECT_EQ(texts(), "new") << isBehind;
        send("script:exitallapp");
    }
}

TEST_F(Apps, WhatOneAsksFromBehindGoesByItsOwnRules) {
    for (const std::string id : {"shop@acme", "tea@acme"}) {
        install(id, {{"index", "<head><script/></head><body>" + id + "</body>"}},
                "<faultconfig src='res:faults.xml'/>");
        write("apps/" + id + "/faults.xml",
              "<f><fault><code>1001</code><description>Log in to " + id +
                  "</description><nextaction>res:page/login.xhtml</nextaction></fault></f>");
    }
    startConnected();
    const auto answer = [this](const char* cmd, const char* body) {
        server.addRule({.when = {{"cmd", cmd}},
                        .headers = {{"Content-Type", "text/xml"}, {"Content-Disposition", ""}},
                        .body = body});
    };
    for (const char* cmd : {"GETAPP", "GETAPPLIST", "USERREGISTER"})
        answer(cmd, "<fault><faultcode>1001</faultcode></fault>");
    answer("QUERYLATESTAPP", "<app><latestversion>2.0</latestversion><updatepolicy>2</updatepolicy></app>");
    for (const std::string asked :
         {"util.startAppUpdate()", "apps.startSetupApp('shop@acme')", "apps.startGetApps()",
          "var user = util.getRegister(); user.username = 'Ann'; util.setRegister(user, function () {})"}) {
        open("shop@acme", "index");
        script("var apps = new AppManager(); setTimeout(function () { " + asked + " }, 1000)");
        open("tea@acme", "index");
        wait(1000);
        settle();
        EXPECT_EQ(texts(), "tea@acme") << asked;
        script("open('script:exitapp')");
        settle();
        EXPECT_EQ(alert().find("Log in to shop@acme"), 0u) << asked;
        send("script:exitallapp");
    }
}

TEST_F(Apps, ARequiredUpdateLetsTheUserLogInFirst) {
    install("weather", {{"index", "<body>weather</body>"}, {"login", "<body>Name</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/weather/faults.xml",
          "<f><fault><code>1001</code><description>Please log in.</description>"
          "<nextaction>res:page/login.xhtml</nextaction></fault></f>");
    startConnected();
    open("weather", "index");
    for (const auto& [cmd, body] :
         {std::pair{"QUERYLATESTAPP",
                    "<app><latestversion>2.0</latestversion><updatepolicy>1</updatepolicy></app>"},
          {"GETAPP", "<fault><faultcode>1001</faultcode></fault>"}})
        server.addRule({.when = {{"cmd", cmd}},
                        .headers = {{"Content-Type", "text/xml"}, {"Content-Disposition", ""}},
                        .body = body});
    script("util.startAppUpdate()");
    settle();
    tap("OK");
    settle();
    EXPECT_NE(texts().find("Please log in."), std::string::npos);
    tap("OK");
    settle();
    EXPECT_EQ(texts(), "Name") << "and no question over it";

    // The rule is the app's own also while the app list is still in front.
    send("script:exitallapp");
    write("apps/weather/config.xml",
          "<config><appid>weather</appid><version>1.0</version><homepage src='http://shop.test/home'/>"
          "<faultconfig src='res:faults.xml'/></config>");
    write("apps/weather/faults.xml",
          "<f><fault><code>1001</code><nextaction>res:page/login.xhtml</nextaction></fault></f>");
    const auto answer = [this](const char* cmd, const char* body) {
        server.addRule({.when = {{"cmd", cmd}}, .headers = {{"Content-Type", "text/xml"}}, .body = body});
    };
    answer("QUERYLATESTAPP", "<app><latestversion>2.0</latestversion><updatepolicy>2</updatepolicy></app>");
    answer("URLREQ", "<fault><faultcode>1001</faultcode></fault>");
    send("script:openapplication(weather)");
    settle();
    EXPECT_EQ(texts(), "Name");
}

TEST_F(Apps, AnUpdateThatFailsOrComesIsToldInItsApp) {
    install("weather", {{"index", "<body>weather</body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    const struct {
        const char* policy;
        int status;
        std::string told;
    } cases[] = {{"1", 404, "required update"},
                 {"2", 404, "required update"},
                 {"3", 404, "couldn't find"},
                 {"2", 404, ""},  // its app has closed
                 {"2", 200, "The app is ready"}};
    for (const auto& [policy, status, told] : cases) {
        SCOPED_TRACE(std::string(policy) + told);
        server.reset();
        server.addRule({.when = {{"cmd", "QUERYLATESTAPP"}},
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<app><latestversion>2.0</latestversion><updatepolicy>" +
                                std::string(policy) + "</updatepolicy></app>"});
        server.addRule({.when = {{"cmd", "GETAPP"}},
                        .delay = 600,
                        .status = status,
                        .headers = {{"Content-Type", "application/octet-stream"}},
                        .body = newWeather("1.0")});
        open("weather", "index");
        // What must come is asked for again and again.
        script("util.startAppUpdate()" +
               std::string(*policy == '2' ? "; setInterval(util.startAppUpdate, 9000)" : ""));
        RunLoop::main().runWhile(
            [] { return !isUnderWay(RequestGetApp) && texts().find("OK") == std::string::npos; }, 20);
        if (*policy != '2') {
            wait(400);
            tap("OK");
        }
        open("tea@acme", "index");
        if (told.empty()) Utils::closeApp(newString("weather"));
        RunLoop::main().runWhile([] { return isUnderWay(RequestGetApp); }, 60);
        const auto& packaged = Http::getInstance()->announcedVersions["weather"].packaged;
        if (status == 200) RunLoop::main().runWhile([&] { return !packaged; }, 60);
        for (int moment = 0; moment < 4; ++moment) {
            wait(400);
            EXPECT_EQ(texts(), "tea");
        }
        if (status != 200) settle();
        script("open('script:exitapp')");
        wait(700);
        EXPECT_NE(texts().find(told), std::string::npos) << texts();
        settle();
        EXPECT_EQ(alert().empty(), told.empty() || status == 200);
        EXPECT_EQ(alert(), "");
        send("script:exitallapp");
    }
}

/// Else he would lose what he has begun there.
TEST_F(Apps, NobodyIsAskedAboutARequiredUpdateThatHasStoppedAtHomeOrHasComeSince) {
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    for (const bool comes : {false, true}) {
        install("weather", {{"index", "<body>weather</body>"}});
        offerUpdate("2.0", newWeather("2.0"));
        server.addRule({.when = {{"cmd", "GETAPP"}}, .times = 1, .delay = 1500, .status = 404});
        open("weather", "index");
        script("util.startAppUpdate(); setTimeout(util.startAppUpdate, " +
               std::string(comes ? "9000)" : "9000000)"));
        if (comes)
            open("tea@acme", "index");
        else
            script("open('script:gohome')");
        settle();
        wait(12000);
        settle();
        EXPECT_EQ(texts().find("update"), std::string::npos) << texts();
        EXPECT_EQ(server.requests("GETAPP").size(), comes ? 2u : 1u);
        WinManagerModule::instance()->switchToApp(newString("weather"));
        wait();
        const std::string told = alert();
        EXPECT_TRUE(comes ? told.empty() : told.find("couldn't find") != std::string::npos) << told;
        settle();
        EXPECT_EQ(texts(), comes ? "new" : "weather");
        send("script:exitallapp");
        server.reset();
    }
}

TEST_F(Apps, OneThatHasClosedIsOfferedNoUpdate) {
    install("weather", {{"index", "<body>weather</body>"}});
    install("tea@acme", {{"index", "<body>tea</body>"}});
    startConnected();
    for (const char* policy : {"1", "2", "3"}) {
        server.reset();
        server.addRule({.when = {{"cmd", "QUERYLATESTAPP"}},
                        .delay = 300,
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<app><latestversion>2.0</latestversion><updatepolicy>" +
                                std::string(policy) + "</updatepolicy></app>"});
        open("weather", "index");
        script("util.startAppUpdate(); open('script:exitapp')");
        open("tea@acme", "index");
        settle();
        EXPECT_EQ(texts(), "tea") << policy;
        EXPECT_TRUE(server.requests("GETAPP").empty());
        alert();
    }
}

TEST_F(Apps, ASilentUpdateEndsNoScreenThatAScriptHasOpened) {
    startConnected();
    offerUpdate("2.0", newWeather("2.0"));
    for (const std::string opens : {"util.openSystemContact()", "util.openBgServiceManagerUI()"}) {
        install("weather", {{"index", "<body>weather</body>"}});
        open("weather", "index");
        script(opens + "; util.startAppUpdate()");
        settle();
        EXPECT_NE(alert().find("Start it anew now?"), std::string::npos) << opens << texts();
        send("script:exitallapp");
    }
}

// It still has to know what for.
TEST_F(Apps, OneThatAnotherHasOpenedForSomethingDoesItAlsoAfterItsUpdate) {
    install("weather", {{"index", "<body>old</body>"}});
    install("shop@acme", {{"index", "<body>shop</body>"}});
    startConnected();
    offerUpdate("2.0", newWeather("2.0"));
    open("shop@acme", "index");
    const JRef<HashMap*> town = new HashMap();
    town->put("town", "York");
    Utils::openApp(newString("weather"), nullptr, town);
    wait();
    script("setStringSession('own', 'old'); util.startAppUpdate()");
    settle();
    EXPECT_EQ(texts(), "new");
    EXPECT_EQ(script("getStringSession('town') + getStringSession('own')"), "Yorknull");
}

TEST_F(Apps, AnUpdateOfTheStartAppTakesNothingThatIsBeingWritten) {
    install("start@acme", {{"index", "<body>old<input type='text' id='t'/></body>"}});
    startConnected();
    Global& global = *Global::getGlobal();
    global.getKESTDictionary().set("home", "start@acme");
    global.setDirectLoadApp();
    open("start@acme", "index");
    tap("old");
    script("document.getElementById('t').value = 'half a report'");
    const std::string good = standin::zip({{"config.xml",
                                            "<app><appid>start@acme</appid><version>2.0</version><homepage "
                                            "src=\"res:page/index.xhtml\"/></app>"},
                                           {"page/index.xhtml", "<html><body>new</body></html>"}});
    for (const bool isGood : {false, true}) {
        offerUpdate("2.0", isGood ? good : "PK, but no package");
        script("util.startAppUpdate()");
        settle();
        EXPECT_EQ(alert().find("Start it anew now?") != std::string::npos, isGood);
        EXPECT_EQ(script("document.getElementById('t').value"), "half a report") << isGood;
    }
}

// Its orders, and the question for the next version, would go to the demo centre's server.
TEST_F(Apps, AnUpdateStaysWithItsServerThoughItIsStillMarkedForTheDemoCentre) {
    installVersion("weather", "1.0");
    startConnected();
    offerUpdate("2.0", standin::zip({{"config.xml",
                                      "<app isdemo=\"true\"><appid>weather</appid><version>2.0</version>"
                                      "<homepage src=\"res:index.xhtml\"/></app>"}}));
    feed("notification", R"({"type":"app","app":"weather","page":"index.xhtml"})");
    settle();
    EXPECT_NE(read("apps/weather/config.xml").find("2.0"), std::string::npos);
    EXPECT_EQ(Utils::isDemoApp(newString("weather")), false);
}

TEST_F(Apps, AnUpdateLeavesThePageThatAMessageHasOpened) {
    const std::string package = standin::zip({{"config.xml",
                                               "<app><appid>weather</appid><version>2.0</version><homepage "
                                               "src=\"res:index.xhtml\"/></app>"},
                                              {"index.xhtml", "<html><body>new</body></html>"}});
    startConnected();
    offerUpdate("2.0", package);
    // An app that doesn't say its version is older than any that does.
    for (const auto& [page, version, seen] : {std::tuple("index", "", "new"), {"storm", "1.0", "storm"}}) {
        installVersion("weather", version);
        write("apps/weather/storm.xhtml", "<html><body>storm</body></html>");
        feed("notification", R"({"type":"app","app":"weather","page":")" + std::string(page) + R"(.xhtml"})");
        command(R"({"do":"settle","ms":120000})");
        wait();
        EXPECT_TRUE(texts().starts_with(seen)) << texts();
        EXPECT_NE(read("apps/weather/config.xml").find("2.0"), std::string::npos);
        send("script:exitallapp");
    }
    // Somebody has forgotten to raise the version in the package, or puts that there later.
    offerUpdate("3.0", package);
    const size_t before = server.requests("GETAPP").size();
    for (int time = 0; time < 3; ++time) {
        feed("notification", R"({"type":"app","app":"weather","page":"index.xhtml"})");
        settle();
        EXPECT_EQ(server.requests("GETAPP").size(), before + 1);
        send("script:exitallapp");
        wait(3600000);
    }
}
