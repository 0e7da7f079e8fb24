// Background jobs from a page's script to the server, the store and their list.
#include "conn/background/BackgroundTask.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "logic/LogicClient.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSURL.h"
#include "platform/device/UIScreen.h"
#include "platform/notices/Notifications.h"
#include "platform/views/UIWindow.h"
#include "view/cache/CacheManager.h"
#include "view/cache/PhotoUpLoadDataManager.h"

namespace {

class Jobs : public LogicClient {
  protected:
    void SetUp() override {
        install("site@acme", {{"index",
                               "<body><gps id='here'/><form><input type='hidden' name='memo' "
                               "value='sys:data/tmp/a/memo.amr'/></form></body>"}});
        startConnected();
        write("data/tmp/a/photo.jpg", "0123456789");
        feed("network", R"("wifi")");
        open("site@acme", "index");
    }
    std::string add(const std::string& name, const std::string& more = "") {
        return script("util.addFormSubmitJob({url: '" + server.address() + "/jobs/upload', queryUrl: '" +
                      server.address() + "/jobs/query', jobName: \"" + name + "\"" + more +
                      ", data: [{type: 1, name: \"" + name + "\", value: 'sys:data/tmp/a/photo.jpg'}]})");
    }
    std::string standing(int id) {
        return script("var s = util.getJobStatus(" + std::to_string(id) +
                      "); s && [s.name, s.status, s.result]");
    }
    size_t uploads() {
        return std::ranges::count(server.requests(), "/jobs/upload", &standin::Request::path);
    }
    void waitForUploads(size_t count) {
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return uploads() < count; }, 120));
    }
    void answer(const char* path, const char* body, int status = 200) {
        server.addRule({.when = {{"path", path}}, .status = status, .body = body});
    }
    bool shows(const std::string& text) { return texts().find(text) != std::string::npos; }
};

}  // namespace

TEST_F(Jobs, waitForTheirNetwork) {
    feed("network", R"("other")");
    EXPECT_EQ(add("Tom's", ", isOnlyWifi: true"), "0");
    settle();
    EXPECT_EQ(standing(0), "Tom's,0,-1");
    EXPECT_EQ(script("util.getJobInfo(0).data[0].name + typeof util.getJobStatus(0).id"), "Tom'sstring");

    answer("/jobs/upload", R"({"result":"0","resulttext":"name"})");
    feed("network", R"("wifi")");
    settle();
    EXPECT_EQ(standing(0), "Tom's,0,0");
    EXPECT_EQ(script("s.resultText"), "name");
    // What is no number doesn't stand for job 0, such as a session or a cache that has none yet.
    for (const char* id : {"undefined", "'x'", "2 ** 32", "null", "''", "' '", "[]", "false"}) {
        EXPECT_EQ(script("typeof util.removeJob(" + std::string(id) + ")"), "undefined") << id;
        EXPECT_EQ(script("typeof util.getJobStatus(" + std::string(id) + ")"), "undefined") << id;
    }
    EXPECT_EQ(script("[util.removeJob(0), util.removeJob(0), util.getJobInfo(0) === null]"),
              "true,false,true");
}

// Whatever becomes of the files of a job that waits, it arrives with what they were.
TEST_F(Jobs, ownWhatTheySend) {
    const std::string photo = file("data/tmp/a/photo.jpg");
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"the next signature takes its name", [&] { NSFileManager::writeFile(photo, "second"); }},
        {"another program writes on in it", [&] { NSFileManager::appendToFile(photo, "more"); }},
        {"the page removes it", [&] { script("new File('sys:data/tmp/a/photo.jpg').deleteFile()"); }},
        {"the user clears the cache", [&] { send("script:clearallcache"); }},
        {"it grows old", [&] {
             feed("date", R"("2037-01-01T12:00:00")");
             CacheManager::getInstance()->cleanStaleData();
         }}};
    feed("network", R"("none")");
    for (const auto& [name, change] : changes) {
        write("data/tmp/a/photo.jpg", name);
        add(name);
        change();
        EXPECT_NE(standin::readFolder(file("data/tmp"))["a/photo.jpg"], name);
    }
    feed("network", R"("wifi")");
    settle();
    std::string sent, expected;
    for (const standin::Request& request : server.requests())
        if (request.path == "/jobs/upload") sent += request.body.c_str() + std::string("\n");
    for (const auto& [name, change] : changes) expected += std::string(name) + ":" + name + "\n";
    EXPECT_EQ(sent, expected);
    EXPECT_TRUE(standin::readFolder(file(".private/jobs")).empty());
}

