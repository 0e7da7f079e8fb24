#include "html/js/sound/JSAudioPlayerValue.h"

#include <algorithm>

#include "html/PageLinks.h"
#include "view/device/sound/AudioManager.h"

namespace {

using Player = JSAudioPlayerValue;

AudioManager& audio() {
    return AudioManager::getInstance();
}

ScriptValue start(Player&, ScriptCall& call) {
    if (call.count() != 2) return {};
    const std::string path = cText(Utils::getAbsolutionPath(call[0].text(), call.page()));
    return audio().StartPlay(path, call[1].boolean(true));
}

template <bool (AudioManager::*Set)(int)>
bool withNumber(Player&, ScriptCall& call) {
    if (call.count() != 1) return false;
    const int number = call[0].integer(0);
    return (audio().*Set)(number);
}

int stepVolume(int step) {
    const int volume = std::clamp(audio().getVolume() + step, 0, AudioManager::FullVolume);
    audio().setVolume(volume);
    return volume;
}

}  // namespace

const ScriptClass JSAudioPlayerValue::audioPlayerClass_{
    .name = "AudioPlayer",
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "audioplayer"}},
    .methods = {{"start", 2, start},
                {"isPlay", 0, [](Player&) { return audio().isPlaying(); }},
                {"stop", 0, [](Player&) { return audio().StopPlay(); }},
                {"seekTo", 1, withNumber<&AudioManager::seekTo>},
                {"pause", 0, [](Player&) { return audio().pause(); }},
                {"resume", 0, [](Player&) { return audio().resume(); }},
                {"getDuration", 0, [](Player&) { return std::to_string(audio().getDuration()); }},
                {"getStatus", 0, [](Player&) { return std::to_string(audio().getStatus()); }},
                {"getCurrentPosition", 0, [](Player&) { return audio().getCurrentPosition(); }},
                {"isLooping", 0, [](Player&) { return audio().isLooping(); }},
                {"setVolume", 1, withNumber<&AudioManager::setVolume>},
                {"getVolume", 0, [](Player&) { return audio().getVolume(); }},
                {"volumeUp", 0, [](Player&) { return stepVolume(1); }},
                {"volumeDown", 0, [](Player&) { return stepVolume(-1); }}},
};
