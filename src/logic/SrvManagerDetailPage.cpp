// The page about one app: who it is, its versions, size and status, what can be done with it, and which
// abilities of the device it uses.
#include "event/OpenPageEvent.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/base/HashMap.h"
#include "os/global/AppDataInfo.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

namespace {

constexpr char Block[] = "<div style=\"width:90%;margin:0 0 0 10; \">\r\n";
constexpr char Frame[] =
    "<div style=\"background-image:url(bundle:appinfobgheader_applistview.png);width:90%;height:10\" />"
    "<div style=\"background-image:url(bundle:appinfobg_applistview.png);width:90%;\" >\r\n";
constexpr char FrameEnd[] =
    "</div>\r\n<div style=\"background-image:url(bundle:appinfobgfooter_applistview.png);"
    "width:90%;height:10\" />";
constexpr char Setup[] = "href=\"script:srvmng.setup?id=";
constexpr char Remove[] = "href=\"script:srvmng.remove?id=";

std::string text(const JRef<String*>& value) {
    return Utils::escapexml(value)->str();
}
std::string textOf(const char* key) {
    return text(ResMng::getResVal(key));
}

std::string row(const char* key, const std::string& value,
                const char* opening = "<div style=\"width:100%;height:30\">\r\n") {
    return std::string(opening) + "<font style=\"color:#595959;margin:8 0 0 0;font-size:1em\">" +
           textOf(key) + ":" + value + "</font>\r\n</div>\r\n";
}

std::string statusOf(const AppDataInfo& app) {
    static constexpr const char* texts[] = {"common.newinfotip", "common.notsetup", "common.highversion",
                                            "common.setuped", "common.localsetuped"};
    const bool isKnown = app.status >= AppNeedsUpdate && app.status <= AppOnlyLocal;
    return isKnown ? textOf(texts[app.status - AppNeedsUpdate]) : "";
}

std::string information(const AppDataInfo& app) {
    std::string rows = row("common.identify", text(app.appId));
    if (!isEmpty(app.version)) rows += row("common.versionclient", text(app.version));
    if (!isEmpty(app.serverVersion)) rows += row("common.versionservice", text(app.serverVersion));
    if (!isEmpty(app.sizeText))
        rows += row("common.size", text(app.sizeText), "<div style = \" width : 100% ;height : 30\">\r\n");
    return rows + row("common.status", statusOf(app)) +
           "<div style=\"width:100%;\">\r\n<font style=\"color:#595959;margin:4 0 0 0;font-size:1em\">" +
           text(app.description) + "</font>\r\n</div>\r\n";
}

std::string button(const AppDataInfo& app, bool isHalf, const char* image, const char* link) {
    return std::string(isHalf ? "<div style=\"width:50%;text-align:center\" >"
                              : "<div style=\"width:100%;text-align:center\" >") +
           "<img src=\"bundle:" + image + "_applistview.png\" style=\"width:" + (isHalf ? "80%" : "40%") +
           ";height:40\" " + link + text(app.appId) + "\" /></div>";
}

std::string buttons(const AppDataInfo& app) {
    switch (app.status) {
        case AppNeedsUpdate:
            return button(app, true, "undate", Setup) + button(app, true, "remove", Remove);
        case AppNotInstalled:
            return button(app, false, "setup", Setup);
        case AppNewerThanServer:
            return button(app, true, "sync", Setup) + button(app, true, "remove", Remove);
        case AppCurrent:
        case AppOnlyLocal:
            return button(app, false, "remove", Remove);
        default:
            return "";
    }
}

std::string abilities(const AppDataInfo& app) {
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
    std::string items;
    for (const auto& ability : all) {
        if (!ability.isUsed) continue;
        items += std::string(Block) +
                 "<div style=\"width:11%;vertical-align:top\"><br/>"
                 "<img src=\"bundle:tip_applistview.png\" style=\"width:100%;height:100%\" /></div>\r\n"
                 "<div style=\"width:89%;\"><div style=\"\" >"
                 "<font style=\"color:#235687;margin:5 0 0 0;font-size:1em\">" +
                 textOf(ability.title) +
                 "</font>\r\n</div>\r\n<div style=\"\" >"
                 "<font style=\"color:#595959;margin:5 0 0 0;font-size:1em\">" +
                 textOf(ability.text) + "</font>\r\n</div>\r\n</div>\r\n</div>\r\n";
    }
    if (items.empty()) return items;
    return std::string(Frame) + Block +
           "<img src=\"bundle:ability_applistview.png\" style=\"width:40%;height:23\" /></div>\r\n" + items +
           FrameEnd;
}

std::string iconOf(const AppDataInfo& app) {
    const JRef<String*> path = Utils::getAppStoreFilePath(app.appId, app.mainIcon);
    const bool isThere = !path->endsWith("/") && Utils::getFileSizeAtPath(path->str()) >= 1;
    return isThere ? text(path) : "bundle:desktop_app_cell_top_default.png";
}

}  // namespace

JRef<String*> SrvManager::detailPage(AppDataInfo& app) {
    if (isEmpty(app.sizeText))
        if (const JRef<AppDataInfo*> offered = serverApp(app.appId)) app.sizeText = offered->sizeText;
    const std::string body =
        "<body style=\"line-height:0;background-image:url(bundle:desktop_background.png);align:center;\">" +
        std::string(Frame) + Block + "<img src=\"" + iconOf(app) +
        "\" style=\"width:80%;height:60\" />\r\n</div>\r\n" + Block + information(app) + "</div>\r\n" +
        Block + buttons(app) + "</div>" + FrameEnd + "<br/>" + abilities(app) + "</body>\r\n";
    HashMap values;
    values.put("appinfo", body.c_str());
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
    }
}
