#include "html/css/StyleMap.h"

#include "html/css/StyleData.h"

StyleMap::StyleMap() = default;
StyleMap::StyleMap(const StyleMap& other) = default;
StyleMap::StyleMap(StyleMap&& other) noexcept = default;
StyleMap& StyleMap::operator=(const StyleMap& other) = default;
StyleMap& StyleMap::operator=(StyleMap&& other) noexcept = default;
StyleMap::~StyleMap() = default;

StyleData& StyleMap::change() {
    if (!data_) {
        data_ = new StyleData;
    } else if (data_->references() > 1) {
        JRef<StyleData*> own = new StyleData;
        own->entries = data_->entries;
        data_ = std::move(own);
    }
    data_->boxRules_ = 0;
    data_->lastText = {};
    return *data_;
}

JRef<String*> StyleMap::get(std::string_view name) const {
    const StyleEntry* entry = data_ ? data_->find(name) : nullptr;
    return entry ? entry->value : nullptr;
}

JRef<String*> StyleMap::get(const JRef<String*>& name) const {
    return name ? get(std::string_view(name->str())) : nullptr;
}

namespace {
/// Storing a shorthand makes the sides that were set before it ineffective.
void dropSides(std::vector<StyleEntry>& entries, std::string_view shorthand) {
    if (shorthand != "margin" && shorthand != "padding") return;
    std::erase_if(entries, [&](const StyleEntry& entry) {
        return entry.key.size() > shorthand.size() && entry.key.starts_with(shorthand) &&
               entry.key[shorthand.size()] == '-';
    });
}

void putInto(std::vector<StyleEntry>& entries, const JRef<String*>& name, const JRef<String*>& value) {
    const std::string_view key = name->str();
    dropSides(entries, key);
    for (StyleEntry& entry : entries) {
        if (entry.key != key) continue;
        entry.value = value;
        return;
    }
    entries.push_back({key, name, value});
}
}  // namespace

void StyleMap::put(const JRef<String*>& name, const JRef<String*>& value) {
    if (name && value) putInto(change().entries, name, value);
}

void StyleMap::put(std::string_view name, std::string_view value) {
    put(newString(std::string(name)), newString(std::string(value)));
}

void StyleMap::remove(std::string_view name) {
    if (!contains(name)) return;
    std::erase_if(change().entries, [&](const StyleEntry& entry) { return entry.key == name; });
}

void StyleMap::remove(const JRef<String*>& name) {
    if (name) remove(std::string_view(name->str()));
}

void StyleMap::clear() {
    data_ = nullptr;
}

int StyleMap::size() const {
    return data_ ? static_cast<int>(data_->entries.size()) : 0;
}

JRef<String*> StyleMap::keyAt(int index) const {
    return index >= 0 && index < size() ? data_->entries[index].name : nullptr;
}

JRef<String*> StyleMap::valueAt(int index) const {
    return index >= 0 && index < size() ? data_->entries[index].value : nullptr;
}

void StyleMap::add(const StyleMap& other) {
    if (other.isEmpty() || data_ == other.data_) return;
    if (isEmpty()) {
        data_ = other.data_;
        return;
    }
    const JRef<StyleData*> source = other.data_;
    std::vector<StyleEntry>& entries = change().entries;
    for (const StyleEntry& entry : source->entries) putInto(entries, entry.name, entry.value);
}
