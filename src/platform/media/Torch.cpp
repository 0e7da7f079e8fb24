#include "platform/media/Torch.h"

#include <QCamera>
#include <QCoreApplication>
#include <QPointer>

#include "platform/media/Camera.h"
#include "platform/media/QtMedia.h"

namespace {
bool isSimulated = false, isSimulatedOn = false;
QPointer<QCamera> lit;  // the light burns as long as its camera runs
}  // namespace

bool Torch::isOn() {
    return isSimulated ? isSimulatedOn : !lit.isNull();
}

void Torch::setOn(bool on) {
    isSimulatedOn = isSimulated && on;
    if (isSimulated || on == isOn()) return;
    if (!on) return delete lit.data();
    if (isHeadless() || !Camera::isAvailable()) return;

    auto camera = std::make_unique<QCamera>(QCoreApplication::instance());
    if (!camera->isTorchModeSupported(QCamera::TorchOn)) return;
    camera->setTorchMode(QCamera::TorchOn);
    camera->start();
    lit = camera.release();
}

void Torch::simulate(bool simulated) {
    isSimulated = simulated;
    isSimulatedOn = false;
}
