#include "platform/notices/Notifications.h"

#include <gtest/gtest.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QLocalSocket>
#include <csignal>

#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "platform/device/UIScreen.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/views/UIWindow.h"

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

/// The desktop's service, which shows them. It can be had on a bus of its own, and only where there is a
/// screen.
class Desktop : public QDBusVirtualObject {
  public:
    explicit Desktop(const std::string& address) {
        FILE* daemon = popen(("dbus-daemon --session --fork --print-pid --address=" + address).c_str(), "r");
        EXPECT_EQ(fscanf(daemon, "%d", &daemon_), 1);
        pclose(daemon);
        QDBusConnection bus = QDBusConnection::connectToBus(QString::fromStdString(address), "desktop");
        EXPECT_TRUE(bus.registerVirtualObject("/org/freedesktop/Notifications", this) &&
                    bus.registerService("org.freedesktop.Notifications"));
    }
    ~Desktop() override {
        QDBusConnection::disconnectFromBus("desktop");
        if (daemon_ > 0) kill(daemon_, SIGTERM);
    }
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        EXPECT_EQ(call.signature(), "susssasa{sv}i");
        shown = call.arguments().value(4).toString().toStdString();
        return bus.send(call.createReply(1U));
    }
    std::string shown;

  private:
    int daemon_ = 0;
};

class Notices : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        setenv("QT_QPA_PLATFORM", "minimal", 1);
        QtLoopHost::install();
    }
};

TEST_F(Notices, TheDeviceKeepsItsTokenAndTakesMessages) {
    NSFileManager::setDocumentsFolder(NSFileManager::temporaryFolder() + "/kest-notices");
    const auto delegate = std::make_shared<Delegate>();
    UIApplication::sharedApplication().setDelegate(delegate);
    Notifications& notifications = Notifications::shared();
    RunLoop& loop = RunLoop::main();
    notifications.registerForRemoteNotifications();
    notifications.registerForRemoteNotifications();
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
    QLocalSocket brief;  // gone before anybody has read it
    brief.connectToServer(QString::fromStdString(notifications.socketName()));
    brief.write("{\"aps\":{\"alert\":\"one\"}}\n{\"aps\":{\"alert\":\"without an end\"}}");
    brief.disconnectFromServer();
    loop.runWhile([&] { return delegate->alerts.size() < 3; }, 120);
    EXPECT_EQ(delegate->alerts, (std::vector<std::string>{"你好", "one", "without an end"}));
    UIApplication::sharedApplication().setDelegate(nullptr);
    NSFileManager::removeItem(NSFileManager::documentsFolder());
}

TEST_F(Notices, TheDesktopShowsTheWordsAsTheyAreOrElseTheClientDoes) {
    const std::string address = "unix:path=" + NSFileManager::temporaryFolder() + "/bus";
    setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    const auto window = std::make_shared<UIWindow>(UIScreen::mainScreen().bounds());
    window->makeKeyAndVisible();
    {
        Desktop desktop(address);
        Notifications::shared().scheduleLocalNotification({NSDate::date(), "C:\\new <Nord> & Söhne, 100 %"});
        RunLoop::main().runWhile([&] { return desktop.shown.empty(); }, 120);
        EXPECT_EQ(desktop.shown, "C:\\new &lt;Nord&gt; &amp; Söhne, 100 %") << "it reads markup";
        RunLoop::main().runUntilIdle();
        EXPECT_TRUE(window->subviews().empty());
    }
    const auto lock = std::make_shared<UIWindow>(UIScreen::mainScreen().bounds());
    lock->setWindowLevel(UIWindowLevelAlert + 1);
    lock->makeKeyAndVisible();
    Notifications::shared().scheduleLocalNotification({NSDate::date(), "Sold out"});
    EXPECT_FALSE(RunLoop::main().runWhile([&] { return window->subviews().empty(); }, 1));
    lock->close();
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return window->subviews().empty(); }, 120));
    window->close();
}

TEST_F(Notices, ALocalNoticeComesAtItsTime) {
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
