// What "util" tells of the device and does with it, and how it steers the client.
#include "conn/Http.h"
#include "conn/ServerSettings.h"
#include "conn/events/DownloadEvent.h"
#include "html/js/util/UtilClient.h"
#include "os/db/DataBase.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSBundle.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/PhotoAlbum.h"
#include "platform/media/SystemSound.h"
#include "platform/media/Torch.h"
#include "support/FullDisk.h"
#include "view/download/DownLoadManager.h"

namespace {

struct UtilServices : UtilClient {
    static std::string lockColumn(const std::string& column) {
        DataBase system;
        system.open(newString("system.db3"), true);
        const auto rows = system.executeQuery(newString("select " + column + " from PqPasswordTable"));
        return rows->at<ArrayList*>(0)->at<ByteStream*>(0)->c_str();
    }
    static void runSql(std::initializer_list<const char*> statements) {
        DataBase system;
        system.open(newString("system.db3"), true);
        for (const char* sql : statements) ASSERT_TRUE(system.executeUpdate(sql)) << sql;
    }
};

TEST_F(UtilServices, BothNamesAreOneObjectUnlessThePageTakesOne) {
    launch();
    expect({{"util === Util", "true"}, {"(util = 1, Util = 2, util.form = 3, Util.form)", "3"}});
    open(App, "second");
    script("var util = 'own'");
    expect({{"[Util.getAppId(), util]", "oa@corp2,own"}});
}

TEST_F(UtilServices, AWrongArgumentIsReportedAndTheScriptGoesOn) {
    launch();
    for (const auto& [code, report] : {Case{"random(1, 'x')", "argument 2 is not an integer"},
                                       {"getJobStatus(2 ** 32)", "argument 1 is not an integer"},
                                       {"uploadLocationData('hear')", "argument 1 is not a function"}}) {
        expect({{"util." + code, "undefined"}});
        EXPECT_NE(alert().find(report), std::string::npos) << code;
    }
}

TEST_F(UtilServices, TheClientIsPassedOnOnceTheServerHasNamedItsAddress) {
    launch();
    script("util.shareClientToFriends()");
    EXPECT_EQ(alert(), NSLocalizedString("common.nosupportqrcode"));

    launch(true);
    script("util.shareClientToFriends()");
    wait();
    EXPECT_NE(paintedTexts().find("download the client."), std::string::npos) << paintedTexts();
    command(R"({"do":"picture","file":")" + file("screen.png") + "\"}");
    EXPECT_EQ(tool("zbarimg -q --raw --nodbus screen.png"), server.address() + "/newclient.txt\n");
    tap("Send as a text message");
    EXPECT_EQ(alert(), NSLocalizedString("common.messagefail"));
}

TEST_F(UtilServices, SizesAreThoseOfThePageOnTop) {
    launch();
    const char* screen =
        "[typeof util.getScreenWidth(), util.getScreenWidth(), util.getScreenHeight(), util.getDpi(),"
        " util.getScreenOrientation(), util.getNotifyBarHeight()]";
    expect({{screen, "string,320,480,mdpi,port,20"},
            {"[util.getWindowWidth(), util.getWindowHeight(), util.getHeaderHeight(), util.getBodyHeight(),"
             " util.getFooterHeight(), util.getTitleHeight()]",
             "320,460,30,430,0,0"},
            {"(document.getElementById('bar').style.height = '50px', [util.getHeaderHeight(), "
             "util.getBodyHeight()])",
             "50,410"}});
    DeviceRecord::current().scale = 2;
    DeviceRecord::current().systemVersion = "7.0";
    expect({{screen, "string,640,960,xhdpi,port,20"},
            {"[util.getMac(), util.getMobileOperatorName()].map(String)", "null,null"}});
    feed("network", "\"none\"");
    expect({{"[util.getConnectState(), util.getConnectionType(), util.checkwifi('')]", "false,0,false"}});
}

