// The box that follows a request: whose it is, when it goes, and what cancelling does.
#include "view/progress/ProgressManager.h"

#include "conn/Http.h"
#include "conn/events/DownloadEvent.h"
#include "event/EventManager.h"
#include "platform/net/HttpRequest.h"
#include "platform/screens/UIViewController.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "view/download/DownLoadManager.h"
#include "view/window/WinManagerModule.h"

class ProgressBox : public RunningClient {
  public:
    ProgressBox() {
        LaunchArguments options;
        options.server = server.address();
        start(options);
    }
    static JRef<HttpReqInfo*> request(int id, int type = 0, int about = -1) {
        const JRef<HttpReqInfo*> made = new HttpReqInfo();
        made->requestId = id;
        made->requestType = type;
        made->refId = about;
        if (type == 0) Http::getInstance()->addInfoToRequestList(made);
        return made;
    }
    static void report(const JRef<HttpReqInfo*>& request, int kind, long done = 0, long total = 0) {
        const JRef<HttpResponseProgressInfo*> progress = new HttpResponseProgressInfo(kind);
        progress->currentSize = done;
        progress->totalSize = total;
        ProgressManager::getInstance()->showProgressDialogByProgressInfo(progress, request);
    }
    static bool isThere() { return !ProgressManager::getInstance()->isShow(); }
    /// The button that ends the box in front; false without one.
    bool tapCross() {
        wait();
        const std::vector<ScreenView> views = screenViews();
        const auto cross = std::find_if(views.rbegin(), views.rend(), [](const ScreenView& view) {
            return view.className == "UIButton" && view.frame.size.width == 24 && view.visible;
        });
        if (cross == views.rend()) return false;
        const CGPoint at = cross->frame.center();
        command("{\"do\":\"tap\",\"x\":" + std::to_string(at.x) + ",\"y\":" + std::to_string(at.y) + "}");
        wait();
        return true;
    }

    standin::StandInServer server{root()};
};

TEST_F(ProgressBox, TellsHowFarItsRequestIsAndGoesWithItAlone) {
    const auto mine = request(5), other = request(6);
    report(mine, ProgressStarted);
    report(mine, ProgressPackageData, 50, 200);
    EXPECT_NE(texts().find("25.00 ％"), std::string::npos) << texts();
    report(mine, ProgressPackageData, 0, 0);  // nothing is known yet: the last value stays
    EXPECT_NE(texts().find("25.00 ％"), std::string::npos);
    report(mine, ProgressPackageData, 300, 200);
    EXPECT_NE(texts().find("100.00 ％"), std::string::npos);
    ProgressManager::getInstance()->hiddenProgressDialog();
    report(other, ProgressEnded);
    report(other, ProgressFileData, 1, 2);
    EXPECT_TRUE(isThere());
    report(mine, ProgressEnded);
    EXPECT_FALSE(isThere());

    // A slow request keeps the box when a fast one has ended, and each way out takes it along.
    for (const auto how : {RequestOutcome::Interrupted, RequestOutcome::Dropped, RequestOutcome::Failed}) {
        const auto slow = request(7), fast = request(8);
        report(slow, ProgressStarted);
        report(fast, ProgressStarted);
        report(fast, ProgressEnded);
        EXPECT_TRUE(isThere());
        Http::getInstance()->removeInfoByRequestID(7, {how});
        EXPECT_FALSE(isThere());
    }
    report(mine, ProgressFailed);
    EXPECT_NE(texts().find("The server isn't responding."), std::string::npos) << texts();
    wait(2500);
    EXPECT_FALSE(isThere());
    report(mine, ProgressStarted);  // the client may end with the box still there
}

// Over another page it would hold people up there, and its cross would drop what was sent from here.
TEST_F(ProgressBox, StaysWithThePageThatAsks) {
    install("notes@acme", {{"a", "<body>a</body>"}, {"b", "<body>b</body>"}});
    install("shop@acme", {{"c", "<body>c</body>"}});
    open("notes@acme", "a");
    script("new ProgressBar().show()");
    open("shop@acme", "c");
    EXPECT_FALSE(isThere());
    script("close()");
    wait();
    EXPECT_TRUE(isThere());
    script("new ProgressBar().cancel()");
    const auto form = request(5);
    form->pageUrl = WinManagerModule::instance()->getActivePage()->uniqueId;
    form->hadCaller = true;
    report(form, ProgressStarted);
    EXPECT_TRUE(isThere());
    for (const auto& [app, page] : {std::pair("notes@acme", "b"), std::pair("shop@acme", "c")}) {
        open(app, page);
        wait();
        EXPECT_FALSE(isThere()) << page;
        script("close()");
        wait();
        EXPECT_TRUE(isThere()) << page;
    }
    script("close()");
    wait();
    EXPECT_FALSE(isThere());
    EXPECT_TRUE(Http::getInstance()->getInfoByRequestID(5));
}

