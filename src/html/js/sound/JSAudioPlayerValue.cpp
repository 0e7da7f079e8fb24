#include "html/js/sound/JSAudioPlayerValue.h"

#include <algorithm>

#include "html/PageGuests.h"
#include "html/PageLinks.h"
#include "view/device/sound/AudioManager.h"

namespace {

using Player = JSAudioPlayerValue;

AudioManager& audio() {
    return AudioManager::getInstance();
}

ScriptValue start(Player&, ScriptCall& call) {
    if (call.count() != 2 || !call.page()) return {};  // without its page it would never end
    const std::string path = cText(Utils::getAbsolutionPath(call[0].text(), call.page()));
    const bool plays = audio().StartPlay(path, call[1].boolean(true));
    PageGuests::add(call.page(), audio().sound(), [] { audio().StopPlay(); });
    return plays;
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
    .methods =
        {{"start(link, isLooping) -> boolean // player.start('res:bell.mp3', false). All pages and apps have "
          "one player, so this ends what it plays: for a short sound beside that take util.beep. The sound "
          "of an address comes without the platform's server, or not at all: if only that reaches it, call "
          "util.download first",
          start},
         {"isPlay() -> boolean", [](Player&) { return audio().isPlaying(); }},
         {"stop() -> boolean", [](Player&) { return audio().StopPlay(); }},
         {"seekTo(milliseconds) -> boolean // a paused sound goes on from there",
          withNumber<&AudioManager::seekTo>},
         {"pause() -> boolean", [](Player&) { return audio().pause(); }},
         {"resume() -> boolean", [](Player&) { return audio().resume(); }},
         {"getDuration() -> text // milliseconds",
          [](Player&) { return std::to_string(audio().getDuration()); }},
         {"getStatus() -> text // '0': stopped, '1': playing, '2': paused",
          [](Player&) { return std::to_string(audio().getStatus()); }},
         {"getCurrentPosition() -> number // milliseconds",
          [](Player&) { return audio().getCurrentPosition(); }},
         {"isLooping() -> boolean", [](Player&) { return audio().isLooping(); }},
         {"setVolume(volume) -> boolean // 0 to 10, for the sound that plays: call it after start",
          withNumber<&AudioManager::setVolume>},
         {"getVolume() -> number", [](Player&) { return audio().getVolume(); }},
         {"volumeUp() -> number", [](Player&) { return stepVolume(1); }},
         {"volumeDown() -> number", [](Player&) { return stepVolume(-1); }}},
};