TEST_F(UtilServices, PagesAndAppsAreReached) {
    install("other@corp", {{"index",
                            "<html><head><script>var got = getStringSession('who')</script></head>"
                            "<body>other app</body></html>"}});
    launch();
    open(App, "second");
    expect(
        {{"[util.getWindowById('first') != null, util.getWindowById('first', 2), "
          "util.getWindowById('x')].map(String)",
          "true,null,null"}});
    script("openData('<html id=\"panel\"><body>panel</body></html>', true, true)");
    wait();
    expect({{"[id, util.getWindowById('panel') != null]", "panel,true"}});
    script("util.goHtmlPageById('first')");
    wait();
    EXPECT_EQ(texts(), "top | first page");

    script("util.openApp('absent@corp')");
    EXPECT_NE(alert(), "");
    script("util.exit('Leave?')");
    EXPECT_EQ(alert(), "Leave?");
    script("util.openSharedApp('chat', 'a=1', 'https://store.example/chat', 'Get it?')");
    EXPECT_EQ(alert(), "Get it?");

    script(
        "var who = new ParamerInfo(); who.key = 'who'; who.value = 'Ann';"
        "util.openApp('Other@corp', [null, {key: 'who', value: 'nobody'}, who, new SettingInfo()])");
    wait();
    EXPECT_EQ(texts(), "other app");
    EXPECT_EQ(script("got"), "Ann");
}

TEST_F(UtilServices, AnAppFindsWhatItIsOpenedWithWhateverComesBeforeItsFirstPage) {
    const std::string home =
        "<html><head><script>var got = getStringSession('who')</script></head><body>home</body></html>";
    install("other@corp", {{"index",
                            "<html type='alert'><body><alert><nextaction href='res:page/home.xhtml'/></alert>"
                            "</body></html>"},
                           {"home", home}});
    launch();
    const std::string call = "var who = new ParamerInfo(); who.key = 'who'; who.value = ";
    script(call + "'Ann'; util.openApp('other@corp', [who])");
    wait();
    EXPECT_EQ(texts(), "home");
    EXPECT_EQ(script("got"), "Ann");

    script("close()");
    wait();
    script("util.openApp('other@corp')");
    wait();
    EXPECT_EQ(texts(), "home");
    EXPECT_EQ(script("String(got)"), "null") << "that was for the call before";
}

TEST_F(UtilServices, TheDeviceActs) {
    launch();
    const std::string before = opened();
    write("apps/oa@corp2/page/a.txt", "x");
    script(
        "util.tel('123'); util.tel('+49 89#'); open('tel:%2B49%2089%23'); util.open('a.txt'); "
        "util.open('https://example.org/'); "
        "util.open('push:../../../a');"
        "util.faceTime('ann'); util.changeapn('a.txt'); util.openSharedApp('chat', '', "
        "'https://store.example/')");
    wait();
    EXPECT_NE(paintedTexts().find("This file is no longer there."), std::string::npos) << paintedTexts();
    const std::string text = file("apps/oa@corp2/page/a.txt");
    EXPECT_EQ(opened(), before + "tel:123 tel:+49%2089%23 " + text + " https://example.org/ " + text +
                            " https://store.example/ tel:+49%2089%23 ");
    expect({{"util.copyToClipboard('中 a') && util.getClipboardContent()", "中 a"},
            {"[util.isAppInstalled('https'), util.isAppInstalled('chat'), util.isAppInstalled()]",
             "true,false,"},
            {"[util.openImageContent(''), util.openImageContent('eA==')]", "false,true"}});

    std::string signals;
    SystemSound::setListener(
        [&](const std::string& signal) { signals += signal.substr(signal.rfind('/') + 1) + " "; });
    script(
        "util.beep(); util.beep('a.txt'); util.beep('missing.wav'); util.beep('a.txt', 2); util.vibrate()");
    SystemSound::setListener({});
    EXPECT_EQ(signals, "push.wav a.txt push.wav vibration ");

    const std::string photo =
        std::string(UIImage::imageWithColor(UIColor::blackColor(), {4, 4})->jpegData(0).view()) + "by Ann";
    write("data/photo.JPG", photo);
    expect({{"util.saveToAlbum('sys:data/photo.JPG')", "true"}});
    EXPECT_EQ(NSFileManager::readFile(PhotoAlbum::photos().at(0)).view(), photo) << "the file itself";
    script("util.createQrImage('a', 'res:a.png', 60)");
    expect(
        {{"[util.saveToAlbum('res:a.png'), util.savePhotoToSysAlbum('res:a.png'), util.saveToAlbum('a.txt')]",
          "true,true,false"}});
    write("data/photo", photo);
    expect({{"util.saveToAlbum('sys:data/photo')", "true"}});
    EXPECT_EQ(PhotoAlbum::photos().size(), 4u) << "also one whose name doesn't say what it is";
    feed("permissions", "false");
    expect({{"util.saveToAlbum('res:a.png')", "false"}});
    EXPECT_EQ(NSFileManager::contentsOfFolder(PhotoAlbum::folder())->size(), 4u);

    expect({{"[util.setWelcomeImg('res:a.png'), util.setWelcomeImg('res:b.png')]", "true,false"},
            {"[util.SetIconNum(1000), util.SetIconNum(), util.getBadgeNumber()]", "true,false,1000"}});

    // A message's attachment, and no file beside the messages.
    write("data/push/12/a.doc", "x");
    const std::string soFar = opened();
    script(
        "util.openPushAttachment(12, 0, '../../../apps/oa@corp2/a.png');"
        "util.openPushAttachment(12, 0, 'a.doc')");
    wait();
    const std::string now = opened().substr(soFar.size());
    EXPECT_TRUE(now.ends_with("/a.doc ") && now.find(' ') == now.size() - 1) << now;

    Torch::simulate(true);
    script("util.startLight(); util.startLight()");
    EXPECT_TRUE(Torch::isOn());
    script("util.closeLight()");
    EXPECT_FALSE(Torch::isOn());
    Torch::simulate(false);

    script("util.stopSangforVpn(hear)");
    EXPECT_EQ(heard(), "0");
}

