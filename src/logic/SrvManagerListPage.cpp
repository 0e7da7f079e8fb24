// The page that lists the server's and the installed apps: a row for each with its status, and below it a
// strip of actions that a tap opens. The page itself, srvmng.xhtml in the bundle, brings the function for
// that.
#include "event/OpenPageEvent.h"
#include "logic/AppPageParts.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/base/HashMap.h"
#include "os/global/AppDataInfo.h"
#include "os/global/AppState.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Files.h"
#include "view/window/WinManagerModule.h"

JRef<String*> SrvManager::constructorSrvListPageHtml() {
    MarkupWriter page;
    page.open("body").attribute("style", "background-color:#f3f5f8;margin:0;padding:0");
    if (localApps->isEmpty())
        AppPageParts::writeText(page, "empty", ResMng::getResVal("common.noinstalledapp"));
    for (int i = 0; i < localApps->length(); ++i) {
        AppDataInfo& app = *localApps->at<AppDataInfo*>(i);
        app.logo = AppPageParts::pictureOr(app, app.logo, "bundle:desktop_app_tab_img.png");
        app.selectedLogo = AppPageParts::pictureOr(app, app.selectedLogo, "bundle:desktop_app_tab_img_s.png");
        page.open("div").attribute("class", "approw");
        page.attribute("href", "javascript:popMenu('" + std::to_string(i) + "');");
        AppPageParts::openHead(page, app);
        const JRef<String*>& version = app.status == AppNotInstalled ? app.serverVersion : app.version;
        AppPageParts::writeText(page, "key", newString(std::string(cText(app.date)) + "  " + cText(version)));
        AppPageParts::writeText(page, app.status == AppNeedsUpdate ? "news" : "key",
                                ResMng::getResVal(AppState::of(app).pageTextKey));
        page.close().close();
        page.open("div").attribute("class", "actions").attribute("name", "popmenu").attribute("id", i);
        page.attribute("style", "display:none");
        AppPageParts::writeActions(page, app, true);
        page.close().open("div").attribute("class", "line").close();
    }
    return page.finish();
}

bool SrvManager::isOwnPage(const HtmlPage& page, const char* id) {
    return page.pageId->equals(id) && isEmpty(page.pageUrl) && isEmpty(page.serverPageId);
}

void SrvManager::updateSrvManagerPage(bool opens) {
    WinManagerModule* windows = WinManagerModule::instance();
    const JRef<Window*> window = windows ? windows->getActiveWindow() : nullptr;
    std::vector<JRef<HtmlPage*>> lists;  // each app may have opened one, and the user may be in another
    if (windows) lists = windows->openPages();
    std::erase_if(lists, [](const JRef<HtmlPage*>& page) { return !isOwnPage(*page, ListPageId); });
    if (lists.empty() && !opens) return;

    HashMap values;
    values.put("srvInfo", constructorSrvListPageHtml()->c_str());
    const JRef<String*> markup = Utils::processHtmlFile(ResMng::getXmlVal("srvmng", "xhtml"), values);
    bool isShown = false;
    for (const JRef<HtmlPage*>& list : lists) {
        const bool isHere = list->window == window.get();
        // A message may have led to another page above it, whose link would seem to do nothing.
        if (opens && isHere && list != window->getActivePage()) {
            list->closePage();
            continue;
        }
        isShown |= isHere;
        list->focusedView = nullptr;
        list->loadFromXhtml(markup, false);
    }
    if (isShown || !opens) return;
    auto* event = new OpenPageEvent();
    event->isNewPage = true;
    event->content = markup;
    event->appId = Global::getGlobal()->getCurrentAppId();
    LogicManagerModule::instance()->aSend(ModuleWindows, event);
}
