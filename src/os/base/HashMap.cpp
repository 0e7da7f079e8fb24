#include "os/base/HashMap.h"

#include <algorithm>

#include "os/base/ArrayList.h"
#include "os/base/String.h"
#include "os/base/Texts.h"

struct HashMap::Entry {
    JRef<Object*> key;
    JRef<Object*> value;
    Entry* next;
};

HashMap::HashMap(int buckets) : bucketCount_(std::max(buckets, 1)) {}

HashMap::~HashMap() {
    clear();
}

HashMap::Entry*& HashMap::bucketOf(Object& key) {
    const unsigned hash = static_cast<unsigned>(key.hashCode());
    return buckets_[(static_cast<int>(hash) < 0 ? 0u - hash : hash) % buckets_.size()];
}

HashMap::Entry* HashMap::find(Object* key) const {
    if (!key || count_ == 0) return nullptr;
    Entry* entry = const_cast<HashMap*>(this)->bucketOf(*key);
    while (entry && entry->key != key && !key->equals(*entry->key)) entry = entry->next;
    return entry;
}

void HashMap::put(const JRef<Object*>& key, const JRef<Object*>& value) {
    if (!key) return;
    if (Entry* present = find(key.get())) {
        present->value = value;
        return;
    }
    if (buckets_.empty()) buckets_.resize(bucketCount_);
    Entry*& head = bucketOf(*key);
    head = new Entry{key, value, head};
    if (++count_ >= bucketCount_ / 2) rehash();
}

void HashMap::put(const char* key, const char* value) {
    put(new String(key), new String(value));
}

void HashMap::rehash() {
    bucketCount_ *= 2;
    std::vector<Entry*> old(bucketCount_);
    old.swap(buckets_);
    for (Entry* entry : old) {
        while (entry) {
            Entry* next = entry->next;
            Entry*& head = bucketOf(*entry->key);
            entry->next = head;
            head = entry;
            entry = next;
        }
    }
}

JRef<Object*> HashMap::get(const JRef<Object*>& key) const {
    const Entry* entry = find(key.get());
    return entry ? entry->value : nullptr;
}

JRef<Object*> HashMap::get(const char* key) const {
    String text(key);
    const Entry* entry = find(&text);
    return entry ? entry->value : nullptr;
}

bool HashMap::containsKey(const JRef<Object*>& key) const {
    return find(key.get()) != nullptr;
}

bool HashMap::contains(const JRef<Object*>& value) const {
    for (const Entry* entry : entries()) {
        if (entry->value == value || (value && entry->value && value->equals(*entry->value))) return true;
    }
    return false;
}

JRef<Object*> HashMap::remove(const JRef<Object*>& key) {
    Entry* entry = find(key.get());
    if (!entry) return nullptr;
    Entry** link = &bucketOf(*entry->key);
    while (*link != entry) link = &(*link)->next;
    *link = entry->next;
    --count_;
    const JRef<Object*> value = entry->value;
    delete entry;
    return value;
}

void HashMap::clear() {
    const std::vector<Entry*> removed = entries();
    std::fill(buckets_.begin(), buckets_.end(), nullptr);
    count_ = 0;
    snapshot_.clear();
    for (Entry* entry : removed) delete entry;
}

std::vector<HashMap::Entry*> HashMap::entries() const {
    std::vector<Entry*> all;
    all.reserve(count_);
    if (count_ > 0) {
        for (Entry* entry : buckets_) {
            for (; entry; entry = entry->next) all.push_back(entry);
        }
    }
    return all;
}

void HashMap::beginInterate() const {
    snapshot_ = entries();
}
void HashMap::endInterate() const {
    snapshot_.clear();
}

JRef<Object*> HashMap::keyAt(int index) const {
    return index >= 0 && index < static_cast<int>(snapshot_.size()) ? snapshot_[index]->key : nullptr;
}
JRef<Object*> HashMap::valueAt(int index) const {
    return index >= 0 && index < static_cast<int>(snapshot_.size()) ? snapshot_[index]->value : nullptr;
}

void HashMap::keys(ArrayList& into) const {
    for (const Entry* entry : entries()) into.addElement(new String(textOf(entry->key.get())));
}

void HashMap::elements(ArrayList& into) const {
    for (const Entry* entry : entries()) into.addElement(new String(textOf(entry->value.get())));
}

JRef<String*> HashMap::toString() const {
    ArrayList values;
    elements(values);
    return values.toString();
}

void HashMap::copyInto(HashMap& other) const {
    for (const Entry* entry : entries()) other.put(entry->key, entry->value);
}

bool HashMap::add(const JRef<HashMap*>& other) {
    if (!other || other->isEmpty()) return false;
    other->copyInto(*this);
    return true;
}

JRef<HashMap*> HashMap::clone() {
    JRef<HashMap*> copy = new HashMap();
    copyInto(*copy);
    return copy;
}
