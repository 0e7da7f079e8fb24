// What the client makes of the server's answers.
#include "ConnectedClient.h"
#include "conn/AuthenticationManager.h"
#include "conn/RequestOwners.h"
#include "conn/ServerSettings.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "os/utils/Files.h"
#include "platform/services/OtherPrograms.h"

namespace {

class Answers : public ConnectedClient {
  public:
    void showProgressDialog(const JRef<HttpResponseProgressInfo*>& progress,
                            const JRef<HttpReqInfo*>&) override {
        showsBox = progress->kind != ProgressEnded;
    }
    bool showsBox = false;
    void setTransactionInfo(const JRef<HttpReqInfo*>&, const JRef<HttpResponseProgressInfo*>&,
                            const JRef<String*>&) override {
        isListed = true;
    }
    bool isListed = false;  // among the downloads

    void note(const EventObj& event) override {
        ConnectedClient::note(event);
        if (const auto* run = dynamic_cast<const ExecuteScriptEvent*>(&event))
            lastCommand = run->command->str();
    }
    std::string lastCommand;

    void answer(const std::string& type, const std::string& body, int status = 200) {
        standin::Rule rule;
        rule.status = status;
        rule.headers = {{"Content-Type", type}};
        rule.body = body;
        server.addRule(rule);
    }
};

constexpr char Fault[] = "<FAULT><faultcode> 12 </faultcode><faultstring>No</faultstring></FAULT>";
constexpr char RawFault[] =
    "<fault><faultcode>12</faultcode><faultstring>a &amp; b <= 100</faultstring></fault>";
constexpr char NoticeAndFault[] = "<br />\n<b>Notice</b>:  Undefined x<br />\n<fault/>";
constexpr char DeadProgram[] = "<br />\n<b>Fatal error</b>:  No such table in <b>a.php</b><br />";
constexpr char Page[] = "application/uixml+xml; charset=UTF-8";

struct Case {
    int type;
    const char* contentType;
    const char* body;
    const char* effect;
    std::function<void(HttpReqEvent&)> fill = [](HttpReqEvent&) {};
};

void inForeground(HttpReqEvent& event) {
    event.background = false;
}
void forView(HttpReqEvent& event) {
    event.pageFlag = false;
    event.imageRequest = true;
}
void forChart(HttpReqEvent& event) {
    event.showProgress = false;
    event.pageUrl = newString("page");
}
void forCache(HttpReqEvent& event) {
    forView(event);
    event.pageParam = newString("key");
}

}  // namespace

