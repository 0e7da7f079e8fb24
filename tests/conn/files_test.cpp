// Files on their way from and to the server: downloads, app packages, forms with files. Whatever happens on
// the way, a file appears under its final name only when it is whole.
#include <dlfcn.h>

#include <chrono>
#include <filesystem>

#include "ConnectedClient.h"
#include "conn/RequestOwners.h"
#include "conn/background/JobFiles.h"
#include "conn/request/UploadFile.h"
#include "event/SubmitFormEvent.h"
#include "os/global/Origin.h"
#include "os/zip/vantroZipArchive.h"
#include "server/Packages.h"
#include "view/cache/CacheManager.h"

namespace {

std::string noise(size_t size) {
    std::string bytes(size, '\0');
    unsigned value = 1;
    for (char& byte : bytes) byte = char((value = value * 1103515245 + 12345) >> 16);
    return bytes;
}

/// A form as the connection layer sees it.
class Form : public Object, public SubmittingForm {
  public:
    Hearer callResultFunction(int status, const JRef<ByteStream*>&, const std::string&) override {
        statuses.push_back(status);
        return Hearer::Script;
    }
    std::vector<int> statuses;
};

/// A script that downloads a file.
class Script : public Object, public DownloadCaller {
  public:
    JRef<String*> targetPath() override { return newString(target); }
    Hearer downloadFinished(bool success, const JRef<String*>& path) override {
        outcome = (success ? "done " : "failed ") + path->str();
        return Hearer::Script;
    }
    std::string target, outcome;
};

struct NotesInFront final : GlobalDelegate {
    NotesInFront() { Global::getGlobal()->setDelegate(this); }
    ~NotesInFront() { Global::getGlobal()->setDelegate(nullptr); }
    JRef<String*> frontAppId() override { return newString("notes"); }
    void openApp(const JRef<String*>&) override {}
    void sendUserDefRequest(int, Object*, const JRef<ArrayList*>&, bool) override {}
};

class Transfers : public ConnectedClient {
  public:
    void download(const std::function<void(HttpReqEvent&)>& fill) {
        ask(RequestDownload, [&](HttpReqEvent& event) {
            event.params->put("url", "http://x/big.bin");
            fill(event);
        });
    }
    void submit(Form& form, const std::string& path, size_t size) {
        post(form, path, size);
        settle();
    }
    static void post(Form& form, const std::string& path, size_t size) {
        auto* event = new SubmitFormEvent();
        event->appId_ = newString("notes");
        event->headers->put("url", "http://x/answer.xhtml");
        event->params->put("#a:b", "value");
        event->params->put("@f.filename", "f.bin");
        event->params->put(("@f.data=" + std::to_string(size)).c_str(), path.c_str());
        event->caller = &form;
        event->hideProgress = true;
        EventManager::getInstance()->postEvent(ModuleConnect, event);
    }
    /// Relative paths of all files below a folder of the storage root.
    std::string filesIn(const std::string& folder) {
        std::string names;
        for (const auto& [name, content] : standin::readFolder(file(folder))) names += name + " ";
        return names;
    }
    int box = -1;  // kind of the last report to the progress box

  protected:
    void showProgressDialog(const JRef<HttpResponseProgressInfo*>& progress,
                            const JRef<HttpReqInfo*>& request) override {
        box = progress->kind;
        ConnectDelegate::showProgressDialog(progress, request);
    }
};

}  // namespace

TEST_F(Transfers, aDocumentOpensAsItWasLastFetchedWhenNobodyAnswers) {
    const JRef<String*> key = newString(Origin::ofApp(newString("notes")) + " http://x/big.bin");
    partialFiles[ConnectDelegate::getUUidString(key, "2")->str()] = {
        write("data/openedcache/plan.txt", "Monday"), 6, 6, newString("plan.txt")};
    for (const int status : {503, 404}) {
        server.reset();
        server.addRule({.status = status});
        download([](HttpReqEvent& event) { event.openAfterDownload = true; });
        const ArrayList& alerts = WinManagerModule::instance()->getPopPages();
        ASSERT_EQ(alerts.length(), 1);
        const AlertAnswer read = alerts.at<AlertPage*>(0)->answer;
        EXPECT_EQ(happened().find("open "), std::string::npos) << "would cover what the user has to know";
        // A company's proxy answers in the server's place.
        ASSERT_EQ(bool(read), status == 503);
        if (!read) continue;
        read(true);
        EXPECT_EQ(happened(), "open plan.txt Monday; ");
    }
}

