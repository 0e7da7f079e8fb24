// What a row answers that gives a whole list of objects or texts: the native elements, as they stand in a
// list that native code keeps anyway. A loop asks for the list in each step; script values are made only for
// elements that the script hasn't got yet. To be answered at once: the native list is read, not copied.
#pragma once

#include "html/js/engine/ScriptClass.h"

class ScriptElements : public Object {
  public:
    virtual Object* native(size_t index) const = 0;
    /// What scripts get for it: an object or a text.
    virtual ScriptValue value(size_t index) const = 0;

    size_t count = 0;
    /// The native elements' addresses side by side: loops that change one after the other ask each time
    /// whether all are there. Null for texts that were made for this answer: the next one has others.
    const void* addresses = nullptr;
    /// What the script objects know beside their elements: those of another owner are others.
    const Object* owner = nullptr;
    /// Of a native list that counts its changes: as long as this number is the same, so are the elements.
    uint64_t state = 0;

    /// An answer from references or pointers that stand side by side, and a function that gives the value at
    /// an index.
    template <class P, class Make>
    static ScriptValue of(const P* natives, size_t count, Make make, const Object* owner = nullptr,
                          uint64_t state = 0);
    template <class T>
    static ScriptValue of(const ScriptClass& kind, const std::vector<JRef<T*>>& natives) {
        return of(natives.data(), natives.size(), [&](size_t i) { return kind.of(natives[i]); });
    }
    /// The elements of an answer; null for any other.
    static const ScriptElements* in(const ScriptValue& answer) {
        const auto* instance = std::get_if<ScriptInstance>(&answer.variant());
        return instance && !instance->scriptClass ? static_cast<ScriptElements*>(instance->native.get())
                                                  : nullptr;
    }
};

template <class P, class Make>
ScriptValue ScriptElements::of(const P* natives, size_t count, Make make, const Object* owner,
                               uint64_t state) {
    static_assert(sizeof(P) == sizeof(void*));
    class Elements final : public ScriptElements {
      public:
        Elements(const P* natives, Make make) : natives_(natives), make_(make) {}
        Object* native(size_t index) const override {
            return natives_ && natives_[index] ? &*natives_[index] : nullptr;
        }
        ScriptValue value(size_t index) const override { return make_(index); }

      private:
        const P* const natives_;
        const Make make_;
    };
    const JRef<Elements*> elements = new Elements(natives, make);
    elements->count = count;
    elements->addresses = natives;
    elements->owner = owner;
    elements->state = state;
    return ScriptInstance{nullptr, JRef<Object*>(elements)};
}