TEST_F(Jobs, cleaningLeavesWhatAnOpenFormNames) {
    write("data/tmp/a/memo.amr", "x");
    write("data/tmp/b/old.amr", "x");
    write("data/camera/old/a.jpg", "x");
    PhotoUpLoadDataManager::getInstance().store("old", {{"a.jpg", "", ""}});
    send("script:clearallcache");
    EXPECT_TRUE(isStored("data/tmp/a/memo.amr"));
    EXPECT_FALSE(isStored("data/tmp/b"));
    write("data/camera/old/a.jpg", "x");
    settings().savecacheDays_ = newString("soon");
    CacheManager::getInstance()->cleanStaleData();
    EXPECT_TRUE(isStored("data/tmp/a/memo.amr") && isStored("data/camera/old/a.jpg"));
    feed("date", R"("2037-01-01T12:00:00")");
    for (const char* forEver : {"3000000000", "4294967296", "99999999999999999999"}) {
        settings().savecacheDays_ = newString(forEver);
        CacheManager::getInstance()->cleanStaleData();
        EXPECT_TRUE(isStored("data/tmp/a/memo.amr") && isStored("data/camera/old/a.jpg")) << forEver;
    }
    settings().savecacheDays_ = newString("soon");
    CacheManager::getInstance()->cleanStaleData();
    EXPECT_FALSE(isStored("data/tmp/a/memo.amr") || isStored("data/camera/old"));
}

