// Functions of "util" that list, count, delete and open push messages, and set the number on the icon.
#include "html/HtmlPage.h"
#include "html/js/client/JSPushInfoValue.h"
#include "html/js/client/JSPushRecords.h"
#include "html/js/util/UtilTables.h"
#include "os/db/PushMessages.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "view/push/PushManagerModule.h"

namespace {

constexpr char PushType[] = "APNS";
constexpr int LargestBadge = 999;

/// What a function's arguments choose messages by.
struct Choice {
    const char* condition;
    int arguments;
};
constexpr Choice ByApp{"appid = ? collate nocase", 1}, ByChannel{"channelid = ?", 1},
    ByBoth{"appid = ? collate nocase and channelid = ?", 2};
constexpr char All[] = "", Read[] = " and isread = 1", Unread[] = " and isread = 0";

SqlValues valuesOf(ScriptCall& call, const Choice& choice) {
    SqlValues values;
    for (int i = 0; i < choice.arguments; ++i) values.push_back(call[i].text());
    return values;
}

ScriptValue messagesWhere(const std::string& condition, const SqlValues& values = {}) {
    const JRef<ArrayList*> messages =
        Utils::getPushInfo(newString("select * from pushmessage where " + condition), values);
    ScriptValue::List infos;
    for (int i = 0; i < messages->length(); ++i)
        infos.push_back(JSPNSPushInfoValue::of(messages->at<PnsPushMsgInfo*>(i)));
    return infos;
}

template <const Choice& By>
ScriptValue messages(ScriptCall& call) {
    if (call.count() < By.arguments) return ScriptValue::List();
    return messagesWhere(By.condition, valuesOf(call, By));
}

template <const Choice& By, const char* State>
int number(ScriptCall& call) {
    if (call.count() < By.arguments) return 0;
    return Utils::getPushInfoCountBySql(
        newString(std::string("select rid from pushmessage where ") + By.condition + State),
        valuesOf(call, By));
}

void setBadge(int number) {
    UIApplication::sharedApplication().setApplicationIconBadgeNumber(number);
}

bool deletePushInfo(ScriptCall& call) {
    const JRef<String*> docid = call.text(0, 1);
    if (isEmpty(docid)) return true;
    if (!Utils::deletePushMsgByID(docid)) return false;
    setBadge(Utils::getPushMsgCount());
    return true;
}

/// Scripts know it as false where no attachment has ever come.
bool deletePushInfos(HtmlPage& page, ScriptCall& call) {
    // Who names an app doesn't mean those of the others. They are safe also where the store can't be read.
    if (call.count() > 0 &&
        Utils::getPushInfoCountBySql(newString("select 1 where not exists (select 1 from pushmessage where "
                                               "appid <> ? collate nocase)"),
                                     {page.appId}) == 0)
        return false;
    const bool hadFolder = NSFileManager::isFolder(Utils::rootPath() + "/data/push");
    if (!Utils::deleteAllPushMsg() || !hadFolder) return false;
    setBadge(0);
    return true;
}

void openPushPage(ScriptCall& call) {
    if (call.count() == 2) PushManagerModule::instance()->openPushPage(call[0].text(), call[1].text());
}

ScriptValue getPushAttachment(ScriptCall& call) {
    ScriptValue::List files;
    const JRef<String*> docid = call.count() > 0 ? call[0].text() : nullptr;
    if (!Utils::isSingleName(docid)) return files;
    const std::string folder = Utils::allowedPath(Utils::rootPath() + "/data/push/" + docid->str());
    for (const std::string& name :
         NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>()))
        if (name != ".DS_Store" && !NSFileManager::isFolder(folder + "/" + name)) files.push_back(name);
    return files;
}

/// openPushAttachment(docid, unused, name)
void openPushAttachment(HtmlPage& page, ScriptCall& call) {
    if (call.count() < 3) return;
    const JRef<String*> docid = call[0].text();
    const std::string folder = "/data/push/" + docid->str() + "/";
    const std::string file = Utils::normalizedPath(folder + call[2].text()->str());
    if (Utils::isSingleName(docid) && file.starts_with(folder))
        postCommand(page, newString("open:sys:" + file));
}

ScriptValue getPushTypes(ScriptCall&) {
    const JRef<JSPushTypeInfoValue*> type = new JSPushTypeInfoValue;
    type->type = newString(PushType);
    type->parameter = newString(cText(Global::getGlobal()->getDeviceToken()));
    return ScriptValue::List{JSPushTypeInfoValue::pushTypeInfoClass_.of(type)};
}

