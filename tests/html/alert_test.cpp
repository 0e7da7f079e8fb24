// Alerts: of scripts, and those that servers send as pages.
#include "conn/events/ConnentURLEvent.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "event/SubmitFormEvent.h"
#include "html/AlertPage.h"
#include "os/global/Global.h"
#include "platform/controls/EditorHost.h"
#include "platform/services/OtherPrograms.h"
#include "platform/views/Display.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

class Alerts : public RunningClient {
  public:
    /// Opens what a server might answer the page in front with.
    void answer(const std::string& attributes, const std::string& inside) {
        auto* page = new OpenPageEvent();
        page->appId = newString("notes@acme");
        page->isNewPage = true;
        page->referrerId = WinManagerModule::instance()->getActivePage()->uniqueId;
        page->content = newString("<html type=\"alert\"><body><alert " + attributes + ">" + inside +
                                  "</alert></body></html>");
        EventManager::postEvent(ModuleWindows, page);
        wait();
    }
};

TEST_F(Alerts, serversAskAndTheAnswerLeadsOn) {
    install("notes@acme", {{"index", "<body>first</body>"}, {"next", "<body>next</body>"}});
    start();
    open("notes@acme", "index");
    const std::string question =
        "<msg>Go\\non?</msg><nextaction href=\"res:page/next.xhtml\" target=\"_blank\"/>";
    answer("icontype=\"ASK\" title=\"Sure\"", question);
    EXPECT_EQ(texts(), "first | Sure | Go\non? | OK | Cancel");
    tap("Cancel");
    EXPECT_EQ(texts(), "first");
    answer("icontype=\"error\" title=\"Sure\"", question);
    EXPECT_EQ(texts(), "first | Sure | Go\non? | OK");
    tap("OK");
    EXPECT_EQ(texts(), "next");
    // Without a message there is nothing to ask.
    open("notes@acme", "index");
    answer("", "<nextaction href=\"script:ok\"/><nextaction href=\"res:page/next.xhtml\"/>");
    EXPECT_EQ(texts(), "next");
}

TEST_F(Alerts, canCloseThePageBelow) {
    install("notes@acme", {{"index", "<body>first</body>"},
                           {"form", "<body><form/><a href='script:savesettingadvanced'>form</a></body>"}});
    start();
    open("notes@acme", "index");
    const std::string close = "<nextaction href=\"script:close\"/>";
    for (const std::string& inside : {"<msg>Saved</msg>" + close, close, std::string()}) {
        open("notes@acme", "form");
        if (inside.empty())
            tap("form");
        else
            answer("", inside);
        wait();
        if (inside != close) tap("OK");
        EXPECT_EQ(texts(), "first") << inside;
    }
}

TEST_F(Alerts, leaveThePageAloneThatTheUserHasGoneOnTo) {
    install("notes@acme", {{"index", "<body>first</body>"},
                           {"asks", "<body>asks</body>"},
                           {"form", "<body>form</body>"},
                           {"next", "<body>next</body>"}});
    start();
    for (const std::string message : {"<msg>Saved</msg>", ""}) {
        for (const std::string action : {"script:close", "res:page/next.xhtml"}) {
            open("notes@acme", "index");
            open("notes@acme", "asks");
            auto* page = new OpenPageEvent();
            page->appId = newString("notes@acme");
            page->sourceModule = ModuleConnect;
            page->referrerId = WinManagerModule::instance()->getActivePage()->uniqueId;
            page->content = newString("<html type='alert'><body><alert>" + message + "<nextaction href='" +
                                      action + "' target='_self'/></alert></body></html>");
            open("notes@acme", "form");
            EventManager::getInstance()->postEvent(ModuleWindows, page);
            wait();
            if (!message.empty()) tap("OK");
            wait();
            if (texts() == "next") script("close()");
            wait();
            EXPECT_EQ(texts(), "form") << message << action;
        }
    }
}

