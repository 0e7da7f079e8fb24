#include "html/view/rows/AppEntryPage.h"

#include "html/HtmlPage.h"
#include "markup/MarkupWriter.h"
#include "os/base/HashMap.h"
#include "os/global/AppState.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

namespace {

bool fitsIntoQuery(const JRef<String*>& text) {
    return std::ranges::none_of(text->str(), [](unsigned char letter) {
        return letter <= ' ' || std::string_view("&?#=;%\"'<>").find(char(letter)) != std::string_view::npos;
    });
}

void addButton(MarkupWriter& into, const AppDataInfo& app, const char* labelKey, const std::string& verb) {
    if (!fitsIntoQuery(app.appId) || !fitsIntoQuery(app.version)) return;
    into.open("input").attribute("type", "button").flag("sysbutton", true);
    into.attribute("style", " width:110; height:27; color:#FFFFFF; font-weight:bold");
    into.attribute("value", ResMng::getResVal(labelKey));
    into.attribute("onclick",
                   "script:srvmng." + verb + "?id=" + app.appId->str() + "&version=" + app.version->str());
    into.close();
}

JRef<String*> buttonsOf(const AppDataInfo& app) {
    MarkupWriter buttons;
    if (app.status == AppNotInstalled) addButton(buttons, app, "common.setup", "setup");
    if (app.status == AppNeedsUpdate) addButton(buttons, app, "common.update", "update");
    if (app.status != AppNotInstalled) addButton(buttons, app, "common.unload", "remove");
    return buttons.finish();
}

JRef<String*> iconOf(const AppDataInfo& app) {
    const JRef<String*> path = Utils::getAppStoreFilePath(app.appId, app.mainIcon);
    const bool isThere = !isEmpty(app.mainIcon) && Utils::isFileExist(path);
    return MarkupWriter().open("img").attribute("src", isThere ? path : AppEntryPage::defaultIcon()).finish();
}

}  // namespace

JRef<String*> AppEntryPage::defaultIcon() {
    const JRef<String*> logo = newString("sys:./res/img/home/selectlogo_h.png");
    const bool isThere = Utils::isFileExist(Utils::getSysFilePath(logo));
    return isThere ? logo : newString("bundle:desktop_app_tab_img.png");
}

JRef<String*> AppEntryPage::appOf(const HtmlPage& page) {
    static constexpr std::string_view kind = "appentry ";
    const std::string& id = page.pageId->str();
    return newString(id.starts_with(kind) ? id.substr(kind.size()) : "");
}

JRef<String*> AppEntryPage::markupOf(const AppDataInfo& app) {
    HashMap values;
    const auto putText = [&values](const char* key, const JRef<String*>& text) {
        values.put(key, Utils::escapexml(text)->c_str());
    };
    putText("name", app.name);
    putText("id", app.appId);
    putText("description", app.description);
    values.put("icon", iconOf(app)->c_str());
    // Of one that is newer than the server's there is no more to say, and nothing to be done here.
    if (app.status != AppNewerThanServer) {
        const JRef<String*> status = ResMng::getResVal(AppState::of(app).pageTextKey);
        putText("status", status);
        putText("version", app.status == AppNotInstalled ? status : app.version);
        putText("serverversion", app.status == AppOnlyLocal ? status : app.serverVersion);
        values.put("button", buttonsOf(app)->c_str());
    }
    return Utils::processHtmlFile(ResMng::getXmlVal("appentry", "xhtml"), values);
}