TEST_F(ProgressBox, OfAScriptsRequestHoldsNobodyOnAnotherPage) {
    install("notes@acme", {{"a", "<body>a</body>"}, {"b", "<body>b</body>"}});
    server.addRule({.silent = true});
    open("notes@acme", "a");
    for (const char* request : {"new Ajax('http://x/a', 'get', '', null, null, '', true).send()",
                                "var r = new XMLHttpRequest(); r.isShowProgress = true; r.open('GET', "
                                "'http://x/a', true); r.send('')"}) {
        script(request);
        EXPECT_TRUE(isThere()) << request;
        open("notes@acme", "b");
        EXPECT_FALSE(isThere()) << request;
        script("close()");
        wait();
        EXPECT_TRUE(tapCross()) << request;
        EXPECT_FALSE(isThere()) << request;
    }
}

TEST_F(ProgressBox, AWordAboutSomethingElseLetsNobodySendTwice) {
    install("notes@acme", {{"a",
                            "<head><script>var taps = 0</script></head><body><input type='button' "
                            "value='Send' onclick='javascript:taps++'/></body>"}});
    open("notes@acme", "a");
    const auto order = request(5);
    report(order, ProgressStarted);
    ProgressManager::getInstance()->showMessage("Installed");
    tap("Send");
    EXPECT_EQ(script("taps"), "0");
    report(order, ProgressEnded);
    ProgressManager::getInstance()->showMessage("Installed");
    tap("Send");
    EXPECT_EQ(script("taps"), "1");
}

TEST_F(ProgressBox, AWordThatGoesByItselfIsReadAlsoOverAScreenThatAPageHasOpened) {
    install("notes@acme", {{"a", "<body>a</body>"}});
    open("notes@acme", "a");
    script("util.openSystemContact()");
    wait();
    ProgressManager::getInstance()->showMessage("Installed");
    wait(300);
    EXPECT_NE(paintedTexts().find("Installed"), std::string::npos) << paintedTexts();
    WinManagerModule::instance()->getNavigationController()->dismissViewControllerAnimated(true);
    wait(700);
    EXPECT_NE(paintedTexts().find("Installed"), std::string::npos) << paintedTexts();
    wait(2000);
    EXPECT_EQ(paintedTexts().find("Installed"), std::string::npos);
}

// The user, who no longer sees that his form is on its way, would send it again; and whoever can't end a box
// is locked out.
TEST_F(ProgressBox, OfOnePageStaysWhenAnotherEndsItsOwnButHoldsNobody) {
    const std::string functions =
        "<head><script>function show(server) { server ? showNetConnectView() : new ProgressBar().show() } "
        "function cancel(server) { server ? closeNetConnectView() : new ProgressBar().cancel() }"
        "</script></head><body>";
    install("notes@acme", {{"list", functions + "list</body>"}, {"form", functions + "form</body>"}});
    const struct {
        std::vector<const char*> steps;
        const char *overForm, *overList;  // once the form has closed
    } cases[] = {
        {{"open", "form shows", "list shows", "list cancels"}, "can be closed", "none"},
        {{"open", "list shows", "form shows", "list cancels"}, "can be closed", "none"},
        {{"open", "list shows", "form shows", "form cancels", "form shows", "list cancels"},
         "can be closed",
         "none"},
        {{"open", "form shows", "list cancels"}, "none", "none"},
        {{"open", "form shows", "list shows"}, "stays", "stays"},
        {{"open", "form shows", "list shows", "form cancels"}, "none", "can be closed"},
        {{"list shows", "open", "form cancels"}, "none", "none"},
        {{"list shows", "open", "form shows", "form cancels"}, "none", "none"},
        {{"list shows", "open", "form shows"}, "stays", "none"},
    };
    const auto look = [this] { return !isThere() ? "none" : tapCross() ? "can be closed" : "stays"; };
    for (const auto& [steps, overForm, overList] : cases)
        for (const bool isForServer : {false, true}) {
            std::string all = isForServer ? "NetConnectView: " : "";
            bool isCovered = false;
            const auto expected = [isForServer](const std::string& box) {
                return isForServer && box == "stays" ? "can be closed" : box;  // always
            };
            open("notes@acme", "list");
            for (const std::string step : steps) {
                const std::string call =
                    std::string(step.ends_with("shows") ? "show(" : "cancel(") + (isForServer ? "1)" : ")");
                all += step + ", ";
                isCovered |= step == "open";
                if (step == "open")
                    script("open('form.xhtml')");
                else if (step.starts_with("list") && isCovered)
                    script("openner.callFunction('" + call + "')");
                else
                    script(call);
                wait();
            }
            EXPECT_EQ(look(), expected(overForm)) << all;
            script("close()");
            wait();
            EXPECT_EQ(look(), expected(overList)) << all;
            script("close()");
            wait();
        }
}

