// Values on their way between native code and a page's script, for everyone: no header of the script engine
// is needed to keep a function, to call it or to answer a text, a list, a record or an object.
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "os/base/JRef.h"
#include "os/base/String.h"

class ArrayList;
class JScript;
class ScriptClass;
class ScriptValue;

/// A function or another object of a page's script that native code keeps. Copies mean the same object.
/// While one is kept the script's garbage collector spares it; once its page has gone it is empty.
class ScriptObject {
  public:
    ScriptObject() = default;
    explicit operator bool() const;
    /// There was one, whose page has closed.
    bool hasGone() const;
    void clear() { held_.reset(); }
    /// The context of the page that the object comes from; null when empty.
    JScript* script() const;
    bool isFunction() const;
    bool operator==(const ScriptObject& other) const;

    /// Calls the function with the page's global object as `this`. False when there is none or when it
    /// failed; the user has then been told.
    bool call(const std::vector<ScriptValue>& arguments, ScriptValue* result = nullptr) const;
    bool call() const;
    /// The same with another object as `this`.
    bool callOn(const ScriptObject& self, const std::vector<ScriptValue>& arguments) const;
    /// The function under that name, or an empty one.
    ScriptObject function(const char* name) const;

    /// For native objects that scripts make in numbers, such as requests: asked at each collection whether
    /// native code still needs the object. When not, it lives as long as the script objects that show it
    /// through ScriptClass::keeps.
    void keepWhile(std::function<bool()> isNeeded);

    struct Held;  // known to the engine's side only
    explicit ScriptObject(std::shared_ptr<Held> held) : held_(std::move(held)) {}
    const std::shared_ptr<Held>& held() const { return held_; }

  private:
    std::shared_ptr<Held> held_;
};

/// Where a function is meant.
using ScriptFunction = ScriptObject;

/// A new script object of a class around a native object.
struct ScriptInstance {
    const ScriptClass* scriptClass;
    JRef<Object*> native;
};

/// What a JSON text describes; undefined for a text that can't be read.
struct ScriptJson {
    std::string text;
};

class ScriptValue {
  public:
    using List = std::vector<ScriptValue>;
    using Record = std::vector<std::pair<std::string, ScriptValue>>;

    ScriptValue() = default;  // undefined
    ScriptValue(std::nullptr_t) : value_(nullptr) {}
    template <std::same_as<bool> B>  // a pointer is no boolean
    ScriptValue(B value) : value_(value) {}
    template <class N>
    requires(std::integral<N> || std::floating_point<N>) && (!std::same_as<N, bool>)ScriptValue(N number)
        : value_(static_cast<double>(number)) {}
    ScriptValue(const char* text) : value_(std::string(text)) {}
    ScriptValue(std::string text) : value_(std::move(text)) {}
    /// A missing text reaches the script as the empty one.
    ScriptValue(const JRef<String*>& text) : value_(text ? text->str() : std::string()) {}
    ScriptValue(List elements) : value_(std::move(elements)) {}
    ScriptValue(Record members) : value_(std::move(members)) {}
    ScriptValue(ScriptInstance instance) : value_(std::move(instance)) {}
    ScriptValue(ScriptJson json) : value_(std::move(json)) {}
    /// The object itself; null when it is empty.
    ScriptValue(const ScriptObject& object) : value_(object) {}

    /// An array of texts from a list of Strings or ByteStreams, which may be missing.
    static ScriptValue texts(const ArrayList* list);
    static ScriptValue texts(const JRef<ArrayList*>& list) { return texts(list.get()); }

    using Variant = std::variant<std::monostate, std::nullptr_t, bool, double, std::string, List, Record,
                                 ScriptInstance, ScriptObject, ScriptJson>;
    const Variant& variant() const { return value_; }

    bool isUndefined() const { return value_.index() == 0; }
    bool isNull() const { return value_.index() == 1; }
    /// The text of a string value, else an empty one.
    std::string text() const;

  private:
    Variant value_;
};
