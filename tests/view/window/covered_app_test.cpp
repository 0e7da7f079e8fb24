// An app that another one covers goes on: its timers run and its answers arrive. All they do stays its own.
#include "support/RunningClient.h"

#include "conn/AuthenticationManager.h"
#include "conn/Faults.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "html/js/engine/JScript.h"
#include "html/view/core/View.h"
#include "os/global/Global.h"
#include "os/graphics/Font.h"
#include "platform/net/ImageLoader.h"
#include "view/window/WinManagerModule.h"

namespace {

class CoveredApp : public RunningClient {
  protected:
    void SetUp() override {
        const std::string count = "<body onstart='this.starts = (this.starts || 0) + 1'>";
        install("low@acme",
                {{"index", count + "<div id='box'/></body>"},
                 {"next", "<html onpush='got'><head><title>low next</title></head><body/></html>"},
                 {"gone", "<body>low has no such page</body>"}},
                R"(<pagenoexist src="res:page/gone.xhtml"/><faultconfig src="res:faults.xml"/>)");
        install("top@acme", {{"index", count + "top</body>"}, {"next", "<body>top next</body>"}});
        for (const std::string app : {"low", "top"}) {
            write("apps/" + app + "@acme/note.txt", "of " + app);
            write("apps/" + app + "@acme/page/part.txt", "part of " + app);
        }
        write("apps/low@acme/faults.xml", "<f><fault><code>7</code></fault></f>");
        start();
        open("low@acme", "index");
        open("low@acme", "next");
        open("top@acme", "index");
        open("top@acme", "next");
    }
    static JRef<Window*> app(const char* id) {
        return WinManagerModule::instance()->findWindow(newString(id));
    }
    /// Runs in the covered app's page on top, as one of its timers would.
    static std::string below(const std::string& code) {
        const JRef<HtmlPage*> page = app("low@acme")->getActivePage();
        page->script->callFunction(newString("window.name = String(" + code + ")"));
        return page->getName()->str();
    }
    static std::string front() { return Global::getGlobal()->getCurrentAppId()->str(); }
};

}  // namespace

TEST_F(CoveredApp, asksForItsOwnThings) {
    script("setStringSession('key', 'top'); setArraySession('list', ['top'])");
    const struct {
        const char *code, *answer;
    } cases[] = {
        {"getTopTitle()", "low next"},
        {"getStringSession('key')", "null"},
        {"[setStringSession('key', 'low'), getStringSession('key')][1]", "low"},
        {"getArraySession('list').length", "0"},
        {"[clearStringSession(), getStringSession('key')][1]", "null"},
        {"util.readFile('res:note.txt')", "of low"},
        {"util.readFile('part.txt')", "part of low"},
        {"util.getAbsolutePath('res:note.txt').split('/').slice(-2)", "low@acme,note.txt"},
        {"util.getAppPath().split('/').pop()", "low@acme"},
        {"openner.document.getElementById('box').id", "box"},
    };
    for (const auto& one : cases) EXPECT_EQ(below(one.code), one.answer) << one.code;
    EXPECT_EQ(script("getStringSession('key') + getArraySession('list')"), "toptop");
}

TEST_F(CoveredApp, asksForPicturesInItsOwnName) {
    std::string asked, underWay;
    ImageLoader::setFetch([&](const std::string& address, const std::string& app, const std::string& key) {
        asked = app + ": " + address;
        underWay = key;
        return true;
    });
    below("openner.document.getElementById('box').innerHTML = \"<img src='http://h/a.png'/>\"");
    wait();
    EXPECT_EQ(asked, "low@acme: http://h/a.png");
    ImageLoader::completeImageFetch(underWay, {});
    ImageLoader::setFetch(nullptr);
}

