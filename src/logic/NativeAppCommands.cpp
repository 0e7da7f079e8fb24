#include "logic/NativeAppCommands.h"

#include "conn/events/ExecuteScriptEvent.h"
#include "event/Alerts.h"
#include "event/HttpReqEvent.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "view/progress/ProgressManager.h"

void NativeAppCommands::ask(const ExecuteScriptEvent& event, const JRef<String*>& command,
                            const char* messageKey, void (*agreed)(const JRef<String*>&)) {
    const JRef<String*> appId = Utils::getAppIdFromScriptParam(command);
    if (!Utils::isSingleName(appId)) return;
    const JRef<ByteStream*> name = event.postParam ? event.postParam->get("appName") : nullptr;
    Utils::ask(ResMng::textAbout(messageKey, name && name->getLength() ? name->toString() : appId),
               [appId, agreed] { agreed(appId); });
}

void NativeAppCommands::download(const JRef<String*>& appId) {
    if (!Utils::isSingleName(appId)) return;
    auto* request = new HttpReqEvent(appId, RequestGetApp);
    request->nativeUrl = Global::getGlobal()->getNativeDownLoadUrl();
    LogicManagerModule::instance()->aSend(ModuleConnect, request);
}

void NativeAppCommands::remove(const JRef<String*>& id) {
    if (!Utils::isSingleName(id)) return;
    const JRef<String*> appId = id->toLowerCase();
    const std::string folder = Utils::GetNativeAppPath()->str() + appId->str();
    if (!NSFileManager::isMissing(folder) && !NSFileManager::removeItem(folder))
        return Utils::showAlertTexts(AlertError, "common.tip", "logic.removefailed");
    SrvManager::sendRemoveServiceReq(appId);
    LogicManagerModule::instance()->srvManager().appsChanged("applicationuninstalledfinished", appId);
    ProgressManager::getInstance()->showMessageWithImg(
        ResMng::getResVal("dialog.box.successful.uninstallation")->str());
}
