// The page about one app: who it is, its versions, size and status, what can be done with it, and which
// abilities of the device it uses.
#include "event/OpenPageEvent.h"
#include "logic/AppPageParts.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/base/HashMap.h"
#include "os/base/Logger.h"
#include "os/global/AppDataInfo.h"
#include "os/global/AppState.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Files.h"

using AppPageParts::writeText;

namespace {

void openCard(MarkupWriter& page, const char* headingKey) {
    writeText(page, "group", ResMng::getResVal(headingKey));
    page.open("div").attribute("class", "card").attribute("style", "padding:12dp 12dp 2dp 12dp");
}

void writeFact(MarkupWriter& page, const char* key, const JRef<String*>& value) {
    if (isEmpty(value)) return;
    writeText(page, "key", ResMng::getResVal(key));
    writeText(page, "value", value);
}

void writeSummary(MarkupWriter& page, const AppDataInfo& app) {
    const auto writeRow = [&page](const char* key, const JRef<String*>& value) {
        if (!isEmpty(value)) writeText(page, "text", newString(ResMng::labelled(key, value->str())));
    };
    page.open("div").attribute("class", "card");
    AppPageParts::openHead(page, app);
    page.close();
    page.open("div").attribute("style", "padding:12dp 0 0 0");
    writeRow("common.identify", app.appId);
    writeRow("common.versionclient", app.version);
    writeRow("common.versionservice", app.serverVersion);
    writeRow("common.size", app.sizeText);
    writeRow("common.status", ResMng::getResVal(AppState::of(app).pageTextKey));
    if (!isEmpty(app.description)) writeText(page, "text", app.description);
    AppPageParts::writeActions(page, app, false);
    page.close().close();
}

void writeAbilities(MarkupWriter& page, const AppDataInfo& app) {
    const struct {
        bool isUsed;
        const char *title, *text;
    } all[] = {{app.isNetWork, "common.netcommu", "common.internetacces"},
               {app.isGps, "common.yourpostion", "common.gpspostion"},
               {app.isCamera, "common.heardcomntr", "common.camer"},
               {app.isBarScan, "common.camer", "common.barscanf"},
               {app.isTwoBar, "common.heardcomntr", "comon.usetwobar"},
               {app.isRecord, "common.heardcomntr", "comon.record"},
               {app.isMultiFile, "common.heardcomntr", "common.displaymulfile"}};
    if (std::ranges::none_of(all, [](const auto& ability) { return ability.isUsed; })) return;
    openCard(page, "pages.abilities");
    for (const auto& ability : all)
        if (ability.isUsed) writeFact(page, ability.title, ResMng::getResVal(ability.text));
    page.close();
}

}  // namespace

JRef<String*> SrvManager::detailPage(AppDataInfo& app) {
    if (isEmpty(app.sizeText))
        if (const JRef<AppDataInfo*> offered = serverApp(app.appId)) app.sizeText = offered->sizeText;
    MarkupWriter page;
    page.open("body").attribute("style", "background-color:#f3f5f8;padding:12dp 0");
    writeSummary(page, app);
    writeAbilities(page, app);
    HashMap values;
    values.put("appinfo", page.finish()->c_str());
    return Utils::processHtmlFile(ResMng::getXmlVal("appinfo", "xhtml"), values);
}

void SrvManager::handleOpenAppInfo(const JRef<String*>& appId) {
    for (int i = 0; i < localApps->length(); ++i) {
        AppDataInfo& app = *localApps->at<AppDataInfo*>(i);
        if (!app.appId->equalsIgnoreCase(appId)) continue;
        auto* event = new OpenPageEvent();
        event->isNewPage = true;
        event->content = detailPage(app);
        event->appId = Global::getGlobal()->getCurrentAppId();
        LogicManagerModule::instance()->aSend(ModuleWindows, event);
        return;
    }
    KEST_LOG(LogWarn, "The list of the server's apps has no \"%s\"", cText(appId));
}
