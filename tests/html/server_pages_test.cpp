// Pages that a server has made: whatever is relative on them goes by their own address, whichever way they
// have come.
#include "conn/Http.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "server/StandInServer.h"
#include "support/PageOnScreen.h"

namespace {

class ServerPages : public PageOnScreen {
  protected:
    /// An app that leads by a link and by a form to the server's page, which has this markup.
    void start(const std::string& markup) {
        write("site/pages/in/list.xhtml", markup);
        const std::string address = "http://any.host/in/list.xhtml";
        install("demo@kest",
                {{"index", "<body><div href='" + address + "'>link</div><form action='" + address +
                               "' method='get'><input type='submit' value='form'/></form></body>"}});
        if (!server_) server_ = std::make_unique<standin::StandInServer>(root() + "/site");
        LaunchArguments options;
        options.server = server_->address();
        options.testFont = true;
        PageOnScreen::start(options);
        open("demo@kest", "index");
        settle();
        server_->reset();
    }
    void settle() {
        command(R"({"do":"settle","ms":120000})");
        wait();
        command(R"({"do":"settle","ms":120000})");  // a page asks for its parts once it has slid in
    }
    /// The addresses that the server is asked for when that is tapped, and then has a page with this text, or
    /// a fault.
    std::string askedBy(const std::string& text, const std::string& answer = "") {
        server_->reset();
        standin::Rule rule;
        rule.when = {{"cmd", "URLREQ"}};
        rule.status = 200;
        rule.headers = {
            {"Content-Type", answer.starts_with("<fault") ? "text/xml" : "application/uixml+xml"}};
        rule.body = answer;
        if (!answer.empty()) server_->addRule(rule);
        tap(text);
        settle();
        std::string all;
        for (const standin::Request& request : server_->requests())
            if (const std::string url = request.field("url"); !url.empty()) all += url + " ";
        return all;
    }

    std::unique_ptr<standin::StandInServer> server_;
};

TEST_F(ServerPages, leadOnFromTheirOwnAddress) {
    const std::pair<std::string, std::string> links[] = {
        {"?page=2", "list.xhtml?page=2"},
        {"next.do", "next.do"},
        {"find.do?title=Plan (draft)", "find.do?title=Plan (draft)"},
        {"server:approve", "list.xhtml?ctrlid=&ctrlname=&actionid=0&script=approve"}};
    for (const std::string way : {"link", "form"}) {
        for (const auto& [link, address] : links) {
            start("<html><body><div href='" + link + "'>on</div></body></html>");
            askedBy(way);
            EXPECT_EQ(askedBy("on", "<html><body>next</body></html>"), "http://any.host/in/" + address + " ")
                << way;
        }
    }
}

TEST_F(ServerPages, nameTheirFileToTheirAuthors) {
    for (const std::string way : {"link", "form"}) {
        start(
            "<html><head><script>\nfunction a() { nix(); }</script></head><body><inptu/>\n"
            "<div href='javascript:a()'>on</div></body></html>");
        askedBy(way);
        tap("on");
        EXPECT_NE(texts().find("http://any.host/in/list.xhtml\r\n"), std::string::npos) << way << texts();
        const std::string log = read("kestclient.log");
        for (const char* place : {"http://any.host/in/list.xhtml, line 2: ", "/in/list.xhtml "})
            EXPECT_NE(log.find(place), std::string::npos) << way << log;
    }
}

TEST_F(ServerPages, tellWhatTheServersSideOfThemHasRefused) {
    const std::string link = "<html><body><div href='server:approve'>approve</div></body></html>";
    start(link);
    askedBy("link");
    const std::string first = askedBy("approve", link);
    EXPECT_EQ(askedBy("approve", "<fault><faultcode>1</faultcode><faultstring>Log in!</faultstring></fault>"),
              first)
        << "the answer asks for no more than the page did";
    EXPECT_NE(texts().find("Log in!"), std::string::npos) << texts();
}

TEST_F(ServerPages, sayNothingWhereTheServerHasActedAndHasNoOtherPage) {
    start("<html><body><div href='server:approve'>approve</div></body></html>");
    askedBy("link");
    for (const char* answer : {"ok", "{\"result\": 0}", " "}) {
        askedBy("approve", answer);
        EXPECT_EQ(texts(), "approve") << answer;
    }
    askedBy("approve", "<br />\n<b>Fatal error</b>:  No such table in <b>a.php</b><br />");
    EXPECT_NE(texts().find("no page came back"), std::string::npos) << texts();
}

TEST_F(ServerPages, thatBreakOffDontHideThatTheFormHasArrived) {
    start("<html><body>thanks</body></html>");
    for (const char* answer :
         {"<html><head><title>Thanks</title>", "<html><body><div>Müller <& Söhne</html>"}) {
        server_->reset();
        server_->addRule(
            {.status = 200, .headers = {{"Content-Type", "application/uixml+xml"}}, .body = answer});
        tap("form");
        settle();
        EXPECT_NE(texts().find("no page came back"), std::string::npos) << texts();
        tap("OK");
    }
}

TEST_F(ServerPages, haveTheirServerActAlsoForOneWhoLeavesAtOnce) {
    start("<html><body><div href='server:approve'>approve</div></body></html>");
    askedBy("link");
    server_->addRule({.when = {{"cmd", "URLREQ"}}, .delay = 500});
    tap("approve");
    tap("approve");
    EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString("demo@kest")));
    wait(10);
    EXPECT_TRUE(Http::getInstance()->findRequest([](const HttpReqInfo& each) { return each.isAppClosed; }));
    settle();
    const auto isAsked = [](const auto& each) { return each.field("url").ends_with("script=approve"); };
    EXPECT_EQ(std::ranges::count_if(server_->requests(), isAsked), 1);
}

