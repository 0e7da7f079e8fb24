// Commands of pages: how they are read, and what settings, registration, downloads and push messages do.
#include "logic/LogicClient.h"

#include <QSslServer>

#include "conn/Registration.h"
#include "conn/events/HttpRspEvent.h"
#include "logic/CommandTable.h"
#include "os/db/DataBase.h"
#include "platform/device/NSBundle.h"
#include "server/Packages.h"
#include "support/SourceFolder.h"
#include "tests/platform/net/secure_server.h"
#include "view/download/DownLoadManager.h"

using Commands = LogicClient;

TEST(CommandTable, TheFirstThatFitsRuns) {
    const auto name = [](const char* text) {
        const Command* command = Command::find(String(text));
        return std::string(command ? command->name : "none");
    };
    const std::pair<const char*, const char*> cases[] = {
        {"CLOSE", "close"},
        {"closed", "none"},
        {"exit_", "exit_"},
        {"closepushlistpage", "closepushlistpage"},
        {"closepush(1,2)", "closepush"},
        {"srvmng.list", "srvmng.list"},
        {"srvmng.LIST", "srvmng.list"},
        {"SRVMNG.list", "none"},
        {"Srvmng.setup?id=a", "none"},
        {"srvmng.setupimmediate?id=a", "srvmng.setupimmediate"},
        {"srvmng.setup?id=a", "srvmng.setup"},
        {"DoRemove?id=a", "doremove"},
        {"gokestupdate_background", "gokestupdate"},
        {"downloadandopenfile.a.*b.*c.*d", "downloadandopenfile"},
        {"download_background.a", "download_background."},
        {"", "none"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(name(text), expected) << text;
}

TEST_F(Commands, PushMessagesAreDeletedByWholeNumbersOnly) {
    start();
    DataBase store;
    ASSERT_TRUE(store.open(newString("pushdata.db"), true));
    for (const char* id : {"0", "7", "8"}) {
        store.executeUpdate("insert into pushmessage(docid) values(?)", {id});
        write(std::string("data/push/") + id + "/a.txt", "x");
    }
    const auto left = [&] {
        std::string all;
        const JRef<ArrayList*> rows = store.executeQuery("select docid from pushmessage order by rid");
        for (int i = 0; i < rows->length() - 1; ++i)
            all += rows->at<ArrayList*>(i)->at<ByteStream*>(0)->c_str();
        for (const char* id : {"0", "7", "8"})
            if (NSFileManager::fileExistsAtPath(file(std::string("data/push/") + id))) all += id;
        return all;
    };
    for (const char* id : {"x", "docid", "7 or 1=1", "../../apps", "", "7.5"})
        send(std::string("script:closepush(1,") + id + ")");
    EXPECT_EQ(left(), "078078");
    send("script:closepush(1, 7 )");
    EXPECT_EQ(left(), "0808");
}

TEST_F(Commands, AFormSubscribesForItsAppToTheChannelsThatAreTicked) {
    startConnected();
    send("script:subscribe");  // a page without a form has asked nobody
    send("script:subscribe", {"push_channel", "news", "push_channel", "", "town", "Leeds"});
    EXPECT_EQ(asked("SUBSCRIBE"), "home_kest@lumenwise ");
    EXPECT_TRUE(
        server.requests("SUBSCRIBE")
            .at(0)
            .body.ends_with("<channels>\r\n<channel>news</channel>\r\n</channels>\r\n"
                            "<params><param key=\"town\" value=\"Leeds\" /> </params>\r\n</subscribe>"));
    send("script:subscribe", {"town", "Leeds"});  // a <switch> that is off sends nothing
    EXPECT_EQ(asked("SUBSCRIBE"), "home_kest@lumenwise home_kest@lumenwise ");
}

TEST_F(Commands, TheListOfTheSampleAppOpensIt) {
    startConnected();
    write("apps/sampleapp/config.xml",
          "<config><appid>sampleapp</appid><appname>Sample</appname><homepage src='res:a.xhtml'/></config>");
    write("apps/sampleapp/a.xhtml", "<html><body>Welcome</body></html>");
    send("script:loadapplist");
    tap("Sample");
    settle();
    EXPECT_NE(texts().find("Welcome"), std::string::npos) << texts();
}

// As a timer does once nobody has touched the screen for a while.
TEST_F(Commands, ThatLeadToTheFirstPageLeaveNothingOverIt) {
    install("one@acme", {{"index", "<body>first</body>"}, {"link", "<body>next</body>"}});
    startConnected();
    for (const char* page : {"index", "link"}) open("one@acme", page);
    script("util.openBgServiceManagerUI()");
    settle();
    EXPECT_NE(texts().find("Background jobs"), std::string::npos) << texts();
    EventManager::postEvent(ModuleLogic,
                            new ExecuteScriptEvent(newString("script:goapphome"), newString("one@acme")));
    settle();
    EXPECT_EQ(texts(), "first");
}

TEST_F(Commands, LinksShowTheirPagesAndQuestions) {
    const std::pair<std::string, const char*> cases[] = {
        {"script:announce", "Notice"},
        {"script:goabout", "ESN"},
        {"script:goregister", "Enterprise code"},
        {"script:record(10)", "Voice memo"},
        {"script:popmenu(colours)", "Red"},
        {"script:exit", "Do you want to close Kest ?"},
        {"script:ifornoclearpushmsg", "Delete all messages?"},
        {"script:preview.one@acme.*handbook.txt.*http://any.host/handbook.txt", "Handbook"},
        {"script:goapphome", "first"},
        {"script:exitapp", "YOUR APPS"},
    };
    install("one@acme", {{"index", "<body>first</body>"}, {"link", "<body/>"}});
    startConnected();
    send("script:openapplication(one@acme)");
    for (const auto& [link, shown] : cases) {
        install("one@acme", {{"index", "<body>first</body>"},
                             {"link", "<body><a href='" + link +
                                          "'>Go</a><contextmenu id='colours'>"
                                          "<option caption='Red'/></contextmenu></body>"}});
        open("one@acme", "link");
        tap("Go");
        settle();
        const JsonNode screen = command(R"({"do":"texts"})");
        std::string painted;
        for (const JsonNode& line : screen.find("texts")->children) painted += line.find("text")->text + " ";
        EXPECT_NE(painted.find(shown), std::string::npos) << link << ": " << painted;
        if (link.starts_with("script:popmenu")) tap("Red");
        alert();
    }
}

TEST_F(Commands, AMenuOpensAlsoOnAPopUpPageAboveIts) {
    const std::string button =
        "<div id='d'><input type='button' value='Go' onclick=\"open('script:popmenu(rowActions)')\"/></div>";
    startConnected();
    for (const std::string form : {"list", "menu", ""}) {
        install("one@acme",
                {{"index", "<body>" + button + "<contextmenu id='rowActions' showtype='" + form +
                               "'><option caption='Red'/></contextmenu></body>"},
                 {"over", "<html type='pop'><body>" + button +
                              "<input type='button' value='Shut' onclick='close()'/></body></html>"}});
        open("one@acme", "index");
        for (const bool isPopUp : {false, true}) {
            if (isPopUp) script("open('res:page/over.xhtml')");
            settle();
            tap("Go");
            settle();
            EXPECT_NE(paintedTexts().find("Red"), std::string::npos) << form << isPopUp;
            if (isPopUp && !form.empty()) script("document.getElementById('d').innerHTML = 'new'");
            tap("Red");
            settle();
        }
        tap("Shut");
        settle();
        EXPECT_EQ(paintedTexts().find("Shut"), std::string::npos) << form;
    }
}

TEST_F(Commands, AFileToOpenIsFetchedOnceAndHandedOnEachTime) {
    startConnected();
    // One address, as scripts and markup write it.
    for (const char* address : {"http://any.host/handbook.txt?a&b", "http://any.host/handbook.txt?a&amp;b",
                                " HTTP://any.host/handbook.txt?a&b"})
        send(std::string("script:downloadandopenfile.notes.*UTF-8.*.*") + address);
    EXPECT_EQ(server.requests("DOWNLOAD").size(), 1u);
    const JsonNode opened = command(R"({"do":"opened"})");
    ASSERT_EQ(opened.find("opened")->children.size(), 3u);
    for (const JsonNode& path : opened.find("opened")->children)
        EXPECT_TRUE(path.text.ends_with("handbook.txt")) << path.text;
    EXPECT_FALSE(isStored("data/download/handbook.txt"));
}

// What was fetched on an earlier day opens as long as nobody has heard from the server itself.
TEST_F(Commands, ADocumentOpensWhereANetworkAnswersInItsServersPlace) {
    const auto opened = [this] {
        send("script:downloadandopenfile.notes.*UTF-8.*.*http://any.host/handbook.txt");
        if (texts().find("OK") != std::string::npos) tap("OK");
        return command(R"({"do":"opened"})").find("opened")->children.size();
    };
    startConnected();
    feed("date", R"("2037-05-04T22:00:00")");
    EXPECT_EQ(opened(), 1u);
    feed("date", R"("2037-05-05T01:00:00")");
    server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .times = 1, .status = 403, .body = ""});
    EXPECT_EQ(opened(), 1u);
    const std::string login = "http://localhost:" + std::to_string(server.port()) + "/login";
    server.addRule(
        {.when = {{"cmd", "DOWNLOAD"}}, .times = 1, .status = 302, .headers = {{"Location", login}}});
    EXPECT_EQ(opened(), 2u);
    EXPECT_EQ(server.requests("DOWNLOAD").size(), 3u);

    QSslServer portal;
    portal.setSslConfiguration(Identity("IP:127.0.0.1").configuration());
    ASSERT_TRUE(portal.listen(QHostAddress::LocalHost));
    settings().usessl_ = true;
    settings().bcssslport_ = settings().sslport_ = portal.serverPort();
    EXPECT_EQ(opened(), 3u);
}

