// The object that tells a page's functions what the server said of a registration.
#pragma once

#include "conn/RequestOwners.h"
#include "html/js/engine/ScriptValue.h"

class JSResponseInfoValue : public Object {
  public:
    static ScriptValue create(const RegistrationAnswer& answer);
    static const ScriptClass responseInfoClass_;

    RegistrationAnswer answer;
};
