// A hash table of shared engine objects, found through their hashCode and equals. Its order of iteration
// (buckets, newest entry first) is visible in texts that pages and servers read, so it is fixed.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "os/base/JRef.h"
#include "os/base/Object.h"

class ArrayList;
class String;

class HashMap : public Object {
  public:
    HashMap() : HashMap(64) {}
    explicit HashMap(int buckets);
    HashMap(const HashMap&) = delete;
    HashMap& operator=(const HashMap&) = delete;
    ~HashMap() override;

    void put(const JRef<Object*>& key, const JRef<Object*>& value);
    /// A String key and a String value.
    void put(const char* key, const char* value);
    JRef<Object*> get(const JRef<Object*>& key) const;
    /// Finds String keys only.
    JRef<Object*> get(const char* key) const;
    bool containsKey(const JRef<Object*>& key) const;
    bool contains(const JRef<Object*>& value) const;
    /// Answers the value that was removed, or a null reference.
    JRef<Object*> remove(const JRef<Object*>& key);
    int size() const { return count_; }
    bool isEmpty() const { return count_ == 0; }
    void clear();
    void rehash();

    /// keyAt and valueAt answer between these two calls; the map must not change meanwhile.
    void beginInterate() const;
    JRef<Object*> keyAt(int index) const;
    JRef<Object*> valueAt(int index) const;
    void endInterate() const;

    /// All keys or all values side by side, in the order of iteration, and a number that is another one after
    /// each change. They follow a few changes: a loop may change the map and ask again in each step.
    struct Line {
        std::vector<Object*> elements;
        uint64_t state = 0;
    };
    const Line& keyLine() { return lines().keys; }
    const Line& valueLine() { return lines().values; }

    void keys(ArrayList& into) const;
    void elements(ArrayList& into) const;
    JRef<String*> toString() const;
    bool add(const JRef<HashMap*>& other);
    JRef<HashMap*> clone();

  private:
    struct Entry;
    struct Lines {
        Line keys, values;
        int changesSinceAsked = 0;
    };
    Entry*& bucketOf(Object& key) const;
    Entry*& placeOf(Object& key) const;
    Entry* find(Object* key) const;
    void link(Entry& entry);
    void unlink(Entry& entry);
    Lines& lines();
    void changeLines(const Entry& entry, int more);
    void copyInto(HashMap& other) const;
    /// In the order of iteration.
    std::vector<Entry*> entries() const;
    int bucketCount_;
    std::unique_ptr<Entry*[]> buckets_;  // made by the first put
    // "r12" and "r21" have the same hashCode, which the order needs: a large map finds its keys here.
    std::unique_ptr<Entry*[]> places_;
    std::unique_ptr<Lines> lines_;
    int count_ = 0;
    mutable std::vector<Entry*> snapshot_;
};
