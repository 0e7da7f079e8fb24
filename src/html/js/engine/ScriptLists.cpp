#include "html/js/engine/ScriptLists.h"

#include <js/Array.h>
#include <js/CompilationAndEvaluation.h>
#include <js/Object.h>
#include <js/SourceText.h>

#include <list>

#include "html/js/engine/ScriptBinder.h"
#include "html/js/engine/ScriptElements.h"

uint64_t ScriptLists::changes_ = 0;

namespace {

constexpr size_t FewElements = 16;  // are made anew as fast
constexpr size_t MostLists = 8;     // that a loop uses side by side

struct Known {
    Known(JSContext* context, const ScriptLists::Question& question) : question(question), state(context) {}

    ScriptLists::Question question;
    ScriptElements::Natives natives;   // held by the script objects in the list, or else
    std::vector<JRef<Object*>> held;   // here: no other one may get the address of one that has gone
    std::vector<std::string> texts;    // where it is a list of texts
    const Object* owner = nullptr;     // likewise
    JS::PersistentRootedObject state;  // what the functions below know of the list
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

/// The list is one array that no script sees, and that follows what comes and goes. Each answer is a proxy
/// that gives one element of it. When a script does anything else with it, or has held it over a change, it
/// gets a copy of its own, and is as good as a plain array from then on. Loops ask for thousands, so one
/// costs three small objects until then. A page may have a "Proxy" of its own: the engine's are handed in.
constexpr char Functions[] = R"(((Proxy, Reflect) => {
    const own = (handler, target) => {
        let state = Reflect.getPrototypeOf(handler);
        const copy = state.list.slice(), changes = [];
        while (state = state.next) changes.push(state);
        while (changes.length) {
            const {at, added, removed} = changes.pop();
            copy.splice(at, added, ...removed);
        }
        target.push(...copy);
        Reflect.setPrototypeOf(handler, null);
    };
    const traps = {__proto__: null};
    for (const name of Reflect.ownKeys(Reflect))
        traps[name] = function(target, ...rest) { own(this, target); return Reflect[name](target, ...rest); };
    traps.get = function(target, key) {
        if (this.next || this.isRead) {
            own(this, target);
            return target[key];
        }
        this.isRead = true;
        return this.list[key];
    };
    const answer = state => new Proxy([], {__proto__: state});
    answer.begin = list => ({__proto__: traps, list});
    answer.change = (state, at, count, added) => {
        const removed = state.list.splice(at, count, ...added);
        return state.next = {__proto__: traps, list: state.list, at, added: added.length, removed};
    };
    return answer;
}))";

/// The functions above in the page's own realm, made when they are first needed.
bool functions(JSContext* context, JS::MutableHandleValue result) {
    JS::RootedObject global(context, JS::CurrentGlobalOrNull(context));
    result.set(JS::GetReservedSlot(global, ScriptBinder::ListSlot));
    if (result.isObject()) return true;
    JS::SourceText<mozilla::Utf8Unit> source;
    JS::RootedValue make(context);
    JS::RootedObject proxy(context), reflect(context);
    if (!source.init(context, Functions, sizeof Functions - 1, JS::SourceOwnership::Borrowed) ||
        !JS::Evaluate(context, JS::CompileOptions(context), source, &make) ||
        !JS_GetClassObject(context, JSProto_Proxy, &proxy) ||
        !JS_GetClassObject(context, JSProto_Reflect, &reflect))
        return false;
    JS::RootedValueArray<2> engines(context);
    engines[0].setObject(*proxy);
    engines[1].setObject(*reflect);
    if (!JS::Call(context, JS::UndefinedHandleValue, make, engines, result)) return false;
    JS::SetReservedSlot(global, ScriptBinder::ListSlot, result);
    return true;
}

bool answerOf(JSContext* context, const Known& known, JS::MutableHandleValue result) {
    JS::RootedValue answer(context), state(context, JS::ObjectValue(*known.state));
    return functions(context, &answer) &&
           JS::Call(context, JS::UndefinedHandleValue, answer, JS::HandleValueArray(state), result);
}

/// Puts the objects into the list, in the place of `count` from there on.
bool change(JSContext* context, Known& known, size_t at, size_t count, const JS::HandleValueArray& added) {
    JS::RootedValue answer(context), state(context);
    JSObject* list = JS::NewArrayObject(context, added);
    if (!list || !functions(context, &answer)) return false;
    JS::RootedObject all(context, &answer.toObject());
    JS::RootedValueArray<4> arguments(context);
    arguments[0].setObjectOrNull(known.state);
    arguments[1].setNumber(static_cast<double>(at));
    arguments[2].setNumber(static_cast<double>(count));
    arguments[3].setObject(*list);
    const bool isNew = count == known.natives.size() + known.texts.size();
    if (!(isNew ? JS_CallFunctionName(context, all, "begin", JS::HandleValueArray(arguments[3]), &state)
                : JS_CallFunctionName(context, all, "change", arguments, &state)))
        return false;
    known.state = &state.toObject();
    return true;
}