// A program fails once with 200 and its words, or sends half of a file that somebody still copies there.
TEST_F(Commands, OnlyADocumentTakesTheEarlierOnesPlace) {
    const std::string package = standin::zip({{"a", "tea"}}), table = "<table><tr><td>1</td></tr></table>",
                      withPassword = "\xD0\xCF\x11\xE0" + std::string(99, '\0'), earlier = withPassword + "1";
    const struct {
        const char* name;
        std::string answer;
        bool isDocument;
    } cases[] = {{"a.docx", package, true},
                 {"a.docx", withPassword, true},
                 {"a.docx", package.substr(0, package.size() / 2), false},
                 {"a.docx", "<b>Fatal error</b>", false},
                 {"a.docx", "", false},
                 {"a.xlsx", withPassword, true},
                 {"a.xlsx", table, true},
                 {"a.xls", table, true},
                 {"a.xls", "<html><input type='password'></html>", false},
                 {"a.pdf", "%PDF-1.4 tea %%EOF" + std::string(2000, ' '), true},
                 {"a.pdf", "%PDF-1.4 tea %%EOF 7 0 obj" + std::string(2000, 'x'), false},
                 {"a.pdf", "%PDF-1.4 tea", false},
                 {"a.pdf", "Fatal error", false},
                 {"a.csv", "\n<!DOCTYPE html><p>We are updating</p>", false},
                 {"a.json", R"({"success": false, "code": 401})", false},
                 {"a.json", R"({"tip": "<html>", "code": 401})", true},
                 {"a.txt", "Fatal error", true}};  // who knows
    startConnected();
    int number = 0;
    for (const auto& [name, answer, isDocument] : cases) {
        const std::string address = std::string("http://any.host/") + name + "?" + std::to_string(++number);
        const auto fetch = [&](int status, const std::string& body) {
            server.addRule({.when = {{"cmd", "DOWNLOAD"}},
                            .status = status,
                            .headers = {{"Content-Type", "application/octet-stream"}},
                            .body = body});
            send("script:downloadandopenfile.notes.*UTF-8.*.*" + address);
            if (texts().find("OK") != std::string::npos) tap("OK");
        };
        feed("date", R"("2037-05-04T12:00:00")");
        fetch(200, earlier);
        feed("date", R"("2037-05-05T12:00:00")");
        fetch(200, answer);
        fetch(503, "");
        const JsonNode opened = command(R"({"do":"opened"})");
        EXPECT_EQ(NSFileManager::readFile(opened.find("opened")->children.back().text).view(),
                  isDocument ? answer : earlier)
            << name << ": " << answer;
    }
}