TEST_F(Answers, areSortedByRequestAndContentType) {
    const std::string late = std::string(200, '\n') + "<html/>", shown = "page " + late + "; ";
    const Case cases[] = {
        {RequestUrl, Page, "<html/>", "page <html/>; "},
        {RequestUrl, "TEXT/XML", "<html/>", "page <html/>; "},
        {RequestUrl, Page, late.c_str(), shown.c_str()},
        {RequestUrl, Page, "\r\n\xEF\xBB\xBF<html/>", "page <html/>; "},  // as of an included file
        {RequestUrl, "text/html", "<!DOCTYPE html><html><BODY id='a'>Log in</BODY></html>",
         "page <!DOCTYPE html><html><BODY id='a'><input type=\"button\" value=\"@{%common.titleback%}@\" "
         "onclick=\"script:close\"/>Log in</BODY></html>; "},
        {RequestUrl, Page, "<!DOCTYPE html><html><script>'<body>'</script><body a='x > 1'/></html>",
         "page <!DOCTYPE html><html><script>'<body>'</script><body a='x > 1'><input type=\"button\" "
         "value=\"@{%common.titleback%}@\" onclick=\"script:close\"/></body></html>; "},
        {RequestUrl, "text/html", "<!DOCTYPE html><html><body href='script:close'/></html>",
         "page <!DOCTYPE html><html><body href='script:close'/></html>; "},
        {RequestUrl, "text/html;charset=GBK", "<html onpush='\xD6\xD0'/>", "page <html onpush='中'/>; "},
        {RequestUrl, "text/html", "<html onpush='\xD6\xD0'/>", "page <html onpush='中'/>; "},
        {RequestUrl, "", "<html/>", ""},
        {RequestUrl, "", "<html/>", "alert The page could not be read.; ", inForeground},
        {RequestUrl, "text/html", "", "alert The page could not be read.; "},
        {RequestUrl, "text/xml", Fault, ""},
        {RequestUrl, "text/xml", Fault, "alert No Error code:12; ", inForeground},
        {RequestUrl, Page, Fault, "alert No Error code:12; ", inForeground},
        {RequestUrl, "text/xml", "\xEF\xBB\xBF<fault><faultcode>3</faultcode></fault>",
         "alert  Error code:3; ", inForeground},
        {RequestUrl, "text/xml", Fault, "alert No Error code:12; ",  // an alert without words leads there
         [](HttpReqEvent& event) { event.pageUrl = newString("alert"); }},
        {RequestUrl, "text/xml", RawFault, "alert a & b <= 100 Error code:12; ", inForeground},
        {RequestUrl, "text/xml",
         "<ns2:fault xmlns:ns2='u'><faultcode>12</faultcode><faultstring>No</faultstring></ns2:fault>",
         "alert No Error code:12; ", inForeground},
        {RequestUrl, "text/html", DeadProgram, "alert The page could not be read.; ", inForeground},
        {RequestUrl, Page, "<BODY>Hello</BODY>", "page <BODY>Hello</BODY>; "},
        {RequestUrl, Page, "<UIXML><header/></UIXML>", "page <UIXML><header/></UIXML>; "},
        {RequestUrl, "application/json;x", "{}", ""},
        {RequestUrl, "image/gif", "GIF", "image GIF gif; ", forView},
        {RequestUrl, "image/png", "PNG", "image PNG; ", forView},
        {RequestUrl, "text/xml", Fault, "image ; ", forView},
        {RequestUrl, "image/png", "P1 1 1 0", "preview  P1 1 1 0; "},
        {RequestUrl, "image/webp", "P1 1 1 0", "preview  P1 1 1 0; "},
        {RequestUrl, "application/octet-stream", "P1 1 1 0", "preview  P1 1 1 0; "},
        {RequestUrl, "image/png", "no picture", "alert The page could not be read.; ", inForeground},
        {RequestUrl, "image/png", "PNG", "cache key PNG; ", forCache},
        {RequestUrl, "application/octet-stream", "PNG", "cache key PNG; ", forCache},
        {RequestUrl, "application/octet-stream", "GIF", "image GIF gif; ", forView},
        {RequestUrl, "application/json", "{}", "cache key none; ", forCache},
        {RequestUrl, "", "PNG", "cache key none; ", forCache},
        {RequestUrl, "text/xml", "<excel/>", ""},
        {RequestUrl, "text/xml", "<?xml version=\"1.0\"?><html/>", "page <?xml version=\"1.0\"?><html/>; "},
        {RequestUrl, "text/xml", "<?xml version='1.0'?><htmlgroup/>",
         "page <?xml version='1.0'?><htmlgroup/>; "},
        {RequestUrl, "text/plain", "Oops <b>", "alert The page could not be read.; ", inForeground},
        {RequestUrl, "text/plain; charset=UTF-8", "<html/>", "page <html/>; "},
        {RequestUrl, "application/xml", "<html/>", "page <html/>; "},
        {RequestUrl, "application/unknown", "<html/>", "page <html/>; "},
        // Strangers may have uploaded these.
        {RequestUrl, "text/plain", "<html/>", "",
         [](HttpReqEvent& event) { event.params->put("url", "http://x/files/Notes.TXT?a=b"); }},
        {RequestUrl, "text/csv", "<html/>", "alert The page could not be read.; ", inForeground},
        {RequestUrl, "Image/SVG+xml; name=a.html", "<html/>", ""},
        {RequestUrl, "application/vnd.openxmlformats-officedocument", "<html/>", ""},
        {RequestFormSubmit, "application/pdf", "<html/>",
         "alert Your entries have been sent, but no page came back.; "},
        {RequestDownload, "text/xml", "<excel/>", "file <excel/>; ", forChart},
        {RequestDownload, "text/csv", "a,b", "file a,b; ", forChart},
        {RequestDownload, "text/plain", "a,b", "file a,b; ", forChart},
        {RequestDownload, "text/html", "a,b", "file a,b; ", forChart},
        {RequestDownload, "application/octet-stream", "\xD6\xD0,b", "file 中,b; ", forChart},
        {RequestDownload, "text/html", "<excel/>", "file <excel/>; ", forChart},
        {RequestDownload, "text/html", "<html>Log in</html>", "", forChart},
        {RequestDownload, "application/xhtml+xml", "<html>Log in</html>", "", forChart},
        {RequestFormSubmit, "", "", "alert Your entries have been sent, but no page came back.; "},
        {RequestFormSubmit, "application/octet-stream", "?",
         "alert Your entries have been sent, but no page came back.; "},
        {RequestFormSubmit, "text/plain", "ok",
         "alert Your entries have been sent, but no page came back.; "},
        {RequestFormSubmit, "text/html", "\xEF\xBB\xBF",  // as editors begin a program's file
         "alert Your entries have been sent, but no page came back.; "},
        {RequestFormSubmit, "text/xml", RawFault, "alert a & b <= 100 Error code:12; "},
        {RequestFormSubmit, "text/xml",
         "<?xml version='1.0'?>\n<e:Fault xmlns:e='u'><e:faultcode>12</e:faultcode>"
         "<e:faultstring>a <= 100</e:faultstring></e:Fault>",
         "alert a <= 100 Error code:12; "},
        {RequestFormSubmit, "text/xml",
         "<fault><faultcode>12</faultcode><faultstring>No</faultstring></fault><script>count()</script>",
         "alert No Error code:12; "},
        {RequestFormSubmit, "text/xml", "<fault><faultcode>12</faultcode><faultstring>a <= 100</faultstring>",
         "alert a <= 100 Error code:12; "},
        {RequestFormSubmit, "text/html", DeadProgram,
         "alert Your entries have been sent, but no page came back.; "},
        {RequestExitApp, Page, "<html/>", ""},
        {RequestPreview, "text/plain", "text", "preview doc text; ",
         [](HttpReqEvent& event) { event.params->put("url", "doc"); }},
        {RequestPreview, "text/plain", RawFault, "alert a & b <= 100 Error code:12; ", inForeground},
        {RequestPreview, Page, "<html/>", "page <html/>; "},
        {RequestGetPushParams, "text/xml", "<p/>", "answer 2 <p/>; "},
        {RequestGetPushParams, "text/html", "<params/>", "answer 2 <params/>; "},  // as many servers call it
        {RequestGetPushParams, "text/html", "<h1>Back at 10</h1>", ""},
        {RequestGetPushParams, "text/html", NoticeAndFault,
         "answer 2 <br />\n<b>Notice</b>:  Undefined x<br />\n<fault/>; "},
        {RequestGetPushParams, "text/html", "<Fault>List<String> is empty</FAULT>",
         "answer 2 <Fault>List<String> is empty</FAULT>; "},
        {RequestSignatureSubmit, "text/html", "<h1>Back at 10</h1>", "alert The signature was not saved.; ",
         inForeground},
        {RequestSubscribe, "text/xml", "<result><resultcode>0</resultcode></result>",
         "answer 5 <result><resultcode>0</resultcode></result>; "},
        {RequestSubscribe, "text/xml", "<ok/>", "answer 5 <ok/>; alert The subscription was not saved.; "},
        {RequestSubscribe, "text/html", "<h1>Back at 10</h1>",
         "answer 5 <h1>Back at 10</h1>; alert The subscription was not saved.; "},
        {RequestSubscribe, "text/xml", "", "answer 5 ; "},
        {RequestExitPushProcess, "text/xml", "<ok/>", "", inForeground},
        {RequestDemoCentre, "text/xml", "<ok/>", "", inForeground},
        {RequestSignatureSubmit, "text/xml", Fault, "alert No Error code:12; ", inForeground},
        {RequestSignatureSubmit, "text/plain", "ok", "", inForeground},
        {RequestUserRegister, "application/json", "{\"ok\":1}", "", inForeground},
        {RequestUserRegister, "text/xml", "<fault><faultcode>1011</faultcode></fault>",
         "alert  Error code:1011; ", inForeground},
        {RequestUserRegister, "application/xhtml+xml", "<?xml version=\"1.0\"?><html>Log in</html>",
         "alert Your details could not be sent.; ", inForeground},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(std::to_string(each.type) + " " + each.contentType + " " + each.body);
        server.reset();
        Http::getInstance()->openSessions.insert("notes");
        answer(each.contentType, each.body);
        ask(each.type, each.fill);
        EXPECT_EQ(happened(), each.effect);
        EXPECT_FALSE(showsBox);
    }
}

