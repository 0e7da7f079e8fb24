#include "platform/media/SystemSound.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QFileInfo>
#include <QUrl>

#include "platform/device/Headless.h"
#include "platform/media/machine/MachineMedia.h"

namespace {
std::function<void(const std::string&)> listening;
}

bool SystemSound::play(const std::string& path) {
    const QFileInfo file(QString::fromStdString(path));
    if (!file.isFile()) return false;
    if (listening) listening(path);
    if (listening || isHeadless()) return true;

    if (MachineMedia* const media = MachineMedia::shared())
        media->playOnce(QUrl::fromLocalFile(file.absoluteFilePath()));
    return true;
}

void SystemSound::vibrate() {
    if (listening) listening("vibration");
    if (listening || isHeadless()) return;
    // The service with which phones and tablets that run Linux give feedback; on a desktop nobody answers.
    QDBusMessage request = QDBusMessage::createMethodCall("org.sigxcpu.Feedback", "/org/sigxcpu/Feedback",
                                                          "org.sigxcpu.Feedback", "TriggerFeedback");
    const QVariantMap hints{{"profile", "quiet"}};
    constexpr int Once = -1;
    request << QCoreApplication::applicationName() << QString("message-new-instant") << hints << Once;
    QDBusConnection::sessionBus().send(request);
}

void SystemSound::setListener(std::function<void(const std::string&)> listener) {
    listening = std::move(listener);
}
