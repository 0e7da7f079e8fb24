#include "platform/device/NSUserDefaults.h"

#include "platform/device/DamagedFiles.h"
#include "platform/device/NSFileManager.h"

NSUserDefaults& NSUserDefaults::standardUserDefaults() {
    static NSUserDefaults defaults;
    return defaults;
}

void NSUserDefaults::load() const {
    const std::string file = NSFileManager::documentsFolder() + "/.preferences.plist";
    if (file == file_) return;
    file_ = file;
    values_ = DamagedFiles::readDictionary(file, "damaged.preferences");
}

PropertyList NSUserDefaults::objectForKey(const std::string& key) const {
    const std::lock_guard lock(mutex_);
    load();
    return values_[key];
}

bool NSUserDefaults::setObject(const PropertyList& value, const std::string& key) {
    if (value.isNone()) return removeObjectForKey(key);
    const std::lock_guard lock(mutex_);
    load();
    if (values_[key] == value) return true;
    values_.set(key, value);
    return save();
}

bool NSUserDefaults::removeObjectForKey(const std::string& key) {
    const std::lock_guard lock(mutex_);
    load();
    if (!values_.has(key)) return true;
    values_.remove(key);
    return save();
}

bool NSUserDefaults::removeObjects(const std::string& beginning) {
    const std::lock_guard lock(mutex_);
    load();
    const PropertyList before = values_;
    for (const auto& [key, value] : before.entries())
        if (key.starts_with(beginning)) values_.remove(key);
    return values_ == before || save();
}

bool NSUserDefaults::save() const {
    NSFileManager::createFolder(NSFileManager::documentsFolder());
    return values_.write(file_);
}