// A machine on the way may write them, and nothing that browsers have leads out of them here.
TEST_F(Answers, thatLeadNowhereGetAWayBack) {
    const std::string_view back = "<input type=\"button\" value=\"@{%common.titleback%}@\"";
    const std::pair<const char*, bool> cases[] = {
        {"<html><head><link href='/a.css'/></head><body><p>We are closed, as always</p></body></html>", true},
        {"<html><head><meta http-equiv='refresh' content='0; url=/login'/></head><body/></html>", true},
        {"<html>Back at 10</html>", true},
        {"<html><body>Rejected <a href='javascript:history.back();'>Go back</a></body></html>", true},
        {"<html><body>Closed <a href='mailto:it@a.b'>it@a.b</a></body></html>", true},
        {"<html><body><form><noscript><input type='submit'/></noscript></form>"
         "<script>document.forms[0].submit()</script></body></html>",
         true},
        {"<html><script>window.location.href = '/login'</script><body></body></html>", true},
        {"<html><body>Saved <a href='list.do'>List</a>"
         "<a href='javascript:history.back()'>Back</a></body></html>",
         false},
        {"<html><header><titlebar/></header><body>Saved</body></html>", false},
        {"<html><script>setTimeout(close, 3000)</script><body>Saved</body></html>", false},
        {"<html><script src='res:a.js'/><body>Saved</body></html>", false},
        {"<html><body onstart='go()'/></html>", false},
        {"<html><body><form action='a'><input type='submit'/></form></body></html>", false},
        {"<html type='pop'><body>Saved</body></html>", false},
        {"<html type='alert'><body><alert><msg>Saved</msg></alert></body></html>", false},
    };
    for (const auto& [page, isTrap] : cases) {
        server.reset();
        answer("text/html", page);
        ask(RequestUrl, [](HttpReqEvent&) {});
        const std::string shown = happened();
        EXPECT_EQ(shown.find(back) != shown.npos, isTrap) << shown;
        EXPECT_TRUE(isTrap || shown == "page " + std::string(page) + "; ") << shown;
        server.reset();
        answer(Page, page);
        ask(RequestUrl, [](HttpReqEvent&) {});
        EXPECT_EQ(happened(), "page " + std::string(page) + "; ") << "written for the client";
    }
    server.reset();
    const std::string board = "<html><body/><script>setInterval(write, 60000)</script></html>";
    answer("text/html", board);
    Global::getGlobal()->getKESTDictionary().set("home", "notes");
    Global::getGlobal()->setDirectLoadApp();
    ask(RequestUrl, [](HttpReqEvent&) {});
    EXPECT_EQ(happened(), "page " + board + "; ") << "the start app's own first page";
}