TEST_F(Transfers, ofDownloadsArriveWholeOrNotAtAll) {
    const std::string content = noise(300000);
    serve("files/big.bin", content);
    standin::Rule cut;
    cut.cut = 100000;
    cut.times = 1;
    server.addRule(cut);
    download([](HttpReqEvent&) {});
    EXPECT_EQ(filesIn("data/download"), "");
    const std::string kept = filesIn("data/downloadcache/normal");  // for the next try, with its version
    ASSERT_NE(kept.find(".version"), std::string::npos);

    download([&](HttpReqEvent& event) {
        const std::string part = "data/downloadcache/normal/" + kept.substr(0, kept.find(' '));
        event.params->put("range", ("bytes=" + std::to_string(read(part).size()) + "-").c_str());
        event.params->put("tempfilepath", file(part).c_str());
    });
    EXPECT_EQ(read("data/download/big.bin") == content, true);
    EXPECT_NE(server.requests().back()["range"], "");
    download([](HttpReqEvent&) {});
    EXPECT_EQ(filesIn("data/download"), "(1)big.bin big.bin ");
}

// The part of an earlier download is worth something only while the server's file is known to be the same.
TEST_F(Transfers, ofDownloadsGoOnOnlyWithTheSameFile) {
    const std::string old = noise(3000), changed = "new" + noise(4000);
    std::string version = '"' + std::to_string(std::hash<std::string>()(old)) + '"';  // as the server says
    const std::string part = file("data/downloadcache/normal/part.data");
    const auto goOn = [&](const std::string& served, const standin::Rule& rule,
                          const standin::Rule& next = {}) {
        NSFileManager::removeItem(file("data/download"));
        serve("files/big.bin", served);
        write("data/downloadcache/normal/part.data", old.substr(0, 1000));
        write("data/downloadcache/normal/part.data.version", version);
        partialFiles[ConnectDelegate::getUUidString(newString("http://x/big.bin"), "0")->str()] = {part, 3000,
                                                                                                   1000};
        server.reset();
        server.addRule(next);
        server.addRule(rule);
        download([&](HttpReqEvent& event) {
            event.params->put("range", "bytes=1000-");
            event.params->put("tempfilepath", part.c_str());
        });
        return read("data/download/big.bin");
    };
    standin::Rule rest, whole, tooShort;
    rest.headers = {{"Content-Range", ""}};  // a plain 200 with the rest, as older servers send it
    whole.headers = rest.headers;
    whole.body = changed;
    tooShort.status = 416;
    EXPECT_TRUE(goOn(old, {}) == old);
    EXPECT_TRUE(goOn(old, rest) == old);
    EXPECT_TRUE(goOn(changed, whole) == changed);
    standin::Rule unmeasured = whole;  // all of it again, without a length
    unmeasured.headers.emplace_back("Content-Length", "");
    unmeasured.body = old;
    EXPECT_TRUE(goOn(old, unmeasured) == old);
    tooShort.times = 1;
    for (const standin::Rule& rule : {standin::Rule(), tooShort})
        EXPECT_TRUE(goOn(changed, rule) == changed) << "what has changed is fetched anew";
    standin::Rule nameless;
    nameless.headers = {{"Content-Disposition", ""}};
    EXPECT_TRUE(goOn(changed, tooShort, nameless) == changed) << "also where only its place names it";
    version = "";
    const std::string other = noise(3001).substr(1);
    EXPECT_TRUE(goOn(other, {}) == other) << "another file of the same length";
    EXPECT_EQ(server.requests().back()["range"] + server.requests().back().field("range"), "");
    EXPECT_EQ(happened().find("alert "), std::string::npos);

    version = '"' + std::to_string(std::hash<std::string>()(old)) + '"';
    standin::Rule xml;
    xml.headers = {{"Content-Range", ""}, {"Content-Disposition", ""}, {"Content-Type", "text/xml"}};
    xml.body = "<rows/>";
    EXPECT_EQ(goOn(old, xml), "<rows/>");
    xml.body = "<fault><faultcode>1001</faultcode><faultstring>Log in</faultstring></fault>";
    EXPECT_EQ(goOn(old, xml), "");
    EXPECT_EQ(read("data/downloadcache/normal/part.data").size(), 1000U) << "is still of use after a login";
    EXPECT_EQ(read("data/downloadcache/normal/part.data.version"), version);
}

