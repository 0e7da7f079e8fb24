#include "platform/device/DoubleClick.h"

#include <QGuiApplication>
#include <QStyleHints>

double doubleClickTime() {
    return QGuiApplication::styleHints()->mouseDoubleClickInterval() / 1000.0;
}
