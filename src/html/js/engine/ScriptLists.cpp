#include "html/js/engine/ScriptLists.h"

#include <js/Array.h>
#include <js/CompilationAndEvaluation.h>
#include <js/Object.h>
#include <js/SourceText.h>

#include <list>

#include "html/js/engine/ScriptBinder.h"

uint64_t ScriptLists::changes_ = 0;

namespace {

constexpr size_t FewElements = 16;  // are made anew as fast
constexpr size_t MostLists = 8;     // that a loop uses side by side

struct Known {
    ScriptLists::Question question;
    JS::PersistentRootedObject objects;  // an array that no script sees; its objects hold the native ones
    std::vector<const Object*> natives;
    uint64_t seenAt;
};

/// The one used last comes first.
std::list<Known>& known() {
    static auto* const lists = new std::list<Known>;  // never ends: the engine goes first
    return *lists;
}

Known* find(const ScriptLists::Question& question) {
    const auto found = std::ranges::find(known(), question, &Known::question);
    if (found == known().end()) return nullptr;
    known().splice(known().begin(), known(), found);
    return &known().front();
}

/// A list as the script's own: it reads the known one, and gets a copy once the script writes into it. Loops
/// ask for thousands, so one costs two small objects until then.
constexpr char Own[] = R"((() => {
    const own = (handler, list) => {
        const copy = list.slice();
        for (const name of Object.getOwnPropertyNames(Reflect))
            handler[name] = name == 'set' ? (_, key, value) => Reflect.set(copy, key, value)
                          : name == 'get' ? (_, key) => copy[key]
                                          : (_, ...rest) => Reflect[name](copy, ...rest);
        return copy;
    };
    const writes = {
        set(list, key, value) { return Reflect.set(own(this, list), key, value) },
        defineProperty(list, key, value) { return Reflect.defineProperty(own(this, list), key, value) },
        deleteProperty(list, key) { return Reflect.deleteProperty(own(this, list), key) }
    };
    return list => new Proxy(list, {__proto__: writes});
})())";

/// The function above in the page's own realm, made when it is first needed.
bool ownOf(JSContext* context, JS::HandleObject objects, JS::MutableHandleValue result) {
    JS::RootedObject global(context, JS::CurrentGlobalOrNull(context));
    JS::RootedValue function(context, JS::GetReservedSlot(global, ScriptBinder::ListSlot));
    if (!function.isObject()) {
        JS::SourceText<mozilla::Utf8Unit> source;
        if (!source.init(context, Own, sizeof Own - 1, JS::SourceOwnership::Borrowed) ||
            !JS::Evaluate(context, JS::CompileOptions(context), source, &function))
            return false;
        JS::SetReservedSlot(global, ScriptBinder::ListSlot, function);
    }
    JS::RootedValue list(context, JS::ObjectValue(*objects));
    return JS::Call(context, JS::UndefinedHandleValue, function, JS::HandleValueArray(list), result);
}

/// The native objects of a list; none when it holds anything else.
std::vector<const Object*> nativesOf(const ScriptValue& answer) {
    std::vector<const Object*> natives;
    const auto* elements = std::get_if<ScriptValue::List>(&answer.variant());
    if (!elements || elements->size() < FewElements) return natives;
    natives.reserve(elements->size());
    for (const ScriptValue& element : *elements) {
        const auto* instance = std::get_if<ScriptInstance>(&element.variant());
        if (!instance) return {};
        natives.push_back(instance->native.get());
    }
    return natives;
}

}  // namespace

bool ScriptLists::areGivenBy(const ScriptSignature& signature) {
    return signature.result.find("[]") != std::string_view::npos;
}

bool ScriptLists::findKnown(JSContext* context, const Question& question, JS::MutableHandleValue result) {
    const Known* list = find(question);
    return list && list->seenAt == changes_ && ownOf(context, list->objects, result);
}

bool ScriptLists::toScript(JSContext* context, const Question& question, const ScriptValue& answer,
                           JS::MutableHandleValue result) {
    std::vector<const Object*> natives = nativesOf(answer);
    if (natives.empty()) return ScriptBinder::toScript(context, answer, result);
    Known* list = find(question);
    if (!list || list->natives != natives) {
        if (!ScriptBinder::toScript(context, answer, result)) return false;
        if (list) known().pop_front();
        if (known().size() == MostLists) known().pop_back();
        known().push_front({question, {context, &result.toObject()}, std::move(natives), 0});
        list = &known().front();
    }
    list->seenAt = changes_;
    return ownOf(context, list->objects, result);
}

bool ScriptLists::mayChangeBy(std::string_view method) {
    return !method.starts_with("get");
}

bool ScriptLists::mayChangeBy(std::string_view className, std::string_view property) {
    constexpr std::string_view OfOneElement[] = {"checked", "selected", "value", "text", "disabled"};
    return className != "Style" && std::ranges::find(OfOneElement, property) == std::end(OfOneElement);
}

void ScriptLists::clear() {
    const auto ending = std::exchange(known(), {});  // what ends with them may ask again
}
