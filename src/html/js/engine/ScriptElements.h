// What a row answers that gives a whole list of objects or texts: the native elements, as they stand in a
// list that native code keeps anyway. A loop asks for the list in each step; script values are made only for
// elements that the script hasn't got yet. To be answered at once: the native list is read, not copied.
#pragma once

#include <cstring>

#include "html/js/engine/ScriptClass.h"

class ScriptElements : public Object {
  public:
    using Natives = std::vector<const Object*>;
    struct Same {
        size_t before = 0, behind = 0;
    };

    virtual size_t count() const = 0;
    /// Null in a list of texts that were made for this answer: the next one has others.
    virtual Object* native(size_t index) const = 0;
    /// What scripts get for it: an object or a text.
    virtual ScriptValue value(size_t index) const = 0;
    /// How many elements at the start, and how many others at the end, are as they were.
    virtual Same compare(const Natives& earlier) const = 0;
    /// What the script objects know beside their elements: those of another owner are others.
    const Object* owner = nullptr;
    /// The native references side by side, where they are those of plain objects: loops that change one
    /// element after the other ask each time whether all are there.
    const void* references = nullptr;

    /// An answer from a function that gives the native element at an index, and one that gives its value.
    template <class At, class Make>
    static ScriptValue of(size_t count, At at, Make make, const Object* owner = nullptr,
                          const void* references = nullptr);
    template <class T>
    static ScriptValue of(const ScriptClass& kind, const std::vector<JRef<T*>>& natives) {
        const T* first = natives.empty() ? nullptr : natives.front().get();
        const bool arePlain = static_cast<const void*>(first) == static_cast<const Object*>(first);
        return of(
            natives.size(), [&natives](size_t i) { return natives[i].get(); },
            [&](size_t i) { return kind.of(natives[i]); }, nullptr, arePlain ? natives.data() : nullptr);
    }
    /// The elements of an answer; null for any other.
    static const ScriptElements* in(const ScriptValue& answer) {
        const auto* instance = std::get_if<ScriptInstance>(&answer.variant());
        return instance && !instance->scriptClass ? static_cast<ScriptElements*>(instance->native.get())
                                                  : nullptr;
    }
};

template <class At, class Make>
ScriptValue ScriptElements::of(size_t count, At at, Make make, const Object* owner, const void* references) {
    class Elements final : public ScriptElements {
      public:
        Elements(size_t count, At at, Make make) : count_(count), at_(at), make_(make) {}
        size_t count() const override { return count_; }
        Object* native(size_t index) const override { return at_(index); }
        ScriptValue value(size_t index) const override { return make_(index); }
        Same compare(const Natives& earlier) const override {
            static_assert(sizeof earlier[0] == sizeof(Object*));
            if (references && count_ == earlier.size() &&
                std::memcmp(references, earlier.data(), count_ * sizeof earlier[0]) == 0)
                return {count_, 0};
            Same same;
            if (earlier.empty() || !earlier[0]) return same;
            const size_t fewer = std::min(count_, earlier.size());
            while (same.before < fewer && earlier[same.before] == at_(same.before)) ++same.before;
            const size_t most = fewer - same.before;
            while (same.behind < most &&
                   earlier[earlier.size() - 1 - same.behind] == at_(count_ - 1 - same.behind))
                ++same.behind;
            return same;
        }

      private:
        const size_t count_;
        const At at_;
        const Make make_;
    };
    const JRef<Elements*> elements = new Elements(count, at, make);
    elements->owner = owner;
    elements->references = references;
    return ScriptInstance{nullptr, JRef<Object*>(elements)};
}
