// The settings of the server: files of names and values on one side, records on the other.
#include <algorithm>
#include <optional>

#include "os/base/Logger.h"
#include "os/crypto/SecretStore.h"
#include "os/global/Global.h"
#include "os/net/PlatformPath.h"
#include "os/net/SettingField.h"
#include "os/net/TriedSettings.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSURL.h"

namespace {

/// Passwords stand in the secret store; a settings file may bring them along once.
struct SecretKey {
    const char* key;
    JRef<String*> OaSetInfo::*field;
};
const SecretKey secretKeys[] = {
    {"VPN password", &OaSetInfo::vpnPassword_},
    {"VPN certPassword", &OaSetInfo::vpnCertPassword_},
};

const char OwnFile[] = "kestsetting";
const char DemoFile[] = "kestsetting_demo";

std::string settingsPath(const char* name) {
    return Utils::rootPath() + "/data/sys/" + name + ".plist";
}

void readRecord(const PropertyList& from, OaSetInfo& into, bool isDemo) {
    for (const SettingField& field : SettingField::all()) {
        if (isDemo && !(field.use & SettingField::InDemo)) continue;
        const auto text = SettingField::textIn(from, field.key);
        field.put(text, into);
        const bool isSwitch = std::holds_alternative<bool OaSetInfo::*>(field.place);
        if (isSwitch && text && !text->empty() && text != "true" && text != "false")
            KEST_LOG(LogWarn, "The setting \"%s\" has to be \"true\" or \"false\": \"%s\" counts as \"%s\"",
                     field.key, text->c_str(), field.textOf(into).c_str());
    }
    for (const SecretKey& item : secretKeys) {
        into.*item.field = newString(SecretStore::secret((isDemo ? "demo " : "") + std::string(item.key)));
    }
}

void writeRecord(OaSetInfo& from, PropertyList& into) {
    const auto write = [&](const SettingField& field) {
        if ((field.use & SettingField::Saved) && !TriedSettings::has(field.place))
            into.set(field.key, field.textOf(from));
    };
    std::ranges::for_each(SettingField::all(), write);
    const std::string usageAddress = into["Http ip"].text() + ":" + into["Http port"].text();
    from.uaaurl_ = newString(usageAddress);
    into.set("uaaurl", usageAddress);
}

/// Moves passwords out of a dictionary; true when it held any.
bool takeSecrets(PropertyList& settings, bool isDemo) {
    bool found = false;
    for (const SecretKey& item : secretKeys) {
        const std::string value = settings[item.key].text();
        if (value.empty() || !SecretStore::keep((isDemo ? "demo " : "") + std::string(item.key), value))
            continue;
        settings.set(item.key, "");
        found = true;
    }
    return found;
}

/// The client's copy of a settings file; the bundle's on the first start.
PropertyList loadFile(const char* name, bool isDemo) {
    const std::string path = settingsPath(name);
    PropertyList settings =
        DamagedFiles::readDictionary(path, isDemo ? "damaged.preferences" : "damaged.settings");
    bool changed = false;
    if (!settings) {
        const auto shipped = NSBundle::mainBundle().pathForResource(name, "plist");
        if (shipped) settings = PropertyList::readDictionary(*shipped);
        if (!settings) return PropertyList::dictionary();
        changed = true;
    }
    changed |= takeSecrets(settings, isDemo);
    if (changed) {
        NSFileManager::createFolder(Utils::rootPath() + "/data/sys");
        settings.write(path);
    }
    for (const char* key : {"ec", "name", "phone"})  // every request takes them from here
        if (const auto text = SettingField::textIn(settings, key)) settings.set(key, *text);
    return settings;
}

}  // namespace

void Global::loadKESTDictionary() {
    loadIdentity();
    ownDictionary_ = loadFile(OwnFile, false);
}

void Global::loadDemoSettingDictionary() {
    demoDictionary_ = loadFile(DemoFile, true);
}

