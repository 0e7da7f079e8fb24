// What pages have written and servers answer is outside input, and a failure is told as one.
#include <unistd.h>

#include "LogicClient.h"
#include "conn/DeviceActions.h"
#include "conn/Http.h"
#include "conn/Reports.h"
#include "conn/events/ConnentURLEvent.h"
#include "os/utils/Wipe.h"
#include "view/cache/DatabaseManager.h"
#include "view/download/DownLoadManager.h"

namespace {

class Soundness : public LogicClient {
  public:
    Soundness() : LogicClient(site()) {}
    ~Soundness() override { NSFileManager::removeItem(site()); }
    static std::string site() {
        return NSFileManager::temporaryFolder() + "/kest-site-" + std::to_string(getpid());
    }
    static void serve(const std::string& path, const std::string& content) {
        NSFileManager::createFolder(site() + "/" + path.substr(0, path.rfind('/')));
        NSFileManager::writeFile(site() + "/" + path, content);
    }
    static constexpr char Download[] = "script:download_background.notes.*utf-8.*a.pdf.*http://x/a.pdf";
};

}  // namespace

TEST_F(Soundness, PathsInTheTablesReachOnlyTheirOwnFolders) {
    startConnected();
    serve("files/a.pdf", "new content");
    const std::string outside = NSFileManager::documentsFolder() + "/outside.txt";
    NSFileManager::writeFile(outside, "mine");
    write(outside.substr(1), "decoy");  // the same name below the root
    const std::string inside = write("data/sys/mine.txt", "mine");
    for (const std::string& path :
         {outside, inside, file("data/downloadcache/../sys/mine.txt"), file("data/sys")}) {
        DownLoadDataInfo row;
        row.id = DownLoadManager::getUUidString(newString("http://x/a.pdf"), DownloadType::File);
        row.path = newString(path);
        row.totalSize = 11;
        CacheManager::getInstance()->insertDatabase(row);
        EXPECT_FALSE(DownLoadManager::getInstance()->getCacheFile(row.id, true)) << path;

        CacheManager::getInstance()->insertDatabase(row);
        DatabaseManager& tables = *DatabaseManager::getInstance();
        EXPECT_TRUE(tables.executeUpdate(newString("insert into preview(previewfilename,uuid) values(?,'p')"),
                                         {path}));
        EXPECT_TRUE(tables.executeUpdate(
            newString("insert into ImgInfoCacheTab(url,cachefilename) values('u',?)"), {path}));
        send("script:clearallcache");
        EXPECT_EQ(read("data/sys/mine.txt") + read("../outside.txt"), "minemine") << path;
    }
}

TEST_F(Soundness, AFirstStartWithoutAServerCanBeWiped) {
    start();
    EXPECT_TRUE(Utils::doSomethingWhileReciveBomb());
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps")));
}

TEST_F(Soundness, TheDemoServerListsAppsWhateverTheirRootIsCalled) {
    serve("apps/a@b/1.0/config.xml",
          R"(<!-- <app> --><config appname="A"><appid>a@b</appid><appname>Hello</appname></config>)");
    serve("apps/c@d/1.0/config.xml", "<app><appid>c@d</appid><appname>Other</appname></app>");
    startConnected();
    send("script:srvmng.list");
    EXPECT_EQ(logic().srvManager().serverApps.length(), 2);
}

TEST_F(Soundness, DownloadsOfAnyTypeAreKeptAndListed) {
    startConnected();
    const struct {
        std::string content;
        standin::Headers headers;
    } cases[] = {{"plain", {}},
                 {"", {}},
                 {"typed", {{"Content-Type", "application/pdf"}}},
                 {"picture", {{"Content-Type", "image/png"}}},
                 {"nameless", {{"Content-Type", "application/pdf"}, {"Content-Disposition", ""}}}};
    DownLoadManager& downloads = *DownLoadManager::getInstance();
    for (const auto& each : cases) {
        NSFileManager::removeItem(file("data/download/a.pdf"));
        downloads.loadData();
        serve("files/a.pdf", each.content);
        server.reset();
        standin::Rule rule;
        rule.headers = each.headers;
        server.addRule(rule);
        send(Download);
        EXPECT_EQ(read("data/download/a.pdf"), each.content);
        EXPECT_EQ(downloads.downloaded().length(), 1) << each.content;
        EXPECT_EQ(downloads.downloading().length(), 0) << each.content;
        EXPECT_EQ(alert(), "") << each.content;
    }
}

TEST_F(Soundness, AFileThatALinkLeadsToIsListedWhileItComes) {
    startConnected();
    const ArrayList& unfinished = DownLoadManager::getInstance()->downloading();
    const auto tap = [this](long cut) {
        server.reset();
        standin::Rule rule;
        rule.headers = {{"Content-Type", "application/pdf"},
                        {"Content-Disposition", "attachment; filename=a.pdf"}};
        rule.body = std::string(400, 'a');
        rule.cut = cut;
        server.addRule(rule);
        auto* link = new ConnentURLEvent(newString("notes"), RequestUrl);
        link->params->put("url", "http://x/a.pdf");
        EventManager::getInstance()->postEvent(ModuleConnect, link);
        settle();
        alert();
    };
    tap(100);
    ASSERT_EQ(unfinished.length(), 1);
    EXPECT_FALSE(unfinished.at<DownLoadInfo*>(0)->isActive);
    tap(-1);
    EXPECT_EQ(unfinished.length(), 0);
    EXPECT_EQ(read("data/download/a.pdf"), std::string(400, 'a'));
}

