#include "html/js/util/UtilTables.h"

#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/PageFiles.h"

std::string readablePath(HtmlPage& page, ScriptArgument link) {
    return Utils::fileOfPage(page, link.text());
}

std::string writablePath(HtmlPage& page, ScriptArgument link) {
    return Utils::fileOfPage(page, link.text(), true);
}

void postCommand(const HtmlPage& page, const JRef<String*>& command) {
    EventManager::getInstance()->postEvent(ModuleLogic, new ExecuteScriptEvent(command, page.appId));
}
