#include "conn/ServerSettings.h"

#include <algorithm>

#include "conn/Http.h"
#include "os/base/DateTime.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/SettingField.h"
#include "os/net/TriedSettings.h"
#include "os/utils/Files.h"
#include "os/utils/Text.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSURL.h"

namespace {

using ServerSettings::Outcome;

constexpr int HighestPort = 65535;

bool isPort(double number) {
    return number >= 1 && number <= HighestPort;
}

/// Also what the settings file says: in its own network a company may call its server "kest", which nobody
/// could type.
bool isServerName(const JRef<String*>& name) {
    const PropertyList& inForce = Global::getGlobal()->getKESTDictionary();
    return Utils::isTrueIp(name) || SettingField::textIn(inForce, "Http ip") == name->str();
}

/// The key of the text that tells what is wrong with a value, or null.
const char* faultOf(const SettingField::Input& input, const std::string& value) {
    const JRef<String*> text = newString(value);
    switch (input.kind) {
        case SettingField::Address:
            return value.empty() || isServerName(text) ? nullptr : input.faultKey;
        case SettingField::Port:
            if (value.empty() || !Utils::isNumber(text)) return input.faultKey;
            return isPort(std::atof(value.c_str())) ? nullptr : "setting.port.range";
        case SettingField::Days:
            return Utils::isNumber(text) ? nullptr : input.faultKey;
        case SettingField::Switch:
        case SettingField::App:
            break;
    }
    return nullptr;
}

/// People paste whole links as the address: each part goes into the setting that it belongs to.
ServerSettings::Values withPlainHost(ServerSettings::Values typed) {
    for (auto& [name, value] : typed) value = narrowed(value);
    const auto address = typed.find("ip");
    if (address == typed.end()) return typed;
    // An IPv6 address has several colons of its own.
    const bool hasPort = std::ranges::count(address->second, ':') == 1;
    if (!hasPort && address->second.find('/') == std::string::npos) return typed;
    const bool hasScheme = address->second.find("://") != std::string::npos;
    const auto link = NSURL::URLWithString((hasScheme ? "" : "http://") + address->second);
    if (!link || link->host().empty()) return typed;
    address->second = link->host();
    const bool hasTls = link->scheme() == "https";
    // Who isn't asked for HTTPS doesn't turn it off.
    if (hasScheme && (hasTls || typed.contains("useHttps"))) typed["useHttps"] = hasTls ? "true" : "";
    const auto https = typed.find("useHttps");
    const bool isSecure = hasScheme              ? hasTls
                          : https == typed.end() ? Global::getGlobal()->getOaSetInfo()->usessl_
                                                 : !https->second.empty();
    if (link->port() > 0) typed[isSecure ? "sslport" : "port"] = std::to_string(link->port());
    return typed;
}

/// As the settings file would have it.
std::string storedForm(const SettingField& field, const std::string& typed) {
    switch (field.input->kind) {
        case SettingField::Port:
            return std::to_string(std::atoi(typed.c_str()));
        case SettingField::Switch:
            return Utils::boolToNSString(!typed.empty());
        case SettingField::Days:
            return typed.empty() ? field.missing : typed;
        default:
            return typed;
    }
}

Outcome refused(const char* name, const char* key, const std::string& value) {
    return {.fault = ResMng::textAbout(key, newString(value))->str(), .field = name};
}

/// Scripts and programs hand over whole records. Only what is in use must be right.
Outcome check(const OaSetInfo& wanted) {
    if (isEmpty(wanted.ip_)) return {};
    if (!isServerName(wanted.ip_)) return refused("ip", "setting.ip.fail", wanted.ip_->str());
    const int port = wanted.usessl_ ? wanted.sslport_ : wanted.port_;
    if (isPort(port)) return {};
    return refused(wanted.usessl_ ? "sslport" : "port", "setting.port.range", std::to_string(port));
}

/// With the places of the fields that are meant; the others keep what their file has. None means all.
Outcome putInForce(const JRef<OaSetInfo*>& wanted, const std::vector<TriedSettings::Place>& places,
                   const JRef<String*>& asker) {
    if (!ServerSettings::mayChange(asker)) return {.fault = ResMng::getResVal("logic.savefailed")->str()};
    Http& http = *Http::getInstance();
    Global& global = *Global::getGlobal();
    const JRef<OaSetInfo*> now = global.getOaSetInfo();
    Outcome outcome = check(*wanted);
    if (!outcome.fault.empty() && wanted != now) return outcome;
    for (const TriedSettings::Place& place : places) TriedSettings::forget(place);
    if (places.empty()) TriedSettings::forgetAll();
    // A script may have made its copy before the user has registered.
    wanted->name_ = now->name_;
    wanted->phone_ = now->phone_;
    wanted->ec_ = now->ec_;
    now->copyFrom(wanted);
    if (outcome.fault.empty() && !global.saveSetting())
        outcome.fault = ResMng::getResVal(std::string("logic.savefailed"));
    if (!outcome.fault.empty()) {
        global.reloadSetting();  // scripts write into the record itself
        return outcome;
    }
    outcome.isOtherServer = !http.isFor(*now);
    if (outcome.isOtherServer)
        ServerSettings::changeConnect();
    else if (now->networkChanged_)
        http.resetNetworkInfo(false);
    now->networkChanged_ = false;
    return outcome;
}

}  // namespace