TEST_F(Answers, areDownloadsOnlyForTheUser) {
    constexpr char attached[] = "attachment;filename=YS5wbmc=";
    const struct {
        const char* disposition;
        Case answer;
    } cases[] = {
        {attached, {RequestUrl, "application/octet-stream", "PNG", "cache key PNG; ", forCache}},
        {attached,
         {RequestUrl, "application/octet-stream", "PNG", "image PNG; ",
          [](HttpReqEvent& event) {
              forView(event);
              event.pageUrl = newString("page");
          }}},
        {attached,
         {RequestPreview, "text/plain", "text", "preview doc text; ",
          [](HttpReqEvent& event) { event.params->put("url", "doc"); }}},
        {attached, {RequestUrl, "image/png", "P1 1 1 0", "preview  P1 1 1 0; ", inForeground}},
        {attached, {RequestUrl, "image/jpg", "P1 1 1 0", "preview  P1 1 1 0; ", inForeground}},
        {attached, {RequestUrl, Page, "<html/>", "page <html/>; ", inForeground}},
        {"inline", {RequestUrl, "text/html", "<html/>", "page <html/>; "}},
        {"attachment", {RequestUrl, "text/html", "<html/>", "page <html/>; "}},
        {"Inline; filename=\"a.xhtml\"", {RequestUrl, Page, "<html/>", "page <html/>; "}},
        {"inline; filename=a.xhtml", {RequestUrl, "text/plain", "<html/>", "page <html/>; "}},
        {"inline;filename=f.txt", {RequestUrl, "text/plain", "<html/>", "page <html/>; "}},
        {"inline; filename=\"show.do\"", {RequestUrl, "text/plain", "<html/>", "page <html/>; "}},
        {"inline; filename=a.png", {RequestUrl, "text/plain", "PNG", "cache key PNG; ", forCache}},
    };
    for (const auto& [disposition, each] : cases) {
        SCOPED_TRACE(std::string(disposition) + " " + each.effect);
        standin::Rule rule;
        rule.headers = {{"Content-Type", each.contentType}, {"Content-Disposition", disposition}};
        rule.body = each.body;
        server.addRule(rule);
        ask(each.type, each.fill);
        EXPECT_EQ(happened(), each.effect);
        EXPECT_FALSE(isListed);
        EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/download/a.png")));
    }
    // The server's refusal is none.
    server.reset();
    answer("text/xml", Fault);
    const auto fetch = [](HttpReqEvent& event) {
        inForeground(event);
        event.params->put("url", "http://x/a.png");
    };
    ask(RequestDownload, fetch);
    EXPECT_EQ(happened(), "alert No Error code:12; ");
    EXPECT_FALSE(isListed);
    server.reset();
    answer("text/xml", "<plan/>");
    ask(RequestDownload, fetch);
    EXPECT_TRUE(isListed);
    // So is what an alert has led to at once.
    isListed = false;
    server.reset();
    standin::Rule named;
    named.headers = {{"Content-Type", "application/pdf"}, {"Content-Disposition", attached}};
    named.body = "report";
    server.addRule(named);
    NSFileManager::removeItem(file("data/download/a.png"));
    ask(RequestUrl, [](HttpReqEvent& event) { event.pageUrl = newString("alert"); });
    EXPECT_TRUE(isListed);
    EXPECT_EQ(read("data/download/a.png"), "report");
    // Whatever has a file's name is one, also when it is empty.
    constexpr char shown[] = "inline; filename=a.png";
    for (const auto& [request, type, body, disposition] :
         {std::tuple(RequestDownload, "application/octet-stream", "", attached),
          {RequestUrl, "application/json", "{}", attached},
          {RequestUrl, "text/xml", "<plan/>", attached},
          {RequestUrl, "text/plain", "plan", shown},
          {RequestUrl, "text/csv", "a,b", shown}}) {
        server.reset();
        standin::Rule rule;
        rule.headers = {{"Content-Type", type}, {"Content-Disposition", disposition}};
        rule.body = body;
        server.addRule(rule);
        NSFileManager::removeItem(file("data/download/a.png"));
        ask(request, fetch);
        EXPECT_EQ(happened(), "");
        EXPECT_TRUE(NSFileManager::fileExistsAtPath(file("data/download/a.png")));
        EXPECT_EQ(read("data/download/a.png"), body);
    }
}