TEST_F(Transfers, writeOnlyWhereDownloadsBelong) {
    serve("files/big.bin", "new");
    const std::string settings = write("data/sys/mine.txt", "old");
    download([&](HttpReqEvent& event) {
        event.params->put("range", "bytes=1-");
        event.params->put("tempfilepath", settings.c_str());
    });
    EXPECT_EQ(read("data/sys/mine.txt"), "old");

    for (const char* name : {"../../sys/mine.txt", "/etc/x", "..", ""}) {
        standin::Rule rule;
        rule.headers = {
            {"Content-Disposition", "attachment;filename=" + Utils::base64Encode(newString(name))->str()}};
        server.addRule(rule);
        download([](HttpReqEvent&) {});
    }
    EXPECT_EQ(read("data/sys/mine.txt"), "old");
}

TEST_F(Transfers, keepTheNameThatTheServerGives) {
    serve("files/big.bin", "new");
    const std::string utf8 = Utils::base64Encode(newString("预算 (1).xls"))->str();
    std::string longName;  // 300 bytes, and a folder takes 255
    while (longName.size() < 300) longName += "预";
    const std::pair<std::string, std::string> cases[] = {
        {"attachment;filename=" + utf8, "预算 (1).xls"},
        {"attachment;filename=" + Utils::base64Encode(newString(longName + ".xls"))->str(),
         longName.substr(0, 198) + ".xls"},
        {"attachment;filename=" + Utils::base64Encode(newString(longName))->str(), longName.substr(0, 198)},
        {"attachment; filename=\"Why?.txt\"", "Why_.txt"},
        {"attachment; filename=\"\xD4\xA4\xCB\xE3.xls\"", "预算.xls"},
        {"attachment; filename=\"=?UTF-8?B?" + utf8 + "?=\"", "预算 (1).xls"},
        {"attachment; filename=\"=?UTF-8?Q?caf=C3=A9_1.txt?=\"", "café 1.txt"},
        {"attachment; filename=\"=?GB2312?Q?=D4=A4=CB=E3_100%.xls?=\"", "预算 100%.xls"},
        // 预算 in two pieces, cut in its second letter
        {"attachment; filename=\"=?UTF-8?B?6aKE5w==?= =?utf-8?B?rpc=?= =?GBK?Q?=D4=A4.xls?=\"", "预算预.xls"},
        {"attachment; filename=%D4%A4%CB%E3.xls", "预算.xls"},
        {"attachment; filename=\"report.pdf\"", "report.pdf"},
        {"ATTACHMENT; FileName=plan.txt; size=3", "plan.txt"},
        {"attachment; filename=data", "data"},
        {"attachment; filename=\"a%20b.txt\"", "a b.txt"},
        {"inline; filename=c.txt", "c.txt"},
        {"attachment; filename=\"cafe.txt\"; filename*=UTF-8''caf%C3%A9.txt", "café.txt"},
        {"attachment; filename*=\"utf8''caf%C3%A9.txt\"; filename=cafe.txt", "café.txt"},
        {"attachment; filename*=GBK''%D4%A4%CB%E3.xls", "预算.xls"},
        {"attachment", "big.bin"}};
    for (const auto& [header, name] : cases) {
        server.reset();
        standin::Rule rule;
        rule.headers = {{"Content-Disposition", header}};
        server.addRule(rule);
        download([](HttpReqEvent&) {});
        EXPECT_EQ(read("data/download/" + name), "new") << header;
        NSFileManager::removeItem(file("data/download"));
    }
}

