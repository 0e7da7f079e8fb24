// The built-in pages for the server's settings, about the client and its help, and what the settings page
// submits.
#include <algorithm>
#include <memory>

#include "conn/ServerSettings.h"
#include "event/Alerts.h"
#include "event/OpenPageEvent.h"
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "html/view/form/Field.h"
#include "logic/LogicManagerModule.h"
#include "os/base/HashMap.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "view/window/WinManagerModule.h"

namespace {

OaSetInfo& settings() {
    return *Global::getGlobal()->getOaSetInfo();
}

std::string escaped(const JRef<String*>& text) {
    return Utils::escapexml(text)->str();
}

JRef<String*> textOf(const char* key) {
    return ResMng::getResVal(key);
}

std::string option(const std::string& value, bool isSelected, const std::string& label) {
    return "<option value=\"" + value + "\"" + (isSelected ? " selected=\"selected\" " : "") + ">" + label +
           "</option>";
}

/// The apps with which the client can start, as options of a list.
std::string startApps() {
    const Global& global = *Global::getGlobal();
    std::string options = option(HomeAppId, !global.isDirectLoadApp(), escaped(textOf("setting.base")));
    const JRef<ArrayList*> apps = Utils::getAllAppDataInfo();
    for (int i = 0; i < apps->length(); ++i) {
        const AppDataInfo& app = *apps->at<AppDataInfo*>(i);
        if (app.appId->equals(HomeAppId)) continue;
        const bool isChosen = global.isDirectLoadApp() && app.appId->equals(global.getDirectLoadAppId());
        options += option(escaped(app.appId), isChosen, escaped(app.name));
    }
    return options;
}

/// A box without a tick sends nothing, as if the page had none.
bool hasUntickedBox(const JRef<HtmlPage*>& page, const char* name) {
    return page && std::ranges::any_of(page->viewsByName.views(newString(name)), [](View* view) {
               const auto* box = dynamic_cast<BoxRole*>(view);
               return box && view->isUsable() && !box->isTicked();
           });
}

void tellFault(const ServerSettings::Outcome& outcome) {
    Utils::showAlert(outcome.field.empty() ? AlertPlain : AlertError, textOf("common.tip"),
                     newString(outcome.fault));
}

}  // namespace

JRef<String*> LogicManagerModule::postedValue(const ExecuteScriptEvent& event, const char* name) {
    const JRef<ByteStream*> value = event.postParam->get(name);
    return value ? value->toString()->trim() : newString("");
}

// ---- Pages

void LogicManagerModule::doSetting() {
    const OaSetInfo& now = settings();
    // A start app that can't be opened leaves nothing to go back to.
    const bool isAlone =
        Global::getGlobal()->isDirectLoadApp() && !WinManagerModule::instance()->getActivePage();
    const char* leave = isAlone ? "script:exit" : "script:close";
    HashMap values;
    for (const auto& [name, value] : ServerSettings::shown(now))
        values.put((name + "value").c_str(), escaped(newString(value)).c_str());
    values.put("uHvalue", now.usessl_ ? "checked='checked'" : "checked='false'");
    values.put("savecachedays", escaped(now.savecacheDays_).c_str());
    values.put("home", escaped(now.home_).c_str());
    values.put("appsname", startApps().c_str());
    values.put("titlelefthref", leave);
    openBundlePage("setconn", values, Utils::GetRootPath());
}

void LogicManagerModule::openUserDefinedSetting(ExecuteScriptEvent& event) {
    const JRef<String*> appId = Global::getGlobal()->getDirectLoadAppId();
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(appId);
    if (!app || isEmpty(app->defaultPage)) return;
    std::unique_ptr<OpenPageEvent> page(
        OpenPageEvent::ofFile(Utils::getAppStoreFilePath(appId, app->defaultPage), event.appId));
    if (!isEmpty(page->content)) aSend(ModuleWindows, page.release());
}

void LogicManagerModule::doHelp() {
    openBundlePage("help");
}

void LogicManagerModule::doAbout() {
    const Global& global = *Global::getGlobal();
    HashMap values;
    values.put("esn", escaped(global.getESN()).c_str());
    values.put("imsi", escaped(global.getIMSI()).c_str());
    values.put("version", escaped(global.getVersion()).c_str());
    values.put("resolution", escaped(global.getResolution()).c_str());
    openBundlePage("about", values);
}

// ---- Saving

void LogicManagerModule::doSaveSetting(ExecuteScriptEvent& event) {
    if (!event.postParam) return;
    // What a company's own page lacks, or locks, stays as it is.
    ServerSettings::Values typed;
    for (const auto& [name, present] : ServerSettings::shown(settings()))
        if (event.postParam->get(name.c_str())) typed[name] = postedValue(event, name.c_str())->str();
    if (hasUntickedBox(WinManagerModule::instance()->findPage(event.param), "useHttps"))
        typed.emplace("useHttps", "");
    const ServerSettings::Outcome outcome = saveServer(typed, event.appId, event.param);
    if (!outcome.fault.empty()) return tellFault(outcome);
    const Global& global = *Global::getGlobal();
    const bool staysOpen = global.isDemo() || global.isDirectLoadApp();
    if (!staysOpen && outcome.isOtherServer && !isEmpty(event.param))
        doClose(event);  // the page that sent them
}

ServerSettings::Outcome LogicManagerModule::saveServer(const ServerSettings::Values& typed,
                                                       const JRef<String*>& asker,
                                                       const JRef<String*>& pageId) {
    const ServerSettings::Outcome outcome = ServerSettings::apply(typed, asker);
    const Global& global = *Global::getGlobal();
    if (outcome.fault.empty() && !global.isDemo() && global.isDirectLoadApp())
        Utils::showAlertTexts(
            AlertPlain, "common.tip", "common.setsuccess", [pageId, isOther = outcome.isOtherServer] {
                instance()->goOnWithStartApp(WinManagerModule::instance()->findPage(pageId), isOther);
            });
    return outcome;
}

void LogicManagerModule::saveAdvancedInfo(ExecuteScriptEvent& event) {
    if (!event.postParam) return;
    const ServerSettings::Outcome outcome =
        ServerSettings::apply({{"savecachedays", postedValue(event, "savecachedays")->str()}}, event.appId);
    if (!outcome.field.empty()) return tellFault(outcome);
    // The page that has sent them closes with the alert.
    Utils::showAlert(AlertPlain, textOf("common.tip"),
                     outcome.fault.empty() ? textOf("common.setsuccess") : newString(outcome.fault),
                     newString("script:close"));
}
