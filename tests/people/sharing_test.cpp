// Mails, posts and files, as the other programs and the services get them.
#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <set>

#include "os/base/Texts.h"
#include "os/db/DataBase.h"
#include "os/net/OaSetInfo.h"
#include "people/PeopleClient.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/services/OtherPrograms.h"
#include "platform/services/SharingSdk.h"
#include "server/StandInServer.h"
#include "support/FullDisk.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/documentController.h"
#include "view/screens/kestViewController.h"

namespace {

/// Notes the requests, and answers when the test says.
struct RecordingService : SharingSdk::Backend {
    void send(const SharingSdk::Registration&, const SharingSdk::Request& request,
              SharingSdk::Answered answered) override {
        last = request.operation;
        for (const auto& [key, value] : request.fields) last += " " + key + "=" + value;
        last += std::string(request.image ? " +image" : "") + (request.thumbnail ? " +thumbnail" : "");
        waiting = std::move(answered);
    }
    bool isAuthorizeExpired() override { return false; }
    /// The request that is answered; empty without one.
    std::string answer(int status) {
        if (waiting) std::exchange(waiting, nullptr)({status, "token"});
        return std::exchange(last, "");
    }
    std::string last;
    SharingSdk::Answered waiting;
};

class Sharing : public PeopleClient {
  protected:
    void SetUp() override {
        PeopleClient::SetUp();
        launch();
        NSFileManager::writeFile(root() + "/data/a.png",
                                 UIImage::imageWithColor(UIColor::blackColor(), {4, 4})->pngData().view());
        script("function tell(what) { return one => hear(what, one.result) }");
    }
    ~Sharing() override { use(nullptr); }
    static void use(const std::shared_ptr<RecordingService>& backend) {
        for (SharingSdk* sdk :
             {&SharingSdk::chat(), &SharingSdk::microblog(), &SharingSdk::tencentMicroblog()})
            sdk->setBackend(backend);
    }
    void installServices() {
        const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
        settings->weixin_ = settings->sinaWeibo_.appkey = settings->tencentWeibo_.appkey = newString("key");
        use(service);
    }
    struct Post {
        std::string code;
        int status;
        std::string request, heard;
    };
    void expectPosts(const std::vector<Post>& posts) {
        for (const Post& post : posts) {
            script(post.code);
            EXPECT_EQ(service->answer(post.status), post.request) << post.code;
            EXPECT_EQ(heard(), post.heard) << post.code;
        }
    }
    std::shared_ptr<RecordingService> service = std::make_shared<RecordingService>();
};

}  // namespace

TEST_F(Sharing, AMailCarriesOnlyFilesThatThePageMayRead) {
    const auto programs = std::make_shared<RecordingPrograms>();
    OtherPrograms::shared().setBackend(programs);
    expect(
        {{"m = new MailObject(), m.to = 'a@x;;b@x;', m.subject = 'Hi', m.setAttachments(5),"
          "m.setAttachments(['sys:data/a.png', null, '/etc/passwd']), m.show(), m.getAttachments()",
          "sys:data/a.png,/etc/passwd"}});
    wait();
    ASSERT_EQ(programs->started.size(), 1u);
    const std::vector<std::string>& words = programs->started[0];
    ASSERT_EQ(words.size(), 5u);
    EXPECT_TRUE(words[3].ends_with("/a.png")) << words[3];
    EXPECT_EQ(words[4], "mailto:a@x,b@x?subject=Hi");
    EXPECT_NE(texts().find("first page"), std::string::npos);
    NSFileManager::removeItem(words[3].substr(0, words[3].rfind('/')));
}

TEST_F(Sharing, AMailsFileHasItsEndingAndAllOfItsName) {
    const auto programs = std::make_shared<RecordingPrograms>();
    OtherPrograms::shared().setBackend(programs);
    for (const auto& [given, attached] : {std::pair("Invoice No. 5", "/Invoice No. 5.png"),
                                          {"Plan 3.12.2026", "/Plan 3.12.2026.png"},
                                          {"plan.jpeg", "/plan.jpeg"},
                                          {"sys:data/a.png", "/a.png"},
                                          {"Miller, Ann 12/2026.png", "/Miller_ Ann 12_2026.png"}}) {
        script("m = new MailObject(), m.to = 'a@x', m.addAttachment('sys:data/a.png', 'image/png', '" +
               std::string(given) + "'), m.show()");
        wait();
        ASSERT_FALSE(programs->started.empty());
        const std::string file = programs->started.back().at(3);
        EXPECT_TRUE(file.ends_with(attached)) << file;
        NSFileManager::removeItem(file.substr(0, file.rfind('/')));
    }
}

