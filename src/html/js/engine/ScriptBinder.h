// Turns the data of a ScriptClass into objects of the script engine, and values from one side to the other.
#pragma once

#include <jsapi.h>

#include <climits>

#include "html/js/engine/ScriptClass.h"

struct ScriptCall::Frame {
    JSContext* context;
    JS::CallArgs& arguments;
    JS::HandleObject self;
    const ScriptProperty* property = nullptr;
    int needed = INT_MAX;  // arguments from this one on may be left out
    bool failed = false;
};

namespace ScriptBinder {

/// The class of every page's global object, which carries the table of the window class itself.
const JSClass& globalClass();
/// Makes "[object NAME]" the text of the object and of all that inherit from it.
bool nameObjects(JSContext* context, JS::HandleObject holder, const char* name);
/// The native object behind a script object; null when it is none of ours or has none.
Object* nativeOf(JSObject* object);
void setNative(JSObject* object, Object* native);
/// A new object of a class; its native one is kept as long as it lives.
JSObject* newObject(JSContext* context, const ScriptClass& scriptClass, Object* native);
/// Defines a class's constructor on the global object.
bool defineConstructor(JSContext* context, JS::HandleObject global, const ScriptClass& scriptClass);

bool toScript(JSContext* context, const ScriptValue& value, JS::MutableHandleValue result);
ScriptValue fromScript(JSContext* context, JS::HandleValue value);

// Places of a global object's own data.
constexpr int NativeSlot = 0;      // the native object; the same in every object of ours
constexpr int KeptSlot = 1;        // what scripts wrote to properties without a reader; likewise
constexpr int ScriptSlot = 2;      // the page's JScript
constexpr int PrototypesSlot = 3;  // the prototypes made so far, by number of their class
constexpr int ListSlot = 4;        // of ScriptEngine::anchor() alone: the functions of ScriptLists

}  // namespace ScriptBinder