TEST_F(UtilServices, AVideoHasTheScreenUntilItIsClosed) {
    launch();
    // With sound, also on a machine without speakers.
    write("apps/oa@corp2/a.wav", NSFileManager::readFile(sourcePath("/resources/sounds/push.wav")).view());
    script("util.openVideo('res:a.wav')");
    wait();
    EXPECT_EQ(paintedTexts().find("first page"), std::string::npos);
    tap("Done");
    EXPECT_EQ(paintedTexts(), "top | first page");

    write("apps/oa@corp2/damaged.mp4", "no film");
    for (const char* film : {"res:missing.mp4", "res:damaged.mp4", "file:/etc/passwd"}) {
        script("util.openVideo('" + std::string(film) + "')");
        settle();
        wait();
        EXPECT_NE(paintedTexts().find("This film can't be played."), std::string::npos) << film;
        tap("OK");
        EXPECT_EQ(paintedTexts(), "top | first page") << film;
    }
}

TEST_F(UtilServices, CommandsOpenMenusAndAskForNewerVersions) {
    install(App,
            {{"menu", "<body>text<contextmenu id='m'><option caption='Pick me'/></contextmenu></body>"}});
    launch(true);
    server.reset();
    script("util.startClientUpdate(); util.getlastapp()");
    settle();
    EXPECT_EQ(asked("QUERYLATESTAPP"), "oa@corp2 ");
    EXPECT_EQ(server.requests("QUERYLATESTCLIENT").size(), 1u);
    while (!alert().empty()) {
    }

    open(App, "menu");
    for (const char* call : {"util.execScript('script:popmenu(m)')", "open('script:popmenu(m)')"}) {
        script(call);
        wait();
        EXPECT_NE(paintedTexts().find("Pick me"), std::string::npos) << call << ": " << paintedTexts();
        tap("Pick me");
        wait();
    }
}

TEST_F(UtilServices, SettingsCountOnceTheyAreSaved) {
    launch(true);
    const std::string port = std::to_string(settings().port_);
    expect({{"(copy = new SettingInfo(), copy.port = 8080.5, copy.cachetime = 7.5, util.getSetting().port)",
             port},
            {"[util.saveSetting({}), util.saveSetting(null), util.saveSetting(new RegisterInfo())]",
             "false,false,false"}});
    // As people type them into an app's own page.
    const std::string host = settings().ip_->str();
    expect({{"(copy.ip = 'http://' + copy.ip + '/', copy.port = ' 8080 ', copy.port)", "8080"}});
    events();
    expect(
        {{"[util.saveSetting(copy), util.getSetting().port, util.getSetting().cachetime]", "true,8080,7.5"}});
    EXPECT_EQ(settings().ip_->str(), host);
    EXPECT_FALSE(settings().networkChanged_);
    settle();
    EXPECT_NE(events().find("61>0"), std::string::npos);  // the app is opened anew
    start();
    EXPECT_EQ(settings().port_, 8080);
}