// What can pass is tried again by itself; what the server has said is final.
TEST_F(Jobs, areTriedAgainWhenItMayHelp) {
    const struct {
        int status;
        const char* body;
        const char* standing;
        bool anHourLater, afterAStart;
    } cases[] = {{503, "busy", "0,1", true, true},
                 {500, R"({"result":"7"})", "0,7", true, true},
                 {404, "nobody here", "0,1", false, true},
                 {401, R"({"result":"3","resulttext":"Log in"})", "0,3", true, true},
                 {200, R"({"result":"-1","resulttext":"no"})", "0,-1", false, false},
                 {200, R"({"result":"unknown"})", "0,-1", false, false},
                 {200, R"({"result":"1"})", "0,1", false, false},
                 {200, R"({"code":200,"result":null})", "0,0", false, false},
                 {200, R"({"code":200,"result":{"id":7}})", "0,0", false, false},
                 {200, R"({"result":true,"resulttext":"Stored"})", "0,0", false, false},
                 {200, R"({"success":false,"message":"Disk full"})", "0,2", false, false},
                 {200, R"({"code":500,"message":"Disk full","result":null})", "0,500", false, false},
                 {200, R"({"code":401,"msg":"Token expired"})", "0,1", true, true},
                 {201, R"({"id":12,"code":"401","message":"The lamp is broken"})", "0,0", false, false},
                 {404, R"({"success":false,"message":"Not Found"})", "0,1", false, true},
                 {200, R"({"result":false,"resulttext":"Sold out"})", "0,-1", false, false},
                 {200, R"("{\"result\":\"5\"}")", "0,5", false, false},
                 {400, R"({"result":"5"})", "0,5", false, false}};
    int id = 0;
    for (const auto& [status, body, result, anHourLater, afterAStart] : cases) {
        SCOPED_TRACE(std::to_string(status) + " " + body);
        server.reset();
        answer("/jobs/upload", body, status);
        add(std::to_string(id));
        settle();
        EXPECT_EQ(standing(id), std::to_string(id) + "," + result);
        EXPECT_EQ(uploads(), 1u);
        wait(3600000);
        settle();
        EXPECT_EQ(uploads(), anHourLater ? 2u : 1u);
        command(R"({"do":"background"})");
        command(R"({"do":"foreground"})");
        settle();
        EXPECT_EQ(uploads(), anHourLater ? 3u : 1u);
        server.reset();  // it holds the whole of it, as its answer to the next question says
        BackgroundTask::releaseBackgroundTaskInstance();
        BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
        settle();
        EXPECT_EQ(uploads(), afterAStart ? 1u : 0u);
        ++id;
    }
    // The way is free again for one of them, so it may be for all.
    server.reset();
    answer("/jobs/upload", "", 503);
    add("held up");
    settle();
    server.reset();
    add("next");
    settle();
    EXPECT_EQ(standing(id), "held up,0,0");
    EXPECT_EQ(uploads(), 2u);
}

// It writes what is asked for first, and names also what it doesn't set.
TEST_F(Jobs, areRefusedByAServerThatKnowsSeveralForms) {
    answer("/jobs/upload", "<Reply><result>5</result><resulttext>Sold out</resulttext></Reply>");
    server.addRule({.when = {{"path", "/jobs/upload"}, {"Accept", "application/json,*/*;q=0.8"}},
                    .body = R"({"result":"5","resulttext":"Sold out","showtype":null})"});
    std::string told;
    Notifications::shared().setShow([&](const UILocalNotification& notice) { told += notice.alertBody; });
    add("Order");
    settle();
    wait(700);
    Notifications::shared().setShow(nullptr);
    EXPECT_EQ(standing(0) + " " + told, "Order,0,5 Order Sold out");
    EXPECT_TRUE(standin::readFolder(file(".private/jobs")).empty()) << "its files are sent no more";
    add("Tea", ", requestHeader: {accept: 'text/mine\\n', from: 'a\\nb'}");
    settle();
    EXPECT_EQ(server.requests().back()["Accept"], "text/mine");
    EXPECT_EQ(server.requests().back()["From"], "") << "a line end would begin another header";
}

// They are sent as soon as the client comes back, which is when the lock covers it.
TEST_F(Jobs, tellWhoCannotSeeAToastByANotice) {
    answer("/jobs/upload", R"({"result":"5","resulttext":"Sold out","showtype":"1"})");
    std::string told;
    Notifications::shared().setShow([&](const UILocalNotification& notice) { told += notice.alertBody; });
    const auto lock = std::make_shared<UIWindow>(UIScreen::mainScreen().bounds());
    lock->setWindowLevel(UIWindowLevelAlert + 1);
    const struct {
        const char* name;
        std::function<void()> leave, comeBack;
        const char* told;
    } cases[] = {{"here", [] {}, [] {}, ""},
                 {"minimised", [&] { command(R"({"do":"background"})"); },
                  [&] { command(R"({"do":"foreground"})"); }, "minimised Sold out"},
                 {"locked", [&] { lock->makeKeyAndVisible(); }, [&] { lock->close(); }, "locked Sold out"}};
    for (const auto& [name, leave, comeBack, expected] : cases) {
        told.clear();
        add(name);
        leave();
        settle();
        wait(700);
        comeBack();
        EXPECT_EQ(told, expected);
    }
    Notifications::shared().setShow(nullptr);
}

// His session had ended, and he has logged in again.
TEST_F(Jobs, thatTheUserSendsAgainGoWithHisNewLogin) {
    answer("/jobs/upload", R"({"error":"log in"})", 401);
    server.addRule({.when = {{"path", "/jobs/upload"}, {"Authorization", "Bearer new"}}});
    EXPECT_EQ(add("Order", ", requestHeader: {Authorization: 'Bearer old'}"), "0");
    settle();
    wait(20000);
    EXPECT_EQ(standing(0), "Order,0,1");
    EXPECT_EQ(add("Order", ", requestHeader: {Authorization: 'Bearer new'}"), "0");
    settle();
    EXPECT_EQ(standing(0), "Order,0,0");
}

// He was told that it could not be sent. For their page they are sent then, or he would tap again.
TEST_F(Jobs, thatTheUserSendsAgainLaterArriveOnce) {
    answer("/jobs/upload", "busy", 503);
    EXPECT_EQ(add("Order"), "0");
    settle();
    wait(90000);
    EXPECT_EQ(add("Order"), "0");
    settle();
    EXPECT_EQ(uploads(), 2u);
    wait(90000);
    feed("network", R"("none")");
    EXPECT_EQ(add("Order"), "0");
    EXPECT_EQ(add("Order"), "-1") << "a second tap";
    server.reset();
    feed("network", R"("wifi")");
    settle();
    EXPECT_EQ(add("Another order"), "1");
    settle();
    EXPECT_EQ(standing(0), "Order,0,0");
    EXPECT_EQ(add("Order"), "2") << "the first has arrived: this is a second one";
}

// The user ticks a box, takes that back and ticks it again; one tap may make several jobs.
TEST_F(Jobs, ofAStateThatChangesBackArriveAll) {
    feed("network", R"("none")");
    const std::pair<const char*, const char*> taps[] = {
        {"given", "0"},   {"open", "1"},    {"given", "2"},      {"given", "-1"},
        {"open", "3"},    {"a b", "4 5"},   {"c", "6"},          {"a b", "7 8"},
        {"a b", "-1 -1"}, {"b a", "-1 -1"}, {"oak oak", "9 10"}, {"oak oak", "-1 -1"}};
    for (const auto& [states, numbers] : taps)
        EXPECT_EQ(
            script("'" + std::string(states) + "'.split(' ').map(state => util.addFormSubmitJob({url: '" +
                   server.address() + "/jobs/upload', data: [{name: 'dose', value: state}]})).join(' ')"),
            numbers)
            << states;
}

// He sees nothing happen and taps again; where he is has gone to the same address meanwhile.
TEST_F(Jobs, ofATimerComeBetweenNoTwoTaps) {
    feed("network", R"("none")");
    script("var place = 0; setInterval(() => util.addFormSubmitJob({url: '" + server.address() +
           "/jobs/upload', data: [{name: 'place', value: ++place % 2}]}), 10000)");
    EXPECT_EQ(add("Order"), "0");
    wait(35000);
    EXPECT_EQ(add("Order"), "-1");
    EXPECT_EQ(add("Another"), "4") << "also a timer's state may change back";
}

TEST_F(Jobs, norOfAPositionThatIsToldByItself) {
    feed("permissions", "true");
    feed("network", R"("none")");
    script("function report() { util.addFormSubmitJob({url: '" + server.address() +
           "/jobs/upload', data: [{name: 'place', value: Math.random()}]}) }");
    const char* const watches[] = {
        "var here = document.getElementById('here'); here.onCallback = report; here.startPosition()",
        "here.stopPosition(); var gps = new Gps(); gps.onCallback = report; "
        "function next() { gps.stopPosition(); gps.startPosition() } var timer = setInterval(next, 10000)",
        "clearInterval(timer); gps.onCallback = () => { report(); setTimeout(next, 10000) }; next()"};
    int place = 30;
    const auto move = [&] {
        feed("position", "{\"latitude\":" + std::to_string(++place) + ",\"longitude\":121}");
        wait(11000);
    };
    for (const std::string watch : watches) {
        script(watch);
        for (int i = 0; i < 3; ++i) move();
        const std::string first = add("Order");
        move();
        EXPECT_EQ(add("Order"), "-1") << watch;
        EXPECT_EQ(script("util.getJobInfo(" + first + " * 1 + 1).data[0].name"), "place") << watch;
        wait(60000);  // then it is another order
    }
}

// He was told of each that it could not be sent. The server keeps what has come last.
TEST_F(Jobs, ofAStateThatChangesBackInVainArriveInItsOrder) {
    answer("/jobs/upload", "busy", 503);
    for (const char* state : {"given", "open", "given"}) {
        add(state);
        settle();
    }
    server.reset();
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    std::string sent;
    for (const standin::Request& request : server.requests())
        if (request.path == "/jobs/upload") sent += request.body.c_str() + std::string("\n");
    EXPECT_EQ(sent, "open:0123456789\ngiven:0123456789\n");
}

// What one user has sent isn't another's, though both have sent the same.
TEST_F(Jobs, ofTwoUsersArriveBoth) {
    answer("/jobs/upload", "busy", 503);
    EXPECT_EQ(add("Seen", ", requestHeader: {Authorization: 'Bearer Li'}"), "0");
    settle();
    wait(90000);
    EXPECT_EQ(add("Seen", ", requestHeader: {Authorization: 'Bearer Han'}"), "1");
    settle();
    server.reset();
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    std::string who;
    for (const standin::Request& request : server.requests())
        if (request.path == "/jobs/upload") who += request["Authorization"] + ",";
    EXPECT_EQ(who, "Bearer Li,Bearer Han,");
}

// Each would take half a minute to find out.
TEST_F(Jobs, forAServerThatIsAwayDontKeepOthersWaiting) {
    feed("network", R"("none")");
    for (const char* name : {"a", "b", "c", "d", "e"})
        script(std::string("util.addFormSubmitJob({url: 'http://127.0.0.1:9/', data: [{name: '") + name +
               "', value: 1}]})");
    add("other");
    feed("network", R"("wifi")");
    settle();
    EXPECT_EQ(script("[0, 1, 2, 3, 4, 5].map(id => util.getJobStatus(id).result)"), "1,1,-1,-1,-1,0");
}

TEST_F(Jobs, areWithdrawnAndMeantOnce) {
    feed("network", R"("none")");
    RunLoop& loop = RunLoop::main();
    EXPECT_EQ(add("order"), "0");
    loop.setDate(loop.date() + 3600);  // the clock says nothing about what the user meant
    EXPECT_EQ(add("order"), "-1");
    EXPECT_EQ(add("other"), "1");
    const auto toElsewhere = [&] {
        return script("util.addFormSubmitJob({url: '" + server.address() +
                      "/jobs/stop', data: [{type: 1, name: 'order', value: 'sys:data/tmp/a/photo.jpg'}]})");
    };
    EXPECT_EQ(toElsewhere(), "2");
    EXPECT_EQ(toElsewhere(), "-1");
    write("data/tmp/a/photo.jpg", "9876543210");
    EXPECT_EQ(add("other"), "3") << "only its date and length are the same";
    script("util.removeJob(3)");
    write("data/tmp/a/photo.jpg", "0123456789");
    wait(120000);
    loop.setDate(loop.date() - 3720);
    EXPECT_EQ(add("order"), "4") << "the user wants two of them";

    server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .delay = 500});
    feed("network", R"("wifi")");
    waitForUploads(1);
    EXPECT_EQ(script("util.removeJob(1)"), "true");
    settle();
    std::string names;
    for (const standin::Request& request : server.requests())
        if (request.path != "/jobs/query") names += request.path + " " + request.body.c_str() + "\n";
    EXPECT_EQ(names,
              "/jobs/upload order:0123456789\n/jobs/stop order:0123456789\n/jobs/upload order:0123456789\n");
}

