#include "view/window/PageFaults.h"

#include "conn/LoginPage.h"
#include "event/Alerts.h"
#include "markup/HtmlDocument.h"
#include "os/global/ResMng.h"
#include "os/xml/MarkupFault.h"
#include "view/window/WinManagerModule.h"

void reportBrokenPage(HtmlDocument& document, const JRef<String*>& address, const JRef<String*>& appId,
                      bool answersForm) {
    Utils::logMarkupFault(address, document.getText(), XmlParser::Scripts::AreText);
    if (answersForm) {
        const char* words =
            isWholeLoginPage(document.getText()->str()) ? "connection.uncertain" : "connection.sent";
        WinManagerModule::instance()->tellInApp(
            appId, [words] { Utils::showAlertTexts(AlertPlain, "common.tip", words); });
        return;
    }
    std::string message = document.getErrorStr()->str();
    if (!isEmpty(address))
        message +=
            "\r\n" + ResMng::getResVal("common.jserrorfilename")->str() + Utils::nameForAuthors(address);
    WinManagerModule::instance()->tellInApp(appId, [message] {
        Utils::showAlert(AlertError, ResMng::getResVal("common.tip"), newString(message));
    });
}

void reportMissingPage(const JRef<String*>& appId) {
    WinManagerModule::instance()->tellInApp(
        appId, [] { Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail"); });
}
