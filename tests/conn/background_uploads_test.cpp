#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <ctime>

#include "ConnectedClient.h"
#include "conn/background/BackgroundTask.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "conn/background/JobFiles.h"
#include "server/Packages.h"

namespace {

class BackgroundUploads : public ConnectedClient, public Weakable, public BackgroundJobWatcher {
  public:
    BackgroundUploads() {
        BackgroundTask::backgroundTaskInstance()->setWatcher(this);
        DeviceRecord::current().network = DeviceNetwork::WiFi;
    }

    void uploadTableViewCell(const BgServiceStatus& status, bool isStart) override {
        if (!isStart) outcome = std::to_string(status.result) + " " + status.resultText->str();
    }
    void updateUploadProgress(long, long, int) override {}
    std::string run(const std::string& more = "") {
        const std::string json = "{\"url\":\"" + server.address() + "/upload\",\"queryUrl\":\"" +
                                 server.address() + "/query\",\"jobName\":\"Trip\"" + more +
                                 ",\"data\":[{\"type\":\"1\",\"name\":\"f\",\"value\":\"" + path + "\"}]}";
        const JRef<BackgroundTaskItem*> job = BackgroundTaskItem::initWithHttpParameterJson(newString(json));
        job->requestId = 7;
        outcome = "not run";
        JobFiles::take(*job, newString(json));
        BackgroundTask::backgroundTaskInstance()->processBackgroundTaskHTTPRequestInfo(job);
        settle();
        return outcome;
    }
    void answer(const char* address, const char* body, int status = 200) {
        standin::Rule rule;
        rule.when = {{"path", address}};
        rule.status = status;
        rule.body = body;
        server.addRule(rule);
    }
    /// Stores a job that is sent when somebody looks for open ones.
    void order(int id, const std::string& more = "") {
        BgServiceStatus job;
        job.requestId = id;
        job.jobName = newString("job");
        job.result = BgServiceStatus::Waiting;
        job.parameter =
            newString("{\"url\":\"" + server.address() + "/upload\"" + more +
                      ",\"requestHeader\":{\"number\":\"" + std::to_string(id) +
                      "\"},\"data\":[{\"type\":\"1\",\"name\":\"f\",\"value\":\"" + path + "\"}]}");
        ASSERT_TRUE(BackgroundTaskDBManager::getInstance()->addBackgroundTask(job));
        const JRef<BackgroundTaskItem*> item = BackgroundTaskItem::initWithHttpParameterJson(job.parameter);
        item->requestId = id;
        JobFiles::take(*item, job.parameter);
    }
    /// The numbers of the jobs that have come, in their order.
    std::string arrived() const {
        std::string numbers;
        for (const standin::Request& one : server.requests())
            if (one.path == "/upload") numbers += one["number"];
        return numbers;
    }
    size_t kept() const { return NSFileManager::contentsOfFolder(file(".private/jobs"))->size(); }

    std::string path = write("data/tmp/f.txt", "0123456789");
    std::string outcome;
};

}  // namespace

TEST_F(BackgroundUploads, sendWhatTheServerLacksAndKeepWhatFailed) {
    answer("/upload", "{\"result\":\"0\",\"resulttext\":\"ok\"}", 500);
    EXPECT_EQ(run(), "1 ok");
    EXPECT_EQ(kept(), 1u);

    answer("/query", R"({"error":"\u5931\u8d25","receivedlength":"4"})");
    answer("/upload", "{\"result\":\"0\",\"resulttext\":\"ok\"}");
    EXPECT_EQ(run(), "0 ok");
    const standin::Request got = server.requests().back();
    EXPECT_EQ(got.body, std::string("23456789\0", 9));
    EXPECT_EQ(got["Content-Range"], "bytes 4-12/13");
    EXPECT_EQ(kept(), 0u);
}