TEST_F(Jobs, thatHaveArrivedStaySoOnAFullDisk) {
    DataBase database;
    database.open(newString("system.db3"), true);
    server.addRule({.when = {{"path", "/jobs/upload"}}, .delay = 500});
    add("Report");
    waitForUploads(1);
    database.executeUpdate(
        "create trigger full before update on BgServiceTab begin select raise(fail, 'disk is full'); end");
    settle();
    EXPECT_EQ(standing(0), "Report,0,0");
    for (const char* network : {R"("none")", R"("wifi")", R"("none")", R"("wifi")"}) {
        feed("network", network);
        settle();
    }
    add("Later");
    settle();
    EXPECT_EQ(uploads(), 1u);
    database.executeUpdate("drop trigger full");
    standing(0);
    BackgroundTask::releaseBackgroundTaskInstance();
    EXPECT_EQ(standing(0), "Report,0,0");
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    EXPECT_EQ(standing(1), "Later,0,0");
    EXPECT_EQ(uploads(), 2u);
    database.executeUpdate(
        "create trigger full before insert on BgServiceTab begin select raise(fail, 'disk is full'); end");
    EXPECT_EQ(add("Order"), "-1");
    settle();
    EXPECT_EQ(alert(), "It could not be saved. Please try again, or make room on this device.");
}

