// What scripts construct to learn where the device is.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSPositionValues {
  public:
    /// The device's own position, and distances.
    static const ScriptClass gpsClass_;
    static const ScriptClass gpsElementClass_;
    /// The postal address of a position.
    static const ScriptClass locationClass_;
    /// Other platforms' clients ask a map service for the position. Here it always answers that it has none.
    static const ScriptClass baiduLocationClass_;
    static const ScriptClass cellIdInfoClass_;
};
