// Every request as the server gets it: its address, headers and body, byte for byte.
#include "ConnectedClient.h"
#include "conn/Reports.h"
#include "event/SubmitFormEvent.h"
#include "os/json/JsonObject.h"

namespace {

class Requests : public ConnectedClient {};

struct Case {
    int type;
    std::function<void(HttpReqEvent&)> fill;
    const char* headers;  // "name=value", separated by blanks; "-name" must be missing
    const char* body;     // with "|" for the zero byte behind each entry
    const char* path = "/process/c";
};

auto with(std::initializer_list<std::pair<const char*, const char*>> params) {
    return [pairs = std::vector(params)](HttpReqEvent& event) {
        for (const auto& [name, value] : pairs) event.params->put(name, value);
    };
}

}  // namespace

TEST_F(Requests, reachTheServerAsItExpectsThem) {
    const auto nothing = [](HttpReqEvent&) {};
    const Case cases[] = {
        {RequestGetAppList, nothing, "cmd=GETAPPLIST pagesize=-1 pagenumber=-1 -pushidentifier", ""},
        {RequestGetApp, nothing, "cmd=GETAPP appid=notes gettype=0 -range -accept-encoding", ""},
        {RequestQueryLatestClient, nothing, "cmd=QUERYLATESTCLIENT clientconfigurl=127.0.0.1", ""},
        {RequestUrl, with({{"target", "0"}, {"url", "http://a/?x=1&amp;y=2"}}), "cmd=URLREQ appid=notes",
         "url:http://a/?x=1&y=2|charset:GB2312|method:1|"},
        {RequestUrl, with({{"url", " HTTP://A/b "}}), "cmd=URLREQ",
         "url:http://A/b|charset:GB2312|method:1|"},
        {RequestUrl, with({{"url", "&amp;first"}, {"charset", "UTF-8"}, {"filename", "a.txt"}}), "cmd=URLREQ",
         "url:&amp;first|charset:UTF-8|method:1|filename:a.txt|"},
        {RequestDownload, with({{"url", "u"}, {"a:b", "1:2"}, {"c$d", "$"}}),
         "cmd=DOWNLOAD accept-encoding=gzip", "url:u|charset:GB2312|a$colonb:1:2|c$dollard:$|"},
        {RequestExitClient, nothing, "cmd=EXITCLIENT connection=close", ""},
        {RequestAjax,
         [](HttpReqEvent& event) {
             event.body->append("content:abc");
             event.params->put("a:b", "1");
         },
         "cmd=AJAXREQ appid=notes", "content:abc|a:b:1|"},
        {RequestQueryLatestApp, with({{"version", "1.2"}}), "cmd=QUERYLATESTAPP appversion=1.2", ""},
        {RequestPreview, with({{"url", "d"}, {"type", "  "}}), "cmd=PREVIEW",
         "url:d|md5:8277e0910d750195b448797616e091ad|datatype:0|pagenum:1|method:1|charset:GB2312|",
         "/process/filepreview"},
        {RequestSignature, with({{"url", "d"}, {"pagenum", "3"}, {"path", "p"}}), "cmd=SIGNATURE",
         "url:d|md5:8277e0910d750195b448797616e091ad|datatype:0|pagenum:3|path:p|method:1|charset:GB2312|",
         "/process/filepreview"},
        {RequestSignatureSubmit, with({{"url", "d"}}), "cmd=SIGNATURESUBMIT",
         "url:d|md5:8277e0910d750195b448797616e091ad|pagenum:1|@signature.filename:signature.png|@signature."
         "data="},
        {RequestExitPushProcess,
         [](HttpReqEvent& event) {
             event.pushIdentifier = 7;
             event.channelId = newString("news");
         },
         "cmd=EXITPUSHPROCESS pushidentifier=7 channelid=news", ""},
        {RequestClientPackage, [](HttpReqEvent& event) { event.body->append("http://a/c"); },
         "cmd=DOWNLOAD appid=notes", "url:http://a/c|"},
        {RequestGetPushParams, nothing, "cmd=GETPUSHPARAMS clientconfigurl=127.0.0.1", ""},
        {RequestSubscribe, nothing, "cmd=SUBSCRIBE appid=notes", ""},
        {RequestUninstallApp, nothing, "cmd=UNINSTALLAPP appid=notes", ""},
        {RequestErrorLogUpload, [](HttpReqEvent& event) { event.body->append("log"); }, "cmd=ERRORLOGUPLOAD",
         "log"},
        {RequestStoreApps, [](HttpReqEvent& event) { event.storeParams->addElement(newString("Of\"fice")); },
         "cmd=GETCATEGORYAPPLIST native=1", "{\"appcategory\":\"Of\\\"fice\"}"},
        {RequestUrl,
         [](HttpReqEvent& event) {
             event.params->put("url", "x");
             event.appId = newString("a\r\ncmd: EXITCLIENT");
         },
         "cmd=URLREQ -appid", "url:x|charset:GB2312|method:1|"},
    };
    for (const Case& each : cases) {
        server.reset();
        ask(each.type, each.fill);
        const std::vector<standin::Request> got = server.requests();
        SCOPED_TRACE(std::string(each.headers) + " " + each.body);
        ASSERT_FALSE(got.empty());
        std::string body = got[0].body;
        std::replace(body.begin(), body.end(), '\0', '|');
        EXPECT_EQ(body, each.body);
        EXPECT_EQ(got[0].path, each.path);
        std::istringstream headers(each.headers);
        for (std::string header; headers >> header;) {
            const size_t equals = header.find('=');
            if (header[0] == '-')
                EXPECT_EQ(got[0][header.substr(1)], "") << header;
            else
                EXPECT_EQ(got[0][header.substr(0, equals)], header.substr(equals + 1));
        }
    }
}

