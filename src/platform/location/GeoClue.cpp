#include "platform/location/GeoClue.h"

#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusVariant>
#include <QTimer>

#include "platform/device/Headless.h"

namespace {

constexpr char Service[] = "org.freedesktop.GeoClue2";
constexpr char ManagerPath[] = "/org/freedesktop/GeoClue2/Manager";
constexpr char Manager[] = "org.freedesktop.GeoClue2.Manager";
constexpr char Client[] = "org.freedesktop.GeoClue2.Client";
constexpr char Location[] = "org.freedesktop.GeoClue2.Location";
constexpr char Properties[] = "org.freedesktop.DBus.Properties";
constexpr uint StreetLevel = 6;
constexpr uint ExactLevel = 8;
constexpr int PatienceMs = 120'000;      // the desktop may ask the user first
constexpr double OldestFix = 10;         // seconds
constexpr int TimeToLookMs = 4'000;      // less than a page waits for
constexpr double LowestAltitude = -1e5;  // the service says "not known" with the lowest of all numbers

QDBusConnection bus() {
    return QDBusConnection::systemBus();
}

QDBusMessage request(const QString& path, const char* interface, const char* method) {
    return QDBusMessage::createMethodCall(Service, path, interface, method);
}

}  // namespace

struct GeoClue::Session {
    double accuracy;
    std::function<void(const CLLocation&)> found;
    std::function<void(CLError)> failed;
    QString client;  // our object in the service; empty until it has answered
    bool hasFailed = false;
    std::optional<CLLocation> known;  // from before, while the service looks anew
    bool hasLooked = false;
    /// The bus delivers signals to slots only, and a timer has one. It also owns the calls under way.
    QTimer moved;

    void call(const QDBusMessage& message, CLError onFailure, std::function<void(const QVariant&)> then);
    void set(const char* property, const QVariant& value);
    void start();
    void readPosition();
    void take(const CLLocation& fix);
};

void GeoClue::Session::call(const QDBusMessage& message, CLError onFailure,
                            std::function<void(const QVariant&)> then) {
    const auto watcher = new QDBusPendingCallWatcher(bus().asyncCall(message, PatienceMs), &moved);
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished, [=, this] {
        watcher->deleteLater();
        if (!watcher->isError()) return then(watcher->reply().arguments().value(0));
        hasFailed = onFailure == CLErrorDenied;
        failed(onFailure);
    });
}

void GeoClue::Session::set(const char* property, const QVariant& value) {
    bus().send(request(client, Properties, "Set")
               << Client << property << QVariant::fromValue(QDBusVariant(value)));
}

void GeoClue::Session::start() {
    set("DesktopId", "kestclient");
    set("RequestedAccuracyLevel", accuracy < kCLLocationAccuracyHundredMeters ? ExactLevel : StreetLevel);
    moved.setSingleShot(true);
    QObject::connect(&moved, &QTimer::timeout, [this] { readPosition(); });
    bus().connect(Service, client, Client, "LocationUpdated", &moved, SLOT(start()));
    call(request(client, Client, "Start"), CLErrorDenied, [](const QVariant&) {});
}

void GeoClue::Session::readPosition() {
    const auto read = [this](const QVariant& answer) {
        const auto values = qdbus_cast<QVariantMap>(answer);
        const double altitude = values["Altitude"].toDouble();
        CLLocation fix{.coordinate = {values["Latitude"].toDouble(), values["Longitude"].toDouble()},
                       .altitude = altitude > LowestAltitude ? altitude : 0,
                       .horizontalAccuracy = values["Accuracy"].toDouble(),
                       .speed = values.value("Speed", -1).toDouble()};
        const auto time = qdbus_cast<std::pair<qulonglong, qulonglong>>(values["Timestamp"]);
        if (time.first) fix.measured = NSDate(double(time.first));
        take(fix);
    };
    call(request(client, Properties, "Get") << Client << "Location", CLErrorLocationUnknown,
         [this, read](const QVariant& answer) {
             const QString path = answer.value<QDBusVariant>().variant().value<QDBusObjectPath>().path();
             call(request(path, Properties, "GetAll") << Location, CLErrorLocationUnknown, read);
         });
}

/// At first the service tells what it knows, perhaps from another town. If it finds nothing newer the device
/// is still there: a place that it recognises keeps its old time.
void GeoClue::Session::take(const CLLocation& fix) {
    if (hasLooked || fix.measured.timeIntervalSinceNow() >= -OldestFix) {
        known.reset();
        return found(fix);
    }
    if (std::exchange(known, fix)) return;
    QTimer::singleShot(TimeToLookMs, &moved, [this] {
        hasLooked = true;
        if (!known) return;
        known->timestamp = NSDate::date();
        take(CLLocation(*known));
    });
}

bool GeoClue::isAvailable() {
    if (isHeadless()) return false;
    static const bool isInstalled = [] {
        const QDBusConnectionInterface* names = bus().interface();
        return names && (names->activatableServiceNames().value().contains(Service) ||
                         names->isServiceRegistered(Service).value());
    }();
    return isInstalled;
}

GeoClue::GeoClue(double accuracy, std::function<void(const CLLocation&)> found,
                 std::function<void(CLError)> failed)
    : session_(std::make_unique<Session>()) {
    session_->accuracy = accuracy;
    session_->found = std::move(found);
    session_->failed = std::move(failed);
    session_->call(request(ManagerPath, Manager, "CreateClient"), CLErrorDenied,
                   [this](const QVariant& path) {
                       session_->client = path.value<QDBusObjectPath>().path();
                       session_->start();
                   });
}

GeoClue::~GeoClue() {
    if (session_->client.isEmpty()) return;
    bus().send(request(session_->client, Client, "Stop"));
    bus().send(request(ManagerPath, Manager, "DeleteClient")
               << QVariant::fromValue(QDBusObjectPath(session_->client)));
}

bool GeoClue::serves(double accuracy) const {
    return !session_->hasFailed && session_->accuracy <= accuracy;
}
