#include "html/js/engine/ScriptErrors.h"

#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "view/progress/ProgressManager.h"

/// File, line and function, each on a line of its own.
static std::string placeOf(HtmlPage* running, const ScriptError& error) {
    HtmlPage* page = error.page ? error.page : running;
    if (!page) return {};
    const JRef<String*> before = page->errorFunctionText;
    if (!error.function.empty()) page->errorFunctionText = newString(error.function);
    const std::string place = cText(page->getNumByErrorLineNum(error.line));
    page->errorFunctionText = before;
    return place;
}

void showScriptError(HtmlPage* running, const ScriptError& error) {
    logScriptError(running, error);
    ProgressManager::getInstance()->letUserLeave();
    Utils::showAlert(AlertError, newString("Javascript" + ResMng::getResVal(std::string("common.error"))),
                     newString(error.message + "!\r\n" + placeOf(running, error)));
}

void logScriptError(HtmlPage* running, const ScriptError& error) {
    ScriptError named = error;
    const HtmlPage* page = error.page ? error.page : running;
    // A link's own text has the values that it calls the function with.
    if (named.function.empty() && page) {
        const std::string text = cText(page->errorFunctionText);
        named.function = text.substr(0, text.find('('));
    }
    std::string place;
    for (const char c : placeOf(running, named))
        if (c != '\r') place += c == '\n' ? ' ' : c;
    KEST_LOG(LogWarn, "%s. %s", error.message.c_str(), place.c_str());
}
