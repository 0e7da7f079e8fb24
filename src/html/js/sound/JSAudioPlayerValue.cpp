#include "html/js/sound/JSAudioPlayerValue.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "html/PageLinks.h"
#include "view/device/sound/AudioManager.h"
#include "view/screens/ScreenUtils.h"

namespace {

using Player = JSAudioPlayerValue;

AudioManager& audio() {
    return AudioManager::getInstance();
}

template <bool (AudioManager::*Change)()>
bool change(Player&, ScriptCall& call) {
    return Player::mayChangeSound(call.page()) && (audio().*Change)();
}

ScriptValue start(Player&, ScriptCall& call) {
    if (call.count() != 2 || !call.page()) return {};  // without its page it would never end
    if (!Player::mayChangeSound(call.page())) return false;
    const std::string path = cText(Utils::getAbsolutionPath(call[0].text(), call.page()));
    const bool plays = audio().StartPlay(path, call[1].boolean(true), call.page()->appId);
    PageGuests::add(call.page(), audio().sound(), [] { audio().StopPlay(); });
    return plays;
}

template <bool (AudioManager::*Set)(int)>
bool withNumber(Player&, ScriptCall& call) {
    if (call.count() != 1 || !Player::mayChangeSound(call.page())) return false;
    const int number = call[0].integer(0);
    return (audio().*Set)(number);
}

template <int Step>
int stepVolume(Player&, ScriptCall& call) {
    if (!Player::mayChangeSound(call.page())) return audio().getVolume();
    const int volume = std::clamp(audio().getVolume() + Step, 0, AudioManager::FullVolume);
    audio().setVolume(volume);
    return volume;
}

}  // namespace

bool JSAudioPlayerValue::mayChangeSound(const HtmlPage* page) {
    return !page || Utils::isInFront(*page) || !audio().isSoundOfOther(page->appId);
}

const ScriptClass JSAudioPlayerValue::audioPlayerClass_{
    .name = "AudioPlayer",
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "audioplayer"}},
    .methods =
        {{"start(link, isLooping) -> boolean // a file or an address: player.start('res:bell.mp3', false)",
          start},
         {"isPlay() -> boolean", [](Player&) { return audio().isPlaying(); }},
         {"stop() -> boolean", change<&AudioManager::StopPlay>},
         {"seekTo(milliseconds) -> boolean", withNumber<&AudioManager::seekTo>},
         {"pause() -> boolean", change<&AudioManager::pause>},
         {"resume() -> boolean", change<&AudioManager::resume>},
         {"getDuration() -> text // milliseconds",
          [](Player&) { return std::to_string(audio().getDuration()); }},
         {"getStatus() -> text // '0': stopped, '1': playing, '2': paused",
          [](Player&) { return std::to_string(audio().getStatus()); }},
         {"getCurrentPosition() -> number // milliseconds",
          [](Player&) { return audio().getCurrentPosition(); }},
         {"isLooping() -> boolean", [](Player&) { return audio().isLooping(); }},
         {"setVolume(volume) -> boolean // 0 to 10", withNumber<&AudioManager::setVolume>},
         {"getVolume() -> number", [](Player&) { return audio().getVolume(); }},
         {"volumeUp() -> number", stepVolume<1>},
         {"volumeDown() -> number", stepVolume<-1>}},
};
