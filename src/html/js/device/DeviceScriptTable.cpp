// What scripts know of the device.
#include "html/js/ScriptTable.h"
#include "html/js/device/JSSangforInfoValue.h"
#include "html/js/device/JSSensorValue.h"

ScriptTable deviceScripts() {
    return {
        .classes =
            {
                &JSSensorValue::sensorClass_,
                &JSSangforInfoValue::sangforInfoClass_,
            },
    };
}
