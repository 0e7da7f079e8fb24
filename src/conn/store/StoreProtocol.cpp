#include "conn/store/StoreProtocol.h"

#include <span>

#include "conn/ConnectDelegate.h"
#include "conn/store/StoreRequests.h"
#include "os/global/ResMng.h"
#include "os/json/JsonNode.h"
#include "platform/device/UIDevice.h"

NApplicationInfo::NApplicationInfo() : stateText(ResMng::getResVal("common.notdownload")) {}

RecommedAppInfo::RecommedAppInfo()
    : clientos(newString("ios")),
      ossize(newString(UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad ? "pad"
                                                                                                 : "phone")) {
}

// ---- Requests

std::unique_ptr<storeReqEventObj> BodyFactory::getReq(int requestType) {
    switch (requestType) {
        case RequestStoreCategories:
            return std::make_unique<GetNativeAppCategoryListReq>(storeReqEventObj::Type);
        case RequestStoreApps:
            return std::make_unique<GetNativeAppListReq>(storeReqEventObj::Type);
        case RequestStoreOfficeApps:
            return std::make_unique<GetNativeOfficeAppListReq>(storeReqEventObj::Type);
        default:
            return nullptr;
    }
}

JRef<String*> BodyFactory::getBody(int requestType, const JRef<ArrayList*>& params) {
    const std::unique_ptr<storeReqEventObj> request = getReq(requestType);
    if (!request) return nullptr;
    request->paramList = params;
    return request->getPostBody();
}

// ---- Answers

namespace {

/// Some servers write a list of one as that one.
std::span<const JsonNode> list(const JsonNode& reply, const char* key) {
    const JsonNode* found = reply.find(key);
    if (found && found->kind == JsonNode::Array) return found->children;
    return {found, size_t(found && !found->children.empty())};
}

void read(const JsonNode& entry, const char* key, JRef<String*>& into) {
    into = newString(entry.textOf(key));
}

/// A missing or odd number counts 0.
void read(const JsonNode& entry, const char* key, int& into) {
    into = newString(entry.textOf(key))->parseToInt(0);
}

JRef<String*> downloadAddress(const std::string& address) {
    return newString(ConnectDelegate::current()->getDownAddrWithInfoAddr(address));
}

JRef<NApplicationInfo*> readApp(const JsonNode& entry) {
    const JRef<NApplicationInfo*> app = new NApplicationInfo();
    read(entry, "appid", app->serverAppId);
    ConnectDelegate::current()->setOriginAppid(app->serverAppId);
    app->appId = app->serverAppId->toLowerCase();
    read(entry, "appname", app->appName);
    read(entry, "version", app->version);
    read(entry, "starnumber", app->starNumber);
    read(entry, "totaldowns", app->totalDowns);
    read(entry, "author", app->author);
    read(entry, "releasedate", app->releaseDate);
    read(entry, "filesize", app->fileSize);
    app->downloadUrl = downloadAddress(entry.textOf("downloadurl"));
    app->artworkUrl = downloadAddress(entry.textOf("artworkurl"));
    read(entry, "updateflag", app->updateFlag);
    read(entry, "apptype", app->appType);
    read(entry, "appentryreg", app->appEntry);
    read(entry, "plistdownloadurl", app->plistDownloadUrl);
    return app;
}

JRef<NApplicationInfo*> readStoreApp(const JsonNode& entry) {
    const JRef<NApplicationInfo*> app = readApp(entry);
    read(entry, "briefdescription", app->briefDescription);
    read(entry, "apprule", app->appRule);
    for (const JsonNode& picture : list(entry, "screenshoturls"))
        app->screenshotUrls->addElement(downloadAddress(picture.plainText()));
    return app;
}

}  // namespace

GetAppCategoryListRsp::GetAppCategoryListRsp(const JsonNode& reply) {
    for (const JsonNode& entry : list(reply, "recommendapps"))
        recommendAppList->addElement(readStoreApp(entry));
    for (const JsonNode& entry : list(reply, "applicationcategory")) {
        const JRef<ApplicationCategoryInfo*> category = new ApplicationCategoryInfo();
        read(entry, "appcategory", category->categoryName);
        category->artworkUrl = downloadAddress(entry.textOf("artworkurl"));
        read(entry, "appnumber", category->appCount);
        categoryList->addElement(category);
    }
}

GetAppListRsp::GetAppListRsp(const JsonNode& reply) {
    for (const JsonNode& entry : list(reply, "applicationInfos")) {
        const JRef<NApplicationInfo*> app = readStoreApp(entry);
        read(entry, "browseropentype", app->browserOpenType);
        appList->addElement(app);
    }
}

GetNativeOfficeAppListRsp::GetNativeOfficeAppListRsp(const JsonNode& reply) {
    for (const JsonNode& entry : list(reply, "applicationInfos")) {
        const JRef<NApplicationInfo*> app = readApp(entry);
        read(entry, "briefdescription", app->description);
        read(entry, "browseropentype", app->browserOpenType);
        appList->addElement(app);
    }
}
