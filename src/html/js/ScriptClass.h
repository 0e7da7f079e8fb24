// How a class of page scripts is written: as data. A ScriptClass holds rows of properties and methods; each
// row is a small function on the native object. The binder does everything else: it checks the class of
// `this` and of object arguments, converts values, keeps the native object while its script object lives and
// keeps the functions that native code holds. docs/script-classes.md shows a whole class.
#pragma once

#include <type_traits>
#include <vector>

#include "html/js/ScriptValue.h"
#include "os/ArrayList.h"

class HtmlPage;
class ScriptCall;
struct JSContext;

/// One value that a script passes: an argument of a call, or what it assigns to a property.
class ScriptArgument {
  public:
    bool isUndefined() const;
    bool isNull() const;
    bool isBoolean() const;
    bool isNumber() const;
    bool isString() const;
    bool isObject() const;  // not null

    /// The script's own text of the value: "undefined", "null", "12", "true" ...
    JRef<String*> text() const;
    /// A boolean, or the texts "true" and "false" in any case. Numbers and all others give the default.
    bool boolean(bool defaultValue) const;
    /// A number cut to an int, or a text of digits; all others give the default.
    int integer(int defaultValue) const;
    /// Whether the script would take the value for true.
    bool truth() const;
    /// The script's own number of the value; false when there is none (the script then gets the error).
    bool toNumber(double& number) const;
    /// The same as a 32-bit integer.
    bool toInt32(int& number) const;
    /// The elements of an array as texts (ByteStream); an empty list for anything else.
    JRef<ArrayList*> texts() const;
    /// The value as JSON text; empty when it has none.
    JRef<String*> json() const;
    /// The function, to be kept; empty for anything else.
    ScriptObject function() const;
    /// The object, to be kept; empty for anything else.
    ScriptObject object() const;
    /// The value as it is, to be handed on.
    ScriptValue value() const;
    /// The native object behind a script object, or null when the value isn't one or is of another class.
    template <class T>
    T* native() const;

    ScriptArgument(JSContext* context, const void* value) : context_(context), value_(value) {}

  private:
    Object* nativeObject() const;
    JSContext* context_;
    const void* value_;  // a rooted value of the engine
};

/// A call from a script into native code.
class ScriptCall {
  public:
    int count() const { return count_; }
    /// A missing argument is undefined.
    ScriptArgument operator[](int index) const;
    /// The context of the page whose script calls.
    JScript* script() const;
    /// That page; null once it has gone.
    HtmlPage* page() const;
    /// The script object that the method was called on.
    ScriptObject self() const;
    /// Ends the running script with an error. Without a message it ends silently.
    /// `return call.fail("Parameter count Error!");`
    ScriptValue fail(const char* message = nullptr);

    // For the binder.
    struct Frame;
    ScriptCall(Frame& frame, int count) : frame_(frame), count_(count) {}
    Frame& frame() { return frame_; }

  private:
    Frame& frame_;
    int count_;
};

// ---- what the rows are made of. Any lambda without captures fits, with or without the parameters that it
// doesn't need. The first parameter says on which native class the row works: when the object behind the
// script object is none of that class, the row isn't called. A row that asks for an HtmlPage gets the page
// that the object belongs to, and isn't called when that page has gone.
namespace script_rows {

HtmlPage* pageOf(Object* native);

template <class T>
T* receiver(Object* native) {
    if constexpr (std::is_same_v<T, HtmlPage>) {
        return pageOf(native);
    } else {
        return dynamic_cast<T*>(native);
    }
}

template <class F>
struct Parameters;
template <class L, class R, class First, class... Rest>
struct Parameters<R (L::*)(First, Rest...) const> {
    using Self = std::remove_cvref_t<First>;
    static constexpr int count = 1 + sizeof...(Rest);
};

template <class F>
ScriptValue answer(F&& call) {
    if constexpr (std::is_void_v<decltype(call())>) {
        call();
        return {};
    } else {
        return call();
    }
}

/// Answers false in `known` when the native object isn't one that the row works on.
using Body = ScriptValue (*)(Object* self, ScriptCall& call, bool& known);

template <class F>
ScriptValue run(Object* self, ScriptCall& call, bool& known) {
    using P = Parameters<decltype(&F::operator())>;
    if constexpr (std::is_same_v<typename P::Self, ScriptCall>) {
        return answer([&] { return F{}(call); });
    } else {
        auto* object = receiver<typename P::Self>(self);
        known = object != nullptr;
        if (!known) return {};
        if constexpr (P::count == 1) {
            return answer([&] { return F{}(*object); });
        } else {
            return answer([&] { return F{}(*object, call); });
        }
    }
}

template <class F>
ScriptValue assign(Object* self, ScriptCall& call, bool& known) {
    auto* object = receiver<typename Parameters<decltype(&F::operator())>::Self>(self);
    known = object != nullptr;
    if (known) F{}(*object, call[0]);
    return {};
}

}  // namespace script_rows