// Their files lay where they were, by whole paths, and one number said how they stood.
TEST_F(Jobs, ofAnEarlierReleaseGoOn) {
    feed("network", R"("none")");
    const std::string elsewhere = "/home/before/Documents/Vantro/data/tmp/a/photo.jpg";
    const struct {
        const char *name, *result, *text;
    } jobs[] = {{"waiting", "-1", ""},
                {"failed", "1", ""},
                {"refused", "-1", "no"},
                {"sent", "0", ""},
                {"odd", "7", ""}};
    DataBase database;
    database.open(newString("system.db3"), true);
    database.executeUpdate("drop table BgServiceTab");
    database.executeUpdate(
        "create table BgServiceTab (id integer, name TEXT, type integer, parameter TEXT, taskstatus integer, "
        "starttime TEXT, endtime TEXT, taskresult integer, resultText TEXT)");
    int id = 0;
    for (const auto& [name, result, text] : jobs)
        database.executeUpdate(
            "insert into BgServiceTab values(?,?,0,?,0,'2026-01-01 10:00:00','2026-01-01 10:00:00',?,?)",
            {id++, name,
             R"({"url":")" + server.address() + R"(/jobs/upload","data":[{"type":"1","name":")" + name +
                 R"(","value":")" + elsewhere + "\"}]}",
             result, text});
    database.close();
    LaunchArguments options;
    options.server = server.address();
    start(options);
    feed("network", R"("wifi")");
    settle();
    std::string sent;
    for (const standin::Request& request : server.requests())
        if (request.path == "/jobs/upload") sent += request.body.c_str() + std::string("\n");
    EXPECT_EQ(sent, "waiting:0123456789\nfailed:0123456789\n");
}

