#include "html/js/engine/ScriptClass.h"

#include <js/Array.h>
#include <js/Conversions.h>
#include <js/Exception.h>
#include <js/Object.h>

#include <cmath>

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptBinder.h"
#include "html/js/engine/ScriptConversions.h"
#include "html/js/engine/ScriptEngine.h"
#include "html/js/engine/ScriptErrors.h"

static JS::HandleValue handle(const void* value) {
    return JS::HandleValue::fromMarkedLocation(static_cast<const JS::Value*>(value));
}

bool ScriptArgument::isUndefined() const {
    return handle(value_).isUndefined();
}
bool ScriptArgument::isNull() const {
    return handle(value_).isNull();
}
bool ScriptArgument::isBoolean() const {
    return handle(value_).isBoolean();
}
bool ScriptArgument::isNumber() const {
    return handle(value_).isNumber();
}
bool ScriptArgument::isString() const {
    return handle(value_).isString();
}
bool ScriptArgument::isObject() const {
    return handle(value_).isObject();
}

JRef<String*> ScriptArgument::text() const {
    if (isOptional_ && handle(value_).isNullOrUndefined()) return String::nullString();
    return Utils::jsvalToString(context_, handle(value_));
}
bool ScriptArgument::boolean(bool defaultValue) const {
    const bool value = Utils::jsvalToBool(context_, handle(value_), defaultValue);
    const bool isUnclear =
        isNumber() || (isString() && Utils::jsvalToBool(context_, handle(value_), !value) != value);
    if (isUnclear)
        noteScriptFault(std::string("true or false is needed, not a ") + (isNumber() ? "number" : "text"));
    return value;
}
int ScriptArgument::integer(int defaultValue) const {
    return Utils::jsvalToInt(context_, handle(value_), defaultValue);
}
bool ScriptArgument::truth() const {
    return JS::ToBoolean(handle(value_));
}
bool ScriptArgument::toNumber(double& number) const {
    double converted = 0;
    if (!JS::ToNumber(context_, handle(value_), &converted)) return JS_ClearPendingException(context_), false;
    number = converted;
    return true;
}
bool ScriptArgument::toInt32(int& number) const {
    double converted = 0;
    if (!toNumber(converted)) return false;
    number = JS::ToInt32(converted);
    return true;
}
bool ScriptArgument::isList() const {
    if (isObject()) {
        const JS::RootedObject object(context_, &handle(value_).toObject());
        bool isArray = false;
        return JS::IsArray(context_, object, &isArray) && isArray;
    }
    return isNull() || (isString() && !truth());
}
JRef<ArrayList*> ScriptArgument::texts() const {
    const JRef<ArrayList*> texts = Utils::jsvalToStringArrayList(context_, handle(value_));
    if (texts->isEmpty() && !isList()) noteScriptFault("A list is needed: write [\"a\"], not \"a\"");
    return texts;
}
JRef<String*> ScriptArgument::json() const {
    return Utils::jsonToString(context_, handle(value_));
}

ScriptObject ScriptArgument::object() const {
    const JS::HandleValue value = handle(value_);
    return value.isObject() ? ScriptEngine::hold(&value.toObject()) : ScriptObject();
}
ScriptObject ScriptArgument::function() const {
    const JS::HandleValue value = handle(value_);
    if (value.isObject() && JS::IsCallable(&value.toObject())) return object();
    if (truth())
        noteScriptFault("A function is needed" +
                        (isString() ? ", not \"" + text()->str() + "\"" : std::string()));
    return {};
}
ScriptValue ScriptArgument::value() const {
    return ScriptBinder::fromScript(context_, handle(value_));
}

Object* ScriptArgument::nativeObject() const {
    const JS::HandleValue value = handle(value_);
    return value.isObject() ? ScriptBinder::nativeOf(&value.toObject()) : nullptr;
}

void ScriptArgument::noteOther() {
    noteScriptFault("An object made by new is needed here, such as new Option()");
}

ScriptArgument ScriptCall::operator[](int index) const {
    // Missing arguments come as the engine's own undefined value.
    return {frame_.context, frame_.arguments.get(index).address(), index >= frame_.needed};
}

JRef<String*> ScriptCall::text(int index, int expectedCount) const {
    return count_ == expectedCount ? (*this)[index].text() : String::nullString();
}

JScript* ScriptCall::script() const {
    return ScriptEngine::scriptOf(JS::CurrentGlobalOrNull(frame_.context));
}

HtmlPage* ScriptCall::page() const {
    JScript* calling = script();
    return calling ? calling->getPage() : nullptr;
}

ScriptObject ScriptCall::self() const {
    return ScriptEngine::hold(frame_.self);
}

const ScriptProperty* ScriptCall::property() const {
    return frame_.property;
}

ScriptValue ScriptCall::fail(const char* message) {
    frame_.failed = true;
    if (message) {
        JS_ReportErrorUTF8(frame_.context, "%s", message);
    } else {
        JS_ClearPendingException(frame_.context);
    }
    return {};
}

HtmlPage* ScriptRow::pageOf(Object* native) {
    auto* ofPage = dynamic_cast<JSCtrlValue*>(native);
    return ofPage ? ofPage->getWindow() : nullptr;
}

void ScriptKeeper::visit(const ScriptObject& object) {
    if (object) {
        JS::TraceEdge(static_cast<JSTracer*>(tracer_), &object.held()->object, "kept by its native object");
    }
}

ScriptObject ScriptClass::objectOf(Object* native) {
    return ScriptEngine::hold(ScriptEngine::get().onlyObjectOf(native));
}

int JSVALTOINT(const ScriptArgument& value, int defaultValue) {
    double number = 0;
    const bool hasFraction = value.isNumber() && value.toNumber(number) && number != std::trunc(number);
    return hasFraction ? defaultValue : value.integer(defaultValue);
}