// An app behind may be sending a form, which the user would send again; or it has left it to the one in front
// to end its box.
TEST_F(ProgressBox, OfAnAppBehindStaysWhateverTheOneInFrontEndsButHoldsNobody) {
    install("shop@acme", {{"order", "<body>order</body>"}});
    install("notes@acme", {{"a", "<body>a</body>"}});
    const std::string bar = "new ProgressBar()";
    const std::pair<std::string, std::string> kinds[] = {{bar + ".show(); ", bar + ".cancel()"},
                                                         {"showNetConnectView(); ", "closeNetConnectView()"}};
    for (const auto& [show, end] : kinds)
        for (const std::string& code : {end, show + end}) {
            open("shop@acme", "order");
            script(show);
            open("notes@acme", "a");
            script(code);
            script("close()");
            wait();
            EXPECT_TRUE(isThere()) << code;
            EXPECT_TRUE(tapCross()) << code;
            script("close()");
            wait();
        }
}

// Such as one that stores what the user has mistyped: it is told, and the script ends there.
TEST_F(ProgressBox, OfAScriptThatEndsSilentlyHoldsNobody) {
    install("notes@acme", {{"a", "<body>a</body>"}});
    open("notes@acme", "a");
    script("var bar = new ProgressBar(); bar.show(); util.getRegister().phone = '12-3'; bar.cancel()");
    wait();
    tap("OK");
    EXPECT_TRUE(tapCross());
    EXPECT_FALSE(isThere());
}

TEST_F(ProgressBox, ATimeOutEndsOnlyTheBoxThatItWasSetFor) {
    ProgressManager& box = *ProgressManager::getInstance();
    box.setTimeOutTime(2000, nullptr);
    box.show(true, nullptr);
    wait(1500);
    box.hiddenProgressDialog();
    box.show(true, nullptr);
    wait(1500);
    EXPECT_TRUE(isThere());
    box.showMessage("A tip");
    wait(1000);
    EXPECT_TRUE(isThere());
}

TEST_F(ProgressBox, WhatAPageSetsHoldsForItsOwnBoxes) {
    install("notes@acme", {{"a",
                            "<head><script>function work() { bar.timeout = 1000; bar.onTimeoutCallback = "
                            "function() {}; bar.show() }</script></head><body>a</body>"},
                           {"b", "<body>b</body>"}});
    open("notes@acme", "a");
    script("bar = new ProgressBar(); bar.timeout = 2000; bar.setMessage('first'); bar.show()");
    const auto form = request(5);
    report(form, ProgressStarted);
    script("bar.setMessage('second')");
    report(form, ProgressEnded);
    EXPECT_NE(texts().find("second"), std::string::npos) << texts();
    script("bar.cancel()");
    open("notes@acme", "b");
    script("bar = new ProgressBar(); bar.timeout = 5000; bar.show()");
    script("openner.callFunction('work()')");
    wait(3000);
    EXPECT_TRUE(isThere());
    wait(3000);
    EXPECT_FALSE(isThere());
}

