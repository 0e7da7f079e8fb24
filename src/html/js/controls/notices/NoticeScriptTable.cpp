// What scripts know of notices.
#include "html/js/ScriptTable.h"
#include "html/js/controls/notices/JSToastValue.h"

ScriptTable noticeScripts() {
    return {
        .classes = {&JSToastValue::toastClass_},
    };
}
