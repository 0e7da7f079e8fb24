#include "html/js/engine/ScriptBinder.h"

#include <js/Array.h>
#include <js/Class.h>
#include <js/Conversions.h>
#include <js/Exception.h>
#include <js/Object.h>
#include <js/PropertyAndElement.h>
#include <js/Symbol.h>
#include <jsfriendapi.h>

#include <unordered_map>

#include "html/js/ScriptClasses.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptConversions.h"
#include "html/js/engine/ScriptElements.h"
#include "html/js/engine/ScriptEngine.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/engine/ScriptLists.h"
#include "html/js/window/JSWindowValue.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/core/View.h"
#include "platform/base/Ascii.h"

// Each ScriptClass has one prototype in each page. The prototype starts empty: a row becomes a property of
// the engine when a script first names it, by name or by tiny id. So a page pays for what it uses.

namespace ScriptBinder {
namespace {

struct Row {
    const ScriptProperty* property = nullptr;
    const ScriptMethod* method = nullptr;
};

/// What is derived from a ScriptClass once.
struct ClassRecord {
    JSClass jsClass;  // of its objects; the address of the record is that of this field
    const ScriptClass* table;
    uint32_t number;  // of its prototype in each page
    std::unordered_map<std::string_view, Row> byName;
    std::unordered_map<int, Row> byTinyId;
};

void finalize(JS::GCContext*, JSObject* object) {
    if (Object* native = nativeOf(object)) ScriptEngine::get().releaseLater(native);
}

void trace(JSTracer* tracer, JSObject* object);

/// A script gives an element a property that it doesn't have, such as "textContent": nobody reads that.
bool noteOwnProperty(JSContext* context, JS::HandleObject object, JS::HandleId id, JS::HandleValue);

struct ClassHooks {
    JSAddPropertyOp add = nullptr;
    JSEnumerateOp enumerate = nullptr;
    JSResolveOp resolve = nullptr;
    JSFinalizeOp finalize = nullptr;
    JSTraceOp trace = nullptr;
};
JSClassOps classOps(const ClassHooks& hooks) {
    return {hooks.add, nullptr,        hooks.enumerate, nullptr, hooks.resolve,
            nullptr,   hooks.finalize, nullptr,         nullptr, hooks.trace};
}
JSClass classOf(const char* name, uint32_t flags, const JSClassOps& ops) {
    return {name, flags, &ops, nullptr, nullptr, nullptr};
}

const JSClassOps objectOps = classOps({.add = noteOwnProperty, .finalize = finalize, .trace = trace});
constexpr uint32_t ObjectFlags = JSCLASS_HAS_RESERVED_SLOTS(2) | JSCLASS_FOREGROUND_FINALIZE;

template <class F>
void forEachName(std::string_view names, F&& use) {
    for (std::string_view rest = names;;) {
        const size_t bar = rest.find('|');
        use(rest.substr(0, bar));
        if (bar == std::string_view::npos) return;
        rest.remove_prefix(bar + 1);
    }
}

ClassRecord& recordOf(const ScriptClass& scriptClass) {
    // Never deleted: the last objects die when the process ends.
    static auto& records = *new std::unordered_map<const ScriptClass*, std::unique_ptr<ClassRecord>>;
    auto& record = records[&scriptClass];
    if (record) return *record;
    record.reset(new ClassRecord{classOf(scriptClass.name, ObjectFlags, objectOps),
                                 &scriptClass,
                                 static_cast<uint32_t>(records.size()),
                                 {},
                                 {}});
    // Methods first: a second name of a property ("Log|log") gives way to a method of that name.
    const auto add = [&record](const ScriptSignature& signature, const Row& row) {
        forEachName(signature.name, [&](std::string_view name) { record->byName.try_emplace(name, row); });
    };
    for (const ScriptMethod& method : scriptClass.methods) add(method.signature, {.method = &method});
    for (const ScriptProperty& property : scriptClass.properties) {
        const Row row{.property = &property};
        add(property.signature, row);
        if (property.tinyId >= 0) record->byTinyId.try_emplace(property.tinyId, row);
    }
    return *record;
}

/// The record of an object of ours that isn't a global object; else null.
const ClassRecord* recordOf(JSObject* object) {
    const JSClass* jsClass = JS::GetClass(object);
    return jsClass->cOps == &objectOps ? reinterpret_cast<const ClassRecord*>(jsClass) : nullptr;
}

void trace(JSTracer* tracer, JSObject* object) {
    const auto keeps = recordOf(object)->table->keeps;
    ScriptKeeper keeper(tracer);
    if (Object* native = keeps ? nativeOf(object) : nullptr) keeps(*native, keeper);
}

bool noteOwnProperty(JSContext* context, JS::HandleObject object, JS::HandleId id, JS::HandleValue) {
    const auto* view = dynamic_cast<View*>(nativeOf(object));
    if (!id.isString() || !view) return true;
    JS::RootedObject prototype(context);
    bool isKnown = false;
    if (!JS_GetPrototype(context, object, &prototype) ||
        !JS_HasPropertyById(context, prototype, id, &isKnown))
        return false;
    const JS::UniqueChars name = JS_EncodeStringToUTF8(context, JS::RootedString(context, id.toString()));
    const ScriptClass& table = *recordOf(object)->table;
    // An object that lasts, such as a form's, may keep what a script likes, but nothing runs its "onsubmit".
    if (table.hasOneObject && !(name && std::string_view(name.get()).starts_with("on"))) return true;
    const std::string element =
        &table == &JSElementValue::elementClass_ ? JSElementValue::tagOf(*view) : table.name;
    if (!isKnown && name) noteScriptFault(element + " has no \"" + name.get() + "\"");
    // A handler that no view reads.
    if (isKnown && name && std::string_view(name.get()).starts_with("on"))
        noteScriptFault(element + "." + name.get() + " has no effect: write it into the markup");
    return true;
}

// ---- calls from scripts

template <class T>
const T& rowOf(const JS::CallArgs& arguments) {
    return *static_cast<const T*>(js::GetFunctionNativeReserved(&arguments.callee(), 0).toPrivate());
}
const ClassRecord& recordOf(const JS::CallArgs& arguments) {
    return *static_cast<const ClassRecord*>(
        js::GetFunctionNativeReserved(&arguments.callee(), 1).toPrivate());
}

JSObject* newFunction(JSContext* context, JSNative native, int argumentCount, unsigned flags,
                      std::string_view name, const void* row, const ClassRecord& record) {
    JSFunction* function =
        js::NewFunctionWithReserved(context, native, argumentCount, flags, std::string(name).c_str());
    if (!function) return nullptr;
    JSObject* object = JS_GetFunctionObject(function);
    js::SetFunctionNativeReserved(object, 0, JS::PrivateValue(const_cast<void*>(row)));
    js::SetFunctionNativeReserved(object, 1, JS::PrivateValue(const_cast<ClassRecord*>(&record)));
    return object;
}

/// An undefined argument at the end that may be left out counts as left out.
int countOf(const JS::CallArgs& arguments, const ScriptSignature& signature) {
    const int given = static_cast<int>(arguments.length());
    int count = given;
    while (count > 0 && arguments[count - 1].isUndefined()) count--;
    while (count < given && !signature.takes(count)) count++;
    return count;
}

std::string callName(const JS::CallArgs& arguments, const ScriptSignature& signature, std::string_view call) {
    const bool isNew = signature.name.empty();
    return (isNew ? "new " : "") + std::string(recordOf(arguments).table->name) + (isNew ? "" : ".") +
           std::string(call);
}

/// Runs a row on the object that the script used it on. False: the script ends. The engine keeps the called
/// function where the result goes: whoever needs it reads it before setting a result.
bool runRow(JSContext* context, JS::CallArgs& arguments, JS::HandleObject self, const ScriptRow& row,
            ScriptValue& answer, const ScriptProperty* property, const ScriptSignature* method = nullptr) {
    ScriptCall::Frame frame{context, arguments, self, property};
    if (method) frame.needed = method->needed();
    ScriptCall call(frame, method ? countOf(arguments, *method) : static_cast<int>(arguments.length()));
    bool known = true;
    // The row may close the page or drop the object's native side.
    const JRef<Object*> native = nativeOf(self);
    answer = row(native.get(), call, known);
    if (frame.failed) return false;
    if (known) return true;
    if (const char* illegal = recordOf(arguments).table->illegal) {
        JS_ReportErrorUTF8(context, "Illegal operation on NativeObject %s", illegal);
        return false;
    }
    // const {execute} = db
    if (method && !recordOf(self) && call.page())
        noteScriptFault(callName(arguments, *method, method->call) + " is called without its object");
    return true;
}

/// Whether the object may see that changes to views still wait for their layout.
bool seesWaitingChanges(JSObject* self) {
    if (!PendingLayout::isWaiting()) return false;
    if (JS::GetClass(self) == &globalClass()) return true;
    return dynamic_cast<View*>(nativeOf(self)) && recordOf(self)->table->needsLayout;
}

/// Sizes, places and scroll ranges are numbers, or texts of one.
bool mayBeMeasure(const ScriptValue& answer) {
    const auto* text = std::get_if<std::string>(&answer.variant());
    if (!text) return std::holds_alternative<double>(answer.variant());
    return !text->empty() && text->find_first_not_of("-.0123456789") == std::string::npos;
}

void tellOfOptions(JSContext* context, const JS::CallArgs& arguments, const ScriptSignature& signature) {
    const std::vector<ScriptSignature::Option> options = signature.options();
    if (options.empty() || !arguments.get(0).isObject()) return;
    const JS::RootedObject given(context, &arguments[0].toObject());
    JS::Rooted<JS::IdVector> ids(context, JS::IdVector(context));
    if (!JS_Enumerate(context, given, &ids)) return JS_ClearPendingException(context);
    const std::string name =
        callName(arguments, signature, signature.call.substr(0, signature.call.find('(')));
    std::vector<std::string> members;
    for (size_t i = 0; i < ids.length(); i++)
        if (ids[i].isString())
            if (const JS::UniqueChars text =
                    JS_EncodeStringToUTF8(context, JS::RootedString(context, ids[i].toString())))
                members.emplace_back(text.get());
    // Some take the names in any case.
    for (const std::string& member : members)
        if (std::ranges::none_of(options,
                                 [&](const auto& option) { return equalsIgnoringCase(option.name, member); }))
            noteScriptFault(name + " has no option \"" + member + "\"");
    for (const ScriptSignature::Option& option : options)
        if (option.isNeeded && std::ranges::none_of(members, [&](const auto& member) {
                return equalsIgnoringCase(option.name, member);
            }))
            noteScriptFault(name + " needs the option \"" + std::string(option.name) + "\"");
}

void tellIfWrong(JSContext* context, const JS::CallArgs& arguments, const ScriptSignature& signature) {
    const int count = countOf(arguments, signature);
    if (signature.takes(count)) return tellOfOptions(context, arguments, signature);
    noteScriptFault(callName(arguments, signature, signature.call) + " is called with " +
                    std::to_string(count) + (count == 1 ? " argument" : " arguments"));
}

/// Names and numbers alone say which list is meant.
ScriptLists::Question questionOf(JSContext* context, const void* row, JS::HandleObject self,
                                 const JS::CallArgs& arguments) {
    std::string texts;
    for (unsigned i = 0; i < arguments.length(); i++) {
        if (arguments[i].isObject()) return {};
        texts += Utils::jsvalToString(context, arguments[i])->str() + '\0';
    }
    return {row, nativeOf(self), ScriptEngine::scriptOf(JS::CurrentGlobalOrNull(context)), texts};
}

void layOut() {
    PendingLayout::flush();
    ScriptLists::noteChange();
}

bool callMethod(JSContext* context, unsigned count, JS::Value* values) {
    JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    const auto& row = rowOf<ScriptMethod>(arguments);
    JS::RootedObject self(context);
    if (!arguments.computeThis(context, &self)) return false;
    tellIfWrong(context, arguments, row.signature);
    if (row.needs == ScriptMethod::NeedsLayout && seesWaitingChanges(self)) layOut();
    const ScriptLists::Change change(ScriptLists::mayChangeBy(row.signature.name));
    ScriptLists::Question list;
    if (ScriptLists::areGivenBy(row.signature)) list = questionOf(context, &row, self, arguments);
    if (list.native && ScriptLists::findKnown(context, list, arguments.rval())) return true;
    ScriptValue answer;
    if (!runRow(context, arguments, self, row.function, answer, nullptr, &row.signature)) return false;
    return list.native ? ScriptLists::toScript(context, list, answer, arguments.rval())
                       : toScript(context, answer, arguments.rval());
}

bool isMethod(const JS::Value& value) {
    return value.isObject() && JS_IsNativeFunction(&value.toObject(), callMethod);
}

/// What scripts have written to an object's properties without a reader, by tiny id.
bool keptValues(JSContext* context, JS::HandleObject self, JS::MutableHandleObject kept) {
    if (!recordOf(self) && JS::GetClass(self) != &globalClass()) return true;
    const JS::Value& slot = JS::GetReservedSlot(self, KeptSlot);
    if (slot.isObject()) {
        kept.set(&slot.toObject());
        return true;
    }
    kept.set(JS_NewPlainObject(context));
    if (kept) JS::SetReservedSlot(self, KeptSlot, JS::ObjectValue(*kept));
    return kept;
}

bool getProperty(JSContext* context, unsigned count, JS::Value* values) {
    JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    const auto& row = rowOf<ScriptProperty>(arguments);
    JS::RootedObject self(context);
    if (!arguments.computeThis(context, &self)) return false;
    if (row.read.text) return Utils::stringToJsval(context, row.read.text, arguments.rval());
    if (!row.read) {
        JS::RootedObject kept(context);
        arguments.rval().setUndefined();
        return keptValues(context, self, &kept) &&
               (!kept || JS_GetElement(context, kept, row.tinyId, arguments.rval()));
    }
    ScriptLists::Question list;
    if (ScriptLists::areGivenBy(row.signature)) list = questionOf(context, &row, self, arguments);
    if (list.native && ScriptLists::findKnown(context, list, arguments.rval())) return true;
    ScriptValue answer;
    if (!runRow(context, arguments, self, row.read, answer, &row)) return false;
    if (list.native) return ScriptLists::toScript(context, list, answer, arguments.rval());
    // Most properties don't depend on the layout, and a loop that reads them shouldn't pay for one each time.
    // "12" as a text that scripts write themselves, such as a field's value, is none either.
    const bool isOwnText = row.write && std::holds_alternative<std::string>(answer.variant());
    if (!isOwnText && mayBeMeasure(answer) && seesWaitingChanges(self)) {
        layOut();
        if (!runRow(context, arguments, self, row.read, answer, &row)) return false;
    }
    if (!toScript(context, answer, arguments.rval())) return false;
    if (!(row.access & ScriptProperty::Once) || arguments.rval().isUndefined()) return true;
    bool defined = true;
    forEachName(row.signature.name, [&](std::string_view name) {
        // A name that the script has taken for something of its own stays the script's, see "Log" and "log".
        const std::string text(name);
        JS::Rooted<mozilla::Maybe<JS::PropertyDescriptor>> present(context);
        defined = defined && JS_GetOwnPropertyDescriptor(context, self, text.c_str(), &present);
        const bool wasMethod = present.isSome() && present->isDataDescriptor() && isMethod(present->value());
        if (!defined || (present.isSome() && present->isDataDescriptor() && !wasMethod)) return;
        // As in browsers "self" may be replaced, and so may "log", which many pages have of their own.
        const unsigned flags = name == "self" || wasMethod ? 0 : JSPROP_READONLY;
        defined = JS_DefineProperty(context, self, text.c_str(), arguments.rval(), flags);
    });
    return defined;
}

bool setProperty(JSContext* context, unsigned count, JS::Value* values) {
    JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    const auto& row = rowOf<ScriptProperty>(arguments);
    JS::RootedObject self(context);
    if (!arguments.computeThis(context, &self)) return false;
    // "var id = 5" or "var name = []" in a page: the script uses the name for something of its own.
    const bool isValueOfPage =
        row.write && !arguments.get(0).isObject() && !arguments.get(0).isNullOrUndefined();
    const bool isOwnVariable = JS::GetClass(self) == &globalClass() && !isValueOfPage;
    JS::RootedString setter(context, JS_GetFunctionId(JS_GetObjectFunction(&arguments.callee())));
    if (setter && JS_GetStringLength(setter) > 0 &&
        ((!recordOf(self) && (row.access & ScriptProperty::Once)) || isOwnVariable)) {
        JS::RootedId name(context);
        return JS_StringToId(context, setter, &name) &&
               JS_DefinePropertyById(context, self, name, arguments.get(0), JSPROP_ENUMERATE);
    }
    if (!row.write || (row.access & ScriptProperty::ReadOnly)) {
        if (const ClassRecord* record = recordOf(self))
            noteScriptFault(std::string(record->table->name) + "." + std::string(row.signature.name) +
                            " can't be set");
        return true;
    }
    // Handlers are texts, as in the markup: what becomes of a function's text would do nothing.
    const bool isHandler = recordOf(self) && row.signature.name.starts_with("on") &&
                           !row.signature.result.starts_with("function");
    if (isHandler && arguments.hasDefined(0) && arguments[0].isNull())
        arguments[0].setString(JS_GetEmptyString(context));  // takes it away, as in web pages
    const bool isFunction = arguments.get(0).isObject() && JS::IsCallable(&arguments[0].toObject());
    if (isFunction && isHandler) {
        noteScriptFault(std::string(recordOf(self)->table->name) + "." + std::string(row.signature.name) +
                        " takes no function");
        if (row.read) return true;
    }
    // A text becomes that very word, which a form sends; a switch goes to its default.
    if (recordOf(self) && !row.read.gives.empty() && arguments.get(0).isNullOrUndefined())
        noteScriptFault(std::string(recordOf(self)->table->name) + "." + std::string(row.signature.name) +
                        " takes no " + (arguments.get(0).isNull() ? "null" : "undefined"));
    ScriptValue none;
    const ScriptLists::Change change(
        ScriptLists::mayChangeBy(recordOf(arguments).table->name, row.signature.name));
    if (!runRow(context, arguments, self, row.write, none, &row)) return false;
    if (row.read || row.read.text) return true;
    JS::RootedObject kept(context);
    return keptValues(context, self, &kept) &&
           (!kept || JS_SetElement(context, kept, row.tinyId, arguments.get(0)));
}

bool construct(JSContext* context, unsigned count, JS::Value* values) {
    JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    const ClassRecord& record = recordOf(arguments);
    // With "new" it may be of a class that the script has derived from this one.
    JS::RootedObject self(context, arguments.isConstructing()
                                       ? JS_NewObjectForConstructor(context, &record.jsClass, arguments)
                                       : newObject(context, *record.table, nullptr));
    if (!self) return false;
    const ScriptSignature& signature = record.table->constructorArguments;
    tellIfWrong(context, arguments, signature);
    ScriptCall::Frame frame{context, arguments, self, nullptr, signature.needed()};
    ScriptCall call(frame, countOf(arguments, signature));
    if (record.table->construct) {
        const JRef<Object*> native = record.table->construct(call);
        if (frame.failed) return false;
        setNative(self, native.get());
        if (record.table->hasOneObject && native) ScriptEngine::get().setOnlyObject(native.get(), self);
    }
    arguments.rval().setObject(*self);
    return true;
}

// ---- prototypes

bool defineRow(JSContext* context, JS::HandleObject holder, JS::HandleId id, const ClassRecord& record,
               const Row& row) {
    // A row may have several names: its function bears the one that it stands under.
    std::string name;
    if (id.isString()) {
        const JS::UniqueChars text = JS_EncodeStringToUTF8(context, JS::RootedString(context, id.toString()));
        if (!text) return false;
        name = text.get();
    }
    if (const ScriptMethod* method = row.method) {
        JS::RootedObject function(
            context, newFunction(context, callMethod, method->signature.length(), 0, name, method, record));
        return function && JS_DefinePropertyById(context, holder, id, function, JSPROP_RESOLVING);
    }
    const ScriptProperty& property = *row.property;
    // Its number is a second way to a property: a loop meets it once.
    const bool isEnumerable = (property.access & ScriptProperty::Enumerable) && !id.isInt();
    const unsigned flags = JSPROP_RESOLVING | (isEnumerable ? JSPROP_ENUMERATE : 0);
    if (!property.read && !property.read.text && !property.write) {
        const unsigned readOnly = property.access & ScriptProperty::ReadOnly ? JSPROP_READONLY : 0;
        return JS_DefinePropertyById(context, holder, id, JS::UndefinedHandleValue, flags | readOnly);
    }
    JS::RootedObject getter(context, newFunction(context, getProperty, 0, 0, "get", &property, record));
    JS::RootedObject setter(context, newFunction(context, setProperty, 1, 0, name, &property, record));
    return getter && setter && JS_DefinePropertyById(context, holder, id, getter, setter, flags);
}

/// Defines the property that a script names for the first time. `resolved` tells whether there is one.
bool resolveRow(JSContext* context, JS::HandleObject holder, JS::HandleId id, const ClassRecord& record,
                bool* resolved) {
    const Row* row = nullptr;
    if (id.isInt()) {
        const auto found = record.byTinyId.find(id.toInt());
        if (found != record.byTinyId.end()) row = &found->second;
    } else if (id.isString()) {
        const JS::UniqueChars name = JS_EncodeStringToUTF8(context, JS::RootedString(context, id.toString()));
        if (!name) return false;
        const auto found = record.byName.find(name.get());
        if (found != record.byName.end()) row = &found->second;
    }
    if (!row) return true;
    *resolved = true;
    return defineRow(context, holder, id, record, *row);
}

/// Before a loop over the properties of an object all enumerable ones have to be there.
bool defineEnumerable(JSContext* context, JS::HandleObject holder, const ClassRecord& record) {
    for (const ScriptProperty& property : record.table->properties) {
        bool found = false;
        if ((property.access & ScriptProperty::Enumerable) &&
            !JS_HasProperty(context, holder, std::string(property.signature.name).c_str(), &found)) {
            return false;
        }
    }
    return true;
}

const ClassRecord& prototypeRecord(JSObject* prototype) {
    return *static_cast<const ClassRecord*>(JS::GetReservedSlot(prototype, 0).toPrivate());
}

bool enumeratePrototype(JSContext* context, JS::HandleObject prototype) {
    return defineEnumerable(context, prototype, prototypeRecord(prototype));
}
bool resolveOnPrototype(JSContext* context, JS::HandleObject prototype, JS::HandleId id, bool* resolved) {
    return resolveRow(context, prototype, id, prototypeRecord(prototype), resolved);
}
const JSClassOps prototypeOps = classOps({.enumerate = enumeratePrototype, .resolve = resolveOnPrototype});
const JSClass prototypeClass = classOf("Prototype", JSCLASS_HAS_RESERVED_SLOTS(1), prototypeOps);

/// The prototype of a class in the current page, made when it is first needed.
JSObject* prototypeOf(JSContext* context, const ClassRecord& record) {
    JS::RootedObject global(context, JS::CurrentGlobalOrNull(context));
    JS::RootedObject prototypes(context);
    const JS::Value& slot = JS::GetReservedSlot(global, PrototypesSlot);
    if (slot.isObject()) {
        prototypes = &slot.toObject();
    } else {
        prototypes = JS::NewArrayObject(context, 0);
        if (!prototypes) return nullptr;
        JS::SetReservedSlot(global, PrototypesSlot, JS::ObjectValue(*prototypes));
    }
    JS::RootedValue known(context);
    if (!JS_GetElement(context, prototypes, record.number, &known)) return nullptr;
    if (known.isObject()) return &known.toObject();

    JS::RootedObject parent(context);
    if (record.table->base) {
        parent = prototypeOf(context, recordOf(*record.table->base));
    } else {
        parent = JS::GetRealmObjectPrototype(context);
    }
    if (!parent) return nullptr;
    JS::RootedObject made(context, JS_NewObjectWithGivenProto(context, &prototypeClass, parent));
    if (!made) return nullptr;
    JS::SetReservedSlot(made, 0, JS::PrivateValue(const_cast<ClassRecord*>(&record)));
    if (!nameObjects(context, made, record.table->name)) return nullptr;
    return JS_SetElement(context, prototypes, record.number, made) ? made.get() : nullptr;
}

// ---- the global object: the window class's rows, then the classes that scripts construct, then the engine's

bool enumerateGlobal(JSContext* context, JS::HandleObject global) {
    return defineEnumerable(context, global, recordOf(JSWindowValue::windowClass_));
}
bool resolveOnGlobal(JSContext* context, JS::HandleObject global, JS::HandleId id, bool* resolved) {
    if (!resolveRow(context, global, id, recordOf(JSWindowValue::windowClass_), resolved)) return false;
    if (*resolved) return true;
    if (id.isString()) {
        const JS::UniqueChars name = JS_EncodeStringToUTF8(context, JS::RootedString(context, id.toString()));
        if (!name) return false;
        if (const ScriptClass* scriptClass = constructibleClass(name.get())) {
            *resolved = true;
            return defineConstructor(context, global, *scriptClass);
        }
    }
    return JS_ResolveStandardClass(context, global, id, resolved);
}
const JSClassOps globalOps = classOps({.enumerate = enumerateGlobal,
                                       .resolve = resolveOnGlobal,
                                       .finalize = finalize,
                                       .trace = JS_GlobalObjectTraceHook});

}  // namespace

bool nameObjects(JSContext* context, JS::HandleObject holder, const char* name) {
    const JS::RootedId tag(context, JS::GetWellKnownSymbolKey(context, JS::SymbolCode::toStringTag));
    const JS::RootedString text(context, JS_NewStringCopyZ(context, name));
    return text && JS_DefinePropertyById(context, holder, tag, text, JSPROP_READONLY);
}

const JSClass& globalClass() {
    static const JSClass window =
        classOf("window", JSCLASS_GLOBAL_FLAGS | JSCLASS_FOREGROUND_FINALIZE, globalOps);
    return window;
}

Object* nativeOf(JSObject* object) {
    if (!recordOf(object) && JS::GetClass(object) != &globalClass()) return nullptr;
    return JS::GetMaybePtrFromReservedSlot<Object>(object, NativeSlot);
}

void setNative(JSObject* object, Object* native) {
    if (native) native->addRef();
    JS::SetReservedSlot(object, NativeSlot, native ? JS::PrivateValue(native) : JS::UndefinedValue());
}

JSObject* newObject(JSContext* context, const ScriptClass& scriptClass, Object* native) {
    ScriptEngine& engine = ScriptEngine::get();
    const bool isOnly = scriptClass.hasOneObject && native;
    if (JSObject* known = isOnly ? engine.onlyObjectOf(native) : nullptr) return known;
    const ClassRecord& record = recordOf(scriptClass);
    JS::RootedObject prototype(context, prototypeOf(context, record));
    if (!prototype) return nullptr;
    JSObject* object = JS_NewObjectWithGivenProto(context, &record.jsClass, prototype);
    if (!object) return nullptr;
    setNative(object, native);
    if (isOnly) engine.setOnlyObject(native, object);
    return object;
}

bool defineConstructor(JSContext* context, JS::HandleObject global, const ScriptClass& scriptClass) {
    const ClassRecord& record = recordOf(scriptClass);
    JS::RootedObject prototype(context, prototypeOf(context, record));
    JS::RootedObject constructor(
        context, newFunction(context, construct, scriptClass.constructorArguments.length(), JSFUN_CONSTRUCTOR,
                             scriptClass.name, nullptr, record));
    if (!prototype || !constructor || !JS_LinkConstructorAndPrototype(context, constructor, prototype))
        return false;
    for (const ScriptMethod& method : scriptClass.statics) {
        JS::RootedObject function(context, newFunction(context, callMethod, method.signature.length(), 0,
                                                       method.signature.name, &method, record));
        if (!function ||
            !JS_DefineProperty(context, constructor, std::string(method.signature.name).c_str(), function, 0))
            return false;
    }
    return JS_DefineProperty(context, global, scriptClass.name, constructor, JSPROP_RESOLVING);
}

// ---- values

namespace {

struct ToScript {
    JSContext* context;
    JS::MutableHandleValue result;

