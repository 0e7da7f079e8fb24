#include "html/js/ScriptErrors.h"

#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "os/ResMng.h"

void showScriptError(HtmlPage* page, const ScriptError& error) {
    std::string text = error.message + "!\r\n";
    if (page) {
        if (!error.function.empty()) page->errorFunctionText = newString(error.function);
        text += cText(page->getNumByErrorLineNum(error.line));
    }
    Utils::showAlert(AlertError, newString("Javascript" + ResMng::getResVal(std::string("common.error"))),
                     newString(text));
}
