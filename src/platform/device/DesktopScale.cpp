#include "platform/device/DesktopScale.h"

#include <QGuiApplication>
#include <QScreen>

#include "platform/loop/RunLoop.h"

void followDesktopScale(const std::function<void()>& changed) {
    const auto follow = [changed](const QScreen* screen) {
        // Qt tells it before it has taken the new scale for all its windows.
        QObject::connect(screen, &QScreen::logicalDotsPerInchChanged, screen,
                         [changed] { RunLoop::main().post(changed); });
    };
    for (const QScreen* screen : QGuiApplication::screens()) follow(screen);
    QObject::connect(qGuiApp, &QGuiApplication::screenAdded, qGuiApp, follow);
}