TEST_F(Commands, TheDownloadPageSavesAndRemovesItsFiles) {
    install("one@acme", {{"index", "<body>first</body>"}});
    start();
    open("one@acme", "index");
    write("data/download/plan.txt", "plan");
    DownLoadManager& downloads = *DownLoadManager::getInstance();
    downloads.loadData();
    WinManagerModule::instance()->createDLPage();
    const auto ask = [&](const std::string& name) {
        const std::string number = std::to_string(downloads.downloaded().at<DownLoadInfo*>(0)->number);
        WinManagerModule::instance()->doDownLoadScript(
            newString(name + "?id=" + number + "&tabName=downloaded"));
        wait();
    };
    ask("dlmng.save");
    tap("Save");
    settle();
    EXPECT_EQ(read("plan.txt"), "plan");
    ask("dlmng.removefileandtask");
    EXPECT_FALSE(isStored("data/download/plan.txt"));
    EXPECT_TRUE(downloads.downloaded().isEmpty());
}

TEST_F(Commands, OnlyAStartPictureThatHasComeIsKept) {
    start();
    const std::string picture(
        NSFileManager::readFile(*NSBundle::mainBundle().pathForResource("errorimage", "png")).view());
    for (const auto& [status, id, content, isKept] :
         {std::tuple(200, "7", picture, true),
          {500, "8", picture, false},
          {200, "../9", picture, false},
          {200, "10", "<html>Log in</html>", false},
          {200, "11", picture.substr(0, picture.size() - 9), false}}) {
        HttpRspEvent answer;
        answer.status = status;
        answer.tagText = newString(id);
        answer.filePath = new ByteStream(write("data/tmp/picture", content).c_str());
        logic().handleEvent(answer);
        EXPECT_EQ(isStored(std::string("data/startupimg/") + id + ".png"), isKept) << id;
    }
}

