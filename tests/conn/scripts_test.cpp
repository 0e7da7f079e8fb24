// Requests of page scripts: through the platform's server, or straight to their address.
#include "ConnectedClient.h"
#include "conn/DirectFormSubmitInfo.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/JSAjaxValue.h"
#include "platform/net/HttpRequest.h"
#include "support/FullDisk.h"
#include "view/cache/CacheManager.h"

namespace {

class Scripts : public ConnectedClient {
  public:
    const JRef<HtmlPage*> page = new HtmlPage(newString("notes"));

    bool isLoginPage(HtmlPage* asking) override { return asking && asking->isLogin; }

    JRef<JSAjaxValue*> request(const char* method, const std::string& url, const char* data = "") {
        const JRef<JSAjaxValue*> value = new JSAjaxValue();
        value->info->page = page.get();
        value->info->method = newString(method);
        value->info->url = newString(url);
        value->info->data = newString(data);
        return value;
    }
    template <class Send>
    JRef<AjaxValueInfo*> send(const JRef<JSAjaxValue*>& value, Send operation) {
        (AjaxManager::getInstance()->*operation)(value.get());
        settle();
        return value->info;
    }
};

}  // namespace

TEST_F(Scripts, sendTheirDataAndHeadersThroughThePlatform) {
    const struct {
        const char *method, *url, *data;
        const char *sentUrl, *sentMethod, *sentType;
    } cases[] = {{"get", "http://x/echo", "a=1", "http://x/echo?a=1", "1", "text/mine"},
                 {"get", "http://x/echo?b", "a=1", "http://x/echo?b&a=1", "1", "text/mine"},
                 {"get", "http://x/echo", "", "http://x/echo", "1", "text/mine"},
                 {"POST", "http://x/echo", "a=1", "http://x/echo", "2", "text/mine"}};
    for (const auto& each : cases) {
        const JRef<JSAjaxValue*> value = request(each.method, each.url, each.data);
        value->info->requestHeaders->put("content-type", "text/mine");
        EXPECT_EQ(send(value, &AjaxManager::processAjaxReq)->status, 200);
        const standin::Request got = server.requests("AJAXREQ").back();
        EXPECT_EQ(got.field("url"), each.sentUrl);
        EXPECT_EQ(got.field("method"), each.sentMethod);
        EXPECT_EQ(got.field("content"), each.data);
        EXPECT_EQ(got.field("c_Content-Type"), each.sentType);
    }
}

TEST_F(Scripts, getBytesAsTheyCameAndFaultsAsAnswers) {
    const std::string bytes("\xff\xfe\0binary", 9);
    serve("files/a.bin", bytes);
    const JRef<AjaxValueInfo*> answer = send(request("get", "http://x/a.bin"), &AjaxManager::processAjaxReq);
    EXPECT_EQ(std::string(answer->responseBody->c_str(), answer->responseBody->getLength()), bytes);

    standin::Rule rule;
    rule.nonsense = true;
    server.addRule(rule);
    const JRef<JSAjaxValue*> value = request("get", "http://x/a.bin");
    EXPECT_EQ(send(value, &AjaxManager::processAjaxReq)->status, 404);
    EXPECT_GE(value->info->responseText->indexOf("<faultcode>7001</faultcode>"), 0);
}

TEST_F(Scripts, reachOtherServersDirectly) {
    const JRef<AjaxValueInfo*> answer =
        send(request("post", server.address() + "/echo", "data"), &AjaxManager::processDirectAjaxReq);
    EXPECT_EQ(answer->status, 200);
    EXPECT_GE(answer->responseText->indexOf("\"body\":\"data\""), 0);
    const standin::Request got = server.requests().back();
    EXPECT_EQ(got.path, "/echo");
    EXPECT_EQ(got["Content-Type"], "application/x-www-form-urlencoded;charset=utf-8");
    EXPECT_EQ(got["cmd"] + got["esn"], "");
}

