// The functions that a script hands to an alert, a download or another job, to be called with its outcome.
#pragma once

#include "html/js/JScript.h"
#include "html/js/ScriptValue.h"

class JsCallBack : public Object {
  public:
    ~JsCallBack() override;

    ScriptFunction okFunction;
    ScriptFunction cancelFunction;
    WeakRef<JScript> script;  // of the page that both functions belong to
    JRef<Object*> payload;    // kept alive for the creator, such as the record of a download
};
