// "Sensor" for page scripts: it takes whatever a mail would need and does nothing.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSSensorValue : public Object {
  public:
    static const ScriptClass sensorClass_;
};
