#include "html/js/client/JSApplicationValue.h"

#include "os/global/AppState.h"

using enum ScriptProperty::Access;

namespace {

template <auto Field>
ScriptProperty row(const char* name, int id) {
    return {name, id, Enumerable, [](AppDataInfo& app) { return app.*Field; }};
}

}  // namespace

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
            {"status // 'setup', 'unsetup', 'update', or 'local' for one that the server doesn't offer", 1,
             Enumerable, [](AppDataInfo& app) { return AppState::of(app).scriptText; }},
            row<&AppDataInfo::scope>("type // the server's word for the kind of app", 2),
            row<&AppDataInfo::appId>("appid", 3),
            row<&AppDataInfo::name>("appname", 4),
            row<&AppDataInfo::description>("description", 5),
            row<&AppDataInfo::version>("localVersion // empty when it is not installed", 6),
            row<&AppDataInfo::serverVersion>("serverVersion", 7),
            row<&AppDataInfo::date>("date", 8),
            row<&AppDataInfo::homePage>("homepageSrc // its first page", 9),
            row<&AppDataInfo::vendorUrl>("vendorUrl", 10),
            row<&AppDataInfo::vendorEmail>("vendorEmail", 11),
            row<&AppDataInfo::isNetWork>("accessNetwork // what its config.xml asks for", 12),
            row<&AppDataInfo::isGps>("accessGps", 13),
            row<&AppDataInfo::isCamera>("accessCamera", 14),
            row<&AppDataInfo::isCertificate>("accessCertificate", 15),
            row<&AppDataInfo::mainIcon>("iconMain", 16),
            row<&AppDataInfo::logo>("iconLogo", 17),
            row<&AppDataInfo::selectedLogo>("iconSelectedLogo", 18),
            row<&AppDataInfo::sizeText>("size // '9KB'", 19),
        },
};
