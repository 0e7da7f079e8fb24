// Functions of "util" for commands, pages and their sizes, other apps, leaving the client and newer versions.
#include "conn/DeviceActions.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "html/HtmlPage.h"
#include "html/js/client/JSApplicationValue.h"
#include "html/js/controls/group/JSHtmlGroupValue.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/net/JSParamerInfo.h"
#include "html/js/util/UtilTables.h"
#include "html/js/window/JSWindowValue.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/core/TopLevelContainerView.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "view/screens/DeviceScreens.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

void execScript(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> command = call[0].text();
    if (!command->startsWith("script:popmenu(")) return postCommand(page, command);
    const JRef<View*> opener =
        page.focusedView ? JRef<View*>(page.focusedView.get()) : page.getSingleView(TagBody);
    if (opener) opener->popContextmenu(command);
}

// ---- Pages of the calling page's app

/// The asking page itself, or one of the pop-ups over it, or else the nearest below.
JRef<HtmlPage*> pageById(HtmlPage& asker, const JRef<String*>& id) {
    const JRef<Window*> window = asker.window.get();
    const JRef<HtmlPage*> near = window ? window->nearestPage(id, window->getPageIndex(&asker)) : nullptr;
    return near ? near : Utils::getPageById(asker.appId, id);  // an alert asks for its app's
}

ScriptValue windowById(HtmlPage& page, ScriptCall& call) {
    const JRef<HtmlPage*> found = pageById(page, call.text(0, 1));
    return found ? JSWindowValue::windowClass_.of(new JSWindowValue(found.get())) : nullptr;
}

ScriptValue groupById(HtmlPage& page, ScriptCall& call) {
    return JSHtmlGroupValue::of(pageById(page, call.text(0, 1)).get());
}

void goHtmlPageById(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> id = call[0].text();
    const JRef<Window*> window = page.window.get();
    if (call.count() == 0 || isEmpty(id) || !window) return;
    if (!pageById(page, id)) noteScriptFault("No page with the id \"" + id->str() + "\" is open");
    window->goHtmlPageById(id);
}

// ---- Sizes of the page on top of the app, which need not be the calling one

/// Laid out with what the script has changed so far.
JRef<HtmlPage*> topPage(const ScriptCall& call) {
    PendingLayout::flush();
    return Utils::topPageFor(call.page());
}

CGSize screenSize() {
    return Global::getGlobal()->getCurrentScreenSize();
}

CGSize topPageSize(const ScriptCall& call) {
    const JRef<HtmlPage*> page = topPage(call);
    return page ? page->rect.GetCGRect().size : screenSize();
}

/// Of the page's first view with that tag; none without one.
std::optional<int> heightOf(int tag, const ScriptCall& call) {
    const JRef<HtmlPage*> page = topPage(call);
    const JRef<View*> view = page ? page->getSingleView(tag) : nullptr;
    if (!view) return std::nullopt;
    auto* container = dynamic_cast<TopLevelContainerView*>(view.get());
    return container ? container->getHeight() : view->rect.height;
}

// ---- Other apps

void openApp(ScriptCall& call) {
    const JRef<String*> appId = call[0].text();
    if (call.count() == 0 || isEmpty(appId) || !WinManagerModule::instance()) return;
    const JRef<HashMap*> sessions = new HashMap();
    for (const JRef<ParamerInfo*>& pair : nativesInArray<ParamerInfo>(call, 1))
        if (!isEmpty(pair->key)) sessions->put(pair->key, pair->value);
    // One that has closed itself, such as a login, leads on.
    const HtmlPage* page = call.page();
    const bool isOpen = page && WinManagerModule::instance()->findPage(page->uniqueId);
    Utils::openApp(Utils::appIdFrom(appId), isOpen ? page->uniqueId : nullptr, sessions);
}

/// openSharedApp(scheme, parameters, storeAddress, question): another program, or where it can be had.
void openSharedApp(ScriptCall& call) {
    const auto given = [&call](int index) {
        return index < call.count() && call.count() <= 4 ? call[index].text()->str() : std::string();
    };
    if (Utils::shell(newString(given(0) + ":" + given(1)))) return;
    const std::string store = given(2), question = given(3);
    if (question.empty())
        Utils::shell(newString(store));
    else
        Utils::ask(newString(question), [store] { Utils::browser(newString(store)); });
}