// A server that is slow, silent, cuts off or talks nonsense is a fault for the user in the foreground and
// none in the background; nothing of the answer is used.
TEST_F(Answers, thatAreNoneEndAsAFault) {
    const std::string silence = "The server isn't responding.";
    std::vector<std::pair<standin::Rule, std::string>> cases = {
        {{}, server.address() + " refused the request (status 403)."},
        {{}, server.address() + " couldn't find what was requested (status 404)."},
        {{}, server.address() + " is unavailable at the moment (status 503)."},
        {{}, server.address() + " is unavailable at the moment (status 500)."},
        {{}, silence},
        {{}, silence},
        {{}, silence}};
    cases[0].first.status = 403;
    cases[1].first.status = 404;
    cases[2].first.status = 503;
    cases[3].first.status = 500;
    cases[3].first.headers = {{"Content-Type", "text/html"}};
    cases[3].first.body = "<html><p>Oops</html>";
    cases[4].first.nonsense = true;
    cases[5].first.cut = 5;
    cases[6].first.cut = 0;
    serve("pages/a.xhtml", "<html><body>whole</body></html>");
    for (const bool background : {false, true})
        for (const auto& [rule, told] : cases) {
            SCOPED_TRACE(rule.cut);
            server.reset();
            server.addRule(rule);
            ask(RequestUrl, [&](HttpReqEvent& event) {
                event.background = background;
                event.params->put("url", "http://x/a.xhtml");
            });
            EXPECT_EQ(happened(), background ? "" : "alert " + told + " Error code:7001; ");
        }
    DeviceRecord::current().network = DeviceNetwork::None;
    ask(RequestUrl, inForeground);
    EXPECT_EQ(happened(), "alert " + silence + " Error code:7001; ");
    EXPECT_FALSE(Http::getInstance()->getInfoByRequestID(1));
}

TEST_F(Answers, withFaultsFollowTheRulesOfTheApp) {
    write("apps/notes/faults.xml",
          "<f><fault><code>12</code><description>Sorry</description><nextaction>res:a.xhtml</nextaction></"
          "fault>"
          "<fault><code>13</code><nextaction>script:close</nextaction></fault></f>");
    AuthenticationManager& rules = *AuthenticationManager::getInstance();
    rules.setAppIdAndDefaultPath(newString("notes"), newString("faults.xml"));
    const auto fault = [this](int code) {
        server.reset();
        answer("text/xml", "<fault><faultcode>" + std::to_string(code) + "</faultcode></fault>");
        ask(RequestUrl, inForeground);
        return happened();
    };
    EXPECT_EQ(fault(12), "alert Sorry > " + file("apps/notes/a.xhtml") + "; ");
    // No word to the user: a page that only carries the next action.
    EXPECT_NE(fault(13).find("script:close"), std::string::npos);
    EXPECT_EQ(fault(1032), "alert  Error code:1032 > script:reloadapp; ");
    EXPECT_EQ(fault(5014), "alert  Error code:5014 > script:clearallcacheandclosepage; ");
    rules.exitApp(newString("notes"));
    EXPECT_EQ(fault(12), "alert  Error code:12; ");
}

