// What a row answers that gives a whole list of objects: the native elements, as they stand in a list that
// native code keeps anyway. A loop asks for the list in each step; script objects are made only for elements
// that the script hasn't got yet. To be answered at once: the native list is read, not copied.
#pragma once

#include <cstring>

#include "html/js/engine/ScriptClass.h"

class ScriptElements : public Object {
  public:
    using Natives = std::vector<const Object*>;
    struct Same {
        size_t before = 0, behind = 0;

        /// `at` gives what the list holds now.
        template <class Element, class At>
        static Same of(const std::vector<Element>& earlier, size_t count, const At& at) {
            const size_t fewer = std::min(count, earlier.size());
            Same same;
            while (same.before < fewer && earlier[same.before] == at(same.before)) ++same.before;
            const size_t most = fewer - same.before;
            while (same.behind < most &&
                   earlier[earlier.size() - 1 - same.behind] == at(count - 1 - same.behind))
                ++same.behind;
            return same;
        }
    };

    virtual size_t count() const = 0;
    virtual const Object* native(size_t index) const = 0;
    virtual ScriptValue object(size_t index) const = 0;
    /// How many elements at the start, and how many others at the end, are as they were.
    virtual Same compare(const Natives& earlier) const = 0;
    /// Where it is a list of texts, which have no native elements; null for objects.
    virtual const std::string* text(size_t) const { return nullptr; }
    virtual Same compareTexts(const std::vector<std::string>&) const { return {}; }
    /// What the script objects know beside their elements: those of another owner are others.
    const Object* owner = nullptr;
    /// The native references side by side, where they are those of plain objects: loops that change one
    /// element after the other ask each time whether all are there.
    const void* references = nullptr;
    /// Whether scripts get values, such as texts, which don't hold their native elements.
    bool areValues = false;

    /// An answer from a function that gives the native element at an index, and one that makes its object.
    template <class At, class Make>
    static ScriptValue of(size_t count, At at, Make make, const Object* owner = nullptr,
                          const void* references = nullptr, bool areValues = false);
    template <class T>
    static ScriptValue of(const ScriptClass& kind, const std::vector<JRef<T*>>& natives) {
        static_assert(sizeof(JRef<T*>) == sizeof(Object*));
        const T* first = natives.empty() ? nullptr : natives.front().get();
        const bool arePlain = static_cast<const void*>(first) == static_cast<const Object*>(first);
        return of(
            natives.size(), [&natives](size_t i) { return natives[i].get(); },
            [&](size_t i) { return kind.of(natives[i]); }, nullptr, arePlain ? natives.data() : nullptr);
    }
    /// The same for texts: the function gives one as it stands natively.
    template <class At>
    static ScriptValue ofTexts(size_t count, At at);
    /// The elements of an answer; null for any other.
    static const ScriptElements* in(const ScriptValue& answer) {
        const auto* instance = std::get_if<ScriptInstance>(&answer.variant());
        return instance && !instance->scriptClass ? static_cast<ScriptElements*>(instance->native.get())
                                                  : nullptr;
    }
};

template <class At, class Make>
ScriptValue ScriptElements::of(size_t count, At at, Make make, const Object* owner, const void* references,
                               bool areValues) {
    class Elements final : public ScriptElements {
      public:
        Elements(size_t count, At at, Make make) : count_(count), at_(at), make_(make) {}
        size_t count() const override { return count_; }
        const Object* native(size_t index) const override { return at_(index); }
        ScriptValue object(size_t index) const override { return make_(index); }
        Same compare(const Natives& earlier) const override {
            if (references && count_ == earlier.size() &&
                std::memcmp(references, earlier.data(), count_ * sizeof earlier[0]) == 0)
                return {count_, 0};
            return Same::of(earlier, count_, at_);
        }

      private:
        const size_t count_;
        const At at_;
        const Make make_;
    };
    const JRef<Elements*> elements = new Elements(count, at, make);
    elements->owner = owner;
    elements->references = references;
    elements->areValues = areValues;
    return ScriptInstance{nullptr, JRef<Object*>(elements)};
}

template <class At>
ScriptValue ScriptElements::ofTexts(size_t count, At at) {
    class Texts final : public ScriptElements {
      public:
        Texts(size_t count, At at) : count_(count), at_(at) {}
        size_t count() const override { return count_; }
        const Object* native(size_t) const override { return nullptr; }
        ScriptValue object(size_t index) const override { return at_(index); }
        Same compare(const Natives&) const override { return {}; }
        const std::string* text(size_t index) const override { return &at_(index); }
        Same compareTexts(const std::vector<std::string>& earlier) const override {
            return Same::of(earlier, count_, at_);
        }

      private:
        const size_t count_;
        const At at_;
    };
    return ScriptInstance{nullptr, JRef<Object*>(new Texts(count, at))};
}
