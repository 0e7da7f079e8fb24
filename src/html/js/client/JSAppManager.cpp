#include "html/js/client/JSAppManager.h"

#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/js/client/JSApplicationValue.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "platform/loop/RunLoop.h"

using enum ScriptProperty::Access;

void JSAppManager::startGetApps() {
    start(listing, "script:srvmng.list", true);
}

void JSAppManager::startSetupApp(const JRef<String*>& appId) {
    start(setup, "script:srvmng.setupimmediate?id=" + appId->str(), Utils::isSingleName(appId));
}

void JSAppManager::startRemoveApp(const JRef<String*>& appId) {
    start(removal, "script:srvmng.removeimmediate?id=" + appId->str(), Utils::isSingleName(appId));
}

void JSAppManager::start(Task& task, const std::string& command, bool isPossible) {
    task.succeeded = false;
    // The answer must find it, also when the script has kept it in no variable.
    if (getWindow() && !std::exchange(isKeptByPage_, true)) getWindow()->addCallBackObj(this);
    if (!isPossible) {
        RunLoop::main().callAfter(0, this, [this, &task] { finish(task, false); });
        return;
    }
    auto* event = new ExecuteScriptEvent(newString(command));
    event->callbackRecord = this;
    EventManager::getInstance()->postEvent(ModuleLogic, event);
}

void JSAppManager::onGetAppsCallBack(bool success, const JRef<ArrayList*>& list) {
    apps.clear();
    if (list) apps.addElements(*list);
    finish(listing, success);
}

void JSAppManager::finish(Task& task, bool success) {
    task.succeeded = success;
    // A copy: the function may set another in its place, or close the page.
    const ScriptFunction callback = task.callback;
    callback.call();
}

namespace {

using Kind = JSAppManager::Task JSAppManager::*;

template <Kind Task>
ScriptProperty callbackRow(const char* name, int id) {
    return {name, id, Enumerable, {}, [](JSAppManager& manager, ScriptArgument value) {
                if (const ScriptFunction function = value.function()) (manager.*Task).callback = function;
            }};
}

template <Kind Task>
ScriptProperty progressRow(const char* name, int id) {
    return {name, id, Enumerable, [](JSAppManager& manager) { return (manager.*Task).showsProgress; },
            [](JSAppManager& manager, ScriptArgument value) {
                (manager.*Task).showsProgress = value.boolean(false);
            }};
}

template <Kind Task>
bool hasSucceeded(JSAppManager& manager) {
    return (manager.*Task).succeeded;
}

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
            callbackRow<&JSAppManager::listing>("onGetAppsCallback -> function() // after startGetApps", 2),
            callbackRow<&JSAppManager::setup>("onSetupAppCallback -> function() // after startSetupApp", 3),
            callbackRow<&JSAppManager::removal>("onRemoveAppCallback -> function() // after startRemoveApp",
                                                4),
            {"applicationInfos -> ApplicationInfo[]", 1, Enumerable,
             [](JSAppManager& manager) { return JSApplicationValue::listOf(manager.apps); }},
            progressRow<&JSAppManager::listing>("isGetAppsShowProgress // whether the user sees the request",
                                                5),
            progressRow<&JSAppManager::setup>("isSetupAppShowProgress", 6),
            progressRow<&JSAppManager::removal>("isRemoveAppShowProgress", 7),
        },
    .methods =
        {
            {"startGetApps()", [](JSAppManager& manager) { manager.startGetApps(); }},
            {"isGetAppsSuccess() -> boolean", hasSucceeded<&JSAppManager::listing>},
            {"startSetupApp(appId) // then onSetupAppCallback runs",
             startForApp<&JSAppManager::startSetupApp>},
            {"isSetupAppSuccess() -> boolean", hasSucceeded<&JSAppManager::setup>},
            {"startRemoveApp(appId) // then onRemoveAppCallback runs",
             startForApp<&JSAppManager::startRemoveApp>},
            {"isRemoveAppSuccess(ignored...) -> boolean", hasSucceeded<&JSAppManager::removal>},
        },
};