/// Loops take one element after the other out of a list, or put them in: the others keep their objects.
/// `earlier` is what the list holds, `at` gives what it shall hold, and `make` what scripts get for that.
template <class Element, class At, class Make>
bool renew(JSContext* context, Known& known, std::vector<Element>& earlier, ScriptElements::Same same,
           size_t count, const At& at, const Make& make) {
    const size_t end = count - same.behind, gone = earlier.size() - same.behind - same.before;
    if (same.before == end && gone == 0) return true;

    JS::RootedValueVector added(context);
    JS::RootedValue value(context);
    std::vector<Element> elements;
    for (size_t i = same.before; i != end; ++i) {
        if (!ScriptBinder::toScript(context, make(i), &value) || !added.append(value)) return false;
        elements.push_back(at(i));
    }
    if (!change(context, known, same.before, gone, added)) return false;
    const auto place = earlier.erase(earlier.begin() + same.before, earlier.end() - same.behind);
    earlier.insert(place, elements.begin(), elements.end());
    return true;
}

bool renew(JSContext* context, Known& known, const ScriptElements& elements) {
    const size_t count = elements.count();
    const auto object = [&](size_t i) { return elements.object(i); };
    if (elements.text(0)) {
        const auto text = [&](size_t i) -> const std::string& { return *elements.text(i); };
        return renew(context, known, known.texts, elements.compareTexts(known.texts), count, text, object);
    }
    const bool isSameOwner = known.owner == elements.owner;
    known.owner = elements.owner;
    return renew(
        context, known, known.natives, isSameOwner ? elements.compare(known.natives) : ScriptElements::Same(),
        count,
        [&](size_t i) {
            const Object* native = elements.native(i);
            if (elements.areValues) known.held.push_back(const_cast<Object*>(native));
            return native;
        },
        object);
}

/// The answer when it is a list of nothing else, or null.
template <class Element>
const ScriptValue::List* listOf(const ScriptValue& answer) {
    const auto* list = std::get_if<ScriptValue::List>(&answer.variant());
    const auto isOne = [](const ScriptValue& element) {
        return std::holds_alternative<Element>(element.variant());
    };
    return list && std::ranges::all_of(*list, isOne) ? list : nullptr;
}

/// Rows whose elements don't stand in a native list answer one after the other. Undefined for a list of
/// anything but objects or texts.
ScriptValue elementsOf(const ScriptValue& answer) {
    if (const ScriptValue::List* list = listOf<ScriptInstance>(answer))
        return ScriptElements::of(
            list->size(),
            [list](size_t i) { return std::get<ScriptInstance>((*list)[i].variant()).native.get(); },
            [list](size_t i) { return (*list)[i]; });
    if (const ScriptValue::List* list = listOf<std::string>(answer))
        return ScriptElements::ofTexts(list->size(), [list](size_t i) -> const std::string& {
            return std::get<std::string>((*list)[i].variant());
        });
    return {};
}

}  // namespace

bool ScriptLists::areGivenBy(const ScriptSignature& signature) {
    return signature.result.find("[]") != std::string_view::npos;
}

bool ScriptLists::findKnown(JSContext* context, const Question& question, JS::MutableHandleValue result) {
    const Known* known = find(question);
    return known && known->seenAt == changes_ && answerOf(context, *known, result);
}

bool ScriptLists::toScript(JSContext* context, const Question& question, const ScriptValue& answer,
                           JS::MutableHandleValue result) {
    const ScriptValue list = ScriptElements::in(answer) ? answer : elementsOf(answer);
    const ScriptElements* elements = ScriptElements::in(list);
    if (!elements || elements->count() < FewElements) return ScriptBinder::toScript(context, answer, result);
    Known* known = find(question);
    if (!known) {
        if (allKnown().size() == MostLists) allKnown().pop_back();
        known = &allKnown().emplace_front(context, question);
    }
    if (!renew(context, *known, *elements)) {
        allKnown().pop_front();
        return false;
    }
    known->seenAt = changes_;
    return answerOf(context, *known, result);
}

bool ScriptLists::Question::operator==(const Question& other) const {
    // A script asks "xml.getRootElement()" anew for each child of it.
    return row == other.row && page == other.page && arguments == other.arguments &&
           (native == other.native || (native && other.native && native->equals(*other.native)));
}

bool ScriptLists::mayChangeBy(std::string_view method) {
    constexpr std::string_view Readers[] = {"keys",    "elements", "contains",  "containsKey",
                                            "isEmpty", "size",     "elementAt", "indexOf"};
    return !method.starts_with("get") && std::ranges::find(Readers, method) == std::end(Readers);
}

bool ScriptLists::mayChangeBy(std::string_view className, std::string_view property) {
    constexpr std::string_view OfOneElement[] = {"checked", "selected", "value", "text", "disabled"};
    if (className == "XMLElement") return true;  // its text is one of its nodes
    return className != "Style" && std::ranges::find(OfOneElement, property) == std::end(OfOneElement);
}

void ScriptLists::clear() {
    const auto ending = std::exchange(allKnown(), {});  // what ends with them may ask again
}