    bool operator()(std::monostate) { return result.setUndefined(), true; }
    bool operator()(std::nullptr_t) { return result.setNull(), true; }
    bool operator()(bool value) { return result.setBoolean(value), true; }
    bool operator()(double value) { return result.setNumber(value), true; }
    bool operator()(const std::string& text) { return Utils::stringToJsval(context, text, result); }
    bool operator()(const ScriptValue::List& elements) {
        JS::RootedValueVector values(context);
        if (!values.resize(elements.size())) return false;
        for (size_t i = 0; i < elements.size(); i++)
            if (!toScript(context, elements[i], values[i])) return false;
        JSObject* array = JS::NewArrayObject(context, values);
        if (array) result.setObject(*array);
        return array;
    }
    bool operator()(const ScriptValue::Record& members) {
        JS::RootedObject object(context, JS_NewPlainObject(context));
        JS::RootedValue name(context), member(context);
        JS::RootedId id(context);
        if (!object) return false;
        for (const auto& [key, value] : members) {
            if (!Utils::stringToJsval(context, key, &name) || !JS_ValueToId(context, name, &id) ||
                !toScript(context, value, &member) ||
                !JS_DefinePropertyById(context, object, id, member, JSPROP_ENUMERATE)) {
                return false;
            }
        }
        return result.setObject(*object), true;
    }
    bool operator()(const ScriptInstance& instance) {
        JSObject* object = newObject(context, *instance.scriptClass, instance.native.get());
        if (object) result.setObject(*object);
        return object;
    }
    bool operator()(const ScriptObject& object) {
        return result.setObjectOrNull(object ? object.held()->object.get() : nullptr), true;
    }
    bool operator()(const ScriptJson& json) { return Utils::stringToJson(context, json.text, result); }
};

}  // namespace

bool toScript(JSContext* context, const ScriptValue& value, JS::MutableHandleValue result) {
    if (const ScriptElements* elements = ScriptElements::in(value)) {
        ScriptValue::List list;
        for (size_t i = 0; i < elements->count; i++) list.push_back(elements->value(i));
        return ToScript{context, result}(list);
    }
    return std::visit(ToScript{context, result}, value.variant());
}

ScriptValue fromScript(JSContext* context, JS::HandleValue value) {
    if (value.isNull()) return nullptr;
    if (value.isBoolean()) return value.toBoolean();
    if (value.isNumber()) return value.toNumber();
    if (value.isString()) return Utils::jsvalToString(context, value);
    if (value.isObject()) return ScriptEngine::hold(&value.toObject());
    return {};
}

}  // namespace ScriptBinder
