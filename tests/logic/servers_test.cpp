// Two servers and two users, one client: what belongs to one never reaches the other.
#include "LogicClient.h"
#include "conn/DeviceActions.h"
#include "conn/Registration.h"
#include "conn/ServerSettings.h"
#include "conn/events/ConnentURLEvent.h"
#include "event/PushEvent.h"
#include "kestclient/KestClientMain.h"
#include "os/base/Texts.h"
#include "os/db/PushMessages.h"
#include "os/utils/Files.h"
#include "os/utils/Wipe.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/CookieStore.h"
#include "view/download/DownLoadManager.h"
#include "view/push/PushStore.h"

namespace {

constexpr char App[] = "news@acme";

class Servers : public LogicClient {
  protected:
    Servers() : other(sourcePath("/tests/server/demo")) {}

    void launch() {
        LaunchArguments options;
        options.server = server.address();
        options.demoServer = other.address();
        RunningClient::launch(options);
        settle();
        server.reset();
        other.reset();
    }
    void settle() {
        LogicClient::settle();
        while (!alert().empty()) {
        }  // each server offers a new client
    }
    void turnTo(const standin::StandInServer& wanted) {
        const auto outcome = ServerSettings::apply({{"ip", wanted.address()}});
        EXPECT_EQ(outcome.fault, "");
        settle();
    }
    void enterDemoCentre(bool isIn) {
        tap(isIn ? "Demos" : "Back");
        settle();
        EXPECT_EQ(Global::getGlobal()->getNetWorkSetingType(),
                  isIn ? NetWorkSettingDemoCentre : NetWorkSettingOwnServer);
    }
    void registerAs(const char* name, const char* enterprise = "") {
        EXPECT_EQ(Registration::save(newString(name), newString(""), newString(enterprise)), nullptr);
        settle();
    }
    /// "id:title:page" of each message that the client has now, newest first.
    std::string messages() {
        EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetMessages));
        settle();
        std::string all;
        const JRef<ArrayList*> rows =
            Utils::getPushInfo(newString("select * from pushmessage order by rid desc"));
        for (int i = 0; i < rows->length(); ++i) {
            const PnsPushMsgInfo& row = *rows->at<PnsPushMsgInfo*>(i);
            const JRef<String*> page = newString(PushStore::folderOf(row.docid) + "index.xhtml");
            all += row.docid->str() + ":" + row.title->str() + ":" + cText(Utils::readTxtFile(page)) +
                   (row.isread ? "* " : " ");
        }
        return all;
    }
    void installDemoApp(const std::map<std::string, std::string>& pages) {
        install("dice", pages);
        const std::string config = read("apps/dice/config.xml");
        write("apps/dice/config.xml", "<config isdemo=\"true\"" + config.substr(config.find(' ')));
    }
    static void offer(standin::StandInServer& from, const std::string& id, const std::string& title) {
        from.platform().push().send(
            {.id = id, .title = title, .app = App, .attachment = {{"index.xhtml", "from " + title}}});
    }

    standin::StandInServer other;
};

}  // namespace

TEST_F(Servers, countTheirMessagesThemselves) {
    server.platform().push().offer();
    other.platform().push().offer();
    offer(server, "1", "one");
    offer(server, "2", "two");
    launch();
    EXPECT_EQ(messages(), "2:two:from two 1:one:from one ");
    PushStore::markRead(newString("1"));
    Utils::deletePushMsgByID(newString("2"));

    offer(other, "1", "else");
    enterDemoCentre(true);
    EXPECT_EQ(messages(), "1:else:from else ");
    enterDemoCentre(false);
    EXPECT_EQ(messages(), "1:one:from one* ") << "what was read and deleted stays so";
    turnTo(other);
    EXPECT_EQ(messages(), "1:else:from else ");
    launch();  // set to the first one again
    EXPECT_EQ(messages(), "1:one:from one* ");
}

TEST_F(Servers, sendEachUserHisOwnMessages) {
    server.platform().push().offer();
    offer(server, "1", "one");
    launch();
    EXPECT_EQ(messages(), "1:one:from one ");
    PushStore::markRead(newString("1"));
    registerAs("Ann");
    EXPECT_EQ(messages(), "1:one:from one* ") << "who registers keeps what has come before";
    Utils::deletePushMsgByID(newString("1"));
    registerAs("Bob");
    EXPECT_EQ(messages(), "1:one:from one ") << "asked anew";
    registerAs("Ann");
    EXPECT_EQ(messages(), "");
}