void Global::loadSetting() {
    KEST_LOG(LogInfo, "Ready to initialize the setting information!");
    readRecord(ownDictionary_, *ownInfo_, false);
    TriedSettings::forgetAll();
    const auto text = [this](const char* key) { return newString(ownDictionary_[key].text()); };
    ownInfo_->sinaWeibo_.appkey = text("sinaweibo_appkey");
    ownInfo_->sinaWeibo_.redirecturl = text("sinaweibo_redirecturl");
    ownInfo_->tencentWeibo_.appkey = text("tencentweibo_appkey");
    ownInfo_->tencentWeibo_.secretkey = text("tencentweibo_secretkey");
    ownInfo_->tencentWeibo_.redirecturl = text("tencentweibo_redirecturl");
    demo_ = Utils::nsstringToBool(SettingField::textIn(ownDictionary_, "isdemo"), false);
    KEST_LOG(LogInfo, "Setting information initializes successful!");
}

void Global::loadDemoSettingInfo() {
    KEST_LOG(LogInfo, "Ready to initialize the demo setting information!");
    readRecord(demoDictionary_, *demoInfo_, true);
    KEST_LOG(LogInfo, "Setting demo information initializes successful!");
}

bool Global::saveSetting() {
    if (networkType_ != NetWorkSettingOwnServer) return false;
    const PropertyList before = ownDictionary_;
    writeRecord(*ownInfo_, ownDictionary_);
    ownDictionary_.set("isannounce", ownDictionary_["isannounce"].boolean());
    ownDictionary_.set("isdemo", Utils::boolToNSString(demo_));
    bool kept = true;
    for (const SecretKey& item : secretKeys) {
        ownDictionary_.set(item.key, "");
        if (!TriedSettings::has(item.field))
            kept &= SecretStore::keep(item.key, cText((*ownInfo_).*item.field));
    }
    if (kept && saveKESTDictionary()) return true;
    ownDictionary_ = before;
    return false;
}

bool Global::saveKESTDictionary() {
    takeSecrets(ownDictionary_, false);
    NSFileManager::createFolder(Utils::rootPath() + "/data/sys");
    return ownDictionary_.write(settingsPath(OwnFile));
}

void Global::reloadSetting() {
    // The file of the demo centre never hears which messages have come.
    const JRef<OaSetInfo*> server = getOaSetInfo();
    const JRef<String*> reached = server->pushDocId_;
    if (networkType_ == NetWorkSettingDemoCentre)
        loadDemoSettingInfo();
    else
        loadSetting();
    server->pushDocId_ = reached;
}

void Global::presetServer(const NSURL& address, bool isDemoCentre) {
    const char* file = isDemoCentre ? DemoFile : OwnFile;
    PropertyList settings = loadFile(file, isDemoCentre);
    OaSetInfo server;
    readRecord(settings, server, isDemoCentre);
    server.ip_ = newString(address.host());
    server.usessl_ = address.scheme() == "https";
    if (address.port() > 0) (server.usessl_ ? server.sslport_ : server.port_) = address.port();
    writeRecord(server, settings);
    settings.write(settingsPath(file));
}

const PropertyList& Global::getKESTDictionary(const OaSetInfo& server) const {
    return &server == demoInfo_.get() ? demoDictionary_ : ownDictionary_;
}

PropertyList& Global::getKESTDictionary() {
    return networkType_ == NetWorkSettingDemoCentre ? demoDictionary_ : ownDictionary_;
}

JRef<OaSetInfo*> Global::getOaSetInfo(bool ownServer) {
    return ownServer || networkType_ != NetWorkSettingDemoCentre ? ownInfo_ : demoInfo_;
}

JRef<OaSetInfo*> Global::getServerOf(const JRef<String*>& appId) {
    // The client's own requests go under the home app's id.
    const bool isClient = isEmpty(appId) || appId->startsWith(HomeAppId);
    const std::optional<bool> isDemo = isClient ? std::nullopt : Utils::isDemoApp(appId);
    if (!isDemo) return getOaSetInfo();
    return *isDemo ? demoInfo_ : ownInfo_;
}

JRef<String*> Global::getServerUrl() {
    return newString(getOaSetInfo()->ownAddress().text() + PlatformPath::Requests);
}
