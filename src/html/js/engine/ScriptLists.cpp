#include "html/js/engine/ScriptLists.h"

#include <js/Array.h>
#include <js/CompilationAndEvaluation.h>
#include <js/Object.h>
#include <js/SourceText.h>

#include <cstring>
#include <list>

#include "html/js/engine/ScriptBinder.h"
#include "html/js/engine/ScriptElements.h"
#include "html/js/engine/ScriptEngine.h"

uint64_t ScriptLists::changes_ = 0;

namespace {

constexpr size_t FewElements = 16;  // are made anew as fast
constexpr size_t MostLists = 8;     // that a loop uses side by side

struct Known {
    Known(JSContext* context, const ScriptLists::Question& question) : question(question), state(context) {}

    ScriptLists::Question question;
    std::vector<const void*> natives;  // held by the script objects in the list; those without one, such
    std::vector<JRef<Object*>> held;   // as texts, here: no other one may get the address of one that has
    const Object* owner = nullptr;     // gone
    JS::PersistentRootedObject state;  // what the functions below know of the list
    uint64_t seenAt = 0;
    uint64_t listState = 0;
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
/// that gives a few elements of it. When a script reads more, does anything else with it, or has held it over
/// a change, it gets a copy of its own, and is as good as a plain array from then on. Loops ask for
/// thousands, so one costs three small objects until then. The list and these functions live outside of all
/// pages: what a page does to "Array.prototype" or "Proxy" doesn't reach them.
constexpr char Functions[] = R"((() => {
    const own = (handler, target) => {
        let state = Reflect.getPrototypeOf(handler);
        const copy = state.list.slice(), changes = [];
        while (state = state.next) changes.push(state);
        for (const {at, added, removed} of changes.reverse()) copy.splice(at, added, ...removed);
        [].push.apply(target, copy);
        Reflect.setPrototypeOf(handler, null);
    };
    const traps = {__proto__: null};
    for (const name of Reflect.ownKeys(Reflect))
        traps[name] = function(target, ...rest) { own(this, target); return Reflect[name](target, ...rest); };
    traps.get = function(target, key, answer) {
        const reads = this.reads || 0;
        if (this.next || reads > this.list.length / 16 || !Object.hasOwn(this.list, key)) {
            own(this, target);
            return Reflect.get(target, key, answer);
        }
        this.reads = reads + 1;
        return this.list[key];
    };
    return {
        begin: list => ({__proto__: traps, list}),
        change(state, at, count, added) {
            const removed = state.list.splice(at, count, ...added);
            return state.next = {__proto__: traps, list: state.list, at, added: added.length, removed};
        }
    };
})())";

/// The functions above, made when they are first needed.
bool functions(JSContext* context, JS::MutableHandleObject result) {
    const JS::RootedObject outside(context, ScriptEngine::get().anchor());
    JS::RootedValue made(context, JS::GetReservedSlot(outside, ScriptBinder::ListSlot));
    JS::SourceText<mozilla::Utf8Unit> source;
    if (made.isUndefined()) {
        if (!source.init(context, Functions, sizeof Functions - 1, JS::SourceOwnership::Borrowed) ||
            !JS::Evaluate(context, JS::CompileOptions(context), source, &made))
            return false;
        JS::SetReservedSlot(outside, ScriptBinder::ListSlot, made);
    }
    result.set(&made.toObject());
    return true;
}

bool answerOf(JSContext* context, const Known& known, JS::MutableHandleValue result) {
    JS::RootedObject proxy(context), answer(context);
    if (!JS_GetClassObject(context, JSProto_Proxy, &proxy)) return false;
    const JS::RootedValue make(context, JS::ObjectValue(*proxy));
    JS::RootedValueArray<2> parts(context);
    parts[0].setObjectOrNull(JS::NewArrayObject(context, 0));
    parts[1].setObjectOrNull(JS_NewObjectWithGivenProto(context, nullptr, known.state));
    if (parts[0].isNull() || parts[1].isNull() || !JS::Construct(context, make, parts, &answer)) return false;
    result.setObject(*answer);
    return true;
}

/// Puts the values into the list, in the place of `count` from there on.
bool change(JSContext* context, Known& known, size_t at, size_t count, const JS::HandleValueArray& added) {
    const JSAutoRealm outside(context, ScriptEngine::get().anchor());
    JS::RootedObject all(context);
    JS::RootedValue state(context);
    JSObject* const list = JS::NewArrayObject(context, added);
    if (!list) return false;
    JS::RootedValueArray<4> arguments(context);
    arguments[0].setObjectOrNull(known.state);
    arguments[1].setNumber(static_cast<double>(at));
    arguments[2].setNumber(static_cast<double>(count));
    arguments[3].setObject(*list);
    const bool isNew = count == known.natives.size();
    if (!functions(context, &all) ||
        !(isNew ? JS_CallFunctionName(context, all, "begin", JS::HandleValueArray(arguments[3]), &state)
                : JS_CallFunctionName(context, all, "change", arguments, &state)))
        return false;
    known.state = &state.toObject();
    return true;
}

