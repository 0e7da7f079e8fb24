// Push messages from the stand-in's push service to the store, the scripts and the screen.
#include "conn/Registration.h"
#include "event/AppEvents.h"
#include "event/OpenPageEvent.h"
#include "event/PushEvent.h"
#include "logic/LogicClient.h"
#include "os/db/PushMessages.h"
#include "os/global/Global.h"
#include "platform/notices/Notifications.h"
#include "view/progress/ProgressManager.h"
#include "view/push/PushProtocol.h"
#include "view/push/PushStore.h"
#include "view/window/AppActions.h"

namespace {

using Message = standin::PushService::Message;
constexpr char App[] = "news@acme";
constexpr char ListPath[] = "/pns/services/getList";

standin::Files letter(const std::string& text) {
    return {{"index.xhtml", "<html><body>" + text + "</body></html>"}, {"img/a.png", "a"}};
}

class Push : public LogicClient {
  protected:
    void launch(const std::string& page = "<body>home</body>") {
        install(App, {{"index", page}});
        server.platform().push().offer();
        LaunchArguments options;
        options.server = options.demoServer = server.address();
        start(options);
        settle();
        open(App, "index");
    }
    /// The client starts with the app, which has that page for its messages.
    void launchAlone(const std::string& letters) {
        install(App, {{"index", "<body>home</body>"}, {"letters", letters}},
                "<pushpage src=\"page/letters.xhtml\"/>");
        server.platform().push().offer();
        LaunchArguments options;
        options.server = options.demoServer = server.address();
        start(options);
        settings().home_ = newString(App);
        ASSERT_TRUE(Global::getGlobal()->saveSetting());
        start(options);
        settle();
    }
    void offer(Message message) {
        if (message.app.empty()) message.app = App;
        server.platform().push().send(std::move(message));
    }
    void fetch() {
        EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetMessages));
        settle();
    }
    void answerWith(const std::string& path, const std::string& body, int times = -1) {
        server.addRule({.when = {{"path", path}}, .times = times, .body = body});
    }
    std::vector<standin::Request> requestsTo(const std::string& path) {
        std::vector<standin::Request> found = server.requests();
        std::erase_if(found, [&](const standin::Request& request) { return request.path != path; });
        return found;
    }
    /// "id:title" of each message, with "*" when it is read and "+" while its attachment is missing.
    static std::string stored() {
        std::string all;
        const JRef<ArrayList*> rows = Utils::getPushInfo(newString("select * from pushmessage"));
        for (int i = 0; i < rows->length(); ++i) {
            const PnsPushMsgInfo& row = *rows->at<PnsPushMsgInfo*>(i);
            all += row.docid->str() + ":" + row.title->str() + (row.isread ? "*" : "") +
                   (row.isgetattach ? "+ " : " ");
        }
        return all;
    }
};

}  // namespace

TEST(PushService, isFoundByItsAddress) {
    const struct {
        const char* url;
        bool https;
        const char* base;
    } cases[] = {{"http://push:8388/pns", false, "http://push:8388/pns/services/"},
                 {"http://push:8388", true, "https://push:8388//services/"},
                 {"http://push/a/b", false, "http://push:80/a/b/services/"},
                 {"http://push/a/b/", false, "http://push:80/a/b/services/"},
                 {"https://push/pns", true, "https://push:443/pns/services/"},
                 {"", false, "http://old:1/p/services/"},
                 {"push:8388/pns", false, "http://old:1/p/services/"},
                 {"http://:8388/pns", false, "http://old:1/p/services/"}};
    for (const auto& each : cases) {
        OaSetInfo server;
        EXPECT_EQ(PushProtocol::getAbosultURL(server), "");
        server.usessl_ = each.https;
        PushProtocol::takeServiceUrl(newString("http://old:1/p"), server);
        PushProtocol::takeServiceUrl(newString(each.url), server);
        EXPECT_EQ(PushProtocol::getAbosultURL(server), each.base) << each.url;
    }
}

TEST_F(Push, anOlderStoreGainsItsColumnsAndKeepsItsRows) {
    DataBase old;
    old.open(newString("pushdata.db"), true);
    old.executeUpdate(
        "create table pushmessage(rid integer primary key, docid, title, appid, hasattach, nextaction, "
        "updatetime, isgetattach)");
    old.executeUpdate("insert into pushmessage values(1, '5', 'old', 'a', 0, '', '', 0)");
    old.close();
    offer({.id = "6", .title = "new", .parameter = "p"});
    launch();
    fetch();
    EXPECT_EQ(stored(), "5:old 6:new ");
    EXPECT_EQ(PushStore::find(newString("6"))->parameter->str(), "p");
}

TEST_F(Push, theDeviceRegistersAndThenAsksByItself) {
    server.addRule({.when = {{"cmd", "GETPUSHPARAMS"}}, .times = 1, .status = 503});
    server.addRule({.when = {{"path", "/pns/services/register"}}, .times = 1, .status = 503});
    launch();
    for (int failure = 0; failure < 2; ++failure) {
        EXPECT_TRUE(requestsTo(ListPath).empty());
        wait(30000);
        settle();
    }
    const std::string token = script("util.getDeviceToken()");
    const standin::Request registration = requestsTo("/pns/services/register").at(1);
    EXPECT_EQ(registration.body,
              "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\r\n<reg pushtype=\"APNS\">\r\n"
              "<pushtoken type=\"APNS\">" +
                  token + "</pushtoken>\r\n</reg >\r\n");
    EXPECT_EQ(registration["pin"] + registration["ostype"] + registration["cmd"], token + "ios");
    EXPECT_EQ(alert(), "");

    offer({.id = "11",
           .title = "Tom's <b> & \"co\" &amp;",
           .page = "push:index.xhtml",
           .attachment = letter("Dear")});
    wait(30000);
    settle();
    EXPECT_EQ(stored(), "11:Tom's <b> & \"co\" &amp; ");
    EXPECT_EQ(Notifications::shared().badge(), 1);
    EXPECT_TRUE(alert().ends_with("> script:showpushlist"));
    EXPECT_TRUE(standin::readFolder(file("data/tmp")).empty());

    send("script:showpushlist");
    EXPECT_EQ(Notifications::shared().badge(), 0);
    tap("Tom's <b> & \"co\" &amp;");
    settle();
    EXPECT_EQ(script("util.getPushidentifier()"), "11");
    EXPECT_TRUE(texts().ends_with("Dear")) << texts();
    EXPECT_TRUE(stored().ends_with("* "));
}

TEST_F(Push, aServiceThatHasLostItsDevicesHearsOfThemAgain) {
    launch();
    size_t registrations = requestsTo("/pns/services/register").size();
    const struct {
        int status;
        const char* body;
    } answers[] = {{200, "<result><resultcode>1</resultcode></result>"}, {404, "Not found"}};
    for (const auto& [status, body] : answers) {
        server.addRule({.when = {{"path", ListPath}}, .times = 1, .status = status, .body = body});
        wait(30000);
        settle();
        offer({.id = std::to_string(status), .title = "late"});
        wait(30000);
        settle();
        EXPECT_EQ(requestsTo("/pns/services/register").size(), ++registrations) << status;
        EXPECT_NE(stored().find(std::to_string(status) + ":late"), std::string::npos) << stored();
    }
}

/// Behind a new proxy a server may name another service for a while.
TEST_F(Push, aServiceIsSoughtElsewhereOnceItHasLongBeenSilent) {
    const auto pass = [this](int minutes) {
        for (int i = 0; i < 2 * minutes; ++i) {
            wait(30000);
            settle();
        }
    };
    const auto fail = [this](int times) {
        for (const char* path : {ListPath, "/pns/services/register"})
            server.addRule({.when = {{"path", path}}, .times = times, .status = 503});
    };
    launch();
    pass(11);
    server.addRule({.when = {{"cmd", "GETPUSHPARAMS"}},
                    .body = "<params><param key=\"pushserviceurl\">http://127.0.0.1:1/pns</param></params>"});
    fail(2);
    offer({.id = "11", .title = "soon"});
    pass(3);
    EXPECT_EQ(stored(), "11:soon ") << "a missed answer or two leads nobody elsewhere";

    fail(-1);
    offer({.id = "12", .title = "late"});
    pass(12);
    server.reset();
    pass(1);
    EXPECT_TRUE(requestsTo("/pns/services/register").empty()) << "the server has named another one";
    pass(11);
    EXPECT_EQ(stored(), "11:soon 12:late ");
}