TEST_F(Transfers, forScriptsGoToTheirPlaceAndReport) {
    serve("files/big.bin", "new");
    const JRef<Script*> script = new Script();
    const auto run = [&](const std::string& target) {
        script->target = target;
        download([&](HttpReqEvent& event) {
            event.quietProgress = true;
            event.showProgress = false;
            event.formView = script.get();
        });
        return script->outcome;
    };
    write("data/mine/a.txt", "a much longer old content");
    EXPECT_EQ(run("sys:data/mine/a.txt"), "done " + file("data/mine/a.txt"));
    EXPECT_EQ(read("data/mine/a.txt"), "new");
    EXPECT_EQ(run("sys:../../../../tmp/evil"), "done " + file("data/download/big.bin"));
    EXPECT_EQ(run("sys:data/mine"), "done " + file("data/download/(1)big.bin")) << "no file can go there";
    standin::Rule gone, untyped, page, refusal, login;
    gone.status = 404;
    untyped.headers = {{"Content-Type", ""}};
    page.headers = {{"Content-Type", "text/html"}, {"Content-Disposition", ""}};
    refusal.headers = {{"Content-Type", "text/xml"}, {"Content-Disposition", ""}};
    refusal.body = "<fault><faultcode>3</faultcode></fault>";
    login.headers = {{"Content-Type", "application/octet-stream"}};
    login.body = "<html><input type='password'/></html>";
    for (const standin::Rule& rule : {gone, untyped, page, refusal, login}) {
        server.reset();
        server.addRule(rule);
        script->outcome = "";
        EXPECT_EQ(run(""), "failed ");
    }
    // Whatever else comes without a name is a file that is called as its address.
    for (const char* type : {"application/octet-stream", "text/plain", "text/csv", "application/json",
                             "text/xml", "application/pdf"}) {
        server.reset();
        standin::Rule unnamed;
        unnamed.headers = {{"Content-Type", type}, {"Content-Disposition", ""}};
        server.addRule(unnamed);
        NSFileManager::removeItem(file("data/download"));
        EXPECT_EQ(run(""), "done " + file("data/download/big.bin")) << type;
    }
    NSFileManager::removeItem(file("data/download"));
    for (const char* address : {"http://x/big.bin?of=Z%C3%BCrich", "http://x/a/Z%C3%BCrich%20plan.pdf",
                                "http://x/a%2F..%2Fb.txt", "http://x/100%.txt", "http://x/why%3F.txt"}) {
        server.reset();
        standin::Rule unnamed;
        unnamed.headers = {{"Content-Type", "application/pdf"}, {"Content-Disposition", ""}};
        unnamed.body = "";
        server.addRule(unnamed);
        download([&](HttpReqEvent& event) { event.params->put("url", address); });
    }
    download([](HttpReqEvent& event) { event.params->put("filename", "Plans of 2014/05.pdf"); });
    EXPECT_EQ(filesIn("data/download"), "05.pdf 100%.txt Zürich plan.pdf b.txt big.bin why_.txt ");
}

TEST_F(Transfers, thatAreInterruptedTellWhoWaits) {
    standin::Rule rule;
    rule.silent = true;
    server.addRule(rule);
    const JRef<Script*> script = new Script();
    const NotesInFront app;
    for (const int type : {RequestDownload, RequestGetApp}) {
        HttpReqEvent event(newString("notes"), type), interrupt(newString("notes"), RequestInterrupt);
        event.quietProgress = type == RequestDownload;
        event.formView = script.get();
        Module& connections = *EventManager::getInstance()->getModule(ModuleConnect);
        connections.handleEvent(event);
        interrupt.refId = Http::getInstance()->findRequest([](auto&) { return true; })->requestId;
        connections.handleEvent(interrupt);
        settle();
        EXPECT_EQ(box, ProgressEnded);
    }
    EXPECT_EQ(script->outcome, "failed ");
    EXPECT_TRUE(happened().ends_with("> script:doupdatenoask?id=notes&version=0.1; "));
}

TEST_F(Transfers, ofFormsCarryEveryByte) {
    const std::string content = noise(70000) + std::string("\0$:\0", 4);
    const std::string path = write("data/tmp/f.bin", content);
    const JRef<Form*> form = new Form();
    submit(*form, path, content.size());
    const standin::Request request = server.requests("FORMSUBMIT").at(0);
    EXPECT_EQ(request.field("#a$colonb"), "value");
    EXPECT_TRUE(request.field("@f.data=" + std::to_string(content.size())) == content);
    EXPECT_EQ(form->statuses, std::vector{200});

    submit(*form, file("data/tmp/missing"), 0);
    EXPECT_EQ(form->statuses, (std::vector{200, 404})) << "a missing file is no empty one";
    EXPECT_EQ(server.requests("FORMSUBMIT").size(), 1u);

    server.reset();
    DeviceRecord::current().network = DeviceNetwork::None;
    server.addRule({.when = {{"cmd", "FORMSUBMIT"}}, .take = 1000});
    submit(*form, path, content.size());
    EXPECT_EQ(form->statuses, (std::vector{200, 404, 403})) << "a page may wait for a network";
}