void setBadgeNumber(ScriptCall& call) {
    const int number = call[0].integer(0);
    if (number >= 0 && number <= LargestBadge) setBadge(number);
}

bool setIconNumber(ScriptCall& call) {
    if (call.count() == 1) setBadge(call[0].integer(0));
    return call.count() == 1;
}

}  // namespace

UtilTable pushFunctions() {
    return {
        {"getPushInfos() -> PushInfo[] // the newest first, without messages whose files have yet to come. "
         "The lists by app and channel begin with the oldest and have these, too, but openPushPage finds "
         "no page for them",
         [](ScriptCall&) { return messagesWhere("isgetattach = 0 order by rid desc"); }},
        {"getPushInfosByApp(appId) -> PushInfo[]", messages<ByApp>},
        {"getPushInfosByChannel(channelId) -> PushInfo[]", messages<ByChannel>},
        {"getPushInfosByAC(appId, channelId) -> PushInfo[]", messages<ByBoth>},
        {"getAllPushNumberByApp(appId) -> number", number<ByApp, All>},
        {"getReadPushNumberByApp(appId) -> number", number<ByApp, Read>},
        {"getNoReadPushNumberByApp(appId) -> number", number<ByApp, Unread>},
        {"getAllPushNumberByChannel(channelId) -> number", number<ByChannel, All>},
        {"getReadPushNumberByChannel(channelId) -> number", number<ByChannel, Read>},
        {"getNoReadPushNumberByChannel(channelId) -> number", number<ByChannel, Unread>},
        {"getAllPushNumberByAC(appId, channelId) -> number", number<ByBoth, All>},
        {"getReadPushNumberByAC(appId, channelId) -> number", number<ByBoth, Read>},
        {"getNoReadPushNumberByAC(appId, channelId) -> number", number<ByBoth, Unread>},
        {"deletePushInfo(docid) -> boolean // the message's docid. The icon then shows how many are left: "
         "call setBadgeNumber after this",
         deletePushInfo},
        {"deletePushInfos() -> boolean // all, also those of other apps: for your own call "
         "deletePushInfo for each of getPushInfosByApp",
         deletePushInfos},
        {"openPushPage(docid, appId) // util.openPushPage(info.docid, info.appid). Nothing opens for a "
         "message that has been withdrawn, of which no script hears: look first whether getPushInfos still "
         "has it. When a page that came with the message closes, the client's own list of messages comes up, "
         "except in a start app with a pushpage",
         openPushPage},
        {"getPushAttachment(docid) -> text[] // the names of all its files, the page among them, capitals "
         "first: choose by the ending",
         getPushAttachment},
        {"openPushAttachment(docid, ignored, name) // util.openPushAttachment(info.docid, '', "
         "util.getPushAttachment(info.docid).find(name => /pdf$/i.test(name)))",
         openPushAttachment},
        {"getDeviceToken() -> text", [](ScriptCall&) { return Global::getGlobal()->getDeviceToken(); }},
        {"getPushTypes() -> PushTypeInfo[]", getPushTypes},
        {"getSelectedPushType() -> text", [](ScriptCall&) { return std::string(PushType); }},
        {"isNewPushType() -> boolean // whether the server has a push service of its own",
         [](ScriptCall&) { return Global::getGlobal()->getOaSetInfo()->newPushType_; }},
        {"getPushidentifier() -> text // the docid of the message that this page came with, or '0'",
         [](HtmlPage& page) { return std::to_string(page.carriedNumber); }},
        {"getPushchannelid() -> text // its channel, but nothing on a page that openPushPage has opened",
         [](HtmlPage& page) { return page.carriedText; }},
        {"getPushStatus() -> true", [](ScriptCall&) { return true; }},
        {"setPushStatus(ignored...) -> true // does nothing: startUnSubscribe of a PushManager ends the "
         "messages",
         [](ScriptCall&) { return true; }},
        {"getBadgeNumber() -> number",
         [](ScriptCall&) { return UIApplication::sharedApplication().applicationIconBadgeNumber(); }},
        {"setBadgeNumber(number) // 0 to 999, on the client's icon", setBadgeNumber},
        {"SetIconNum(number) -> boolean // the same for any number", setIconNumber},
        {"clearNotifications() // takes the number off the icon", [](ScriptCall&) { setBadge(0); }},
    };
}
