// What a page has opened beside itself goes with it.
#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/KeyAnswers.h"
#include "support/RunningClient.h"
#include "view/device/sound/AudioManager.h"
#include "view/progress/ProgressManager.h"
#include "view/window/WinManagerModule.h"

class Guests : public RunningClient {
  public:
    void SetUp() override {
        install("notes@acme", {{"index", "<body>first</body>"}, {"asks", Asks}});
        install("chat@acme", {{"index", "<body>chat</body>"}});
        start();
        command(R"({"do":"picture","file":")" + file("seen.png") + "\"}");
        feed("camera", "\"" + file("seen.png") + "\"");
        feed("microphone", "440");
        feed("permissions", "true");
        open("notes@acme", "index");
    }
    /// Nothing but that page is there, and it can be used.
    static std::string seen() {
        const auto top = WinManagerModule::instance()->getTopViewControllerWithinAllChildsIncludeSelf();
        return texts() + (top->presentingViewController() ? " below a screen" : "");
    }
    static constexpr char Asks[] =
        "<html><head><title show='false'/><script>function hear() {}</script></head><body>second"
        "<object type='date' id='date' style='width:300dp;height:40dp'/><contextmenu id='menu' "
        "showtype='list'><option caption='Drop'/></contextmenu>"
        "<photoupload id='photos' style='height:40dp'/></body></html>";
    static constexpr char AsksForPhotos[] =
        "var photos = document.getElementById('photos');"
        "photos.openCameraUpload(true); photos.openCameraUpload(true)";
};

TEST_F(Guests, goWithTheirPage) {
    const std::pair<const char*, const char*> ways[] = {
        {"", "nothing"},
        {"Waiting", "showNetConnectView('Waiting')"},
        {"Sure?", "confirm('Sure?', hear, hear)"},
        {"2025", "new TimeWindow().startWindow()"},
        {"index.xhtml", "new FileChoice().start()"},
        {"There are no photos in the album.", "new ImageChoice().start()"},
        {"Cancel", "new CameraWindow().startCamera()"},
        {"", "new Decode().startDecode()"},
        {"Cancel", "util.selectCameraPhoto(hear)"},
        {"Drop", "document.getElementById('menu').open()"},
        {"Take a photo", AsksForPhotos},
        {"Busy", "var bar = new ProgressBar(); bar.setMessage('Busy'); bar.show()"},
    };
    for (const auto& [shown, code] : ways) {
        open("notes@acme", "asks");
        script("var nothing; setTimeout(close, 1500);" + std::string(code));
        wait(1200);
        EXPECT_NE((texts() + paintedTexts()).find(shown), std::string::npos) << code << texts();
        wait(2000);
        EXPECT_EQ(seen(), "first") << code;
        EXPECT_EQ(paintedTexts(), "first") << code;
    }
}

TEST_F(Guests, ofAnAppBehindWaitThere) {
    for (const auto& [shown, code] : {std::pair("Take a photo", AsksForPhotos),
                                      std::pair("App store", "util.openAdminSelectedAppUI()")}) {
        open("notes@acme", "asks");
        script("setTimeout(function() { " + std::string(code) + " }, 2000)");
        open("chat@acme", "index");
        wait(3000);
        EXPECT_EQ(paintedTexts(), "chat") << code;
        script("close()");
        wait();
        EXPECT_NE(paintedTexts().find(shown), std::string::npos) << code;
    }
}

TEST_F(Guests, aQuestionOfAPageThatLoadsComesWithIt) {
    std::string asks = Asks;
    install("notes@acme",
            {{"asks", asks.insert(asks.find("function hear"), std::string(AsksForPhotos) + ";")}});
    open("notes@acme", "asks");
    wait();
    EXPECT_NE(paintedTexts().find("Take a photo"), std::string::npos);
}

TEST_F(Guests, whatOnlyTellsIsReadToTheEnd) {
    open("notes@acme", "asks");
    script("alert('Saved'); close()");
    wait(2000);
    EXPECT_EQ(seen(), "first | Note | Saved | OK");
    tap("OK");
    EXPECT_EQ(seen(), "first");
}

TEST_F(Guests, aPanelToSignOnStaysOnTopWhenAnAlertHasBeenRead) {
    const std::string field = "<handsign id='sign' style='width:200dp;height:80dp'/>";
    install(
        "notes@acme",
        {{"popup",
          "<html type='pop' style='width:260dp;height:300dp'><head><title show='false'/><script/></head>"
          "<body>" +
              field + "</body></html>"},
         {"dialog",
          "<html><head><title show='false'/><script/></head><body>under</body><dialogset><dialog id='box' "
          "style='width:280dp;height:300dp'>" +
              field + "</dialog></dialogset></html>"}});
    const auto tick = [] { return screenColor({270, 380}); };
    for (const char* page : {"popup", "dialog"}) {
        open("notes@acme", page);
        script("var box = document.getElementById('box'); if (box) box.show()");
        wait();
        const std::string closed = tick();
        for (const ScreenView& view : screenViews())
            if (view.id == "sign")
                command("{\"do\":\"tap\",\"x\":" + std::to_string(view.frame.center().x) +
                        ",\"y\":" + std::to_string(view.frame.center().y) + "}");
        wait();
        const std::string signing = tick();
        EXPECT_NE(signing, closed) << page;
        script("alert('Sign, please')");
        wait();
        tap("OK");
        wait();
        EXPECT_EQ(tick(), signing) << page;
    }
}

