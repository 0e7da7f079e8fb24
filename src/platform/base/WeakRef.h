// A reference that empties itself when its object dies. Delegates, owners and targets of late calls
// (timers, animation ends, answers) are held this way, so nothing late touches what is gone.
#pragma once

#include <memory>

/// Base of everything that a WeakRef can point at. Main thread only.
class Weakable {
  protected:
    Weakable() = default;
    Weakable(const Weakable&) {}
    Weakable& operator=(const Weakable&) { return *this; }
    ~Weakable() = default;

  private:
    template <class T>
    friend class WeakRef;
    std::weak_ptr<char> life() const {
        if (!life_) life_ = std::make_shared<char>();
        return life_;
    }
    mutable std::shared_ptr<char> life_;  // made when the first WeakRef asks
};

/// Points at a T, or at nothing once the T is gone. T may be an interface that is not Weakable itself,
/// as long as the object given is.
template <class T>
class WeakRef {
  public:
    WeakRef() = default;
    WeakRef(std::nullptr_t) {}
    template <class U>
    WeakRef(U* object) : object_(object) {
        if (object) life_ = static_cast<const Weakable*>(object)->life();
    }
    template <class U>
    WeakRef(const WeakRef<U>& other) : object_(other.object_), life_(other.life_) {}

    T* get() const { return life_.expired() ? nullptr : object_; }
    T* operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }
    /// It pointed at an object, and that one has died. A WeakRef that never pointed at any isn't gone.
    bool isGone() const { return object_ && life_.expired(); }
    bool operator==(const T* other) const { return get() == other; }

  private:
    template <class U>
    friend class WeakRef;
    T* object_ = nullptr;
    std::weak_ptr<char> life_;
};