TEST_F(ProgressBox, TheWheelTurnsOnlyWhileSomethingIsAwaited) {
    const auto hasWheel = [this] {
        wait(500);
        return std::ranges::any_of(screenViews(), [](const ScreenView& view) {
            return view.className == "UIActivityIndicatorView" && view.visible;
        });
    };
    ProgressManager::getInstance()->showMessage("The port is wrong");
    EXPECT_FALSE(hasWheel());
    report(request(5), ProgressStarted);
    EXPECT_TRUE(hasWheel());
}

TEST_F(ProgressBox, WhatFollowsSoonTakesThePlaceOfWhatItFollows) {
    const auto mine = request(5);
    report(mine, ProgressPackageData, 50, 200);
    wait(500);
    report(mine, ProgressEnded);
    wait(100);  // it is fading
    ProgressManager::getInstance()->showMessageWithImg("Installed");
    EXPECT_EQ(texts().find("25.00 ％"), std::string::npos) << texts();
    wait(1000);
    EXPECT_NE(texts().find("Installed"), std::string::npos) << texts();
    wait(1500);
    EXPECT_EQ(texts().find("Installed"), std::string::npos) << texts();
}

// Most pages end their box in the function for success, and give no other.
TEST_F(ProgressBox, OfAScriptHoldsNobodyWhenItsRequestHasEndedUnheard) {
    install("notes@acme",
            {{"a",
              "<head><script>function done() { new ProgressBar().cancel() }</script></head><body>"
              "<form id='f' action='http://x/f' method='post' success='done'/></body>"}});
    open("notes@acme", "a");
    script(
        "function ask(isSeen) { var r = new XMLHttpRequest(); r.isShowProgress = isSeen;"
        "r.onreadystatechange = function () { if (r.status == 200) done() };"
        "r.open('GET', 'http://x/a', true); r.send('') }");
    const struct {
        const char* request;
        bool isCancelled;  // by the user, or refused by the server
    } cases[] = {{"ask(false)", false},
                 {"ask(true)", true},
                 {"util.setRegister(util.getRegister(), done)", false},
                 {"new Ajax('http://x/a', 'get', '', done).send()", false},
                 {"new Ajax('http://x/a', 'get', '', done, done, '', true).send()", true},
                 {"document.getElementById('f').submit()", false},
                 {"document.getElementById('f').submit()", true},
                 {"open('http://x/a.xhtml')", false},
                 {"open('http://x/a.xhtml')", true},
                 {"new DirectAjax({url: direct, successFunction: done}).send()", false},
                 {"new DirectFormSubmit({url: direct, data: [], successFunction: done}).send()", true}};
    for (const auto& [request, isCancelled] : cases) {
        server.reset();
        server.addRule({.status = 503, .silent = isCancelled});
        script("var direct = '" + server.address() + "/a'; new ProgressBar().show(); " + request);
        EXPECT_TRUE(!isCancelled || tapCross()) << request;
        command(R"({"do":"settle","ms":5000})");
        wait();
        if (texts().find("OK") != std::string::npos) tap("OK");
        EXPECT_TRUE(isThere()) << request;
        EXPECT_TRUE(tapCross()) << request << isCancelled;
        EXPECT_FALSE(isThere()) << request;
    }
}

TEST_F(ProgressBox, IsntLeftBehindAPopUpThatCameMeanwhile) {
    install("notes@acme", {{"a", "<body>page</body>"},
                           {"pop", "<html type='pop' style='width:40;height:40'><body>pop</body></html>"}});
    open("notes@acme", "a");
    const auto colors = [] {
        std::string all;
        for (int y = 150; y < 350; y += 5) all += screenColor({120, double(y)});
        return all;
    };
    script("open('pop.xhtml', true, true)");
    wait();
    const std::string alone = colors();
    script("closeTopPage()");
    wait();
    script("new ProgressBar().show()");
    wait();
    EXPECT_NE(colors(), alone);
    script("open('pop.xhtml', true, true); setTimeout(() => new ProgressBar().cancel(), 900)");
    wait(3000);
    EXPECT_EQ(colors(), alone);
}

