#include "platform/device/MachineSleep.h"

#include <QAction>
#include <QDBusConnection>

void followMachineSleep(std::function<void(bool sleeps)> told) {
    // The bus delivers signals to slots only, and an action has one for this.
    static auto* const sleep = new QAction;
    sleep->setCheckable(true);
    QObject::connect(sleep, &QAction::toggled, std::move(told));
    QDBusConnection::systemBus().connect("org.freedesktop.login1", "/org/freedesktop/login1",
                                         "org.freedesktop.login1.Manager", "PrepareForSleep", sleep,
                                         SLOT(setChecked(bool)));
}
