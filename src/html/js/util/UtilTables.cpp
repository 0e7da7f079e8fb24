#include "html/js/util/UtilTables.h"

#include <climits>
#include <cmath>

#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/PageLinks.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"

std::string readablePath(HtmlPage& page, ScriptArgument link) {
    return Utils::fileOfPage(page, link.text());
}

std::string writablePath(HtmlPage& page, ScriptArgument link) {
    return Utils::fileOfPage(page, link.text(), true);
}

static void reportArgument(ScriptCall& call, int index, const std::string& wanted) {
    reportScriptError(call.page(), "argument " + std::to_string(index + 1) + " is not " + wanted);
}

std::optional<int> strictInteger(ScriptCall& call, int index) {
    double number = 0;
    if (call[index].toNumber(number) && number >= INT_MIN && number <= INT_MAX)
        return static_cast<int>(std::floor(number + 0.5));
    reportArgument(call, index, "an integer");
    return std::nullopt;
}

ScriptFunction strictFunction(ScriptCall& call, int index) {
    const ScriptFunction function = call[index].function();
    if (!function) reportArgument(call, index, "a function");
    return function;
}

void postCommand(HtmlPage& page, const JRef<String*>& command) {
    if (Utils::isPutOff(page, command)) return;
    auto* event = new ExecuteScriptEvent(command, page.appId);
    // Otherwise what is meant is the page on top, which may be a pop-up of this one. A refresh takes that
    // away.
    if (command->equalsIgnoreCase("script:refresh") || (page.script && page.script->isLeftBehind()))
        event->param = page.uniqueId;
    EventManager::getInstance()->postEvent(ModuleLogic, event);
}