TEST_F(Commands, TheCacheDaysCanBeSavedAlone) {
    start();
    send("script:savesettingadvanced", {"savecachedays", "many"});
    EXPECT_NE(alert(), "");
    EXPECT_EQ(settings().savecacheDays_->str(), "3");
    send("script:savesettingadvanced", {"savecachedays", "9"});
    EXPECT_NE(alert(), "");
    start();
    EXPECT_EQ(settings().savecacheDays_->str(), "9");
}

TEST_F(Commands, OpenAppsComeToTheFrontAgain) {
    install("one@acme", {{"index", "<body>first</body>"}});
    install("two@acme", {{"index", "<body>second</body>"}});
    start();
    const auto front = [&](const std::string& link) {
        send(link);
        return texts();
    };
    EXPECT_EQ(front("script:openapplication(one@acme)"), "first");
    EXPECT_EQ(front("script:openapplication(two@acme)"), "second");
    EXPECT_NE(front("script:gohome").find("YOUR APPS"), std::string::npos);
    EXPECT_EQ(front("script:openapplication(one@acme)"), "first");
    EXPECT_NE(front("script:exitallapp").find("YOUR APPS"), std::string::npos);
}

TEST_F(Commands, AClientWhoseStartAppWasRemovedShowsItsOwnPage) {
    install("one@acme", {{"index", "<body>first</body>"}});
    start();
    settings().home_ = newString("one@acme");
    ASSERT_TRUE(Global::getGlobal()->saveSetting());
    start();
    EXPECT_EQ(texts(), "first");
    send("script:doremoveapp?id=one@acme");
    EXPECT_NE(texts().find("Settings"), std::string::npos) << texts();
    start();
    EXPECT_NE(texts().find("Settings"), std::string::npos) << texts();
}

TEST_F(Commands, AMessageCallsItsNumberWhereNoAppIsOpen) {
    launch();
    const auto opened = [this] { return command(R"({"do":"opened"})").find("opened")->children.size(); };
    const size_t before = opened();
    send("tel:123");
    EXPECT_EQ(opened(), before + 1);
    for (const char* subject : {"Order 17, für Ann", "Order #17 and #18, 10% off"})
        send(std::string("open:mailto:a@b.c?subject=") + subject);
    EXPECT_EQ(opened(), before + 3);
}

TEST_F(Commands, OtherProgramsGetNoFileFromOutside) {
    start();
    write("data/push/0/letter.txt", "x");
    write("data/push/7/letter.txt", "x");
    const auto opened = [this] { return command(R"({"do":"opened"})").find("opened")->children.size(); };
    const size_t before = opened();
    for (const char* name : {"../7/letter.txt", "../../sys/kestsetting.plist", "letter.txt"})
        send(std::string("open:push:") + name);
    for (const char* scheme : {"open:", "browser:", "script:goappstore"})
        send(std::string(scheme) + "file:///etc/hosts");
    EXPECT_EQ(opened(), before + 1);
}

