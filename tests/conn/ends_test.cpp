// How requests end: once each, whatever the server does, and told to whoever waits.
#include "ConnectedClient.h"
#include "conn/RequestOwners.h"
#include "conn/request/RequestTable.h"

namespace {

/// Waits for all that an object can wait for.
class Waiter : public Object,
               public SubmittingForm,
               public DownloadCaller,
               public AppInstallCaller,
               public AppListCaller,
               public StoreCaller {
  public:
    int heard = 0;

    Hearer hear() {
        ++heard;
        return Hearer::Script;
    }
    Hearer callResultFunction(int, const JRef<ByteStream*>&, const std::string&) override { return hear(); }
    JRef<String*> targetPath() override { return nullptr; }
    Hearer downloadFinished(bool, const JRef<String*>&) override { return hear(); }
    Hearer onSetupCallBack(bool, const JRef<String*>&) override { return hear(); }
    void onGetAppsCallBack(bool, const JRef<ArrayList*>&) override { ++heard; }
    void processHttpResponse(const JRef<String*>&, int) override { ++heard; }
    void requestFailed(int) override { ++heard; }
};

class Ends : public ConnectedClient {
  public:
    /// Asks in the foreground; answers what the user has been told or shown.
    std::string end(int type, const standin::Rule& rule) {
        // What has failed before isn't asked for again in the middle of this, however slow the machine is.
        Global::getGlobal()->setIsFirstNetRequest(false);
        server.reset();
        server.addRule(rule);
        waiter->heard = 0;
        ask(type, [this, type](HttpReqEvent& event) {
            event.background = false;
            event.keepCaller(waiter);
            event.storeCallback = waiter.get();
            event.quietProgress = type == RequestDownload;
            event.sourceModule = ModuleNone;
            if (type == RequestExpand) {
                event.directRequest = true;
                event.directUrl->append(server.address()).append("/x");
            }
            if (type == RequestQueryFormSubmitState) event.backgroundSubmit = true;
            Http::getInstance()->openSessions.insert("notes");
        });
        EXPECT_FALSE(Http::getInstance()->findRequest([](const HttpReqInfo&) { return true; }));
        EXPECT_EQ(boxes, std::set<int>());
        return happened();
    }
    const JRef<Waiter*> waiter = new Waiter();
    std::set<int> boxes;  // ids of requests whose box is shown

  protected:
    void showProgressDialog(const JRef<HttpResponseProgressInfo*>& progress,
                            const JRef<HttpReqInfo*>& request) override {
        if (progress->kind == ProgressEnded || progress->kind == ProgressFailed)
            boxes.erase(request->requestId);
        else
            boxes.insert(request->requestId);
    }
    void processSrvMngListFailure(const WeakRef<Object>& caller, const JRef<String*>& reason) override {
        dynamic_cast<AppListCaller*>(caller.get())->onGetAppsFailure(reason);
    }
    void processAjaxResponse(HttpRspEvent&) override { ++waiter->heard; }
};

standin::Rule answer(int status, const char* type, const std::string& body) {
    standin::Rule rule;
    rule.status = status;
    rule.headers = {{"Content-Type", type}};
    rule.body = body;
    return rule;
}

constexpr char Login[] = "<!DOCTYPE html><html><head><meta charset=utf-8><title>Hotel</title><p>Room?</html>";

}  // namespace