TEST_F(Scripts, thatWaitForASilentServerHoldUpNobodyElse) {
    ask(RequestGetAppList);  // the first request of a run travels alone
    server.addRule({.when = {{"cmd", "AJAXREQ"}}, .silent = true});
    server.addRule({.when = {{"path", "/silent"}}, .silent = true});
    AjaxManager& scripts = *AjaxManager::getInstance();
    for (int i = 0; i < 6; ++i) scripts.processAjaxReq(request("get", "http://x/a").get());
    for (int i = 0; i < 3; ++i)
        scripts.processDirectAjaxReq(request("get", server.address() + "/silent").get());
    // The same server gets them in their order: what a script sends may build on what it sent before.
    scripts.processDirectAjaxReq(request("get", server.address() + "/later").get());
    const std::string port = server.address().substr(server.address().rfind(':'));
    scripts.processDirectAjaxReq(request("get", "http://localhost" + port + "/echo").get());
    EventManager::getInstance()->postEvent(ModuleConnect, new HttpReqEvent(newString("notes"), RequestUrl));
    const auto arrived = [this] {
        return std::ranges::count_if(server.requests(), [](const standin::Request& request) {
            return request.path == "/echo" || request["cmd"] == "URLREQ";
        });
    };
    RunLoop::main().runWhile([&] { return arrived() < 2; }, 120);
    EXPECT_EQ(arrived(), 2);
    EXPECT_TRUE(
        std::ranges::none_of(server.requests(), [](const auto& one) { return one.path == "/later"; }));
}

TEST_F(Scripts, andPagesDontWaitForLargeFilesAndPictures) {
    ask(RequestGetAppList);
    server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .silent = true});
    server.addRule({.when = {{"cmd", "URLREQ"}, {"appid", "album"}}, .silent = true});
    server.addRule({.when = {{"appid", "films"}},
                    .headers = {{"Content-Disposition", "attachment;filename=YS5tcDQ="}},
                    .body = std::string(1 << 20, 'x'),
                    .pace = 1000});
    for (int i = 0; i < 4; ++i) {
        for (const int type : {RequestUrl, RequestGetApp, RequestGetApp}) {
            auto* film = new HttpReqEvent(newString("films"), type);
            film->pageUrl = newString("/apps/films/index.xhtml");
            EventManager::getInstance()->postEvent(ModuleConnect, film);
        }
        auto* picture = new HttpReqEvent(newString("album"), RequestUrl);
        picture->imageRequest = picture->background = true;
        EventManager::getInstance()->postEvent(ModuleConnect, picture);
    }
    for (int i = 0; i < 8; ++i) {
        auto* download = new HttpReqEvent(newString("notes"), RequestDownload);
        download->params->put("url", ("http://x/film" + std::to_string(i)).c_str());
        download->quietProgress = download->background = i % 2;  // for a script
        EventManager::getInstance()->postEvent(ModuleConnect, download);
    }
    AjaxManager::getInstance()->processAjaxReq(request("get", "http://x/a").get());
    EventManager::getInstance()->postEvent(ModuleConnect, new HttpReqEvent(newString("notes"), RequestUrl));
    const auto arrived = [this] {
        return !server.requests("AJAXREQ").empty() && server.requests("URLREQ").size() == 9 &&
               server.requests("GETAPP").size() >= 4;
    };
    RunLoop::main().runWhile([&] { return !arrived(); }, 120);
    EXPECT_TRUE(arrived());
    int left = 0;
    Http::getInstance()->findRequest([&](const HttpReqInfo& waiting) {
        left += waiting.requestType == RequestDownload || *waiting.appId != "notes";
        return false;
    });
    EXPECT_EQ(left, 24) << "some had to end first";
    EXPECT_EQ(server.requests("GETAPP").size(), 4u) << "they share the line with the pages";
}

// A site may answer a form with its next page. A login page has taken nothing, be it that of a hotel's
// network or, once the session has ended, the site's own: unless somebody logs in.
TEST_F(Scripts, areAnsweredByTheSiteThatTheyAsked) {
    serve("files/next.html", "<html/>");
    const std::string login = "<form><INPUT name='p' type='password'></form>";
    serve("files/login.html", login);
    serve("files/order", login);
    const std::string port = server.address().substr(server.address().rfind(':'));
    const struct {
        int status;
        std::string place;
        bool logsIn, isTaken;
    } cases[] = {{302, "/next.html?order={1}", false, true},
                 {302, "http://localhost" + port + "/next.html", false, false},
                 {302, "/login.html", false, false},
                 {302, "/login.html", true, true},
                 {302, "/order?again", false, true},
                 {200, "", false, true}};  // who answers the post itself has read it
    for (const auto& each : cases) {
        standin::Rule away;
        away.when = {{"path", "/order"}};
        away.status = each.status;
        away.headers = {{"Location", each.place}};
        away.body = login;
        away.times = 1;
        page->isLogin = each.logsIn;
        for (const auto way :
             {&AjaxManager::processDirectAjaxReq, &AjaxManager::processDirectFormSubmitReq}) {
            server.reset();
            server.addRule(away);
            const JRef<AjaxValueInfo*> answer =
                send(request("post", server.address() + "/order", "a=1"), way);
            EXPECT_EQ(answer->status == 200, each.isTaken)
                << each.status << each.place << ": " << answer->responseText->str();
        }
    }
}