TEST_F(Commands, ScriptsReadAndChangeTheVpnSettings) {
    install("vpn@acme", {{"index", "<body>x</body>"}});
    start();
    open("vpn@acme", "index");
    const std::pair<const char*, const char*> cases[] = {
        {"var vpn = new SangforInfo(); vpn.objName = 'x'; vpn.objName + vpn.className",
         "sangforinfosangforinfo"},
        {"vpn.vpnIp = 'vpn.acme.com'; vpn.vpnIp = 'no address'; vpn.vpnIp", "vpn.acme.com"},
        {"vpn.vpnPort = 'x'; typeof vpn.vpnPort + vpn.vpnPort", "string443"},
        {"vpn.certFile = 'res:me.p12'; vpn.certFile.endsWith('/apps/vpn@acme/me.p12')", "true"},
        {"vpn.authName = 'ann'; new SangforInfo().authName", "ann"},
    };
    for (const auto& [code, value] : cases) EXPECT_EQ(script(code), value) << code;
    EXPECT_TRUE(settings().networkChanged_);
    settings().networkChanged_ = false;
    script("vpn.vpnIp = 'VPN.acme.com'");
    EXPECT_FALSE(settings().networkChanged_);
}

TEST_F(Commands, SettingsAreCheckedBeforeTheyAreKept) {
    startConnected();
    const std::string port = std::to_string(server.port());
    const auto save = [&](const std::string& ip, const std::string& ports, const std::string& ssl,
                          const std::string& days) {
        send("script:savesetting",
             {"ip", ip, "port", ports, "useHttps", "", "sslport", ssl, "savecachedays", days});
        return alert();
    };
    EXPECT_EQ(save("no host", port, "1", "1"), "Please check the server's address.");
    EXPECT_EQ(save("127.0.0.1", "", "1", "1"), "The port must be a number.");
    EXPECT_EQ(save("127.0.0.1", port, "x", "1"), "The HTTPS port must be a number.");
    EXPECT_EQ(save("127.0.0.1", port, "1", "some"), "Please enter a number of days.");
    EXPECT_EQ(settings().savecacheDays_->str(), "3");
    EXPECT_EQ(server.requests().size(), 0u);
    EXPECT_EQ(save("127.0.0.1", port, "8443", "5"), "");
    EXPECT_EQ(settings().savecacheDays_->str(), "5");
    EXPECT_EQ(server.requests().size(), 0u);  // the same server as before
    EXPECT_EQ(save("127.0.0.1", port, "8443", ""), "");
    EXPECT_EQ(settings().savecacheDays_->str(), "3");

    // Whole links are taken apart.
    const auto kept = [&](const std::string& link) {
        EXPECT_EQ(save(link, "80", "443", "3"), "") << link;
        const OaSetInfo& now = settings();
        return (now.usessl_ ? "S " : "") + now.ip_->str() + " " + std::to_string(now.port_) + " " +
               std::to_string(now.sslport_);
    };
    EXPECT_EQ(kept("https://127.0.0.1:9/apps/?a=b"), "S 127.0.0.1 80 9");
    EXPECT_EQ(kept("HTTP://127.0.0.1/"), "127.0.0.1 80 443");
    EXPECT_EQ(kept("127.0.0.1:" + port), "127.0.0.1 " + port + " 443");
    EXPECT_EQ(kept("127。0。0。1：" + port), "127.0.0.1 " + port + " 443");  // typed with a Chinese keyboard
    // Into a page that doesn't ask for HTTPS.
    settings().usessl_ = true;
    send("script:savesetting", {"ip", "http://127.0.0.1:9"});
    EXPECT_EQ(alert(), "");
    EXPECT_TRUE(settings().usessl_);
    EXPECT_EQ(std::to_string(settings().port_) + " " + std::to_string(settings().sslport_), "9 443");

    // A company's file may name a host that nobody could type.
    for (const std::string host : {"kest", "2001:db8::1"}) {
        Global::getGlobal()->getKESTDictionary().set("Http ip", host);
        EXPECT_EQ(save(host, port, "443", "7"), "");
        EXPECT_EQ(settings().ip_->str() + settings().savecacheDays_->str(), host + "7");
    }
}

