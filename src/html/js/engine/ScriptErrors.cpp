#include "html/js/engine/ScriptErrors.h"

#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "os/global/ResMng.h"

void showScriptError(HtmlPage* running, const ScriptError& error) {
    HtmlPage* page = error.page ? error.page : running;
    std::string text = error.message + "!\r\n";
    if (page) {
        const JRef<String*> before = page->errorFunctionText;
        if (!error.function.empty()) page->errorFunctionText = newString(error.function);
        text += cText(page->getNumByErrorLineNum(error.line));
        page->errorFunctionText = before;
    }
    Utils::showAlert(AlertError, newString("Javascript" + ResMng::getResVal(std::string("common.error"))),
                     newString(text));
}
