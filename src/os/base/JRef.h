// The one-word smart reference to an engine object: JRef<String*>, JRef<View*>.
#pragma once

#include <cstddef>
#include <type_traits>
#include <typeinfo>
#include <utility>

template <class P>
class JRef {
    static_assert(std::is_pointer_v<P>, "write JRef<String*>, not JRef<String>");

  public:
    JRef() = default;
    JRef(std::nullptr_t) {}
    JRef(P object) : object_(object) {
        if (object_) object_->addRef();
    }
    JRef(const JRef& other) : JRef(other.object_) {}
    JRef(JRef&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    /// From a reference to a subclass.
    template <class Q>
    requires std::is_convertible_v<Q, P> JRef(const JRef<Q>& other) : JRef(static_cast<P>(other.get())) {}
    ~JRef() {
        if (object_) object_->release();
    }

    /// The new object is referenced before the old one is released: the source may live inside the old one.
    JRef& operator=(const JRef& other) {
        assign(other.object_);
        return *this;
    }
    JRef& operator=(JRef&& other) noexcept {
        if (this != &other) {
            P old = std::exchange(object_, std::exchange(other.object_, nullptr));
            if (old) old->release();
        }
        return *this;
    }
    /// From a reference to a subclass. The other way round takes a jrefCast.
    template <class Q>
    requires std::is_convertible_v<Q, P> JRef& operator=(const JRef<Q>& other) {
        assign(other.get());
        return *this;
    }

    P get() const { return object_; }
    P operator->() const { return object_; }
    auto& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }
    bool operator==(const JRef& other) const { return object_ == other.object_; }
    bool operator==(P other) const { return object_ == other; }
    bool operator==(std::nullptr_t) const { return object_ == nullptr; }

  private:
    void assign(P object) {
        if (object == object_) return;
        if (object) object->addRef();
        P old = std::exchange(object_, object);
        if (old) old->release();
    }
    P object_ = nullptr;
};

/// Ends the program: an object was taken for a class that it doesn't have.
[[noreturn]] void reportWrongCast(const std::type_info& actual, const std::type_info& wanted);

/// An object as the class that the caller knows it to be. The build with sanitizers checks that it is.
template <class P, class Q>
P knownCast(Q* object) {
#ifdef KEST_CHECKED_CASTS
    if (object && !dynamic_cast<P>(object)) reportWrongCast(typeid(*object), typeid(P));
#endif
    return static_cast<P>(object);
}

/// The element of a container as the class that the caller knows it to be.
template <class P, class Q>
JRef<P> jrefCast(const JRef<Q>& other) {
    return JRef<P>(knownCast<P>(other.get()));
}
