// The desktop's location service, played by the test. It is only asked where there is a screen.
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusObjectPath>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QGuiApplication>
#include <chrono>
#include <csignal>

#include "platform/location/GeoClue.h"
#include "support/StorageRoot.h"

namespace {

/// Is switched off without a fix, and notes how exactly it is asked.
class Service : public QDBusVirtualObject {
  public:
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        if (call.arguments().value(1) == "RequestedAccuracyLevel")
            levels.push_back(call.arguments()[2].value<QDBusVariant>().variant().toInt());
        const QVariant path = QVariant::fromValue(QDBusObjectPath("/client"));
        if (call.member() == "Get")
            return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(path))));
        if (call.member() == "Start" && !age)
            return bus.send(call.createErrorReply(QDBusError::AccessDenied, "off"));
        const bool isAskedWhere = call.member() == "GetAll";
        const std::pair time(qulonglong(std::time(nullptr)) - age, qulonglong(0));
        const QVariantMap fix{{"Latitude", double(age)}, {"Timestamp", QVariant::fromValue(time)}};
        if (call.member() == "Start" || (isAskedWhere && std::exchange(age, NewAge) != NewAge))
            bus.send(
                QDBusMessage::createSignal("/client", "org.freedesktop.GeoClue2.Client", "LocationUpdated")
                << path << path);
        return bus.send(call.createReply(isAskedWhere ? QVariant(fix) : path));
    }
    static constexpr qulonglong NewAge = 3;
    std::vector<int> levels;
    qulonglong age = 0;  // of the fix that it tells first, in seconds; a new one follows
};

class LocationService : public StorageRoot {};

}  // namespace

TEST_F(LocationService, isAskedForWhatTheOneNeedsWhoWantsMostAndLooksAnew) {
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
    Service service;
    QDBusConnection bus = QDBusConnection::connectToBus(QString::fromStdString(address), "positions");
    bus.registerVirtualObject("/", &service, QDBusConnection::SubPath);
    ASSERT_TRUE(bus.registerService("org.freedesktop.GeoClue2"));

    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    qDBusRegisterMetaType<std::pair<qulonglong, qulonglong>>();
    service.age = 7200;
    std::vector<double> told;
    auto positions = std::make_unique<GeoClue>(
        0, [&](const CLLocation& fix) { told.push_back(fix.coordinate.latitude); }, [](CLError) {});
    while (told.empty() && std::chrono::steady_clock::now() < end) QCoreApplication::processEvents();
    EXPECT_EQ(told, std::vector{double(Service::NewAge)}) << "where it was two hours ago is no answer";
    positions.reset();
    service.age = 0;
    service.levels.clear();

    CLLocationManager page(kCLLocationAccuracyBest, 0), task(kCLLocationAccuracyHundredMeters, 0);
    page.startUpdatingLocation();
    while (service.levels.size() < 2 && std::chrono::steady_clock::now() < end) {
        QCoreApplication::processEvents();
        task.stopUpdatingLocation();
        task.startUpdatingLocation();  // asks anew once the service has refused
    }
    EXPECT_EQ(service.levels, (std::vector{8, 8}));
    QDBusConnection::disconnectFromBus("positions");
    kill(process, SIGTERM);
}
