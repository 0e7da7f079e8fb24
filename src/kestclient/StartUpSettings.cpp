// What becomes of the settings when a new release brings others. What the last one had shipped lies beside
// them, so that it can be told what somebody has set here.
#include <set>

#include "kestclient/StartUpFiles.h"
#include "os/base/Logger.h"
#include "os/global/Origin.h"
#include "os/net/SettingField.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/xml/MarkupFault.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"

namespace {

constexpr char VersionKey[] = "Vantro_version";
/// Up to where messages have come to this device. A file that was copied from another one holds that one's.
constexpr char PositionKey[] = "PUSH DOC ID";

std::string storedPath(const std::string& name) {
    return Utils::rootPath() + "/data/sys/" + name + ".plist";
}
std::string lastShippedPath(const std::string& name) {
    return Utils::rootPath() + "/data/sys/shipped/" + name + ".plist";
}

/// Ports and switches of a server mean nothing without its address.
std::string leaderOf(const std::string& key) {
    if (key.starts_with("Http ") || key == "uaaurl") return "Http ip";
    if (key == "PUSH port") return "PUSH ip";
    return key.starts_with("VPN ") ? "VPN ip" : key;
}

/// The value that counts, as the client writes it: also where a file has none, or one that means another.
std::string valueOf(const PropertyList& settings, const std::string& key) {
    const auto text = SettingField::textIn(settings, key);
    for (const SettingField& field : SettingField::all()) {
        if (key != field.key) continue;
        OaSetInfo read;
        field.put(text, read);
        return field.textOf(read);
    }
    return text.value_or("");
}

/// The new settings, with what somebody has set on this device. That may give way where the release brings
/// another value than the last one did.
PropertyList merged(const PropertyList& stored, const PropertyList& lastShipped, const PropertyList& shipped,
                    bool givesWay = true) {
    std::set<std::string> setHere;
    for (const auto& [key, value] : stored.entries())
        // The client itself fills in this one.
        if (key != "uaaurl" && valueOf(stored, key) != valueOf(lastShipped, key))
            setHere.insert(leaderOf(key));
    PropertyList result = shipped;
    for (const auto& [key, value] : stored.entries()) {
        if (key == VersionKey) continue;
        const std::string leader = leaderOf(key);
        const auto isNew = [&](const std::string& one) {
            return !shipped[one].text().empty() && valueOf(shipped, one) != valueOf(lastShipped, one);
        };
        // Also a port, of the server that both name.
        const bool isOfSame = valueOf(stored, leader) == valueOf(shipped, leader);
        const bool isNews = givesWay && (isNew(leader) || (isOfSame && isNew(key)));
        // From 0 all messages would come again that apps have taken and deleted.
        const bool isOwn = key == "phone" || key == "name" || key == PositionKey;
        if (isOwn || (setHere.contains(leader) && !isNews)) result.set(key, value);
    }
    return result;
}

/// They are kept elsewhere.
PropertyList withoutPasswords(PropertyList settings) {
    for (const char* secret : {"VPN password", "VPN certPassword"}) settings.remove(secret);
    return settings;
}

/// Whether the client was started without its company's folder, as after an update that has written its icon
/// anew. Its own file is no release then: it would take the server away, and a company that counts its files
/// lower could never bring it back.
bool isWithoutCompany(const std::string& path, const PropertyList& shipped, const PropertyList& lastShipped) {
    return path.starts_with(NSBundle::mainBundle().bundlePath() + "/") && shipped["Http ip"].text().empty() &&
           !lastShipped["Http ip"].text().empty();
}

/// Whether a company's server comes to a device that had none, as where somebody has opened the client before
/// the company's folder was there. However low the company counts, its file is newer than the client's own.
bool isFirstServer(const PropertyList& shipped, const PropertyList& lastShipped) {
    return lastShipped && lastShipped["Http ip"].text().empty() && !shipped["Http ip"].text().empty();
}

bool isStored(bool done) {
    if (!done) KEST_LOG(LogError, "The settings can't be stored");
    return done;
}

/// The demo centre's have no version: they follow each release.
bool mergeDemoSettings() {
    const std::string name = "kestsetting_demo";
    const auto path = NSBundle::mainBundle().pathForResource(name, "plist");
    if (!path) return true;
    const PropertyList shipped = PropertyList::readDictionary(*path);
    const PropertyList lastShipped = PropertyList::readDictionary(lastShippedPath(name));
    if (!shipped || withoutPasswords(shipped) == lastShipped) return true;
    const PropertyList stored = PropertyList::readDictionary(storedPath(name));
    return (!stored || merged(stored, lastShipped, shipped, !lastShipped).write(storedPath(name))) &&
           withoutPasswords(shipped).write(lastShippedPath(name));
}

}  // namespace

