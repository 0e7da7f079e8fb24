#include "html/js/client/JSSettingInfoValue.h"

#include "html/HtmlPage.h"
#include "html/js/engine/ScriptErrors.h"
#include "os/global/Global.h"
#include "os/utils/Text.h"
#include "platform/base/Unicode.h"

using enum ScriptProperty::Access;

namespace {

constexpr char ClassText[] = "settinginfo";
constexpr int DefaultPort = 8001;

void setCacheDays(JSSettingInfoValue& info, ScriptArgument value) {
    const JRef<String*> days = value.text();
    info.set(&OaSetInfo::savecacheDays_, Utils::parseToInt(days, -1) == -1 ? newString("3") : days);
}

/// Who only puts an address together from them has changed the server of everybody.
void noteServerOfAll(const TriedSettings::Place& place) {
    noteScriptFaultIf(
        "From now on all apps use this server, until the client ends: write into a new SettingInfo()",
        [place] { return TriedSettings::has(place); });
}

}  // namespace

JRef<OaSetInfo*> JSSettingInfoValue::recordFor(const HtmlPage* page) {
    return Global::getGlobal()->getServerOf(page ? page->appId : nullptr);
}

void JSSettingInfoValue::setAddress(Text field, const JRef<String*>& written) {
    const JRef<String*> address =
        newString(narrowed(cText(written->trim())));  // people paste blanks along, and no host has any
    if (!isEmpty(address) && !Utils::isTrueIp(address)) return;
    // Another server knows nothing of this session.
    if (!address->equalsIgnoreCase(settings().*field)) {
        Global::getGlobal()->setCookie(String::nullString());
        settings_->networkChanged_ = true;
    }
    set(field, address);
    if (isLive() && field == &OaSetInfo::ip_) noteServerOfAll(field);
}

void JSSettingInfoValue::setPort(int OaSetInfo::*field, const JRef<String*>& text, int fallback) {
    const int port = Utils::parseToInt(newString(narrowed(cText(text->trim()))), fallback);
    const bool isInUse = field != &OaSetInfo::sslport_ || settings_->usessl_;
    if (isInUse && port != settings().*field) settings_->networkChanged_ = true;
    set(field, port);
    if (isLive() && isInUse && field != &OaSetInfo::vpnPort_) noteServerOfAll(field);
}

const ScriptClass JSSettingInfoValue::settingInfoClass_{
    .name = "SettingInfo",
    .construct =
        [](ScriptCall& call) {
            return new JSSettingInfoValue(new OaSetInfo(JSSettingInfoValue::recordFor(call.page())));
        },
    .properties =
        {
            {"className", 0, Enumerable, ClassText},
            addressRow<&OaSetInfo::ip_>("ip // the server's host; one that the settings screen refuses, such "
                                        "as kest.internal, is ignored",
                                        1),
            portRow<&OaSetInfo::port_, DefaultPort>("port // a text without a number counts as 8001", 2),
            {"objName", 7, ReadOnly, ClassText},
            portRow<&OaSetInfo::sslport_, 0>("sslport", 3),
            {"isssl // whether sslport is used, with HTTPS", 4, Enumerable,
             [](JSSettingInfoValue& info) { return info.settings().usessl_; },
             [](JSSettingInfoValue& info, ScriptArgument value) {
                 info.set(&OaSetInfo::usessl_, value.boolean(false));
             }},
            {"cachetime // days that caches keep their files", 5, Enumerable,
             readText<&OaSetInfo::savecacheDays_>, setCacheDays},
            addressRow<&OaSetInfo::vpnIp_>("vpnip", 8),
            portRow<&OaSetInfo::vpnPort_, DefaultVpnPort>("vpnport", 9),
            textRow<&OaSetInfo::vpnName_>("vpnname", 10),
            textRow<&OaSetInfo::vpnPassword_>("vpnpasswd", 11),
        },
};
