#include "html/js/client/JSUaaManagerValue.h"

#include "html/HtmlPage.h"
#include "os/global/AppDataInfo.h"
#include "os/utils/Apps.h"
#include "view/usage/UsageAgent.h"

static UsageAgent::App appOf(const HtmlPage& page) {
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(page.appId);
    return {cText(page.appId), app ? cText(app->version) : ""};
}

static void onEvent(HtmlPage& page, ScriptCall& call) {
    const int count = static_cast<int>(call.count());
    const std::string id = count == 1 || count == 2 ? cText(call[0].text()) : "";
    const std::string label = count == 2 ? cText(call[1].text()) : "";
    UsageAgent::getInstance().onEvent(id, label, appOf(page), cText(page.pageId));
}

const ScriptClass JSUaaManagerValue::uaaManagerClass_{
    .name = "UaaManager",
    .methods = {{"onResume() // the user's time on the page begins",
                 [](HtmlPage& page) {
                     UsageAgent::getInstance().startLogPageView(cText(page.pageId), appOf(page));
                 }},
                {"onPause() // and ends",
                 [](HtmlPage& page) {
                     UsageAgent::getInstance().endLogPageView(cText(page.pageId), appOf(page));
                 }},
                {"onEvent(id, label?) // something worth counting: onEvent('order', 'tea')", onEvent}},
};