// ---- The client

void askToExit(ScriptCall& call) {
    Utils::askToLeaveClient(call[0].text());
}

ScriptValue askInBackground(HttpReqEvent* query) {
    query->background = true;
    EventManager::getInstance()->postEvent(ModuleConnect, query);
    return nullptr;
}

ScriptValue queryLatestClient(HtmlPage& page) {
    auto* query = new HttpReqEvent(newString(HomeAppId), RequestQueryLatestClient);
    query->pageUrl = page.uniqueId;
    return askInBackground(query);
}

ScriptValue queryLatestApp(HtmlPage& page) {
    auto* query = new HttpReqEvent(page.appId, RequestQueryLatestApp);
    query->params->put("version", page.window ? cText(page.window->version) : "");
    query->pageUrl = page.uniqueId;
    return askInBackground(query);
}

}  // namespace

UtilTable windowFunctions() {
    return {
        {"execScript(command) // util.execScript('script:close'), see [commands](links.md#script-commands)",
         execScript},
        {"getWindowById(pageId) -> window or null // of an open page of this app: its functions by "
         "callFunction",
         windowById},
        {"getHtmlGroupById(id) -> htmlgroup or null // the id in its markup", groupById},
        {"shareClientToFriends()",
         [](HtmlPage& page, ScriptCall&) { Utils::showInFront(&page, Utils::shareClientToFriends); }},
        {"goHtmlPageById(pageId) // closes the pages above it. Where it isn't open, as when a message has "
         "led here, nothing happens: call close() before it",
         goHtmlPageById},
        {"getAppId() -> text", [](HtmlPage& page) { return page.appId; }},
        {"getWindowWidth() -> number // this and the heights are those of the page on top, also of a pop-up "
         "or an open list, and in onresize perhaps the old ones: lay a page out by "
         "Number(util.getScreenWidth()), or in onloaded",
         [](ScriptCall& call) { return int(topPageSize(call).width); }},
        {"getWindowHeight() -> number", [](ScriptCall& call) { return int(topPageSize(call).height); }},
        {"getBodyHeight() -> number",
         [](ScriptCall& call) { return heightOf(TagBody, call).value_or(int(screenSize().height)); }},
        {"getHeaderHeight() -> number",
         [](ScriptCall& call) { return heightOf(TagHeader, call).value_or(0); }},
        {"getFooterHeight() -> number",
         [](ScriptCall& call) { return heightOf(TagFooter, call).value_or(0); }},
        {"getTitleHeight() -> number", [](ScriptCall& call) { return heightOf(TagTitle, call).value_or(0); }},
        {"getApplicationInfos() -> ApplicationInfo[]",
         [](ScriptCall&) { return JSApplicationValue::listOf(*Utils::getAllAppDataInfo()); }},
        {"openApp(appId, ParamerInfo[]?) // the app reads them with getStringSession, when its page begins. "
         "All its pages share them until it closes: give each one every time, also if it is empty. An app "
         "that is open shows its first page once more, above the others",
         openApp},
        {"openSharedApp(scheme, parameters?, storeAddress?, question?) // another program, or else the place "
         "where it can be had",
         openSharedApp},
        {"openAdminSelectedAppUI() // the store",
         [](HtmlPage& page, ScriptCall&) { Utils::showInFront(&page, Utils::openNativeStore); }},
        {"exit(question?) // asks, and leaves the client", askToExit},
        {"exitNoAsk()", [](HtmlPage& page) { postCommand(page, newString("script:exit_")); }},
        {"startClientUpdate|getlastclient() -> null // asks the server for a newer client, and tells the "
         "user of one",
         queryLatestClient},
        {"startAppUpdate|getlastapp() -> null // the same for this app. Where nobody watches, its question "
         "would wait for ever: take startSetupApp of AppManager there, by night and with "
         "isSetupAppShowProgress = false",
         queryLatestApp},
    };
}