TEST_F(Push, listsArePagedAndMessagesReplacedAndWithdrawn) {
    launch();
    for (int id = 1; id <= 501; ++id) offer({.id = std::to_string(id), .app = "other", .identifier = "a"});
    offer({.id = "599", .app = "other", .attachment = letter("x")});
    offer({.id = "600", .title = "first", .identifier = "a", .attachment = letter("x")});
    offer({.id = "601", .title = "second", .identifier = "b"});
    fetch();
    EXPECT_EQ(Utils::getPushMsgCount(), 504);
    EXPECT_EQ(requestsTo(ListPath).back()["maxdocid"], "500");
    EXPECT_TRUE(isStored("data/push/599"));
    Utils::countermandPush(newString("other"));
    settle();
    EXPECT_FALSE(isStored("data/push/599"));

    offer({.id = "602", .title = "third", .identifier = "a", .operation = "update"});
    offer({.id = "603", .identifier = "b", .operation = "delete"});
    fetch();
    EXPECT_EQ(stored(), "602:third ");
    EXPECT_FALSE(isStored("data/push/600"));
    EXPECT_EQ(PropertyList::readDictionary(file("data/sys/kestsetting.plist"))["PUSH DOC ID"].text(), "602");

    // A client that was killed before it kept its position gets them again.
    PushStore::markRead(newString("602"));
    settings().pushDocId_ = newString("599");
    wait(30000);
    settle();
    EXPECT_EQ(stored(), "602:third* ");
    EXPECT_EQ(alert(), "") << "what was withdrawn at once is no news";

    settings().sslport_ = 443;  // of the same server
    server.reset();
    fetch();
    EXPECT_EQ(requestsTo(ListPath).at(0)["maxdocid"], "602");
    EXPECT_EQ(stored(), "602:third* ");

    settings().ip_ = newString("localhost");
    server.reset();
    fetch();
    EXPECT_EQ(requestsTo(ListPath).at(0)["maxdocid"], "0");
}

/// They alone don't move the position, but what waits behind them has to come.
TEST_F(Push, manyRecallsInARowEndNoMessages) {
    launch();
    offer({.id = "99", .title = "kept"});
    fetch();
    for (int id = 100; id <= 700; ++id)
        offer({.id = std::to_string(id), .identifier = std::to_string(id), .operation = "delete"});
    offer({.id = "1000", .title = "new"});
    fetch();
    EXPECT_EQ(stored(), "99:kept 1000:new ");
}

TEST_F(Push, aListThatIsCutShortLosesNoMessage) {
    launch();
    offer({.id = "7", .title = "order"});
    offer({.id = "8", .title = "bill"});
    const std::string start = "<pushlist><push><pushid>7</pushid>", plain = "<hasattach>false</hasattach>";
    for (const std::string& half :
         {start, start + plain, start + plain + "<msgcontent>&lt;msg&gt;&lt;title&gt;or"}) {
        answerWith(ListPath, half, 1);
        fetch();
        EXPECT_EQ(stored(), "") << half;
    }
    fetch();
    EXPECT_EQ(stored(), "7:order 8:bill ");
}

TEST_F(Push, aListMayHoldTextsAsProgramsWriteThem) {
    launch();
    offer({.id = "7", .title = "order", .page = "push:index.xhtml", .attachment = letter("Dear")});
    answerWith(ListPath,
               "<pushlist><push>\n<pushid>\n7\n</pushid>\n<hasattach>\ntrue\n</hasattach>\n<msgcontent>"
               "&lt;msg&gt;&lt;title&gt;\norder\n&lt;/title&gt;&lt;/msg&gt;</msgcontent></"
               "push><push><pushid>8</pushid>"
               "<hasattach>false</hasattach><msgcontent>&lt;msg&gt;&lt;title&gt;R&amp;amp;D: stock &lt; "
               "5&lt;/title&gt;&lt;/msg&gt;</msgcontent></push></pushlist>",
               1);
    fetch();
    EXPECT_EQ(stored(), "7:order 8:R&D: stock < 5 ");
    EXPECT_TRUE(isStored("data/push/7/index.xhtml"));
}

TEST_F(Push, thePositionStaysWhileMessagesCannotBeStored) {
    launch();
    DataBase store;
    store.open(newString("pushdata.db"), false);
    store.executeUpdate(
        "create trigger refuse before insert on pushmessage when new.docid = '2' begin select raise(fail, "
        "'full'); end");
    offer({.id = "1"});
    offer({.id = "2"});
    fetch();
    EXPECT_EQ(stored() + settings().pushDocId_->str(), "0");
    store.executeUpdate("drop trigger refuse");
    fetch();
    EXPECT_EQ(stored(), "1: 2: ");
}

TEST_F(Push, aLateListBringsNoDeletedMessageBack) {
    launch();
    offer({.id = "1", .title = "read"});
    server.addRule({.when = {{"path", ListPath}}, .times = 1, .delay = 700});
    EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetMessages));
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return requestsTo(ListPath).size() < 2; }, 120));
    EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetMessages));
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return stored().empty(); }, 120));
    Utils::deletePushMsgByID(newString("1"));
    offer({.id = "2", .title = "new"});
    settle();
    EXPECT_EQ(stored(), "2:new ");
}

TEST_F(Push, oddAnswersAndLinksHarmNothing) {
    launch();
    offer({.id = "1", .title = "kept", .page = "push:index.xhtml", .attachment = letter("x")});
    offer({.id = "2", .title = "evil", .attachment = {{"../../evil.txt", "x"}}});
    fetch();
    EXPECT_FALSE(isStored("data/evil.txt"));
    write("data/secret.xhtml", "<html><body>secret</body></html>");
    const std::string before = texts();

    const std::string deletion =
        "<msgcontent>&lt;m&gt;&lt;operator&gt;delete&lt;/operator&gt;&lt;/m&gt;</msgcontent>";
    for (const std::string& answer : std::vector<std::string>{
             "", "no xml", "<other/>",
             "<pushlist hasmore='true'><push><pushid></pushid>" + deletion + "</push></pushlist>",
             "<pushlist "
             "hasmore='true'><push><pushid>../..</pushid><hasattach>true</hasattach></push></pushlist>",
             "<pushlist hasmore='TRUE'><push><pushid>3</pushid></push></pushlist>"}) {
        const size_t asked = requestsTo(ListPath).size();
        answerWith(ListPath, answer, 2);
        fetch();
        EXPECT_EQ(requestsTo(ListPath).size(), asked + 1) << answer;
        server.reset();
    }
    for (const char* request :
         {"", "&&&", "0 or 1=1&&a&t&", "..&&a&t&", "1&push:../../secret.xhtml&news@acme&t&"})
        send(std::string("script:openpushpage?") + request);
    script("util.openPushPage('', 'news@acme'); util.openPushPage('77', 'news@acme')");
    settle();
    EXPECT_EQ(texts(), before);
    EXPECT_EQ(stored(), "1:kept 2:evil+ ");
    EXPECT_TRUE(isStored("data/push/1/index.xhtml"));

    answerWith(ListPath, "<result><resultcode>1</resultcode><msg>Unknown device</msg></result>");
    wait(30000);
    settle();
    EXPECT_EQ(alert(), "");
    fetch();
    EXPECT_EQ(alert(), "Unknown device");
}

TEST_F(Push, attachmentsThatDoNotComeHoldUpNoPageOrScript) {
    launch();
    for (const std::string id : {"1", "2", "3", "4", "5"}) {
        server.addRule({.when = {{"path", "/pns/services/getDoc/" + id}}, .silent = true});
        offer({.id = id, .attachment = letter("x")});
    }
    EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetMessages));
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return requestsTo("/pns/services/getDoc/4").empty(); }, 120));
    script("open('http://demo/message.xhtml')");
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return server.requests("URLREQ").empty(); }, 120));
    script("new Ajax('http://demo/message.xhtml', 'GET', '', function () {}).send()");
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return server.requests("AJAXREQ").empty(); }, 20));
}

/// Its server may never have it again, and there may be hundreds.
TEST_F(Push, aMissingAttachmentIsAskedForLessAndLessUntilTheUserLooks) {
    launch();
    const std::string path = "/pns/services/getDoc/1";
    server.addRule({.when = {{"path", path}}, .status = 404});
    offer({.id = "1", .title = "old", .attachment = letter("x")});
    const auto asked = [&](int polls) {
        const size_t before = requestsTo(path).size();
        for (int poll = 0; poll < polls; ++poll) {
            wait(30000);
            settle();
        }
        return requestsTo(path).size() - before;
    };
    EXPECT_EQ(asked(2), 2u) << "a fault of a moment";
    EXPECT_LE(asked(20), 4u);
    for (const bool byList : {true, false}) {  // or a conversation that is opened
        const size_t before = requestsTo(path).size();
        byList ? send("script:showpushlist") : void(script("new PushManager().startGetList()"));
        settle();
        EXPECT_GT(requestsTo(path).size(), before) << byList;
        asked(20);
    }
    server.reset();
    send("script:showpushlist");
    EXPECT_EQ(stored(), "1:old ");
}

