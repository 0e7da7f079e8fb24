// The headers and bodies of all requests but the forms' (HttpReqInfoForms.cpp).
#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "conn/request/BodyFields.h"
#include "conn/store/StoreProtocol.h"
#include "event/SubmitFormEvent.h"
#include "os/global/AccountGlobal.h"
#include "os/global/Global.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

using BodyFields::append;

namespace {

constexpr char DefaultCharset[] = "GB2312";

bool isBlank(const JRef<ByteStream*>& value) {
    return !value || value->getLength() == 0;
}

/// "0" is "_self"; every other target opens a new page.
signed char opensNewPage(const JRef<ByteStream*>& target) {
    return isBlank(target) || target->charAt(0) != '0';
}

}  // namespace

JRef<ByteStream*> HttpReqInfo::param(const char* name) const {
    return params->get(name);
}

std::string HttpReqInfo::paramOr(const char* name, const char* other) const {
    const JRef<ByteStream*> value = param(name);
    return isBlank(value) ? other : value->toString()->str();
}

/// What the file or page is to be called, when the asker says.
void HttpReqInfo::appendFileName() {
    const JRef<ByteStream*> name = param("filename");
    if (isBlank(name)) return;
    append(*body, "filename", name);
    fileName = name->toString();
}

void HttpReqInfo::nameApp() {
    headers->put("appid", cText(AccountGlobal::getOriginAppid(appId)));
}

void HttpReqInfo::processLatestClientRequest() {
    headers->put("clientconfigurl", cText(server->ip_));
    headers->put("openudid", cText(Global::getGlobal()->getOpenudid()));
}

void HttpReqInfo::processGetPushParamsRequest() {
    headers->put("clientconfigurl", cText(server->ip_));
}

void HttpReqInfo::processLogUploadRequest() {
    body->append(url);
}

void HttpReqInfo::processGetAppListRequest() {
    headers->put("pagesize", -1);  // all of them
    headers->put("pagenumber", -1);
}

void HttpReqInfo::processGetAppRequest() {
    Global& global = *Global::getGlobal();
    nameApp();
    if (global.isSupportAppdiffupdate()) {
        const bool onlyChanges = getType && getType->equals("1");
        headers->put("gettype", onlyChanges ? "1" : "0");
        if (onlyChanges) {
            // The server finds out from the app's own manifest what has changed.
            body->clear();
            body->append(Utils::readTxtFile(Utils::getDifferencePath(appId)));
        }
    }
    resumePackage();
    saveToFile = true;
    if (!nativeUrl) return;

    headers->put("native", "1");
    headers->put("nativeurl", cText(nativeUrl));
    headers->put("nativeport", server->ownAddress().port);
    if (!isEmpty(server->ip_)) headers->put("clientconfigurl", server->ip_->c_str());
}

void HttpReqInfo::processGetUpgradeClientRequest() {
    nameApp();
    resumePackage();
    const std::string address = body->toString()->str();
    body->clear();
    append(*body, "url", address);
    saveToFile = true;
    postAsForm = true;
}

/// Goes on with the package that an earlier download has left, if there is one.
void HttpReqInfo::resumePackage() {
    ConnectDelegate& downloads = *ConnectDelegate::current();
    const auto part = downloads.getCacheFile(downloads.getUUidString(getAppUrl(), "1"));
    if (!part || part->held <= 0) return;
    headers->put("range", ("bytes=" + std::to_string(part->held) + "-").c_str());
    filePath = new ByteStream(part->path.c_str());
    contentLength = part->size;
    isResume = true;
}

void HttpReqInfo::askForAll() {
    isResume = false;
    saveToFile = true;  // the refusal of the rest was no part of the file
    if (const int range = headers->getKeyByValue("range"); range >= 0) headers->remove(range);
    if (requestType != RequestDownload) return;
    // Its body says the same once more, and a server may go by that.
    for (const char* name : {"range", "tempfilepath"})
        if (const int entry = params->getKeyByValue(name); entry >= 0) params->remove(entry);
    body->clear();
    describeDownload();
}

void HttpReqInfo::processURLReqRequest() {
    targetFlag = opensNewPage(param("target"));
    nameApp();
    targetUrl = param("url");
    append(*body, "url", targetUrl);
    append(*body, "charset", paramOr("charset", DefaultCharset));
    append(*body, "method", "1");
    appendFileName();
    postAsForm = true;
}

