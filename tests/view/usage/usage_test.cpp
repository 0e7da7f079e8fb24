// Usage is recorded by pages, kept, and sent when its app starts.
#include <filesystem>

#include "conn/Reports.h"
#include "logic/LogicClient.h"
#include "os/json/JsonMembers.h"
#include "platform/device/NSUserDefaults.h"
#include "view/usage/UsageAgent.h"
#include "view/usage/UsagePostData.h"

class Usage : public LogicClient {
  public:
    static UsageAgent& agent() { return UsageAgent::getInstance(); }
    void startAgent(const std::string& app, UsageReportPolicy policy = UsageReportPolicy::AtStart) {
        agent().startWithAppkey({{app, "1.0"}, server.address(), policy});
    }
    std::vector<std::string> uploads() {
        settle();
        std::vector<std::string> bodies;
        for (const standin::Request& request : server.requests())
            if (request.path == "/uaaup") bodies.push_back(request.body);
        server.reset();
        return bodies;
    }
    static size_t rowsOf(const std::string& app) { return agent().database().getLogByAppid(app).size(); }
};

TEST_F(Usage, WhatPagesReportIsSentAtTheNextStartToAServerThatWantsIt) {
    install("shop@a", {{"a", R"(<html id="CUSTOM_VERSION"><body>Shop</body></html>)"}});
    startConnected();
    open("shop@a", "a");
    wait();
    script(
        "UaaManager.onPause(); UaaManager.onResume(); uaamanager.onEvent('buy', 'tea \\'\"'); "
        "UaaManager.onEvent(1, 2, 3)");
    RunLoop::main().setDate(RunLoop::main().date() - 3600);  // the page is seen for as long all the same
    wait(2000);
    script("UaaManager.onPause(); UaaManager.onPause()");
    Utils::upLoadInfo(newString("shop@a"));
    EXPECT_TRUE(uploads().empty());

    UsageAgent::releaseInstance();  // as after a kill
    server.platform().takeStatistics();
    script("util.getlastclient()");
    settle();
    Utils::upLoadInfo(newString("shop@a"));
    const auto sent = uploads();
    ASSERT_EQ(sent.size(), 1U);
    const JsonNode document = JsonNode::parse(sent[0]).value();
    EXPECT_EQ(memberText(*document.find("clientinfo"), "appkey"), "shop@a");
    EXPECT_EQ(memberText(*document.find("clientinfo"), "appstartmillis"), "0");
    const auto &events = document.find("customlog")->children, &pages = document.find("normallog")->children;
    ASSERT_EQ(events.size() * 10 + pages.size(), 21U) << sent[0];
    EXPECT_EQ(memberText(events[0], "eventlable") + memberText(events[1], "eventid"), "tea '\"");
    EXPECT_EQ(memberText(pages[0], "activity"), "CUSTOM_VERSION");
    EXPECT_NEAR(std::stod(memberText(pages[0], "endmillis")) - std::stod(memberText(pages[0], "startmillis")),
                2000, 2);
    EXPECT_EQ(rowsOf("shop@a"), 0U);
}

TEST_F(Usage, ReportsReachAServerThatASettingsFileNames) {
    server.platform().takeStatistics();
    startConnected();
    agent().onEvent("e", "", {"shop@a", ""}, "");
    Global::getGlobal()->getOaSetInfo()->uaaurl_ = new String();  // until the client saves its settings
    Utils::upLoadInfo(newString("shop@a"));
    EXPECT_EQ(uploads().size(), 1U);
}

TEST_F(Usage, OnlyRowsThatTheServerHasTakenGo) {
    startConnected();
    const std::string app = "it's@a";
    agent().onEvent("e", "", {"other@a", ""}, "");
    agent().onEvent("first", "", {app, ""}, "");
    for (const standin::Rule& failure : {standin::Rule{.status = 500},
                                         {.body = R"({"code":"0"})"},
                                         {.body = "<html>"},
                                         {.nonsense = true}}) {
        server.addRule(failure);
        startAgent(app);
        EXPECT_FALSE(uploads().empty());
        EXPECT_EQ(rowsOf(app), 1U);
    }
    server.addRule({.body = "{}"});  // a plain server says what it likes
    startAgent(app);
    startAgent(app);
    agent().onEvent("meanwhile", "", {app, ""}, "");
    EXPECT_EQ(
        std::ranges::count_if(uploads(), [](const auto& body) { return body.find("first") != body.npos; }),
        1);
    EXPECT_EQ(rowsOf(app), 1U);
    EXPECT_EQ(rowsOf("other@a"), 1U);
}