TEST_F(Soundness, AFileThatChangedAndKeptItsSizeIsNotSpliced) {
    startConnected();
    serve("files/a.pdf", std::string(400, 'a'));
    standin::Rule first, second;
    first.headers = {{"ETag", "\"1\""}};
    first.cut = 100;
    second.headers = {{"ETag", "\"2\""}};
    server.addRule(first);
    send(Download);
    serve("files/a.pdf", std::string(400, 'b'));
    server.reset();
    server.addRule(second);
    send(Download);  // this server sends the rest whatever it is asked
    EXPECT_EQ(server.requests("DOWNLOAD").at(0)["If-Range"], "\"1\"");
    EXPECT_EQ(read("data/download/a.pdf"), std::string(400, 'b')) << "it begins anew by itself";
}

TEST_F(Soundness, ADownloadThatWasKilledAfterItsLastByteStillArrives) {
    startConnected();
    const std::string content(400, 'a');
    serve("files/a.pdf", content);
    standin::Rule broken;
    broken.cut = 100;
    server.addRule(broken);
    send(Download);
    const ArrayList& unfinished = DownLoadManager::getInstance()->downloading();
    ASSERT_EQ(unfinished.length(), 1);
    ASSERT_TRUE(NSFileManager::writeFile(unfinished.at<DownLoadInfo*>(0)->path->str(), content));
    server.reset();
    send(Download);
    EXPECT_EQ(read("data/download/a.pdf"), content);
    EXPECT_EQ(unfinished.length(), 0);
}

TEST_F(Soundness, ServerPagesKnowWhereTheyCameFrom) {
    serve(
        "pages/shop/a.xhtml",
        R"(<html><body><a href="b.xhtml">link</a><form action="../till/c.xhtml"><input type="submit" value="send"/></form></body></html>)");
    serve("pages/shop/b.xhtml", "<html><body>beside</body></html>");
    serve("pages/till/c.xhtml", R"(<html><body><a href="d.xhtml">thanks</a></body></html>)");
    serve("pages/till/d.xhtml", "<html><body>receipt</body></html>");
    install("notes@acme", {{"index", "<body/>"}});
    startConnected();
    open("notes@acme", "index");
    const auto follow = [this](std::initializer_list<const char*> taps) {
        script("open('http://x/shop/a.xhtml?back=y/z')");
        settle();
        for (const char* text : taps) {
            tap(text);
            settle();
        }
        return texts();
    };
    EXPECT_EQ(follow({"link"}), "beside");
    EXPECT_EQ(follow({"send", "thanks"}), "receipt");
}

TEST_F(Soundness, AnErrorPageToTheClientsOwnQueryOpensNothing) {
    for (const int status : {500, 200}) {
        standin::Rule rule;
        rule.status = status;
        rule.headers = {{"Content-Type", "text/html"}};
        rule.body = "<html><body>Oops</body></html>";
        server.addRule(rule);
        startConnected();
        EXPECT_EQ(texts().find("Oops"), std::string::npos) << status;
    }
}

TEST_F(Soundness, ASilentOldServerHoldsNothingUp) {
    install("notes@acme", {{"index", "<body/>"}});
    startConnected();
    open("notes@acme", "index");
    standin::Rule silent;
    silent.when = {{"cmd", "EXITCLIENT"}};
    silent.silent = true;
    server.addRule(silent);
    Http::getInstance()->resetNetworkInfo(false);
    Utils::submitUserInfo();
    const auto isFarewell = [](const HttpReqInfo& request) {
        return request.requestType == RequestExitClient;
    };
    RunLoop::main().runWhile([this] { return server.requests("USERREGISTER").empty(); }, 120);
    EXPECT_TRUE(Http::getInstance()->findRequest(isFarewell));  // still unanswered
    EXPECT_EQ(server.requests("USERREGISTER").size(), 1u);
}

TEST_F(Soundness, TheServerHearsThatTheWindowIsClosed) {
    startConnected();
    Utils::sayFarewell();
    EXPECT_EQ(server.requests("EXITCLIENT").size(), 1u);
}

TEST_F(Soundness, TheSettingsReachTheServerWhole) {
    startConnected();
    EXPECT_EQ("http://" + settings().uaaurl_->str(), server.address());
    Utils::submitUserInfo();
    settle();
    EXPECT_EQ(server.requests("USERREGISTER").at(0)["clientid"], "kestclient-ios-000005");

    send("script:savesetting", {"ip", "127.0.0.1", "port", "99999", "sslport", "8443"});
    EXPECT_NE(alert().find("65535"), std::string::npos);
    EXPECT_EQ(settings().port_, server.port());

    // With HTTPS on nothing goes to the plain port.
    server.reset();
    settings().usessl_ = true;
    settings().sslport_ = 1;
    EXPECT_EQ(Global::getGlobal()->getServerUrl()->str(), "https://127.0.0.1:1/process/c");
}