TEST_F(Push, anAttachmentThatCannotBeUnpackedIsNotFetchedAtEachQuestionOfAPage) {
    launch();
    const std::string path = "/pns/services/getDoc/1";
    answerWith(path, "no archive");
    offer({.id = "1", .title = "film", .attachment = letter("x")});
    fetch();
    const auto asked = [&](const std::function<void()>& ask) {
        const size_t before = requestsTo(path).size();
        ask();
        settle();
        return requestsTo(path).size() - before;
    };
    const auto byPage = [&] { script("new PushManager().startGetList()"); };
    EXPECT_EQ(asked(byPage), 0u);
    EXPECT_GT(asked([&] { send("script:showpushlist"); }), 0u) << "the user looks for it";
    server.reset();
    server.addRule({.when = {{"path", path}}, .cut = 50});
    EXPECT_GT(asked([&] { send("script:showpushlist"); }), 0u);
    EXPECT_EQ(asked(byPage), 1u) << "the network's fault";
    server.reset();
    EXPECT_EQ(asked(byPage), 1u);
    EXPECT_EQ(stored(), "1:film ");
}

TEST_F(Push, filesWithoutAPageStayForTheirApp) {
    launch();
    offer({.id = "1", .title = "plan", .attachment = {{"plan.pdf", "x"}}});
    fetch();
    send("script:openpushpage?1&&news@acme&plan&");
    EXPECT_EQ(alert(), "plan");
    EXPECT_EQ(stored() + script("util.getPushAttachment(1)"), "1:plan* plan.pdf");
}

TEST_F(Push, aPageIsAwaitedAndATitleAloneIsTold) {
    launch();
    server.addRule({.when = {{"path", "/pns/services/getDoc/4"}}, .status = 404});
    offer({.id = "4", .title = "late", .page = "push:index.xhtml", .attachment = letter("Here")});
    offer({.id = "5", .title = "short"});
    fetch();
    const std::string opening = "script:openpushpage?4&push:index.xhtml&news@acme&R&D&c%261";
    send(opening);
    fetch();
    EXPECT_FALSE(ProgressManager::getInstance()->isShow()) << "other requests leave the box alone";
    const std::vector<ScreenView> views = screenViews();
    const auto cross = std::find_if(views.rbegin(), views.rend(), [](const ScreenView& view) {
        return view.visible && view.className == "UIButton";
    });
    ASSERT_NE(cross, views.rend());
    command(R"({"do":"tap","x":)" + std::to_string(cross->frame.origin.x + 9) + R"(,"y":)" +
            std::to_string(cross->frame.origin.y + 9) + "}");
    settle();
    EXPECT_TRUE(ProgressManager::getInstance()->isShow());
    EXPECT_EQ(stored(), "4:late+ 5:short ");

    send(opening);
    server.reset();
    fetch();
    EXPECT_TRUE(ProgressManager::getInstance()->isShow());
    EXPECT_EQ(script("util.getPushidentifier() + util.getPushchannelid()"), "4c&1");

    for (const std::string page : {"push:index.xhtml", "index.xhtml"}) {  // nothing has come with it
        send("script:openpushpage?5&" + page + "&news@acme&T&");
        EXPECT_EQ(alert(), "T");
    }

    send("script:openpushpage?5&&news@acme&R&D&");
    EXPECT_EQ(alert(), "R&D");
    EXPECT_EQ(stored(), "4:late* ");
    send("script:clearpushmsg");
    EXPECT_EQ(stored(), "");
    EXPECT_FALSE(isStored("data/push"));
}

TEST_F(Push, whatComesWhileTheUserIsAskedToDeleteAllStays) {
    launch();
    offer({.id = "4", .title = "old", .attachment = letter("x")});
    send("script:showpushlist");
    tap("Clear");
    offer({.id = "5", .title = "new", .attachment = letter("x")});
    fetch();
    EXPECT_EQ(stored(), "4:old 5:new ");
    tap("OK");
    settle();
    EXPECT_EQ(stored(), "5:new ");
    EXPECT_FALSE(isStored("data/push/4"));
    EXPECT_TRUE(isStored("data/push/5/index.xhtml"));
}

TEST_F(Push, aMessageWhosePageIsAwaitedStaysUnreadInTheList) {
    launch();
    server.addRule({.when = {{"path", "/pns/services/getDoc/4"}}, .status = 404});
    offer({.id = "4", .title = "late", .page = "push:index.xhtml", .attachment = letter("Here")});
    send("script:showpushlist");
    const std::string unread = screenColor({38, 88});  // the row's icon
    tap("late");
    settle();
    EXPECT_EQ(screenColor({38, 88}), unread);
}

TEST_F(Push, theDemoCentreSendsItsMessagesOnce) {
    launch();
    offer({.id = "6", .title = "news"});
    for (const char* position : {"0", "6"}) {
        server.reset();
        LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingDemoCentre);
        settle();
        fetch();
        EXPECT_EQ(requestsTo(ListPath).front()["maxdocid"], position);
        send("script:clearpushmsg");
        LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingOwnServer);
        settle();
    }
}

TEST_F(Push, aMessageMayLeadToAPageOfItsApp) {
    launch();
    offer({.id = "6", .title = "order", .page = "res:page/order.xhtml?id=7"});
    fetch();
    install("news@acme", {{"order", "<body>Your order</body>"}});
    send("script:openpushpage?6&res:page/order.xhtml?id=7&news@acme&order&");
    EXPECT_NE(texts().find("Your order"), std::string::npos) << texts();
    EXPECT_EQ(stored(), "6:order* ");
    script("close()");
    settle();
    EXPECT_EQ(texts().find("Your order"), std::string::npos);
    script("util.openPushPage('6', 'news@acme')");
    settle();
    EXPECT_NE(texts().find("Your order"), std::string::npos) << texts();
}

TEST_F(Push, aMessageThatOpensAnotherProgramLeavesTheUserWhereHeIs) {
    launch();
    install("tasks@acme", {{"index", "<body>Tasks</body>"}});
    open("tasks@acme", "index");
    offer({.id = "6", .title = "call", .page = "tel:123"});
    offer({.id = "7", .title = "read", .page = "browser:https://acme.com/a?b=1&c=2"});
    fetch();
    const auto opened = [this] { return command(R"({"do":"opened"})").find("opened")->children.size(); };
    for (const char* id : {"6", "7"}) {
        const size_t before = opened();
        script("util.openPushPage('" + std::string(id) + "', 'news@acme')");
        settle();
        EXPECT_EQ(opened(), before + 1) << id;
        EXPECT_EQ(texts().find("home"), std::string::npos) << texts();
    }
}

TEST_F(Push, aMessageThatLeadsToAServersPageOpensItOnceHoweverLateThatComes) {
    launch();
    offer({.id = "6", .title = "order", .page = "http://demo/order.xhtml?id=7"});
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .delay = 3000,
                    .headers = {{"Content-Type", "text/html"}},
                    .body = "<html><body>Your order</body></html>"});
    install("other@acme", {{"index", "<body>Other</body>"}});
    for (const bool isOpen : {true, false}) {
        if (!isOpen) EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString(App)));
        open("other@acme", "index");
        const size_t before = server.requests("URLREQ").size();
        send("script:showpushlist");
        const std::vector<PaintedText> all = screenTexts();
        const auto row = std::ranges::find(all, "order", &PaintedText::text);
        ASSERT_NE(row, all.end());
        const std::string touch = R"({"do":"tap","x":)" + std::to_string(int(row->frame.center().x)) +
                                  R"(,"y":)" + std::to_string(int(row->frame.center().y)) + "}";
        for (int i = 0; i < 3; ++i) {
            command(touch);
            wait(700);
            EXPECT_FALSE(ProgressManager::getInstance()->isShow()) << isOpen;
        }
        settle();
        EXPECT_EQ(server.requests("URLREQ").size(), before + 1) << isOpen;
        EXPECT_EQ(paintedTexts(), "Back | Your order");
        script("close()");
        settle();
        EXPECT_EQ(paintedTexts().find("Your order"), std::string::npos) << isOpen;
        EXPECT_EQ(WinManagerModule::instance()->front()->appId->str(), "other@acme") << isOpen;
    }
}