// What no type but a page's can take: a proxy's error page, a hotel's login page, half an answer.
TEST_F(Ends, onceAndToldWhateverComes) {
    serve("login.html", Login);
    standin::Rule away = answer(302, "text/html", "");
    away.headers.emplace_back("Location", "/login.html");
    away.times = 1;
    standin::Rule cut = answer(200, "text/xml", "<applist><app><appid>a</appid></app></applist>");
    cut.cut = 12;
    standin::Rule half = answer(200, "text/xml", "<applist><app><appid>a</ap");
    standin::Rule none;
    none.nonsense = true;
    const std::pair<const char*, standin::Rule> answers[] = {
        {"none", none},
        {"201 page", answer(201, "text/html", Login)},
        {"wrong type", answer(200, "audio/mpeg", "ID3")},
        {"login page", answer(200, "text/html", Login)},
        {"redirect to a login page", away},
        {"cut off", cut},
        {"half an answer", half},
        {"half a list", answer(200, "text/xml", "<applist><app><appid>a</appid></app>")},
        {"an error", answer(200, "text/xml", "<error/>")},
        {"401", answer(401, "text/html", Login)},
        {"404", answer(404, "text/plain", "Not found")},
        {"500 text", answer(500, "text/plain", "Oops")},
        {"500 page", answer(500, "text/html", Login)},
        {"500 XML", answer(500, "text/xml", "<error/>")},
        {"500 JSON", answer(500, "application/json", "{\"error\":1}")},
        {"a fault", answer(200, "text/xml", "<fault><faultcode>9</faultcode></fault>")},
    };
    const struct {
        int type;
        int heard;  // by whoever waits
        bool told;  // to the user, in one alert
    } types[] = {
        {RequestGetAppList, 1, true},
        {RequestGetApp, 1, true},
        {RequestQueryLatestClient, 0, true},
        {RequestQueryLatestApp, 0, true},
        {RequestUserRegister, 0, true},
        {RequestDemoCentre, 0, true},
        {RequestClientPackage, 0, true},
        {RequestSignatureSubmit, 0, true},
        {RequestStoreCategories, 1, true},
        {RequestStoreApps, 1, true},
        {RequestStoreOfficeApps, 1, true},
        {RequestFormSubmit, 1, false},
        {RequestQueryFormSubmitState, 1, false},
        {RequestDownload, 1, false},
        {RequestAjax, 1, false},
        {RequestExitApp, 0, false},
        {RequestExitClient, 0, false},
        {RequestUninstallApp, 0, false},
        {RequestExitPushProcess, 0, false},
        {RequestStartupImages, 0, false},
        {RequestErrorLogUpload, 0, false},
        {RequestNormalLogUpload, 0, false},
    };
    for (const auto& type : types)
        for (const auto& [name, rule] : answers) {
            SCOPED_TRACE(std::string(RequestRow::of(type.type).command) + " " + std::to_string(type.type) +
                         ": " + name);
            const std::string told = end(type.type, rule);
            EXPECT_EQ(waiter->heard, type.heard);
            // Nobody knows the words in which a server says that it has taken something.
            const bool isTaken = type.type == RequestDemoCentre || type.type == RequestUserRegister ||
                                 type.type == RequestSignatureSubmit;
            if (isTaken && name == std::string("wrong type")) continue;
            // The server's own words come beside the script's function.
            const bool isTold = type.told || (type.type == RequestDownload && name == std::string("a fault"));
            EXPECT_EQ(std::ranges::count(told, ';'), isTold) << told;
            EXPECT_TRUE(told.starts_with(isTold ? "alert " : "")) << told;
        }
}

TEST_F(Ends, noAnswerOpensAnAppThatWasClosedMeanwhile) {
    server.addRule(answer(200, "text/html", "<html/>"));
    const struct {
        int type;
        bool background, byItsPages, opens;
    } cases[] = {{RequestUrl, false, false, false},
                 {RequestFormSubmit, false, false, false},
                 {RequestUrl, true, true, false},
                 {RequestUrl, false, true, true}};  // "open(next); close()"
    for (const auto& [type, background, byItsPages, opens] : cases) {
        auto* event = new HttpReqEvent(newString("notes"), type);
        event->background = background;
        event->pageUrl = newString("5");
        EventManager::getInstance()->handleEvent(ModuleConnect, event);
        Http::getInstance()->appClosed(newString("notes"), byItsPages);
        settle();
        EXPECT_EQ(happened(), opens ? "page <html/>; " : "") << type;
    }
}
