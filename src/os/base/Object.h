// The base of every engine object that is shared: a reference count and the three identity operations
// through which lists and maps find their keys and elements. Hold such objects in a JRef.
#pragma once

#include <atomic>
#include <cstdint>

#include "platform/base/WeakRef.h"

/// What Object::getClass answers; 0 for classes that do not override it.
enum ClassId { ClassIdNone = 0, ClassIdString = 1, ClassIdInteger = 2, ClassIdView = 3 };

class Object : public Weakable {
  public:
    Object() = default;
    /// A copy is a new object: it starts with no references.
    Object(const Object& other) : Weakable(other) {}
    Object& operator=(const Object&) { return *this; }
    virtual ~Object() = default;

    virtual void addRef() { references_.fetch_add(1, std::memory_order_relaxed); }
    /// Deletes the object when the count is back at exactly 0. An object on the stack or inside another
    /// one is never referenced and ends with its owner.
    virtual void release() {
        if (references_.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }
    /// How many references there are now.
    int64_t references() const { return references_.load(std::memory_order_relaxed); }
    virtual int hashCode();
    virtual bool equals(const Object& other);
    virtual int getClass() const { return ClassIdNone; }

  protected:
    /// Whether somebody holds a reference: only then may the object hand out references to itself.
    bool isShared() const { return references_.load(std::memory_order_relaxed) > 0; }

  private:
    // Atomic, because lists prepare rows and archives are unpacked on worker threads.
    // A subclass whose first field takes four bytes or less has it for free, in the rest of this word.
    std::atomic<int32_t> references_{0};
};