TEST_F(Alerts, callTheFunctionsOfThePageThatTheyAnswer) {
    install("notes@acme", {{"index",
                            "<html id='first'><head><script>var heard = ''; function hear(word) { heard += "
                            "word }</script></head><body>first</body></html>"},
                           {"form", "<body>form</body>"}});
    start();
    open("notes@acme", "index");
    const std::string asker = WinManagerModule::instance()->getActivePage()->uniqueId->str();
    open("notes@acme", "form");
    for (const std::string message : {"<msg>Saved</msg>", ""}) {
        auto* page = new OpenPageEvent();
        page->appId = newString("notes@acme");
        page->isNewPage = true;
        page->referrerId = newString(asker);
        page->content = newString("<html type='alert'><body><alert>" + message +
                                  "<nextaction href='javascript:hear(1)'/></alert></body></html>");
        EventManager::getInstance()->postEvent(ModuleWindows, page);
        wait();
        if (!message.empty()) tap("OK");
    }
    EXPECT_EQ(script("openner.callFunction('eval(heard)')"), "11");
    script("close()");
    wait();
    answer("", "<msg>Saved</msg><nextaction href=\"javascript:hear(2)\"/>");
    tap("OK");
    EXPECT_EQ(script("heard"), "112");
    // All else is the message's own: it has the page as its opener, and closes only itself.
    for (const std::string action : {"openner.callFunction('hear(3)')",
                                     "util.getWindowById('first').callFunction('hear(4)')", "close()"}) {
        answer("", "<msg>Saved</msg><nextaction href=\"javascript:" + action + "\"/>");
        tap("OK");
    }
    EXPECT_EQ(script("heard"), "11234");
}

TEST_F(Alerts, ofServersStayUntilTheyAreReadAndArentThePageOnTopForWhatOkCalls) {
    install("notes@acme", {{"index", "<body>first</body>"}, {"form", "<body>form</body>"}});
    start();
    const struct {
        std::string code;
        bool isCalledByOk;
        std::string left;
    } cases[] = {{"util.execScript('script:refresh')", false, "form"},
                 {"util.execScript('script:close')", false, "first"},
                 {"closeTopPage()", true, "first"}};
    for (const auto& [code, isCalledByOk, left] : cases) {
        open("notes@acme", "index");
        open("notes@acme", "form");
        script("sent = function () { " + code + " }");
        if (!isCalledByOk) script("setTimeout(sent, 1000)");
        answer("", std::string("<msg>Refused</msg>") +
                       (isCalledByOk ? "<nextaction href='javascript:sent()'/>" : ""));
        wait(1500);
        tap("OK");
        wait();
        EXPECT_EQ(texts(), left) << code;
    }
}

// Also in answer to a form whose next page would take its place.
TEST_F(Alerts, ofServersLeaveWhatWasTyped) {
    install("notes@acme", {{"index", "<body>first</body>"}});
    start();
    open("notes@acme", "index");
    for (const char* button : {"Cancel", "OK"}) {
        auto* page = new OpenPageEvent();
        page->appId = newString("notes@acme");
        page->isNewPage = false;
        page->referrerId = WinManagerModule::instance()->getActivePage()->uniqueId;
        page->content = newString(
            "<html type='alert'><body><alert icontype='ask'><msg>Sure?</msg>"
            "</alert></body></html>");
        EventManager::getInstance()->postEvent(ModuleWindows, page);
        wait();
        tap(button);
        EXPECT_EQ(texts(), "first") << button;
    }
}

TEST_F(Alerts, eachQuestionCallsTheFunctionOfItsButtonOnce) {
    start();
    std::string heard;
    const auto question = [&heard](const std::string& name) {
        Utils::ask(
            newString(name + "?"), [&heard, name] { heard += name + ":yes "; },
            [&heard, name] { heard += name + ":no "; });
    };
    question("first");
    question("second");
    wait();
    tap("Cancel");
    EXPECT_EQ(heard, "first:no ");
    const JRef<AlertPage*> left = WinManagerModule::instance()->getPopPages().at<AlertPage*>(0);
    ASSERT_TRUE(left);
    for (int click = 0; click < 2; ++click)
        left->handleLinkOpen(new AttributeLink(newString("script:ok"), LinkTargetBlank), nullptr, false);
    wait();
    EXPECT_EQ(heard, "first:no second:yes ");
    EXPECT_TRUE(WinManagerModule::instance()->getPopPages().isEmpty());
}