TEST_F(Scripts, downloadDirectlyToTheirPlace) {
    serve("files/a.txt", "new");
    write("data/mine/b.txt", "a longer old text");
    const JRef<JSAjaxValue*> value = request("get", server.address() + "/a.txt");
    value->info->path = newString(file("data/mine/b.txt"));
    send(value, &AjaxManager::processDirectDownloadReq);
    EXPECT_EQ(read("data/mine/b.txt"), "new");

    // A program that has failed is no picture, but a text may be anything.
    for (const auto& [name, body, result] : std::initializer_list<std::array<const char*, 3>>{
             {"b.png", "Fatal error", "old"}, {"b.png", "", "old"}, {"b.txt", "", ""}}) {
        write(std::string("data/mine/") + name, "old");
        server.addRule({.body = body});
        value->info->path = newString(file(std::string("data/mine/") + name));
        EXPECT_EQ(send(value, &AjaxManager::processDirectDownloadReq)->status == 200, *result == 0);
        EXPECT_EQ(read(std::string("data/mine/") + name), result);
    }
    server.reset();

    value->info->path = newString("/tmp/evil.txt");
    EXPECT_EQ(send(value, &AjaxManager::processDirectDownloadReq)->savedPath->str(),
              file("data/download/a.txt"));

    standin::Rule cut;
    cut.cut = 1;
    server.addRule(cut);
    NSFileManager::removeItem(file("data/download/a.txt"));
    EXPECT_NE(send(value, &AjaxManager::processDirectDownloadReq)->status, 200);
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/download/a.txt")));
}

TEST_F(Scripts, loseNoFileToADirectDownload) {
    const struct {
        int status;
        std::string body;
        const char *disposition, *ownPath;
        std::string outcome;  // the status, then what else than a.txt is in the download folder
    } cases[] = {{404, "Not found", "", "", "404 "},
                 {200, "new", "", "data/mine/b.txt", "200 "},
                 {200, "", "", "", "200 (1)a.txt="},
                 {200, "new", "attachment;filename=..%2Fdownload%2Fa.txt", "", "200 (1)a.txt=new"},
                 {200, "new", "attachment; filename=\"x y.txt\"; size=3", "", "200 x y.txt=new"},
                 {200, "<html><input type='password'/>", "", "", std::to_string(HttpErrorRedirects) + " "},
                 {200, std::string("PK<html><input type='password'/>\0", 33), "", "data/mine/c.zip", "200 "}};
    for (const auto& each : cases) {
        NSFileManager::removeItem(file("data/download"));
        write("data/download/a.txt", "old");
        standin::Rule rule;
        rule.status = each.status;
        rule.headers = {{"Content-Disposition", each.disposition}, {"Content-Type", "text/html"}};
        rule.body = each.body;
        server.addRule(rule);
        const JRef<JSAjaxValue*> value = request("get", server.address() + "/a.txt");
        if (*each.ownPath) value->info->path = newString(file(each.ownPath));
        const int status = send(value, &AjaxManager::processDirectDownloadReq)->status;
        std::string outcome = std::to_string(status) + " ";
        for (const auto& [name, content] : standin::readFolder(file("data/download")))
            if (name != "a.txt") outcome += name + "=" + content;
        EXPECT_EQ(outcome, each.outcome);
        EXPECT_EQ(read("data/download/a.txt"), "old");
    }
    EXPECT_EQ(send(request("get", "no address"), &AjaxManager::processDirectDownloadReq)->status,
              HttpErrorAddress);
}

TEST_F(Scripts, hearOfADirectDownloadThatGoesWrong) {
    serve("files/a.txt", "new");
    const auto download = [this] {
        return send(request("get", server.address() + "/a.txt"), &AjaxManager::processDirectDownloadReq)
            ->status;
    };
    NSFileManager::removeItem(file("data/download"));
    write("data/download", "in the way");
    EXPECT_EQ(download(), HttpErrorFile);
    {
        const FullDisk full;
        EXPECT_EQ(download(), HttpErrorFile);
    }

    standin::Rule away;
    away.status = 302;
    away.headers = {{"Location", "file://" + write("data/secret.txt", "secret")}};
    server.addRule(away);
    NSFileManager::removeItem(file("data/download"));
    EXPECT_NE(download(), 200);
    EXPECT_EQ(read("data/download/a.txt"), "");
}

