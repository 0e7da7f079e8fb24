// Finds the views of a page by a text: their id, their name, their tag. The views enter and leave by
// themselves; the register keeps none of them alive.
#pragma once

#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "os/base/ArrayList.h"
#include "os/base/String.h"

class View;

class ViewRegister {
  public:
    /// A missing or empty key registers nothing.
    void add(const JRef<String*>& key, View* view);
    void remove(const JRef<String*>& key, View* view);
    void clear();

    /// The views under the key in the order of their registration.
    std::vector<View*> views(const JRef<String*>& key) const;
    /// The same without a copy, to be read at once, and a number that is another one after each change.
    struct InPlace {
        std::span<View* const> views;
        uint64_t state = 0;
    };
    InPlace viewsInPlace(const JRef<String*>& key);
    /// The same as a list of the engine, which keeps the views.
    JRef<ArrayList*> list(const JRef<String*>& key) const;
    View* first(const JRef<String*>& key) const;
    View* last(const JRef<String*>& key) const;

  private:
    /// Views that left are empty places. Both ends are kept free of them, as a tree of views ends in order:
    /// so taking out ten thousand rows one by one stays cheap.
    struct List {
        std::vector<View*> places;
        size_t begin = 0;
        size_t gaps = 0;  // empty places between both ends
        uint64_t state = 0;
    };
    struct SameText {
        size_t operator()(const JRef<String*>& key) const noexcept {
            return std::hash<std::string>()(key->str());  // hashCode() is the same for "r12" and "r21"
        }
        bool operator()(const JRef<String*>& a, const JRef<String*>& b) const { return a->str() == b->str(); }
    };
    template <class T>
    using Table = std::unordered_map<JRef<String*>, T, SameText, SameText>;

    View* single(const JRef<String*>& key) const;
    const List* find(const JRef<String*>& key) const;
    // A key stands in one of both. Most ids name one view, and need no list.
    Table<View*> singles_;
    Table<List> lists_;
};
