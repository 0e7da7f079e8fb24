#include "os/base/ArrayList.h"

#include <algorithm>
#include <cstring>
#include <new>

#include "os/base/String.h"
#include "os/base/Texts.h"

ArrayList::ArrayList(int capacity) : capacity_(std::max(capacity, 0)) {}

ArrayList::ArrayList(const ArrayList& other)
    : Object(other), capacity_(other.capacity_), elements_(other.elements_) {}

ArrayList& ArrayList::operator=(const ArrayList& other) {
    if (this != &other) {
        elements_ = other.elements_;
        capacity_ = other.capacity_;
    }
    return *this;
}

bool ArrayList::ensureCapacity(int needed) {
    if (needed > capacity_) capacity_ = needed < 64 ? needed * 2 : needed + 64;
    return true;
}

void ArrayList::addElement(const JRef<Object*>& element) {
    ensureCapacity(length() + 1);
    elements_.push_back(element);
}

int ArrayList::insert(const JRef<Object*>& element, int index) {
    ensureCapacity(length() + 1);
    elements_.insert(elements_.begin() + std::clamp(index, 0, length()), element);
    return length();
}

JRef<Object*> ArrayList::elementAt(int index) const {
    return index >= 0 && index < length() ? elements_[index] : nullptr;
}

void ArrayList::setElementAt(const JRef<Object*>& element, int index) {
    if (index >= 0 && index < length()) elements_[index] = element;
}

void ArrayList::removeAt(int index) {
    if (index < 0 || index >= length()) return;
    const JRef<Object*> removed = std::move(elements_[index]);  // its end may look at this list
    // The references behind it move as they are: one by one that takes long in a list of thousands.
    JRef<Object*>* const place = &elements_[index];
    std::memmove(static_cast<void*>(place), place + 1, sizeof removed * (length() - index - 1));
    new (&elements_.back()) JRef<Object*>;
    elements_.pop_back();
}

bool ArrayList::remove(const JRef<Object*>& element) {
    const int index = indexOf(element);
    removeAt(index);
    return index >= 0;
}

namespace {
auto matches(const JRef<Object*>& sought) {
    return [&sought](const JRef<Object*>& element) {
        return element == sought || (element && sought && element->equals(*sought));
    };
}
}  // namespace

int ArrayList::indexOf(const JRef<Object*>& element) const {
    const auto found = std::find_if(elements_.begin(), elements_.end(), matches(element));
    return found == elements_.end() ? -1 : static_cast<int>(found - elements_.begin());
}

int ArrayList::lastIndexOf(const JRef<Object*>& element) const {
    const auto found = std::find_if(elements_.rbegin(), elements_.rend(), matches(element));
    return static_cast<int>(elements_.rend() - found) - 1;
}

void ArrayList::clear() {
    std::vector<JRef<Object*>> removed;
    removed.swap(elements_);
}

void ArrayList::setSize(int size) {
    while (length() > std::max(size, 0)) removeAt(length() - 1);
    while (length() < size) addElement(new String());
}

void ArrayList::addElements(const ArrayList& other) {
    const int count = other.length();  // the other list may be this one
    for (int i = 0; i < count; ++i) addElement(other.elementAt(i));
}

JRef<String*> ArrayList::toString() const {
    std::string joined;
    for (int i = 0; i < length(); ++i) {
        if (i > 0) joined += ',';
        joined += textOf(elements_[i].get());
    }
    return new String(joined);
}