// Pages of all apps can write into the database where jobs are listed.
TEST_F(Jobs, surviveARestartWithTheirFilesAndAddress) {
    feed("network", R"("none")");
    add("Report");
    write("data/tmp/a/other.jpg", "x");
    DataBase database;
    database.open(newString("system.db3"), true);
    database.executeUpdate("update BgServiceTab set parameter = replace(parameter, '/upload', '/elsewhere')");
    database.close();
    LaunchArguments options;
    options.server = server.address();
    start(options);
    EXPECT_FALSE(isStored("data/tmp/a/other.jpg"));
    feed("network", R"("wifi")");
    settle();
    ASSERT_EQ(server.platform().uploads().size(), 1u);
    EXPECT_EQ(server.platform().uploads().begin()->second, std::string("Report:0123456789") + '\0');
}

TEST_F(Jobs, oneWhoseAnswerWasMissedIsNotSentTwice) {
    server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .silent = true});
    add("Report");
    waitForUploads(1);
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return server.platform().uploads().empty(); }, 120));
    EXPECT_EQ(standing(0), "Report,1,-1");
    EXPECT_EQ(add("Report"), "-1");

    BackgroundTask::releaseBackgroundTaskInstance();  // as if the client had been killed
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    EXPECT_EQ(standing(0), "Report,0,0");
    EXPECT_EQ(uploads(), 1u);
}

TEST_F(Jobs, norIsOneWhoseSecondAnswerWasMissed) {
    server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .status = 500});
    add("Report");
    settle();
    server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .silent = true});
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    waitForUploads(2);
    ASSERT_TRUE(RunLoop::main().runWhile(
        [] {
            return BackgroundTaskDBManager::getInstance()->getBackgroundTask(0)->state !=
                   JobState::PerhapsArrived;
        },
        20));

    BackgroundTask::releaseBackgroundTaskInstance();
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    EXPECT_EQ(standing(0), "Report,0,0");
    EXPECT_EQ(uploads(), 2u);
}

TEST_F(Jobs, norIsOneWhoseConnectionOrGatewayEndsBeforeTheAnswer) {
    int id = 0;
    for (const standin::Rule& end : {standin::Rule{.cut = 0}, standin::Rule{.status = 504, .body = ""}}) {
        const std::string name = "Report " + std::to_string(id);
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .status = 500});
        add(name);
        settle();
        EXPECT_EQ(standing(id), name + ",0,1");
        standin::Rule missed = end;
        missed.when = {{"path", "/jobs/upload"}};
        missed.times = 1;
        server.addRule(missed);
        for (const char* result : {",0,-1", ",0,0"}) {
            BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
            settle();
            EXPECT_EQ(standing(id), name + result);
        }
        EXPECT_EQ(uploads(), 2u * ++id) << name;
    }
}

// Whose gateway says so at once, as in a restart.
TEST_F(Jobs, norIsOneWhoseServerHasGoneBeforeTheAnswer) {
    int id = 0;
    for (const int status : {502, 524}) {
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .status = status, .body = ""});
        add(std::to_string(status));
        for (const char* result : {",0,1", ",0,0"}) {
            settle();
            EXPECT_EQ(standing(id), std::to_string(status) + result);
            BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
        }
        EXPECT_EQ(uploads(), size_t(++id));
    }
}

// The server has it, and is away when the client wants to know.
TEST_F(Jobs, norIsOneThatIsTriedInVainAfterItsAnswerWasMissed) {
    int id = 0;
    for (const int status : {503, 404, 407, 401}) {
        const std::string name = std::to_string(status);
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .cut = 0});
        add(name);
        settle();
        for (const auto& [path, times] : {std::pair("/jobs/query", 2), {"/jobs/upload", 1}})
            server.addRule({.when = {{"path", path}}, .times = times, .status = status, .body = ""});
        for (const char* result : {",0,1", ",0,0"}) {
            BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
            settle();
            EXPECT_EQ(standing(id), name + result);
        }
        EXPECT_EQ(uploads(), 2u * ++id) << name;
    }
    // Killed before the files of the last one were removed.
    write(".private/jobs/1/parameters", "{}");
    BackgroundTask::releaseBackgroundTaskInstance();
    standing(1);
    EXPECT_FALSE(isStored(".private/jobs/1"));
}