TEST_F(Scripts, keepTheirDownloadWhileCachesAreCleared) {
    serve("files/a.txt", std::string(4000, 'a'));
    standin::Rule slow;
    slow.pace = 8000;
    server.addRule(slow);
    const JRef<JSAjaxValue*> value = request("get", server.address() + "/a.txt");
    AjaxManager::getInstance()->processDirectDownloadReq(value.get());
    RunLoop::main().runWhile(
        [&] {
            CacheManager::getInstance()->cleanData();
            return value->info->status == -1;
        },
        20);
    EXPECT_EQ(read("data/download/a.txt").size(), 4000u);
}

TEST_F(Scripts, submitFormsWithTheBoundaryThatTheyAnnounce) {
    const std::string path = write("data/tmp/a.png", "PNG");
    const JRef<JSAjaxValue*> value = request("post", server.address() + "/echo");
    const auto field = [&](const char* name, const std::string& text, int type) {
        const JRef<DirectFormSubmitInfo*> info = new DirectFormSubmitInfo();
        info->name = newString(name);
        info->value = newString(text);
        info->type = type;
        value->info->formItems->addElement(info);
    };
    field("a", "1&2", DirectFormSubmitInfo::Value);
    send(value, &AjaxManager::processDirectFormSubmitReq);
    EXPECT_EQ(server.requests().back().body, "a=1%262");

    field("f\"", path, DirectFormSubmitInfo::File);
    send(value, &AjaxManager::processDirectFormSubmitReq);
    const standin::Request got = server.requests().back();
    const std::string line = "--" + got["Content-Type"].substr(got["Content-Type"].find("boundary=") + 9);
    EXPECT_EQ(got.body, line + "\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1&2\r\n" + line +
                            "\r\nContent-Disposition: form-data; name=\"f%22\"; filename=\"a.png\"\r\n"
                            "Content-Type: image/png\r\n\r\nPNG\r\n" +
                            line + "--\r\n");
}

TEST_F(Scripts, submitFormsAsTheirFieldsNeedWhateverTypeTheyName) {
    const std::string path = write("data/tmp/a.png", "PNG");
    for (const char* method : {"", "get", "post"})
        for (const bool hasFile : {false, true}) {
            const JRef<JSAjaxValue*> value = request(method, server.address() + "/report");
            value->info->requestHeaders->put("Content-Type", hasFile ? "text/json" : "multipart/form-data");
            const JRef<DirectFormSubmitInfo*> field = new DirectFormSubmitInfo();
            field->name = newString("a");
            field->value = newString(hasFile ? path : "1");
            field->type = hasFile ? DirectFormSubmitInfo::File : DirectFormSubmitInfo::Value;
            value->info->formItems->addElement(field);
            send(value, &AjaxManager::processDirectFormSubmitReq);
            const standin::Request got = server.requests().back();
            EXPECT_EQ(got["Content-Type"], DirectFormSubmitInfo::contentType(hasFile)) << method;
            EXPECT_EQ(got.body.starts_with("--" + std::string(DirectFormSubmitInfo::Boundary)), hasFile)
                << method << got.body;
        }
}

TEST_F(Scripts, sendAFileBeforeWhatFollowsIt) {
    const JRef<JSAjaxValue*> report = request("post", server.address() + "/report");
    const JRef<DirectFormSubmitInfo*> photo = new DirectFormSubmitInfo();
    photo->name = newString("photo");
    photo->value = newString(write("data/tmp/a.png", std::string(1 << 20, 'x')));
    photo->type = DirectFormSubmitInfo::File;
    report->info->formItems->addElement(photo);
    AjaxManager::getInstance()->processDirectFormSubmitReq(report.get());
    send(request("get", server.address() + "/change"), &AjaxManager::processDirectAjaxReq);
    std::string order;
    for (const standin::Request& got : server.requests()) order += got.path;
    EXPECT_EQ(order, "/report/change");
}

// The page was closed, or the object that asked was collected.
TEST_F(Scripts, thatAreGoneGetNothing) {
    const JRef<JSAjaxValue*> value = request("get", "http://x/echo");
    AjaxManager::getInstance()->processAjaxReq(value.get());
    AjaxManager::getInstance()->deleteWebRequestHolder(Global::getGlobal()->getDlgId() - 1);
    settle();
    EXPECT_EQ(value->info->status, -1);
}
