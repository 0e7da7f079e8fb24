#include "html/js/engine/ScriptValue.h"

#include <js/Object.h>
#include <js/PropertyAndElement.h>

#include "html/js/engine/ScriptBinder.h"
#include "html/js/engine/ScriptEngine.h"
#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "platform/base/Unicode.h"

ScriptObject::operator bool() const {
    return held_ && held_->script && held_->object;
}

bool ScriptObject::hasGone() const {
    return held_ && (!*this || held_->script->hasPageClosed());
}

JScript* ScriptObject::script() const {
    return held_ ? held_->script : nullptr;
}

bool ScriptObject::isFunction() const {
    return *this && JS::IsCallable(held_->object);
}

bool ScriptObject::operator==(const ScriptObject& other) const {
    if (!*this || !other) return !*this && !other;
    return held_->object.get() == other.held_->object.get();
}

void ScriptObject::keepWhile(std::function<bool()> isNeeded) {
    if (held_) held_->isNeeded = std::move(isNeeded);
}

static bool callFunction(const ScriptObject& function, const ScriptObject& self,
                         const std::vector<ScriptValue>& arguments, ScriptValue* result) {
    if (!function.isFunction()) return false;
    ScriptEngine::Run run(*function.script());
    JSContext* context = ScriptEngine::get().context();
    JS::RootedValueVector values(context);
    if (!values.resize(arguments.size())) return false;
    for (size_t i = 0; i < arguments.size(); i++) {
        if (!ScriptBinder::toScript(context, arguments[i], values[i])) return run.finish(false);
    }
    JS::RootedValue callee(context, JS::ObjectValue(*function.held()->object));
    JS::RootedObject on(context, self ? self.held()->object.get() : JS::CurrentGlobalOrNull(context));
    JS::RootedValue answer(context);
    if (!run.finish(JS_CallFunctionValue(context, on, callee, values, &answer))) return false;
    if (result) *result = ScriptBinder::fromScript(context, answer);
    return true;
}

bool ScriptObject::call() const {
    return call({});
}

bool ScriptObject::call(const std::vector<ScriptValue>& arguments, ScriptValue* result) const {
    return callFunction(*this, {}, arguments, result);
}

bool ScriptObject::callOn(const ScriptObject& self, const std::vector<ScriptValue>& arguments) const {
    return callFunction(*this, self, arguments, nullptr);
}

ScriptObject ScriptObject::function(const char* name) const {
    if (!*this) return {};
    ScriptEngine::Run run(*script());
    JSContext* context = ScriptEngine::get().context();
    JS::RootedObject object(context, held_->object);
    JS::RootedValue member(context);
    const std::u16string units = utf16FromUtf8(name);
    if (!run.finish(JS_GetUCProperty(context, object, units.data(), units.size(), &member)) ||
        !member.isObject())
        return {};
    const ScriptObject found = ScriptEngine::hold(&member.toObject());
    return found.isFunction() ? found : ScriptObject();
}

ScriptValue ScriptValue::texts(const ArrayList* list) {
    List texts;
    for (int i = 0; list && i < list->length(); i++) {
        const JRef<Object*> element = list->elementAt(i);
        if (auto* bytes = dynamic_cast<ByteStream*>(element.get())) {
            texts.emplace_back(std::string(bytes->c_str(), bytes->getLength()));
        } else if (auto* text = dynamic_cast<String*>(element.get())) {
            texts.emplace_back(text->str());
        }
    }
    return texts;
}

std::string ScriptValue::text() const {
    const auto* text = std::get_if<std::string>(&value_);
    return text ? *text : std::string();
}
