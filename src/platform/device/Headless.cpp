#include "platform/device/Headless.h"

#include <QGuiApplication>

bool isHeadless() {
    return !qGuiApp || QGuiApplication::platformName() == "offscreen";
}