TEST_F(Sharing, AMailIsHandedOverWhileAnAlertShows) {
    script("alert('wait')");
    wait();
    script("new MailObject().show()");
    wait();
    EXPECT_NE(opened().find("mailto:"), std::string::npos);
}

TEST_F(Sharing, WithoutTheServicesEverythingFails) {
    script(
        "w = new WeiboInfo(); w.bindcallback = one => hear(one === w, one.result); w.sendcallback = "
        "tell('send');"
        "w.send(); w.bind(); c = new WeixinInfo(); c.textcallback = tell('text'); c.sendText('hi')");
    EXPECT_EQ(heard(), "send -1 | true -1 | text -1");
    expect({{"[w.isbind(), c.isWeixinInstalled()]", "false,false"}});
}

TEST_F(Sharing, MicroblogsBindPostAndUnbind) {
    installServices();
    script(
        "w = new WeiboInfo(); w.bindcallback = tell('bind'); w.sendcallback = tell('send');"
        "w.content = 'tea'; w.content = ''; w.latitude = 31");
    expectPosts({
        {"w.bind()", 3, "authorize scope=all", "bind -1"},
        {"w.bind()", 0, "authorize scope=all", "bind 0"},
        {"w.bind()", 0, "", ""},
        {"w.file = 'res:none.png'; w.send()", 0, "message latitude=31 status=tea", "send 0"},
        {"w.clearbind()", 0, "logout token=token", "send 0"},
        {"w.send()", 0, "", "send -1"},
        {"w.type = 'TENCENT'; w.send()", 0, "", "send -1"},
        {"w.file = '" + root() + "/data/a.png'; w.send()", 0,
         "t/add_pic content=tea format=json latitude=31 +image", "send 0"},
    });
}

TEST_F(Sharing, AChatsAnswerGoesToTheKindOfTheLastShare) {
    installServices();
    script(
        "c = new WeixinInfo(); c.textcallback = tell('text'); c.imagecallback = tell('image');"
        "c.multipleImageCallback = tell('both'); c.webPageCallback = tell('page')");
    expectPosts({
        {"c.sendWebPage(5); c.sendImage('res:none.png'); c.sendMultipleImage({})", 0, "", ""},
        {"c.sendImage('sys:data/a.png')", -2, "image scene=0 +image +thumbnail", "image -1"},
        {"c.sendMultipleImage({realImgPath: 'sys:data/a.png'})", 0, "image scene=0 +image", "both 0"},
        {"c.type = 2; c.sendWebPage({url: 'u', title: 't'})", 0, "webpage scene=1 title=t url=u", "page 0"},
        {"c.sendText('hi'); d = new WeixinInfo(); d.textcallback = tell('newest')", 0, "text scene=1 text=hi",
         "newest 0"},
    });
    script("d.sendText('late')");
    WinManagerModule::instance()->reloadApp(newString(App));
    settle();
    EXPECT_EQ(service->answer(0), "text scene=0 text=late");
}

TEST_F(Sharing, AChatGetsAPictureFromTheWebOnlyWhenItArrives) {
    installServices();
    standin::StandInServer site(root() + "/site");
    site.addRule({.when = {{"path", "/a.png"}},
                  .status = 200,
                  .headers = {{"Content-Type", "image/png"}},
                  .body = "picture"});
    site.addRule({.when = {{"path", "/login.png"}},
                  .status = 200,
                  .headers = {{"Content-Type", "text/html"}},
                  .body = "Please log in"});
    script("c = new WeixinInfo()");
    const std::pair<std::string, const char*> cases[] = {
        {site.address() + "/a.png", "image scene=0 +image"},
        {"cache@" + site.address() + "/a.png", "image scene=0 +image"},
        {"cache@://" + site.address() + "/a.png", "image scene=0 +image"},
        {"directurl:" + site.address() + "/a.png", "image scene=0 +image"},
        {site.address() + "/login.png", ""},
        {site.address() + "/none.png", ""}};
    for (const auto& [link, request] : cases) {
        script("c.sendMultipleImage({realImgPath: '" + link + "'})");
        settle();
        EXPECT_EQ(service->answer(0), request) << link;
    }
}

