// Which class each numbered module is.
#include "conn/ConnectModule.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "logic/LogicManagerModule.h"
#include "os/base/Logger.h"
#include "public/PluginComponent/PluginManager.h"
#include "view/push/PushManagerModule.h"
#include "view/window/ConnectScreens.h"
#include "view/window/WinManagerModule.h"

void EventManager::init() {
    ConnectScreens::install();
    // In this order: later modules ask for earlier ones as they are made.
    modules_[ModuleWindows] = std::make_unique<WinManagerModule>();
    modules_[ModuleLogic] = std::make_unique<LogicManagerModule>();
    modules_[ModuleConnect] = std::make_unique<ConnectModule>();
    modules_[ModulePush] = std::make_unique<PushManagerModule>();
    modules_[ModulePlugins] = std::make_unique<PluginManager>();
    for (int module = 0; module < ModuleCount; module++) postEvent(module, new InitEvent());
    KEST_LOG(LogInfo, "Event modules initializes successful");
}
