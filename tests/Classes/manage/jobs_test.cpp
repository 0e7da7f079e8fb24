// Background jobs from a page's script to the server, the store and their list.
#include "conn/background/BackgroundTask.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "logic/LogicClient.h"
#include "platform/device/NSBundle.h"
#include "view/cache/CacheManager.h"
#include "view/cache/PhotoUpLoadDataManager.h"

namespace {

class Jobs : public LogicClient {
  protected:
    void SetUp() override {
        install("site@acme", {{"index",
                               "<body><form><input type='hidden' name='memo' "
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
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return uploads() < count; }, 20));
    }
    bool shows(const std::string& text) { return texts().find(text) != std::string::npos; }
};

}  // namespace

TEST_F(Jobs, waitForTheirNetworkAndKeepTheirFiles) {
    feed("network", R"("other")");
    EXPECT_EQ(add("Tom's", ", isOnlyWifi: 'true'"), "0");
    settle();
    EXPECT_EQ(standing(0), "Tom's,0,-1");
    EXPECT_EQ(script("util.getJobInfo(0).data[0].name + typeof util.getJobStatus(0).id"), "Tom'sstring");

    write("data/tmp/a/memo.amr", "x");
    write("data/tmp/b/old.amr", "x");
    send("script:clearallcache");
    EXPECT_TRUE(isStored("data/tmp/a/photo.jpg") && isStored("data/tmp/a/memo.amr"));
    EXPECT_FALSE(isStored("data/tmp/b"));
    settings().savecacheDays_ = newString("soon");
    CacheManager::getInstance()->cleanStaleData();
    EXPECT_TRUE(isStored("data/tmp/a/memo.amr"));
    feed("date", R"("2037-01-01T12:00:00")");
    CacheManager::getInstance()->cleanStaleData();
    EXPECT_TRUE(isStored("data/tmp/a/photo.jpg"));
    EXPECT_FALSE(isStored("data/tmp/a/memo.amr"));

    server.addRule({.when = {{"path", "/jobs/upload"}},
                    .hasBody = true,
                    .body = R"({"result":"0","resulttext":"name"})"});
    feed("network", R"("wifi")");
    settle();
    EXPECT_EQ(standing(0), "Tom's,0,0");
    EXPECT_EQ(script("s.resultText"), "name");
    // What is no number doesn't stand for job 0.
    EXPECT_EQ(script("[undefined, 'x', 2 ** 32].map(id => typeof util.removeJob(id))"),
              "undefined,undefined,undefined");
    EXPECT_EQ(script("[util.removeJob(0), util.removeJob(0), util.getJobInfo(0) === null]"),
              "true,false,true");
}

TEST_F(Jobs, surviveARestartWithTheirFiles) {
    feed("network", R"("none")");
    add("Report");
    write("data/tmp/a/other.jpg", "x");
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
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return server.platform().uploads().empty(); }, 20));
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
        [] { return BackgroundTaskDBManager::getInstance()->getBackgroundTask(0)->result != -1; }, 20));

    BackgroundTask::releaseBackgroundTaskInstance();
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    settle();
    EXPECT_EQ(standing(0), "Report,0,0");
    EXPECT_EQ(uploads(), 2u);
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

TEST_F(Jobs, keepThePhotosOfAnOldUploadControl) {
    feed("network", R"("none")");
    write("data/camera/wanted/a.jpg", "x");
    write("data/camera/other/a.jpg", "x");
    for (const char* folder : {"wanted", "other"})
        PhotoUpLoadDataManager::getInstance().store(folder, {{"a.jpg", "", ""}});
    script(
        "util.addFormSubmitJob({url: 'http://h/', data: [{type: 1, value: "
        "'sys:data/camera/wanted/a.jpg'}]})");
    feed("date", R"("2037-01-01T12:00:00")");
    CacheManager::getInstance()->cleanStaleData();
    EXPECT_TRUE(isStored("data/camera/wanted/a.jpg"));
    EXPECT_FALSE(isStored("data/camera/other"));
}

TEST_F(Jobs, numbersAreNeverGivenTwice) {
    server.addRule({.when = {{"path", "/jobs/upload"}}, .silent = true});
    EXPECT_EQ(add("a"), "0");
    script("util.removeJob(0)");
    EXPECT_EQ(add("b"), "1");
    BgServiceStatus last;
    last.requestId = 89999999;
    BackgroundTaskDBManager::getInstance()->addBackgroundTask(last);
    EXPECT_EQ(add("c"), "2");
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
    EXPECT_EQ(BackgroundTaskDBManager::getInstance()->getCurrentMaxRequestId(), -1);
    EXPECT_TRUE(standin::readFolder(file("data/formsubmit")).empty());
    EXPECT_EQ(uploads(), 3u);
}
