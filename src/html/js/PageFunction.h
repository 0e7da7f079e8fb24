// A function of a page's script in the form in which the connection layer calls it with an answer.
#pragma once

#include "conn/ScriptFunction.h"
#include "html/js/ScriptValue.h"

class PageFunction : public ScriptFunction {
  public:
    /// None when the value is no function.
    static JRef<ScriptFunction*> of(const ScriptObject& function);

    ScriptObject function;
    bool call(const JRef<Object*>& argument) override;
};