TEST_F(Answers, aboutTheClientAnnounceServersAndUpdates) {
    answer("text/xml",
           "<c><latestversion>99</latestversion><msg>Faster</msg><url>http://n/c</url><force>1</force>"
           "<bcsurl> http://platform:81/x\n</bcsurl><bcssslurl>https://platform:82</bcssslurl>"
           "<pnsurl>http://push/p</pnsurl><terminalinfo><esn>E</esn></terminalinfo></c>");
    ask(RequestQueryLatestClient, inForeground);
    const OaSetInfo& settings = *Global::getGlobal()->getOaSetInfo();
    EXPECT_EQ(
        settings.bcshost_->str() + std::to_string(settings.bcsport_) + std::to_string(settings.bcssslport_),
        "platform8182");
    EXPECT_EQ(settings.pushServiceHost_->str() + settings.pushServicePort_->str() +
                  settings.pushServicePath_->str(),
              "push8001/p");
    EXPECT_TRUE(settings.newPushType_);
    EXPECT_EQ(Global::getGlobal()->getESN()->str(), "E");
    EXPECT_NE(happened().find("> script:getclientpackge?url=http://n/c"), std::string::npos);

    server.reset();
    answer("text/xml",
           "<c><bcsurl>http://platform:81</bcsurl><pnssslurl>https://safe:444/q</pnssslurl>"
           "<terminalinfo><esn>null</esn></terminalinfo></c>");
    ask(RequestQueryLatestClient);
    EXPECT_EQ(Global::getGlobal()->getESN()->str(), "E");
    EXPECT_EQ(settings.pushServiceHost_->str() + settings.pushServiceSslPort_->str() +
                  settings.pushServicePath_->str(),
              "safe444/q");
    EXPECT_TRUE(settings.newPushType_);

    // A program that has failed says nothing about that.
    for (const char* body : {"", "<result><resultcode>1</resultcode><msg>No database</msg></result>",
                             "<exception>No database</exception>"}) {
        server.reset();
        answer("text/xml", body);
        ask(RequestQueryLatestClient, inForeground);
        EXPECT_EQ(settings.bcshost_->str(), "platform") << body;
        EXPECT_EQ(happened(), *body ? "alert The server could not be asked for a newer version.; " : "");
    }
    answer("text/xml", "<updateinfo/>");
    ask(RequestQueryLatestClient);
    EXPECT_EQ(settings.bcshost_->str(), "") << "there is none any more";
}

// While the platform is away the client looks for it every half minute.
TEST_F(Answers, aboutTheClientAreToldOnceToWhoHasNotAsked) {
    const auto told = [this](const char* version, const std::function<void(HttpReqEvent&)>& fill,
                             const std::string& more = "") {
        server.reset();
        answer("text/xml", "<c><latestversion>" + std::string(version) +
                               "</latestversion><msg>Faster</msg><url>http://n/c</url>"
                               "<serveralertmsg>Closed on Monday</serveralertmsg>" +
                               more + "</c>");
        ask(RequestQueryLatestClient, fill);
        const std::string all = happened();
        return std::string(all.find("Faster") == all.npos ? "" : "offer ") +
               (all.find("Monday") == all.npos ? "" : "message");
    };
    const auto quietly = [](HttpReqEvent&) {};
    EXPECT_EQ(told("99", quietly), "offer message");
    EXPECT_EQ(told("99", quietly), "");
    EXPECT_EQ(told("99", inForeground), "offer message");
    EXPECT_EQ(told("99", [](auto& event) { event.pageUrl = newString("page"); }), "offer message");
    EXPECT_EQ(told("100", quietly), "offer ");
    for (int look = 0; look < 2; ++look)
        EXPECT_EQ(told("101", quietly, "<force>1</force>"), "offer ") << "nobody may decline it";
}

// Without that answer pages would come from the wrong server, and no push message at all.
TEST_F(Answers, aServerThatCouldNotSayWhoItIsIsAskedWithTheNextRequest) {
    const auto asked = [this] { return server.requests("QUERYLATESTCLIENT").size(); };
    const struct {
        int status;
        const char* body;
        size_t again;  // how often with the next two requests
    } cases[] = {{503, "", 1},
                 {200, "<!DOCTYPE html><html><p>Room?</html>", 1},
                 {200, "<?xml version='1.0'?><html>Room?</html>", 1},
                 {200, Fault, 0},
                 {200, "\r\n", 0},
                 {200, "<c/>", 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.body);
        server.reset();
        answer("text/xml", each.body, each.status);
        ask(RequestQueryLatestClient);
        server.reset();
        for (int request = 0; request < 2; ++request) {
            ask(RequestUrl);
            RunLoop::main().runWhile([&] { return asked() < each.again; }, 120);
            settle();
        }
        EXPECT_EQ(asked(), each.again);
    }
}

TEST_F(Answers, aServerWhosePlatformIsSilentIsAskedWhereThatIs) {
    OaSetInfo& settings = *Global::getGlobal()->getOaSetInfo();
    settings.bcshost_ = newString("127.0.0.1");
    const std::string question = "script:gokestupdate_background";
    const struct {
        ServerKind kind;
        int port;  // nobody listens at the first
        int status;
        double after;  // seconds
        std::string command;
    } cases[] = {
        {ServerKindPlain, 1, 0, 0, ""},
        {ServerKindAnnounced, 1, 0, 0, question},
        {ServerKindAnnounced, 1, 0, 0, ""},  // a second tap
        {ServerKindAnnounced, server.port(), 404, 60, ""},
        {ServerKindAnnounced, server.port(), 502, 0, question}};  // so a proxy says that nobody is there
    RunLoop::main().useManualClock();
    for (const auto& [kind, port, status, after, command] : cases) {
        RunLoop::main().step(after);
        settings.serverKind_ = kind;
        settings.bcsport_ = port;
        answer("text/html", "", status);
        lastCommand.clear();
        ask(RequestUrl, inForeground);
        EXPECT_EQ(lastCommand, command);
    }
}

