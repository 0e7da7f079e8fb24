// "AudioPlayer", from util.getAudioPlayer(): plays a file or a web address on the client's one player.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSAudioPlayerValue : Object {
    /// An app behind another one leaves that its sound.
    static bool mayChangeSound(const HtmlPage* page);
    static const ScriptClass audioPlayerClass_;
};
