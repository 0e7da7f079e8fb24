#include "conn/DeviceActions.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/loop/RunLoop.h"
#include "support/RunningClient.h"

class DeviceAccess : public RunningClient {};

TEST_F(DeviceAccess, isAskedOnceForEachAppAndKind) {
    install("notes", {{"index", "<body>Notes</body>"}});
    start();
    Utils::setDeviceAccess(std::nullopt);
    const auto ask = [&](int kind, const char* answer) {
        if (answer) RunLoop::main().callAfter(1, [this, answer] { tap(answer); });
        return Utils::isDeviceAccessDo(kind, newString("notes"));
    };
    EXPECT_TRUE(ask(AccessContacts, "Allow"));
    EXPECT_TRUE(ask(AccessContacts, nullptr));
    EXPECT_TRUE(ask(AccessCamera, nullptr)) << "there is none to ask about";
    EXPECT_FALSE(ask(AccessAlbum, "Don’t allow"));
    EXPECT_FALSE(ask(AccessAlbum, nullptr));

    // As after the next start: only who refused is asked again.
    Utils::setDeviceAccess(std::nullopt);
    EXPECT_TRUE(ask(AccessContacts, nullptr));
    EXPECT_FALSE(ask(AccessAlbum, "Don’t allow"));

    // The answers go with the app.
    ASSERT_EQ(LogicManagerModule::instance()->srvManager().processRemoveScript(newString("notes")), 1);
    EXPECT_FALSE(ask(AccessContacts, "Don’t allow"));
    EXPECT_TRUE(ask(AccessAlbum, "Allow"));
}

TEST_F(DeviceAccess, oneAnswerIsEnoughWhenTimersAskMeanwhile) {
    install("notes", {{"index", "<body>Notes</body>"}});
    start();
    Utils::setDeviceAccess(std::nullopt);
    const auto ask = [] { return Utils::isDeviceAccessDo(AccessContacts, newString("notes")); };
    int questions = 0, heard = 0;
    for (const int second : {1, 2}) RunLoop::main().callAfter(second, [&] { heard += ask(); });
    for (const int second : {3, 5, 7})
        RunLoop::main().callAfter(second, [&] {
            if (paintedTexts().find("Allow") == std::string::npos) return;
            ++questions;
            tap("Allow");
        });
    EXPECT_TRUE(ask());
    wait(6000);
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(heard, 2) << "a map and a script may ask at once";
}

TEST_F(DeviceAccess, isNotHadByTheAnswerToAnotherAppOfThatName) {
    for (const std::string app : {"notes", "other"}) {
        install(app, {{"index", "<body>Notes</body>"}});
        write("apps/" + app + "/config.xml", "<config appname='Notes'><appid>" + app + "</appid></config>");
    }
    start();
    Utils::setDeviceAccess(std::nullopt);
    bool hasOther = true;
    RunLoop::main().callAfter(
        1, [&] { hasOther = Utils::isDeviceAccessDo(AccessContacts, newString("other")); });
    RunLoop::main().callAfter(3, [this] { tap("Allow"); });
    RunLoop::main().callAfter(5, [this] { tap("Don’t allow"); });
    EXPECT_TRUE(Utils::isDeviceAccessDo(AccessContacts, newString("notes")));
    EXPECT_FALSE(hasOther);
}

TEST_F(DeviceAccess, isNotAskedForOnceTheClientEnds) {
    install("notes",
            {{"index", R"xml(<html><head><script>function count() { util.getVcards(); }</script></head>
        <body onstop="count()">Notes</body></html>)xml"}});
    start();
    open("notes", "index");
    Utils::setDeviceAccess(std::nullopt);
    bool isAsked = false;
    const auto look = RunLoop::main().callAfter(1, [&isAsked] {
        isAsked = true;
        UIAlertView::dismissAll();
    });
    command(R"({"do":"quit"})");
    RunLoop::main().cancel(look);
    EXPECT_FALSE(isAsked) << "its window has gone, and it would wait for the answer";
}