TEST_F(ServerPages, haveTheirPicturesAndPartsBesideThem) {
    const std::pair<std::string, std::string> pages[] = {
        {"<html><body><listitem type='oneline' caption='a' icon='a.png'/></body></html>", "in/a.png"},
        {"<html><body><toggle caption='a' ricon='img/b.png'/></body></html>", "in/img/b.png"},
        {"<html><body><page url='notes.do'>x</page></body></html>", "in/notes.do"},
        {"<htmlgroup><main src='inbox.do'/></htmlgroup>", "in/inbox.do"},
        {"<htmlgroup><main src='mail/inbox.xhtml'/></htmlgroup>",
         "in/mail/inbox.xhtml http://any.host/in/mail/c.png"},
        {"<html><head><base href='http://any.host/'/></head><body><page url='in/notes.do'>x</page></body>"
         "</html>",
         "in/notes.do"},
        {"<html><head><base href='/'/></head><body><toggle caption='a' ricon='b.png'/></body></html>",
         "b.png"}};
    write("site/pages/in/mail/inbox.xhtml",
          "<html><body><listitem type='oneline' caption='a' icon='c.png'/></body></html>");
    for (const auto& [markup, part] : pages) {
        start(markup);
        EXPECT_EQ(askedBy("link"), "http://any.host/in/list.xhtml http://any.host/" + part + " ");
    }
}

TEST_F(ServerPages, thatTabsShowLeadToTheLoginWhenTheSessionHasEnded) {
    install("uni@acme",
            {{"index",
              "<body><page id='find'>Find</page>"
              "<page id='loans' url='http://any.host/loans.do' isrefresh='true'>old</page></body>"},
             {"login", "<body>Login</body>"}},
            "<faultconfig src='res:faults.xml'/>");
    write("apps/uni@acme/faults.xml",
          "<f><fault><code>1001</code><nextaction>res:page/login.xhtml</nextaction></fault></f>");
    standin::StandInServer server(root() + "/site");
    const auto answer = [&server](const std::string& body) {
        server.reset();
        server.addRule({.when = {{"cmd", "AJAXREQ"}}, .status = 200, .body = body});
    };
    const auto shownAfter = [this](const std::string& code) {
        script(code);
        wait();  // a tab asks once it has come in
        settle();
        return texts();
    };
    const std::string fault = "<fault><faultcode>1001</faultcode></fault>";
    const std::string find = "document.getElementById('find').show()";
    const std::string loans = "document.getElementById('loans').show()";
    LaunchArguments options;
    options.server = server.address();
    PageOnScreen::start(options);
    open("uni@acme", "index");
    answer(fault);
    EXPECT_EQ(shownAfter(loans), "Login");
    EXPECT_EQ(shownAfter("close()"), "old") << "who doesn't log in isn't held there";
    shownAfter(find);
    EXPECT_EQ(shownAfter(loans), "Login") << "he has asked for them";
    answer("three books");
    EXPECT_EQ(shownAfter("close()"), "three books") << "he has logged in";
    answer(fault);
    shownAfter(find);
    EXPECT_EQ(shownAfter(loans), "Login");
    EXPECT_EQ(shownAfter("close()"), "three books") << "what was shown stays";
}

