// What scripts know of the device.
#include "html/js/ScriptTable.h"
#include "html/js/device/JSPositionValues.h"
#include "html/js/device/JSSangforInfoValue.h"
#include "html/js/device/JSSensorValue.h"

ScriptTable deviceScripts() {
    return {
        .controls = {{TagGps, &JSPositionValues::gpsElementClass_}},
        .classes =
            {
                &JSPositionValues::baiduLocationClass_,
                &JSPositionValues::cellIdInfoClass_,
                &JSPositionValues::gpsClass_,
                &JSPositionValues::locationClass_,
                &JSSensorValue::sensorClass_,
                &JSSangforInfoValue::sangforInfoClass_,
            },
    };
}
