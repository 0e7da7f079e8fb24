// The files that are installed with the client: texts, pictures, settings and shipped apps.
// They are found by bare name wherever they lie in the resource folder, and of several the one in the highest
// folder. An extra folder can replace or add files, for a deployment of its own or for a test.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/device/PropertyList.h"

class NSBundle {
  public:
    static NSBundle& mainBundle();

    /// The resource folder, without a slash at its end.
    std::string bundlePath() const { return folder_; }
    /// Files in here go before the shipped ones of the same name. Empty: none.
    void setExtraFolder(const std::string& folder);
    const std::string& extraFolder() const { return extraFolder_; }

    /// The file's path, or none. The name may begin with folders below the resource folder; without a type
    /// it is the whole name.
    std::optional<std::string> pathForResource(const std::string& name, const std::string& type = {}) const;
    /// Names in a folder below the resource folder, those of the extra folder included, sorted.
    std::vector<std::string> contentsOfFolder(const std::string& folder) const;

    /// The text in the device's language, else `value`, else the key itself.
    std::string localizedStringForKey(const std::string& key, const std::string& value = {}) const;
    /// Whether the texts of the device's language hold this key.
    bool hasText(const std::string& key) const;

    /// The client's names, version and URL types.
    const PropertyList& infoDictionary() const { return info_; }
    std::string objectForInfoDictionaryKey(const std::string& key) const { return info_[key].text(); }
    std::string bundleIdentifier() const { return objectForInfoDictionaryKey("CFBundleIdentifier"); }

  private:
    NSBundle();
    void index();
    const std::unordered_map<std::string, std::string>& texts() const;

    std::string folder_;
    std::string extraFolder_;
    std::unordered_map<std::string, std::string> files_;  // bare name -> path
    PropertyList info_;
    mutable std::unordered_map<std::string, std::string> texts_;  // of the language below
    mutable std::string textLanguage_;
};

/// The text of a key in the device's language; the key itself when there is none.
inline std::string NSLocalizedString(const std::string& key) {
    return NSBundle::mainBundle().localizedStringForKey(key);
}
