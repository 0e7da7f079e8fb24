// How a class of page scripts is written: as data. A ScriptClass holds rows of properties and methods; each
// row is a small function on the native object. The binder does everything else: it checks the class of
// `this` and of object arguments, converts values, keeps the native object while its script object lives and
// keeps the functions that native code holds. docs/script-classes.md shows a whole class.
#pragma once

#include <type_traits>
#include <vector>

#include "html/js/engine/ScriptSignature.h"
#include "html/js/engine/ScriptValue.h"
#include "os/base/ArrayList.h"

class HtmlPage;
class ScriptCall;
struct JSContext;
struct ScriptProperty;

/// One value that a script passes: an argument of a call, or what it assigns to a property.
class ScriptArgument {
  public:
    bool isUndefined() const;
    bool isNull() const;
    bool isBoolean() const;
    bool isNumber() const;
    bool isString() const;
    bool isObject() const;  // not null

    /// The script's own text of the value: "undefined", "null", "12", "true" ... An argument that may be left
    /// out is empty when it is missing, undefined or null.
    JRef<String*> text() const;
    /// A boolean, or the texts "true" and "false" in any case. Numbers and all others give the default.
    bool boolean(bool defaultValue) const;
    /// A number cut to an int, or a text of digits; all others give the default.
    int integer(int defaultValue) const;
    /// Whether the script would take the value for true.
    bool truth() const;
    /// The script's own number of the value. False, and the number unchanged, when an object refuses.
    bool toNumber(double& number) const;
    /// The same as a 32-bit integer.
    bool toInt32(int& number) const;
    /// An array, or what stands for an empty one: null and the empty text.
    bool isList() const;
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
    /// The native object behind a script object, or null when the value isn't one or is of another class. The
    /// log tells of that, unless any Object will do.
    template <class T>
    T* native() const;

    ScriptArgument(JSContext* context, const void* value, bool isOptional = false)
        : context_(context), value_(value), isOptional_(isOptional) {}

  private:
    Object* nativeObject() const;
    static void noteOther();
    JSContext* context_;
    const void* value_;  // a rooted value of the engine
    bool isOptional_;
};

/// A call from a script into native code.
class ScriptCall {
  public:
    /// Without those at the end that may be left out and are undefined: they are as good as missing.
    int count() const { return count_; }
    /// A missing argument is undefined.
    ScriptArgument operator[](int index) const;
    /// The argument's text when the script passed exactly so many arguments, else an empty text.
    JRef<String*> text(int index, int expectedCount) const;
    /// The context of the page whose script calls.
    JScript* script() const;
    /// That page; null once it has gone.
    HtmlPage* page() const;
    /// The script object that the method was called on.
    ScriptObject self() const;
    /// The row of the property that is read or written; null in a method.
    const ScriptProperty* property() const;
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

// ---- What the rows are made of: functions, or lambdas without captures, with or without the parameters that
// they don't need. The first parameter says on which native class the row works: when the object behind the
// script object is none of that class, the row isn't called. A row that asks for an HtmlPage gets the page
// that the object belongs to, and isn't called when that page has gone. A row that only asks for the call is
// always called.
class ScriptRow {
  public:
    ScriptRow() = default;
    template <class F>
    requires std::is_class_v<F> ScriptRow(F lambda) : ScriptRow(+lambda) {}
    template <class R, class First, class... Rest>
    ScriptRow(R (*function)(First, Rest...))
        : gives(nameOf<R>()),
          function_(reinterpret_cast<void (*)()>(function)),
          run_(run<R, First, Rest...>) {}

    std::string_view gives = {};  // "text", "number" or "boolean", where the function's type tells

    explicit operator bool() const { return run_; }
    /// `known` becomes false when the native object isn't one that the row works on.
    ScriptValue operator()(Object* native, ScriptCall& call, bool& known) const {
        return run_(function_, native, call, known);
    }

    static HtmlPage* pageOf(Object* native);
    template <class T>
    static T* receiver(Object* native) {
        if constexpr (std::is_same_v<T, HtmlPage>) {
            return pageOf(native);
        } else {
            return dynamic_cast<T*>(native);
        }
    }

  private:
    template <class R>
    static constexpr std::string_view nameOf() {
        if (std::is_same_v<R, bool>) return "boolean";
        if (std::is_arithmetic_v<R>) return "number";
        return std::is_convertible_v<R, JRef<String*>> || std::is_convertible_v<R, std::string> ? "text" : "";
    }
    template <class P>
    static decltype(auto) parameter(ScriptCall& call) {
        if constexpr (std::is_same_v<std::remove_cvref_t<P>, ScriptArgument>) {
            return call[0];
        } else {
            return (call);
        }
    }
    template <class R, class First, class... Rest>
    static ScriptValue run(void (*erased)(), Object* native, ScriptCall& call, bool& known) {
        const auto function = reinterpret_cast<R (*)(First, Rest...)>(erased);
        const auto answer = [&](auto& first) -> ScriptValue {
            if constexpr (std::is_void_v<R>) {
                function(first, parameter<Rest>(call)...);
                return {};
            } else {
                return function(first, parameter<Rest>(call)...);
            }
        };
        if constexpr (std::is_same_v<First, ScriptCall&>) {
            return answer(call);
        } else {
            auto* object = receiver<std::remove_cvref_t<First>>(native);
            known = object != nullptr;
            return known ? answer(*object) : ScriptValue();
        }
    }

