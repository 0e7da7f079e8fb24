// The "Date" of page scripts, which takes the place of the engine's standard one: local time to the second,
// made from texts of fixed length. The names with UTC mean local time too.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/base/DateTime.h"

class JSDateValue : public Object {
  public:
    JSDateValue() = default;
    explicit JSDateValue(const DateTime& moment) : date(moment) {}
    DateTime date;
    static const ScriptClass dateClass_;
};