TEST_F(Requests, tellWhoAsks) {
    PropertyList& settings = Global::getGlobal()->getKESTDictionary();
    settings.set("name", "Ada 李");
    settings.set("phone", "123");
    ask(RequestGetAppList);
    const standin::Request request = server.requests("GETAPPLIST").at(0);
    EXPECT_EQ(request["$name"], "QWRhIOadjg==");
    EXPECT_EQ(request["encname"], "QWRhIOadjg==");
    EXPECT_EQ(request["name"], "");
    EXPECT_EQ(request["msisdn"], "123");
    EXPECT_EQ(request["screenwidth"] + "x" + request["screenheight"], "320x480");
    EXPECT_EQ(request["mac"], "");  // nobody tells it
}

// Another name of the same machine is a stranger.
TEST_F(Requests, tellNoStrangerWhoAsks) {
    const std::string port = std::to_string(server.port());
    for (const std::string host : {"127.0.0.1", "localhost"}) {
        server.reset();
        standin::Rule away;
        away.when = {{"path", "/process/c"}};
        away.status = 302;
        away.headers = {{"Location", "http://" + host + ":" + port + "/elsewhere"}};
        server.addRule(away);
        ask(RequestGetAppList);
        EXPECT_EQ(server.requests().back().path, "/elsewhere");
        EXPECT_EQ(server.requests().back()["cmd"], host == "localhost" ? "" : "GETAPPLIST");
    }
}

// An address keeps the escapes that the caller wrote: they mean something else than the characters.
TEST_F(Requests, toAnAddressOfTheirOwnKeepItAndTheirHeaders) {
    ask(RequestExpand, [this](HttpReqEvent& event) {
        event.directRequest = true;
        event.directUrl->append(server.address()).append("/echo?a=1%262&b=李 x");
        event.directHeaders->put("Token", "t");
    });
    const standin::Request request = server.requests().at(0);
    EXPECT_EQ(request.path, "/echo?a=1%262&b=%E6%9D%8E%20x");
    EXPECT_EQ(request["Token"], "t");
    EXPECT_EQ(request["cmd"] + request["os"], "");
}