TEST_F(Commands, AUserWhoAsksTwiceForUpdatesIsToldOnce) {
    startConnected();
    const size_t before = server.requests("QUERYLATESTCLIENT").size();
    for (int click = 0; click < 2; ++click) {
        EventManager::getInstance()->postEvent(ModuleLogic,
                                               new ExecuteScriptEvent(newString("script:gokestupdate")));
        wait(200);
    }
    settle();
    EXPECT_EQ(server.requests("QUERYLATESTCLIENT").size(), before + 1);
}

TEST_F(Commands, ARegistrationIsCheckedKeptAndSent) {
    startConnected();
    const auto save = [&](const std::string& name, const std::string& phone, const std::string& ec) {
        send("script:saveuserinfo", {"username", name, "phone", phone, "ec", ec});
        return alert();
    };
    EXPECT_EQ(save("", std::string(21, '1'), ""), "The phone number is too long.");
    EXPECT_EQ(save("", "1.2", ""), "The phone number can only contain digits.");
    EXPECT_EQ(save(std::string(31, 'a'), "1", ""), "The name is too long.");
    EXPECT_EQ(save("a{b", "1", std::string(65, 'e')), "The enterprise code is too long.");
    std::string wideCode;  // 64 characters, whatever their bytes: only the last one is wrong
    for (int i = 0; i < 63; ++i) wideCode += "茶";
    EXPECT_EQ(save("a", "1", wideCode + "#"), "The enterprise code can't contain special characters.");
    EXPECT_EQ(save("a{b", "1", ""), "The name can't contain special characters.");
    EXPECT_EQ(server.requests("USERREGISTER").size(), 0u);
    EXPECT_EQ(save(std::string(30, 'a') + " ", std::string(20, '1'), "  acme\n"), "") << "as it is pasted";
    EXPECT_EQ(settings().ec_->str(), "acme");
    ASSERT_EQ(server.requests("USERREGISTER").size(), 1u);
    EXPECT_EQ(server.requests("USERREGISTER")[0]["encec"], "YWNtZQ==");
}

/// The app starts anew for it as after an update: at once, or after a question where somebody is at work.
TEST_F(Commands, ARegistrationTakesNothingThatIsBeingWritten) {
    install("notes@a",
            {{"index", "<body><a href='script:goregister'>Who?</a><input type='text' id='t'/></body>"}});
    install("first@a", {{"index",
                         "<body><form><input name='username' id='username'/></form>"
                         "<a href='script:saveuserinfo'>Save</a><input type='text' id='t'/></body>"}});
    startConnected();
    const auto outcome = [this] {
        settle();
        const bool asks = alert().find("Start it anew now?") != std::string::npos;
        return (asks ? "asks " : "") + script("document.getElementById('t').value");
    };
    const auto registerBy = [&](const std::string& code, const std::string& name = "") {
        script("document.getElementById('t').value = 'half a report'; " + code);
        if (code.empty()) tap("Who?");
        settle();
        if (script("document.getElementById('username') != null") == "true") {
            script("document.getElementById('username').value = '" + name + "'");
            tap("Save");
        }
        return outcome();
    };
    open("first@a", "index");
    script("document.getElementById('t').value = 'sent'");
    tap("Save");
    EXPECT_EQ(outcome(), "") << "the app's first page";

    install("team@a", {{"index",
                        "<html><body><page show='true'><input type='text' id='t'/><a "
                        "href='script:saveuserinfo'>Save</a></page><page id='me'>"
                        "<form><input name='username' id='username'/></form></page></body></html>"},
                       {"home", "<body>Home</body>"}});
    for (const char* below : {"", "home"}) {
        open("team@a", *below ? below : "index");
        if (*below) script("open('index.xhtml')"), settle();
        script("document.getElementById('t').value = 'half a report'");
        tap("Save");
        EXPECT_EQ(outcome(), "asks half a report") << "the form shares its page with another one" << below;
    }

    open("notes@a", "index");
    const std::string byScript = "util.setRegister(util.getRegister())";
    EXPECT_EQ(registerBy(byScript), "");
    EXPECT_EQ(registerBy("open('script:goregister')"), "");
    EXPECT_EQ(registerBy("", "Ann"), "asks half a report");
    EXPECT_EQ(registerBy(byScript), "asks half a report");
    server.addRule({.when = {{"cmd", "USERREGISTER"}}, .times = 1, .status = 500});
    script("open('script:goregister')");
    settle();
    tap("Save");
    settle();
    EXPECT_NE(alert(), "");
    EXPECT_NE(paintedTexts().find("Save"), std::string::npos) << "he may correct it";
    script("close()");
    EXPECT_EQ(outcome(), "half a report");
    EXPECT_EQ(registerBy("", "Ann Lee"), "asks half a report") << "she has only added her other name";
}

