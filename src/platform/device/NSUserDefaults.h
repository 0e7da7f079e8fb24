// Small settings of the client itself, kept for the user and written at once. Any thread may ask.
#pragma once

#include <mutex>
#include <string>

#include "platform/device/PropertyList.h"

class NSUserDefaults {
  public:
    static NSUserDefaults& standardUserDefaults();

    /// None when it was never set.
    PropertyList objectForKey(const std::string& key) const;
    std::string stringForKey(const std::string& key) const { return objectForKey(key).text(); }
    /// False when the file couldn't be written; the value counts for this run all the same.
    bool setObject(const PropertyList& value, const std::string& key);
    bool removeObjectForKey(const std::string& key);
    /// All whose keys begin so.
    bool removeObjects(const std::string& beginning);

  private:
    NSUserDefaults() = default;
    void load() const;
    bool save() const;
    mutable std::mutex mutex_;
    mutable PropertyList values_;
    mutable std::string file_;  // where values_ came from: the documents folder may change
};