TEST_F(Guests, keepWhatIsTypedFromTheWebPagesThatTheyCover) {
    install("notes@acme", {{"covered",
                            "<body><handsign prompt='Sign' style='height:40'/><a href='script:goswitchapp'>"
                            "Switch</a></body><menubar><menu text='More'><submenu text='Less'/></menu>"
                            "</menubar>"}});
    open("notes@acme", "covered");
    const std::pair<const char*, const char*> ways[] = {
        {"Sign", R"("x":160,"y":40)"}, {"Switch", R"("x":240,"y":455)"}, {"More", R"("x":160,"y":200)"}};
    for (const auto& [opens, closes] : ways) {
        tap(opens);
        wait();
        EXPECT_TRUE(KeyAnswers::keepsTyping()) << opens;
        command("{\"do\":\"tap\"," + std::string(closes) + "}");
        wait();
        EXPECT_FALSE(KeyAnswers::keepsTyping()) << opens;
    }
}

TEST_F(Guests, nothingOpensForAPageThatHasClosedMeanwhile) {
    feed("permissions", "null");
    for (const char* code : {"new CameraWindow().startCamera()", "util.getRecord().startRecord()"}) {
        open("notes@acme", "asks");
        RunLoop::main().callAfter(2, [this] { tap("Allow"); });
        script("setTimeout(close, 500); setTimeout(function() { " + std::string(code) + " }, 100)");
        wait(4000);
        EXPECT_EQ(seen(), "first") << code;
        EXPECT_FALSE(AudioManager::getInstance().isRecording()) << code;
    }
}

TEST_F(Guests, aPageMayAskAfterItHasClosedItselfAtTheEndOfAnEdit) {
    install("notes@acme",
            {{"edit",
              "<html><head><script>function changed() { closeTopPage(); util.getRecord().startRecord() }"
              "</script></head><body>form</body><dialogset><dialog id='box' oktext='Done' "
              "style='width:200px;height:200px'><input type='text' id='line' onchange='changed()'/>"
              "</dialog></dialogset></html>"}});
    feed("permissions", "null");
    open("notes@acme", "edit");
    script("document.getElementById('box').show(); document.getElementById('line').setFocus()");
    wait();
    command(R"({"do":"type","text":"a"})");
    bool isAsked = false;
    RunLoop::main().callAfter(2, [&] {
        isAsked = paintedTexts().find("Allow") != std::string::npos;
        tap("Allow");
    });
    tap("Done");
    wait(3000);
    EXPECT_TRUE(isAsked);
    EXPECT_EQ(seen(), "first");
}

TEST_F(Guests, aPageMayAskTheUserAsSoonAsItHasBeenDrawn) {
    install("notes@acme",
            {{"records",
              "<html><head><script>var records = 'not asked yet'</script></head>"
              "<body onloaded=\"records = util.getRecord().startRecord()\">memo</body></html>"}});
    feed("permissions", "null");
    std::string painted;
    RunLoop::main().callAfter(2, [&] {
        painted = paintedTexts();
        feed("permissions", "true");
        tap("Allow");
    });
    open("notes@acme", "records");
    wait(3000);
    EXPECT_NE(painted.find("Allow"), std::string::npos) << painted;
    EXPECT_EQ(script("records"), "true");
}

TEST_F(Guests, aRecordingAndASoundAreTheirPages) {
    AudioManager& audio = AudioManager::getInstance();
    open("notes@acme", "asks");
    script("util.getRecord().startRecord()");
    open("chat@acme", "index");
    script("util.getRecord().maxtime = 5; close()");
    wait();
    EXPECT_TRUE(audio.isRecording()) << "another app has closed";
    EXPECT_EQ(script("util.getRecord().maxtime"), "60");

    // Who records in another app gets a memo of his own, and the first one keeps what it has. Only what the
    // user has in front of him may take the microphone.
    wait(2000);
    script("setTimeout(function () { util.getRecord().startRecord() }, 2000)");
    open("chat@acme", "index");
    EXPECT_EQ(
        script("var r = util.getRecord(); r.stopRecord(); [r.isRecord(), r.startRecord(), r.isRecord()]"),
        "false,true,true");
    wait(2000);
    EXPECT_EQ(script("r.stopRecord(); [r.recordtime, r.value != '']"), "2,true");
    script("close()");
    wait();
    EXPECT_EQ(script("[util.getRecord().isRecord(), util.getRecord().value != '']"), "false,true");
    EXPECT_EQ(script("util.getRecord().startRecord()"), "true");
    script("close()");
    wait();
    EXPECT_FALSE(audio.isRecording());
}

TEST_F(Guests, aFailedScriptLetsTheUserCloseItsBox) {
    open("notes@acme", "asks");
    script("async function search() { new ProgressBar().show(); await null; missing() }");
    const std::pair<const char*, int> cases[] = {
        {"setTimeout(function() { new ProgressBar().show(); missing() }, 10)", 2},
        {"setTimeout(search, 10)", 0}};  // the user knows this error
    for (const auto& [code, alerts] : cases) {
        script(code);
        wait();
        for (int alert = 0; alert < alerts; ++alert) tap("OK");
        for (const ScreenView& view : screenViews())
            if (view.className == "UIButton" && view.frame.size.width == 24 && view.visible)
                command("{\"do\":\"tap\",\"x\":" + std::to_string(view.frame.center().x) +
                        ",\"y\":" + std::to_string(view.frame.center().y) + "}");
        wait();
        EXPECT_TRUE(ProgressManager::getInstance()->isShow()) << alerts;
    }
}
