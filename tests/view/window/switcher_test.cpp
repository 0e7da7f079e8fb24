// The app switcher, which a page opens by a link.
#include "os/global/Global.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

namespace {

class Switcher : public RunningClient {
  protected:
    /// Two apps are open, "two" in front, and the switcher over them.
    void showSwitcher() {
        for (const std::string name : {"one", "two"}) {
            install(name + "@acme",
                    {{"index", "<body><a href='script:goswitchapp'>" + name + " asks</a></body>"}});
        }
        start();
        open("one@acme", "index");
        script("var mark = 'as it was left'");
        open("two@acme", "index");
        tap("two asks");
    }
    /// The first of that class that shows, after so many others.
    void tapView(const std::string& className, int skipped) {
        for (const ScreenView& view : screenViews()) {
            if (view.className != className || skipped-- > 0) continue;
            const CGPoint at{std::min(view.frame.center().x, 315.0), view.frame.center().y};
            command(R"({"do":"tap","x":)" + std::to_string(int(at.x)) +
                    ",\"y\":" + std::to_string(int(at.y)) + "}");
            return wait();
        }
        FAIL() << className;
    }
    static bool isOpen(const char* app) {
        return WinManagerModule::instance()->findWindow(newString(app)) != nullptr;
    }
};

TEST_F(Switcher, goesToAnAppAsItWasLeft) {
    showSwitcher();
    tapView("PadView", 1);
    EXPECT_EQ(texts(), "one asks");
    EXPECT_EQ(Global::getGlobal()->getCurrentAppId()->str(), "one@acme");
    EXPECT_EQ(script("mark"), "as it was left");
    EXPECT_TRUE(isOpen("two@acme"));
}

TEST_F(Switcher, closesAnApp) {
    showSwitcher();
    tapView("CloseRectView", 0);
    EXPECT_FALSE(isOpen("two@acme"));
    EXPECT_EQ(texts(), "one asks");
}

TEST_F(Switcher, startsAnInstalledAppFromItsPad) {
    install("aaa@acme", {{"index", "<body>started</body>"}});
    showSwitcher();
    command(R"({"do":"tap","x":80,"y":455})");  // all apps
    wait();
    command(R"({"do":"tap","x":53,"y":230})");  // the first app
    wait();
    EXPECT_EQ(texts(), "started");
}

TEST_F(Switcher, aLongNameOnItsPadShowsItsBeginning) {
    install("aaa@acme", {{"index", "<body/>"}},
            "<appname>abcdefghijklmnopqrstuvwxyzabcdefghijklmnopqrstuvwxyz</appname>");
    showSwitcher();
    command(R"({"do":"tap","x":80,"y":455})");  // all apps
    wait();
    EXPECT_TRUE(paintedTexts().starts_with("abc")) << paintedTexts();
}

TEST_F(Switcher, anAppThatLaySidewaysFitsAnUprightScreen) {
    install("wide@acme", {{"index", "<body><a href='script:goswitchapp'>switch</a></body>"}},
            "<access land=\"true\"/>");
    start();
    open("wide@acme", "index");
    command(R"({"do":"rotate","to":"landscape"})");
    wait();
    tap("switch");
    command(R"({"do":"rotate","to":"portrait"})");
    wait();
    tapView("CloseRectView", 0);
    EXPECT_FALSE(isOpen("wide@acme"));
}

}  // namespace