TEST_F(Servers, sendAWipedDeviceAllMessagesOfItsUser) {
    server.platform().push().offer();
    offer(server, "1", "one");
    launch();
    registerAs("Ann");
    EXPECT_EQ(messages(), "1:one:from one ");
    KestClientMain::release();
    ASSERT_TRUE(Utils::doSomethingWhileReciveBomb());
    launch();
    EXPECT_EQ(messages(), "1:one:from one ");
    registerAs("Ann");
    EXPECT_EQ(messages(), "1:one:from one ");
}

TEST_F(Servers, leaveWhoCorrectsHisFirstRegistrationWhatHasComeBefore) {
    server.platform().push().offer();
    offer(server, "1", "one");
    launch();
    EXPECT_EQ(messages(), "1:one:from one ");
    PushStore::markRead(newString("1"));
    server.addRule({.when = {{"cmd", "USERREGISTER"}}, .times = 3, .status = 500});
    for (const char* name : {"Ann", "Anne", "", "Ann"}) {
        registerAs(name);
        EXPECT_EQ(messages(), "1:one:from one* ") << name;
    }
    registerAs("Bob");
    EXPECT_EQ(messages(), "1:one:from one ") << "Ann has been accepted";
}

/// The server has let him in since, which it says to nobody.
TEST_F(Servers, endTheSessionOfWhoRegisteredWhileTheyWereAwayForTheNextUser) {
    server.platform().push().offer();
    offer(server, "1", "one");
    launch();
    server.addRule({.when = {{"cmd", "USERREGISTER"}}, .times = 1, .status = 503});
    registerAs("Ann");
    EXPECT_EQ(messages(), "1:one:from one ");
    PushStore::markRead(newString("1"));
    wait(3600 * 1000);
    const NSURL address = *NSURL::URLWithString(server.address());
    NSHTTPCookieStorage& cookies = NSHTTPCookieStorage::sharedHTTPCookieStorage();
    cookies.setCookie({.name = "login", .value = "Ann", .domain = ""}, address);
    registerAs("Bob");
    EXPECT_EQ(messages(), "1:one:from one ") << "asked anew";
    for (const auto& cookie : cookies.cookiesForURL(address)) EXPECT_NE(cookie.name, "login");
}

TEST_F(Servers, leaveWhoRegistersWithAnEnterpriseCodeWhatHasComeBefore) {
    server.platform().push().offer();
    offer(server, "1", "one");
    launch();
    EXPECT_EQ(messages(), "1:one:from one ");
    PushStore::markRead(newString("1"));
    registerAs("Ann", "acme");
    EXPECT_EQ(messages(), "1:one:from one* ");
}

/// As a settings file that comes later brings one to everybody, and the next one takes it back.
TEST_F(Servers, leaveWhoGetsAnEnterpriseCodeHisMessages) {
    server.platform().push().offer();
    offer(server, "1", "one");
    launch();
    registerAs("Ann");
    EXPECT_EQ(messages(), "1:one:from one ");
    PushStore::markRead(newString("1"));
    for (const char* code : {"acme", "", "acme", "else"}) {
        settings().ec_ = newString(code);
        ASSERT_TRUE(Global::getGlobal()->saveSetting());
        launch();
        EXPECT_EQ(messages(), "1:one:from one* ") << code;
    }
}

TEST_F(Servers, knowAUserAgainWhomAPageHasRegisteredWithABlankBehindHisName) {
    server.platform().push().offer();
    offer(server, "1", "one");
    launch();
    registerAs("Ann ");
    EXPECT_EQ(messages(), "1:one:from one ");
    Utils::deletePushMsgByID(newString("1"));
    launch();
    EXPECT_EQ(messages(), "");
}

TEST_F(Servers, sendADocumentToWhoAsksForIt) {
    launch();
    const auto open = [this] {
        server.reset();
        send("script:downloadandopenfile.notes.*UTF-8.*pay.txt.*http://any.host/handbook.txt");
        return server.requests("DOWNLOAD").size();
    };
    const auto opened = [this] { return command(R"({"do":"opened"})").find("opened")->children.size(); };
    const size_t before = opened();
    feed("date", R"("2030-03-05T12:00:00")");
    registerAs("Ann");
    EXPECT_EQ(open(), 1u);
    EXPECT_EQ(open(), 0u);
    registerAs("Bob");
    EXPECT_EQ(open(), 1u);
    registerAs("Ann");
    EXPECT_EQ(open(), 0u);
    feed("date", R"("2030-03-06T12:00:00")");
    EXPECT_EQ(open(), 1u) << "today's is another than yesterday's";
    EXPECT_EQ(open(), 0u);
    EXPECT_EQ(opened() - before, 6u);
    EXPECT_TRUE(DownLoadManager::getInstance()->downloading().isEmpty());
}

