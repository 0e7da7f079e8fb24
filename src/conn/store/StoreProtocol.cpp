#include "conn/store/StoreProtocol.h"

#include "conn/ConnectDelegate.h"
#include "os/global/ResMng.h"
#include "os/json/JsonArray.h"
#include "platform/device/UIDevice.h"

NApplicationInfo::NApplicationInfo() : stateText(ResMng::getResVal("common.notdownload")) {}

RecommedAppInfo::RecommedAppInfo()
    : clientos(newString("ios")),
      ossize(newString(UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad ? "pad"
                                                                                                 : "phone")) {
}

// ---- Requests

namespace {

void put(JsonObject& object, const char* key, const JRef<String*>& text) {
    object.put(newString(key), newString(escapeJson(cText(text))));
}

/// The installed apps, so that the server can tell which ones have updates.
JRef<String*> categoriesBody() {
    JsonArray apps;
    const JRef<ArrayList*> installed = ConnectDelegate::current()->installedNativeApps();
    for (int i = 0; i < installed->length(); ++i) {
        const NApplicationInfo& app = *installed->at<NApplicationInfo*>(i);
        JsonObject entry;
        put(entry, "applicationid", app.serverAppId);
        put(entry, "applicationversion", app.version);
        put(entry, "applicationname", app.appName);
        apps.put(&entry);
    }
    return newString("{\"applications\":" + apps.toString()->str() + "}");
}

}  // namespace

JRef<String*> BodyFactory::getBody(int requestType, const JRef<ArrayList*>& params) {
    if (requestType == RequestStoreCategories) return categoriesBody();
    if (requestType != RequestStoreApps && requestType != RequestStoreOfficeApps) return nullptr;
    if (!params || params->isEmpty()) return String::nullString();
    JsonObject body;
    if (requestType == RequestStoreApps) {
        put(body, "appcategory", params->at<String*>(0));
    } else {
        const RecommedAppInfo& document = *params->at<RecommedAppInfo*>(0);
        put(body, "filename", document.filename);
        put(body, "clientos", document.clientos);
        put(body, "ossize", document.ossize);
    }
    return body.toString();
}

// ---- Answers

namespace {

const JsonNode* list(const JsonNode& reply, const char* key) {
    const JsonNode* found = reply.find(key);
    return found && found->kind == JsonNode::Array ? found : nullptr;
}

std::string text(const JsonNode& entry, const char* key) {
    const JsonNode* member = entry.find(key);
    return member ? unescapeJson(member->text) : std::string();
}

void read(const JsonNode& entry, const char* key, JRef<String*>& into) {
    into = newString(text(entry, key));
}

/// A missing or odd number counts 0.
void read(const JsonNode& entry, const char* key, int& into) {
    into = newString(text(entry, key))->parseToInt(0);
}

JRef<String*> downloadAddress(const std::string& address) {
    return newString(ConnectDelegate::current()->getDownAddrWithInfoAddr(address));
}

JRef<NApplicationInfo*> readApp(const JsonNode& entry) {
    const JRef<NApplicationInfo*> app = new NApplicationInfo();
    read(entry, "appid", app->serverAppId);
    app->appId = app->serverAppId->toLowerCase();
    read(entry, "appname", app->appName);
    read(entry, "version", app->version);
    read(entry, "starnumber", app->starNumber);
    read(entry, "totaldowns", app->totalDowns);
    read(entry, "author", app->author);
    read(entry, "releasedate", app->releaseDate);
    read(entry, "filesize", app->fileSize);
    read(entry, "downloadurl", app->downloadUrl);
    read(entry, "artworkurl", app->artworkUrl);
    read(entry, "updateflag", app->updateFlag);
    read(entry, "apptype", app->appType);
    read(entry, "appentryreg", app->appEntry);
    read(entry, "plistdownloadurl", app->plistDownloadUrl);
    return app;
}

JRef<NApplicationInfo*> readStoreApp(const JsonNode& entry) {
    const JRef<NApplicationInfo*> app = readApp(entry);
    ConnectDelegate::current()->setOriginAppid(app->serverAppId);
    read(entry, "briefdescription", app->briefDescription);
    app->downloadUrl = downloadAddress(app->downloadUrl->str());
    app->artworkUrl = downloadAddress(app->artworkUrl->str());
    read(entry, "apprule", app->appRule);
    if (const JsonNode* pictures = list(entry, "screenshoturls"))
        for (const JsonNode& picture : pictures->children)
            app->screenshotUrls->addElement(downloadAddress(unescapeJson(picture.text)));
    return app;
}

}  // namespace

GetAppCategoryListRsp::GetAppCategoryListRsp(const JsonNode& reply) {
    if (const JsonNode* apps = list(reply, "recommendapps"))
        for (const JsonNode& entry : apps->children) recommendAppList->addElement(readStoreApp(entry));
    if (const JsonNode* categories = list(reply, "applicationcategory"))
        for (const JsonNode& entry : categories->children) {
            const JRef<ApplicationCategoryInfo*> category = new ApplicationCategoryInfo();
            read(entry, "appcategory", category->categoryName);
            category->artworkUrl = downloadAddress(text(entry, "artworkurl"));
            read(entry, "appnumber", category->appCount);
            categoryList->addElement(category);
        }
}

GetAppListRsp::GetAppListRsp(const JsonNode& reply) {
    if (const JsonNode* apps = list(reply, "applicationInfos"))
        for (const JsonNode& entry : apps->children) {
            const JRef<NApplicationInfo*> app = readStoreApp(entry);
            read(entry, "browseropentype", app->browserOpenType);
            appList->addElement(app);
        }
}

GetNativeOfficeAppListRsp::GetNativeOfficeAppListRsp(const JsonNode& reply) {
    if (const JsonNode* apps = list(reply, "applicationInfos"))
        for (const JsonNode& entry : apps->children) {
            const JRef<NApplicationInfo*> app = readApp(entry);
            read(entry, "briefdescription", app->description);
            read(entry, "browseropentype", app->browserOpenType);
            appList->addElement(app);
        }
}
