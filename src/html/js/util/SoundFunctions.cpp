// The functions of "util" that hand out the recorder and the player.
#include "html/js/sound/JSAudioPlayerValue.h"
#include "html/js/sound/JSRecordValue.h"
#include "html/js/util/UtilTables.h"

UtilTable soundFunctions() {
    return {
        {"getRecord", 1, [](ScriptCall&) { return JSRecordValue::recordClass_.of(new JSRecordValue); }},
        {"getAudioPlayer", 0,
         [](ScriptCall&) { return JSAudioPlayerValue::audioPlayerClass_.of(new JSAudioPlayerValue); }},
    };
}
