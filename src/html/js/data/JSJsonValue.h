// JSON trees of the engine for page scripts: "Json" holds an object, "JsonArray" an array of objects. Values
// go in and come out as texts.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/json/JsonArray.h"

class JSJsonValue : public Object {
  public:
    explicit JSJsonValue(std::unique_ptr<JsonObject> json) : tree(std::move(json)) {}
    std::unique_ptr<JsonObject> tree;  // never missing
    static const ScriptClass jsonClass_;
};

class JSJsonArray : public JSJsonValue {
  public:
    using JSJsonValue::JSJsonValue;
    static const ScriptClass jsonArrayClass_;
};
