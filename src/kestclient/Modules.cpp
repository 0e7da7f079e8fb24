#include "kestclient/Modules.h"

#include "conn/ConnectModule.h"
#include "event/CallBackManager.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "html/PageAlerts.h"
#include "kestclient/ConnectScreens.h"
#include "kestclient/PushScreens.h"
#include "logic/LogicManagerModule.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "public/PluginComponent/PluginManager.h"
#include "view/push/PushManagerModule.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

class GlobalActions final : public GlobalDelegate {
    JRef<String*> frontAppId() override {
        const WinManagerModule* windows = WinManagerModule::instance();
        const Window* front = windows ? windows->front().get() : nullptr;
        return front ? front->appId : newString(HomeAppId);
    }

    void openApp(const JRef<String*>& appId) override { Utils::openApp(appId); }

    void sendUserDefRequest(int requestType, Object* callback, const JRef<ArrayList*>& parameters,
                            bool isQuiet) override {
        CallBackManager::getInstance()->put(callback);
        auto* request = new HttpReqEvent(newString(HomeAppId), requestType);
        request->storeCallback = callback;
        if (parameters) request->storeParams = parameters;
        request->background = isQuiet;
        request->method = 1;
        request->useOwnServer = true;
        EventManager::getInstance()->postEvent(ModuleConnect, request);
    }
};

std::unique_ptr<Module> makeModule(int module) {
    switch (module) {
        case ModuleWindows:
            return std::make_unique<WinManagerModule>();
        case ModuleLogic:
            return std::make_unique<LogicManagerModule>();
        case ModuleConnect:
            return std::make_unique<ConnectModule>();
        case ModulePush:
            return std::make_unique<PushManagerModule>(std::make_unique<PushScreens>());
        default:
            return std::make_unique<PluginManager>();
    }
}

}  // namespace

void startModules(EventManager& events) {
    static GlobalActions actions;
    Global::getGlobal()->setDelegate(&actions);
    ConnectScreens::install();
    PageAlerts::install();
    events.init(makeModule);
    KEST_LOG(LogInfo, "Event modules initializes successful");
}
