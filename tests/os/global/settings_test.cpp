#include <sys/stat.h>

#include "os/base/DateTime.h"
#include "os/base/Logger.h"
#include "os/crypto/SecretStore.h"
#include "os/db/DataBase.h"
#include "os/global/AccountGlobal.h"
#include "os/global/Global.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSUserDefaults.h"
#include "support/StorageRoot.h"

namespace {

/// A client with its own storage root and settings files of its own in the bundle.
struct Settings : StorageRoot {
    std::unique_ptr<Global> global;

    ~Settings() override { NSBundle::mainBundle().setExtraFolder(""); }
    /// Puts a file into the bundle of this test.
    void ship(const std::string& name, const PropertyList& content) {
        const std::string folder = root() + "/../bundle";
        NSFileManager::createFolder(folder);
        ASSERT_TRUE(content.write(folder + "/" + name));
        NSBundle::mainBundle().setExtraFolder(folder);
    }
    Global& start() {
        global = std::make_unique<Global>();
        global->loadBaseInfo();
        return *global;
    }
};

TEST_F(Settings, SurviveARestart) {
    ship("kestsetting.plist", PropertyList::dictionary({{"Http ip", ""},
                                                        {"Http usessl", "TRUE"},
                                                        {"isanimation", "0"},
                                                        {"ec", "\n    acme\n"},
                                                        {"weixin", "key"},
                                                        {"ours", "kept"},
                                                        {"isannounce", true},
                                                        {"VPN password", "geheim"}}));
    ship("kestsetting_demo.plist", PropertyList::dictionary({{"Http ip", "demo"}, {"isannounce", false}}));
    JRef<OaSetInfo*> own = start().getOaSetInfo();
    EXPECT_EQ(own->ip_->str(), "");  // empty stays empty: the client asks for an address
    EXPECT_EQ(own->port_, 8001);
    EXPECT_FALSE(own->usessl_);
    EXPECT_TRUE(own->isAnimation_);
    EXPECT_EQ(own->clientid_->str(), "kestclient-ios-000005");
    EXPECT_EQ(own->vpnPassword_->str(), "geheim");
    EXPECT_EQ(global->getKESTDictionary()["ec"].text(), "acme") << "as requests tell it";

    own->ip_ = newString("10.0.0.5");
    own->usessl_ = true;
    own->vpnCertPassword_ = newString("streng");
    EXPECT_TRUE(global->saveSetting());
    EXPECT_EQ(global->getServerUrl()->str(), "https://10.0.0.5:8443/process/c");
    const PropertyList saved = PropertyList::readDictionary(file("data/sys/kestsetting.plist"));
    EXPECT_EQ(saved["uaaurl"].text(), "10.0.0.5:8001");
    EXPECT_EQ(saved["ours"].text(), "kept");
    EXPECT_EQ(saved["weixin"].text(), "key");
    EXPECT_TRUE(saved["isannounce"].boolean());  // the demo centre's doesn't count for the own server

    own = start().getOaSetInfo();
    EXPECT_EQ(own->ip_->str(), "10.0.0.5");
    EXPECT_EQ(own->vpnPassword_->str() + own->vpnCertPassword_->str(), "geheimstreng");
    // Passwords stand where only the user can read them, and nowhere below the root.
    EXPECT_EQ(read("data/sys/kestsetting.plist").find("geheim"), std::string::npos);
    struct stat status;
    ASSERT_EQ(stat((root() + "/../.secrets.plist").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600U);

    global->setNetWorkSettingType(NetWorkSettingDemoCentre);
    EXPECT_EQ(global->getOaSetInfo()->ip_->str(), "demo");
    EXPECT_EQ(global->getOaSetInfo(true)->ip_->str(), "10.0.0.5");
    EXPECT_FALSE(global->saveSetting());
    global->getOaSetInfo()->pushDocId_ = newString("7");
    global->reloadSetting();
    EXPECT_EQ(global->getOaSetInfo()->pushDocId_->str(), "7");
}

TEST_F(Settings, SwitchesCountAsPlistEditorsWriteThem) {
    ship("kestsetting.plist", PropertyList::dictionary({{"Http usessl", true}, {"isanimation", false}}));
    const JRef<OaSetInfo*> own = start().getOaSetInfo();
    EXPECT_TRUE(own->usessl_);
    EXPECT_FALSE(own->isAnimation_);
}

TEST_F(Settings, TheDeviceKeepsItsIdentity) {
    const std::string esn = start().getESN()->str(), imsi = global->getIMSI()->str();
    EXPECT_EQ(esn.size(), 20U);
    EXPECT_TRUE(esn.starts_with("udid") && imsi.starts_with("udid") && esn != imsi);
    EXPECT_EQ(start().getESN()->str() + global->getIMSI()->str(), esn + imsi);
    global->setServerFeature(new ByteStream("other, APPDIFFUPDATE ;x"));
    EXPECT_TRUE(global->isSupportAppdiffupdate());
    EXPECT_FALSE(global->isUploadstatisticaldata());
}

TEST_F(Settings, KeysOfTheDeploymentSwitchTheirFeaturesOn) {
    EXPECT_EQ(start().getSecretKey(), nullptr);
    EXPECT_EQ(global->getSessionKeepCookieValue()->getLength(), 0);
    EXPECT_EQ(global->getXLocationKey("u", "e")->str(), "");

    const std::string modulus =
        "13407807929942597099574024998205846127479365820592393377723561443721764030073546"
        "976801874298166903427690031858186486050853753882811946569946433649006045979";
    ship("deploymentkeys.plist",
         PropertyList::dictionary(
             {{"bodykey", std::string(1024, 'k')}, {"rsamodulus", modulus}, {"aeskey", "ABcde123ABcde123"}}));
    ASSERT_TRUE(start().getSecretKey());
    const std::string key(global->getSecretKey(), 1024);
    EXPECT_EQ(key.substr(0, 10), key.substr(1010, 10));  // the session's ten letters, again and again
    EXPECT_GT(global->getSessionKeepCookieValue()->getLength(), 64);
    EXPECT_NE(global->getXLocationKey("u", "e")->str(), "");

    const std::string bundle = Utils::normalizedPath(NSBundle::mainBundle().extraFolder());
    NSBundle::mainBundle().setExtraFolder(bundle);
    EXPECT_EQ(Utils::allowedPath(bundle + "/picture.png"), bundle + "/picture.png");
    for (const char* path : {"/deploymentkeys.plist", ""})
        EXPECT_EQ(Utils::allowedPath(bundle + path), "") << "no page can read them";
    EXPECT_EQ(Utils::readTxtFile(newString("bundle:deploymentkeys.plist"))->str(), "");
}

TEST_F(Settings, ChooseTheAppThatOpensFirst) {
    const struct {
        const char *home, *preset, *addsOnly, *app;
    } cases[] = {{"home_kest@lumenwise", "Other@x", "", ""},
                 {"", "Other@X", "", "other@x"},
                 {"\n  Mine@x\n", "Other@x", "TRUE", "mine@x"},
                 {"Mine@x", "", "true", ""},
                 {"", "", "", ""}};
    for (const auto& c : cases) {
        NSFileManager::removeItem(root());
        ship("kestsetting.plist",
             PropertyList::dictionary(
                 {{"home", c.home}, {"userdefinedhome", c.preset}, {"isAddAppOnly", c.addsOnly}}));
        EXPECT_EQ(start().getDirectLoadAppId()->str(), c.app);
        EXPECT_EQ(global->isDirectLoadApp(), *c.app != 0);
    }
}

TEST_F(Settings, PreloadedAppsReplaceOnlyOlderOnes) {
    const auto describe = [](const std::string& folder, const std::string& app, const std::string& version) {
        write(folder + app + "/config.xml",
              "<config><appid>" + app + "</appid><version>" + version + "</version></config>");
    };
    for (const char* app : {"older@a", "omitted@a"}) describe("apps/", app, "1.9");
    describe("apps/", "newer@a", "2.0");
    write("apps/older@a/page's own", "x");
    for (const char* app : {"older@a", "newer@a", "fresh@a", "unlisted@a", "removed@a"})
        describe("packed/", app, "1.10");
    write("data/sys/removedapps/removed@a", "");
    NSFileManager::createFolder(file("data/tmp"));
    vantroZipArchive zip;
    ASSERT_TRUE(zip.CreateZipFile(file("data/tmp/applications.zip")) && zip.addToZip(file("packed")) &&
                zip.CloseZipFile());
    ship("kestsetting.plist",
         PropertyList::dictionary(
             {{"preloadapp",
               "Older@A: 1.10\n;newer@a:1.10;odd;fresh@a:1.10;omitted@a:1.10;removed@a:1.10;..:1"}}));

    start();
    const std::pair<const char*, const char*> versions[] = {
        {"older@a", "1.10"},    {"newer@a", "2.0"},
        {"fresh@a", "1.10"},    {"omitted@a", "1.9"},    // the archive lacks it
        {"unlisted@a", "none"}, {"removed@a", "none"}};  // by the user
    for (const auto& [id, version] : versions) {
        const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(newString(id));
        EXPECT_EQ(app ? app->version->str() : "none", version) << id;
    }
    EXPECT_EQ(read("apps/older@a/page's own"), "x");
    for (const char* gone : {"data/tmp/applications.zip", "data/tmp/apps"})
        EXPECT_FALSE(Utils::isFileExist(newString(gone))) << gone;
}

TEST_F(Settings, AppsDescribeThemselves) {
    write("apps/notes@a/config.xml",
          "<config defaultunit='px'><appid> Notes@A </appid><appname> Notes </appname><version>1.2</version>"
          "<homepage src='res:index.xhtml' defaultsrc='off.xhtml'/><icon main='i.png' logo='res:l.png' "
          "selectedlogo='https://h/s.png'/><access land='false' orientation='padport_phoneland'/></config>");
    write("apps/otherwise/config.xml", "<config isdemo='true'><appid>demo@a</appid></config>");
    write("apps/copy@a/config.xml", "<config><appid>notes@a</appid><appname>Copy</appname></config>");
    write("apps/broken@a/config.xml", "no description");
    write("apps/file", "");
    start();
    const JRef<ArrayList*> apps = Utils::getAllAppDataInfo();
    ASSERT_EQ(apps->length(), 1);
    const AppDataInfo& app = *apps->at<AppDataInfo*>(0);
    EXPECT_EQ(app.appId->str() + app.originAppId->str() + app.name->str(), "notes@aNotes@ANotes");
    EXPECT_EQ(AccountGlobal::getOriginAppid(app.appId)->str(), "Notes@A");
    EXPECT_EQ(app.homePage->str(), file("apps/notes@a/index.xhtml"));
    EXPECT_EQ(app.mainIcon->str(), file("apps/notes@a/i.png"));
    EXPECT_EQ(app.selectedLogo->str(), "https://h/s.png");
    EXPECT_EQ(std::tuple(app.unit, app.orientation, app.status, app.installed),
              std::tuple(AppUnitPx, AppLandscape, AppOnlyLocal, true));
    ArrayList list;
    Utils::getLocalServiceList("/apps/", list);
    EXPECT_EQ(list.length(), 2);
    EXPECT_TRUE(Utils::isAppExist(newString("notes@a")));
    EXPECT_FALSE(Utils::isAppExist(newString("../apps/notes@a")));
}

TEST_F(Settings, TheStartPictureIsTheNewestThatHoldsNow) {
    const auto now = [] { return DateTime::getCurrentTimeSeconds(); };
    const struct {
        const char* name;
        int64_t from, to, updated;
        bool isStored;
    } pictures[] = {{"old", -100, 100, 1, true},      {"new", -100, 100, 2, true},
                    {"over", -100, 0, 3, true},       {"coming", 100, 200, 4, true},
                    {"missing", -100, 100, 0, false}, {"../secret", -100, 100, -1, true}};
    EXPECT_EQ(Utils::getStartupimgPath()->str(), "defaultimg.jpg");
    DataBase database;
    ASSERT_TRUE(database.open(newString("system.db3"), true));
    database.executeUpdate(
        "create table StartupInfoTab(id nvarchar(40) primary key,starttime integer,endtime integer,msg "
        "nvarchar(256),"
        "url nvarchar(256),filename nvarchar(100),updatetime integer);");
    for (const auto& p : pictures) {
        if (p.isStored) write(std::string("data/startupimg/") + p.name + ".png", "x");
        database.executeUpdate(
            "insert into StartupInfoTab(id,starttime,endtime,filename,updatetime) values(?,?,?,?,?);",
            {p.name, now() + p.from, now() + p.to, p.name, p.updated});
    }
    EXPECT_EQ(Utils::getStartupimgPath()->str(), file("data/startupimg/new.png"));
    database.executeUpdate("delete from StartupInfoTab where updatetime > 0;");
    EXPECT_EQ(Utils::getStartupimgPath()->str(), "defaultimg.jpg");

    // An app has chosen one before the storage folder moved.
    write("apps/one@a/welcome.png", "x");
    NSUserDefaults::standardUserDefaults().setObject("/before/Vantro/apps/one@a/welcome.png",
                                                     "DEFAULTIMAGEFORPROGROMSTARTRUNNING");
    EXPECT_EQ(Utils::getStartupimgPath()->str(), file("apps/one@a/welcome.png"));
}

TEST_F(Settings, TheWaitingPictureIsThatOfTheAppThatOpensFirst) {
    write("apps/one@a/waiting.png", "one");
    write("apps/two@a/waiting.png", "two");
    const struct {
        const char *home, *picture;
    } starts[] = {{"one@a", "one"}, {"two@a", "two"}, {"plain@a", ""}, {"one@a", "one"}, {"", ""}};
    NSFileManager::createFolder(file("data/sys"));
    for (const auto& next : starts) {
        PropertyList::dictionary({{"home", next.home}}).write(file("data/sys/kestsetting.plist"));
        start().setWaitingImage();
        EXPECT_EQ(Utils::readTxtFile(Utils::getStartupimgPath())->str(), next.picture) << next.home;
    }
}

TEST_F(Settings, SayWhatIsLogged) {
    write("data/sys/logconfig.xhtml",
          "<log isshow='true'><show><showlineno>true</showlineno></show><print "
          "isprint='true'><level>error</level>"
          "</print><write "
          "iswrite='true'><level>info</level><logfilepath>sys:a.log</logfilepath></write></log>");
    Logger::InitLogger("/data/sys/logconfig.xhtml");
    KEST_LOG(LogDebug, "too small");
    KEST_LOG(LogInfo, "%s", std::string(30000, 'x').c_str());
    const std::string entry = read("a.log");
    EXPECT_EQ(entry.find("too small"), std::string::npos);
    EXPECT_TRUE(entry.starts_with("\n[INFO]") && entry.ends_with("x")) << entry.substr(0, 80);
    EXPECT_NE(entry.find(" [NO."), std::string::npos);
    EXPECT_GT(entry.size(), 30000U);
    const std::string long_(1 << 20, 'x');
    for (int i = 0; i < 12; ++i) KEST_LOG(LogInfo, "%s", long_.c_str());
    EXPECT_LT(read("a.log").size() + read("a.log.old").size(), 12U << 20);
    EXPECT_GT(read("a.log.old").size(), 4U << 20);
    NSFileManager::removeItem(file("a.log"));
    KEST_LOG(LogInfo, "after somebody has cleared %s", "http://ann:Secret9@h/it");
    EXPECT_TRUE(read("a.log").ends_with("cleared http://h/it"));
    write("data/sys/logconfig.xhtml",
          "<log><write iswrite='true'><logfilepath>sys:b.log</logfilepath></write></log>");
    Logger::InitLogger("/data/sys/logconfig.xhtml");
    KEST_LOG(LogError, "silent");
    EXPECT_EQ(read("b.log"), "");
}

}  // namespace