TEST_F(Usage, ThePolicySaysWhenARowIsSent) {
    startConnected();
    for (const auto& [policy, atOnce, later] : {std::tuple(UsageReportPolicy::RealTime, 1U, 0U),
                                                {UsageReportPolicy::ByInterval, 0U, 1U},
                                                {UsageReportPolicy::AtStart, 0U, 0U}}) {
        startAgent("a@a", policy);
        uploads();
        agent().onEvent("e", "", {"a@a", ""}, "");
        EXPECT_EQ(uploads().size(), atOnce);
        wait(600000);
        EXPECT_EQ(uploads().size(), later);
        EXPECT_EQ(rowsOf("a@a"), 1 - atOnce - later);
    }
}

TEST_F(Usage, RunsEndByTheirExitCodeAndAnOldSchemaDropsOnlyItsLog) {
    startConnected();
    startAgent("a@a");
    uploads();
    for (const auto& [code, rows] : {std::pair("1", 1U), {"1", 2U}, {"2", 0U}, {"0", 1U}, {"0", 1U}}) {
        agent().stopAppLog("APPAGENTING", code);
        EXPECT_EQ(rowsOf("a@a"), rows) << code;
    }
    agent().saveErrorLog("broken");
    UsageAgent::releaseInstance();
    NSUserDefaults::standardUserDefaults().setObject("0.9", "NORMAL_VERSION");
    const auto left = agent().database().getLogByAppid("a@a");
    ASSERT_EQ(left.size(), 1U);
    EXPECT_EQ(left[0].row.at("stacktrace"), "broken");
}

TEST(UsageDocument, HasOneFormForHttpAndOneForHttps) {
    UsagePostData upload{
        "http://a", {}, {{&UsageLog::errorlog, 1, {{"appkey", "k"}, {"logtime", "12"}}}}, true};
    EXPECT_TRUE(upload.document().ends_with(R"("sdkversion":""},"errorlog":[{"logtime":12}]})"))
        << upload.document();
    upload.serverURL = "https://a";
    upload.timesAsNumbers = false;
    EXPECT_TRUE(upload.document().ends_with(R"("errorlog":[{"appkey":"k","logtime":"12"}]})"));
    EXPECT_EQ(upload.document().find("requestsource"), std::string::npos);
}

TEST_F(Usage, ALogIsReadAndEmptiedForAllAppsAndAShippedFileNeverReplacesItsCopy) {
    startConnected();
    UsageDatabase& store = agent().database();
    for (const char* app : {"b", "a", "b"}) {
        store.recordAppid(app);
        for (const UsageLog* log : UsageLog::all) store.saveInfo(*log, {{"appkey", app}});
    }
    EXPECT_EQ(store.getAllAppid(), (std::vector<std::string>{"b", "a"}));
    EXPECT_EQ(store.loadInfo(UsageLog::errorlog).size(), 3U);
    store.deleteInfo(UsageLog::errorlog);
    store.cleanAppid();
    EXPECT_EQ(rowsOf("b"), 4U);
    EXPECT_TRUE(store.getAllAppid().empty());

    const std::string copy = UsageDatabase::folder() + "/ftp_commands.plist";
    EXPECT_FALSE(UsageDatabase::databaseInitWithContentOfFile("missing.db"));
    ASSERT_TRUE(UsageDatabase::databaseInitWithContentOfFile("ftp_commands.plist"));
    const auto shippedSize = std::filesystem::file_size(copy);
    NSFileManager::appendToFile(copy, "!");
    EXPECT_TRUE(UsageDatabase::databaseInitWithContentOfFile("ftp_commands.plist"));
    EXPECT_EQ(std::filesystem::file_size(copy), shippedSize + 1);
}