bool StartUpFiles::mergeSettings() {
    NSFileManager::createFolder(Utils::rootPath() + "/data/sys/shipped");
    const std::string name = "kestsetting";
    const auto path = NSBundle::mainBundle().pathForResource(name, "plist");
    if (!path) return isStored(mergeDemoSettings());
    PropertyList shipped = PropertyList::readDictionary(*path);
    const PropertyList stored = DamagedFiles::readDictionary(storedPath(name), "damaged.settings");
    const PropertyList lastShipped = PropertyList::readDictionary(lastShippedPath(name));
    if (!shipped)
        KEST_LOG(LogError, "%s can't be read: %s", path->c_str(),
                 Utils::markupFault(newString(std::string(NSFileManager::readFile(*path).view()))).c_str());
    shipped.remove(PositionKey);
    // A new device starts with the client's own then, which have the user asked for the server. Whatever
    // number the mended ones have, they are newer.
    if (!shipped && !stored) {
        shipped = PropertyList::readDictionary(NSBundle::mainBundle().bundlePath() + "/settings/" + name +
                                               ".plist");
        shipped.set(VersionKey, "0");
    }
    if (shipped && !shipped.has("Http ip")) {
        KEST_LOG(LogWarn, "%s has no \"Http ip\"", path->c_str());
        shipped.set("Http ip", "");  // the engine takes a missing one for a machine on the internet
    }
    if (!shipped || (stored && isWithoutCompany(*path, shipped, lastShipped))) {
        KEST_LOG(LogWarn, "The company's settings can't be found or read: those of before stay");
        return isStored(mergeDemoSettings());
    }
    // Settings without a version of their own are as new as the client.
    if (shipped[VersionKey].text().empty())
        shipped.set(VersionKey, NSBundle::mainBundle().infoDictionary()["CFBundleVersion"]);
    JRef<String*> storedVersion = newString(stored[VersionKey].text())->trim();
    JRef<String*> shippedVersion = newString(shipped[VersionKey].text())->trim();
    const int newer = stored.entries().empty() || isFirstServer(shipped, lastShipped)
                          ? 1
                          : Utils::compareVersion(shippedVersion, storedVersion);
    if (newer <= 0 && lastShipped && !(withoutPasswords(shipped) == lastShipped))
        KEST_LOG(LogWarn, "The company's settings have changed, but count only with a higher %s than %s",
                 VersionKey, storedVersion->c_str());
    bool isDone = true;
    if (stored)
        Origin::know(valueOf(stored, "Http ip"), valueOf(stored, "Http port"),
                     valueOf(stored, "Http sslport"));
    if (newer > 0) isDone = (stored ? merged(stored, lastShipped, shipped) : shipped).write(storedPath(name));
    // Only once they are merged: else the next start would take what is stored for the user's own choice.
    if (isDone && (newer > 0 || (newer == 0 && !lastShipped)))
        isDone = withoutPasswords(shipped).write(lastShippedPath(name));
    return isStored(mergeDemoSettings() && isDone);
}
