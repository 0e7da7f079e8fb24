#include "os/utils/Apps.h"

#include <algorithm>

#include "os/base/Logger.h"
#include "os/files/AppFolder.h"
#include "os/files/FileInformation.h"
#include "os/global/AccountGlobal.h"
#include "os/global/AppState.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"
#include "os/xml/XmlParser.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIDevice.h"

namespace {

/// Reads a child element when it is there.
template <class Read>
void child(const JRef<DomElement*>& root, const char* name, Read read) {
    if (const JRef<DomElement*> element = root->selectChildNode(name)) read(*element);
}

/// A path that the description writes for the app's own folder; addresses of servers stay.
JRef<String*> inApp(const JRef<String*>& appId, const JRef<String*>& path) {
    if (isEmpty(path) || UrlUtil::withPlainScheme(path)->startsWith("https://"))
        return newString(cText(path));
    return Utils::getAppStoreFilePath(appId, path);
}

int orientationOf(const DomElement& access) {
    if (access.getAttribute("land")->equalsIgnoreCase("true")) return AppBothOrientations;
    const JRef<String*> way = access.getAttribute("orientation");
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    const bool lies = way->equalsIgnoreCase("land") ||
                      way->equalsIgnoreCase(isTablet ? "padland_phoneport" : "padport_phoneland");
    return lies ? AppLandscape : AppPortrait;
}

JRef<AppDataInfo*> installed(const JRef<String*>& folder) {
    const JRef<AppDataInfo*> app = Utils::getAppDataInfo(newString(folder->str() + "/config.xml"));
    if (!app) return nullptr;
    AppState::set(*app, AppOnlyLocal);
    app->installed = true;
    return app;
}

/// All else finds an app's folder by its id. Who removed a copy that has kept it would lose the app beside
/// it, with all its data.
bool isShown(const JRef<String*>& appId, const JRef<String*>& folder) {
    const bool isMissing = isEmpty(appId);
    if (!isMissing && (folder->str().ends_with("/" + appId->str()) || !Utils::isAppExist(appId))) return true;
    KEST_LOG(LogError, "%s isn't shown: its <appid> is %s", Utils::nameForAuthors(folder).c_str(),
             isMissing ? "missing" : ("that of " + appId->str()).c_str());
    return false;
}

/// The folders in a folder, as records.
void foldersIn(const char* folder, ArrayList& into) {
    ArrayList entries;
    FileInformation(folder, true).listFiles("*", entries, false);
    for (int i = 0; i < entries.length(); ++i) {
        if (entries.at<FileInformation*>(i)->isFolderFlag()) into.addElement(entries.elementAt(i));
    }
}

}  // namespace

JRef<String*> Utils::appIdFrom(const JRef<String*>& written) {
    const JRef<String*> id = newString(cText(written))->trim();
    AccountGlobal::suggestOriginAppid(id);
    return id->toLowerCase();
}

void Utils::getServiceInfoFromXml(const JRef<DomElement*>& root, JRef<ServiceInfo*>& into) {
    if (!into) into = new ServiceInfo();
    if (!root) return;
    ServiceInfo& info = *into;
    if (*root->getAttribute("defaultunit") == "px") info.unit = AppUnitPx;
    if (*root->getAttribute("isdemo") == "true") info.isDemo = true;
    info.scope = root->getAttribute("scope");
    child(root, "description",
          [&](const DomElement& e) { info.description = ResMng::inUserLanguage(e.getText()); });
    child(root, "appname",
          [&](const DomElement& e) { info.name = ResMng::inUserLanguage(e.getText()->trim()); });
    child(root, "version", [&](const DomElement& e) { info.version = e.getText()->trim(); });
    child(root, "appid", [&](const DomElement& e) {
        info.originAppId = e.getText()->trim();
        info.appId = info.originAppId->toLowerCase();
        AccountGlobal::setOriginAppid(info.originAppId);
    });
    child(root, "date", [&](const DomElement& e) { info.date = e.getText()->trim(); });
    child(root, "vendor", [&](const DomElement& e) {
        info.vendor = e.getText();
        info.vendorEmail = e.getAttribute("email");
        info.vendorUrl = e.getAttribute("url");
    });
    const auto resolved = [&info](const JRef<String*>& source) {
        const JRef<String*> address = UrlUtil::withPlainScheme(source);
        return address->startsWith("res:") ? inApp(info.appId, address) : address;
    };
    child(root, "homepage", [&](const DomElement& e) {
        info.homePage = resolved(e.getAttribute("src"));
        info.defaultPage = e.getAttribute("defaultsrc");
    });
    child(root, "faultconfig",
          [&](const DomElement& e) { info.faultConfig = resolved(e.getAttribute("src")); });
    child(root, "icon", [&](const DomElement& e) {
        info.mainIcon = inApp(info.appId, e.getAttribute("main"));
        info.logo = inApp(info.appId, e.getAttribute("logo"));
        info.selectedLogo = inApp(info.appId, e.getAttribute("selectedlogo"));
    });
    child(root, "access", [&](const DomElement& e) { info.orientation = orientationOf(e); });
}

