// The desktop's location service, played by the test. It is only asked where there is a screen.
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QGuiApplication>
#include <chrono>
#include <csignal>

#include "platform/location/CLLocationManager.h"
#include "support/StorageRoot.h"

namespace {

/// Is switched off, and notes how exactly it is asked.
class ServiceThatIsOff : public QDBusVirtualObject {
  public:
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        if (call.arguments().value(1) == "RequestedAccuracyLevel")
            levels.push_back(call.arguments()[2].value<QDBusVariant>().variant().toInt());
        return bus.send(call.member() == "Start"
                            ? call.createErrorReply(QDBusError::AccessDenied, "off")
                            : call.createReply(QVariant::fromValue(QDBusObjectPath("/client"))));
    }
    std::vector<int> levels;
};

class LocationService : public StorageRoot {};

}  // namespace

TEST_F(LocationService, isAskedForWhatTheOneNeedsWhoWantsMost) {
    const std::string address = "unix:path=" + root() + "/bus";
    FILE* daemon = popen(("dbus-daemon --session --fork --print-pid --address=" + address).c_str(), "r");
    int process = 0;
    ASSERT_EQ(fscanf(daemon, "%d", &process), 1);
    pclose(daemon);
    setenv("DBUS_SYSTEM_BUS_ADDRESS", address.c_str(), true);
    char name[] = "test", option[] = "-platform", platform[] = "minimal";
    char* arguments[] = {name, option, platform, nullptr};
    int count = 3;
    const QGuiApplication application(count, arguments);
    ServiceThatIsOff service;
    QDBusConnection bus = QDBusConnection::connectToBus(QString::fromStdString(address), "positions");
    bus.registerVirtualObject("/", &service, QDBusConnection::SubPath);
    ASSERT_TRUE(bus.registerService("org.freedesktop.GeoClue2"));

    CLLocationManager page(kCLLocationAccuracyBest, 0), task(kCLLocationAccuracyHundredMeters, 0);
    page.startUpdatingLocation();
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (service.levels.size() < 2 && std::chrono::steady_clock::now() < end) {
        QCoreApplication::processEvents();
        task.stopUpdatingLocation();
        task.startUpdatingLocation();  // asks anew once the service has refused
    }
    EXPECT_EQ(service.levels, (std::vector{8, 8}));
    QDBusConnection::disconnectFromBus("positions");
    kill(process, SIGTERM);
}
