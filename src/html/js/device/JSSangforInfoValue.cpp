#include "html/js/device/JSSangforInfoValue.h"

#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"

namespace {

constexpr int DefaultPort = 443;
constexpr char ClassText[] = "sangforinfo";

/// A row for a text of the settings that scripts write as it is.
template <JRef<String*> OaSetInfo::*Field>
ScriptProperty textProperty(const char* name, int id) {
    return {name, id, ScriptProperty::Enumerable,
            [](JSSangforInfoValue& vpn) { return vpn.settings().*Field; },
            [](JSSangforInfoValue& vpn, ScriptArgument value) { vpn.settings().*Field = value.text(); }};
}

}  // namespace

JSSangforInfoValue::JSSangforInfoValue() : settings_(Global::getGlobal()->getOaSetInfo()) {}

void JSSangforInfoValue::setVpnIp(const JRef<String*>& address) {
    if (!isEmpty(address) && !Utils::isTrueIp(address)) return;
    // Another server knows nothing of this session.
    if (!address->equalsIgnoreCase(settings_->vpnIp_)) {
        Global::getGlobal()->setCookie(String::nullString());
        settings_->networkChanged_ = true;
    }
    settings_->vpnIp_ = address;
}

void JSSangforInfoValue::setVpnPort(const JRef<String*>& port) {
    const int number = Utils::parseToInt(port, DefaultPort);
    if (number != settings_->vpnPort_) settings_->networkChanged_ = true;
    settings_->vpnPort_ = number;
}

void JSSangforInfoValue::setCertFile(const JRef<String*>& link) {
    settings_->vpnCertFile_ = Utils::getAbsolutionPathByappid(link, Global::getGlobal()->getCurrentAppId());
}

const ScriptClass JSSangforInfoValue::sangforInfoClass_{
    .name = "SangforInfo",
    .construct = [](ScriptCall&) { return new JSSangforInfoValue; },
    .properties = {{"className", 0, ScriptProperty::Enumerable, ClassText},
                   {"objName", 1, ScriptProperty::ReadOnly, ClassText},
                   {"vpnIp", 2, ScriptProperty::Enumerable,
                    [](JSSangforInfoValue& vpn) { return vpn.settings().vpnIp_; },
                    [](JSSangforInfoValue& vpn, ScriptArgument value) { vpn.setVpnIp(value.text()); }},
                   {"vpnPort", 3, ScriptProperty::Enumerable,
                    [](JSSangforInfoValue& vpn) {
                        return newString(std::to_string(vpn.settings().vpnPort_));
                    },
                    [](JSSangforInfoValue& vpn, ScriptArgument value) { vpn.setVpnPort(value.text()); }},
                   textProperty<&OaSetInfo::vpnName_>("authName", 4),
                   textProperty<&OaSetInfo::vpnPassword_>("authPassword", 5),
                   {"certFile", 6, ScriptProperty::Enumerable,
                    [](JSSangforInfoValue& vpn) { return vpn.settings().vpnCertFile_; },
                    [](JSSangforInfoValue& vpn, ScriptArgument value) { vpn.setCertFile(value.text()); }},
                   textProperty<&OaSetInfo::vpnCertPassword_>("certPassword", 7)},
};
