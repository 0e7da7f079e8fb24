#include "html/js/client/JSAppManager.h"

#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/js/client/JSApplicationValue.h"
#include "os/utils/Paths.h"
#include "platform/loop/RunLoop.h"

using enum ScriptProperty::Access;
using namespace TaskRows;

void JSAppManager::startGetApps() {
    start(listing, "script:srvmng.list", true);
}

void JSAppManager::startSetupApp(const JRef<String*>& appId) {
    start(setup, "script:srvmng.setupimmediate?id=" + appId->str(), Utils::isSingleName(appId));
}

void JSAppManager::startRemoveApp(const JRef<String*>& appId) {
    start(removal, "script:srvmng.removeimmediate?id=" + appId->str(), Utils::isSingleName(appId));
}

void JSAppManager::start(ScriptTask& task, const std::string& command, bool isPossible) {
    task.succeeded = false;
    // The answer must find it, also when the script has kept it in no variable.
    if (getWindow() && !std::exchange(isKeptByPage_, true)) getWindow()->addCallBackObj(this);
    if (!isPossible) {
        RunLoop::main().callAfter(0, this, [this, &task] { task.finish(false); });
        return;
    }
    auto* event = new ExecuteScriptEvent(newString(command), getWindow() ? getWindow()->appId : nullptr);
    if (getWindow()) event->param = getWindow()->uniqueId;
    event->callbackRecord = this;
    event->keptCaller = this;
    EventManager::getInstance()->postEvent(ModuleLogic, event);
}

void JSAppManager::onGetAppsCallBack(bool success, const JRef<ArrayList*>& list) {
    if (list) {  // else that of before stays: pages may draw it without a look at the outcome
        apps.clear();
        apps.addElements(*list);
    }
    listing.finish(success);
}

Hearer JSAppManager::onSetupCallBack(bool success, const JRef<String*>&) {
    if (setup.callback.hasGone()) return Hearer::Gone;
    setup.finish(success);
    return Hearer::Script;
}

namespace {

template <auto Start>
void startForApp(JSAppManager& manager, ScriptCall& call) {
    if (call.count() == 1) (manager.*Start)(call[0].text());
}

}  // namespace

const ScriptClass JSAppManager::appManagerInfoClass_{
    .name = "AppManager",
    .construct = [](ScriptCall& call) { return new JSAppManager(call.page()); },
    .properties =
        {
            {"objName", 0, ReadOnly, "appmanager"},
            callback<&JSAppManager::listing>("onGetAppsCallback -> function() // after startGetApps", 2),
            callback<&JSAppManager::setup>("onSetupAppCallback -> function() // after startSetupApp", 3),
            callback<&JSAppManager::removal>("onRemoveAppCallback -> function() // after startRemoveApp", 4),
            {"applicationInfos -> ApplicationInfo[] // as startGetApps has found them: call it again "
             "after an install or a removal",
             1, Enumerable, [](JSAppManager& manager) { return JSApplicationValue::listOf(manager.apps); }},
            progress<&JSAppManager::listing>("isGetAppsShowProgress // whether the user sees the request", 5),
            progress<&JSAppManager::setup>("isSetupAppShowProgress", 6),
            progress<&JSAppManager::removal>("isRemoveAppShowProgress", 7),
        },
    .methods =
        {
            {"startGetApps()", [](JSAppManager& manager) { manager.startGetApps(); }},
            {"isGetAppsSuccess() -> boolean", hasSucceeded<&JSAppManager::listing>},
            {"startSetupApp(appId) // installs the server's version, whatever is there; then "
             "onSetupAppCallback runs. Of the app itself the new pages come with "
             "util.execScript('script:reloadapp')",
             startForApp<&JSAppManager::startSetupApp>},
            {"isSetupAppSuccess() -> boolean", hasSucceeded<&JSAppManager::setup>},
            {"startRemoveApp(appId) // then onRemoveAppCallback runs: install the app anew there, not before",
             startForApp<&JSAppManager::startRemoveApp>},
            {"isRemoveAppSuccess(ignored...) -> boolean", hasSucceeded<&JSAppManager::removal>},
        },
};
