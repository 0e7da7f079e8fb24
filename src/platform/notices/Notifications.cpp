#include "platform/notices/Notifications.h"

#include <sys/random.h>

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalServer>
#include <QLocalSocket>
#include <algorithm>
#include <cstdio>
#include <deque>
#include <vector>

#include "platform/device/Headless.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/Toast.h"
#include "platform/loop/RunLoop.h"
#include "platform/services/SocketPath.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr size_t tokenLength = 32;
constexpr qint64 longestMessage = 64 << 10;
constexpr char BadgeKey[] = "PUSH BADGE";

std::deque<std::string>& waitingNotices() {
    static auto* const waiting = new std::deque<std::string>;
    return *waiting;
}

/// At the top, as a desktop has it: the middle is where pages show their own tips. More than there is room
/// for come one after the other, and all wait until somebody can see them.
void showWaiting() {
    constexpr size_t most = 4;
    static std::vector<std::weak_ptr<UIView>> shown;
    std::erase_if(shown, [](const auto& box) { return !box.lock() || !box.lock()->superview(); });
    const auto window = UIApplication::sharedApplication().keyWindow();
    // Below a long one the next would end under the screen.
    const auto isLow = [&window](const std::weak_ptr<UIView>& notice) {
        const auto box = notice.lock();
        return box && window &&
               box->frame().origin.y + box->frame().size.height > window->bounds().size.height / 2;
    };
    const bool isSeen = !UIApplication::sharedApplication().isOutOfSight();
    while (isSeen && !waitingNotices().empty() && shown.size() < most && std::ranges::none_of(shown, isLow)) {
        const std::string text = std::move(waitingNotices().front());
        waitingNotices().pop_front();
        shown.push_back(Toast::showInView(text, window, Toast::Place::Top));
    }
    if (!waitingNotices().empty()) RunLoop::main().callAfter(0.5, showWaiting);
}

void showInWindow(const std::string& text) {
    waitingNotices().push_back(text);
    if (waitingNotices().size() == 1) showWaiting();
}

void showOnDesktop(const UILocalNotification& notice) {
    // Without a bus the call would never be answered.
    if (isHeadless() || !QDBusConnection::sessionBus().isConnected()) return showInWindow(notice.alertBody);
    constexpr char service[] = "org.freedesktop.Notifications";
    const QString name =
        QString::fromStdString(NSBundle::mainBundle().objectForInfoDictionaryKey("CFBundleDisplayName"));
    QVariantMap hints;
    if (notice.playsSound) hints["sound-name"] = "message-new-instant";
    // The desktop reads markup in the body.
    const QString body = QString::fromStdString(notice.alertBody).toHtmlEscaped();
    const auto call = QDBusConnection::sessionBus().asyncCall(
        QDBusMessage::createMethodCall(service, "/org/freedesktop/Notifications", service, "Notify")
        << name << 0U << QString() << name << body << QStringList() << hints << -1);
    const auto watcher = new QDBusPendingCallWatcher(call);
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished, [watcher, text = notice.alertBody] {
        watcher->deleteLater();
        if (watcher->isError()) RunLoop::main().post([text] { showInWindow(text); });
    });
}

PropertyList toPropertyList(const QJsonValue& value) {
    if (value.isString()) return value.toString().toStdString();
    if (value.isBool()) return value.toBool();
    if (value.isDouble()) {
        const double number = value.toDouble();
        return number == double(int64_t(number)) ? PropertyList(int64_t(number)) : PropertyList(number);
    }
    if (value.isArray()) {
        PropertyList::Array items;
        for (const QJsonValue& item : value.toArray()) items.push_back(toPropertyList(item));
        return items;
    }
    if (!value.isObject()) return {};
    PropertyList::Dictionary entries;
    const QJsonObject object = value.toObject();
    for (auto it = object.begin(); it != object.end(); ++it)
        entries.emplace_back(it.key().toStdString(), toPropertyList(it.value()));
    return PropertyList::dictionary(std::move(entries));
}

/// The device's address for messages: made once, at random, and kept.
NSData deviceToken() {
    constexpr const char* key = "RemoteNotificationToken";
    NSData token = NSUserDefaults::standardUserDefaults().objectForKey(key).data();
    if (token.length() == tokenLength) return token;
    std::string random(tokenLength, '\0');
    if (getrandom(random.data(), random.size(), 0) != ssize_t(tokenLength)) return {};
    token = NSData(random);
    return NSUserDefaults::standardUserDefaults().setObject(token, key) ? token : NSData();
}

}  // namespace

