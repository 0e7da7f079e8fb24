// The engine's own containers for page scripts. Numbers, booleans and texts are stored as texts; sizes and
// indexes come back as texts too.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/base/HashMap.h"

class JSHashMapValue : public Object {
  public:
    HashMap map;
    static const ScriptClass hashMapClass_;
};

class JSArrayListValue : public Object {
  public:
    ArrayList list;
    static const ScriptClass arrayListClass_;
};