TEST_F(Answers, aboutAnAppLetItsPageOpenOrUpdateItFirst) {
    write("apps/notes/config.xml", "<config><appid>notes</appid><version>2.0</version></config>");
    const std::string update = "script:doupdatenoask?id=notes&version=3.0";
    const std::pair<std::string, std::string> cases[] = {
        {"<a><latestversion>2.0</latestversion></a>", "page <html/>; "},
        {"<a><latestversion> 3.0 </latestversion></a>",
         "alert A new version is available > " + update + "; "},
        {"<a><latestversion>3.0</latestversion><msg>New</msg><updatepolicy>3</updatepolicy></a>",
         "alert New > " + update + "; "},
        {"", "page <html/>; "}};  // what is installed needs no server
    const auto check = [this](const std::string& body) {
        server.reset();
        answer("text/xml", body);
        ask(RequestQueryLatestApp, [](HttpReqEvent& event) {
            auto page = std::make_unique<OpenPageEvent>();
            page->content = newString("<html/>");
            event.nextEvent = std::move(page);
        });
        return happened();
    };
    for (const auto& [body, effect] : cases) EXPECT_EQ(check(body), effect) << body;
    EXPECT_NE(lastCommand, update);
    check("<a><latestversion>3.0</latestversion><updatepolicy> 2 </updatepolicy></a>");
    EXPECT_EQ(lastCommand, update);

    // The client turns to another server half-way. There the user updates the app for its own sake.
    check(cases[1].first);
    server.reset();
    server.addRule({.silent = true});
    HttpReqEvent package(newString("notes"), RequestGetApp);
    EventManager::getInstance()->getModule(ModuleConnect)->handleEvent(package);
    Http::getInstance()->resetNetworkInfo(false);
    server.reset();
    server.addRule({.status = 503});
    ask(RequestGetApp);
    EXPECT_EQ(happened(), "");
}

TEST_F(Answers, handOnlyWebAddressesAndTheAgentToOtherPrograms) {
    const auto programs = std::make_shared<RecordingPrograms>();
    programs->schemes = {"http", "tel", "quorvel"};
    OtherPrograms::shared().setBackend(programs);
    const auto started = [&] {
        std::string addresses;
        for (const auto& program : std::exchange(programs->started, {})) addresses += program.back();
        return addresses;
    };
    constexpr char Named[] = "attachment;filename=YQ==", Bytes[] = "application/octet-stream";
    const struct {
        const char *type, *disposition;
        std::string address;
        const char* opened;
    } packages[] = {{Bytes, Named, "<![CDATA[http://x/new]]>", "http://x/new"},
                    {Bytes, "", "<![CDATA[http://x/new]]>", "http://x/new"},
                    {"text/xml", "", "<![CDATA[http://x/new]]>", "http://x/new"},
                    {Bytes, Named, "\n  http://x/new?a=1&amp;b=2\n", "http://x/new?a=1&b=2"},
                    {Bytes, Named, "<![CDATA[tel:1]]>", ""},
                    {Bytes, Named, "", ""}};
    for (const auto& [type, disposition, address, opened] : packages) {
        server.reset();
        standin::Rule rule;
        rule.headers = {{"Content-Type", type}, {"Content-Disposition", disposition}};
        rule.status = 200;
        rule.body = "<upgradeUrl>" + address + "</upgradeUrl>";
        server.addRule(rule);
        ask(RequestClientPackage, inForeground);
        EXPECT_EQ(started(), opened);
        EXPECT_EQ(happened(), *opened ? "" : "alert The server didn't send the file.; ");
    }

    // A server that doesn't know the device: the agent is asked who it is.
    server.reset();
    answer("text/xml", "<fault><faultcode>2014</faultcode></fault>");
    ask(RequestQueryLatestClient);
    EXPECT_TRUE(started().ends_with("://esnsync/?" + Utils::base64Encode(newString("scheme=kest"))->str()));
    // The client asks until it is answered. Who comes back from the agent isn't sent there again.
    ask(RequestQueryLatestClient);
    EXPECT_EQ(started() + happened(), "");
    Global::getGlobal()->isIdentityFromOtherApp = true;
    ask(RequestQueryLatestClient);
    EXPECT_EQ(started() + happened(), "alert  Error code:2014; ") << "the agent doesn't know either";
    OtherPrograms::shared().setBackend(nullptr);
}