TEST_F(Transfers, ofFormsTakeNoNameForAFile) {
    ask(RequestFormSubmit, [&](HttpReqEvent& event) {
        event.formFields->put("@order.data.filename", "f.bin");
        event.formFields->put("@order.data.data=1", write("data/tmp/f.bin", "1").c_str());
    });
    const standin::Request request = server.requests("FORMSUBMIT").at(0);
    EXPECT_EQ(request.field("@order.data.filename") + request.field("@order.data.data=1"), "f.bin1");
}

// An empty body would pass for the form.
TEST_F(Transfers, ofFormsThatCantBePutTogetherNeverStart) {
    NSFileManager::removeItem(file("data/formsubmit"));
    write("data/formsubmit", "no folder");
    const JRef<Form*> form = new Form();
    submit(*form, write("data/tmp/f.bin", "1"), 1);
    EXPECT_EQ(form->statuses, std::vector{404});
    EXPECT_TRUE(server.requests("FORMSUBMIT").empty());
}

TEST_F(Transfers, ofResumableFormsGoOnWhereTheyStopped) {
    const std::string content = noise(500000);
    const std::string path = write("data/tmp/f.bin", content);
    const JRef<Form*> form = new Form();
    standin::Rule cut;
    cut.when = {{"cmd", "FORMSUBMIT"}};
    cut.take = 200000;
    cut.times = 1;
    server.addRule(cut);
    submit(*form, path, content.size());
    EXPECT_EQ(form->statuses, std::vector{404});

    submit(*form, path, content.size());
    EXPECT_EQ(form->statuses, (std::vector{404, 200}));
    EXPECT_LT(server.requests("FORMSUBMIT").back().bodySize, 310000u);
    const auto uploads = server.platform().uploads();
    ASSERT_EQ(uploads.size(), 1u);
    EXPECT_NE(uploads.begin()->second.find(content), std::string::npos);
    EXPECT_EQ(filesIn("data/formsubmit"), "");

    // The same form with another file of the same size is another upload.
    server.addRule(cut);
    submit(*form, path, content.size());
    const std::string changed = noise(500001).substr(1);
    write("data/tmp/f.bin", changed);
    // The disk's clock ticks too slowly to tell two writes of this test apart.
    std::filesystem::last_write_time(path,
                                     std::filesystem::file_time_type::clock::now() + std::chrono::seconds(1));
    submit(*form, path, content.size());
    EXPECT_NE(server.platform().uploads().begin()->second.find(changed), std::string::npos);
}

// Such as one code after the other, each written to a file of the same name.
TEST_F(Transfers, ofFormsThatAreSentAtOnceCarryEachItsOwnFile) {
    standin::Rule slow;
    slow.delay = 100;
    server.addRule(slow);
    const JRef<Form*> form = new Form();
    std::string sent, arrived;
    for (const std::string code : {"code 1", "code 2", "code 3", "code 4", "code 5", "code 6"}) {
        sent += code + "; ";
        post(*form, write("data/tmp/" + code + "/f.bin", code), code.size());
    }
    settle();
    EXPECT_EQ(form->statuses, std::vector(6, 200));
    std::set<std::string> codes;
    for (const standin::Request& request : server.requests("FORMSUBMIT"))
        codes.insert(request.body.substr(request.body.find("code "), 6));
    for (const std::string& code : codes) arrived += code + "; ";
    EXPECT_EQ(arrived, sent);
    EXPECT_EQ(filesIn("data/formsubmit"), "");
}

// The thread that writes it can't be stopped.
TEST_F(Transfers, ofAFormThatIsStoppedWhileItIsWrittenDontSpoilTheNextOne) {
    const JRef<Form*> form = new Form();
    const std::string path = write("data/tmp/film.mp4", std::string(50000000, 'x'));
    post(*form, path, 50000000);
    int id = -1;
    const auto isSent = [&id](const HttpReqInfo& request) {
        id = request.requestId;
        return bool(request.upload);
    };
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return !Http::getInstance()->findRequest(isSent); }, 60));
    Http::getInstance()->removeInfoByRequestID(id, {RequestOutcome::Interrupted});
    submit(*form, path, 50000000);
    EXPECT_EQ(form->statuses, (std::vector{404, 200}));
}

