// A reference that empties itself when its object dies. Delegates, owners and targets of late calls
// (timers, animation ends, answers) are held this way, so nothing late touches what is gone.
#pragma once

#include <atomic>
#include <memory>
#include <utility>

/// Tells whether an object still lives, also after its end. One word, since every engine object has one.
class LifeSign {
  public:
    LifeSign() = default;
    LifeSign(const LifeSign& other) : shared_(other.shared_) {
        if (shared_) shared_->holders.fetch_add(1, std::memory_order_relaxed);
    }
    LifeSign(LifeSign&& other) noexcept : shared_(std::exchange(other.shared_, nullptr)) {}
    LifeSign& operator=(LifeSign other) noexcept {
        std::swap(shared_, other.shared_);
        return *this;
    }
    ~LifeSign() {
        if (shared_) release();
    }

    bool isAlive() const { return shared_ && shared_->isAlive.load(std::memory_order_relaxed); }

  private:
    friend class Weakable;
    struct Shared {
        std::atomic<int> holders{1};  // calls that carry one are copied between threads
        std::atomic<bool> isAlive{true};
    };
    void release();
    Shared* shared_ = nullptr;
};

/// Base of everything that a WeakRef can point at. Main thread only.
class Weakable {
  protected:
    Weakable() = default;
    Weakable(const Weakable&) {}
    Weakable& operator=(const Weakable&) { return *this; }
    ~Weakable() {
        if (life_.shared_) life_.shared_->isAlive = false;
    }

  private:
    template <class T>
    friend class WeakRef;
    const LifeSign& life() const;
    mutable LifeSign life_;  // made when the first WeakRef asks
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

    T* get() const { return life_.isAlive() ? object_ : nullptr; }
    T* operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }
    /// It pointed at an object, and that one has died. A WeakRef that never pointed at any isn't gone.
    bool isGone() const { return object_ && !life_.isAlive(); }
    bool operator==(const T* other) const { return get() == other; }

  private:
    template <class U>
    friend class WeakRef;
    T* object_ = nullptr;
    LifeSign life_;
};
