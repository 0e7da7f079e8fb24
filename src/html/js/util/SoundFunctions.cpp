// The functions of "util" that hand out the recorder and the player.
#include "html/js/sound/JSAudioPlayerValue.h"
#include "html/js/sound/JSRecordValue.h"
#include "html/js/util/UtilTables.h"

UtilTable soundFunctions() {
    return {
        {"getRecord(ignored...) -> Record",
         [](ScriptCall&) { return JSRecordValue::recordClass_.of(new JSRecordValue); }},
        {"getAudioPlayer() -> AudioPlayer",
         [](ScriptCall&) { return JSAudioPlayerValue::audioPlayerClass_.of(new JSAudioPlayerValue); }},
    };
}