struct Notifications::Socket {
    QLocalServer server;
};

Notifications::Notifications() : show_(showOnDesktop) {}
Notifications::~Notifications() = default;

Notifications& Notifications::shared() {
    static Notifications* notifications = new Notifications;
    return *notifications;
}

void Notifications::setShow(Show show) {
    show_ = show ? std::move(show) : showOnDesktop;
}

void Notifications::scheduleLocalNotification(const UILocalNotification& notice) {
    RunLoop::main().callAfter(notice.fireDate.timeIntervalSinceNow(), [this, notice] { show_(notice); });
}

void Notifications::forgetWaiting() {
    waitingNotices().clear();
}

int Notifications::badge() const {
    return int(NSUserDefaults::standardUserDefaults().objectForKey(BadgeKey).integer());
}

void Notifications::setBadge(int number) {
    if (badge() == number) return;
    NSUserDefaults::standardUserDefaults().setObject(number, BadgeKey);
    if (onBadge_) onBadge_(number);
}

void Notifications::setOnBadge(std::function<void(int)> changed) {
    onBadge_ = std::move(changed);
    onBadge_(badge());
}

void Notifications::registerForRemoteNotifications() {
    listen();
    RunLoop::main().post([] {
        const auto delegate = UIApplication::sharedApplication().delegate();
        if (!delegate) return;
        if (const NSData token = deviceToken())
            delegate->didRegisterForRemoteNotificationsWithDeviceToken(token);
        else
            delegate->didFailToRegisterForRemoteNotificationsWithError(NSLocalizedString("notices.notoken"));
    });
}

std::string Notifications::socketName() const {
    return socket_ ? socket_->server.fullServerName().toStdString() : std::string();
}

void Notifications::listen() {
    if (socket_ || !QCoreApplication::instance()) return;
    socket_ = std::make_unique<Socket>();
    QLocalServer& server = socket_->server;
    NSFileManager::createFolder(NSFileManager::documentsFolder());
    server.setSocketOptions(QLocalServer::UserAccessOption);
    // Clients with other documents are other devices.
    const QString name = QString::fromStdString(socketPath(NSFileManager::documentsFolder(), ".notices"));
    QLocalServer::removeServer(name);
    if (!server.listen(name)) return;
    QObject::connect(&server, &QLocalServer::newConnection, [this, &server] {
        QLocalSocket* sender = server.nextPendingConnection();
        sender->setReadBufferSize(longestMessage);
        QObject::connect(sender, &QLocalSocket::disconnected, [this, sender] {
            // Most programs write JSON without ending its line.
            if (sender->bytesAvailable() > 0) receiveJson(sender->readAll().toStdString());
            sender->deleteLater();
        });
        QObject::connect(sender, &QLocalSocket::readyRead, [this, sender] {
            while (sender->canReadLine()) receiveJson(sender->readLine().toStdString());
            if (sender->bytesAvailable() >= longestMessage) sender->abort();
        });
    });
}

void Notifications::stopListening() {
    socket_.reset();
}

bool Notifications::receiveJson(const std::string& json) {
    const PropertyList payload =
        toPropertyList(QJsonDocument::fromJson(QByteArray::fromStdString(json)).object());
    if (payload.entries().empty()) {
        std::fprintf(stderr, "A notification is left out: it is no JSON object on a line of its own\n");
        return false;
    }
    RunLoop::main().post([this, payload] { receive(payload); });
    return true;
}

void Notifications::receive(const PropertyList& payload) {
    const PropertyList &badge = payload["aps"]["badge"], &alert = payload["aps"]["alert"];
    if (badge.isNumber()) setBadge(int(badge.integer()));
    // Without a type it tells of messages, whose titles the user sees once they have been fetched.
    if (payload["type"].isText() && alert.isText() && !UIApplication::sharedApplication().isActive())
        scheduleLocalNotification({NSDate(), alert.text()});
    if (const auto delegate = UIApplication::sharedApplication().delegate())
        delegate->didReceiveRemoteNotification(payload);
}
