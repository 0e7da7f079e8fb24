#include "platform/media/QtMedia.h"

#include <QByteArray>
#include <QGuiApplication>

#include "platform/loop/QtLoopHost.h"

void prepareQtMedia() {
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND")) qputenv("QT_MEDIA_BACKEND", QByteArray("ffmpeg"));
    QtLoopHost::install();
}

bool isHeadless() {
    return !qGuiApp || QGuiApplication::platformName() == "offscreen";
}