TEST_F(Alerts, serversGetOnlyTemporaryFiles) {
    install("notes@acme", {{"index", "<body>first</body>"}});
    start();
    open("notes@acme", "index");
    std::string sent;
    EventManager::getInstance()->setObserver([&sent](const EventObj& event) {
        const auto* form = dynamic_cast<const SubmitFormEvent*>(&event);
        if (!form) return;
        for (const JRef<LinkerHashMap*>& map : {form->headers, form->params})
            for (int i = 0; i < map->size(); i++)
                sent += std::string(map->keyAt(i)->c_str()) + "=" + map->valueAt(i)->c_str() + "\n";
    });
    const std::string good = write("data/tmp/photo.jpg", "12345");
    const std::string secret = write("data/db/secret.db3", "secret");
    symlink(secret.c_str(), file("data/tmp/link").c_str());
    const auto hidden = [](const std::string& name, const std::string& value) {
        return "<input type=\"hidden\" name=\"" + name + "\" value=\"" + value + "\"/>";
    };
    answer("", hidden("a", "1") + hidden("photo", "tempfilepath:" + good) +
                   hidden("b", "tempfilepath:" + secret) +
                   hidden("c", "tempfilepath:" + file("data/tmp/../db/secret.db3")) +
                   hidden("d", "tempfilepath:" + file("data/tmp/link")) +
                   hidden("e", "tempfilepath:/etc/passwd") +
                   "<nextaction href=\"http://a.b/c\" method=\"POST\"/>");
    EXPECT_EQ(sent, "url=http://a.b/c\nenctype=1\nmethod=2\n#a=1\n@photo.filename=photo.jpg\n@photo.data=5=" +
                        good + "\n");
}

// With hidden values and without them.
TEST_F(Alerts, serversMeanTheirOwnAddresses) {
    install("notes@acme", {{"index", "<body>first</body>"}});
    start();
    open("notes@acme", "index");
    std::string asked;
    EventManager::getInstance()->setObserver([&asked](const EventObj& event) {
        const auto note = [&asked](const std::string& address, int64_t message,
                                   const JRef<String*>& channel) {
            asked += address + " for " + std::to_string(message) + channel->str() + "\n";
        };
        if (const auto* form = dynamic_cast<const SubmitFormEvent*>(&event))
            note(form->url->str(), form->pushId, form->pushText);
        if (const auto* link = dynamic_cast<const ConnentURLEvent*>(&event))
            note(link->params->get("url")->toString()->str(), link->pushIdentifier, link->channelId);
    });
    for (const char* values : {"<input type='hidden' name='a' value='1'/>", ""})
        for (const char* address : {"next.do", " /next.do", "\r\nHTTP://x/next.do "}) {
            auto* page = new OpenPageEvent();
            page->appId = newString("notes@acme");
            page->isNewPage = true;
            page->url = newString("http://a.b/shop/");
            page->pushId = 7;  // it answers the page of a message
            page->pushText = newString("news");
            page->content = newString("<html type='alert'><body><alert>" + std::string(values) +
                                      "<nextaction href='" + address + "'/></alert></body></html>");
            EventManager::getInstance()->postEvent(ModuleWindows, page);
            wait();
        }
    const std::string each =
        "http://a.b/shop/next.do for 7news\nhttp://a.b/next.do for 7news\nhttp://x/next.do for 7news\n";
    EXPECT_EQ(asked, each + each);
}