TEST_F(UtilServices, SavedSettingsLeaveTheUserWhoHasRegisteredMeanwhile) {
    launch(true);
    script(
        "s = new SettingInfo(); s.cachetime = 9;"
        "util.setRegister(Object.assign(util.getRegister(), {username: 'Ann'})); util.saveSetting(s)");
    start();
    EXPECT_EQ(settings().savecacheDays_->str() + settings().name_->str(), "9Ann");
}

TEST_F(UtilServices, SettingsThatNobodySavesHoldForThisRunOnly) {
    launch(true);
    const std::string server = settings().ip_->str(), port = std::to_string(settings().port_);
    script("s = util.getSetting(); s.ip = ' else.where\\n'; s.cachetime = 30; s.vpnpasswd = 'x'");
    EXPECT_EQ(settings().ip_->str(), "else.where");
    // Others are saved meanwhile.
    script("util.setRegister(Object.assign(util.getRegister(), {username: 'Ann'}))");
    EXPECT_TRUE(ServerSettings::apply({{"savecachedays", "9"}}).fault.empty());
    start();
    EXPECT_EQ(settings().ip_->str() + ":" + std::to_string(settings().port_), server + ":" + port);
    EXPECT_EQ(settings().savecacheDays_->str() + settings().name_->str() + settings().vpnPassword_->str(),
              "9Ann");
}

TEST_F(UtilServices, TheVpnsSettingsLeaveTheServerAlone) {
    launch(true);
    server.reset();
    expect({{"(vpn = util.getSangforInfo(), vpn.vpnIp = '10.1.2.3', util.saveSangforInfo(vpn))", "true"}});
    settle();
    EXPECT_TRUE(server.requests("EXITCLIENT").empty());
}

TEST_F(UtilServices, RegistrationIsKeptSentAndAnswered) {
    launch(true);
    const std::string submit =
        "util.setRegister(user, info => hear('yes', info.objName, typeof info.responseText), () => "
        "hear('no'))";
    script(
        "util.setRegister({phone: '1'}); var user = util.getRegister(); user.username = '安'; user.ec = "
        "'acme';" +
        submit);
    EXPECT_EQ(heard(), "yes responseinfo string");
    ASSERT_EQ(server.requests("USERREGISTER").size(), 1u);
    EXPECT_EQ(server.requests("USERREGISTER")[0]["encec"], "YWNtZQ==");
    expect({{"new RegisterInfo().username", "安"}});

    standin::Rule rule;
    rule.when = {{"cmd", "USERREGISTER"}};
    rule.status = 500;
    server.addRule(rule);
    script(submit);
    EXPECT_EQ(heard(), "no");

    {
        const FullDisk full;
        script("util.setRegister(user, null, info => hear(info.responseText))");
        EXPECT_EQ(heard(), "The settings could not be saved.");
        script("util.setRegister(user)");
        EXPECT_EQ(alert(), "The settings could not be saved.");
    }

    // The function hears of its own registration, and of nothing else.
    const auto answerWith = [&](const std::string& cmd, const std::string& fault, const char* code = "12") {
        server.reset();
        standin::Rule rule;
        rule.when = {{"cmd", cmd}};
        rule.headers = {{"Content-Type", "text/xml"}};
        rule.body = "<fault><faultcode>" + std::string(code) + "</faultcode><faultstring>" + fault +
                    "</faultstring></fault>";
        server.addRule(rule);
    };
    answerWith("USERREGISTER", "Unknown", "Client");
    script(submit);
    EXPECT_EQ(heard(), "no") << "also where the server gives no number";
    answerWith("USERREGISTER", "Taken");
    script("util.setRegister(user, null, info => hear(info.status, info.responseText))");
    EXPECT_EQ(heard() + alert(), "12 Taken") << "the function's to tell, not the client's";
    answerWith("URLREQ", "Closed");
    script("open('http://any.host/handbook.txt')");
    settle();
    EXPECT_EQ(alert(), "Closed Error code:12");
}