/// Reads a property: `[](View& view) { return view.getID(); }`, or a fixed text.
struct ScriptReader {
    ScriptReader() = default;
    ScriptReader(const char* fixedText) : text(fixedText) {}
    template <class F>
    requires std::is_class_v<F> ScriptReader(F) : body(script_rows::run<F>) {}
    script_rows::Body body = nullptr;
    const char* text = nullptr;
};

/// Writes a property: `[](View& view, ScriptArgument value) { view.setID(value.text()); }`.
struct ScriptWriter {
    ScriptWriter() = default;
    template <class F>
    requires std::is_class_v<F> ScriptWriter(F) : body(script_rows::assign<F>) {}
    script_rows::Body body = nullptr;
};

struct ScriptProperty {
    enum Access {
        Enumerable = 1,  // a loop over the object meets it
        ReadOnly = 2,    // writing does nothing
        Once = 4         // read-only; read once, then the object keeps the answer
    };
    const char* name;  // "Document|document" are two names of one property
    int tinyId;        // the property's number: style[3] is style.color. -1: none
    Access access;
    /// Without a reader the object keeps what the script writes, and reads give that back.
    ScriptReader read = {};
    /// Without a writer writing does nothing, unless there is no reader either.
    ScriptWriter write = {};
};

struct ScriptMethod {
    const char* name;
    int argumentCount;  // what `length` of the function says; calls may pass any number
    struct Function {
        template <class F>
        Function(F) : body(script_rows::run<F>) {}
        script_rows::Body body;
    } function;
};

/// Makes the native object for `new`; a null one leaves the script object without.
struct ScriptConstructor {
    ScriptConstructor() = default;
    template <class F>
    ScriptConstructor(F) : make([](ScriptCall& call) -> JRef<Object*> { return F{}(call); }) {}
    JRef<Object*> (*make)(ScriptCall& call) = nullptr;
};

/// Shows the garbage collector the functions that a native object keeps, see ScriptClass::keeps.
class ScriptKeeper {
  public:
    explicit ScriptKeeper(void* tracer) : tracer_(tracer) {}
    void visit(const ScriptObject& object);

  private:
    void* tracer_;
};

struct ScriptTrace {
    ScriptTrace() = default;
    template <class F>
    ScriptTrace(F)
        : body([](Object* native, ScriptKeeper& keeper) {
              using T = typename script_rows::Parameters<decltype(&F::operator())>::Self;
              if (auto* object = dynamic_cast<T*>(native)) F{}(*object, keeper);
          }) {}
    void (*body)(Object*, ScriptKeeper&) = nullptr;
};

class ScriptClass {
  public:
    const char* name;
    /// Objects also have all properties and methods of this class.
    const ScriptClass* base = nullptr;
    /// Without one scripts can't use `new`. Registered classes alone are found by name (ScriptClasses.h).
    ScriptConstructor construct = {};
    int constructorArguments = 0;
    /// What "Illegal operation on NativeObject ..." names when a script uses an object that has no native
    /// one. Null: such uses do nothing.
    const char* illegal = nullptr;
    /// Shows the functions that a native object keeps with ScriptObject::keepWhile.
    ScriptTrace keeps = {};
    std::vector<ScriptProperty> properties = {};
    std::vector<ScriptMethod> methods = {};
    std::vector<ScriptMethod> statics = {};

    /// A new script object of this class around a native one.
    ScriptValue of(const JRef<Object*>& native) const { return ScriptInstance{this, native}; }
};

template <class T>
T* ScriptArgument::native() const {
    return script_rows::receiver<T>(nativeObject());
}