// A server that asks for it answers any other question with a refusal.
TEST_F(Jobs, norIsOneWithALoginOfItsOwn) {
    server.addRule({.when = {{"path", "/jobs/query"}}, .status = 401, .body = "{}"});
    server.addRule({.when = {{"path", "/jobs/query"}, {"Authorization", "Bearer x"}}});
    server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .cut = 0});
    add("Report", ", requestHeader: {Authorization: 'Bearer x'}");
    settle();
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    EXPECT_EQ(standing(0), "Report,0,0");
    EXPECT_EQ(uploads(), 1u);
}

// It may be slow, or wake up by the first question, which its gateway gives up on.
TEST_F(Jobs, norIsOneWhoseServerTakesItsTimeToSayThatItHasIt) {
    size_t id = 0;
    for (const auto& [delay, status] : {std::pair(3000, 0), {0, 504}}) {
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .cut = 0});
        add("Report");
        settle();
        server.addRule({.when = {{"path", "/jobs/query"}},
                        .times = 1,
                        .delay = delay,
                        .status = status,
                        .body = status == 504 ? std::optional("") : std::nullopt});
        BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
        settle();
        EXPECT_EQ(standing(int(id)), "Report,0,0");
        EXPECT_EQ(uploads(), ++id) << status;
    }
}

// By then the server holds the try that it has refused, and the one before may never have come.
TEST_F(Jobs, butOneThatIsRefusedAfterItsAnswerWasMissedIs) {
    size_t id = 0;
    for (const auto& [status, body] :
         {std::pair(500, "down"), {200, "<fault><faultstring>no</faultstring></fault>"}}) {
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .cut = 0});
        add(std::to_string(status));
        settle();
        server.addRule({.when = {{"path", "/jobs/query"}}, .times = 2, .status = 500, .body = ""});
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .status = status, .body = body});
        for (int i = 0; i < 2; ++i) {
            BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
            settle();
        }
        EXPECT_EQ(uploads(), 3 * ++id) << status;
    }
}

// It was never there, and what it holds of an equal job says nothing of this one.
TEST_F(Jobs, butTheSecondOfTwoEqualOnesIs) {
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(add("Arrived"), std::to_string(i));
        settle();
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .status = 502, .body = ""});
    }
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    EXPECT_EQ(uploads(), 3u);
}

// As a VPN that carries the company's addresses alone: the network is there all the time.
TEST_F(Jobs, areSentWhenTheirServerAnswersAgain) {
    const int port = std::make_unique<standin::StandInServer>(root())->port();
    const std::string there = "http://127.0.0.1:" + std::to_string(port);
    script("util.addFormSubmitJob({url: '" + there +
           "/jobs/upload', jobName: 'a', data: [{type: 0, name: 'a', value: 'b'}]})");
    settle();
    EXPECT_EQ(standing(0), "a,0,1");
    const standin::StandInServer again(root(), port);
    BackgroundTask::hearFrom(*NSURL::URLWithString(server.address()));
    settle();
    EXPECT_EQ(standing(0), "a,0,1");
    BackgroundTask::hearFrom(*NSURL::URLWithString(there + "/news"));
    settle();
    EXPECT_EQ(standing(0), "a,0,0");
}

// Many programs write what is missing as null, and PHP its notices before all.
TEST_F(Jobs, norIsOneWhoseServerNamesNoError) {
    size_t id = 0;
    for (const char* body :
         {R"({"error":0,"receivedlength":18.0})", R"("{\"receivedlength\":18}")",
          R"({"error":null,"receivedlength":"18"})", R"({"error":"","receivedlength":"18"})",
          R"(<br /><b>Notice</b>: x<br />{"receivedlength":"18"})"}) {
        server.reset();
        server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .cut = 0});
        add("Report");
        settle();
        answer("/jobs/query", body);
        BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
        settle();
        EXPECT_EQ(standing(int(id++)), "Report,0,0");
        EXPECT_EQ(uploads(), 1u) << body;
    }
}