TEST_F(UtilServices, DownloadsAreFetchedListedAndCleared) {
    launch(true);
    script(
        "util.download('http://any.host/handbook.txt?a=.*&b=/handbook.txt', '', hear, () => hear('failed'))");
    EXPECT_EQ(heard(), "R/data/download/handbook.txt");
    EXPECT_NE(server.requests("DOWNLOAD").at(0).body.find("?a=.*&b=/handbook.txt"), std::string::npos);
    script("util.download('http://any.host/handbook.txt', 'res:new/book.txt', hear, null, false)");
    EXPECT_EQ(heard(), "R/apps/oa@corp2/new/book.txt");
    script("util.download('http://any.host/handbook.txt', 'sys:data/own/book.txt', hear, null, false)");
    EXPECT_EQ(heard(), "R/data/own/book.txt");
    script("util.download('http://any.host/missing.txt', '', hear, () => hear('failed'), false)");
    EXPECT_EQ(heard(), "failed");
    const std::string kept("kept\0", 5);
    for (const std::string name : {"photo.png", "stock.db3"}) {
        write("data/own/" + name, kept);
        script("util.download('http://any.host/handbook.txt', 'sys:data/own/" + name +
               "', hear, () => hear('failed'), false)");
        EXPECT_EQ(heard() + read("data/own/" + name), "failed" + kept) << "a program's words in its place";
    }

    expect({{"util.getDownloadInfos().map(d => [d.type, d.filePath, d.totalSize === d.downloadedSize, "
             "d.updateTime.length])",
             "1,R/data/download/handbook.txt,true,19"},
            {"util.getDownloadInfos('1').length", "0"},
            {"[util.clearDownload(), util.getDownloadInfos('2').length]", "true,0"}});
    EXPECT_EQ(read("data/download/handbook.txt"), "");

    // A folder can't have a file's name.
    script("util.download('http://any.host/handbook.txt', 'sys:data/own/book.txt/a.txt', hear, null, false)");
    EXPECT_EQ(heard(), "R/data/download/handbook.txt");

    // Servers that give no name.
    server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .headers = {{"Content-Type", "a/b"}}, .body = "?"});
    for (const auto& [address, name] : {std::pair{"/%E6%8A%A5.pdf?v=2.1", "报.pdf"},
                                        {"/a.do?b=C.PDF", "a.do_b=C.PDF"},
                                        {"/a.do?b=/c.pdf", "c.pdf"}}) {
        script("util.download('http://any.host" + std::string(address) + "', '', hear, null, false)");
        EXPECT_EQ(heard(), "R/data/download/" + std::string(name));
    }
}

TEST_F(UtilServices, AScriptThatFollowsADownloadSeesItComplete) {
    launch(true);
    server.addRule({.when = {{"cmd", "DOWNLOAD"}}, .cut = 4});
    script("open('download@http://any.host/handbook.txt')");
    settle();
    alert();
    script("d = util.getDownloadInfos('1')[0]");
    expect({{"[d.type, d.fileName, d.filePath]", "0,handbook.txt,"}});
    write("data/download/handbook.txt", "older");
    server.reset();
    script("open('download@http://any.host/handbook.txt')");
    settle();
    expect({{"[d.type, d.downloadedSize == d.totalSize, d.updateTime.length, util.getDownloadInfos().length]",
             "1,true,19,2"},
            {"[d.filePath, util.readFile(d.filePath) == 'older']", "R/data/download/(1)handbook.txt,false"}});
}

TEST_F(UtilServices, WhatMayBeLeftOutMayBeUndefinedOrNullToo) {
    launch(true);
    write("plan.md", "Shelf A-17");
    script(
        "var u; function ask(data) { var r = new XMLHttpRequest(); r.open('POST', "
        "'http://any.host/handbook.txt', true); "
        "r.onreadystatechange = () => hear('answered'); r.send(data) }");
    for (const char* none : {"u", "null"}) {
        const std::string rest = none + std::string(")");
        script("util.zip('sys:plan.md', 'sys:plan.zip', hear, " + rest);
        EXPECT_EQ(heard(), "0 R/plan.zip") << none;
        EXPECT_EQ(tool("unzip -p plan.zip < /dev/null"), "Shelf A-17") << none;
        script("util.download('http://any.host/handbook.txt', " + rest);
        script("ask(" + rest);
        script("new Ajax('http://any.host/handbook.txt', 'GET', " + std::string(none) +
               ", () => hear('answered')).send()");
        EXPECT_EQ(heard(), "answered | answered") << none;
        alert();
    }
    script("util.download('http://any.host/handbook.txt'); ask()");
    settle();
    EXPECT_EQ(tool("ls data/download | wc -l"), "3\n");
    EXPECT_EQ(tool("find . -name 'undefined*' -o -name 'null*'"), "");
    for (const standin::Request& request : server.requests("AJAXREQ")) {
        EXPECT_EQ(request.body.find("undefined"), std::string::npos) << request.body;
        EXPECT_EQ(request.body.find("null"), std::string::npos) << request.body;
    }
}

