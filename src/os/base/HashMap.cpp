#include "os/base/HashMap.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "os/base/ArrayList.h"
#include "os/base/String.h"
#include "os/base/Texts.h"

/// One that no line has had: who knows it, knows the line.
static uint64_t newState() {
    static std::atomic<uint64_t> last;  // worker threads have maps, too
    return ++last;
}

struct HashMap::Entry {
    JRef<Object*> key;
    JRef<Object*> value;
    Entry* next = nullptr;         // in its bucket
    Entry** link = nullptr;        // what points at it there
    Entry* nextInPlace = nullptr;  // in a large map
};

HashMap::HashMap(int buckets) : bucketCount_(std::max(buckets, 1)) {}

HashMap::~HashMap() {
    clear();
}

HashMap::Entry*& HashMap::bucketOf(Object& key) const {
    const unsigned hash = static_cast<unsigned>(key.hashCode());
    return buckets_[(static_cast<int>(hash) < 0 ? 0u - hash : hash) % bucketCount_];
}

HashMap::Entry*& HashMap::placeOf(Object& key) const {
    const size_t hash = key.getClass() == ClassIdString
                            ? std::hash<std::string>()(static_cast<const String&>(key).str())
                            : static_cast<size_t>(key.hashCode());
    return places_[hash % bucketCount_];
}

HashMap::Entry* HashMap::find(Object* key) const {
    if (!key || count_ == 0) return nullptr;
    const auto next = places_ ? &Entry::nextInPlace : &Entry::next;
    Entry* entry = places_ ? placeOf(*key) : bucketOf(*key);
    while (entry && entry->key != key && !key->equals(*entry->key)) entry = entry->*next;
    return entry;
}

void HashMap::link(Entry& entry) {
    Entry*& head = bucketOf(*entry.key);
    if (head) head->link = &entry.next;
    entry.next = head;
    entry.link = &head;
    head = &entry;
    if (!places_) return;
    Entry*& place = placeOf(*entry.key);
    entry.nextInPlace = place;
    place = &entry;
}

void HashMap::unlink(Entry& entry) {
    *entry.link = entry.next;
    if (entry.next) entry.next->link = entry.link;
    if (!places_) return;
    Entry** place = &placeOf(*entry.key);
    while (*place != &entry) place = &(*place)->nextInPlace;
    *place = entry.nextInPlace;
}

void HashMap::put(const JRef<Object*>& key, const JRef<Object*>& value) {
    if (!key) return;
    if (Entry* present = find(key.get())) {
        const JRef<Object*> earlier = std::exchange(present->value, value);  // its end may change the map
        changeLines(*present, 0);
        return;
    }
    if (!buckets_) buckets_ = std::make_unique<Entry*[]>(bucketCount_);
    auto* entry = new Entry{key, value};
    link(*entry);
    changeLines(*entry, 1);
    if (++count_ >= bucketCount_ / 2) rehash();
}

void HashMap::put(const char* key, const char* value) {
    put(new String(key), new String(value));
}

void HashMap::rehash() {
    const std::vector<Entry*> all = entries();
    bucketCount_ *= 2;
    buckets_ = std::make_unique<Entry*[]>(bucketCount_);
    places_ = std::make_unique<Entry*[]>(bucketCount_);
    for (Entry* entry : all) link(*entry);
    lines_.reset();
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
    changeLines(*entry, -1);
    unlink(*entry);
    --count_;
    const JRef<Object*> value = entry->value;
    delete entry;
    return value;
}

void HashMap::clear() {
    const std::vector<Entry*> removed = entries();
    for (Entry** entries : {buckets_.get(), places_.get()})
        if (entries) std::fill_n(entries, bucketCount_, nullptr);
    count_ = 0;
    lines_.reset();
    snapshot_.clear();
    for (Entry* entry : removed) delete entry;
}

std::vector<HashMap::Entry*> HashMap::entries() const {
    std::vector<Entry*> all;
    all.reserve(count_);
    for (Entry** bucket = buckets_.get(); all.size() < static_cast<size_t>(count_); ++bucket) {
        for (Entry* entry = *bucket; entry; entry = entry->next) all.push_back(entry);
    }
    return all;
}

HashMap::Lines& HashMap::lines() {
    if (lines_) {
        lines_->changesSinceAsked = 0;
        return *lines_;
    }
    lines_ = std::make_unique<Lines>();
    lines_->keys.elements.reserve(count_);
    lines_->values.elements.reserve(count_);
    for (const Entry* entry : entries()) {
        lines_->keys.elements.push_back(entry->key.get());
        lines_->values.elements.push_back(entry->value.get());
    }
    lines_->keys.state = lines_->values.state = newState();
    return *lines_;
}

/// The entry comes (1), goes (-1) or has another value (0).
void HashMap::changeLines(const Entry& entry, int more) {
    constexpr int FewChanges = 8;  // cost less than going through the map
    if (!lines_) return;
    if (++lines_->changesSinceAsked > FewChanges) return lines_.reset();
    Line &keys = lines_->keys, &values = lines_->values;
    const auto bucket = [this](Object* key) { return &bucketOf(*key); };
    auto key = std::ranges::lower_bound(keys.elements, bucket(entry.key.get()), {}, bucket);
    if (more != 1) key = std::find(key, keys.elements.end(), entry.key.get());
    const auto value = values.elements.begin() + (key - keys.elements.begin());
    if (more == 1) {
        keys.elements.insert(key, entry.key.get());
        values.elements.insert(value, entry.value.get());
    } else if (key == keys.elements.end()) {
        return lines_.reset();  // a key that has changed
    } else if (more == 0) {
        *value = entry.value.get();
    } else {
        keys.elements.erase(key);
        values.elements.erase(value);
    }
    if (more != 0) keys.state = newState();
    values.state = newState();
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