TEST_F(Transfers, ofFormsThatWaitOutliveTheCaches) {
    standin::Rule slow;
    slow.delay = 100;
    server.addRule(slow);
    const JRef<Form*> form = new Form();
    for (size_t size = 1; size <= 6; ++size) {
        const std::string name = "mine/" + std::to_string(size) + "/f.bin";
        post(*form, write(name, std::string(size, 'x')), size);
    }
    RunLoop::main().runWhile([this] { return server.requests("FORMSUBMIT").empty(); }, 60);
    CacheManager::getInstance()->cleanData({});
    settle();
    EXPECT_EQ(form->statuses, std::vector(6, 200));
}

// A try may break before the server has read the new beginning.
TEST_F(Transfers, ofResumableFormsNeverMixTwoFiles) {
    const std::string changed = noise(500001).substr(1);
    const std::string path = write("data/tmp/f.bin", noise(500000));
    const JRef<Form*> form = new Form();
    standin::Rule cut;
    cut.when = {{"cmd", "FORMSUBMIT"}};
    cut.take = 300000;
    cut.times = 1;
    server.addRule(cut);
    constexpr int ClosedPort = 1;
    for (const int port : {server.port(), ClosedPort, server.port()}) {
        Global::getGlobal()->getOaSetInfo()->port_ = port;
        Http::getInstance()->parametersInitialization();
        submit(*form, path, changed.size());
        write("data/tmp/f.bin", changed);
    }
    ASSERT_EQ(form->statuses, (std::vector{404, 404, 200}));
    EXPECT_NE(server.platform().uploads().begin()->second.find(changed), std::string::npos);
    EXPECT_EQ(filesIn("data/formsubmit"), "");
}

TEST_F(Transfers, ofResumedFormsAreScrambledFromWhereTheyGoOn) {
    const std::string content = noise(500000);
    server.setKey(std::string(Global::getGlobal()->getSecretKey(), 1024));
    serve("pages/a.xhtml", "<html/>");
    ask(RequestUrl, [](HttpReqEvent& event) { event.params->put("url", "a.xhtml"); });

    const std::string path = write("data/tmp/f.bin", content);
    const JRef<Form*> form = new Form();
    standin::Rule cut;
    cut.when = {{"cmd", "FORMSUBMIT"}};
    cut.take = 200001;
    cut.times = 1;
    server.addRule(cut);
    submit(*form, path, content.size());
    submit(*form, path, content.size());

    EXPECT_EQ(form->statuses, (std::vector{404, 200}));
    EXPECT_NE(server.requests("FORMSUBMIT").back()["session-keepcookie"], "");
    EXPECT_LT(server.requests("FORMSUBMIT").back().bodySize, 310000u);
    EXPECT_NE(server.platform().uploads().begin()->second.find(content), std::string::npos);
    EXPECT_EQ(filesIn("data/formsubmit"), "");
}

TEST_F(Transfers, ofAppsInstallThemAndThenOnlyWhatChanged) {
    for (const char* version : {"1.0", "2.0"}) {
        serve("apps/notes/" + std::string(version) + "/config.xml",
              "<app><appid>notes</appid><version>" + std::string(version) + "</version></app>");
        serve("apps/notes/" + std::string(version) + "/same.txt", noise(5000));
    }
    server.addRule({.times = 1, .headers = {{"Content-Disposition", ""}}});  // a package needs no name
    ask(RequestGetApp);
    EXPECT_NE(read("apps/notes/config.xml").find("1.0"), std::string::npos);
    ask(RequestGetApp, [](HttpReqEvent& event) { event.getType = newString("1"); });
    EXPECT_NE(read("apps/notes/config.xml").find("2.0"), std::string::npos);
    EXPECT_EQ(read("apps/notes/same.txt").size(), 5000u);
    EXPECT_EQ(server.requests("GETAPP").back()["gettype"], "1");
    EXPECT_EQ(filesIn("data/downloadcache"), "");
}