TEST_F(Push, aMessageWaitsUnreadForItsApp) {
    launch();
    offer({.id = "6", .title = "order", .app = "later@acme", .page = "res:page/order.xhtml?id=7"});
    send("script:showpushlist");
    const std::string unread = screenColor({38, 88});  // the row's icon
    tap("order");
    settle();
    EXPECT_EQ(alert(), "This app isn't installed.");
    EXPECT_EQ(screenColor({38, 88}), unread);
    script("util.openPushPage('6', 'later@acme')");
    settle();
    EXPECT_EQ(alert(), "This app isn't installed.");
    EXPECT_EQ(stored(), "6:order ");

    install("later@acme", {{"order", "<body>Your order</body>"}});
    tap("order");
    settle();
    EXPECT_NE(texts().find("Your order"), std::string::npos) << texts();
    EXPECT_EQ(stored(), "6:order* ");
}

TEST_F(Push, theNumberOnTheIconStaysUntilTheUserLooksAndWithItsServer) {
    launch();
    offer({.id = "6"});
    wait(30000);
    settle();
    launch();
    const auto number = [this] {
        stored();
        return script("util.getBadgeNumber()");
    };
    EXPECT_EQ(number(), "1");
    for (const char* host : {"localhost", "127.0.0.1"}) {
        settings().ip_ = newString(host);
        EXPECT_EQ(number(), *host == 'l' ? "0" : "1");
    }
    send("script:showpushlist");
    launch();
    EXPECT_EQ(number(), "0");
}

TEST_F(Push, scriptsSubscribeAndHearOfMessages) {
    launch(R"(<html onpush="heard"><head><script>var log = '';
        function heard(m) { log += 'page:' + m.title + ' '; }</script></head><body/></html>)");
    offer({.id = "1", .title = "one", .attachment = letter("x")});
    feed("notification", R"({"aps":{"alert":"Hi"}})");
    settle();
    script(R"(var m = new PushManager(), p = new PushParamInfo(); p.key = 'a&b'; p.value = 5;
        m.onSubscribeCallback = function () { log += m.isSubscribeSuccess() + '/' + m.isUnSubscribeSuccess() + ' '; };
        m.onRegisterCallback = function () { log += 'registered:' + m.isRegisterSuccess() + ' '; };
        m.onGetChannelCallback = function () {
            log += m.getChannelType() + m.getChannels().filter(c => c.isSubscribed).map(c => c.id + c.objName) + ' ';
        };
        m.onGetOnePushMsgCallback = function (i) { log += [i.objName, i.doctype, i[1], i.hasattach, i.channel] + ' '; };
        m.startSubscribe(['news'], [p, 7]);)");
    settle();
    EXPECT_EQ(server.requests("SUBSCRIBE").at(0).body,
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<subscribe>\r\n "
              "<channels>\r\n<channel>news</channel>\r\n"
              "</channels>\r\n<params><param key=\"a&amp;b\" value=\"5\" /> </params>\r\n</subscribe>");
    offer({.id = "2", .channel = "news", .attachment = letter("x")});
    for (const char* step : {"m.startGetChannel()", "m.startGetList()", "m.startUnSubscribe(['news'])",
                             "m.startRegister('APNS', util.getPushTypes())", "m.startGetChannel()"}) {
        script(step);
        settle();
    }
    EXPECT_EQ(script("log"),
              "page:one true/false APNSnewsundefined pushinfo,form_kest,2,true,news true/true "
              "registered:true APNS ");
}

TEST_F(Push, aScriptHearsOfLaterMessagesAndThePageOfThoseThatItLeaves) {
    launch(R"(<html onpush="heard"><head><script>var log = '';
        function heard(m) { log += 'page:' + m.title + ' '; }</script></head><body/></html>)");
    const auto comes = [this](const char* id, const char* title, const standin::Files& attachment) {
        offer({.id = id, .title = title, .attachment = attachment});
        feed("notification", R"({"aps":{"alert":"Hi"}})");
        settle();
    };
    offer({.id = "1", .title = "one", .attachment = letter("x")});
    script("var m = new PushManager(); m.startGetList()");
    settle();
    script("m.onGetOnePushMsgCallback = function(i) { log += 'script:' + i.title + ' ' }");
    comes("2", "two", letter("x"));
    comes("3", "three", {});
    EXPECT_EQ(script("log"), "page:one script:two script:three ");
}

TEST_F(Push, theUserIsAskedAboutWhatAScriptFetchesAndNobodyTakes) {
    launch();
    script("var m = new PushManager()");
    for (const char* id : {"1", "2"}) {
        offer({.id = id, .attachment = *id == '1' ? standin::Files() : letter("x")});
        script("m.startGetList()");
        settle();
        EXPECT_TRUE(alert().starts_with("You have a new message")) << id;
        settle();
        EXPECT_EQ(alert(), "") << "once";
    }
}

TEST_F(Push, nobodyIsAskedAboutWhatAScriptHasTakenAndDeleted) {
    launch(R"(<html><head><script>var m = new PushManager(), deletes = true;
        m.onGetOnePushMsgCallback = i => { if (deletes) util.deletePushInfo(i.docid); };</script></head>
        <body>home</body></html>)");
    script("m.startGetList()");
    settle();
    install(App, {{"form", "<body>form</body>"}});
    open(App, "form");
    for (const bool deletes : {true, false}) {
        script("openner.callFunction('eval(deletes = " + std::string(deletes ? "true" : "false") + ")')");
        offer({.id = deletes ? "1" : "2", .title = "news"});
        wait(30000);
        settle();
        EXPECT_EQ(alert().empty(), deletes) << alert() << stored();
    }
}

/// An app with a list of its own shows what it has fetched only where that list is seen.
TEST_F(Push, theUserIsAskedAboutWhatAStartAppFetchesAndDoesNotShow) {
    const std::string fetch =
        "var m = new PushManager(); m.onGetListCallback = () => setStringSession('lists', "
        "getStringSession('lists') + 'x'); ";
    launchAlone("<html><head><script>if (getParameter('now')) { " + fetch +
                "m.startGetList(); }</script></head><body>letters</body></html>");
    int id = 0;
    const auto asks = [&](const std::string& code, bool hasAttachment) {
        offer({.id = std::to_string(++id), .attachment = hasAttachment ? letter("x") : standin::Files()});
        script(code);
        settle();
        return alert().starts_with("You have a new message");
    };
    for (const bool hasAttachment : {false, true}) {
        SCOPED_TRACE(hasAttachment);
        EXPECT_TRUE(asks("new PushManager().startGetList()", hasAttachment));
        script("setStringSession('lists', '')");
        EXPECT_FALSE(asks(fetch + "m.startGetList()", hasAttachment));
        EXPECT_TRUE(
            asks(fetch + "setTimeout(() => m.startGetList(), 2000); open('letters.xhtml')", hasAttachment))
            << "its page is covered";
        script("close()");
        wait();
        EXPECT_FALSE(asks("open('letters.xhtml?now=1')", hasAttachment)) << "it is coming in";
        EXPECT_EQ(script("getStringSession('lists')"), "xxx");
        script("close()");
        wait();
    }
}

TEST_F(Push, aScriptThatFetchesTheListTakesNoNoticeAway) {
    launch();
    install(App, {{"talk", "<body onstart='new PushManager().startGetList()'>talk</body>"},
                  {"look",
                   "<body><input type='button' value='Look' onclick='new PushManager().startGetList(); "
                   "close()'/></body>"}});
    std::vector<std::string> notices;
    Notifications::shared().setShow(
        [&](const UILocalNotification& one) { notices.push_back(one.alertBody); });
    const std::string question = "You have a new message";
    int id = 0;
    const auto comes = [&](const char* title, const char* app, bool hasAttachment) {
        offer({.id = std::to_string(++id),
               .title = title,
               .app = app,
               .attachment = hasAttachment ? letter("x") : standin::Files()});
    };
    for (const bool hasAttachment : {false, true}) {
        SCOPED_TRACE(hasAttachment);
        // The page has closed before the answer, and nobody else takes the message.
        server.addRule({.when = {{"path", ListPath}}, .times = 1, .delay = 500});
        comes("late", App, hasAttachment);
        open(App, "talk");
        script("close()");
        wait(100);
        settle();
        EXPECT_TRUE(alert().starts_with(question));
        EXPECT_EQ(Notifications::shared().badge(), id);

        // Even before its question has left.
        open(App, "look");
        comes("later", App, hasAttachment);
        tap("Look");
        settle();
        EXPECT_TRUE(alert().starts_with(question));
        EXPECT_EQ(Notifications::shared().badge(), id);

        // Another app's, though both functions could have taken it.
        script(R"(var log = '', [m, n] = [1, 2].map(() => {
            var one = new PushManager();
            one.onGetOnePushMsgCallback = i => { log += i.title + ' ' };
            return one;
        }))");
        comes("mine", App, hasAttachment);
        script("n.startGetList(); m.startGetList()");
        settle();
        EXPECT_EQ(alert(), "");
        comes("alarm", "alarm@acme", hasAttachment);
        script("m.startGetList()");
        settle();
        EXPECT_TRUE(alert().starts_with(question));
        EXPECT_EQ(script("log"), "mine alarm ");
        EXPECT_EQ(Notifications::shared().badge(), id);
        EXPECT_TRUE(notices.empty());

        // Nobody sees what the function does.
        command(R"({"do":"background"})");
        comes("unseen", App, hasAttachment);
        script("m.startGetList()");
        settle();
        EXPECT_EQ(notices, std::vector<std::string>{"unseen"});
        notices.clear();
        command(R"({"do":"foreground"})");
        settle();
        alert();
        EXPECT_EQ(alert(), "");
    }
    Notifications::shared().setShow(nullptr);
}

