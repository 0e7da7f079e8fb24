#include "view/window/PageFaults.h"

#include "event/Alerts.h"
#include "markup/HtmlDocument.h"
#include "os/global/ResMng.h"
#include "os/xml/MarkupFault.h"

void reportBrokenPage(HtmlDocument& document, const JRef<String*>& address) {
    Utils::logMarkupFault(address, document.getText());
    std::string message = document.getErrorStr()->str();
    if (!isEmpty(address))
        message +=
            "\r\n" + ResMng::getResVal("common.jserrorfilename")->str() + Utils::nameForAuthors(address);
    Utils::showAlert(AlertError, ResMng::getResVal("common.tip"), newString(message));
}