    void (*function_)() = nullptr;
    ScriptValue (*run_)(void (*)(), Object*, ScriptCall&, bool&) = nullptr;
};

struct ScriptProperty {
    enum Access {
        Enumerable = 1,  // a loop over the object meets it
        ReadOnly = 2,    // writing does nothing
        Once = 4         // read-only; read once, then the object keeps the answer
    };
    ScriptSignature signature;  // "value -> text // the photo's path"; "Util|util" has two names
    int tinyId;                 // the property's number: style[3] is style.color
    Access access;
    /// `[](View& view) { return view.getID(); }`, or a fixed text. Without a reader the object keeps what the
    /// script writes, and reads give that back.
    struct Reader : ScriptRow {
        using ScriptRow::ScriptRow;
        Reader(const char* fixedText) : text(fixedText) { gives = "text"; }
        const char* text = nullptr;
    } read = {};
    /// `[](View& view, ScriptArgument value) { view.setID(value.text()); }`. Without a writer writing does
    /// nothing, unless there is no reader either.
    ScriptRow write = {};
};

struct ScriptMethod {
    ScriptSignature signature;  // "insert(table, names[], values[]) -> boolean"; calls may pass any number
    ScriptRow function;
    /// Before a method of a view or of the window runs, the changes that wait are laid out. One that scripts
    /// call in loops, and that needs no size, place or native view, says so.
    enum Needs { NeedsLayout, NeedsNoLayout } needs = NeedsLayout;
};

/// Makes the native object for `new`; a null one leaves the script object without.
class ScriptConstructor {
  public:
    ScriptConstructor() = default;
    template <class F>
    requires std::is_class_v<F> ScriptConstructor(F lambda) : ScriptConstructor(+lambda) {}
    template <class T>
    ScriptConstructor(T (*function)(ScriptCall&))
        : function_(reinterpret_cast<void (*)()>(function)),
          run_([](void (*erased)(), ScriptCall& call) -> JRef<Object*> {
              return reinterpret_cast<T (*)(ScriptCall&)>(erased)(call);
          }) {}
    explicit operator bool() const { return run_; }
    JRef<Object*> operator()(ScriptCall& call) const { return run_(function_, call); }

  private:
    void (*function_)() = nullptr;
    JRef<Object*> (*run_)(void (*)(), ScriptCall&) = nullptr;
};

/// Shows the garbage collector the functions that a native object keeps, see ScriptClass::keeps.
class ScriptKeeper {
  public:
    explicit ScriptKeeper(void* tracer) : tracer_(tracer) {}
    void visit(const ScriptObject& object);

  private:
    void* tracer_;
};

class ScriptClass {
  public:
    const char* name;
    /// Objects also have all properties and methods of this class.
    const ScriptClass* base = nullptr;
    /// Without one scripts can't use `new`. Registered classes alone are found by name (ScriptClasses.h).
    ScriptConstructor construct = {};
    ScriptSignature constructorArguments = "()";
    /// What "Illegal operation on NativeObject ..." names when a script uses an object that has no native
    /// one. Null: such uses do nothing.
    const char* illegal = nullptr;
    /// A native object has one script object of this class as long as that lives, and gets it again on every
    /// look-up. Otherwise each look-up makes a new one.
    bool hasOneObject = false;
    /// Shows the functions that a native object keeps with ScriptObject::keepWhile.
    void (*keeps)(Object& native, ScriptKeeper& keeper) = nullptr;
    /// False for a view whose numbers are counts and indexes, and whose methods need no size or native view:
    /// a script that uses it never waits for a layout.
    bool needsLayout = true;
    std::vector<ScriptProperty> properties = {};
    std::vector<ScriptMethod> methods = {};
    std::vector<ScriptMethod> statics = {};

    /// A new script object of this class around a native one.
    ScriptValue of(const JRef<Object*>& native) const { return ScriptInstance{this, native}; }
    /// With hasOneObject: the script object that the native one has now, or an empty one.
    static ScriptObject objectOf(Object* native);
};

/// As ScriptArgument::integer, but a number with a fraction gives the default too.
int JSVALTOINT(const ScriptArgument& value, int defaultValue);

template <class T>
T* ScriptArgument::native() const {
    T* const found = ScriptRow::receiver<T>(nativeObject());
    if (!found && !std::is_same_v<T, Object>) noteOther();
    return found;
}