TEST_F(Servers, sendEachUserHisOwnPictures) {
    install(App, {{"index", "<body><img src='http://any.host/pay.png'/></body>"}});
    launch();
    const std::string picture(UIImage::imageWithColor(UIColor(1, 0, 0), {9, 9})->pngData().view());
    for (const auto& [name, asked] : {std::pair("Ann", 1u), {"Bob", 1u}, {"Ann", 0u}}) {
        server.reset();
        server.addRule(
            {.when = {{"cmd", "URLREQ"}}, .headers = {{"Content-Type", "image/png"}}, .body = picture});
        registerAs(name);
        open(App, "index");
        settle();
        EXPECT_EQ(server.requests("URLREQ").size(), asked) << name;
    }
}

TEST_F(Servers, getTheFormsOfTheirOwnApps) {
    install(App, {{"index", "<body>front</body>"},
                  {"leave",
                   "<body><form action='http://any.host/leave'><input type='hidden' name='days' "
                   "value='3'/><input type='submit' value='Send'/></form></body>"}});
    launch();
    registerAs("Ann");
    enterDemoCentre(true);
    server.reset();
    other.reset();
    feed("notification", R"({"type":"app","app":"news@acme","page":"page/leave.xhtml"})");
    settle();
    tap("Send");
    settle();
    EXPECT_EQ(Global::getGlobal()->getNetWorkSetingType(), NetWorkSettingDemoCentre);
    ASSERT_EQ(server.requests("FORMSUBMIT").size(), 1u);
    EXPECT_EQ(server.requests("FORMSUBMIT")[0]["encname"], "QW5u");
    EXPECT_TRUE(other.requests("FORMSUBMIT").empty());
    EXPECT_TRUE(other.requests("QUERYLATESTAPP").empty());
}

TEST_F(Servers, showTheirAppsTheirOwnPictures) {
    launch();
    enterDemoCentre(true);
    for (const auto& [app, isDemo, from, color] : {std::tuple(App, "", &server, UIColor(1, 0, 0)),
                                                   {"dice", "isdemo='true' ", &other, UIColor(0, 0, 1)}}) {
        install(app, {{"index",
                       "<html><head><title show='false'/></head><body><album ishidecaption='true'>"
                       "<photo icon='http://any.host/a.png'/></album></body></html>"}});
        const std::string config = std::string("apps/") + app + "/config.xml";
        write(config, replaced(read(config), "<config ", std::string("<config ") + isDemo));
        const NSData picture = UIImage::imageWithColor(color, {40, 40})->pngData();
        from->addRule({.when = {{"cmd", "URLREQ"}},
                       .headers = {{"Content-Type", "image/png"}},
                       .body = std::string(picture.view())});
        open(app, "index");
        settle();
        EXPECT_EQ(screenColor({53, 40}), from == &server ? "#FF0000" : "#0000FF");
    }
}

TEST_F(Servers, getTheLogsThatTheyAskFor) {
    install(App, {{"index", "<body/>"}});
    write("apps/news@acme/config.xml",
          replaced(read("apps/news@acme/config.xml"), "<config ", "<config isdemo=\"true\" "));
    launch();
    open(App, "index");  // an app of the demo centre's, by a message
    server.reset();
    server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}}, .headers = {{"Logupload", "1"}}});
    script("util.getlastclient()");
    settle();
    EXPECT_EQ(server.requests("NORMALLOGUPLOAD").size(), 1u);
    EXPECT_EQ(other.requests("NORMALLOGUPLOAD").size(), 0u);
}

