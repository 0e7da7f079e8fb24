#include "html/js/device/JSSangforInfoValue.h"

#include "html/HtmlPage.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"

namespace {

constexpr char ClassText[] = "sangforinfo";

void setCertFile(JSSangforInfoValue& vpn, ScriptCall& call) {
    const JRef<String*> appId = call.page() ? call.page()->appId : Global::getGlobal()->getCurrentAppId();
    vpn.set(&OaSetInfo::vpnCertFile_, Utils::getAbsolutionPathByappid(call[0].text(), appId));
}

}  // namespace

const ScriptClass JSSangforInfoValue::sangforInfoClass_{
    .name = "SangforInfo",
    .construct = [](ScriptCall& call) { return new JSSangforInfoValue(call.page()); },
    .properties = {{"className", 0, ScriptProperty::Enumerable, ClassText},
                   {"objName", 1, ScriptProperty::ReadOnly, ClassText},
                   addressRow<&OaSetInfo::vpnIp_>("vpnIp", 2),
                   portRow<&OaSetInfo::vpnPort_, DefaultVpnPort>("vpnPort", 3),
                   textRow<&OaSetInfo::vpnName_>("authName", 4),
                   textRow<&OaSetInfo::vpnPassword_>("authPassword", 5),
                   {"certFile", 6, ScriptProperty::Enumerable, readText<&OaSetInfo::vpnCertFile_>,
                    setCertFile},
                   textRow<&OaSetInfo::vpnCertPassword_>("certPassword", 7)},
};