TEST_F(BackgroundUploads, manyGoOneAfterTheOtherWhenTheNetworkReturns) {
    constexpr int Count = 60, FreeFiles = 40;
    constexpr double TillItIsNoticed = 2.1;  // seconds
    answer("/upload", "{\"result\":\"0\"}");
    RunLoop::main().runWhile([] { return true; }, TillItIsNoticed);
    BackgroundTaskDBManager& store = *BackgroundTaskDBManager::getInstance();
    store.createDB();
    std::vector<std::string> names;
    for (int id = 0; id < Count; ++id) {
        names.push_back(std::to_string(id));
        order(id);
    }
    rlimit usual, tight;
    getrlimit(RLIMIT_NOFILE, &usual);
    tight = usual;
    const int next = dup(0);  // the lowest free one
    close(next);
    tight.rlim_cur = rlim_t(next + FreeFiles);
    setrlimit(RLIMIT_NOFILE, &tight);
    // It is away for a moment only, in which somebody asks for a job.
    DeviceRecord::current().network = DeviceNetwork::None;
    const JRef<BackgroundTaskItem*> job =
        BackgroundTaskItem::initWithHttpParameterJson(store.getBackgroundTask(0)->parameter);
    job->requestId = 0;
    JobFiles::find(*job);
    BackgroundTask::backgroundTaskInstance()->processBackgroundTaskHTTPRequestInfo(job);
    DeviceRecord::current().network = DeviceNetwork::WiFi;
    // And once more, while the others wait in the queue.
    RunLoop::main().runWhile([this] { return server.requests().size() < Count / 3; }, 120);
    DeviceRecord::current().network = DeviceNetwork::None;
    RunLoop::main().runWhile([] { return true; }, 0.3);
    DeviceRecord::current().network = DeviceNetwork::WiFi;
    RunLoop::main().runWhile([this] { return server.requests().size() < Count; }, 120);
    settle();
    setrlimit(RLIMIT_NOFILE, &usual);

    std::vector<std::string> sent;  // what was under way then is sent twice
    for (const standin::Request& one : server.requests())
        if (one.path == "/upload" && !std::ranges::count(sent, one["number"])) sent.push_back(one["number"]);
    EXPECT_EQ(sent.size(), names.size());
    EXPECT_TRUE(sent == names);
    for (const JRef<BgServiceStatus*>& each : store.getAllBackgroundTasks())
        EXPECT_EQ(each->result, 0) << each->requestId;
}

// The login page of a hotel's network answers 200 to what a redirect has left of the upload.
TEST_F(BackgroundUploads, areTakenOnlyWhenTheServerHasThem) {
    for (const int status : {200, 201, 202, 204}) {
        server.reset();
        answer("/upload", "", status);
        EXPECT_EQ(run(), "0 ") << status;
    }
    for (const char* refusal : {"<fault><faultcode>401</faultcode></fault>",
                                "<fault><faultstring>List<String> is empty</faultstring></fault>",
                                "<html><form><INPUT name=p type='password'></form></html>"}) {
        server.reset();
        answer("/upload", refusal, 200);
        EXPECT_EQ(run(), "1 ") << refusal;
    }
    for (const std::string piece : {"<input ", "<input type ", "<input type=", "<fault>", "type  "}) {
        std::string page;
        while (page.size() < 200000) page += piece;
        server.reset();
        answer("/upload", page.c_str());
        const std::clock_t start = std::clock();  // of this process alone: the disk may be busy
        EXPECT_EQ(run(), "0 ") << piece;
        EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC) << piece;
    }
    server.reset();
    answer("/upload", "\xEF\xBB\xBF{\"result\":7,\"resulttext\":\"sold out\"}");
    EXPECT_EQ(run(), "7 sold out") << "in a text that is marked as UTF-8";
    // A refusal with the words of a database in it, put together by hand.
    const std::pair<const char*, const char*> unreadable[] = {
        {"{\"result\":7,\"resulttext\":\"sold out.\nTry later\"}", "7 sold out. Try later"},
        {"\r\n\xEF\xBB\xBF\xEF\xBB\xBF{\"result\":7,\"resulttext\":\"sold out\"}", "7 sold out"},
        {"\xEF\xBB\xBF<br />\n<b>Notice</b>: x<br />\n\xEF\xBB\xBF{\"result\":7}", "7 "},
        {"<br />\n<b>Notice</b>:  Undefined x in <b>a.php</b><br />\n{\"result\":7,\"resulttext\":\"sold "
         "out\"}",
         "7 sold out"},
        {"{\"resulttext\":\"violates \"item_key\"\",\"result\":\"7\"}", "7 "},
        {"{\"resulttext\":\"stored \"A-17\"\",\"result\":0}", "0 "},
        {"{\"resulttext\":\"stored \"A-17\"\",\"checks\":[{\"result\":7}]}", "0 "},
        {"{\"resulttext\":\"no \"A-17\"\",\"checks\":[{\"result\":0}],\"result\":7}", "7 "}};
    for (const auto& [reply, outcome] : unreadable) {
        server.reset();
        answer("/upload", reply);
        EXPECT_EQ(run(), outcome) << reply;
    }
    server.reset();
    answer("/upload", "{\"result\":7,\"resulttext\":\"\xCA\xDB\xCD\xEA\"}");
    EXPECT_EQ(run(), "7 售完") << "in GB 2312, which the server doesn't name";
    server.reset();
    answer("/upload", "{\"result\":7,\"resulttext\":\"nichts f\xFCr Sie\"}");
    EXPECT_EQ(run(), "7 nichts für Sie") << "in Latin-1";
    server.reset();
    serve("login.html", "<html/>");
    standin::Rule away;
    away.when = {{"path", "/upload"}};
    away.status = 302;
    away.headers = {{"Location", "/login.html"}};
    server.addRule(away);
    EXPECT_EQ(run(), "1 ");
    EXPECT_EQ(kept(), 1u);

    server.reset();
    NSFileManager::removeItem(path);
    EXPECT_EQ(run(), "1 could not be sent: the file f.txt is missing.");
    path = "res:f.txt";  // of which app? The job has no page
    EXPECT_EQ(run(), "1 could not be sent: the file res:f.txt is missing.");
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(BackgroundUploads, waitForTheNetworkTheyWant) {
    DeviceRecord::current().network = DeviceNetwork::Other;
    EXPECT_EQ(run(",\"isOnlyWifi\":\"true\""), "not run");
    answer("/upload", "fine");
    EXPECT_EQ(run(), "0 ");
}

