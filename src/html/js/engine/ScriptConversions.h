// The rules by which script values become texts, booleans and numbers of the client, and back. Script
// classes use them through ScriptArgument and ScriptValue.
#pragma once

#include <jsapi.h>

#include "os/base/ArrayList.h"
#include "os/base/String.h"

namespace Utils {

/// A new script string. A missing text gives the empty one; bytes that are no UTF-8 are replaced.
bool stringToJsval(JSContext* context, std::string_view text, JS::MutableHandleValue result);
/// The script's own text of a value, up to a zero character. Empty when the script's conversion fails.
JRef<String*> jsvalToString(JSContext* context, JS::HandleValue value);
/// The elements of an array (or of anything with a length) as ByteStreams; else an empty list.
JRef<ArrayList*> jsvalToStringArrayList(JSContext* context, JS::HandleValue value);
/// A boolean, or the texts "true" and "false" in any case; all others give the default.
bool jsvalToBool(JSContext* context, JS::HandleValue value, bool defaultValue);
/// A number cut toward zero, or a text of digits; all others give the default.
int jsvalToInt(JSContext* context, JS::HandleValue value, int defaultValue);
/// The value as JSON text; empty when it has none.
JRef<String*> jsonToString(JSContext* context, JS::HandleValue value);
/// The value that a JSON text describes; undefined when it can't be read.
bool stringToJson(JSContext* context, const std::string& text, JS::MutableHandleValue result);

}  // namespace Utils
