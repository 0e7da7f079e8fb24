#include "platform/media/Torch.h"

#include "platform/device/Headless.h"
#include "platform/media/Camera.h"
#include "platform/media/machine/MachineMedia.h"

namespace {
bool isSimulated = false, burns = false;
}

bool Torch::isOn() {
    return burns;
}

void Torch::setOn(bool on) {
    if (on == burns) return;
    if (isSimulated) {
        burns = on;
        return;
    }
    if (on && (isHeadless() || !Camera::isAvailable())) return;
    MachineMedia* const media = MachineMedia::shared();
    burns = media && media->switchTorch(on);
}

void Torch::simulate(bool simulated) {
    setOn(false);
    isSimulated = simulated;
}
