#include "html/js/client/JSApplicationValue.h"

#include "html/js/FieldRows.h"
#include "os/global/AppState.h"

using enum ScriptProperty::Access;
using FieldRows::shown;

ScriptValue JSApplicationValue::listOf(const ArrayList& apps) {
    ScriptValue::List infos;
    for (int i = 0; i < apps.length(); ++i)
        infos.push_back(applicationInfoClass_.of(apps.at<AppDataInfo*>(i)));
    return infos;
}

const ScriptClass JSApplicationValue::applicationInfoClass_{
    .name = "ApplicationInfo",
    .properties =
        {
            {"objName", 0, ReadOnly, "applicationinfo"},
            {"status // 'setup', 'unsetup', 'update' (also where the server's version is lower: compare "
             "serverVersion), or 'local' for one that the server doesn't offer. Only an AppManager asks the "
             "server: from util.getApplicationInfos() it is always 'local'",
             1, Enumerable, [](AppDataInfo& app) { return AppState::of(app).scriptText; }},
            shown<&AppDataInfo::scope>("type // the server's word for the kind of app", 2),
            shown<&AppDataInfo::appId>("appid", 3),
            shown<&AppDataInfo::name>("appname", 4),
            shown<&AppDataInfo::description>("description", 5),
            shown<&AppDataInfo::version>("localVersion // empty when it is not installed", 6),
            shown<&AppDataInfo::serverVersion>("serverVersion", 7),
            shown<&AppDataInfo::date>("date", 8),
            shown<&AppDataInfo::homePage>("homepageSrc // its first page", 9),
            shown<&AppDataInfo::vendorUrl>("vendorUrl", 10),
            shown<&AppDataInfo::vendorEmail>("vendorEmail", 11),
            shown<&AppDataInfo::isNetWork>("accessNetwork // always true, as are the next three", 12),
            shown<&AppDataInfo::isGps>("accessGps", 13),
            shown<&AppDataInfo::isCamera>("accessCamera", 14),
            shown<&AppDataInfo::isCertificate>("accessCertificate", 15),
            shown<&AppDataInfo::mainIcon>("iconMain", 16),
            shown<&AppDataInfo::logo>("iconLogo", 17),
            shown<&AppDataInfo::selectedLogo>("iconSelectedLogo", 18),
            shown<&AppDataInfo::sizeText>("size // '9KB'", 19),
        },
};