TEST_F(Alerts, theBoxFitsItsScreen) {
    struct Case {
        bool tablet;
        const char* text;
        RectExt box;
    };
    const std::string longText(3000, 'x');
    for (const Case& c :
         {Case{false, "short", {16, 162, 288, 136}}, Case{false, longText.c_str(), {16, 16, 288, 428}},
          Case{true, "short", {194, 434, 380, 136}}}) {
        LaunchArguments options;
        options.tablet = c.tablet;
        options.testFont = true;
        start(options);
        script(std::string("alert('") + c.text + "')");
        wait();
        const auto* alert = WinManagerModule::instance()->getPopPages().at<AlertPage*>(0);
        ASSERT_TRUE(alert);
        EXPECT_EQ(alert->rect, c.box) << alert->rect.y << " " << alert->rect.height;
        tap("OK");
        wait();
        EXPECT_TRUE(WinManagerModule::instance()->getPopPages().isEmpty());
    }
}

TEST_F(Alerts, theClientsDownloadPageOpensInTheBrowser) {
    start();
    const auto desktop = std::make_shared<RecordingPrograms>();
    OtherPrograms::shared().setBackend(desktop);
    Global::getGlobal()->getOaSetInfo()->upgradeUrl_ = newString("https://acme.example/client");
    answer("", "<msg>Too old</msg><nextaction href=\"https://acme.example/client\"/>");
    tap("OK");
    EXPECT_EQ(desktop->started.size(), 1u);
}