TEST_F(Servers, hearNothingOfTheUserAsDemoCentreNorSayWhoHeIs) {
    launch();
    registerAs("Ann");
    write("sys_crash_log.txt", "Ann's client has crashed");
    const std::string before = cText(Global::getGlobal()->getESN());
    other.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}},
                   .headers = {{"Content-Type", "text/xml"}, {"Logupload", "1"}},
                   .body = "<client><latestversion>null</latestversion><msg>null</msg><bcsurl>" +
                           other.address() +
                           "</bcsurl><terminalinfo><esn>demo</esn></terminalinfo></client>"});
    enterDemoCentre(true);
    EXPECT_EQ(other.requests("QUERYLATESTCLIENT").size(), 1u);
    EXPECT_TRUE(other.requests("NORMALLOGUPLOAD").empty() && other.requests("ERRORLOGUPLOAD").empty());
    EXPECT_TRUE(isStored("sys_crash_log.txt")) << "it waits for the company's server";
    EXPECT_EQ(cText(Global::getGlobal()->getESN()), before);
}

TEST_F(Servers, areGreetedOnceAndLeftByTheUserThatTheyKnow) {
    install(App, {{"index", "<body/>"}});
    launch();
    registerAs("Ann");
    open(App, "index");
    server.reset();
    const standin::Rule ending{
        .when = {{"cmd", "EXITCLIENT"}}, .delay = 1500, .headers = {{"Set-Cookie", "session=ended; path=/"}}};
    server.addRule(ending);
    other.addRule(ending);
    turnTo(other);
    turnTo(server);
    for (standin::StandInServer* each : {&server, &other}) {
        ASSERT_EQ(each->requests("EXITCLIENT").size(), 1u);
        EXPECT_EQ(each->requests("EXITCLIENT")[0]["encname"], "QW5u");
        EXPECT_EQ(each->requests("EXITCLIENT")[0]["cookie"], "session=standin") << "which ends there";
        EXPECT_EQ(each->requests("QUERYLATESTCLIENT").size(), 1u);
    }
    for (const NSHTTPCookie& cookie : NSHTTPCookieStorage::sharedHTTPCookieStorage().cookies())
        EXPECT_EQ(cookie.value, "standin") << "the session with the next server, on the same host";
}

TEST_F(Servers, stayKnownDuringALookAtTheDemoCentre) {
    launch();
    const std::string answer =
        "<client><latestversion>null</latestversion><msg>null</msg><bcsurl>http://platform.example</bcsurl></"
        "client>";
    server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}}, .body = answer});
    turnTo(other);
    turnTo(server);
    const OaSetInfo& settings = *Global::getGlobal()->getOaSetInfo();
    const std::string platform = settings.platformAddress().text();
    EXPECT_NE(platform, server.address());
    server.addRule({.status = 503});
    enterDemoCentre(true);
    enterDemoCentre(false);
    EXPECT_EQ(settings.platformAddress().text(), platform);
}

TEST_F(Servers, leavePeopleTheirPages) {
    install(App, {{"index", "<body>list</body>"}, {"form", "<body>half filled</body>"}});
    launch();
    open(App, "index");
    open(App, "form");
    send("script:gohome");
    enterDemoCentre(true);
    enterDemoCentre(false);
    EXPECT_EQ(WinManagerModule::instance()->findWindow(newString(App))->pages->length(), 2);
}

TEST_F(Servers, keepTheUserLoggedInUntilHeLeavesThem) {
    const std::string page = "<html%><head><title show='false'/></head><body/></html>";
    install(App, {{"index", replaced(page, "%", "")}});
    installDemoApp({{"index", replaced(page, "%", "")}, {"login", replaced(page, "%", " islogin='true'")}});
    launch();
    const auto sent = [this](standin::StandInServer& to, const char* app, const char* from = "index") {
        open(app, from);
        script("new Ajax('http://any.host/order', 'GET', '', () => {}, () => {}).send()");
        settle();
        const auto requests = to.requests("AJAXREQ");
        return requests.empty() ? "nothing" : requests.back()["cookie"];
    };
    const auto logIn = [&](standin::StandInServer& at, const char* app, const std::string& name) {
        at.addRule({.when = {{"cmd", "AJAXREQ"}},
                    .times = 1,
                    .headers = {{"Set-Cookie", "login=" + name + "; path=/"}}});
        sent(at, app);
    };
    const std::string asAnn = "session=standin; login=Ann";
    logIn(server, App, "Ann");
    const NSHTTPCookie elsewhere{.name = "ticket", .value = "Ann", .domain = "login.acme.example"};
    NSHTTPCookieStorage& cookies = NSHTTPCookieStorage::sharedHTTPCookieStorage();
    cookies.setCookie(elsewhere, *NSURL::URLWithString(server.address()));
    send("script:gohome");
    enterDemoCentre(true);
    EXPECT_EQ(sent(server, App), asAnn);
    logIn(other, "dice", "demo");
    EXPECT_EQ(sent(other, "dice"), "session=standin; login=demo");
    EXPECT_EQ(sent(other, "dice", "login"), "") << "it begins a session of its own";
    logIn(other, "dice", "demo");
    EXPECT_EQ(sent(server, App), asAnn);
    send("script:gohome");
    enterDemoCentre(false);
    EXPECT_EQ(sent(server, App), asAnn);
    EXPECT_EQ(std::ranges::count(cookies.cookies(), elsewhere), 1);
    send("script:gohome");
    enterDemoCentre(true);
    EXPECT_TRUE(server.requests("EXITCLIENT").empty() && other.requests("EXITCLIENT").empty());
    other.addRule({.when = {{"cmd", "EXITCLIENT"}}, .silent = true});
    Utils::sayFarewell();
    ASSERT_EQ(server.requests("EXITCLIENT").size(), 1u) << "though the other doesn't answer";
    EXPECT_EQ(server.requests("EXITCLIENT")[0]["cookie"], asAnn);
    EXPECT_EQ(other.requests("EXITCLIENT").size(), 1u);
}

