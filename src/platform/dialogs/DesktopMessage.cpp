#include "platform/dialogs/DesktopMessage.h"

#include <QGuiApplication>
#include <QMessageBox>
#include <cstdlib>

#include "platform/loop/QtLoopHost.h"

void showDesktopMessage(const std::string& title, const std::string& text) {
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return;
    QtLoopHost::install();
    if (QGuiApplication::platformName() == "offscreen") return;
    QMessageBox::critical(nullptr, QString::fromStdString(title), QString::fromStdString(text));
}
