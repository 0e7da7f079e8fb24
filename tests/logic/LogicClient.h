// The whole client beside a stand-in server: commands go in as pages send them.
#pragma once

#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "html/AlertPage.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"
#include "platform/loop/RunLoop.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "support/SourceFolder.h"
#include "view/window/WinManagerModule.h"

class LogicClient : public RunningClient {
  public:
    explicit LogicClient(const std::string& served = sourcePath("/tests/server/demo")) : server(served) {}

    void startConnected() {
        LaunchArguments options;
        options.server = server.address();
        start(options);
        settle();
        server.reset();
    }
    /// A command, with the values of a form as name and value in turn.
    void send(const std::string& text, const std::vector<std::string>& values = {}) {
        auto* event = new ExecuteScriptEvent(newString(text), newString("home_kest@lumenwise"));
        if (!values.empty()) event->postParam = new LinkerHashMap();
        for (size_t i = 0; i + 1 < values.size(); i += 2)
            event->postParam->put(values[i].c_str(), values[i + 1].c_str());
        EventManager::getInstance()->postEvent(ModuleLogic, event);
        settle();
    }
    /// Waits for the server's answers, then for boxes and animations.
    void settle() {
        command(R"({"do":"settle","ms":120000})");
        wait(3000);
        command(R"({"do":"settle","ms":120000})");
    }
    /// Message and first action of the alert on top, which is closed; empty without one.
    std::string alert() {
        ArrayList& alerts = WinManagerModule::instance()->getPopPages();
        const JRef<AlertPage*> top = alerts.at<AlertPage*>(alerts.length() - 1);
        if (!top) return "";
        const std::string text = top->message->str();
        const auto* action = top->nextActions.at<AttributeLink*>(0);
        const std::string link = action ? " > " + action->link->str() : "";
        top->closePage();
        wait();
        return text + link;
    }
    std::string asked(const std::string& cmd) {
        std::string all;
        for (const standin::Request& request : server.requests(cmd)) all += request["appid"] + " ";
        return all;
    }
    static bool isStored(const std::string& path) { return NSFileManager::fileExistsAtPath(file(path)); }
    static LogicManagerModule& logic() { return *LogicManagerModule::instance(); }
    static OaSetInfo& settings() { return *Global::getGlobal()->getOaSetInfo(); }

    standin::StandInServer server;
};