/// Whomever they ask, and wherever the two servers lie.
TEST_F(Servers, shareNoSessionWithAppsOfTheOther) {
    const std::string page = "<html><head><title show='false'/></head><body>%</body></html>";
    const std::string picture = "<img src='directurl:" + server.address() + "/picture.png'/>";
    install(App, {{"index", replaced(page, "%", "")}, {"picture", replaced(page, "%", picture)}});
    installDemoApp({{"index", replaced(page, "%", "")}, {"picture", replaced(page, "%", picture)}});
    launch();
    const auto storageOf = [](const std::string& app) -> NSHTTPCookieStorage& {
        return app == App ? NSHTTPCookieStorage::sharedHTTPCookieStorage()
                          : NSHTTPCookieStorage::demoStorage();
    };
    const NSURL url = *NSURL::URLWithString(server.address());
    const std::string address = "{url: '" + server.address() + "/jobs/upload', ";
    const std::string codes[] = {
        "new DirectAjax(" + address + "method: 'GET', successFunction: () => {}}).send()",
        "new DirectDownload(" + address + "path: 'sys:data/x'}).send()",
        "new DirectFormSubmit(" + address + "requestData: [{type: 0, name: 'a', value: 'b'}]}).send()",
        "util.addFormSubmitJob(" + address + "data: [{type: '0', name: 'a', value: 'b'}]})",
        "new Ajax('http://any.host/order', 'GET', '', () => {}, () => {}).send()",
        "",
    };
    for (const bool isInDemoCentre : {false, true, false}) {
        if (isInDemoCentre) enterDemoCentre(true);
        for (const std::string app : {App, "dice"})
            for (const std::string& code : codes) {
                for (const char* one : {App, "dice"}) {
                    storageOf(one).clearSession();
                    storageOf(one).setCookie({.name = "of", .value = one, .domain = "127.0.0.1"}, url);
                }
                server.reset();
                other.reset();
                open(app.c_str(), code.empty() ? "picture" : "index");
                if (!code.empty()) script(code);
                settle();
                std::string cookies;
                for (const auto* at : {&server, &other})
                    for (const standin::Request& request : at->requests()) cookies += request["cookie"] + " ";
                EXPECT_NE(cookies.find("of=" + app), std::string::npos) << app << " " << code << cookies;
                EXPECT_EQ(cookies.find(app == App ? "of=dice" : "of=news"), std::string::npos)
                    << app << " " << code << cookies;
            }
        send("script:gohome");
        if (isInDemoCentre) enterDemoCentre(false);
    }
}

TEST_F(Servers, keepTheirAppsApart) {
    install(App, {{"index", "<body/>"}});
    launch();
    enterDemoCentre(true);
    send("script:srvmng.setupimmediate?id=dice");
    EXPECT_EQ(other.requests("GETAPP").size(), 1u);
    LogicManagerModule::instance()->srvManager().processRemoveScript(newString(App));
    settle();
    enterDemoCentre(false);
    EXPECT_EQ(server.requests("UNINSTALLAPP").size(), 1u);
    send("script:srvmng.setupimmediate?id=dice");
    EXPECT_EQ(alert(), "The demo centre has put an app “dice” on this device. Remove it there first.");
    EXPECT_EQ(other.requests("GETAPP").size() + server.requests("GETAPP").size(), 1u);
}