ServerSettings::Values ServerSettings::shown(const OaSetInfo& settings) {
    Values texts;
    for (const SettingField& field : SettingField::all()) {
        if (!field.input) continue;
        const std::string text = field.textOf(settings);
        texts[field.input->name] = field.input->kind == SettingField::Switch && text == "false" ? "" : text;
    }
    return texts;
}

Outcome ServerSettings::apply(const Values& given, const JRef<String*>& asker) {
    const Values typed = withPlainHost(given);
    const JRef<OaSetInfo*> wanted = new OaSetInfo(Global::getGlobal()->getOaSetInfo());
    std::vector<TriedSettings::Place> places{&OaSetInfo::latedate_};
    for (const SettingField& field : SettingField::all()) {
        const auto entry = field.input ? typed.find(field.input->name) : typed.end();
        if (entry == typed.end()) continue;
        const std::string& value = entry->second;
        if (const char* key = faultOf(*field.input, value)) return refused(field.input->name, key, value);
        field.put(storedForm(field, value), *wanted);
        places.push_back(field.place);
    }
    wanted->latedate_ = DateTime().toDateString();
    return putInForce(wanted, places, asker);
}

Outcome ServerSettings::apply(const JRef<OaSetInfo*>& wanted, const JRef<String*>& asker) {
    // What people have typed into a page of an app's own, which may not ask for HTTPS.
    const bool wasSecure = wanted->usessl_;
    const Values parts = withPlainHost({{"ip", cText(wanted->ip_)}, {"useHttps", wasSecure ? "true" : ""}});
    for (const SettingField& field : SettingField::all())
        if (const auto part = field.input ? parts.find(field.input->name) : parts.end(); part != parts.end())
            field.put(storedForm(field, part->second), *wanted);
    wanted->usessl_ |= wasSecure;
    return putInForce(wanted, {}, asker);
}

bool ServerSettings::mayChange(const JRef<String*>& appId) {
    Global* const global = Global::getGlobal();
    return global->isDemo() || global->getServerOf(appId) == global->getOaSetInfo();
}

void ServerSettings::changeConnect(bool isOther) {
    Global& global = *Global::getGlobal();
    Http& http = *Http::getInstance();
    http.resetNetworkInfo(false);  // whose farewell still needs to know where the old server's platform is
    OaSetInfo& now = *global.getOaSetInfo();
    if (isOther) {
        static_cast<AnnouncedServer&>(now) = {};
        Utils::forgetAnnouncedPictures();
    }
    global.setServerFeature(nullptr);
    global.setClientDownLoadUrl(nullptr);
    global.setCookie(nullptr);
    if (isEmpty(now.ip_)) return;
    Http::askServer();
}