TEST_F(Sharing, AFileIsOfferedUnderAnotherNameInAFolderOfItsOwn) {
    const std::string own = root() + "/data/a.png";
    const std::pair<const char*, const char*> cases[] = {
        {"b.png", "b.png"}, {"../../c.png", "c.png"}, {"x/..", ""}, {"b.png", "b.png"}, {"", ""}};
    std::set<std::string> folders;
    for (const auto& [name, offered] : cases) {
        ASSERT_TRUE(documentController::openFileByOtherApp(own, {}, nullptr, name));
        const std::string path = OtherPrograms::shared().opened().back();
        if (!*offered) {
            EXPECT_EQ(path, own);
            continue;
        }
        EXPECT_TRUE(path.starts_with(root() + "/data/handed/") && path.ends_with(std::string("/") + offered))
            << path;
        EXPECT_TRUE(folders.insert(path).second) << "another program may still write the one before";
    }
}

TEST_F(Sharing, WhatAnotherProgramChangedIsKeptInDownloadsAndTold) {
    const std::string own = root() + "/data/a.png", downloads = root() + "/data/download/";
    const std::string original(NSFileManager::readFile(own).view());
    const auto handOver = [&] {
        EXPECT_TRUE(documentController::openFileByOtherApp(own, {}, nullptr, "plan.png"));
        return OtherPrograms::shared().opened().back();
    };
    const std::string first = handOver();
    NSFileManager::writeFile(first, "signed");
    NSFileManager::writeFile(first.substr(0, first.rfind('/')) + "/.~lock.plan.png#", "busy");
    const std::string second = handOver();
    wait();
    EXPECT_NE(paintedTexts().find("plan.png"), std::string::npos) << paintedTexts();
    EXPECT_EQ(NSFileManager::readFile(downloads + "plan.png").view(), "signed");
    EXPECT_EQ(NSFileManager::readFile(own).view(), original);
    EXPECT_EQ(NSFileManager::readFile(second).view(), original);

    NSFileManager::writeFile(first, "signed again");  // that program has stayed open
    const std::string unfinished =
        root() + "/data/handed/new";  // of a client that was killed while it copied
    NSFileManager::createFolder(unfinished);
    NSFileManager::writeFile(unfinished + "/plan.png.~copied", "half");
    HandedDocuments::keepChanged();  // as the next start does
    EXPECT_EQ(NSFileManager::readFile(downloads + "plan.png").view(), "signed again");
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(second)) << "somebody may still have it open";
    EXPECT_EQ(NSFileManager::contentsOfFolder(downloads)->size(), 1u);

    NSFileManager::writeFile(second, "another one");
    HandedDocuments::keepChanged();
    EXPECT_EQ(NSFileManager::readFile(downloads + "plan.png").view(), "signed again");
    EXPECT_EQ(NSFileManager::readFile(downloads + "(1)plan.png").view(), "another one");
}

TEST_F(Sharing, WhatAProgramChangesOutlivesTheMessageThatBroughtIt) {
    const std::string downloads = root() + "/data/download/", message = root() + "/data/push/17/";
    const std::pair<std::string, const char*> cases[] = {
        {"util.openPushAttachment(17, 0, 'form.txt')", "(1)"},
        {"util.open('sys:data/push/17/form.txt')", "(1)"},
        {"util.openImageContent('eA==')", ""},
        {"util.open('sys:data/download/form.txt')", ""},  // lies there already
    };
    for (const auto& [code, mark] : cases) {
        NSFileManager::removeItem(downloads);
        for (const std::string& folder : {downloads, message}) {
            NSFileManager::createFolder(folder);
            NSFileManager::writeFile(folder + "form.txt", "empty");
        }
        const size_t before = OtherPrograms::shared().opened().size();
        script(code);
        wait();
        ASSERT_EQ(OtherPrograms::shared().opened().size(), before + 1) << code;
        const std::string opened = OtherPrograms::shared().opened().back();
        NSFileManager::writeFile(opened, "filled in");
        for (const char* folder : {"/data/push", "/data/tmp"}) NSFileManager::removeItem(root() + folder);
        HandedDocuments::keepChanged();
        const std::string kept = downloads + mark + opened.substr(opened.rfind('/') + 1);
        EXPECT_EQ(NSFileManager::readFile(kept).view(), "filled in") << code;
    }
    NSFileManager::createFolder(message);
    NSFileManager::writeFile(message + "report.html", "<img src='logo.png'/>");
    script("util.openPushAttachment(17, 0, 'report.html')");
    wait();
    EXPECT_EQ(OtherPrograms::shared().opened().back(), message + "report.html") << "with its pictures";
}

