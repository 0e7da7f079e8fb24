#include "platform/device/Modules.h"
#include "platform/sound/codec/SoundCodec.h"

SoundCodec* SoundCodec::shared() {
    static auto* const codec =
        reinterpret_cast<decltype(&kestSoundCodec)>(functionOfModule("kestsound", "kestSoundCodec"));
    return codec ? codec() : nullptr;
}
