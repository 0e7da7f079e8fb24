// What scripts know of the client itself: its settings, apps, downloads, plug-ins and notices.
#include "html/js/ScriptTable.h"
#include "html/js/client/JSAppManager.h"
#include "html/js/client/JSDownloadInfoValue.h"
#include "html/js/client/JSPluginManagerValue.h"
#include "html/js/client/JSProgressBarValue.h"
#include "html/js/client/JSPushInfoValue.h"
#include "html/js/client/JSPushManager.h"
#include "html/js/client/JSPushRecords.h"
#include "html/js/client/JSPushServiceInfoValue.h"
#include "html/js/client/JSRegisterinfoValue.h"
#include "html/js/client/JSSettingInfoValue.h"
#include "html/js/client/JSUaaManagerValue.h"
#include "html/js/client/JShtmlpageValue.h"
#include "html/js/net/JSParamerInfo.h"

ScriptTable clientScripts() {
    return {
        .controls = {{TagHtml, &JShtmlpageValue::htmlpageClass_}},
        .classes =
            {
                &JSAppManager::appManagerInfoClass_,
                &JSDownloadInfoValue::downloadInfoClass_,
                &JSProgressBarValue::progressBarClass_,
                &JSPushInfoValue::pushInfoClass_,
                &JSPushManager::pushManagerClass_,
                &JSPushParamInfoValue::pushParamInfoClass_,
                &JSPushServiceInfoValue::pushServiceInfoClass_,
                &JSPushTypeInfoValue::pushTypeInfoClass_,
                &JSRegisterinfoValue::registerinfoClass_,
                &JSSettingInfoValue::settingInfoClass_,
                &PluginInfo::pluginInfoClass_,
            },
        .globals = {{"UaaManager|uaamanager -> UaaManager", -1, ScriptProperty::Once,
                     [](HtmlPage& page) {
                         return JSUaaManagerValue::uaaManagerClass_.of(new JSUaaManagerValue(&page));
                     }},
                    {"PluginManager|pluginmanager -> PluginManager", -1, ScriptProperty::Once,
                     [](ScriptCall&) {
                         return JSPluginManagerValue::pluginManagerClass_.of(new JSPluginManagerValue);
                     }}},
    };
}