TEST_F(Requests, goToThePlatformServerThatIsAnnounced) {
    const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
    Http& http = *Http::getInstance();
    const std::string own = "http://127.0.0.1:" + std::to_string(server.port());
    settings->serverKind_ = ServerKindAnnounced;
    settings->bcsport_ = 81;
    EXPECT_EQ(http.getHTTPRequestURL(RequestUrl, false)->toString()->str(), own + "/process/c");
    settings->bcshost_ = newString("platform");
    EXPECT_EQ(http.getHTTPRequestURL(RequestUrl, false)->toString()->str(), "http://platform:81/process/c");
    EXPECT_EQ(http.getHTTPRequestURL(RequestPreview, true)->toString()->str(), own + "/process/filepreview");
    settings->usessl_ = true;  // which the platform doesn't know
    EXPECT_EQ(settings->platformAddress().text(), "https://127.0.0.1:8443");
    EXPECT_EQ(settings->storeAddress().text(), "https://127.0.0.1:8443");
    settings->usessl_ = false;
    settings->serverKind_ = ServerKindPlain;
    EXPECT_EQ(http.getHTTPRequestURL(RequestStoreApps, false)->toString()->str(),
              "http://platform:81/process/c");
}

// As those of a start page do, while the server says where its platform lies.
TEST_F(Requests, thatWaitBehindTheServersGreetingGoWhereItSays) {
    Http::getInstance()->processResetNetwork();
    standin::StandInServer platform(site);
    standin::Rule greeting{.when = {{"cmd", "QUERYLATESTCLIENT"}}};
    greeting.headers = {{"Content-Type", "text/xml"}};
    greeting.body = "<c><bcsurl>" + platform.address() + "</bcsurl></c>" + std::string(20000, ' ');
    greeting.pace = 40000;
    server.addRule(greeting);
    auto* question = new HttpReqEvent(newString(HomeAppId), RequestQueryLatestClient);
    question->background = true;
    EventManager::getInstance()->postEvent(ModuleConnect, question);
    auto* messages = new HttpReqEvent(newString("0"), RequestExpand);
    messages->background = messages->directRequest = messages->isOutsideSession = true;
    messages->directUrl = new ByteStream((server.address() + "/pns").c_str());
    EventManager::getInstance()->postEvent(ModuleConnect, messages);
    ask(RequestUrl);
    EXPECT_EQ(server.requests("URLREQ").size(), 0U);
    EXPECT_EQ(platform.requests("URLREQ").size(), 1U);
}

TEST_F(Requests, reportTheSettingsWithoutTheirSecrets) {
    const PropertyList settings = PropertyList::dictionary({{"name", "Ann"},
                                                            {"VPN password", "hidden"},
                                                            {"tencentweibo_secretkey", "hidden"},
                                                            {"push token", "hidden"}});
    write("data/sys/kestsetting.plist", settings.toXml());
    JsonObject whole;
    ASSERT_TRUE(whole.parse(Utils::getErrorlog(0, newString("it \"broke\""))));
    const auto report = whole.getJsonObject("apperrorlog");
    const std::string told = Utils::base64Decode(report->getStr("clientsetting"))->str();
    EXPECT_NE(told.find("Ann"), std::string::npos);
    EXPECT_EQ(told.find("hidden"), std::string::npos);
}

TEST_F(Requests, withoutAServerAddressAskForOne) {
    Global::getGlobal()->getOaSetInfo()->ip_ = new String();
    ask(RequestUrl, [](HttpReqEvent& event) { event.background = false; });
    const std::string told = "alert Please enter the address of your server in the settings.; ";
    EXPECT_EQ(happened(), told);
    // A client with a start app may do without a server, until somebody sends what he has entered.
    Global::getGlobal()->setIsDirectLoadApp(true);
    for (const int type : {RequestUrl, RequestFormSubmit}) {
        ask(type, [](HttpReqEvent& event) { event.background = false; });
        EXPECT_EQ(happened(), type == RequestUrl ? "" : told);
    }
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(Requests, endAnAppOnceAndOnlyWhenItHasTalked) {
    ask(RequestExitApp);
    ask(RequestUrl, with({{"url", "x"}}));
    ask(RequestExitApp);
    ask(RequestExitApp);
    EXPECT_EQ(server.requests("EXITAPP").size(), 1u);
}
