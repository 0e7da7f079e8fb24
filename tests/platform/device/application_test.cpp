#include "platform/device/UIApplication.h"

#include <gtest/gtest.h>

#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/RunLoop.h"

namespace {

struct Delegate : UIApplicationDelegate {
    std::vector<std::string> log;
    bool didFinishLaunchingWithOptions(const UILaunchOptions& options) override {
        log.push_back("launched " + options.remoteNotification["type"].text());
        return true;
    }
    void applicationWillResignActive() override { log.push_back("resigns"); }
    void applicationDidBecomeActive() override { log.push_back("active"); }
    void applicationDidEnterBackground() override { log.push_back("background"); }
    void applicationWillEnterForeground() override { log.push_back("foreground"); }
    void applicationWillTerminate() override { log.push_back("ends"); }
};

TEST(UIApplication, GoesThroughItsLifeInOrder) {
    RunLoop::main().useManualClock();
    UIApplication& application = UIApplication::sharedApplication();
    const auto delegate = std::make_shared<Delegate>();
    application.setDelegate(delegate);
    application.launch({PropertyList::dictionary({{"type", "notify"}}), {}});
    application.becomeActive();
    application.enterBackground();
    int expired = 0;
    const auto ended = application.beginBackgroundTask([&] { ++expired; });
    application.beginBackgroundTask([&] { ++expired; });
    EXPECT_NE(ended, UIBackgroundTaskInvalid);
    application.endBackgroundTask(ended);
    RunLoop::main().step(3600);
    EXPECT_EQ(expired, 1);
    application.enterForeground();
    application.terminate();
    EXPECT_EQ(delegate->log, (std::vector<std::string>{"launched notify", "active", "resigns", "background",
                                                       "foreground", "active", "resigns", "ends"}));
    application.setDelegate(nullptr);
}

}  // namespace