void Utils::getLocalServiceList(const ByteStream& folder, ArrayList& into) {
    ArrayList folders;
    foldersIn(folder.c_str(), folders);
    for (int i = 0; i < folders.length(); ++i) {
        const JRef<String*>& path = folders.at<FileInformation*>(i)->getPath();
        const JRef<DomElement*> root = DomParser::parseXmlFile(newString(path->str() + "/config.xml"));
        if (!root) continue;
        JRef<ServiceInfo*> app;
        getServiceInfoFromXml(root, app);
        if (isShown(app->appId, path)) into.addElement(app);
    }
}

JRef<AppDataInfo*> Utils::getAppDataInfo(const JRef<String*>& configPath) {
    return getAppDataInfo(DomParser::parseXmlFile(configPath));
}

JRef<AppDataInfo*> Utils::getAppDataInfo(const JRef<DomElement*>& root) {
    if (!root) return nullptr;
    JRef<ServiceInfo*> from;
    getServiceInfoFromXml(root, from);
    JRef<AppDataInfo*> app = new AppDataInfo();
    app->appId = from->appId;
    app->originAppId = newString(cText(from->originAppId));
    app->name = from->name;
    app->scope = from->scope;
    app->version = from->version;
    app->description = from->description;
    app->date = from->date;
    app->vendor = from->vendor;
    app->vendorUrl = newString(cText(from->vendorUrl));
    app->vendorEmail = newString(cText(from->vendorEmail));
    app->homePage = from->homePage;
    app->defaultPage = from->defaultPage;
    app->logo = from->logo;
    app->selectedLogo = from->selectedLogo;
    app->mainIcon = from->mainIcon;
    app->orientation = from->orientation;
    app->isDemo = from->isDemo;
    app->unit = from->unit;
    return app;
}

JRef<ArrayList*> Utils::getAllAppDataInfo() {
    JRef<ArrayList*> apps = new ArrayList();
    const bool demo = Global::getGlobal()->getNetWorkSetingType() == NetWorkSettingDemoCentre;
    ArrayList folders;
    foldersIn("/apps", folders);
    for (int i = 0; i < folders.length(); ++i) {
        const JRef<String*>& folder = folders.at<FileInformation*>(i)->getPath();
        const JRef<AppDataInfo*> app = installed(folder);
        if (app && app->isDemo == demo && isShown(app->appId, folder)) apps->addElement(app);
    }
    return apps;
}

JRef<AppDataInfo*> Utils::getAppDataInfoByAppid(const JRef<String*>& appId) {
    return isAppExist(appId) ? installed(newString(getCurrentAppPath(appId))) : nullptr;
}

bool Utils::isAppExist(const JRef<String*>& appId) {
    return isSingleName(appId) && isFileExist(newString(getCurrentAppPath(appId) + "/config.xml"));
}

std::optional<bool> Utils::isDemoApp(const JRef<String*>& appId) {
    if (!isSingleName(appId)) return std::nullopt;
    // Asked for each picture of a page, so it reads no further than to the first element.
    XmlParser description(readTxtFile(newString(getCurrentAppPath(appId) + "/config.xml")));
    ParseEventType event = description.read();
    while (event != EventStartTag && event != EventFault && event != EventEndOfDocument)
        event = description.read();
    if (event != EventStartTag) return std::nullopt;
    return std::ranges::any_of(description.attributes(), [](const XmlParser::Attribute& attribute) {
        return attribute.name == "isdemo" && attribute.value == "true";
    });
}

std::string Utils::removalMark(const std::string& appId) {
    return rootPath() + "/data/sys/removedapps/" + newString(appId)->toLowerCase()->str();
}

JRef<String*> Utils::getAppPath(const JRef<String*>& appId) {
    return newString(isEmpty(appId) || *appId == HomeAppId ? rootPath() : getCurrentAppPath(appId));
}

std::string Utils::getCurrentAppPath(const JRef<String*>& appId) {
    return isSingleName(appId) ? rootPath() + "/apps/" + appId->toLowerCase()->str() : std::string();
}

JRef<String*> Utils::getDifferencePath(const JRef<String*>& appId) {
    const JRef<String*> path = newString(getCurrentAppPath(appId) + AppFolder::Manifest);
    return isSingleName(appId) && isFileExist(path) ? path : String::nullString();
}

JRef<String*> Utils::getRelativeImagePathName(const JRef<String*>& value) {
    if (!value) return nullptr;
    if (*value == "none") return value;
    const std::string& text = value->str();
    const size_t url = text.find("url("), close = text.find(')');
    if (url == std::string::npos || close == std::string::npos || close < url + 4) return nullptr;
    std::string path = text.substr(url + 4, close - url - 4);
    const bool isQuoted =
        path.size() >= 2 && path.front() == path.back() && (path[0] == '"' || path[0] == '\'');
    return newString(isQuoted ? path.substr(1, path.size() - 2) : path);
}
