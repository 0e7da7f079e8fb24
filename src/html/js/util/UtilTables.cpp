#include "html/js/util/UtilTables.h"

#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "os/utils/Paths.h"

static std::string gatedPath(HtmlPage& page, ScriptArgument link, bool forWriting) {
    const JRef<String*> resolved = page.getUrlPath(link.text());
    if (isEmpty(resolved)) return {};
    // Any other path is meant as one below the storage root.
    const bool isWhole = resolved->str().starts_with(Utils::rootPath() + "/");
    return Utils::allowedPath((isWhole ? resolved : Utils::getFilePath(resolved))->str(), forWriting);
}

std::string readablePath(HtmlPage& page, ScriptArgument link) {
    return gatedPath(page, link, false);
}

std::string writablePath(HtmlPage& page, ScriptArgument link) {
    return gatedPath(page, link, true);
}

void postCommand(const HtmlPage& page, const JRef<String*>& command) {
    EventManager::getInstance()->postEvent(ModuleLogic, new ExecuteScriptEvent(command, page.appId));
}