TEST_F(UtilServices, WhatNamesNothingDoesNothing) {
    launch();
    for (const char* code : {"open(undefined)", "open(null)", "open(' ')", "openPage()", "openData('')"}) {
        script(code);
        settle();
        EXPECT_EQ(alert(), "") << code;
        EXPECT_NE(paintedTexts().find("first page"), std::string::npos) << code;
    }
    EXPECT_NE(read("kestclient.log").find("names nothing to open"), std::string::npos);

    script("new AppManager().startRemoveApp('unknown@corp2')");
    wait(100);
    EXPECT_EQ(paintedTexts().find(NSLocalizedString("dialog.box.uninstalling")), std::string::npos);

    script("saveScreenTo('sys:data/new/folder/screen.jpg')");
    EXPECT_NE(read("data/new/folder/screen.jpg"), "");
}

TEST_F(UtilServices, ADownloadStopsWithItsServer) {
    launch(true);
    standin::Rule slow;
    slow.when = {{"cmd", "DOWNLOAD"}};
    slow.body = std::string(1000000, 'x');
    slow.pace = 100000;
    server.addRule(slow);
    auto* link = new DownloadEvent(DownloadEvent::Purpose::Keep, newString(App), newString("http://x/film"));
    EventManager::getInstance()->postEvent(ModuleLogic, link);
    ArrayList& downloads = DownLoadManager::getInstance()->downloading();
    RunLoop::main().runWhile([&] { return downloads.isEmpty(); }, 120);
    ASSERT_EQ(downloads.length(), 1);
    EXPECT_TRUE(downloads.at<DownLoadInfo*>(0)->isActive);
    Http::getInstance()->resetNetworkInfo(false);
    EXPECT_FALSE(downloads.at<DownLoadInfo*>(0)->isActive);
    EXPECT_EQ(downloads.at<DownLoadInfo*>(0)->state, DownloadInterrupted);
}

TEST_F(UtilServices, TheLockKeepsItsSettings) {
    launch();
    expect({
        {"[util.isPattern(), util.isSetPatternPassword(), util.getPatternTimeout(), util.getPatternPrompt()]",
         "false,false,5,Draw your pattern"},
        {"[30, 31, -1].map(n => util.setPatternTimeout(n)) + ' ' + util.getPatternTimeout()",
         "true,false,false 30"},
        {"[9, 10].map(n => util.setPatternMinLength(n)) + ' ' + util.getPatternMinLength()", "true,false 9"},
        {"util.setPatternCheckNumber('x') && util.getPatternCheckNumber()", "0"},
        {"['876543210', '0123', '0', '1231', '129', '', '1 2'].map(p => util.setPatternPassword(p))",
         "true,true,false,false,false,false,false"},
        {"(util.enablePattern(), [util.isPattern(), util.getPatternPassword()])", "true,0123"},
        {"util.setPatternLogo('a\", isenable = \"0') && [util.getPatternLogo(), util.isPattern()]",
         "a\", isenable = \"0,true"},
        {"util.setPatternPrompt('') && util.getPatternPrompt()", ""},
    });
    EXPECT_EQ(lockColumn("Appid"), App);
    EXPECT_EQ(lockColumn("password").find("0123"), std::string::npos);
    expect({{"(util.disablePattern(), [util.isPattern(), util.isSetPatternPassword()])", "false,false"}});

    // As an older client has left it.
    runSql({"alter table PqPasswordTable drop column logopath",
            "alter table PqPasswordTable drop column Promptstr",
            "update PqPasswordTable set password = '2587'"});
    expect(
        {{"[util.getPatternPassword(), util.setPatternLogo('b'), util.getPatternLogo(), "
          "util.getPatternPassword()]",
          "2587,true,b,2587"}});
    EXPECT_NE(lockColumn("password"), "2587");

    runSql({"create trigger t before update on PqPasswordTable begin select raise(abort, 'no'); end"});
    expect({{"util.setPatternTimeout(1)", "false"}});
    runSql({"delete from PqPasswordTable"});
    expect({{"[util.isPattern(), util.setPatternForgetUrl('a')].map(String)", "undefined,false"}});
}

}  // namespace
