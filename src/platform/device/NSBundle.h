// The files that are installed with the client: texts, pictures, screen layouts, settings and shipped apps.
// They are found by bare name wherever they lie in the resource folder. An extra folder can replace or add
// files, for a deployment of its own or for a test.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/device/PropertyList.h"

class NSBundle {
  public:
    static NSBundle& mainBundle();

    /// The resource folder, without a slash at its end.
    std::string bundlePath() const;
    std::string resourcePath() const { return bundlePath(); }
    /// Files in here go before the shipped ones of the same name. Empty: none.
    void setExtraFolder(const std::string& folder);
    const std::string& extraFolder() const { return extraFolder_; }

    /// The file's path, or none. The name may hold folders; without a type it is taken whole.
    std::optional<std::string> pathForResource(const std::string& name, const std::string& type = {}) const;
    /// As above; the folder is relative to the resource folder.
    std::optional<std::string> pathForResource(const std::string& name, const std::string& type,
                                               const std::string& folder) const;
    /// Names in a folder below the resource folder, those of the extra folder included, sorted.
    std::vector<std::string> contentsOfFolder(const std::string& folder) const;

    /// The text in the device's language, else `value`, else the key itself.
    std::string localizedStringForKey(const std::string& key, const std::string& value = {}) const;
    /// Whether the shipped texts hold this key.
    bool hasText(const std::string& key) const;

    /// Entries of the file Info.plist: names, version, URL types.
    PropertyList infoDictionary() const;
    std::string objectForInfoDictionaryKey(const std::string& key) const {
        return infoDictionary()[key].text();
    }
    std::string bundleIdentifier() const { return objectForInfoDictionaryKey("CFBundleIdentifier"); }

  private:
    NSBundle();
    void load();
    void loadTexts(const std::string& folder);

    std::string folder_;
    std::string extraFolder_;
    std::map<std::string, std::string> files_;  // bare name -> path
    mutable std::map<std::string, std::string> texts_;
    mutable std::string textLanguage_;
    mutable bool textsLoaded_ = false;
    PropertyList info_;
};

/// The text of a key in the device's language; the key itself when there is none.
inline std::string NSLocalizedString(const std::string& key) {
    return NSBundle::mainBundle().localizedStringForKey(key);
}
