#include "html/js/util/UtilTables.h"

#include <climits>
#include <cmath>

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

std::optional<int> strictInteger(ScriptArgument value) {
    double number = 0;
    if (!value.toNumber(number) || !(number >= INT_MIN && number <= INT_MAX)) return std::nullopt;
    return static_cast<int>(std::floor(number + 0.5));
}

void postCommand(const HtmlPage& page, const JRef<String*>& command) {
    EventManager::getInstance()->postEvent(ModuleLogic, new ExecuteScriptEvent(command, page.appId));
}
