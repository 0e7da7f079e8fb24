// A growable list of shared engine objects.
#pragma once

#include <vector>

#include "os/base/JRef.h"
#include "os/base/Object.h"

class String;

class ArrayList : public Object {
  public:
    ArrayList() : ArrayList(4) {}
    explicit ArrayList(int capacity);
    ArrayList(const ArrayList& other);

    bool ensureCapacity(int needed);
    void addElement(const JRef<Object*>& element);
    /// Answers the new length.
    int insert(const JRef<Object*>& element, int index);
    /// The element, or a null reference for an index outside the list.
    JRef<Object*> elementAt(int index) const;
    /// The same as the class that the caller knows it to be: list.at<String*>(0).
    template <class P>
    P at(int index) const {
        return index >= 0 && index < length() ? knownCast<P>(elements_[index].get()) : nullptr;
    }
    void setElementAt(const JRef<Object*>& element, int index);
    void removeAt(int index);
    bool remove(const JRef<Object*>& element);
    int indexOf(const JRef<Object*>& element) const;
    int lastIndexOf(const JRef<Object*>& element) const;
    bool contains(const JRef<Object*>& element) const { return indexOf(element) >= 0; }
    void clear();
    bool isEmpty() const { return elements_.empty(); }
    int length() const { return static_cast<int>(elements_.size()); }
    int capacity() const { return capacity_; }
    /// Side by side, for who compares many.
    const JRef<Object*>* data() const { return elements_.data(); }
    /// Fills up with new empty strings, or drops elements from the end.
    void setSize(int size);
    void addElements(const ArrayList& other);
    ArrayList& operator=(const ArrayList& other);
    /// The elements, read as strings, joined with ",".
    JRef<String*> toString() const;

  private:
    int capacity_;
    std::vector<JRef<Object*>> elements_;
};