/// Neither while the user looks into the demo centre, nor from an app of that when he has come back.
TEST_F(Servers, areNeitherSetNorToldWhoHeIsByAppsOfTheOther) {
    constexpr std::array commands{"savesetting", "savesettingadvanced", "saveuserinfo", "enterdemo"};
    std::string page =
        "<body><form><input name='ip' value='new.org'/><input name='savecachedays' value='9'/>"
        "<input name='username' value='Zoe'/><input name='ec' value='zoo'/></form>";
    for (const char* command : commands)
        page += std::string("<a href='script:") + command + "'>" + command + "</a>";
    install(App, {{"index", page + "</body>"}});
    installDemoApp({{"index", page + "</body>"}});
    launch();
    registerAs("Ann", "acme");
    server.reset();
    const auto inForce = [] {
        const OaSetInfo& now = settings();
        return now.ip_->str() + " " + now.savecacheDays_->str() + " " + now.name_->str() + " " +
               now.ec_->str();
    };
    for (const bool isInDemoCentre : {true, false}) {
        if (Global::getGlobal()->getNetWorkSetingType() == NetWorkSettingDemoCentre) send("script:gohome");
        enterDemoCentre(isInDemoCentre);
        const std::string before = inForce();
        for (const char* command : commands) {
            open(isInDemoCentre ? App : "dice", "index");
            tap(command);
            LogicClient::settle();
            EXPECT_TRUE(alert().starts_with("The settings could not be saved.")) << command;
            EXPECT_EQ(inForce(), before) << command;
        }
        EXPECT_TRUE(server.requests("USERREGISTER").empty() && other.requests("USERREGISTER").empty());
    }
    Global::getGlobal()->setIsDemo(true);  // nothing here is a company's, and its app leads out of that
    open("dice", "index");
    tap("enterdemo");
    LogicClient::settle();
    EXPECT_FALSE(Global::getGlobal()->isDemo()) << alert();
}

TEST_F(Servers, thatAreAwayAtTheStartAreAskedAgain) {
    server.platform().push().offer();
    offer(server, "1", "one");
    server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}}, .status = 503});
    launch();
    ASSERT_EQ(Utils::getPushMsgCount(), 0);
    server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}},
                    .times = 1,
                    .status = 200,
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<exception>No database</exception>"});
    // Half a minute after the first failure, a minute after the next; then it tells of its push service.
    for (const size_t asked : {1u, 1u, 2u}) {
        wait(31000);
        settle();
        EXPECT_EQ(server.requests("QUERYLATESTCLIENT").size(), asked);
    }
    wait(31000);
    settle();
    EXPECT_EQ(Utils::getPushMsgCount(), 1);
}

TEST_F(Servers, thatTakeLongOverTheirGreetingHoldNobodyUp) {
    server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}},
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<c>" + std::string(3000, ' ') + "</c>",
                    .pace = 100});
    LaunchArguments options;
    options.server = server.address();
    start(options);
    auto* link = new ConnentURLEvent(newString(App), RequestUrl);
    link->params->put("url", "http://any.host/order.xhtml");
    EventManager::postEvent(ModuleConnect, link);
    for (int second = 0; second < 100 && server.requests("URLREQ").empty(); ++second) {
        RunLoop::main().settle(0.1);
        wait();
    }
    EXPECT_EQ(server.requests("URLREQ").size(), 1u);
}

TEST_F(Servers, AnAnswerToTheUserBeforeDoesNotEndTheSessionOfTheNext) {
    install(App,
            {{"index", "<body>Home</body>"}, {"login", "<html islogin='true'><body>Login</body></html>"}});
    launch();
    const auto ask = [this](const char* page, const char* session, int delay) {
        server.reset();
        server.addRule({.delay = delay, .headers = {{"Set-Cookie", session}}});
        open(App, page);
        script("new Ajax('http://x/', 'GET', '', function () {}, function () {}).send()");
        RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
    };
    ask("index", "session=first; path=/", 1500);
    ask("login", "session=next; path=/", 0);
    settle();
    const auto cookies =
        NSHTTPCookieStorage::sharedHTTPCookieStorage().cookiesForURL(*NSURL::URLWithString(server.address()));
    ASSERT_EQ(cookies.size(), 1u);
    EXPECT_EQ(cookies.front().value, "next");
}