TEST_F(Answers, withStartupPicturesKeepExactlyThose) {
    const auto list = [this](const std::string& images) {
        server.reset();
        standin::Rule rule;
        rule.when = {{"cmd", "GETCLIENTSTARTUPIMAGE"}};
        rule.headers = {{"Content-Type", "text/xml"}};
        rule.body = "<result>" + images + "</result>";
        server.addRule(rule);
        ask(RequestStartupImages);
        std::string asked;
        for (const standin::Request& request : server.requests())
            if (request["cmd"].empty()) asked += request.path + " ";
        return asked;
    };
    const std::string one = "<image><id>one</id><starttime>2020-01-01</starttime><url>a.png</url></image>";
    EXPECT_EQ(list(one + "<image><id>../../x</id><url>evil</url></image>"), "/a.png ");
    EXPECT_EQ(list(one), "/a.png ") << "it hasn't come";
    write("data/startupimg/one.png", "P");
    EXPECT_EQ(list(one + "<image><id>t\"wo</id><url>b.png</url></image>"), "/b.png ");
    EXPECT_EQ(read("data/startupimg/one.png"), "P");
    const std::string endless = "<endtime>2999-01-01</endtime>";
    EXPECT_EQ(list("<image><id>one</id>" + endless + "<url>a.png</url></image>"), "");
    EXPECT_EQ(Utils::getStartupimgPath()->str(), file("data/startupimg/one.png"));
    for (const char* reason : {"another picture", "it hasn't come"})
        EXPECT_EQ(list("<image><id>one</id>" + endless + "<url>c.png</url></image>"), "/c.png ") << reason;
    const std::string moved = "<image><id>one</id><url>/img/d.png</url></image>";
    EXPECT_EQ(list(moved), "/img/d.png ");
    write("data/startupimg/one.png", "P");
    EXPECT_EQ(list(moved), "");
    Global::getGlobal()->getOaSetInfo()->ip_ = newString("localhost");
    EXPECT_EQ(list(moved), "/img/d.png ") << "another server's";
    list("");
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/startupimg/one.png")));
    list("<image><id>one</id>" + endless + "<url>a.png</url></image>");
    write("data/startupimg/one.png", "P");
    EXPECT_EQ(Utils::getStartupimgPath()->str(), file("data/startupimg/one.png"));
    ServerSettings::changeConnect();
    EXPECT_EQ(Utils::getStartupimgPath()->str(), "defaultimg.jpg") << "another server may have none";
}

// The server decides with every answer whether the next bodies are scrambled.
TEST_F(Answers, areScrambledWhenTheServerAsksForIt) {
    server.setKey(std::string(Global::getGlobal()->getSecretKey(), 1024));
    serve("pages/a.xhtml", "<html>" + std::string(3000, 'x') + "</html>");
    for (int i = 0; i < 3; ++i) {
        ask(RequestUrl, [](HttpReqEvent& event) { event.params->put("url", "a.xhtml"); });
        EXPECT_EQ(happened(), "page <html>" + std::string(3000, 'x') + "</html>; ") << i;
    }
    EXPECT_EQ(server.requests().back().field("url"), "a.xhtml");
    // A network's own page may stand in its place.
    const auto askForPage = [this] {
        ask(RequestUrl, [](HttpReqEvent& event) { event.params->put("url", "a.xhtml"); });
    };
    server.addRule({.when = {{"cmd", "URLREQ"}},
                    .times = 1,
                    .headers = {{"session-keepcookie", "x=1"}},
                    .body = "\r\n<HTML>Log in</HTML>"});
    askForPage();
    EXPECT_EQ(happened(), "page \r\n<HTML>Log in</HTML>; ");
    // Who gives up waiting doesn't send the next form in the clear.
    server.addRule({.when = {{"cmd", "URLREQ"}}, .times = 1, .silent = true});
    RunLoop::main().callAfter(1, [] {
        const auto isAny = [](const HttpReqInfo&) { return true; };
        const JRef<HttpReqInfo*> waiting = Http::getInstance()->findRequest(isAny);
        Http::getInstance()->removeInfoByRequestID(waiting->requestId, {RequestOutcome::Interrupted});
    });
    askForPage();
    askForPage();
    EXPECT_NE(server.requests().back()["session-keepcookie"], "");
    // The same machine by another name is somebody else's server.
    ask(RequestUrl, [&](HttpReqEvent& event) {
        event.urlGiven = true;
        event.givenUrl = newString("http://localhost:" + std::to_string(server.port()) + "/process/c");
    });
    EXPECT_EQ(server.requests().back()["session-keepcookie"], "");
    // While the user looks into the demo centre, the company's apps go on talking to their own server.
    standin::StandInServer demo(site);
    Global& global = *Global::getGlobal();
    const JRef<OaSetInfo*> own = global.getOaSetInfo();
    global.setNetWorkSettingType(NetWorkSettingDemoCentre);
    global.getOaSetInfo()->ip_ = own->ip_;
    global.getOaSetInfo()->port_ = demo.port();
    for (const JRef<OaSetInfo*>& asked : {own, global.getOaSetInfo(), own}) {
        ask(RequestUrl, [&](HttpReqEvent& event) {
            event.params->put("url", "a.xhtml");
            event.server = asked;
        });
        const standin::StandInServer& there = asked == own ? server : demo;
        EXPECT_EQ(there.requests().back()["session-keepcookie"].empty(), asked != own);
    }
}