TEST_F(Push, whatIsWithdrawnUnreadIsNotOfferedAnyMore) {
    launch();
    int id = 0;
    const auto poll = [&](Message message) {
        message.id = std::to_string(++id);
        offer(std::move(message));
        wait(30000);
        settle();
        return Notifications::shared().badge();
    };
    for (const std::string place : {"background", "foreground"}) {
        command(R"({"do":")" + place + "\"}");
        EXPECT_EQ(poll({.title = "order", .identifier = "a"}), 1);
        EXPECT_EQ(poll({.title = "offer", .identifier = "b"}), 2);
        EXPECT_EQ(poll({.identifier = "a", .operation = "delete"}), 1);
        EXPECT_EQ(WinManagerModule::instance()->getPopPages().length(), 1) << place;
        EXPECT_EQ(poll({.identifier = "b", .operation = "delete"}), 0);
        command(R"({"do":"foreground"})");
        settle();
        EXPECT_EQ(alert(), "") << place;
    }
    poll({.title = "read", .identifier = "c"});
    PushStore::markRead(newString(std::to_string(id)));
    Notifications::shared().setBadge(7);
    EXPECT_EQ(poll({.identifier = "c", .operation = "delete"}), 7) << "the app's own number";
    poll({.title = "unread", .identifier = "d"});
    Notifications::shared().setBadge(7);
    EXPECT_EQ(poll({.identifier = "d", .operation = "delete"}), 7);
}

TEST_F(Push, theUserIsAskedAboutWhatAnAppBehindAnotherFetches) {
    launch(R"(<html><head><script>var m = new PushManager();
        m.onGetOnePushMsgCallback = () => {};
        setInterval(() => m.startGetList(), 1000);</script></head><body>talk</body></html>)");
    install("other@acme", {{"index", "<body>other</body>"}});
    const auto asks = [this](const char* id) {
        offer({.id = id, .title = id});
        wait(2000);
        settle();
        return !alert().empty();
    };
    EXPECT_FALSE(asks("1"));
    install(App, {{"till", "<body>till</body>"}});
    open(App, "till");
    EXPECT_TRUE(asks("2")) << "its page is covered";
    open("other@acme", "index");
    EXPECT_TRUE(asks("3"));
    send("script:gohome");
    EXPECT_TRUE(asks("4"));
}

TEST_F(Push, theUserIsAskedThoughAFunctionOfTheAppBehindHasHeard) {
    launch(R"(<html><head><script>var m = new PushManager();
        m.onGetOnePushMsgCallback = () => {};</script></head><body>talk</body></html>)");
    install("other@acme", {{"index", "<body>other</body>"}});
    open("other@acme", "index");
    offer({.id = "1", .title = "news"});
    script("new PushManager().startGetList()");
    settle();
    EXPECT_FALSE(alert().empty());
}

/// Whoever fetches its attachment in the end.
TEST_F(Push, theUserIsAskedOnceAboutAMessageWhoseAttachmentComesLate) {
    launch();
    script("var m = new PushManager()");
    const auto poll = [this] {
        wait(30000);
        settle();
    };
    const auto fetchByScript = [this] {
        script("m.startGetList()");
        settle();
    };
    const std::pair<std::function<void()>, std::function<void()>> ways[] = {{fetchByScript, poll},
                                                                            {poll, fetchByScript}};
    int id = 0;
    for (const auto& [first, next] : ways) {
        const std::string docid = std::to_string(++id);
        server.addRule({.when = {{"path", "/pns/services/getDoc/" + docid}}, .times = 1, .status = 503});
        offer({.id = docid, .title = "alarm", .app = "alarm@acme", .attachment = letter("x")});
        first();
        EXPECT_TRUE(stored().ends_with("+ "));
        int questions = !alert().empty();
        next();
        EXPECT_FALSE(stored().ends_with("+ "));
        questions += !alert().empty();
        EXPECT_EQ(questions, 1) << docid;
    }
}

TEST_F(Push, whoRegistersGetsHisMessagesAtOnce) {
    for (const char* refused : {"QUERYLATESTCLIENT", "GETPUSHPARAMS"}) {
        SCOPED_TRACE(refused);
        server.reset();
        server.addRule(
            {.when = {{"cmd", refused}},
             .headers = {{"Content-Type", "text/xml"}},
             .body = "<fault><faultcode>401</faultcode><faultstring>Register</faultstring></fault>"});
        launch();
        wait(60000);
        settle();
        EXPECT_TRUE(requestsTo(ListPath).empty());
        server.reset();
        ASSERT_EQ(Registration::save(newString("Ann"), newString(""), newString("")), nullptr);
        settle();
        EXPECT_FALSE(requestsTo(ListPath).empty());
        server.reset();
        ASSERT_EQ(Registration::save(newString("Ann"), newString(""), newString("")), nullptr);
        settle();
        EXPECT_TRUE(server.requests("QUERYLATESTCLIENT").empty());
    }
}

TEST_F(Push, whoRegistersKeepsHisMessagesThoughTheStoreCannotBeWrittenJustThen) {
    launch();
    offer({.id = "1"});
    fetch();
    ASSERT_EQ(stored(), "1: ");
    DataBase store;
    store.open(newString("pushdata.db"), false);
    ASSERT_TRUE(store.executeUpdate("begin immediate"));
    ASSERT_EQ(Registration::save(newString("Ann"), newString(""), newString("")), nullptr);
    settle();
    EXPECT_EQ(stored(), "");
    store.close();
    EXPECT_EQ(stored(), "1: ");
}

/// The push service goes by whom the platform server knows to use the device.
TEST_F(Push, whoTakesTheDeviceOverWithoutANetworkGetsHisOwnMessages) {
    launch();
    ASSERT_EQ(Registration::save(newString("Ann"), newString(""), newString("")), nullptr);
    settle();
    server.addRule({.when = {{"cmd", "USERREGISTER"}}, .take = 0});
    ASSERT_EQ(Registration::save(newString("Ben"), newString(""), newString("")), nullptr);
    settle();
    server.reset();
    for (int times = 0; times < 2; ++times) {
        wait(30000);
        settle();
    }
    ASSERT_FALSE(requestsTo(ListPath).empty());
    EXPECT_EQ(server.requests().front()["cmd"], "GETPUSHPARAMS");
}

TEST_F(Push, anAnswerToTheLastUserLetsNobodyElseIn) {
    for (const char* late : {"GETPUSHPARAMS", "USERREGISTER"}) {
        SCOPED_TRACE(late);
        launch();
        ASSERT_EQ(Registration::save(newString("Ann"), newString(""), newString("")), nullptr);
        settle();  // accepted, or Ben would only correct her details
        server.reset();
        server.addRule({.when = {{"cmd", late}}, .times = 1, .delay = 1000});
        ASSERT_EQ(Registration::save(newString("Ann"), newString(""), newString("")), nullptr);
        EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetParams));
        RunLoop::main().runWhile([&] { return server.requests(late).empty(); }, 30);
        server.addRule({.when = {{"cmd", "USERREGISTER"}}, .take = 0});
        ASSERT_EQ(Registration::save(newString("Ben"), newString(""), newString("")), nullptr);
        for (int times = 0; times < 4; ++times) {
            wait(30000);
            settle();
        }
        ASSERT_FALSE(requestsTo(ListPath).empty());
        EXPECT_EQ(server.requests("GETPUSHPARAMS").back()["encname"], "QmVu") << "of Ben";
    }
}

