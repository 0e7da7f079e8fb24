#include "platform/device/Modules.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/media/machine/MachineMedia.h"

MachineMedia* MachineMedia::shared() {
    QtLoopHost::install();
    static auto* const media =
        reinterpret_cast<decltype(&kestMachineMedia)>(functionOfModule("kestmedia", "kestMachineMedia"));
    return media ? media() : nullptr;
}