TEST_F(Alerts, returnAndEscapeAnswerWhatIsOnTop) {
    install("notes@acme",
            {{"index",
              R"xml(<html><head><title show="false"/></head><body><input id="word" type="text" value="a"/>
                <select id="s" title="Size"><option value="1">One</option>
                <option value="2">Two</option></select><div id="more" href="script:popmenu(m)">More</div>
                <div href="javascript:document.getElementById('d').show()">Box</div>
                <contextmenu id="m" showtype="menu"><option caption="Heart"/></contextmenu></body>
                <dialogset><dialog id="d" title="Inside"><input type="text" value="b"/></dialog></dialogset>
                </html>)xml"}});
    start();
    open("notes@acme", "index");
    std::string heard;
    const struct {
        const char* key;
        bool isQuestion;
        const char* answer;
    } cases[] = {{"Escape", true, "no"}, {"Return", false, "read"}, {"Escape", false, "read"}};
    for (const auto& [key, isQuestion, answer] : cases) {
        if (isQuestion)
            Utils::ask(
                newString("Sure?"), [&heard] { heard = "yes"; }, [&heard] { heard = "no"; });
        else
            Utils::showAlertTexts(AlertPlain, "common.tip", "core.nobrowser", [&heard] { heard = "read"; });
        wait();
        EXPECT_TRUE(Display::main().pressKey(key));
        EXPECT_TRUE(Display::main().pressKey(key)) << "the box still goes";
        wait();
        EXPECT_EQ(std::exchange(heard, ""), answer) << key;
    }
    // A list that popped up goes with Escape.
    for (const char* opener : {"One", "More", "Box"}) {
        const std::string page = texts();
        tap(opener);
        EXPECT_NE(texts(), page);
        EXPECT_TRUE(Display::main().pressKey("Escape"));
        wait();
        EXPECT_EQ(texts(), page);
        EXPECT_FALSE(Display::main().pressKey("Escape"));
    }
}

TEST_F(Alerts, thatComeWhileTheUserComposesAWordAreAnsweredByNoKey) {
    install("notes@acme",
            {{"index", R"xml(<html><head><title show="false"/></head><body><input/></body></html>)xml"}});
    start();
    open("notes@acme", "index");
    command(R"({"do":"tap","x":40,"y":40})");
    wait(2000);
    EditorHost::composeText("ni");
    script("alert('Fire drill')");
    wait(500);
    EXPECT_TRUE(Display::main().pressKey("Return"));
    wait(1000);
    EXPECT_NE(texts().find("Fire drill"), std::string::npos);
}

TEST_F(Alerts, thatComeWhileTheUserTypesTakeNeitherKeyNorCaret) {
    install("notes@acme", {{"index",
                            R"xml(<html><head><title show="false"/></head><body><input id="a"/>
                <textarea id="b" rows="2"/></body></html>)xml"}});
    start();
    open("notes@acme", "index");
    for (const auto& [id, isOfServer] : {std::pair("a", false), {"b", false}, {"a", true}, {"b", true}}) {
        SCOPED_TRACE(std::string(id) + (isOfServer ? ", of the server" : ""));
        script("document.getElementById('" + std::string(id) + "').value = ''");
        command(*id == 'a' ? R"({"do":"tap","x":40,"y":40})" : R"({"do":"tap","x":40,"y":90})");
        Display::main().typeText("on");
        if (isOfServer)
            answer("", "<msg>Fire drill</msg>");
        else
            script("alert('Fire drill')");
        wait(500);
        Display::main().typeText("e");
        EXPECT_TRUE(Display::main().pressKey("Return"));
        wait(1100);
        EXPECT_NE(texts().find("Fire drill"), std::string::npos);
        EXPECT_TRUE(Display::main().pressKey("Return"));
        wait(1000);
        EXPECT_EQ(texts().find("Fire drill"), std::string::npos);
        Display::main().typeText("ly");
        wait(20);
        EXPECT_EQ(script("document.getElementById('" + std::string(id) + "').value"), "only");
    }
}

TEST_F(Alerts, giveTheKeyboardBackAfterTheLastOfThem) {
    install("notes@acme", {{"index",
                            "<html><head><title show='false'/></head><body><input id='a' focus='true'/>"
                            "</body></html>"}});
    start();
    const auto closeLast = [this] {
        EXPECT_FALSE(UIResponder::firstResponder()) << "what is typed goes to a field behind it";
        tap("OK");
        wait(1000);
        Display::main().typeText("1");
        wait(20);
        EXPECT_EQ(script("document.getElementById('a').value"), "1");
    };
    for (const bool isServerFirst : {true, false}) {
        open("notes@acme", "index");
        script(isServerFirst ? "setTimeout(() => alert('Lunch'), 300)" : "alert('Lunch')");
        answer("", "<msg>Fire drill</msg>");
        wait(1000);
        tap("OK");
        wait(1000);
        closeLast();
    }
    script("alert('Saved'); open('index.xhtml', true)");
    wait(1000);
    closeLast();  // in the next page, which has opened its field meanwhile
}

TEST_F(Alerts, leaveTheCaretWhereItStood) {
    install("notes@acme", {{"index",
                            R"xml(<html><head><title show="false"/></head><body><input id="a" value="ADEF"/>
                <textarea id="b" rows="2" value="1&#10;ADEF&#10;3"/><eselect id="c" value="ADEF"/></body></html>)xml"}});
    start();
    open("notes@acme", "index");
    for (const std::string id : {"a", "b", "c"}) {
        SCOPED_TRACE(id);
        EXPECT_TRUE(Display::main().pressKey("Tab"));
        wait(100);
        EXPECT_TRUE(Display::main().pressKey(id == "b" ? "Up" : "Home"));
        EXPECT_TRUE(Display::main().pressKey("Home"));
        EXPECT_TRUE(Display::main().pressKey("Right"));
        EditorHost::composeText("b");
        const auto tell = [this](const std::string& text) {
            script("alert('" + text + "')");
            wait(1000);
            EXPECT_TRUE(Display::main().pressKey("Return"));
            wait(1000);
        };
        for (const char* news : {"Fire drill", "Over"}) tell(news);
        Display::main().typeText("c");
        wait(20);
        const std::string value = "document.getElementById('" + id + "').value";
        EXPECT_NE(script(value).find("AbcDEF"), std::string::npos);
        EXPECT_TRUE(Display::main().pressKey("SelectAll"));
        tell("Lunch");
        Display::main().typeText("15");
        wait(20);
        EXPECT_EQ(script(value), "15") << "what was selected still is";
    }
}

TEST_F(Alerts, giveTheKeyboardBackToAnyScreensField) {
    install("notes@acme", {{"index", "<body>first</body>"}});
    const std::vector<const char*> ways[] = {
        {"one = new Vcard(), one.name = 'Ann', util.addVcard(one), util.openSystemContact()", "Search"},
        {"util.openSystemContact()", "Add", "Family name"},
        {"util.startWifiServer()", "Settings", "Port"}};
    for (const auto& way : ways) {
        SCOPED_TRACE(way.back());
        start();
        feed("permissions", "true");
        open("notes@acme", "index");
        script(way.front());
        wait(1000);
        for (size_t step = 1; step < way.size(); ++step) tap(way[step]), wait(1000);
        EXPECT_TRUE(Display::main().typeText("123"));
        EXPECT_TRUE(Display::main().pressKey("Left"));
        for (const char* question : {"Fire drill", "Over"}) {
            script(std::string("alert('") + question + "')");
            wait(500);
            EXPECT_FALSE(Display::main().typeText("4"));
            wait(1100);  // who goes on typing answers nothing
            EXPECT_TRUE(Display::main().pressKey("Return"));
            wait(1000);
        }
        EXPECT_TRUE(Display::main().typeText("5"));
        EXPECT_NE(texts().find("1253"), std::string::npos) << texts();
    }
}

TEST_F(Alerts, ofAFieldThatIsLeftTakeTheKeyboardFromTheNextOneForAWhile) {
    install("notes@acme", {{"index",
                            R"xml(<html><head><title show="false"/></head><body>
                <input id="a" onchange="alert('Not a date')"/><input id="b"/></body></html>)xml"}});
    start();
    open("notes@acme", "index");
    command(R"({"do":"tap","x":40,"y":40})");
    Display::main().typeText("x");
    EXPECT_TRUE(Display::main().pressKey("Tab"));
    wait(500);
    Display::main().typeText("lost");
    wait(1200);
    EXPECT_NE(texts().find("Not a date"), std::string::npos);
    EXPECT_TRUE(Display::main().pressKey("Return"));
    wait(1000);
    Display::main().typeText("on");
    wait(20);
    EXPECT_EQ(script("document.getElementById('b').value"), "on");
}

TEST_F(Alerts, leaveTheKeyboardToTheFieldThatTheirAnswerHasChosen) {
    install("notes@acme", {{"index",
                            R"xml(<html><head><title show="false"/><script>
                function choose() { document.getElementById('a').setFocus(); }</script></head><body>
                <input id="a" onchange="ask()"/><input id="b"/></body></html>)xml"}});
    start();
    for (const std::string question : {"alert", "confirm"}) {
        open("notes@acme", "index");
        script("function ask() { " + question + "('A number, please', choose); }");
        command(R"({"do":"tap","x":40,"y":40})");
        Display::main().typeText("x");
        EXPECT_TRUE(Display::main().pressKey("Tab"));
        wait();
        tap("OK");
        wait();
        Display::main().typeText("12");
        wait(20);
        EXPECT_EQ(script("document.getElementById('a').value + '|' + document.getElementById('b').value"),
                  "x12|")
            << question;
        script("ask = function() {}");  // the edit ends with the page
    }
}

TEST_F(Alerts, dialogsWithoutButtonsCanBeLeftHoweverLargeTheyAre) {
    install("notes@acme",
            {{"index", R"xml(<html><head><title show="false"/></head><body>page</body><dialogset>
                <dialog id="large" style="height:500dp">Made for a tablet</dialog>
                <dialog id="full" style="width:100%;height:100%">Over all</dialog></dialogset></html>)xml"}});
    start();
    open("notes@acme", "index");
    const std::string page = texts();
    script("document.getElementById('large').show()");
    wait();
    EXPECT_NE(texts(), page);
    command(R"({"do":"tap","x":160,"y":26})");
    wait(1000);
    EXPECT_EQ(texts(), page);
    script("document.getElementById('full').show()");
    wait();
    EXPECT_NE(texts(), page);
    EXPECT_TRUE(Display::main().pressKey("Escape"));
    wait(1000);
    EXPECT_EQ(texts(), page);
}

TEST_F(Alerts, standInTheMiddleOfATurnedPageAlsoWithAnUprightScreenBelowIt) {
    install("notes@acme", {{"index", "<html><body>page</body></html>"}}, "<access land='true'/>");
    start();
    command(R"({"do":"rotate","to":"landscape"})");
    open("notes@acme", "index");
    script("open('script:godownload')");
    wait();
    open("notes@acme", "index");
    wait();
    script("alert('Lunch')");
    wait();
    const auto all = screenTexts();
    const auto told = std::ranges::find(all, "Lunch", &PaintedText::text);
    ASSERT_NE(told, all.end());
    EXPECT_NEAR(told->frame.center().x, 240, 2);
}

TEST_F(Alerts, whatEscapeHasTakenBackIsNotChosenByTheFingerThatStillLiesThere) {
    install(
        "notes@acme",
        {{"index",
          R"xml(<html><head><title show="false"/><script>var log = ''; function choose() { log += 'chosen'; }</script></head>
                <body><contextmenu id="m" showtype="menu"><option caption="Choose" onclick="choose()"/>
                </contextmenu><div id="a" href="script:popmenu(m)">Menu</div>
                <div href="javascript:document.getElementById('d').show()">Box</div></body>
                <dialogset><dialog id="d" oktext="Choose" okhref="javascript:choose()" canceltext="Keep"/>
                </dialogset></html>)xml"}});
    start();
    open("notes@acme", "index");
    const auto touch = [this](const char* phase, CGPoint at) {
        command(R"({"do":"touch","phase":")" + std::string(phase) + R"(","x":)" + std::to_string(at.x) +
                ",\"y\":" + std::to_string(at.y) + "}");
    };
    for (const char* opener : {"Menu", "Box"})
        for (const bool isTakenBack : {true, false}) {
            tap(opener);
            const auto all = screenTexts();
            const auto choice = std::ranges::find(all, "Choose", &PaintedText::text);
            ASSERT_NE(choice, all.end()) << opener;
            touch("down", choice->frame.center());
            EXPECT_TRUE(!isTakenBack || Display::main().pressKey("Escape"));
            wait(600);
            touch("up", choice->frame.center());
            wait();
            EXPECT_EQ(script("var was = log; log = ''; was"), isTakenBack ? "" : "chosen") << opener;
        }
}

TEST_F(Alerts, giveTheKeyboardBackOnlyToAFieldThatIsSeen) {
    install("notes@acme",
            {{"index", R"xml(<html><head><title show="false"/></head><body><input id="a"/></body>
                <dialogset><dialog id="d" title="Which?" canceltext="None"><input id="b" value="its own"/></dialog>
                </dialogset></html>)xml"}});
    start();
    feed("permissions", "true");
    for (const std::string shows : {"document.getElementById('d').show()", "util.selectCameraPhoto(null)"}) {
        open("notes@acme", "index");
        command(R"({"do":"tap","x":40,"y":40})");
        Display::main().typeText("on");
        script("confirm('Go on?', function() { " + shows + "; })");
        wait(2000);
        tap("OK");
        wait(2000);
        EXPECT_FALSE(Display::main().typeText("unseen")) << shows;
        EXPECT_EQ(script("document.getElementById('a').value"), "on") << shows;
        if (shows.starts_with("document")) {
            tap("its own");
            script("alert('Told')");
            wait();
            tap("OK");
            EXPECT_TRUE(Display::main().typeText("seen")) << "the dialog's own field";
            continue;
        }
        tap("Cancel");
        wait(1000);
        EXPECT_TRUE(Display::main().typeText("ly"));
    }
}
