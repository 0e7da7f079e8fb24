// "AudioPlayer", from util.getAudioPlayer(): plays a file or a web address on the client's one player.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSAudioPlayerValue : Object {
    static const ScriptClass audioPlayerClass_;
};