TEST_F(Sharing, TheNextSaveOfADocumentReplacesTheLastOneUnlessThatIsNeeded) {
    const std::string downloads = root() + "/data/download/";
    std::ofstream program;
    const struct {
        const char* saved;
        std::function<void(const std::string&)> meanwhile;
        const char *last, *next;
    } cases[] = {
        {"plan.png", [](const std::string&) {}, "second", ""},
        {"plan.png", [](const std::string& kept) { NSFileManager::writeFile(kept, "mine"); }, "mine",
         "second"},
        {"plan.png", [](const std::string& kept) { NSFileManager::writeFile(kept + "-wal", "rows"); },
         "first", "second"},
        {"plan.png", [&](const std::string& kept) { program.open(kept, std::ios::app); }, "first", "second"},
        {"new.png", [](const std::string&) {}, "first", "second"},  // may be two documents of the program's
    };
    for (const auto& [saved, meanwhile, last, next] : cases) {
        NSFileManager::removeItem(downloads);
        NSFileManager::createFolder(downloads);
        ASSERT_TRUE(documentController::openFileByOtherApp(root() + "/data/a.png", {}, nullptr, "plan.png"));
        const std::string handed = OtherPrograms::shared().opened().back();
        const std::string copy = handed.substr(0, handed.rfind('/') + 1) + saved;
        NSFileManager::writeFile(copy, "first");
        HandedDocuments::keepChanged();
        meanwhile(downloads + saved);
        NSFileManager::writeFile(copy, "second");
        HandedDocuments::keepChanged();
        EXPECT_EQ(NSFileManager::readFile(downloads + saved).view(), last);
        EXPECT_EQ(NSFileManager::readFile(downloads + "(1)" + saved).view(), next);
    }
}

TEST_F(Sharing, WhoeverLooksForADocumentFindsWhatAnotherProgramHasSaved) {
    const std::pair<std::string, const char*> looks[] = {
        {"chosen.png", "c = new FileChoice(); c.defaultPath = 'sys:data/download'; c.start()"},
        {"viewed.png", "window.open('script:godownload')"},
        {"listed.png", "hear(util.getDownloadInfos().map(one => one.fileName))"}};
    for (const auto& [name, look] : looks) {
        ASSERT_TRUE(documentController::openFileByOtherApp(root() + "/data/a.png", {}, nullptr, name));
        NSFileManager::writeFile(OtherPrograms::shared().opened().back(), "a letter");
        script(look);
        settle();
        EXPECT_TRUE(alert().find(name) != std::string::npos) << name;
        EXPECT_EQ(alert(), "") << "he is told once";
        if (name == "listed.png") {
            EXPECT_EQ(heard().substr(0, name.size()), name);
        } else {
            EXPECT_NE(paintedTexts().find(name), std::string::npos) << paintedTexts();
            tap("Back");
            wait();
        }
    }
}