TEST_F(Jobs, thatTheServerHasWholeAndHasNotTakenComeAgainForItsReason) {
    server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .cut = 0});
    add("Report");
    settle();
    answer("/jobs/query", R"({"error":"\u5931\u8d25","receivedlength":"18"})");
    answer("/jobs/upload", R"({"result":"3","resulttext":"No such shelf"})");
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    EXPECT_EQ(script("var s = util.getJobStatus(0); [s.result, s.resultText]"), "3,No such shelf");
}

TEST_F(Jobs, neverSendAFileThatHasJustGoneAsAnEmptyOne) {
    for (int i = 0; i < 10; ++i) {
        write("data/tmp/a/photo.jpg", "0123456789");
        script("util.addFormSubmitJob({url: '" + server.address() +
               "/jobs/upload', data: [{type: 1, name: 'p" + std::to_string(i) +
               "', value: 'sys:data/tmp/a/photo.jpg'}]}); "
               "new File('sys:data/tmp/a/photo.jpg').deleteFile()");
    }
    settle();
    for (const standin::Request& request : server.requests()) {
        const bool isUpload = request.path == "/jobs/upload";
        EXPECT_EQ(request.body.find(":0123456789") != std::string::npos, isUpload) << request.path;
    }
}

TEST_F(Jobs, numbersAreNeverGivenTwice) {
    server.addRule({.when = {{"path", "/jobs/upload"}}, .silent = true});
    EXPECT_EQ(add("a"), "0");
    waitForUploads(1);
    EXPECT_EQ(
        script("util.removeJob(0); util.addFormSubmitJob({url: '" + server.address() + "/jobs/upload'})"),
        "1");
    ASSERT_TRUE(RunLoop::main().runWhile(
        [] { return BackgroundTask::backgroundTaskInstance()->isInProcessQueue(0); }, 120));
    BgServiceStatus last;
    last.requestId = 89999999;
    BackgroundTaskDBManager::getInstance()->addBackgroundTask(last);
    EXPECT_EQ(add("c"), "0");
    EXPECT_EQ(add("d"), "2");
}

TEST_F(Jobs, theListSendsAgainCancelsAndDeletes) {
    add("Done");
    settle();
    server.addRule({.when = {{"path", "/jobs/upload"}}, .silent = true});
    server.addRule({.when = {{"path", "/jobs/upload"}}, .times = 1, .status = 500});
    add("Failed");
    settle();
    EXPECT_EQ(standing(1), "Failed,0,1");

    script("util.openBgServiceManagerUI(); util.openBgServiceManagerUI()");
    wait();
    waitForUploads(3);
    wait();
    EXPECT_TRUE(shows(NSLocalizedString("backgroundtask.upload.success"))) << texts();
    tap(NSLocalizedString("common.cancel"));
    settle();
    EXPECT_FALSE(shows("Failed")) << texts();
    tap(NSLocalizedString("common.delete"));
    EXPECT_TRUE(shows(NSLocalizedString("backgroundtask.upload.nobgtask")));
    EXPECT_TRUE(BackgroundTaskDBManager::getInstance()->getAllBackgroundTasks().empty());
    EXPECT_TRUE(standin::readFolder(file("data/formsubmit")).empty());
    EXPECT_EQ(uploads(), 3u);
    BackgroundTask::releaseBackgroundTaskInstance();
    EXPECT_EQ(add("New"), "2") << "its page may still know the others";
}

TEST_F(Jobs, theOpenListFollowsAScript) {
    feed("network", R"("none")");
    script("util.openBgServiceManagerUI()");
    wait();
    for (const char* name : {"First", "Second", "Third"}) {
        wait(1000);  // they stand in the order of their seconds
        add(name);
        wait(20);
        EXPECT_TRUE(shows(name)) << texts();
    }
    const auto left = [] { return BackgroundTaskDBManager::getInstance()->getAllBackgroundTasks().size(); };
    script("util.removeJob(1)");
    wait(20);
    tap(NSLocalizedString("common.delete"));  // the lowest
    EXPECT_EQ(left(), 2u) << "the finger came for the row that was there before";
    add("Fourth");
    wait(1000);
    script("util.removeJob(0)");
    wait(20);
    tap(NSLocalizedString("common.delete"));
    EXPECT_EQ(left(), 1u) << "of a row that has stayed in its place";
    script("util.removeJob(3)");
    wait();
    EXPECT_TRUE(shows(NSLocalizedString("backgroundtask.upload.nobgtask"))) << texts();
}