/// Whoever asks may hear which client is the newest.
TEST_F(Push, whoIsRefusedGetsNoMessagesOfTheLastUser) {
    launch();
    ASSERT_EQ(Registration::save(newString("Ann"), newString(""), newString("")), nullptr);
    settle();
    server.reset();
    for (const char* refused : {"USERREGISTER", "GETPUSHPARAMS"})
        server.addRule({.when = {{"cmd", refused}},
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<fault><faultcode>9</faultcode><faultstring>Not yet</faultstring></fault>"
                                "<script src=\"/added.js\"></script>"});
    server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}},
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<client><latestversion>null</latestversion><bcsurl>" + server.address() +
                            "</bcsurl><pnsurl>" + server.address() + "/pns</pnsurl></client>"});
    const auto rest = [this] {
        for (int times = 0; times < 4; ++times) {
            settle();
            wait(30000);
        }
        settle();
        return requestsTo(ListPath).size();
    };
    for (const char* name : {"Ben", "", "Cid"}) {  // somebody may empty the registration in between
        SCOPED_TRACE(name);
        ASSERT_EQ(Registration::save(newString(name), newString(""), newString("")), nullptr);
        EXPECT_EQ(rest(), 0u);
        LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingDemoCentre);
        Registration::heard();  // which lets anybody in
        LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingOwnServer);
        EXPECT_EQ(rest(), 0u);
    }
    server.reset();
    command(R"({"do":"background"})");
    command(R"({"do":"foreground"})");
    EXPECT_GT(rest(), 0u) << "the office has entered him";
}

/// Whom the office enters on its side has nothing to register.
TEST_F(Push, whoIsLetInLaterGetsHisMessagesToo) {
    const auto rest = [this] { wait(3600000); };
    const auto comeBack = [this] {
        command(R"({"do":"background"})");
        command(R"({"do":"foreground"})");
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"QUERYLATESTCLIENT", rest}, {"QUERYLATESTCLIENT", comeBack}, {"GETPUSHPARAMS", comeBack}};
    for (const auto& [refused, then] : cases) {
        SCOPED_TRACE(refused);
        server.reset();
        server.addRule({.when = {{"cmd", refused}},
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<fault><faultcode>9</faultcode><faultstring>Not yet</faultstring></fault>"});
        launch();
        for (int times = 0; times < 3; ++times) {
            wait(130000);
            settle();
        }
        EXPECT_EQ(alert().starts_with("Not yet"), *refused == 'Q');
        EXPECT_EQ(alert(), "") << "it is said once";
        server.reset();
        then();
        settle();
        EXPECT_FALSE(requestsTo(ListPath).empty());
        EXPECT_EQ(server.requests("QUERYLATESTCLIENT").empty(), *refused == 'G') << "only the open question";
    }
}

/// It answers like one that has no more to say.
TEST_F(Push, aProgramThatHasFailedOnceEndsNoMessages) {
    const std::pair<const char*, const char*> cases[] = {{"QUERYLATESTCLIENT", ""},
                                                         {"GETPUSHPARAMS", "<params></params>"}};
    for (const auto& [asked, said] : cases) {
        SCOPED_TRACE(asked);
        server.reset();
        server.addRule(
            {.when = {{"cmd", asked}}, .times = 1, .headers = {{"Content-Type", "text/xml"}}, .body = said});
        launch();
        EXPECT_TRUE(requestsTo(ListPath).empty());
        wait(600000);
        settle();
        EXPECT_FALSE(requestsTo(ListPath).empty());
    }
    // Others have no more to say.
    server.reset();
    server.addRule({.when = {{"cmd", "GETPUSHPARAMS"}},
                    .headers = {{"Content-Type", "text/xml"}},
                    .body = "<params></params>"});
    launch();
    for (int minute = 0; minute < 60; ++minute) {
        wait(60000);
        settle();
    }
    EXPECT_LE(server.requests("GETPUSHPARAMS").size(), 7u);
}

/// A server ends a login that nobody uses, and the service may lie beside it.
TEST_F(Push, noLoginLastsLongerForTheQuestionsOfTheClient) {
    const std::string own = "session=standin", other = "session=other; Path=/";
    for (const bool isNamed : {true, false}) {
        SCOPED_TRACE(isNamed);
        server.reset();
        if (!isNamed)
            server.addRule({.when = {{"cmd", "GETPUSHPARAMS"}},
                            .headers = {{"Content-Type", "text/xml"}},
                            .body = "<params></params>"});
        launch();
        server.reset();
        const std::string id = isNamed ? "1" : "2", file = "/pns/services/getDoc/" + id;
        offer({.id = id, .page = "push:index.xhtml", .attachment = letter("Dear")});
        for (const std::string& path : std::vector<std::string>{ListPath, "/pns/services/register", file})
            server.addRule({.when = {{"path", path}}, .headers = {{"Set-Cookie", other}}});
        server.addRule({.when = {{"cmd", "GETPUSHPARAMS"}}, .headers = {{"Set-Cookie", other}}});
        wait(600000);
        settle();
        wait(30000);
        settle();
        EXPECT_FALSE(requestsTo(file).empty());
        EXPECT_EQ(server.requests("GETPUSHPARAMS").empty(), isNamed);
        for (const standin::Request& request : server.requests())
            EXPECT_EQ(request["Cookie"], "") << request.path << " " << request["cmd"];
        server.reset();
        send("script:gokestupdate");
        ASSERT_FALSE(server.requests().empty());
        EXPECT_EQ(server.requests().front()["Cookie"], own) << "it is as it was";
    }
}

/// The parameters say where the messages are, unless the announcement has.
TEST_F(Push, aSecondServerEndsNoMessages) {
    for (const char* push : {"", "<pnsurl>http://127.0.0.1:1/none</pnsurl>"}) {
        server.reset();
        server.addRule({.when = {{"cmd", "QUERYLATESTCLIENT"}},
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<c><bcsurl>" + server.address() + "</bcsurl>" + push + "</c>"});
        launch();
        EXPECT_EQ(requestsTo(ListPath).empty(), *push != 0) << push;
    }
}

TEST_F(Push, eachManagerHearsItsOwnAnswersOnce) {
    launch();
    script(R"(var log = [], [a, b] = ['a', 'b'].map(name => {
        var m = new PushManager();
        for (let kind of ['GetChannel', 'Subscribe', 'Register', 'GetOnePushMsg'])
            m['on' + kind + 'Callback'] = function () { log.push(name + kind); };
        return m;
    });)");
    offer({.id = "1", .attachment = letter("x")});
    script(
        "a.startGetChannel(); a.startGetList(); b.startSubscribe(['news'], []); "
        "a.startRegister('APNS', util.getPushTypes()); b.startGetChannel()");
    settle();
    EXPECT_EQ(script("log.sort()"), "aGetChannel,aGetOnePushMsg,aRegister,bGetChannel,bSubscribe");
}

/// By the page on top; and where that doesn't take them the user is asked.
TEST_F(Push, everyMessageIsTold) {
    const std::string page = R"(<html onpush="heard"><head><script>
        function heard(m) { setStringSession('heard', getStringSession('heard') + m.title + m.rid + ' '); }
        </script></head><body>taker</body></html>)";
    launch(page);
    install(App, {{"index", page},
                  {"other", "<body>other</body>"},
                  {"group", "<htmlgroup onpush='nobody'><main src='res:page/index.xhtml'/></htmlgroup>"}});
    int id = 0;
    const auto arrive = [&](const std::string& title, bool hasAttachment, const std::string& app = App) {
        offer({.id = std::to_string(++id),
               .title = title,
               .app = app,
               .attachment = hasAttachment ? letter("x") : standin::Files()});
        feed("notification", R"({"aps":{"alert":"Hi"}})");
        settle();
        return alert().substr(0, 22);
    };
    const std::string question = "You have a new message";
    script("setStringSession('heard', '')");
    EXPECT_EQ(arrive("a", true), "");
    EXPECT_EQ(arrive("b", false), "");
    EXPECT_EQ(arrive("c", false, "other@acme"), question);
    EXPECT_EQ(script("getStringSession('heard')"), "a1 b2 ");
    open(App, "other");
    EXPECT_EQ(arrive("d", false), question);
    script("window.close()");
    wait();
    EXPECT_EQ(arrive("e", false), "");
    open(App, "group");
    EXPECT_EQ(arrive("f", false), "");
    EXPECT_EQ(arrive("g", false, "News@Acme"), "") << "as its server writes the app's id";
    EXPECT_EQ(script("getStringSession('heard')"), "a1 b2 d4 e5 f6 g7 ");
}

