#include "logic/CommandTable.h"

#include "conn/DeviceActions.h"
#include "logic/LogicManagerModule.h"
#include "logic/NativeAppCommands.h"
#include "logic/SrvManager.h"
#include "os/global/Global.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

using Logic = LogicManagerModule;
using Event = ExecuteScriptEvent;
using Text = JRef<String*>;

/// The store sends the same commands as pages do, but for native apps. A page may run on below it.
bool isFromStore(const Event& event) {
    return Global::getGlobal()->isInNativeView() && event.appId->equals(HomeAppId);
}

Text behind(const Text& text, const char* mark) {
    const int at = text->indexOf(mark);
    return at < 0 ? newString("") : text->substring(at + static_cast<int>(strlen(mark)));
}

void openApplication(const Text& text) {
    const int open = text->indexOf('(');
    Text id = text->substring(open + 1);
    const int close = id->indexOf(')');
    if (close >= 0) id = id->substring(0, close);
    Utils::openApp(Utils::appIdFrom(id));
}

/// Installs or updates the app that the command names.
void setupApp(Logic& logic, Event&, Text& text) {
    logic.srvManager().processSetupScript(Utils::getAppIdFromScriptParam(text), {}, false);
}

}  // namespace

// Order matters: "closepushlistpage" is a command of its own and must come before "closepush".
const Command Command::Table[] = {
    // Windows, apps, leaving, settings
    {Command::Whole, "close", [](Logic& m, Event& e, Text&) { m.doClose(e); }},
    {Command::Whole, "exit", [](Logic&, Event&, Text&) { Utils::askToLeaveClient(); }},
    {Command::Whole, "savefile", [](Logic& m, Event&, Text&) { m.doSaveFile(); }},
    {Command::Whole, "application.update.show", [](Logic&, Event&, Text&) {}},
    {Command::Whole, "cancelsavefile", [](Logic& m, Event&, Text&) { m.doCancelSaveFile(); }},
    {Command::Begins, "goappstore",
     [](Logic&, Event&, Text& text) { Utils::browser(text->substring(10)); }},
    {Command::Whole, "announce", [](Logic& m, Event&, Text&) { m.doShowAnnounce(); }},
    {Command::Whole, "exit_", [](Logic&, Event&, Text&) { Utils::leaveClient(); }},
    {Command::Whole, "gosetting", [](Logic& m, Event&, Text&) { m.doSetting(); }},
    {Command::Whole, "gouserdefinesetting", [](Logic& m, Event& e, Text&) { m.openUserDefinedSetting(e); }},
    {Command::Whole, "savesetting", [](Logic& m, Event& e, Text&) { m.doSaveSetting(e); }},
    {Command::Whole, "savesettingadvanced", [](Logic& m, Event& e, Text&) { m.saveAdvancedInfo(e); }},
    {Command::Whole, "gohelp", [](Logic& m, Event&, Text&) { m.doHelp(); }},
    {Command::Whole, "goabout", [](Logic& m, Event&, Text&) { m.doAbout(); }},
    {Command::Whole, "loadapplist", [](Logic& m, Event&, Text&) { m.doLoadAppList(); }},
    {Command::Whole, "sendsms", [](Logic& m, Event& e, Text&) { m.doSms(e); }},
    {Command::Whole, "tel", [](Logic& m, Event& e, Text&) { m.doMakeCall(e); }},
    {Command::Whole, "gohome", [](Logic& m, Event&, Text&) { m.doGoHome(); }},
    {Command::Whole, "enterdemo", [](Logic& m, Event& e, Text&) { m.enterDemo(e.appId); }},
    {Command::Whole, "closepushlistpage", [](Logic& m, Event&, Text&) { m.doClosePushListPage(); }},
    {Command::Whole, "goswitchapp", [](Logic& m, Event&, Text&) { m.doApplicationSwitching(); }},
    {Command::Whole, "goapphome", [](Logic& m, Event& e, Text&) { m.goAppHome(e); }},
    {Command::Whole, "godownload", [](Logic&, Event&, Text&) { WinManagerModule::instance()->showDownloads(); }},
    {Command::Whole, "closedlmanager", [](Logic& m, Event&, Text&) { m.doCloseDownLoadManager(); }},
    {Command::Whole, "saveuserinfo", [](Logic& m, Event& e, Text&) { m.doSaveUserInfo(e); }},
    {Command::Whole, "loaddirectapp", [](Logic& m, Event&, Text&) { m.doLoadDirectApp(); }},
    {Command::Whole, "reloadapp", [](Logic& m, Event& e, Text&) { m.doReloadApp(e); }},
    {Command::Whole, "exitapp", [](Logic& m, Event& e, Text&) { m.doExitApp(e); }},
    {Command::Whole, "exitallapp", [](Logic& m, Event&, Text&) { m.doExitAllApp(); }},
    {Command::Begins, "openapplication", [](Logic&, Event&, Text& text) { openApplication(text); }},
    {Command::Whole, "refresh", [](Logic& m, Event& e, Text&) { m.doRefresh(e); }},

    // App management
    {Command::Named, "dosetup", setupApp},
    {Command::Named, "doupdate", setupApp},
    {Command::Begins, "doupdatenoask",
     [](Logic& m, Event&, Text& text) {
         m.srvManager().updateApp(Utils::getMiddleString(text, "?id=", "&version=", ""));
     }},
    {Command::Named, "doremove",
     [](Logic& m, Event&, Text& text) {
         m.srvManager().removeBehindDialog(Utils::getAppIdFromScriptParam(text));
     }},
    {Command::Named, "doremoveapp",
     [](Logic& m, Event&, Text& text) {
         m.srvManager().processRemoveScript(Utils::getAppIdFromScriptParam(text));
     }},
    {Command::Whole, "menusetting", [](Logic&, Event&, Text&) {}},
    {Command::Whole, "enter", [](Logic&, Event&, Text&) {}},
    {Command::Begins, "record", [](Logic& m, Event& e, Text&) { m.doRecord(e); }},
    {Command::Whole, "goregister", [](Logic& m, Event&, Text&) { m.doRegister(); }},
    {Command::Begins, "closesrv",
     [](Logic& m, Event& e, Text& text) {
         m.doCloseSrv(Utils::getAppIdFromScriptParam(text), e.param->equals(Event::ComesToFront));
     }},

    // Versions, downloads, caches
    {Command::Whole, "application.getclientversion",
     [](Logic& m, Event&, Text&) { m.doGetClientVersion(false, false); }},
    {Command::Begins, "gokestupdate",
     [](Logic& m, Event&, Text& text) {
         const bool infoOnly = text->equalsIgnoreCase("gokestupdate_getversioninfoonly");
         m.doGetClientVersion(infoOnly || !text->equalsIgnoreCase("gokestupdate"), infoOnly);
     }},
    {Command::Begins, "getclientpackge",
     [](Logic& m, Event&, Text& text) { m.doDownloadClientPackge(behind(text, "?url=")); }},
    {Command::Begins, "downloadfile",
     [](Logic& m, Event& e, Text& text) { m.doDownLoadFileScript(text, e.appId, e.keptCaller); }},
    {Command::Begins, "download.",
     [](Logic& m, Event& e, Text& text) { m.doDownLoadFile(text, e.postParam); }},
    {Command::Begins, "download_background.",
     [](Logic& m, Event&, Text& text) { m.doDownLoadFile(text, nullptr, true); }},
    {Command::Begins, "preview", [](Logic& m, Event&, Text& text) { m.doPreviewFile(text); }},
    {Command::Begins, "downloadandopenfile",
     [](Logic& m, Event&, Text& text) { m.doDownloadOpenFile(text); }},
    {Command::Whole, "clearallcache", [](Logic& m, Event&, Text&) { m.doClearAllCache(); }},
    {Command::Whole, "clearallcacheandclosepage",
     [](Logic& m, Event& e, Text&) {
         m.doClearAllCache();
         if (auto* windows = WinManagerModule::instance()) windows->closepreviewpage(e.appId);
     }},

    // The list of the server's apps
    {Command::Whole, "srvmng.list", [](Logic& m, Event& e, Text&) { m.srvManager().processSrvMngList(e); }},
    {Command::Begins, "srvmng.setupimmediate",
     [](Logic& m, Event& e, Text& text) {
         m.srvManager().processSetupScript(Utils::getAppIdFromScriptParam(text), e.callbackRecord, false,
                                           e.keptCaller, e.param);
     }},
    {Command::Begins, "srvmng.setup",
     [](Logic& m, Event& e, Text& text) {
         if (isFromStore(e)) return NativeAppCommands::ask(e, text, "common.askcontext4", NativeAppCommands::download);
         m.askToSetUp(text, "common.askcontext2");
     }},
    {Command::Begins, "srvmng.sync",
     [](Logic& m, Event&, Text& text) { m.askToSetUp(text, "common.synctip"); }},
    {Command::Begins, "srvmng.update",
     [](Logic& m, Event&, Text& text) { m.askToSetUp(text, "common.askcontext1"); }},
    {Command::Begins, "srvmng.open",
     [](Logic& m, Event&, Text& text) {
         m.srvManager().handleOpenAppInfo(Utils::getAppIdFromScriptParam(text));
     }},
    {Command::Begins, "srvmng.removeimmediate",
     [](Logic& m, Event& e, Text& text) {
         m.doRemoveImmediate(Utils::getAppIdFromScriptParam(text), e.callbackRecord);
     }},
    {Command::Begins, "srvmng.remove",
     [](Logic& m, Event& e, Text& text) {
         if (isFromStore(e)) return NativeAppCommands::ask(e, text, "common.askcontext3", NativeAppCommands::remove);
         m.askAboutApp(text, "common.askcontext3", [&m](const Text& appId) { m.srvManager().removeBehindDialog(appId); });
     }},
    {Command::Begins, "srvmng", [](Logic&, Event&, Text&) {}},

    // Push messages
    {Command::Begins, "ifornoclearpushmsg", [](Logic& m, Event&, Text&) { m.doClearPushMsg(); }},
    {Command::Begins, "closepush", [](Logic& m, Event&, Text& text) { m.doClosePush(text); }},
    {Command::Begins, "openpushpage", [](Logic& m, Event&, Text& text) { m.doOpenPushPage(text); }},
    {Command::Begins, "clearpushmsg", [](Logic& m, Event& e, Text&) { m.doPush(PushClearMessages, e); }},
    {Command::Whole, "subscribe", [](Logic& m, Event& e, Text&) { m.doPush(PushSubscribe, e); }},
    {Command::Whole, "showpushlist", [](Logic& m, Event& e, Text&) { m.doPush(PushShowList, e); }},
};

const Command* Command::find(const String& text) {
    for (const Command& command : Table)
        if (command.fits(text)) return &command;
    return nullptr;
}

bool Command::fits(const String& text) const {
    switch (match) {
        case Whole:
            // The name of the group counts as it stands.
            return text.equalsIgnoreCase(name) &&
                   text.startsWith("srvmng") == String(name).startsWith("srvmng");
        case Named: {
            const int arguments = text.indexOf("?id=");
            return (arguments < 0 ? newString(text.str()) : text.substring(0, arguments))
                ->equalsIgnoreCase(name);
        }
        case Begins:
            return text.startsWith(name);
    }
    return false;
}