TEST_F(CoveredApp, leavesTheOneInFrontAlone) {
    const std::string starts = script("openner.starts");
    const auto expectTopUntouched = [&](const char* after) {
        wait();
        EXPECT_EQ(front() + ": " + texts(), "top@acme: top next") << after;
        EXPECT_EQ(script("openner.starts"), starts) << after;
        EXPECT_EQ(app("top@acme")->pages->length(), 2) << after;
    };
    for (const char* code :
         {"alert('low')", "openData('<html type=\"pop\"><body>pop</body></html>', true, true)",
          "closeTopPage()", "close()"}) {
        below(code);
        wait();
        if (code[0] == 'a') tap("OK");
        expectTopUntouched(code);
    }
    EXPECT_EQ(app("low@acme")->pages->length(), 1);
    EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString("low@acme")));
    expectTopUntouched("closing the app");
    EXPECT_FALSE(app("low@acme"));
    script("close()");
    wait();
    EXPECT_EQ(texts(), "top");
}

TEST_F(CoveredApp, keepsItsRulesItsPushHandlerAndItsPageForMissingOnes) {
    const AuthenticationManager& rules = *AuthenticationManager::getInstance();
    EXPECT_TRUE(rules.getAttributeFromCode(newString("low@acme"), 7));
    EXPECT_FALSE(rules.getAttributeFromCode(newString("top@acme"), 7));
    EXPECT_TRUE(app("low@acme")->takesPushMessages());
    EXPECT_FALSE(app("top@acme")->takesPushMessages());
    below("open('nowhere.xhtml')");
    wait();
    EXPECT_EQ(front() + ": " + texts(), "top@acme: top next") << "what opens for an app stays in its window";
    WinManagerModule::instance()->switchToApp(newString("low@acme"));
    wait();
    EXPECT_EQ(texts(), "low has no such page");
    open("top@acme", "next");
    Utils::followNextAction(newString("res:page/order.xhtml?id=7"), newString("low@acme"));
    wait();
    EXPECT_EQ(front() + ": " + texts(), "low@acme: low has no such page") << "as from a message";
}

/// An old app's bare numbers are made for a narrower screen, and its texts are smaller.
TEST_F(CoveredApp, measuresInItsOwnUnits) {
    write("apps/old@acme/config.xml", "<config clientversion='3'><appid>old@acme</appid></config>");
    write("apps/old@acme/page/index.xhtml", "<html><body><div id='box'/></body></html>");
    open("old@acme", "index");
    const JRef<HtmlPage*> old = WinManagerModule::instance()->getActivePage();
    const auto measure = [&] {
        old->script->callFunction(newString(
            "document.getElementById('box').innerHTML = '<ediv id=\"e\" style=\"width:120\">text</ediv>'"));
        const JRef<View*> block = old->getElementById(newString("e"));
        const AppUnits::Use asWhenItIsPainted(old->units());
        return std::to_string(block->rect.width) + " " + std::to_string(block->textFont()->size);
    };
    const std::string inFront = measure();
    open("top@acme", "index");
    EXPECT_EQ(measure(), inFront);
    old->resetPageSize(480, 300, true);
    EXPECT_EQ(measure(), inFront);
    EXPECT_TRUE(Global::getGlobal()->isNewApp());
}

/// The list of downloads wears the theme of the app in front.
TEST_F(CoveredApp, getsItsThemeBack) {
    install("dark@acme", {{"index", "<body/>"}}, "<x/>");
    write("apps/dark@acme/config.xml",
          "<config theme='dark' clientversion='5'><appid>dark@acme</appid></config>");
    write("apps/dark@acme/theme/dark/cdf.xml", "<theme><download title-color='#222222'/></theme>");
    const auto titleColour = [] {
        return cText(Global::getGlobal()->getDownloadDicValueWithKey("title-color"));
    };
    open("dark@acme", "index");
    EXPECT_STREQ(titleColour(), "#222222");
    open("top@acme", "index");
    EXPECT_STREQ(titleColour(), "");
    EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(newString("top@acme")));
    wait();
    EXPECT_STREQ(titleColour(), "#222222");
}