TEST_F(Commands, WhoTakesADeviceOverIsAskedInEachAppOfTheLastUser) {
    const char* const apps[] = {"notes@a", "tea@a", "shop@a"};
    for (const char* app : apps) install(app, {{"index", "<body>mine<input type='text' id='t'/></body>"}});
    startConnected();
    const auto registerAs = [this](const char* name) {
        EXPECT_EQ(Registration::save(newString(name), newString(""), newString("")), nullptr);
        settle();
    };
    registerAs("Ann");
    for (const char* app : apps) {
        open(app, "index");
        tap("mine");
        script("document.getElementById('t').value = 'half a report'");
    }
    const auto asks = [&] {
        std::string all;
        for (const char* app : apps) {
            WinManagerModule::instance()->switchToApp(newString(app));
            settle();
            all += alert().find("Start it anew now?") == std::string::npos ? "no " : "yes ";
        }
        return all;
    };
    script("open('script:gohome')");
    server.addRule({.when = {{"cmd", "USERREGISTER"}}, .times = 1, .status = 500});
    registerAs("Bob");
    EXPECT_NE(alert(), "");
    EXPECT_EQ(asks(), "no no no ");
    script("open('script:gohome')");
    for (const char* asked : {"yes yes yes ", "no no no "}) {
        registerAs("Bob");
        EXPECT_EQ(asks(), asked);
        script("open('script:gohome')");
    }
}

/// Whoever saves them goes on in the app with which the client starts.
TEST_F(Commands, SavedSettingsTakeNothingThatIsBeingWrittenInTheStartApp) {
    install("start@acme",
            {{"index", "<body><a href='script:gosetting'>Set</a><input type='text' id='t'/></body>"}});
    startConnected();
    Global::getGlobal()->getKESTDictionary().set("home", "start@acme");
    Global::getGlobal()->setDirectLoadApp();
    open("start@acme", "index");
    script("document.getElementById('t').value = 'half a report'");
    for (const auto& [change, choice] : {std::pair("", ""),
                                         {"document.getElementById('sslport').value = '8444'", "Cancel"},
                                         {"", ""},
                                         {"document.getElementById('sslport').value = '8445'", "OK"}}) {
        tap("Set");
        settle();
        script(change);
        tap("Save");
        wait();
        tap("OK");
        settle();
        EXPECT_EQ(texts().find("Start it anew now?") != std::string::npos, *choice != 0) << change;
        if (*choice) tap(choice);
        settle();
        EXPECT_EQ(script("document.getElementById('t').value"),
                  std::string(choice) == "OK" ? "" : "half a report");
    }
}

/// A company's own pages for the settings and the registration may lack fields, or lock them.
TEST_F(Commands, WhatAPageDoesNotAskForStays) {
    const struct {
        const char *fields, *after;
    } cases[] = {
        {"", "S 127.0.0.1 acme"},
        {"<input name='ip' disabled='true'/><input type='checkbox' name='useHttps' value='true' "
         "disabled='true'/><input name='ec' disabled='true'/>",
         "S 127.0.0.1 acme"},
        {"<input type='radio' name='ip' value='north.example'/><input type='radio' name='ip' "
         "value='south.example'/>",
         "S 127.0.0.1 acme"},
        {"<input name='ip' value='127.0.0.2'/><input type='checkbox' name='useHttps' value='true'/>"
         "<input name='ec'/>",
         "127.0.0.2 "},
    };
    startConnected();
    for (const auto& [fields, after] : cases) {
        install("set@a", {{"index", "<body><form><input name='username' value='Ann'/>" + std::string(fields) +
                                        "</form><a href='script:savesetting'>Save</a>"
                                        "<a href='script:saveuserinfo'>Register</a></body>"}});
        OaSetInfo& now = settings();
        now.ip_ = newString("127.0.0.1");
        now.ec_ = newString("acme");
        now.usessl_ = true;
        for (const char* command : {"Save", "Register"}) {
            open("set@a", "index");
            tap(command);
            settle();
            alert();
        }
        EXPECT_EQ((now.usessl_ ? "S " : "") + now.ip_->str() + " " + now.ec_->str(), after) << fields;
    }
}

