// The background location task, steered by a page and talking to a stand-in for its server.
#include <zlib.h>

#include <set>

#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/json/JsonMembers.h"
#include "platform/device/DeviceRecord.h"
#include "support/PlacesClient.h"
#include "view/device/location/BackgroundGpsInfo.h"
#include "view/device/location/LocationJournal.h"
#include "view/device/location/LocationRecords.h"
#include "view/device/location/PassiveLocateManager.h"

namespace {

constexpr int Minute = 60'000;
constexpr char Accepted[] = R"({"resultcode":"0"})";

std::string unpacked(std::string packed) {
    std::string text(1 << 16, 0);
    z_stream stream{};
    inflateInit2(&stream, MAX_WBITS + 16);
    stream.next_in = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_in = packed.size();
    stream.next_out = reinterpret_cast<Bytef*>(text.data());
    stream.avail_out = text.size();
    EXPECT_EQ(inflate(&stream, Z_FINISH), Z_STREAM_END);
    text.resize(stream.total_out);
    inflateEnd(&stream);
    return text;
}

class LocationTask : public PlacesClient {
  protected:
    void connect() {
        showBody("");
        feed("date", R"("2014-03-05T11:50:00")");
        feed("battery", "80");
        moveTo({31.25, -121.5});
        answer("/query", R"({"resultcode":0,"config":{"taskid":"7","gpsfrequence":5,"reportfrequence":"9",)"
                         R"("startdate":"2014-03-01","enddate":"2014-04-01","weekfilter":"1111100",)"
                         R"("timefilter":"08001200"}})");
        answer("/confirm", Accepted);
        answer("/upload", Accepted);
        script("var host = '" + server.address() +
               "'; function told() { hear(Array.from(arguments).join()) }");
        ASSERT_EQ(script("Util.setBgLocationUrl({queryTaskUrl: host + '/query', confirmTaskUrl: host + "
                         "'/confirm', uploadUrl: host + '/upload'})"),
                  "true");
    }
    std::string run(const std::string& code, int milliseconds = 0) {
        script(code);
        wait(milliseconds);
        settle();
        return heard();
    }
    std::string query() { return run("Util.queryTask({userId: 'u', ecId: 'e'}, told)"); }
    JsonNode lastReport() { return JsonNode::parse(unpacked(requestsTo("/upload").back().body)).value(); }
    static bool journalSays(const std::string& line) {
        const NSData journal = NSFileManager::readFile(LocationJournal::getLogPath().back());
        return journal.view().find("  " + line + "\n") != std::string::npos;
    }
};

TEST(LocationPlan, isInForceOnItsDaysAndAtItsHours) {
    BackgroundGpsInfo plan;
    plan.startdate = "2014-03-04T00:00:00";
    plan.enddate = "2014-03-12 00:00:00";
    plan.weekfilter = "1111100";
    plan.timefilter = "08001200|14|13301800";
    for (const auto& [time, isInForce] : {std::pair{"03-03 09:00", false},
                                          {"03-04 08:00", true},
                                          {"03-05 12:00", true},
                                          {"03-05 12:01", false},
                                          {"03-05 13:30", true},
                                          {"03-08 09:00", false},
                                          {"03-09 09:00", false},
                                          {"03-10 09:00", true},
                                          {"03-12 09:00", false}}) {
        const auto date = NSDateFormatter("yyyy-MM-dd HH:mm").dateFromString(std::string("2014-") + time);
        EXPECT_EQ(plan.isTaskEffective(date.value()), isInForce) << time;
    }
}

TEST_F(LocationTask, collectsAndReportsWhileThePlanIsInForce) {
    connect();
    EXPECT_EQ(script("Util.getTask() === null"), "true");
    EXPECT_EQ(query(), "0,7");
    EXPECT_EQ(script("Util.getTask().timefilter"), "08001200");
    EXPECT_EQ(requestsTo("/confirm").at(0).body, R"({"taskid":7,"status":0,"type":0})");

    command(R"({"do":"background"})");
    wait(4 * Minute);
    moveTo({32.5, -121.5});
    wait(5 * Minute);
    settle();
    ASSERT_EQ(requestsTo("/upload").size(), 1u);
    EXPECT_EQ(requestsTo("/upload")[0]["Content-Encoding"], "gzip");
    const JsonNode report = lastReport();
    EXPECT_EQ(memberText(report, "taskid"), "7");
    const auto& infos = report.find("locationinfos")->children;
    EXPECT_EQ(infos.size(), 2u) << "each once";
    const JsonNode& first = *infos.front().find("data");
    EXPECT_EQ(memberText(first, "latitude") + " " + memberText(first, "longitude") + " " +
                  memberText(first, "batterystatus") + " " + memberText(first, "updatetime").substr(0, 16),
              "31.250000 -121.500000 80 2014-03-05 11:50");
    EXPECT_EQ(memberText(*infos.back().find("data"), "latitude"), "32.500000");
    EXPECT_TRUE(LocationRecords::all().empty());

    wait(20 * Minute);  // the last position is that of 12:00
    settle();
    EXPECT_EQ(lastReport().find("locationinfos")->children.size(), 1u);
    EXPECT_TRUE(LocationRecords::all().empty());
}

TEST_F(LocationTask, collectsAndReportsHoweverOftenThePlanIsAskedFor) {
    connect();
    answer("/query", R"({"resultcode":0,"config":{"taskid":"7","gpsfrequence":5,"reportfrequence":120,)"
                     R"("startdate":"2014-03-01","enddate":"2014-04-01","timefilter":"00002359"}})");
    for (const int minutes : {1, 60}) {
        const size_t before = requestsTo("/upload").size();
        for (int time = 0; time < 8; ++time) {
            query();
            wait(minutes * Minute);
        }
        EXPECT_GE(requestsTo("/upload").size(), before + 2) << "asked each " << minutes << " minutes";
    }
}

TEST_F(LocationTask, doesNothingForWhomItCannotAnswer) {
    connect();
    for (const char* call : {"queryTask({userId: 'u', ecId: 'e'}, 'told')", "uploadLocationData('told')",
                             "immediateLocation('7', 'told')"}) {
        run("Util." + std::string(call), Minute);
        EXPECT_TRUE(requestsTo("/").empty()) << call;
    }
}

TEST_F(LocationTask, refusesAPlanThatWouldNeverRun) {
    connect();
    answer("/query", R"({"resultcode":0,"config":{"taskid":"8","enddate":null,"timefilter":"00002359"}})");
    EXPECT_EQ(query(), "2,8");
    EXPECT_EQ(requestsTo("/confirm").at(0).body, R"({"taskid":8,"status":1,"type":0})");
}

TEST_F(LocationTask, asksAtAddressesAsPeopleWriteThem) {
    connect();
    answer("/query?who=%E5%BC%A0%20%E4%B8%89", Accepted);
    script(
        "Util.setBgLocationUrl({queryTaskUrl: host + '/query?who=张 三', confirmTaskUrl: '', uploadUrl: "
        "''})");
    EXPECT_EQ(query(), "2,");
}

TEST_F(LocationTask, asksOnceItKnowsWhere) {
    connect();
    script("Util.setBgLocationUrl({queryTaskUrl: '', confirmTaskUrl: '', uploadUrl: ''})");
    EXPECT_EQ(query(), "");
    EXPECT_EQ(run("Util.setBgLocationUrl({queryTaskUrl: host + '/query', confirmTaskUrl: host + '/confirm', "
                  "uploadUrl: host + '/upload'})"),
              "0,7");
}

TEST_F(LocationTask, dropsOnlyWhatTheServerHasAccepted) {
    connect();
    query();
    wait(3 * Minute);
    const size_t collected = LocationRecords::all().size();
    ASSERT_GT(collected, 0u);

    EXPECT_EQ(run("Util.immediateLocation('a\"b', told)", 6000), "0,0");
    EXPECT_EQ(memberText(lastReport(), "taskid"), "a\"b");
    EXPECT_EQ(lastReport().find("locationinfos")->children.at(0).children.size(), 7u);
    EXPECT_EQ(LocationRecords::all().size(), collected);

    answer("/upload", "<html>busy</html>");
    EXPECT_EQ(run("Util.uploadLocationData(told)"), "2");
    standin::Rule broken;
    broken.when = {{"path", "/upload"}};
    broken.nonsense = true;
    server.addRule(broken);
    EXPECT_EQ(run("Util.uploadLocationData(told)"), "1");
    EXPECT_EQ(LocationRecords::all().size(), collected);
    answer("/upload", Accepted);
    const size_t reports = requestsTo("/upload").size();
    EXPECT_EQ(run("Util.uploadLocationData(told); Util.uploadLocationData(told)"), "0 0");
    EXPECT_EQ(requestsTo("/upload").size(), reports + 1) << "two taps report no position twice";
    EXPECT_TRUE(LocationRecords::all().empty());
}

TEST_F(LocationTask, positionsOfTheLastRunWaitForAPlan) {
    connect();
    query();
    wait(3 * Minute);
    ASSERT_FALSE(LocationRecords::all().empty());
    PassiveLocateManager::releaseInstance();
    PassiveLocateManager::sharedInstance();  // as the next start does
    wait(20 * Minute);
    settle();
    EXPECT_TRUE(requestsTo("/upload").empty());
    query();
    wait(10 * Minute);
    settle();
    ASSERT_FALSE(requestsTo("/upload").empty());
    EXPECT_EQ(memberText(lastReport(), "taskid"), "7");
    EXPECT_TRUE(LocationRecords::all().empty());
}

TEST_F(LocationTask, AReportEndsOnlyWhatItWasAskedFor) {
    connect();
    query();
    wait(3 * Minute);
    feed("position", R"("searching")");
    script("Util.immediateLocation('9', (...codes) => hear('position ' + codes))");
    EXPECT_EQ(run("Util.uploadLocationData(() => hear('upload'))"), "upload");
    EXPECT_EQ(run("", 30'000), "");
    moveTo({44, 121});
    EXPECT_EQ(run("", 6000), "position 0,0");
    EXPECT_EQ(memberText(lastReport().find("locationinfos")->children.at(0), "latitude"), "44.000000");
}

TEST_F(LocationTask, severalThatWaitForAPositionAreAllReported) {
    connect();
    feed("position", R"("searching")");
    script("['1', '2', '2'].forEach(id => Util.immediateLocation(id, told))");
    wait(9000);
    script("Util.immediateLocation('3', told)");
    moveTo({44, 121});
    EXPECT_EQ(run("", 6000), "0,0 0,0 0,0");
    std::set<std::string> ids;
    for (const standin::Request& report : requestsTo("/upload"))
        ids.insert(memberText(JsonNode::parse(unpacked(report.body)).value(), "taskid"));
    EXPECT_EQ(ids, (std::set<std::string>{"1", "2", "3"}));
    EXPECT_TRUE(LocationRecords::all().empty());

    script("setInterval(() => Util.immediateLocation('4', told), 5000)");
    for (int times = 0; times < 5; ++times) run("", 5000);
    EXPECT_GT(requestsTo("/upload").size(), 4u) << "while it goes on asking";
}

TEST_F(LocationTask, isThatOfTheLastQueryWhicheverAnswerComesLast) {
    connect();
    standin::Rule late{.when = {{"path", "/query"}}, .delay = 3000};
    late.body = R"({"resultcode":0,"config":{"taskid":"late","enddate":"2014-04-01"}})";
    server.addRule(late);
    script("Util.queryTask({userId: 'a', ecId: 'e'}, () => hear('a'))");
    RunLoop::main().runWhile([&] { return requestsTo("/query").empty(); }, 30);
    answer("/query", R"({"resultcode":0,"config":{"taskid":"8","enddate":"2014-04-01"}})");
    EXPECT_EQ(query(), "0,8");
    EXPECT_EQ(run("", 5000), "");
    EXPECT_EQ(script("Util.getTask().taskid"), "8");
}

TEST_F(LocationTask, RecordsOutliveAPowerCut) {
    connect();
    for (const double latitude : {30, 31, 32})
        LocationRecords::append(
            LocationRecords::entryOf(CLLocation{.coordinate = {latitude, 121}}, NSDate()));
    const std::string path = LocationJournal::folder() + "location.plist";
    const std::string whole(NSFileManager::readFile(path).view());
    EXPECT_EQ(PropertyList::read(path).array().size(), 3u);
    NSFileManager::writeFile(path, whole.substr(0, whole.size() - 60));
    EXPECT_EQ(LocationRecords::all().size(), 2u);
    LocationRecords::append(LocationRecords::all().front());
    EXPECT_EQ(PropertyList::read(path).array().size(), 3u);
}

TEST_F(LocationTask, aPositionThatNeverComesEndsAfterTwoMinutes) {
    connect();
    feed("position", R"("searching")");
    script("Util.immediateLocation('9', told)");
    moveTo({31, 121}, R"(,"age":30)");
    EXPECT_EQ(run("", 110'000), "");
    EXPECT_EQ(run("", 15'000), "0,0");
    EXPECT_EQ(memberText(lastReport().find("locationinfos")->children.at(0), "latitude"), "0.000000");
    EXPECT_TRUE(journalSays("定位超时!"));

    script("setInterval(() => Util.immediateLocation('9', told), 60000)");
    EXPECT_EQ(run("", 190'000), "0,0") << "though somebody asks each minute";
    script("Util.immediateLocation('8', told)");
    wait(20'000);
    moveTo({33, 121});
    EXPECT_EQ(run("", 6000), "0,0");
    EXPECT_EQ(memberText(lastReport().find("locationinfos")->children.at(0), "latitude"), "33.000000")
        << "of who has come late";
}

TEST_F(LocationTask, aFixOnDemandIsTakenRightAfterAnotherAndDatedByTheCalendar) {
    connect();
    const std::string version = std::exchange(DeviceRecord::current().systemVersion, "7.0");
    feed("date", R"("2014-12-30T10:00:00")");  // in the first week of 2015
    for (const double latitude : {30, 40}) {
        script("Util.immediateLocation('9', (...codes) => told(codes)); 0");
        command(R"({"do":"gc"})");
        moveTo({latitude, 121});
        EXPECT_EQ(run("", 6000), "0,0");
        const JsonNode entry = lastReport().find("locationinfos")->children.at(0);
        EXPECT_EQ(memberText(entry, "latitude"), degreesText(latitude));
        EXPECT_EQ(memberText(entry, "updatetime").substr(0, 10), "2014-12-30");
    }
    DeviceRecord::current().systemVersion = version;
}

TEST_F(LocationTask, goesOnAfterAFailureAndEndsWithTheService) {
    connect();
    feed("position", R"("searching")");
    query();
    feed("position", R"("lost")");
    wait();
    EXPECT_TRUE(journalSays("定位失败!"));
    wait(5 * Minute);
    feed("position", "null");
    wait();
    EXPECT_TRUE(journalSays("系统定位服务已关闭,停止被动定位任务!"));
    wait(20 * Minute);
    settle();
    EXPECT_TRUE(requestsTo("/upload").empty());
    EXPECT_EQ(script("Util.getLogPath().length"), "1");
}

TEST_F(LocationTask, tellsWhatWentWrongWithAQuery) {
    connect();
    for (const char* reply : {R"({"resultcode":3})", R"({"resultcode":0})", R"({"config":{}})", "busy"}) {
        answer("/query", reply);
        EXPECT_EQ(query(), "2,") << reply;
    }
    EXPECT_TRUE(requestsTo("/confirm").empty());

    standin::Rule broken;
    broken.when = {{"path", "/query"}};
    broken.nonsense = true;
    server.addRule(broken);
    answer("/confirm", "<html>no such page</html>", 404);
    EXPECT_EQ(query(), "1,");
    EXPECT_EQ(requestsTo("/confirm").at(0).body, R"({"taskid":"","status":1,"type":0})");
    EXPECT_TRUE(journalSays("任务状态变更失败!"));
}

TEST_F(LocationTask, anAppWithoutAccessGetsNothing) {
    connect();
    feed("permissions", "false");
    EXPECT_EQ(script("Util.setBgLocationUrl({uploadUrl: host + '/mine'})"), "false");
    EXPECT_EQ(run("Util.immediateLocation('9', told)", 6000), "2,2");
    EXPECT_TRUE(requestsTo("/upload").empty());
}

TEST_F(LocationTask, endsWithItsApp) {
    for (const bool hasBegun : {false, true}) {
        connect();
        script("Util.queryTask({userId: 'u', ecId: 'e'}, told)");
        if (hasBegun) {
            settle();
            wait(3 * Minute);
            ASSERT_FALSE(LocationRecords::all().empty());
        }
        ASSERT_EQ(LogicManagerModule::instance()->srvManager().processRemoveScript(newString(App)), 1);
        wait(30 * Minute);
        settle();
        EXPECT_TRUE(requestsTo("/upload").empty());
        EXPECT_TRUE(LocationRecords::all().empty()) << "an answer that comes late begins it";
        EXPECT_TRUE(LocationJournal::getLogPath().empty()) << "it says where the user has been";
    }
}

TEST_F(LocationTask, theJournalKeepsThreeFilesAndOutlivesTheLossOfOne) {
    LocationJournal::recordJournal("first");
    const std::string oldest = LocationJournal::getLogPath().at(0);
    NSFileManager::removeItem(oldest);
    LocationJournal::recordJournal("again");
    EXPECT_TRUE(journalSays("again"));

    for (const size_t files : {2, 3, 3}) {
        NSFileManager::writeFile(LocationJournal::getLogPath().back(), std::string((1 << 20) - 6, 'x'));
        LocationJournal::recordJournal("7 bytes");
        EXPECT_EQ(LocationJournal::getLogPath().size(), files);
        EXPECT_TRUE(journalSays("7 bytes"));
    }
    EXPECT_FALSE(NSFileManager::fileSize(oldest));
}

}  // namespace
