// The screens of a page's record fields.

#include "Classes/Screens.h"
#include "Classes/voice/StartRecordView.h"
#include "Classes/voice/recordList.h"

Screens::Table voiceScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<StartRecordView>(ScreenId::Recorder),
        Screens::row<recordList>(ScreenId::RecordList),
    };
    return rows;
}
