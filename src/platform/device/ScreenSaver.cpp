#include "platform/device/ScreenSaver.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QGuiApplication>

namespace {

bool wanted = false;
uint32_t hold = 0;  // the screen saver's number for our request; 0: none

QDBusMessage request(const char* method) {
    return QDBusMessage::createMethodCall("org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                                          "org.freedesktop.ScreenSaver", method);
}

void letGo() {
    if (hold == 0) return;
    QDBusConnection::sessionBus().asyncCall(request("UnInhibit") << std::exchange(hold, 0));
}

}  // namespace

void keepScreenAwake(bool awake) {
    wanted = awake;
    if (!qGuiApp || QGuiApplication::platformName() == "offscreen") return;
    if (!awake) return letGo();
    const auto call = QDBusConnection::sessionBus().asyncCall(
        request("Inhibit") << QGuiApplication::applicationDisplayName() << QString("in use"));
    const auto watcher = new QDBusPendingCallWatcher(call);
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished, [watcher] {
        const QDBusPendingReply<uint32_t> reply = *watcher;
        watcher->deleteLater();
        letGo();
        if (reply.isValid()) hold = reply.value();
        if (!wanted) letGo();  // it changed its mind meanwhile
    });
}