TEST_F(Commands, AFormThatLacksAValueChangesNothing) {
    const std::string fields =
        "<input name='username' id='who' validate='required'/>"
        "<input name='phone' value='5'/><input name='ec' value='acme'/>";
    install("notes@a",
            {{"index", "<body><form>" + fields + "</form><a href='script:saveuserinfo'>Save</a></body>"}});
    startConnected();
    send("script:saveuserinfo", {"username", "Ann", "phone", "5", "ec", "acme"});
    open("notes@a", "index");
    server.reset();
    tap("Save");
    settle();
    EXPECT_EQ(settings().phone_->str() + settings().name_->str(), "5Ann");
    EXPECT_EQ(server.requests("USERREGISTER").size(), 0u);
    script("document.getElementById('who').value = 'Bob'");
    tap("Save");
    settle();
    EXPECT_EQ(settings().phone_->str() + settings().name_->str(), "5Bob");
}

TEST_F(Commands, ADownloadGoesOnInTheNextRunAndIsOpenedFromTheList) {
    const std::string
        url = "http://any.host/handbook.txt",
        whole = NSFileManager::readFile(sourcePath("/tests/server/demo/files/handbook.txt")).view().data();
    startConnected();
    standin::Rule rule;
    rule.when = {{"cmd", "DOWNLOAD"}};
    rule.cut = 100;
    server.addRule(rule);
    const std::string link = "script:download.notes.*UTF-8.*handbook.txt.*" + url;
    // The client alone says where a part lies.
    send(link, {"tempfilepath", file("apps/tea@lumenwise/config.xml"), "range", "bytes=1-", "more", "yes"});
    ASSERT_EQ(server.requests("DOWNLOAD").size(), 1u);
    EXPECT_EQ(server.requests("DOWNLOAD")[0]["range"], "");
    EXPECT_NE(read("apps/tea@lumenwise/config.xml").find("tea"), std::string::npos);

    startConnected();
    ASSERT_EQ(DownLoadManager::getInstance()->downloading().length(), 1);
    server.reset();
    send(link, {"more", "yes"});
    ASSERT_EQ(server.requests("DOWNLOAD").size(), 1u);
    EXPECT_EQ(server.requests("DOWNLOAD")[0]["range"], "bytes=100-");
    EXPECT_EQ(read("data/download/handbook.txt"), whole);
    EXPECT_EQ(DownLoadManager::getInstance()->downloading().length(), 0);

    send("script:godownload");
    EXPECT_NE(texts().find("handbook.txt"), std::string::npos) << texts();
    tap("handbook.txt");
    tap("Open");
    const JsonNode opened = command(R"({"do":"opened"})");
    EXPECT_EQ(opened.find("opened")->children.back().text, file("data/download/handbook.txt"));

    // A file that is there is fetched again only when the user agrees.
    server.reset();
    send(link, {"more", "yes"});
    EXPECT_NE(texts().find("handbook.txt: a file of that name"), std::string::npos) << texts();
    EXPECT_EQ(server.requests("DOWNLOAD").size(), 0u);
    tap("OK");
    settle();
    EXPECT_EQ(read("data/download/(1)handbook.txt"), whole);
}

TEST_F(Commands, WhatIsOnItsWayIsNotFetchedTwice) {
    startConnected();
    standin::Rule late;
    late.delay = 300;
    server.addRule(late);
    for (const char* link :
         {"script:download.notes.*UTF-8.*a.txt.*http://any.host/handbook.txt", "script:dosetup?id=notes"}) {
        EventManager::getInstance()->postEvent(ModuleLogic, new ExecuteScriptEvent(newString(link)));
        wait(100);
        send(link);
    }
    EXPECT_EQ(server.requests("DOWNLOAD").size(), 1u);
    EXPECT_EQ(server.requests("GETAPP").size(), 1u);
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("data/download"))->size(), 1u);
}