/// Or for the next one, where that closes before it has loaded.
TEST_F(Push, aMessageWaitsForThePageThatComesIn) {
    const auto page = [](const std::string& name, const std::string& root) {
        return "<html " + root +
               "><head><script>var ready = ''; function heard(m) { "
               "setStringSession('heard', getStringSession('heard') + ready + m.title + ' ') "
               "}</script></head>"
               "<body onload=\"ready = '" +
               name + ":'\">" + name + "</body></html>";
    };
    launch();
    install(App, {{"home", page("home", "onpush='heard'")},
                  {"log", page("log", "onpush='heard'")},
                  {"pop", page("pop", "type='pop' onpush='heard'")},
                  {"deaf", page("deaf", "")},
                  {"tidy",
                   "<html onpush='heard'><head><script>function heard(m) { setStringSession('heard', "
                   "m.title) }</script></head><body onload='util.deletePushInfos()'/></html>"}});
    open(App, "home");
    const auto hears = [&](const std::string& code, const std::string& then, const char* docid = "") {
        script("setStringSession('heard', ''); " + code);
        for (const char* title : {"a", "b"}) {
            auto* news = new onPushcallbackEvent();
            news->message->docid = newString(docid);
            news->message->appid = newString(App);
            news->message->title = newString(title);
            EventManager::postEvent(ModuleWindows, news);
        }
        wait(100);
        script(then);
        wait();
        return script("getStringSession('heard')") + alert().substr(0, 22);
    };
    EXPECT_EQ(hears("open('log.xhtml')", ""), "log:a log:b ");
    EXPECT_EQ(hears("close()", ""), "home:a home:b ");
    int id = 6;
    for (const std::string opened : {"open('tidy.xhtml')", "open('tidy.xhtml', false)"}) {
        offer({.id = std::to_string(++id), .title = "c"});
        fetch();
        EXPECT_EQ(hears(opened, "", std::to_string(id).c_str()), "") << "it has taken them from the store";
        open(App, "home");
    }
    EXPECT_EQ(hears("open('log.xhtml')", "close()"), "home:a home:b ");
    EXPECT_EQ(hears("open('pop.xhtml', true, true)", ""), "pop:a pop:b ");
    script("close()");
    wait();
    EXPECT_EQ(hears("open('deaf.xhtml')", ""), "You have a new message")
        << "the page that takes them is covered";
}

TEST_F(Push, whoHasMinimisedTheClientReadsOnTheDesktopWhatComes) {
    launch("<html onpush='heard'><head><script>function heard() {}</script></head><body/></html>");
    install(App, {{"deaf", "<body/>"}});
    std::vector<std::string> notices;
    Notifications::shared().setShow(
        [&](const UILocalNotification& one) { notices.push_back(one.alertBody); });
    int id = 0;
    const auto arrive = [&](const char* notification) {
        notices.clear();
        for (const char* title : {"fire", "roster"}) offer({.id = std::to_string(++id), .title = title});
        feed("notification", notification);
        settle();
        return notices;
    };
    const std::vector<std::string> none, titles{"fire", "roster"};
    for (const char* page : {"index", "deaf"}) {
        SCOPED_TRACE(page);
        open(App, page);
        command(R"({"do":"background"})");
        EXPECT_EQ(arrive(R"({"aps":{"alert":"Hi"}})"), titles);
        EXPECT_EQ(arrive(R"({"type":"notify","aps":{"alert":"Closed"}})"),
                  std::vector<std::string>{"Closed"});
        command(R"({"do":"foreground"})");
        EXPECT_EQ(arrive(R"({"aps":{"alert":"Hi"}})"), none);
        fetch();
        while (!alert().empty()) {
        }
    }
    Notifications::shared().setShow(nullptr);
}

