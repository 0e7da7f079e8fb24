#include "os/net/SettingField.h"

#include <algorithm>
#include <array>

#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSBundle.h"

std::span<const SettingField> SettingField::all() {
    static const SettingField fields[] = {
        {"Http ip", &OaSetInfo::ip_, "1.1.1.1", SavedAndInDemo,
         Input{"ip", Address, "pages.address", "setting.ip.fail"}},
        {"Http port", &OaSetInfo::port_, "8001", SavedAndInDemo,
         Input{"port", Port, "pages.port", "setting.port.fail"}},
        {"Http sslport", &OaSetInfo::sslport_, "8443", SavedAndInDemo,
         Input{"sslport", Port, "pages.sslport", "setting.sslport.fail"}},
        {"Http usessl", &OaSetInfo::usessl_, "false", SavedAndInDemo,
         Input{"useHttps", Switch, "pages.https", ""}},
        {"savecacheDays", &OaSetInfo::savecacheDays_, "3", SavedAndInDemo,
         Input{"savecachedays", Days, "pages.cachedays", "setting.cacheday.fail"}},
        {"home", &OaSetInfo::home_, "", SavedAndInDemo, Input{"applist", App, "pages.startapp", ""}},
        {"userdefinedhome", &OaSetInfo::userdefinedhome_, ""},
        {"name", &OaSetInfo::name_, ""},
        {"phone", &OaSetInfo::phone_, ""},
        {"ec", &OaSetInfo::ec_, ""},
        {"Vantro clientid", &OaSetInfo::clientid_, "kestclient-ios-000005"},
        {"latedate", &OaSetInfo::latedate_, ""},
        {"PUSH ip", &OaSetInfo::pushIp_, "1.1.1.1"},
        {"PUSH port", &OaSetInfo::pushPort_, "8388"},
        {"PUSH DOC ID", &OaSetInfo::pushDocId_, "0"},
        {"VPN ip", &OaSetInfo::vpnIp_, ""},
        {"VPN port", &OaSetInfo::vpnPort_, "443"},
        {"VPN name", &OaSetInfo::vpnName_, ""},
        {"VPN certFile", &OaSetInfo::vpnCertFile_, ""},
        {"upgradeUrl", &OaSetInfo::upgradeUrl_, ""},
        {"openanimation", &OaSetInfo::openAnimation_, "slideleft"},
        {"closeanimation", &OaSetInfo::closeAnimation_, "slideright"},
        {"isanimation", &OaSetInfo::isAnimation_, "true"},
        {"downloadCount", &OaSetInfo::downloadCount_, "2", Saved},
        {"nonwifitip", &OaSetInfo::nonwifitip_, "true", Saved},
        {"uaaurl", &OaSetInfo::uaaurl_, "", Saved},
        {"weixin", &OaSetInfo::weixin_, "", OwnOnly},
        {"mapkey", &OaSetInfo::mapkey_, "", OwnOnly},
    };
    return fields;
}

std::optional<std::string> SettingField::textIn(const PropertyList& settings, std::string_view key) {
    const PropertyList& value = settings[key];
    if (value.isNone()) return std::nullopt;
    return value.isBool() ? Utils::boolToNSString(value.boolean()) : std::string(trimmed(value.text()));
}

bool SettingField::isStartAppOfCompany(const std::string& app) {
    const auto names = [&app](const std::string& file) {
        const PropertyList settings = PropertyList::readDictionary(file);
        // The user may have saved the same one in other letters.
        return std::ranges::any_of(std::array{"home", "userdefinedhome"}, [&](const char* key) {
            return equalsIgnoringCase(textIn(settings, key).value_or(""), app);
        });
    };
    // Started without its company's folder, the client goes on with what that has brought last.
    const auto file = NSBundle::mainBundle().pathForResource("kestsetting", "plist");
    return (file && names(*file)) || names(Utils::rootPath() + "/data/sys/shipped/kestsetting.plist");
}

std::string SettingField::textOf(const OaSetInfo& settings) const {
    if (const auto* text = std::get_if<JRef<String*> OaSetInfo::*>(&place)) return cText(settings.**text);
    if (const auto* number = std::get_if<int OaSetInfo::*>(&place)) return std::to_string(settings.**number);
    return Utils::boolToNSString(settings.*std::get<bool OaSetInfo::*>(place));
}

void SettingField::put(const std::optional<std::string>& text, OaSetInfo& into) const {
    if (const auto* field = std::get_if<JRef<String*> OaSetInfo::*>(&place))
        into.** field = newString(text.value_or(missing));
    else if (const auto* number = std::get_if<int OaSetInfo::*>(&place))
        into.** number = Utils::nsstringToInt(text, std::atoi(missing));
    else
        into.*std::get<bool OaSetInfo::*>(place) =
            Utils::nsstringToBool(text, std::string_view(missing) == "true");
}
