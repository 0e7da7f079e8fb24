// The script objects for the client's settings, registration, apps, plug-ins and progress box.
#include "html/js/engine/JScript.h"
#include "html/js/util/UtilClient.h"
#include "platform/device/NSBundle.h"
#include "server/Packages.h"

namespace {

using ClientObjects = UtilClient;

TEST_F(ClientObjects, SettingsFallBackAndNoticeAnotherServer) {
    launch();
    script("var s = util.getSetting(); function set(name, value) { s[name] = value; return s[name] }");
    settings().ip_ = newString("one.org");
    settings().usessl_ = settings().networkChanged_ = false;
    Global::getGlobal()->setCookie(newString("session"));
    expect({{"set('ip', 'ONE.org')", "ONE.org"},
            {"set('ip', 'nodot')", "ONE.org"},
            {"set('sslport', '1x')", "0"},
            {"[set('cachetime', 'x'), set('vpnport', 'x'), set('isssl', 1), set('objName', 'x')]",
             "3,443,false,settinginfo"}});
    EXPECT_FALSE(settings().networkChanged_);
    EXPECT_EQ(Global::getGlobal()->getCookie()->str(), "session");
    expect({{"[set('ip', 'two.org'), set('port', 'x')]", "two.org,8001"}});
    EXPECT_TRUE(settings().networkChanged_);
    EXPECT_EQ(Global::getGlobal()->getCookie()->str(), "");
}

// Also while the user looks into the demo centre, and an app of that when he has come back.
TEST_F(ClientObjects, SettingsAreThoseOfTheServerThatTheAppBelongsTo) {
    constexpr char demoApp[] = "dice";
    install(demoApp, {{"index", "<body/>"}});
    const std::string config = read("apps/dice/config.xml");
    write("apps/dice/config.xml", "<config isdemo=\"true\"" + config.substr(config.find(' ')));
    for (const bool isDemoApp : {false, true}) {
        launch();
        if (isDemoApp) open(demoApp, "index");
        Global& global = *Global::getGlobal();
        const auto fill = [&](NetWorkSettingType type, const char* ip, const char* name) {
            global.setNetWorkSettingType(type);
            settings().ip_ = newString(ip);
            settings().name_ = newString(name);
            settings().vpnIp_ = settings().ip_;
        };
        const auto said = [&] { return settings().ip_->str() + " " + settings().name_->str(); };
        const auto ownType = isDemoApp ? NetWorkSettingDemoCentre : NetWorkSettingOwnServer;
        const auto otherType = isDemoApp ? NetWorkSettingOwnServer : NetWorkSettingDemoCentre;
        fill(ownType, "its.org", "Ann");
        fill(otherType, "other.org", "Bob");
        expect(
            {{"[util.getSetting().ip, new SettingInfo().ip, util.getSangforInfo().vpnIp]",
              "its.org,its.org,its.org"},
             {"[util.getRegister().username, new RegisterInfo().username]", "Ann,Ann"},
             {"util.getServiceInfo().pushserviceurl.split(':')[1]", "//its.org"},
             {"[util.saveSetting(new SettingInfo()), util.saveSangforInfo(util.getSangforInfo())]",
              "false,false"},
             {"(util.setRegister(util.getRegister(), () => {}, () => { refused = true }), refused)", "true"},
             {"util.getSetting().ip = 'new.org'", "new.org"}});
        EXPECT_EQ(said(), "other.org Bob");
        global.setNetWorkSettingType(ownType);
        EXPECT_EQ(said(), "new.org Ann");
    }
}

TEST_F(ClientObjects, ARefusedRegistrationValueEndsTheScript) {
    launch();
    const std::pair<const char*, const char*> cases[] = {
        {"phone = '1'.repeat(20)", ""},
        {"phone = '1'.repeat(21)", "common.phonenumtoolong"},
        {"phone = '1-2'", "common.phonenumerror"},
        {"username = '安'.repeat(10)", ""},
        {"username = 'a'.repeat(31)", "common.nameerror"},
        {"username = 'a,b'", "common.namespacilchar"},
        {"ec = 'a'.repeat(65)", "common.ecerror"},
        {"ec = \"a'\"", "common.ecspacilchar"},
    };
    for (const auto& [assignment, fault] : cases) {
        const std::string code =
            std::string("try { new RegisterInfo().") + assignment + " } catch (e) {} hear('on')";
        WinManagerModule::instance()->getActivePage()->script->callFunction(newString(code));
        wait();
        EXPECT_EQ(alert(), *fault ? NSLocalizedString(fault) : "") << assignment;
        EXPECT_EQ(heard(), *fault ? "" : "on") << assignment;
    }
}

TEST_F(ClientObjects, AppsAreListedInstalledAndRemoved) {
    startConnected();
    send("script:srvmng.setupimmediate?id=notes");
    openListening();
    script(
        "var m = new AppManager();"
        "m.onGetAppsCallback = () => hear(m.isGetAppsSuccess(),"
        "    m.applicationInfos.filter(a => /weather|notes|corp2/.test(a.appid)).map(a => a.appid + ':' + "
        "a.status));"
        "m.onGetAppsCallback = 'no function';"
        "m.onSetupAppCallback = () => hear('setup', m.isSetupAppSuccess());"
        "m.onRemoveAppCallback = () => hear('remove', m.isRemoveAppSuccess())");

    standin::Rule offer;
    offer.when = {{"cmd", "GETAPP"}, {"appid", "memo@corp2"}};
    offer.headers = {{"Content-Type", "application/octet-stream"},
                     {"Content-Disposition", "attachment;filename=bWVtby56aXA="}};
    offer.body =
        standin::fullPackage({{"config.xml",
                               "<app><appid>memo@corp2</appid><appname>Memo</appname><version>1.0</version>"
                               "<homepage src='res:index.xhtml'/></app>"},
                              {"index.xhtml", "<html/>"}});
    server.addRule(offer);
    const Case steps[] = {
        {"startGetApps()", "true weather:unsetup,notes:update,oa@corp2:local"},  // the server has a newer one
        {"startSetupApp('weather')", "setup true"},  // an id need not name an enterprise
        {"startSetupApp('memo@corp2')", "setup true"},
        {"startSetupApp('../memo@corp2')", "setup false"},
        {"startSetupApp('unknown@corp2')", "setup false"},
        {"startRemoveApp('')", "remove false"},
        {"startRemoveApp('..')", "remove false"},
        {"startRemoveApp('weather')", "remove true"},
        {"startRemoveApp('unknown@corp2')", "remove true"},  // it isn't there: nothing is left to do
        {"startRemoveApp('memo@corp2', 2)", ""},
        {"startRemoveApp('memo@corp2')", "remove true"},
        {"isSetupAppShowProgress = m.isRemoveAppShowProgress = false; m.startSetupApp('memo@corp2')",
         "setup true"},
        {"startRemoveApp('Memo@corp2')", "remove true"},
    };
    for (const Case& step : steps) {
        script("m." + step.code);
        EXPECT_EQ(heard(), step.value) << step.code;
        alert();
    }
    expect({{"util.getApplicationInfos().map(a => a.appid).filter(id => /corp2/.test(id))", "oa@corp2"}});

    script(
        "(function () { var lost = new AppManager(); lost.onGetAppsCallback = hear.bind(null, 'list'); "
        "lost.startGetApps() })()");
    command(R"({"do":"gc"})");
    EXPECT_EQ(heard(), "list");

    standin::Rule failure;
    failure.when = {{"cmd", "GETAPPLIST"}};
    failure.status = 500;
    server.addRule(failure);
    script(
        "m.onGetAppsCallback = () => hear(m.isGetAppsSuccess(), m.applicationInfos.length > 0); "
        "m.startGetApps()");
    EXPECT_EQ(heard(), "false true") << "the list of before stays";
}

TEST_F(ClientObjects, NewRecordsAreEmptyAndOnlySomeTakeValues) {
    launch();
    expect({
        {"(d = new DownloadInfo(), d.url = 'x', [d.type, d.fileName, d.url, d.getFilePath(), d.totalSize])",
         "0,,,,0"},
        {"(s = new PushServiceInfo(), s.isSubscribed = true, [s.pushserviceurl, s.isSubscribed])", ",false"},
        {"(p = new PushParamInfo(), p.value = 5, [p.key, p.value === '5'])", ",true"},
        {"(t = new PushTypeInfo(), t.type = 'APNS', [t.type, t.parameter])", "APNS,"},
        {"(m = new PushManager(), m.isRegisterShowProgress = true, m.isUnRegisterShowProgress = 'kept', "
         "[m.isRegisterShowProgress, m.isGetListShowProgress, m.isUnRegisterShowProgress, typeof "
         "m.isGetListSuccess()])",
         "true,false,kept,undefined"},
        {"(a = new AppManager(), a.isSetupAppShowProgress = 'no', [a.isGetAppsShowProgress, "
         "a.isSetupAppShowProgress])",
         "true,false"},
    });
}

TEST_F(ClientObjects, TheProgressBoxEndsByItsTimeOutOrTheScript) {
    launch();
    expect({{"(bar = new ProgressBar(), bar.timeout = 2500, new ProgressBar().timeout)", "2000"}});
    script("bar.setMessage('Working')");
    wait();
    EXPECT_EQ(texts().find("Working"), std::string::npos) << "a text alone brings no box";
    script("bar.show()");
    wait(1500);
    EXPECT_NE(texts().find("Working"), std::string::npos);
    wait(1500);
    EXPECT_EQ(texts().find("Working"), std::string::npos);

    script(
        "bar.timeout = 1000; bar.onTimeoutCallback = () => hear('late'); bar.setMessage('Working'); "
        "bar.show()");
    EXPECT_EQ(heard(), "late");
    EXPECT_NE(texts().find("Working"), std::string::npos);
    script("bar.cancel()");
    wait();
    EXPECT_EQ(texts().find("Working"), std::string::npos);

    script("bar.timeout = 1000; bar.onTimeoutCallback = () => hear('late'); bar.show(); bar.cancel()");
    wait(1500);
    EXPECT_EQ(heard(), "") << "it was in time";
}

TEST_F(ClientObjects, TheRootElementAndPlugInsDescribeThemselves) {
    launch();
    expect({{"(html = document.getElementsByTagName('html')[0], html.id = 'x', [html.objName, html.id, "
             "html.className])",
             "html,first,light"},
            {"(html.className = 'dark', html.className)", "dark"},
            {"PluginManager.getPluginInfos().length", "0"}});

    write("../extra/natives/a/config.xml",
          "<plugin><type>Map</type><version>\n  1.0\n</version><vendor email='a@b.c'>Acme</vendor></plugin>");
    write("../extra/natives/b/config.xml", "<plugin><type>map</type></plugin>");
    write("../extra/natives/c/config.xml", "no description");
    NSBundle::mainBundle().setExtraFolder(NSFileManager::documentsFolder() + "/extra");
    expect({{"pluginmanager.getPluginInfos().length", "2"},
            {"(p = PluginManager.PluginInfogetPluginInfo('MAP'), [p.version, p.vendor, p.email, p.url])",
             "1.0,Acme,a@b.c,"},
            {"PluginManager.PluginInfogetPluginInfo()", "null"}});
    NSBundle::mainBundle().setExtraFolder("");
}

}  // namespace
