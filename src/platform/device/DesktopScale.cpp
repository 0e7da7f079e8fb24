#include "platform/device/DesktopScale.h"

#include <QGuiApplication>
#include <QScreen>

#include "platform/loop/RunLoop.h"

void followDesktopScale(const std::function<void()>& changed) {
    const auto later = [changed] {
        // Qt tells it before it has taken the new scale for all its windows, and the desktop needs a moment
        // to find out how much of another screen is free.
        for (const double wait : {0, 1}) RunLoop::main().callAfter(wait, changed);
    };
    const auto follow = [later](const QScreen* screen) {
        QObject::connect(screen, &QScreen::logicalDotsPerInchChanged, screen, later);
        QObject::connect(screen, &QScreen::geometryChanged, screen, later);
    };
    for (const QScreen* screen : QGuiApplication::screens()) follow(screen);
    QObject::connect(qGuiApp, &QGuiApplication::screenAdded, qGuiApp, follow);
    QObject::connect(qGuiApp, &QGuiApplication::screenRemoved, qGuiApp, later);
}