TEST_F(BackgroundUploads, readyOnesDoNotFollowTheDeviceOutOfItsWifi) {
    standin::Rule slow;
    slow.delay = 1000;
    slow.status = 200;
    slow.body = "{\"result\":\"0\"}";
    server.addRule(slow);
    for (const int id : {0, 1, 2}) order(id, id == 2 ? "" : ",\"isOnlyWifi\":\"true\"");
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    RunLoop::main().runWhile([this] { return arrived().empty(); }, 10);
    RunLoop::main().runWhile([] { return true; }, 0.3);  // in which the next one gets ready
    DeviceRecord::current().network = DeviceNetwork::Other;
    RunLoop::main().runWhile([this] { return arrived().size() < 2; }, 10);
    settle();
    EXPECT_EQ(arrived(), "02");
    EXPECT_EQ(BackgroundTaskDBManager::getInstance()->getBackgroundTask(1)->result, BgServiceStatus::Waiting);

    DeviceRecord::current().network = DeviceNetwork::WiFi;
    RunLoop::main().runWhile([this] { return arrived().size() < 3; }, 10);
    settle();
    EXPECT_EQ(arrived(), "021");
    EXPECT_EQ(BackgroundTaskDBManager::getInstance()->getBackgroundTask(1)->result, 0);
}

// Its request hangs in the one that the device has left.
TEST_F(BackgroundUploads, oneThatFailsAfterAChangeOfNetworksGoesAgainAtOnce) {
    answer("/upload", "");
    server.addRule({.times = 1, .delay = 4000, .status = 503, .body = ""});
    order(0);
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    RunLoop::main().runWhile([this] { return arrived().empty(); }, 10);
    DeviceRecord::current().network = DeviceNetwork::Other;
    settle();
    EXPECT_EQ(arrived(), "00");
    EXPECT_EQ(BackgroundTaskDBManager::getInstance()->getBackgroundTask(0)->result, 0);
}

TEST_F(BackgroundUploads, goAtOnceAfterTheMachineHasSlept) {
    BackgroundTask& uploader = *BackgroundTask::backgroundTaskInstance();
    answer("/upload", "");
    server.addRule({.times = 1, .delay = 500, .status = 503, .body = ""});
    order(0);
    uploader.startProcessBackgroundTasks();
    RunLoop::main().runWhile([this] { return arrived().empty(); }, 10);
    uploader.comeToFront();
    settle();
    EXPECT_EQ(arrived(), "00") << "it was under way, and has failed since";

    order(1);
    DeviceRecord::current().network = DeviceNetwork::None;
    uploader.comeToFront();
    DeviceRecord::current().network = DeviceNetwork::WiFi;
    RunLoop::main().runWhile([this] { return arrived().size() < 3; }, 10);
    settle();
    EXPECT_EQ(arrived(), "001") << "the network was back at once";
}

TEST_F(BackgroundUploads, aLongFilmIsSentFromWhereItLies) {
    std::string content(17 << 20, 'x');
    content.replace(content.size() - 3, 3, "end");
    path = write("data/tmp/f.MOV", content);
    answer("/query", "{\"receivedlength\":\"1000\"}");
    answer("/upload", "", 500);
    EXPECT_EQ(run(), "1 ");
    EXPECT_EQ(server.requests().back().bodyHash, std::hash<std::string>()(content.substr(998) + '\0'));
    struct stat facts;
    stat(path.c_str(), &facts);
    EXPECT_EQ(facts.st_nlink, 2u) << "a copy takes time";

    // A slow link breaks off on the way, and takes its time for the question how much has come.
    server.addRule({.when = {{"path", "/upload"}}, .times = 1, .take = 1 << 20});
    run();
    server.addRule(
        {.when = {{"path", "/query"}}, .times = 1, .delay = 3000, .body = "{\"receivedlength\":\"2000\"}"});
    run();
    EXPECT_TRUE(server.requests().back()["Content-Range"].starts_with("bytes 2000-"));
}
