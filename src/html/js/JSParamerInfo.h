// A name and a value in one script object. "ParameterInfo" objects hold what another program has handed over;
// "ParamerInfo" objects are made by scripts for themselves.
#pragma once

#include "html/js/ScriptClass.h"

class ParamerInfo : public Object {
  public:
    JRef<String*> key = new String;
    JRef<String*> value = new String;
};

class JSParamerInfo {
  public:
    static const ScriptClass paramerInfoClass_;
};

class JSParamerInfoValue {
  public:
    static const ScriptClass parameterInfoClass_;
};
