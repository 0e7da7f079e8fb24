// The page that lists the server's and the installed apps: a row for each with its status, and below it a
// strip of actions that a tap opens. The page itself, srvmng.xhtml in the bundle, brings the function for
// that.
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
#include "view/window/WinManagerModule.h"

namespace {

constexpr char Open[] = "href=\"script:srvmng.open?id=";
constexpr char Setup[] = "href=\"script:srvmng.setup?id=";
constexpr char Remove[] = "href=\"script:srvmng.remove?id=";

constexpr const char* StatusImages[] = {
    "bundle:updatetext_applistview.png", "bundle:unsetuptext_applistview.png",
    "bundle:highversiontext_applistview.png", "bundle:setupedtext_applistview.png",
    "bundle:localtext_applistview.png"};

/// An icon that is there, or the client's own.
JRef<String*> iconOr(const AppDataInfo& app, const JRef<String*>& icon, const char* other) {
    const JRef<String*> path = Utils::getAppStoreFilePath(app.appId, icon);
    return !isEmpty(icon) && Utils::isFileExist(path) ? path : newString(other);
}

std::string text(const JRef<String*>& value) {
    return Utils::escapexml(value)->str();
}

/// A picture of the strip; without a link it only tells.
std::string button(const char* image, const char* link, const AppDataInfo& app) {
    std::string markup =
        "<div style=\"width:33%;text-align:center;vertical-align:middle;margin:8 0 0 0\">\r\n";
    markup += image;
    if (link) markup += link + text(app.appId) + "\" ";
    return markup + "/></div>";
}

std::string buttons(const AppDataInfo& app) {
    static constexpr char update[] =
        "<img src=\"bundle:undate_applistview.png\" style=\"width:80%;height:40\" ",
                          setup[] = "<img src=\"bundle:setup_applistview.png\" style=\"width:80%;height:40\"",
                          sync[] = "<img src=\"bundle:sync_applistview.png\" style=\"width:80%;height:40\" ",
                          isSetup[] =
                              "<img src=\"bundle:setuped_applistview.png\" style=\"width:80%;height:40\" ",
                          remove[] =
                              "<img src=\"bundle:remove_applistview.png\" style=\"width:80%;height:40\" ",
                          noRemove[] =
                              "<img src=\"bundle:remove_d_applistview.png\" style=\"width:80%;height:40\" ",
                          info[] = "<img src=\"bundle:info_applistview.png\"  style=\"width:80%;height:40\" ";
    std::string first, second = button(remove, Remove, app);
    switch (app.status) {
        case AppNeedsUpdate:
            first = button(update, Setup, app);
            break;
        case AppNotInstalled:
            first = button(setup, Setup, app);
            second = button(noRemove, nullptr, app);
            break;
        case AppNewerThanServer:
            first = button(sync, Setup, app);
            break;
        case AppCurrent:
        case AppOnlyLocal:
            first = button(isSetup, nullptr, app);
            break;
        default:
            return "";
    }
    return first + second + button(info, Open, app);
}

std::string row(const AppDataInfo& app, int index) {
    const std::string number = std::to_string(index);
    const std::string menu = "href=\"javascript:popMenu('" + number + "');\" ";
    const bool isKnown = app.status >= AppNeedsUpdate && app.status <= AppOnlyLocal;
    const JRef<String*>& version = app.status == AppNotInstalled ? app.serverVersion : app.version;
    return "<div style=\"padding:0;height:60;background-click-image:url(bundle:bg_applistview.png);"
           "background-image:url(bundle:itembg_applistview.png)\" " +
           menu +
           ">\r\n"
           "<div style=\"padding:0;width:20%;align:center;vertical-align:middle;height:45\"><img src=\"" +
           text(app.logo) + "\" style=\"width:55;height:55\"" + menu +
           "/>\r\n</div>"
           "<div style=\"width:45%;height:45;padding:0\"><font "
           "style=\"color:#595959;margin:0;font-size:1em\">" +
           text(app.name) + "</font><br/>\r\n<font style=\"color:#595959;margin:0;font-size:0.9em\">" +
           text(app.date) + "  " + text(version) +
           "</font>\r\n</div>\r\n"
           "<div style=\"width:20%;align:center;vertical-align:middle;height:45\" >\r\n"
           "<img style=\"width:90%;height:45;margin:0;align:center;vertical-align:middle;\" src=\"" +
           (isKnown ? StatusImages[app.status - AppNeedsUpdate] : "") + "\" " + menu +
           "/>\r\n</div>\r\n"
           "<div style=\"width:15%;text-align:center;vertical-align:middle;height:45\" >\r\n"
           "<img src=\"bundle:arrow_applistview.png\" style=\"width:75%; height:36\" " +
           Open + text(app.appId) +
           "\" /></div>\r\n</div>\r\n"
           "<div name=\"popmenu\" style=\"background-image:url(bundle:popbg_applistview.png);display:none;"
           "height:50\" id=\"" +
           number + "\" >\r\n" + buttons(app) + "</div>";
}

}  // namespace

JRef<String*> SrvManager::constructorSrvListPageHtml() {
    std::string body =
        "<body "
        "style=\"line-height:0;background-image:url(bundle:desktop_background.png);margin:0;padding:0;\">";
    for (int i = 0; i < localApps->length(); ++i) {
        AppDataInfo& app = *localApps->at<AppDataInfo*>(i);
        app.logo = iconOr(app, app.logo, "bundle:desktop_app_tab_img.png");
        app.selectedLogo = iconOr(app, app.selectedLogo, "bundle:desktop_app_tab_img_s.png");
        body += row(app, i);
    }
    return newString(body + "</body>\r\n");
}

void SrvManager::updateSrvManagerPage(bool opens) {
    WinManagerModule* windows = WinManagerModule::instance();
    const JRef<Window*> window = windows ? windows->getActiveWindow() : nullptr;
    JRef<HtmlPage*> shown;
    for (int i = 0; window && i < window->pages->length(); ++i)
        if (window->pageAt(i)->pageId->equals(ListPageId)) shown = window->pageAt(i);
    if (!shown && !opens) return;

    HashMap values;
    values.put("srvInfo", constructorSrvListPageHtml()->c_str());
    const JRef<String*> markup = Utils::processHtmlFile(ResMng::getXmlVal("srvmng", "xhtml"), values);
    if (shown) {
        shown->focusedView = nullptr;
        shown->loadFromXhtml(markup, false);
        return;
    }
    auto* event = new OpenPageEvent();
    event->isNewPage = true;
    event->content = markup;
    event->appId = Global::getGlobal()->getCurrentAppId();
    LogicManagerModule::instance()->aSend(ModuleWindows, event);
}