/// How many elements, counted on from the first or back from the last, are the same. The machine compares
/// blocks of them many times as fast as one by one.
size_t countOfSame(const void* const* one, const void* const* other, size_t most, bool fromTheEnd) {
    size_t same = 0;
    while (same < most) {
        const size_t block = (most - same + 1) / 2;
        const auto place = fromTheEnd ? -static_cast<ptrdiff_t>(same + block) : static_cast<ptrdiff_t>(same);
        if (std::memcmp(one + place, other + place, block * sizeof *one) == 0)
            same += block;
        else
            most = same + block - 1;
    }
    return same;
}

/// Loops take one element after the other out of a list, or put them in: the others keep their objects.
bool renew(JSContext* context, Known& known, const ScriptElements& elements) {
    std::vector<const void*>& earlier = known.natives;
    const bool mayBeSame = elements.addresses && known.owner == elements.owner;
    if (mayBeSame && elements.state && known.listState == elements.state) return true;
    const auto* now = static_cast<const void* const*>(elements.addresses);
    const size_t most = mayBeSame ? std::min(elements.count, earlier.size()) : 0;
    const size_t before = countOfSame(now, earlier.data(), most, false);
    const size_t behind =
        countOfSame(now + elements.count, earlier.data() + earlier.size(), most - before, true);
    known.listState = elements.state;
    const size_t end = elements.count - behind, gone = earlier.size() - behind - before;
    if (before == end && gone == 0) return true;

    JS::RootedValueVector added(context);
    JS::RootedValue value(context);
    for (size_t i = before; i != end; ++i) {
        if (!ScriptBinder::toScript(context, elements.value(i), &value) || !added.append(value)) return false;
        if (Object* native = value.isObject() ? nullptr : elements.native(i)) known.held.emplace_back(native);
    }
    if (!change(context, known, before, gone, added)) return false;
    const auto place = earlier.erase(earlier.begin() + before, earlier.end() - behind);
    earlier.insert(place, end - before, nullptr);
    if (now) std::memcpy(earlier.data() + before, now + before, (end - before) * sizeof *now);
    known.owner = elements.owner;
    return true;
}

/// Rows whose elements don't stand in a native list answer one after the other. Undefined for a list of
/// anything but objects of ours or texts: what a script writes into a plain object is its own.
ScriptValue elementsOf(const ScriptValue& answer) {
    const auto* list = std::get_if<ScriptValue::List>(&answer.variant());
    if (!list) return {};
    const JRef<ArrayList*> natives = new ArrayList;
    size_t texts = 0;
    for (const ScriptValue& one : *list) {
        if (const auto* instance = std::get_if<ScriptInstance>(&one.variant()))
            natives->addElement(instance->native);
        else if (std::holds_alternative<std::string>(one.variant()))
            texts++;
        else
            return {};
    }
    return ScriptElements::of(texts ? nullptr : natives->data(), list->size(),
                              [list, natives](size_t i) { return (*list)[i]; });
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
    if (!elements || elements->count < FewElements) return ScriptBinder::toScript(context, answer, result);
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
    constexpr std::string_view Readers[] = {"keys",   "elements", "contains",  "containsKey",
                                            "size",   "indexOf",  "elementAt", "exists",
                                            "length", "list",     "toXml",     "listFiles"};
    // A list makes a row, with all that is in it, when a script asks for it.
    constexpr std::string_view RowMakers[] = {"getItemById", "getSelectedItem", "getValue"};
    if (std::ranges::find(RowMakers, method) != std::end(RowMakers)) return true;
    return !method.starts_with("get") && !method.starts_with("is") &&
           std::ranges::find(Readers, method) == std::end(Readers);
}

bool ScriptLists::mayChangeBy(std::string_view className, std::string_view property) {
    constexpr std::string_view OfOneElement[] = {"checked", "selected", "value", "text", "disabled"};
    if (className == "XMLElement") return true;    // its text is one of its nodes
    if (className.ends_with("Info")) return true;  // a copy of what is stored: the next list has it unwritten
    return className != "Style" && std::ranges::find(OfOneElement, property) == std::end(OfOneElement);
}

void ScriptLists::clear() {
    const auto ending = std::exchange(allKnown(), {});  // what ends with them may ask again
}