TEST_F(Sharing, ADocumentThatIsJustBeingWrittenIsKeptOnceItIsWhole) {
    const std::string kept = root() + "/data/download/plan.png";
    ASSERT_TRUE(documentController::openFileByOtherApp(root() + "/data/a.png", {}, nullptr, "plan.png"));
    const std::filesystem::path handed = OtherPrograms::shared().opened().back();
    std::ofstream program(handed);
    program << "first half" << std::flush;
    std::filesystem::last_write_time(handed, std::filesystem::file_time_type::clock::now() +
                                                 std::chrono::hours(1));  // on a slow machine, too
    HandedDocuments::keepChanged();
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(kept));
    program << ", second half" << std::flush;
    std::filesystem::last_write_time(handed,
                                     std::filesystem::file_time_type::clock::now() - std::chrono::minutes(1));
    HandedDocuments::keepChanged();  // the program has it still open
    EXPECT_EQ(NSFileManager::readFile(kept).view(), "first half, second half");
}

TEST_F(Sharing, ADocumentThatAProgramHasOpenForDaysCanStillBeSavedThere) {
    ASSERT_TRUE(documentController::openFileByOtherApp(root() + "/data/a.png", {}, nullptr, "plan.png"));
    const std::filesystem::path handed = OtherPrograms::shared().opened().back();
    const auto then = std::filesystem::file_time_type::clock::now() - std::chrono::hours(48);
    const std::filesystem::path folder =
        root() + "/data/handed/" + std::to_string(then.time_since_epoch().count());
    std::filesystem::rename(handed.parent_path(), folder);
    for (const auto& old : std::filesystem::directory_iterator(folder))
        std::filesystem::last_write_time(old, then);
    std::filesystem::last_write_time(folder, then);
    std::ofstream program(folder / "plan.png", std::ios::app);
    HandedDocuments::keepChanged();
    EXPECT_TRUE(std::filesystem::exists(folder / "plan.png"));
    program.close();
    HandedDocuments::keepChanged();
    EXPECT_FALSE(std::filesystem::exists(folder));
}

TEST_F(Sharing, ADatabaseThatAnotherProgramHasOpenIsKeptOnceThatIsDone) {
    const std::string own = root() + "/data/own.db", downloads = root() + "/data/download/";
    const auto write = [](const std::string& file, const char* row) {
        DataBase database;
        EXPECT_TRUE(database.openOwnFile(file, true) &&
                    database.executeUpdate("create table if not exists t(a)") &&
                    database.executeUpdate("insert into t values(?)", {row}));
        HandedDocuments::keepChanged();
    };
    const auto rowsOf = [](const std::string& file) {
        DataBase database;
        EXPECT_TRUE(database.openOwnFile(file, false));
        return textOf(
            database.executeQuery("select group_concat(a) from t")->at<ArrayList*>(0)->at<Object*>(0));
    };
    write(own, "own");
    write(downloads + "notes.db", "the user's");
    ASSERT_TRUE(documentController::openFileByOtherApp(own, {}, nullptr, "notes.db"));
    write(OtherPrograms::shared().opened().back(), "changed");
    EXPECT_EQ(rowsOf(downloads + "notes.db"), "the user's");
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(downloads + "(1)notes.db"));
    DataBase::bringAllHome();  // as the other program does at its end
    HandedDocuments::keepChanged();
    EXPECT_EQ(rowsOf(downloads + "notes.db"), "the user's");
    EXPECT_EQ(rowsOf(downloads + "(1)notes.db"), "own,changed");
}

TEST_F(Sharing, AFileThatNoProgramShowsIsTold) {
    const auto programs = std::make_shared<RecordingPrograms>();
    programs->showsFiles = false;
    OtherPrograms::shared().setBackend(programs);
    script("window.open('open:sys:data/a.png')");
    wait();
    EXPECT_NE(paintedTexts().find("No program"), std::string::npos);
    tap("OK");
    {
        const FullDisk full;
        documentController::openFileOrTell(root() + "/data/a.png", {}, nullptr, "plan.png");
    }
    wait();
    EXPECT_NE(paintedTexts().find("enough space"), std::string::npos) << paintedTexts();
}

TEST_F(Sharing, OnlyListedScreensLoseTheirModalScreen) {
    documentController& documents = *documentController::getInstance();
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    const auto modal = std::make_shared<UIViewController>();
    top->presentViewController(modal, false);
    for (const bool staysListed : {false, true}) {
        documents.addSpecialControllers(top);
        if (!staysListed) documents.removeSpecialController(top);
        documents.onControllerDismiss();
        wait();
        EXPECT_EQ(!modal->presentingViewController(), staysListed);
    }
}