// Who hears nothing sends it once more, and the server has it twice.
TEST_F(ProgressBox, OfAFormThatHasBeenSentLeavesAWordBehind) {
    install("notes@acme", {{"a",
                            "<body><form id='f' action='http://x/f' method='post'>"
                            "<input type='hidden' name='how' value='yes'/></form>"
                            "<form id='search' action='http://x/s' method='get'/></body>"}});
    open("notes@acme", "a");
    const std::function<void()> ends[] = {[this] { EXPECT_TRUE(tapCross()); },
                                          [] { Http::getInstance()->resetNetworkInfo(true); }};
    for (const auto& end : ends) {
        server.reset();
        server.addRule({.when = {{"cmd", "FORMSUBMIT"}}, .silent = true});
        script("document.getElementById('f').submit()");
        const auto isSent = [](const HttpReqInfo& one) {
            const auto request = one.nativeRequest.lock();
            return one.requestType == RequestFormSubmit && request && request->hasSentAll();
        };
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return !Http::getInstance()->findRequest(isSent); }, 20));
        end();
        wait();
        EXPECT_NE(texts().find("It isn't certain"), std::string::npos) << texts();
        tap("OK");
    }
    server.addRule({.when = {{"cmd", "FORMSUBMIT"}}, .status = 503});
    script("document.getElementById('search').submit()");
    ASSERT_TRUE(RunLoop::main().runWhile([this] { return texts().find("OK") == std::string::npos; }, 20));
    EXPECT_EQ(texts().find("It isn't certain"), std::string::npos) << "a search: " << texts();
}

TEST_F(ProgressBox, OfAScriptThatForgetsItHoldsNobodyForEver) {
    install("notes@acme", {{"a", "<body>a</body>"}, {"b", "<body>b</body>"}});
    open("notes@acme", "a");
    script("new ProgressBar().show(); open('b.xhtml')");
    wait();
    script("close()");
    wait(30000);
    EXPECT_TRUE(isThere());
    EXPECT_FALSE(tapCross());
    wait(30000);
    EXPECT_TRUE(tapCross());
    EXPECT_FALSE(isThere());
}

TEST_F(ProgressBox, ItsButtonInterruptsTheRequest) {
    report(request(5), ProgressStarted);
    wait(500);
    std::string place;
    for (const ScreenView& view : screenViews())
        if (view.className == "UIButton" && view.frame.size.width == 24 && view.visible)
            place = "\"x\":" + std::to_string(view.frame.center().x) +
                    ",\"y\":" + std::to_string(view.frame.center().y);
    int interrupted = 0;
    EventManager::getInstance()->setObserver([&interrupted](const EventObj& event) {
        const auto* asked = dynamic_cast<const HttpReqEvent*>(&event);
        if (asked && asked->requestType == RequestInterrupt) interrupted = asked->refId;
    });
    command("{\"do\":\"tap\"," + place + "}");
    wait();
    EventManager::getInstance()->setObserver({});
    EXPECT_EQ(interrupted, 5);
    EXPECT_FALSE(isThere());  // the connection layer has ended it

    // A script's box after that goes too, and takes no other request along.
    request(6);
    ProgressManager::getInstance()->show(false, nullptr);
    wait(500);
    command("{\"do\":\"tap\"," + place + "}");
    wait();
    EXPECT_FALSE(isThere());
    EXPECT_TRUE(Http::getInstance()->getInfoByRequestID(6));
}

// Closing the box of a download only puts it away.
TEST_F(ProgressBox, OfADownloadComesBackWithTheNextTap) {
    const JRef<HttpReqInfo*> download = request(5);
    download->requestType = RequestDownload;
    download->downloadKey = newString("http://x/plan.pdf");
    EventManager::getInstance()->postEvent(
        ModuleLogic, new DownloadEvent(DownloadEvent::Purpose::Keep, newString("notes@acme"),
                                       newString("http://x/plan.pdf")));
    wait();
    EXPECT_TRUE(isThere());
}

TEST_F(ProgressBox, AnotherRequestIsLeftAloneByADownloadThatRestedUnderItsNumber) {
    const JRef<HttpReqInfo*> form = request(5);
    const JRef<String*> address = newString("http://x/film");
    DownLoadManager::getInstance()->downLoadNewFile(newString("film"), address)->number = 5;
    auto* link = new DownloadEvent(DownloadEvent::Purpose::Keep, newString("notes@acme"), address);
    link->background = true;
    EventManager::getInstance()->postEvent(ModuleLogic, link);
    wait();
    EXPECT_FALSE(form->background) << "the user wouldn't hear of its failure";
}