TEST_F(ServerPages, thatTabsShowAreAskedForAgainAfterAnAnswerThatBrokeOff) {
    install("uni@acme", {{"index",
                          "<body><page id='find'>Find</page>"
                          "<page id='loans' url='http://any.host/loans.do'>old</page></body>"}});
    standin::StandInServer server(root() + "/site");
    LaunchArguments options;
    options.server = server.address();
    PageOnScreen::start(options);
    open("uni@acme", "index");
    for (const auto& [answer, shown] :
         {std::pair{"<div>one</div><div", "old"}, {"", ""}, {"books", "books"}}) {
        server.reset();
        server.addRule({.when = {{"cmd", "AJAXREQ"}}, .status = 200, .body = answer});
        script("document.getElementById('loans').show()");
        wait();
        settle();
        while (texts().find("OK") != std::string::npos) tap("OK"), wait();
        EXPECT_EQ(texts(), shown) << answer;
        script("document.getElementById('find').show()");
        wait();
    }
}

TEST_F(ServerPages, comeInPlaceOfAnAppsFirstWithoutItBeingLeft) {
    write("apps/far@acme/config.xml",
          "<config><appid>far@acme</appid><homepage src='http://any.host/far.xhtml'/>"
          "<faultconfig src='res:faults.xml'/></config>");
    write("apps/far@acme/faults.xml",
          "<f><fault><code>404</code><description>Please log in.</description>"
          "<nextaction>http://any.host/login.xhtml</nextaction></fault></f>");
    write("site/pages/login.xhtml", "<html><body>Login</body></html>");
    standin::StandInServer server(root() + "/site");
    LaunchArguments options;
    options.server = server.address();
    launch(options);
    EventManager::postEvent(ModuleWindows, new OpenAppEvent(newString("far@acme")));
    settle();
    tap("OK");
    settle();
    EXPECT_EQ(texts(), "Login");
    EXPECT_EQ(server.requests("EXITAPP").size(), 0U);
}

TEST_F(ServerPages, leaveAWayOutWhereTheServerRefusesAlsoWhatOkLeadsTo) {
    const auto fault = [](const char* code) {
        return std::string("<fault><faultcode>") + code + "</faultcode><faultstring>No</faultstring></fault>";
    };
    const std::string job = "http://any.host/job", login = "http://any.host/login";
    const struct {
        const char* name;
        std::string answer;
        int status, boxes;  // the first ones lead to something else
        int delay = 0;
        std::string onload = "";
    } cases[] = {{"the login page, too", fault("1001"), 200, 2},
                 {"the login page, which opens at once", fault("1002"), 200, 1, 1100},
                 {"whatever it is asked for", "busy", 503, 1},
                 {"by an alert",
                  "<html type='alert'><body><alert><msg>Log in</msg><nextaction href='" + login +
                      "'/></alert></body></html>",
                  200, 2},
                 {"what the app begins with", fault("1032"), 200, 2, 1100, "open(\"" + job + "\")"}};
    for (const auto& [name, answer, status, boxes, delay, onload] : cases) {
        SCOPED_TRACE(name);
        write("apps/far@acme/config.xml",
              "<config><appid>far@acme</appid><homepage src='res:index.xhtml'/>"
              "<faultconfig src='res:faults.xml'/></config>");
        write("apps/far@acme/index.xhtml",
              "<html><body onload='" + onload + "'><div href='" + job + "'>job</div></body></html>");
        write("apps/far@acme/faults.xml",
              "<f><fault><code>1001</code><description>Please log in.</description><nextaction>" + login +
                  "</nextaction></fault><fault><code>1002</code><nextaction>" + login +
                  "</nextaction></fault><fault><code>7001</code><description>OK tries again.</description>"
                  "<nextaction>" +
                  job + "</nextaction></fault></f>");
        standin::StandInServer server(root() + "/site");
        const auto answerAll = [&](int with, const std::string& body) {
            server.reset();
            server.addRule(
                {.when = {{"cmd", "URLREQ"}},
                 .delay = delay,
                 .status = with,
                 .headers = {{"Content-Type", body.starts_with("<f") ? "text/xml" : "application/uixml+xml"}},
                 .body = body});
        };
        LaunchArguments options;
        options.server = server.address();
        launch(options);
        answerAll(status, answer);
        EventManager::postEvent(ModuleWindows, new OpenAppEvent(newString("far@acme")));
        settle();
        for (const std::string last : {"Cancel", "OK"}) {
            answerAll(status, answer);
            if (texts() == "job") tap("job");
            settle();
            for (int box = 1; box < boxes && texts().find("Cancel") == std::string::npos; ++box) {
                tap("OK");
                settle();
            }
            EXPECT_NE(texts().find("Cancel"), std::string::npos) << texts();
            if (last == "OK") answerAll(200, "<html><body>Welcome</body></html>");
            tap(last);
            settle();
            EXPECT_EQ(texts(), last == "OK" ? "Welcome" : "job");
        }
    }
}

}  // namespace
