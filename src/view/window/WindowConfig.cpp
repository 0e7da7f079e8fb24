// What an app says about itself in its config.xml, what it keeps between runs, and its theme.
#include "conn/AuthenticationManager.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "html/css/SkinManager.h"
#include "os/db/DataBase.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"
#include "platform/device/UIDevice.h"
#include "view/window/Window.h"

namespace {

constexpr const char* StoredEmpty = "APPINFO_SET_NULL";

/// The root of the app's config.xml, or none.
JRef<DomElement*> readConfig(const JRef<String*>& appId) {
    if (isEmpty(appId)) return nullptr;
    return DomParser::parseXmlFile(Utils::getSysFilePath(newString("apps/" + appId->str() + "/config.xml")));
}

/// Apps write these as attributes of the root or as elements in it.
JRef<String*> value(const DomElement& root, const char* name) {
    const JRef<String*> attribute = root.getAttribute(name);
    if (!isEmpty(attribute)) return attribute;
    const JRef<DomElement*> child = root.selectChildNode(name);
    return child ? child->getText() : String::nullString();
}

JRef<String*> childAttribute(const DomElement& root, const char* child, const char* name) {
    const JRef<DomElement*> element = root.selectChildNode(child);
    return element ? element->getAttribute(name) : String::nullString();
}

int readOrientation(const DomElement& root) {
    if (childAttribute(root, "access", "land")->equalsIgnoreCase("true")) return AppBothOrientations;
    return Window::orientationByName(childAttribute(root, "access", "orientation"), AppPortrait);
}

/// The database of the app itself; the client's own app keeps no values.
bool openDatabase(DataBase& database, const JRef<String*>& appId) {
    return Utils::isSingleName(appId) && !appId->equals(HomeAppId) &&
           database.open(newString(appId->str() + ".db3"), true);
}

}  // namespace

int Window::orientationByName(const JRef<String*>& name, int defaultOrientation) {
    const bool tablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    if (name->equalsIgnoreCase("land")) return AppLandscape;
    if (name->equalsIgnoreCase("port")) return AppPortrait;
    if (name->equalsIgnoreCase("padland_phoneport")) return tablet ? AppLandscape : AppPortrait;
    if (name->equalsIgnoreCase("padport_phoneland")) return tablet ? AppPortrait : AppLandscape;
    return defaultOrientation;
}

void Window::createAppInfoTable(const JRef<String*>& appId) {
    DataBase database;
    if (!openDatabase(database, appId)) return;
    database.executeUpdate(
        "create table if not exists  appinfolist(appid nvarchar(100),keystr nvarchar(100),valuestr "
        "nvarchar(50))");
}

void Window::getAppInfo() {
    const JRef<DomElement*> root = readConfig(appId);
    if (!root) return;
    if (root->selectChildNode("pagenoexist"))
        pageNoExistSrc = Utils::targetIn(newString(appId->str() + "/config.xml"),
                                         childAttribute(*root, "pagenoexist", "src"), appId);
    version = value(*root, "version");
    // As the lists of apps have it. The attribute may still be that of a copied app.
    const JRef<DomElement*> name = root->selectChildNode("appname");
    appName = ResMng::inUserLanguage(name ? name->getText()->trim() : root->getAttribute("appname"));
    osVersion = root->getAttribute("osversion");
    date = value(*root, "date");
    themeName = getappinfobyekey(newString("theme"));
    if (isEmpty(themeName)) themeName = root->getAttribute("theme");

    JRef<String*> clientVersion = root->getAttribute("clientversion");
    JRef<String*> firstNewVersion = newString("4");
    units.isNewApp = Utils::compareVersion(clientVersion, firstNewVersion) >= 0;
    units.defaultDp = units.isNewApp && !root->getAttribute("defaultunit")->equals("px");
    units.useIos6Font = osVersion->equals("6");

    pushPageSrc = childAttribute(*root, "pushpage", "src");
    faultConfigSrc = childAttribute(*root, "faultconfig", "src");
    if (!isEmpty(faultConfigSrc))
        AuthenticationManager::getInstance()->setAppIdAndDefaultPath(appId, faultConfigSrc);
    const JRef<String*> home = childAttribute(*root, "homepage", "src");
    if (!isEmpty(home)) homePageSrc = Utils::getAbsolutionPathByappid(home, appId);
    orientationMode = readOrientation(*root);
}

void Window::reloadFaultConfig() {
    const JRef<DomElement*> root = readConfig(appId);
    if (!root) return;
    faultConfigSrc = childAttribute(*root, "faultconfig", "src");
    if (!isEmpty(faultConfigSrc))
        AuthenticationManager::getInstance()->setAppIdAndDefaultPath(appId, faultConfigSrc);
}

JRef<String*> Window::getappinfobyekey(const JRef<String*>& key) {
    DataBase database;
    if (!openDatabase(database, appId)) return String::nullString();
    const JRef<ArrayList*> rows =
        database.executeQuery("select valuestr from appinfolist where keystr=?", {key});
    if (rows->length() < 2) return String::nullString();  // the last row names the columns
    const ByteStream* stored = rows->at<ArrayList*>(0)->at<ByteStream*>(0);
    return stored && stored->getLength() > 0 ? stored->toString() : newString(StoredEmpty);
}

bool Window::setappinfobyekey(const JRef<String*>& key, const JRef<String*>& value) {
    const JRef<String*> stored = getappinfobyekey(key);
    if (!isEmpty(value) && value->equals(stored)) return true;
    DataBase database;
    if (!openDatabase(database, appId)) return false;
    if (isEmpty(stored))
        return database.executeUpdate("insert into appinfolist(appid, keystr, valuestr) values(?,?,?)",
                                      {appId, key, value});
    return database.executeUpdate("update appinfolist set valuestr=? where keystr=?", {value, key});
}

JRef<String*> Window::getCdf() {
    const JRef<String*> theme = getappinfobyekey(newString("theme"));
    return theme->equals(StoredEmpty) ? String::nullString() : theme;
}

bool Window::setCdf(const JRef<String*>& theme) {
    if (!setappinfobyekey(newString("theme"), theme)) return false;
    EventManager::getInstance()->postEvent(ModuleWindows, new ReloadApplicationEvent(appId));
    return true;
}

void Window::loadTheme() {
    SkinManager* skins = SkinManager::getInstance();
    themeInfo = units.isNewApp ? skins->getGlobalThemeInfo() : skins->getOldGloablThemeInfo();
    skins->loadAppTheme(appId, themeName, themeInfo, Global::getGlobal()->getDPI());
}
