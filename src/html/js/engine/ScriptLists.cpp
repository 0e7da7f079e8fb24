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
    Known(JSContext* context, const ScriptLists::Question& question)
        : question(question), objects(context), list(context) {}

    ScriptLists::Question question;
    JS::PersistentRootedVector<JS::Value> objects;  // each holds its native one
    std::vector<const Object*> natives;
    JS::PersistentRootedObject list;  // the objects as an array that no script sees
    uint64_t seenAt = 0;
};

/// The one used last comes first.
std::list<Known>& allKnown() {
    static auto* const lists = new std::list<Known>;  // never ends: the engine goes first
    return *lists;
}

Known* find(const ScriptLists::Question& question) {
    const auto found = std::ranges::find(allKnown(), question, &Known::question);
    if (found == allKnown().end()) return nullptr;
    allKnown().splice(allKnown().begin(), allKnown(), found);
    return &allKnown().front();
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

/// Loops take one element after the other out of a list, or put them in: the others keep their objects.
bool renew(JSContext* context, Known& known, const ScriptValue::List& answer,
           const std::vector<const Object*>& natives) {
    const auto areSame = [](const Object* one, const Object* other) {
        return one == other || const_cast<Object*>(one)->equals(*other);
    };
    const size_t fewer = std::min(known.natives.size(), natives.size());
    size_t before = 0, behind = 0;
    while (before < fewer && areSame(known.natives[before], natives[before])) ++before;
    while (behind < fewer - before && areSame(known.natives.rbegin()[behind], natives.rbegin()[behind]))
        ++behind;
    const size_t end = natives.size() - behind;
    if (before == end && natives.size() == known.natives.size()) return true;

    JS::RootedValueVector objects(context);
    JS::RootedValue object(context);
    if (!objects.append(known.objects.begin(), before)) return false;
    for (size_t i = before; i != end; ++i)
        if (!ScriptBinder::toScript(context, answer[i], &object) || !objects.append(object)) return false;
    if (!objects.append(known.objects.end() - behind, behind)) return false;
    JSObject* list = JS::NewArrayObject(context, objects);
    if (!list) return false;

    known.list = list;
    known.objects.clear();
    known.natives.erase(known.natives.begin() + before, known.natives.end() - behind);
    known.natives.insert(known.natives.begin() + before, natives.begin() + before, natives.begin() + end);
    return known.objects.appendAll(objects);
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
    const Known* known = find(question);
    return known && known->seenAt == changes_ && ownOf(context, known->list, result);
}

bool ScriptLists::toScript(JSContext* context, const Question& question, const ScriptValue& answer,
                           JS::MutableHandleValue result) {
    const std::vector<const Object*> natives = nativesOf(answer);
    if (natives.empty()) return ScriptBinder::toScript(context, answer, result);
    Known* known = find(question);
    if (!known) {
        if (allKnown().size() == MostLists) allKnown().pop_back();
        known = &allKnown().emplace_front(context, question);
    }
    if (!renew(context, *known, std::get<ScriptValue::List>(answer.variant()), natives)) return false;
    known->seenAt = changes_;
    return ownOf(context, known->list, result);
}

bool ScriptLists::mayChangeBy(std::string_view method) {
    return !method.starts_with("get");
}

bool ScriptLists::mayChangeBy(std::string_view className, std::string_view property) {
    constexpr std::string_view OfOneElement[] = {"checked", "selected", "value", "text", "disabled"};
    return className != "Style" && std::ranges::find(OfOneElement, property) == std::end(OfOneElement);
}

void ScriptLists::clear() {
    const auto ending = std::exchange(allKnown(), {});  // what ends with them may ask again
}