/// Some wait for others, one with a file for the word how much of it is there.
TEST_F(Servers, GetEachFormFromTheUserWhoHasSentIt) {
    std::string forms;
    for (const char id : std::string("abcdef"))
        forms += replaced(
            "<form id='%' action='http://x/' method='post' success='script:done'>"
            "<input type='hidden' name='%' value='1'/></form>",
            "%", std::string(1, id));
    const std::string film =
        "<form id='a' action='http://x/' method='post' success='script:done'>"
        "<input type='hidden' name='film' value='tempfilepath:" +
        write("films/film.bin", "film") + "'/></form>";
    install(App, {{"forms", "<body>" + forms + "</body>"},
                  {"film", "<body>" + film + "</body>"},
                  {"login", "<html islogin='true'><body>Login</body></html>"}});
    launch();
    const auto logIn = [this](const std::string& name) {
        server.addRule(
            {.when = {{"cmd", "AJAXREQ"}}, .headers = {{"Set-Cookie", "user=" + name + "; path=/"}}});
        open(App, "login");
        script("new Ajax('http://x/', 'GET', '', () => {}, () => {}).send()");
    };
    for (const char* page : {"forms", "film"}) {
        SCOPED_TRACE(page);
        logIn("Ann");
        settle();
        server.reset();
        for (const char* command : {"QUERYFORMSUBMITSTAT", "FORMSUBMIT"})
            server.addRule({.when = {{"cmd", command}}, .delay = 1000});
        open(App, page);
        script(
            "for (const id of 'abcdef') { const form = document.getElementById(id); if (form) form.submit() "
            "}");
        RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
        logIn("Bob");
        settle();
        const auto sent = server.requests("FORMSUBMIT");
        EXPECT_EQ(sent.size(), page == std::string("forms") ? 6u : 1u);
        for (const auto& form : sent) EXPECT_EQ(form["cookie"], "user=Ann");
        const auto address = *NSURL::URLWithString(server.address());
        const auto cookies = NSHTTPCookieStorage::sharedHTTPCookieStorage().cookiesForURL(address);
        ASSERT_EQ(cookies.size(), 1u);
        EXPECT_EQ(cookies.front().value, "Bob");
    }
}

TEST_F(Servers, ThePageBelowMayAskForNewsWhileSomebodyLogsIn) {
    const std::string form = "<form id='f' action='http://x/' method='post'/>";
    install(App, {{"index", "<body>Home</body>"},
                  {"plain", "<body>" + form + "</body>"},
                  {"login", "<html islogin='true'><body>Login</body></html>"}});
    launch();
    const auto address = *NSURL::URLWithString(server.address());
    const std::string ajax = "new Ajax('http://x/', 'GET', '', () => {}, () => {}).send()";
    const struct {
        std::string news;
        const char* page;
        std::string login;
    } roads[] = {
        {"new Ajax({url: 'http://x/', isShowProgress: false}).send()", "login", ajax},
        {"new Ajax({url: 'http://x/', isShowProgress: false}).send()", "plain",
         "document.getElementById('f').submit()"},
        {"const x = new XMLHttpRequest(); x.open('GET', 'http://x/', true); x.send()", "plain", ajax},
        {"new DirectAjax({url: '" + server.address() + "/', isShowProgress: false}).send()", "plain", ajax},
        {"util.download('http://x/a.txt', '', () => {}, () => {}, false)", "plain", ajax}};
    for (const auto& [news, page, login] : roads) {
        SCOPED_TRACE(news + " beside " + login);
        NSHTTPCookieStorage::sharedHTTPCookieStorage().clearSession();
        open(App, "index");
        script("setTimeout(() => { " + news + " }, 9000)");
        open(App, page);
        server.reset();
        server.addRule({.times = 1, .delay = 1000, .headers = {{"Set-Cookie", "session=nobody; path=/"}}});
        server.addRule({.times = 1, .delay = 500, .headers = {{"Set-Cookie", "session=Ann; path=/"}}});
        script(login);
        RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
        wait(9000);
        settle();
        EXPECT_EQ(server.requests().size(), 2u);
        const auto cookies = NSHTTPCookieStorage::sharedHTTPCookieStorage().cookiesForURL(address);
        ASSERT_EQ(cookies.size(), 1u);
        EXPECT_EQ(cookies.front().value, "Ann");
    }
}

