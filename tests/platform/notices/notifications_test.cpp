#include "platform/notices/Notifications.h"

#include <gtest/gtest.h>

#include <QLocalSocket>
#include <filesystem>

#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "platform/loop/QtLoopHost.h"

namespace {

struct Delegate : UIApplicationDelegate {
    std::vector<std::string> tokens, alerts;
    void didRegisterForRemoteNotificationsWithDeviceToken(const NSData& token) override {
        tokens.emplace_back(token.view());
    }
    void didReceiveRemoteNotification(const PropertyList& payload) override {
        alerts.push_back(payload["aps"]["alert"].text());
    }
};

TEST(Notifications, TheDeviceKeepsItsTokenAndTakesMessages) {
    QtLoopHost::install();
    NSFileManager::setDocumentsFolder(NSFileManager::temporaryFolder() + "/kest-notices");
    const auto delegate = std::make_shared<Delegate>();
    UIApplication::sharedApplication().setDelegate(delegate);
    Notifications& notifications = Notifications::shared();
    RunLoop& loop = RunLoop::main();
    notifications.registerForRemoteNotificationTypes(7);
    notifications.registerForRemoteNotificationTypes(7);
    loop.runUntilIdle();
    ASSERT_EQ(delegate->tokens.size(), 2u);
    EXPECT_EQ(delegate->tokens[0].size(), 32u);
    EXPECT_EQ(delegate->tokens[0], delegate->tokens[1]);

    QLocalSocket sender;
    sender.connectToServer(QString::fromStdString(notifications.socketName()));
    sender.write("no json\n{\"aps\":{\"alert\":\"你好\",\"badge\":3}}\n");
    sender.flush();
    EXPECT_TRUE(loop.runWhile([&] { return delegate->alerts.empty(); }, 120));
    EXPECT_EQ(delegate->alerts, std::vector<std::string>{"你好"});
    EXPECT_EQ(UIApplication::sharedApplication().applicationIconBadgeNumber(), 3);
    UIApplication::sharedApplication().setDelegate(nullptr);
    NSFileManager::removeItem(NSFileManager::documentsFolder());
}

TEST(Notifications, TheDesktopShowsTheWordsAsTheyAre) {
    const std::string folder = NSFileManager::temporaryFolder() + "/kest-desktop", shown = folder + "/shown",
                      program = folder + "/notify-send", usual = getenv("PATH");
    NSFileManager::createFolder(folder);
    // It reads the escapes of C, as the real one does. The desktop takes what comes out for markup.
    NSFileManager::writeFile(program, "#!/bin/sh\nfor body; do :; done\nprintf %b \"$body\" >" + shown +
                                          ".part && mv " + shown + ".part " + shown + "\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    setenv("PATH", (folder + ":" + usual).c_str(), 1);
    Notifications::shared().scheduleLocalNotification({NSDate::date(), "C:\\new <Nord> & Söhne, 100 %"});
    RunLoop::main().runWhile([&] { return !NSFileManager::fileExistsAtPath(shown); }, 120);
    setenv("PATH", usual.c_str(), 1);
    EXPECT_EQ(NSFileManager::readFile(shown).view(), "C:\\new &lt;Nord&gt; &amp; Söhne, 100 %");
    NSFileManager::removeItem(folder);
}

TEST(Notifications, ALocalNoticeComesAtItsTime) {
    RunLoop& loop = RunLoop::main();
    loop.useManualClock();
    std::vector<std::string> shown;
    Notifications::shared().setShow(
        [&](const UILocalNotification& notice) { shown.push_back(notice.alertBody); });
    Notifications::shared().scheduleLocalNotification({NSDate::date().dateByAddingTimeInterval(0.5), "done"});
    loop.step(0.4);
    EXPECT_TRUE(shown.empty());
    loop.step(0.2);
    EXPECT_EQ(shown, std::vector<std::string>{"done"});
    Notifications::shared().setShow(nullptr);
}

}  // namespace