// Whoever waits for an app hears that it doesn't come, and no box stays over the screen.
TEST_F(Transfers, ofAppsThatBringNoPackageAreTold) {
    serve("apps/notes/1.0/config.xml", "<app><appid>notes</appid><version>1.0</version></app>");
    const struct {
        standin::Headers headers;
        const char *body, *told;
    } cases[] = {
        {{{"Content-Type", "text/plain"}, {"Content-Disposition", ""}},
         "package",
         "alert The app could not be installed.; "},
        {{{"Content-Type", ""}}, "package", "alert The app could not be installed.; "},
        {{{"Content-Type", "text/xml"}, {"Content-Disposition", ""}},
         "<fault><faultcode>3</faultcode><faultstring>No</faultstring></fault>",
         "alert No Error code:3; "},
    };
    for (const auto& each : cases) {
        standin::Rule rule;
        rule.headers = each.headers;
        rule.body = each.body;
        server.addRule(rule);
        ask(RequestGetApp, [](HttpReqEvent& event) { event.background = false; });
        EXPECT_EQ(happened(), each.told);
        EXPECT_EQ(box, ProgressEnded);
    }
}

static thread_local int readsUntilFault = 0;

extern "C" ssize_t read(int file, void* bytes, size_t count) {
    if (readsUntilFault > 0 && --readsUntilFault == 0) return errno = EIO, -1;
    return reinterpret_cast<ssize_t (*)(int, void*, size_t)>(dlsym(RTLD_NEXT, "read"))(file, bytes, count);
}

TEST_F(Transfers, dontTakeTheFaultOfADiskForTheEndOfAFile) {
    const std::string photo = noise(100'000), source = file("data/photo.jpg");
    const auto zip = [&](const char* password) {
        vantroZipArchive archive;
        archive.setPassword(password);
        return archive.CreateZipFile(file("data/photo.zip")) && archive.addToZip(source) &&
               archive.CloseZipFile();
    };
    const auto unzipped = [&](const char* password) {
        vantroZipArchive archive;
        archive.setPassword(password);
        return archive.UnzipOpenFile(file("data/photo.zip")) &&
                       archive.UnzipFileTo(file("data/unzipped"), true)
                   ? read("data/unzipped/photo.jpg")
                   : "";
    };
    UploadFile upload("photo", true);
    upload.addFile(source);
    const struct {
        const char* name;
        std::function<bool()> make;
        std::function<std::string()> made;
    } ways[] = {{"archive", [&] { return zip(""); }, [&] { return unzipped(""); }},
                {"locked archive", [&] { return zip("key"); }, [&] { return unzipped("key"); }},
                {"upload", [&] { return upload.write(); },
                 [&] { return std::string(NSFileManager::readFile(upload.path()).view()); }}};
    for (const auto& way : ways) {
        bool hasFailed = true;
        for (int at = 1; hasFailed; ++at) {
            write("data/photo.jpg", "");
            ASSERT_TRUE(upload.write());  // of an earlier try, before the photo was there
            write("data/photo.jpg", photo);
            readsUntilFault = at;
            const bool isDone = way.make();
            hasFailed = readsUntilFault == 0;
            readsUntilFault = 0;
            EXPECT_TRUE(isDone || hasFailed) << way.name;
            EXPECT_TRUE(!isDone || way.made() == photo) << way.name << " at " << at;
        }
    }
}

// Who sends an order again would have ordered twice.
TEST_F(Transfers, ofAJobAreKnownAgainThoughTheDiskFailsOnce) {
    const auto jobWith = [&](int id, const std::string& photo) {
        const std::string json = R"({"url":"u","jobName":"Trip","data":[{"type":"1","name":"f","value":")" +
                                 write("data/photo.jpg", photo) + "\"}]}";
        const JRef<BackgroundTaskItem*> job = BackgroundTaskItem::initWithHttpParameterJson(newString(json));
        job->requestId = id;
        EXPECT_TRUE(JobFiles::take(*job, newString(json)));
        return job;
    };
    jobWith(1, "photo");
    const JRef<BackgroundTaskItem*> same = jobWith(2, "photo"), other = jobWith(3, "other");
    bool hasFailed = true;
    for (int at = 1; hasFailed; ++at) {
        readsUntilFault = at;
        EXPECT_TRUE(JobFiles::areEqual(*same, 1)) << at;
        hasFailed = readsUntilFault == 0;
        readsUntilFault = 0;
    }
    EXPECT_FALSE(JobFiles::areEqual(*other, 1));
}