TEST_F(Servers, BeginNoSessionForTheClientsOwnQuestionsWhereAPageLogsIn) {
    install(App, {{"index", "<body><form id='f' action='http://x/login' method='post'/></body>"}});
    launch();
    const auto address = *NSURL::URLWithString(server.address());
    const std::pair<standin::Headers, std::string> logins[] = {
        {{{"cmd", "AJAXREQ"}}, "new Ajax('http://x/login', 'GET', '', () => {}, () => {}).send()"},
        {{{"cmd", "URLREQ"}}, "open('http://x/login')"},
        {{{"cmd", "FORMSUBMIT"}}, "document.getElementById('f').submit()"},
        {{{"path", "/login"}}, "new DirectAjax({url: '" + server.address() + "/login'}).send()"}};
    for (const auto& [request, login] : logins)
        for (const bool isLoginFirst : {true, false}) {
            SCOPED_TRACE(login);
            server.reset();
            NSHTTPCookieStorage::sharedHTTPCookieStorage().clearSession();
            open(App, "index");
            server.addRule({.headers = {{"Set-Cookie", ""}}});
            server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}},
                            .delay = 300,
                            .headers = {{"Set-Cookie", "session=nobody; path=/"}}});
            server.addRule({.when = request,
                            .delay = isLoginFirst ? 0 : 600,
                            .headers = {{"Set-Cookie", "session=Ann; path=/"}}});
            send("script:gokestupdate");
            RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
            script(login);
            settle();
            const auto cookies = NSHTTPCookieStorage::sharedHTTPCookieStorage().cookiesForURL(address);
            ASSERT_EQ(cookies.size(), 1u);
            EXPECT_EQ(cookies.front().value, "Ann");
        }
}

TEST_F(Servers, ForgetTheSessionOfTheUserBefore) {
    install(App, {{"index", "<body/>"}});
    launch();
    server.addRule({.when = {{"cmd", "AJAXREQ"}}, .headers = {{"Set-Cookie", "user=someone; path=/"}}});
    const auto cookieAfter = [this](const std::function<void()>& change) {
        open(App, "index");
        script("new Ajax('http://x/', 'GET', '', function () {}, function () {}).send()");
        settle();
        change();
        settle();
        return server.requests().back()["cookie"];
    };
    const auto isKept = [](const std::string& cookie) { return cookie.find("user=someone") != cookie.npos; };
    EXPECT_TRUE(isKept(cookieAfter([this] { registerAs("Ann"); }))) << "who registers for the first time";
    EXPECT_TRUE(isKept(cookieAfter([this] { registerAs("Ann"); }))) << "the same once more";
    EXPECT_FALSE(isKept(cookieAfter([this] { registerAs("Bob"); })));
    EXPECT_TRUE(isKept(cookieAfter([this] {
        script("var me = util.getRegister(); me.username = 'Zoe'; util.setRegister(me, function () {})");
    }))) << "an app may have logged in the user whom it registers";
}

TEST_F(Servers, OfferEachUserHisOwnApps) {
    launch();
    registerAs("Ann");
    send("script:srvmng.list");
    SrvManager& apps = logic().srvManager();
    EXPECT_FALSE(apps.serverApps.isEmpty());
    registerAs("Bob");
    apps.updateLocalServiceList();
    EXPECT_TRUE(apps.serverApps.isEmpty());

    server.reset();
    server.addRule({.when = {{"cmd", "GETAPPLIST"}}, .delay = 1500});
    EventManager::postEvent(ModuleLogic, new ExecuteScriptEvent(newString("script:srvmng.list")));
    RunLoop::main().runWhile([this] { return server.requests("GETAPPLIST").empty(); }, 120);
    registerAs("Ann");
    EXPECT_TRUE(apps.serverApps.isEmpty()) << "Bob's comes late";
}

TEST_F(Servers, BringTheNextUserNothingThatTheOneBeforeHasWaitedFor) {
    install(App, {{"index", "<body>Home</body>"}});
    launch();
    registerAs("Ann");
    for (const char* link : {"http://x/a", "preview:http://x/a"}) {
        open(App, "index");
        server.reset();
        server.addRule({.when = {{"encname", "QW5u"}},
                        .delay = 1500,
                        .headers = {{"Content-Type", link[0] == 'p' ? "text/plain" : "text/html"}},
                        .body = "<html><body>Salary</body></html>"});
        script("open('" + std::string(link) + "')");
        RunLoop::main().runWhile([this] { return server.requests().empty(); }, 120);
        registerAs("Bob");
        EXPECT_EQ(paintedTexts().find("Salary"), std::string::npos) << link << paintedTexts();
        registerAs("Ann");
    }
}
