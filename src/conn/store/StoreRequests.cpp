#include "conn/store/StoreRequests.h"

#include "conn/ConnectDelegate.h"
#include "conn/store/NApplicationInfo.h"
#include "os/global/AccountGlobal.h"
#include "os/json/JsonArray.h"

namespace {

void put(JsonObject& object, const char* key, const JRef<String*>& text) {
    object.put(newString(key), newString(escapeJson(cText(text))));
}

}  // namespace

storeReqEventObj::storeReqEventObj(int type)
    : EventObj(type), registerInfo(AccountGlobal::getAccountGlobal()->getRegisterInfo()) {}

JRef<ByteStream*> storeReqEventObj::getSecretflag() {
    return new ByteStream(isEmpty(registerInfo->secretkey) ? "0" : "1");
}

JRef<String*> storeReqEventObj::getCookie() {
    const JRef<String*> session = AccountGlobal::getAccountGlobal()->getSessionId();
    return isEmpty(session) ? String::nullString() : newString("sessionid=" + session->str());
}

JRef<String*> GetNativeAppCategoryListReq::getPostBody() {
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

JRef<String*> GetNativeAppListReq::getPostBody() {
    if (!paramList || paramList->isEmpty()) return String::nullString();
    JsonObject body;
    put(body, "appcategory", paramList->at<String*>(0));
    return body.toString();
}

JRef<String*> GetNativeOfficeAppListReq::getPostBody() {
    if (!paramList || paramList->isEmpty()) return String::nullString();
    const RecommedAppInfo& document = *paramList->at<RecommedAppInfo*>(0);
    JsonObject body;
    put(body, "filename", document.filename);
    put(body, "clientos", document.clientos);
    put(body, "ossize", document.ossize);
    return body.toString();
}