void HttpReqInfo::describeDownload() {
    append(*body, "url", param("url"));
    appendFileName();
    append(*body, "charset", paramOr("charset", DefaultCharset));
    for (int i = 0; i < params->size(); ++i) {
        const ByteStream& name = *params->keyAt(i);
        if (name == "appid" || name == "url" || name == "filename" || name == "charset") continue;
        append(*body, BodyFields::escapedKey(params->keyAt(i)), params->valueAt(i));
    }
}

void HttpReqInfo::processDownloadRequest() {
    nameApp();
    describeDownload();
    // A part of the file is there: only the rest is asked for. The path must be one of the client's own
    // caches, whatever the parameters say.
    const JRef<ByteStream*> range = param("range"), part = param("tempfilepath");
    if (!isBlank(range) && !isBlank(part)) {
        const std::string path = Utils::normalizedPath(part->toString()->str()), root = Utils::rootPath();
        if (path.starts_with(root + "/data/downloadcache/") ||
            path.starts_with(root + "/data/openedcache/")) {
            headers->put("range", range);
            filePath = new ByteStream(path.c_str());
            isResume = true;
            // By the size of the whole file the answer shows whether it is the rest.
            ConnectDelegate& downloads = *ConnectDelegate::current();
            if (const auto known = downloads.getCacheFile(
                    downloads.getUUidString(downloadKey, openAfterDownload ? "2" : "0")))
                contentLength = known->size;
        }
    }
    saveToFile = true;
    postAsForm = true;
}

void HttpReqInfo::processAjaxReqRequest() {
    nameApp();
    // The body holds the script's data already; this ends its entry.
    body->appendzero(1);
    for (int i = 0; i < params->size(); ++i)
        append(*body, params->keyAt(i)->toString()->str(), params->valueAt(i));
    postAsForm = true;
}

void HttpReqInfo::processQueryLatestAppRequest() {
    nameApp();
    headers->put("appversion", paramOr("version", "").c_str());
}

void HttpReqInfo::processClosePush() {
    nameApp();
    headers->put("pushidentifier", std::to_string(pushIdentifier).c_str());
    headers->put("channelid", cText(channelId));
    postAsForm = true;
}

void HttpReqInfo::processExpandRequest() {
    processFormSubmitNormalData();
    processFormSubmitSpecialData();
    postAsForm = true;
}

// Signatures are previews of the same kind, without the entries of a source file.
void HttpReqInfo::processPreViewRequest() {
    targetFlag = opensNewPage(param("target"));
    nameApp();
    targetUrl = param("url");
    append(*body, "url", targetUrl);
    append(*body, "md5", Utils::md5(newString(paramOr("url", ""))));
    if (requestType == RequestPreview && extra)
        for (const char* name : {"srcfileurl", "srcfilemd5"})
            if (const JRef<String*> value = jrefCast<String*>(extra->get(name)); !isEmpty(value))
                append(*body, name, value->str());
    append(*body, "datatype", paramOr("datatype", "0"));
    append(*body, "pagenum", paramOr("pagenum", "1"));
    for (const char* name : {"type", "path"})
        if (const JRef<ByteStream*> value = param(name); value && !isEmpty(value->toString()->trim()))
            append(*body, name, value);
    if (formEvent) {
        processFormSubmitNormalData();
        processFormSubmitSpecialData();
    } else {
        append(*body, "method", "1");
        append(*body, "charset", paramOr("charset", DefaultCharset));
    }
    appendFileName();
    postAsForm = true;
}

void HttpReqInfo::processSignatureSubmitRequest() {
    nameApp();
    targetUrl = param("url");
    append(*body, "url", targetUrl);
    append(*body, "md5", Utils::md5(newString(paramOr("url", ""))));
    append(*body, "pagenum", paramOr("pagenum", "1"));
    append(*body, "@signature.filename", "signature.png");
    body->append("@signature.data=");
    const JRef<String*> picture = Utils::getFilePath("./data/previewcache/signature.png");
    if (!Utils::isFileExist(picture)) return;
    const JRef<ByteStream*> bytes = Utils::readfile(picture);
    body->append(bytes->getLength()).append(':').append(bytes);
}

void HttpReqInfo::processNativeReqRequest() {
    body->clear();
    body->append(BodyFactory::getBody(requestType, storeParams));
    headers->put("native", "1");
}

void HttpReqInfo::processInterruptRequest() {
    Http::getInstance()->removeInfoByRequestID(refId, {RequestOutcome::Interrupted});
}
