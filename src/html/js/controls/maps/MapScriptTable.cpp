// What scripts know of maps.
#include "html/js/ScriptTable.h"
#include "html/js/controls/maps/JSMapRecords.h"
#include "html/js/controls/maps/JSMapValues.h"

ScriptTable mapScripts() {
    return {
        .controls = {{TagBaidumap, &JSBaiduMapValue::baiduMapClass_},
                     {TagGaodemap, &JSGaodeMapValue::gaodeMapClass_},
                     {TagGmap, &JSGmapValue::gmapClass_}},
        .classes = {&MapMark::scriptClass_, &JSGmapInfo::scriptClass_},
    };
}