/// By the manager that has asked last, else by the page on top, also below a menu of its own.
TEST_F(Push, aConversationHearsItsMessagesOverTheHomePage) {
    const std::string heard =
        "<script>function note(who) { return function(m) { setStringSession('heard', "
        "getStringSession('heard') + who + m.title + ' '); } }";
    launch("<html><head>" + heard + R"(var m = new PushManager();
        m.onGetOnePushMsgCallback = note('home:'); m.startSubscribe(['talk'], []);</script></head><body/></html>)");
    install(App, {{"talk",
                   "<html onpush='arrived'><head>" + heard + R"(var arrived = note('talk:');</script></head>
        <body><select id="s"><option>one</option><option>two</option></select></body></html>)"}});
    settle();
    script("setStringSession('heard', '')");
    int id = 0;
    const auto arrive = [&](const char* title) {
        offer({.id = std::to_string(++id), .title = title});
        feed("notification", R"({"aps":{"alert":"Hi"}})");
        settle();
        EXPECT_EQ(alert(), "") << title;
    };
    open(App, "talk");
    arrive("a");
    script("new PushManager().startGetList()");
    settle();
    arrive("b");
    tap("one");
    arrive("c");
    tap("two");
    script("openData('<html><body><filepreview/></body></html>')");
    wait();
    arrive("d");
    EXPECT_EQ(script("getStringSession('heard')"), "home:a talk:b talk:c talk:d ");
}

TEST_F(Push, aStartAppsOwnListIsOpenedOnce) {
    launchAlone("<body>letters<menu caption='sort'><option caption='by name'/></menu></body>");
    for (int round = 0; round < 3; ++round) send("script:showpushlist");
    tap("sort");
    EXPECT_TRUE(paintedTexts().ends_with("by name")) << paintedTexts();
    send("script:showpushlist");
    EXPECT_EQ(texts(), "letters");
    EXPECT_EQ(WinManagerModule::instance()->findWindow(newString(App))->pages->length(), 2);
    script("close()");
    wait();
    EXPECT_EQ(texts(), "home");
}

TEST_F(Push, aStartAppsOwnListLeadsToItselfWithAnotherQuery) {
    launchAlone("<body>letters<a href='?with=ann'>Ann</a><input id='reply'/></body>");
    const auto with = [this] { return script("getParameter('with') || 'all'"); };
    const auto back = [this] {
        script("close()");
        wait();
    };
    send("script:showpushlist");
    tap("Ann");
    wait();
    EXPECT_EQ(with(), "ann");
    back();
    EXPECT_EQ(with(), "all");
    tap("Ann");
    wait();
    script("document.getElementById('reply').value = 'Dear'");
    for (int round = 0; round < 2; ++round) send("script:showpushlist");
    EXPECT_EQ(with(), "all");
    back();
    EXPECT_EQ(with() + script("document.getElementById('reply').value"), "annDear");
    back();
    EXPECT_EQ(texts(), "home");
}

TEST_F(Push, aStartAppThatOpensItsListAtEachMessageHasOneList) {
    const std::string opens =
        "var m = new PushManager(); m.onGetOnePushMsgCallback = () => open('letters.xhtml'); ";
    int id = 0;
    for (const bool isByItself : {false, true}) {  // the list, too
        SCOPED_TRACE(isByItself);
        launchAlone("<html><head><script>" + (isByItself ? opens + "m.startGetList()" : "") +
                    "</script></head><body>letters</body></html>");
        script(opens + "m.startGetList()");
        settle();
        for (int round = 0; round < 3; ++round) {
            offer({.id = std::to_string(++id)});
            wait(30000);
            settle();
            alert();
            EXPECT_EQ(texts(), "letters");
        }
        script("close()");
        wait();
        EXPECT_EQ(texts(), "home");
    }
}

TEST_F(Push, refusalsAreTheScriptsFailures) {
    launch();
    script(R"(var log = [], m = new PushManager();
        for (let kind of ['GetChannel', 'Subscribe', 'Register'])
            m['on' + kind + 'Callback'] = function () { log.push(kind + m['is' + kind + 'Success']()); };
        m.startGetChannel())");
    settle();
    const std::string channels = script("m.getChannels().length");
    EXPECT_NE(channels, "0");
    for (const auto& [status, body] : {std::pair(200, "<fault><faultcode>9</faultcode></fault>"),
                                       {200, "<result/>"},
                                       {200, "<error><message>Locked</message></error>"},
                                       {200, "<exception>Locked</exception>"},
                                       {200, "no xml"},
                                       {200, ""},
                                       {500, "<result><resultcode>0</resultcode></result>"}}) {
        server.reset();
        server.addRule(
            {.status = status, .headers = {{"Content-Type", "text/xml;charset=UTF-8"}}, .body = body});
        script(
            "log = []; m.startGetChannel(); m.startSubscribe(['news'], []); "
            "m.startRegister('APNS', util.getPushTypes())");
        settle();
        EXPECT_EQ(script("log.sort()"), "GetChannelfalse,Registerfalse,Subscribefalse") << body;
        EXPECT_EQ(script("m.getChannels().length"), channels) << body;
    }
    for (const auto& [body, count] : {std::pair("<channellist>\n</channellist>", "0"),
                                      {"<channels><channel id=\"x\"/></channels>", "1"}}) {
        server.reset();
        server.addRule({.headers = {{"Content-Type", "Text/XML; charset=utf-8"}}, .body = body});
        script("log = []; m.startGetChannel()");
        settle();
        EXPECT_EQ(script("log") + script("m.getChannels().length"), std::string("GetChanneltrue") + count);
    }
    server.reset();
    server.addRule({.headers = {{"Content-Type", "text/html"}}, .body = "<channels/>"});
    script("log = []; m.startGetChannel()");
    settle();
    EXPECT_EQ(script("log") + script("m.getChannels().length"), "GetChannelfalse1");
    EXPECT_NE(read("kestclient.log").find("has to be \"text/xml\", and is \"text/html\""), std::string::npos);
    for (const auto& [answer, told] :
         {std::pair("<result><resultcode>0</resultcode><msg></msg></result>", ""),
          {"<result><resultcode>1</resultcode></result>", "Your messages could not be fetched."}}) {
        server.reset();
        answerWith(ListPath, answer);
        fetch();
        EXPECT_EQ(alert(), told) << answer;
    }
    for (const char* missing : {"", "127.0.0.1"}) {
        settings().pushServiceHost_ = newString(missing);
        settings().pushServicePort_ = newString("1");
        script("log = []; m.startRegister('APNS', util.getPushTypes())");
        settle();
        EXPECT_EQ(script("log"), "Registerfalse") << missing;
    }
}

TEST_F(Push, theBuiltInListOpensItsMessages) {
    launch();
    offer({.id = "1", .title = "Tea & <cake>", .page = "push:index.xhtml", .attachment = letter("At four")});
    fetch();
    alert();
    auto* event = new OpenPageEvent();
    event->sysPageIndex = SysPagePushList;
    EventManager::postEvent(ModuleWindows, event);
    wait();
    WinManagerModule::instance()->showSysPage(SysPagePushList);
    wait();
    tap("Tea & <cake>");
    settle();
    EXPECT_EQ(paintedTexts(), "At four");
}

TEST_F(Push, scriptsListCountAndDelete) {
    launch();
    script("new PushManager().startSubscribe(['news'], [])");
    settle();
    offer({.id = "9", .channel = "news", .attachment = letter("x")});
    offer({.id = "10"});
    offer({.id = "11", .app = "o'brien"});
    fetch();
    PushStore::markRead(newString("10"));
    const std::pair<const char*, const char*> cases[] = {
        {"util.getPushInfos().map(m => m.docid)", "11,10,9"},
        {"util.getPushInfosByApp(\"o'brien\").length + '' + util.getPushInfosByApp(\"' or ''='\").length",
         "10"},
        {"util.getPushInfosByAC('news@acme', 'news')[0].docid + util.getPushInfosByAC('news@acme').length",
         "90"},
        {"['All', 'Read', 'NoRead'].map(s => util['get' + s + 'PushNumberByApp']('News@ACME'))", "2,1,1"},
        {"['All', 'Read', 'NoRead'].map(s => util['get' + s + 'PushNumberByChannel']('news'))", "1,0,1"},
        {"util.getPushAttachment(9) + '|' + util.getPushAttachment('../db')", "index.xhtml|"},
        {"var i = new PushInfo(); i.title = 'x'; [i.rid, i.title, i.isread]", "-1,,false"},
        {"[util.deletePushInfo(), util.deletePushInfo('..'), util.deletePushInfo(10), util.getBadgeNumber()]",
         "true,false,true,2"},
        {"util.setBadgeNumber('7'); util.setBadgeNumber(1000); util.getBadgeNumber()", "7"},
        {"[util.deletePushInfos('news@acme'), util.getPushInfos().length]", "false,2"},
        {"[util.deletePushInfos(), util.getBadgeNumber(), util.deletePushInfos()]", "true,0,false"}};
    for (const auto& [code, expected] : cases) EXPECT_EQ(script(code), expected) << code;
}

TEST_F(Push, theFormShowsAndChangesTheSubscription) {
    const auto form = [](const std::string& more) {
        return "<body><push id='f'><input type='checkbox' id='a' name='push_channel' value='news'/>"
               "<input type='checkbox' id='b' name='push_channel' value='orders'/>"
               "<input type='hidden' name='phone' value='1'/>" +
               more + "</push></body>";
    };
    launch();
    install(App, {{"plain", form("")}, {"switched", form("<input type='checkbox' id='s' name='ispush'/>")}});
    const struct {
        const char *page, *shown, *change, *sent;
    } steps[] = {{"switched", "false,false,false", "s.checked = true", "nothing"},
                 {"switched", "false,false,false", "s.checked = b.checked = true", "orders phone"},
                 {"switched", "false,true,true", "s.checked = false", "phone"},
                 {"plain", "false,false", "a.checked = b.checked = true", "news orders phone"},
                 {"plain", "true,true", "a.checked = b.checked = false", "phone"}};
    for (const auto& step : steps) {
        script("new PushManager().startGetChannel()");
        settle();
        server.reset();
        open(App, step.page);
        EXPECT_EQ(script("var [a, b, s, f] = ['a', 'b', 's', 'f'].map(id => document.getElementById(id));"
                         "[a, b, s].filter(box => box).map(box => box.checked)"),
                  step.shown);
        script(std::string(step.change) + "; f.submit()");
        settle();
        const auto requests = server.requests("SUBSCRIBE");
        std::string sent = requests.empty() ? "nothing" : "";
        for (const char* word : {"news", "orders", "ispush", "phone"})
            if (!requests.empty() && requests[0].body.find(word) != std::string::npos)
                sent += (sent.empty() ? "" : " ") + std::string(word);
        EXPECT_EQ(sent, step.sent) << step.change;
    }

    // Another app, and another user, have lists of their own.
    script("new PushManager().startSubscribe(['news'], [])");
    settle();
    script("new PushManager().startGetChannel()");
    settle();
    const std::string ticks = "['a', 'b'].map(id => document.getElementById(id).checked)";
    install("tea@acme", {{"index", form("")}});
    open("tea@acme", "index");
    EXPECT_EQ(script(ticks), "false,false");
    script("new PushManager().startGetChannel()");
    settle();
    open(App, "plain");
    EXPECT_EQ(script(ticks), "true,false");
    for (const auto& [who, shown] :
         {std::pair("username = 'Ann'", "true,false3"), std::pair("phone = '123'", "true,false3"),
          std::pair("username = 'Bob'", "false,false0")}) {
        script("var me = util.getRegister(); me." + std::string(who) +
               "; util.setRegister(me, () => 0, () => 0)");
        settle();
        open(App, "plain");
        EXPECT_EQ(script(ticks + " + '' + new PushManager().getChannels().length"), shown) << who;
    }
    // Nothing else would show that it hasn't been done.
    for (const auto& [status, answer, told] :
         {std::tuple(200, "<fault><faultcode>9</faultcode><faultstring>Closed</faultstring></fault>",
                     "Closed"),
          std::tuple(500, "Oops", "The subscription was not saved."),
          std::tuple(200, "<result><resultcode>1</resultcode></result>",
                     "The subscription was not saved.")}) {
        server.reset();
        standin::Rule refusal;
        refusal.when = {{"cmd", "SUBSCRIBE"}};
        refusal.status = status;
        refusal.body = answer;
        server.addRule(refusal);
        open(App, "plain");
        script("document.getElementById('a').checked = true; document.getElementById('f').submit()");
        settle();
        EXPECT_NE(texts().find(told), std::string::npos) << texts();
        tap("OK");
    }

    // The user has gone on to another app: the question and its answer stay with the one that has asked.
    install("tea@acme", {{"index", "<body>tea</body>"}});
    const auto pageOf = [](const char* app) {
        return WinManagerModule::instance()->findWindow(newString(app))->getActivePage();
    };
    server.reset();
    server.addRule({.when = {{"cmd", "SUBSCRIBE"}},
                    .delay = 300,
                    .body = "<fault><faultcode>1032</faultcode><faultstring>Again</faultstring></fault>"});
    open(App, "plain");
    script(
        "setTimeout(function () { new PushManager().startGetChannel() }, 500);"
        "document.getElementById('a').checked = true; document.getElementById('f').submit()");
    open("tea@acme", "index");
    const JRef<HtmlPage*> news = pageOf(App), tea = pageOf("tea@acme");
    wait(600);
    settle();
    EXPECT_EQ(server.requests("GETCHANNELLIST").at(0)["appid"], App);
    tap("OK");
    wait();
    EXPECT_EQ(pageOf("tea@acme"), tea);
    EXPECT_NE(pageOf(App), news);
}
