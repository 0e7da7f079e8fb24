// The settings of the server: files of names and values on one side, records on the other.
#include <optional>

#include "os/base/Logger.h"
#include "os/crypto/SecretStore.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"

namespace {

/// Which files and operations a key takes part in.
enum Use { OwnOnly = 0, InDemo = 1, Saved = 2, SavedAndInDemo = InDemo | Saved };

struct TextKey {
    const char* key;
    JRef<String*> OaSetInfo::*field;
    const char* missing;
    int use = SavedAndInDemo;
};
const TextKey textKeys[] = {
    {"Http ip", &OaSetInfo::ip_, "1.1.1.1"},
    {"name", &OaSetInfo::name_, ""},
    {"phone", &OaSetInfo::phone_, ""},
    {"ec", &OaSetInfo::ec_, ""},
    {"Vantro clientid", &OaSetInfo::clientid_, "kestclient-ios-000005"},
    {"savecacheDays", &OaSetInfo::savecacheDays_, "3"},
    {"latedate", &OaSetInfo::latedate_, ""},
    {"home", &OaSetInfo::home_, ""},
    {"userdefinedhome", &OaSetInfo::userdefinedhome_, ""},
    {"PUSH ip", &OaSetInfo::pushIp_, "1.1.1.1"},
    {"PUSH DOC ID", &OaSetInfo::pushDocId_, "0"},
    {"VPN ip", &OaSetInfo::vpnIp_, ""},
    {"VPN name", &OaSetInfo::vpnName_, ""},
    {"VPN certFile", &OaSetInfo::vpnCertFile_, ""},
    {"upgradeUrl", &OaSetInfo::upgradeUrl_, ""},
    {"openanimation", &OaSetInfo::openAnimation_, "slideleft"},
    {"closeanimation", &OaSetInfo::closeAnimation_, "slideright"},
    {"uaaurl", &OaSetInfo::uaaurl_, "", Saved},
    {"weixin", &OaSetInfo::weixin_, "", OwnOnly},
    {"mapkey", &OaSetInfo::mapkey_, "", OwnOnly},
};

struct NumberKey {
    const char* key;
    int OaSetInfo::*field;
    int missing;
    int use = SavedAndInDemo;
};
const NumberKey numberKeys[] = {
    {"Http port", &OaSetInfo::port_, 8001},
    {"Http sslport", &OaSetInfo::sslport_, 8443},
    {"PUSH port", &OaSetInfo::pushPort_, 8388},
    {"VPN port", &OaSetInfo::vpnPort_, 443},
    {"downloadCount", &OaSetInfo::downloadCount_, 2, Saved},
};

/// Anything but "true" and "false" counts as a missing value.
struct SwitchKey {
    const char* key;
    bool OaSetInfo::*field;
    bool missing;
    int use = SavedAndInDemo;
};
const SwitchKey switchKeys[] = {
    {"Http usessl", &OaSetInfo::usessl_, false},
    {"isanimation", &OaSetInfo::isAnimation_, true},
    {"nonwifitip", &OaSetInfo::nonwifitip_, true, Saved},
};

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

std::optional<std::string> textOf(const PropertyList& settings, const char* key) {
    return settings.has(key) ? std::optional(settings[key].text()) : std::nullopt;
}

void readRecord(const PropertyList& from, OaSetInfo& into, bool isDemo) {
    const auto counts = [isDemo](int use) { return !isDemo || (use & InDemo); };
    for (const TextKey& item : textKeys) {
        if (counts(item.use)) into.*item.field = newString(textOf(from, item.key).value_or(item.missing));
    }
    for (const NumberKey& item : numberKeys) {
        if (counts(item.use)) into.*item.field = Utils::nsstringToInt(textOf(from, item.key), item.missing);
    }
    for (const SwitchKey& item : switchKeys) {
        if (counts(item.use)) into.*item.field = Utils::nsstringToBool(textOf(from, item.key), item.missing);
    }
    for (const SecretKey& item : secretKeys) {
        into.*item.field = newString(SecretStore::secret((isDemo ? "demo " : "") + std::string(item.key)));
    }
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
    const auto text = [this](const char* key) { return newString(ownDictionary_[key].text()); };
    ownInfo_->sinaWeibo_.appkey = text("sinaweibo_appkey");
    ownInfo_->sinaWeibo_.redirecturl = text("sinaweibo_redirecturl");
    ownInfo_->tencentWeibo_.appkey = text("tencentweibo_appkey");
    ownInfo_->tencentWeibo_.secretkey = text("tencentweibo_secretkey");
    ownInfo_->tencentWeibo_.redirecturl = text("tencentweibo_redirecturl");
    demo_ = Utils::nsstringToBool(textOf(ownDictionary_, "isdemo"), false);
    KEST_LOG(LogInfo, "Setting information initializes successful!");
}

void Global::loadDemoSettingInfo() {
    KEST_LOG(LogInfo, "Ready to initialize the demo setting information!");
    readRecord(demoDictionary_, *demoInfo_, true);
    KEST_LOG(LogInfo, "Setting demo information initializes successful!");
}

bool Global::saveSetting() {
    if (networkType_ != NetWorkSettingOwnServer) return false;
    ownInfo_->uaaurl_ = newString(ownInfo_->ip_->str() + ":" + std::to_string(ownInfo_->port_));
    for (const TextKey& item : textKeys) {
        if (item.use & Saved) ownDictionary_.set(item.key, cText((*ownInfo_).*item.field));
    }
    for (const NumberKey& item : numberKeys) {
        if (item.use & Saved) ownDictionary_.set(item.key, std::to_string((*ownInfo_).*item.field));
    }
    for (const SwitchKey& item : switchKeys) {
        if (item.use & Saved) ownDictionary_.set(item.key, Utils::boolToNSString((*ownInfo_).*item.field));
    }
    ownDictionary_.set("isannounce", ownDictionary_["isannounce"].boolean());
    ownDictionary_.set("isdemo", Utils::boolToNSString(demo_));
    bool kept = true;
    for (const SecretKey& item : secretKeys) {
        ownDictionary_.set(item.key, "");
        kept &= SecretStore::keep(item.key, cText((*ownInfo_).*item.field));
    }
    return saveKESTDictionary() && kept;
}

bool Global::saveKESTDictionary() {
    takeSecrets(ownDictionary_, false);
    NSFileManager::createFolder(Utils::rootPath() + "/data/sys");
    return ownDictionary_.write(settingsPath(OwnFile));
}

PropertyList& Global::getKESTDictionary() {
    return networkType_ == NetWorkSettingDemoCentre ? demoDictionary_ : ownDictionary_;
}

JRef<OaSetInfo*> Global::getOaSetInfo(bool ownServer) {
    return ownServer || networkType_ != NetWorkSettingDemoCentre ? ownInfo_ : demoInfo_;
}

JRef<String*> Global::getServerUrl() {
    const JRef<OaSetInfo*> info = getOaSetInfo();
    return newString((info->usessl_ ? "https://" : "http://") + info->ip_->str() + ":" +
                     std::to_string(info->usessl_ ? info->sslport_ : info->port_) + "/process/c");
}
