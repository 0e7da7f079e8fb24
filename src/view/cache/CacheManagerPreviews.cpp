// The pages of document previews that have been received: a file for each, and a row that finds it again.
#include "conn/PreviewDataInfo.h"
#include "os/base/DateTime.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/net/PlatformPath.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "view/cache/CacheManager.h"
#include "view/cache/DatabaseManager.h"

namespace {

std::string md5Of(const std::string& text) {
    return Utils::md5(newString(text))->c_str();
}

/// A row without a path holds one blank.
JRef<String*> storedPathOf(const PreviewDataInfo& page) {
    return isEmpty(page.previewPath) || isEmpty(page.previewPath->trim()) ? newString(" ") : page.previewPath;
}

/// Of the page, and of the server and the user that it is for.
std::string keyOf(const PreviewDataInfo& page) {
    return md5Of(page.origin + page.cacheKey->c_str());
}

/// Empty for a kind of page that isn't known.
std::string fileOf(const PreviewDataInfo& page) {
    const std::string path = page.previewPath->str();
    const std::string name = md5Of(page.origin + page.urlMd5->str() + page.formContents() + path) +
                             (page.isSignature ? "sig_" : "_");
    const std::string numbered = name + page.pageNum->str();
    if (!Utils::isSingleName(numbered)) return {};
    const auto is = [&page](const char* type) { return page.previewType->equals(type); };
    if (is(PreviewType::Text)) return CacheManager::getTextCacheDirPath() + numbered + ".txt";
    if (is(PreviewType::Image)) return CacheManager::getImgCacheDirPath() + numbered + ".jpg";
    if (is(PreviewType::Archive))
        return CacheManager::getZipCacheDirPath() + name + md5Of(path).substr(0, 8) + ".xml";
    if (is(PreviewType::Sheet))
        return CacheManager::getExcelCacheDirPath() + numbered + (page.isRendered() ? ".html" : ".xml");
    return {};
}

/// The pictures of a sheet that the server has made a web page of stay on the server.
std::string withBase(std::string html, const PreviewDataInfo& page) {
    if (html.find("<img") == std::string::npos && html.find("<IMG") == std::string::npos) return html;
    const std::string server = Global::getGlobal()->getServerOf(page.appId)->platformAddress().text();
    size_t head = html.find("<head>");
    if (head == std::string::npos) head = std::min(html.find("<HEAD>"), html.size());
    return html.insert(head,
                       "<base href=\"" + server + PlatformPath::PageImages + page.urlMd5->str() + "/\" />");
}

bool writePage(const PreviewDataInfo& page) {
    const std::string file = page.previewFile->str();
    if (file.empty() || !NSFileManager::createFolder(file.substr(0, file.rfind('/')))) return false;
    if (page.previewType->equals(PreviewType::Sheet) && page.isRendered())
        return NSFileManager::writeFile(file, withBase(std::string(page.pageData.view()), page));
    return NSFileManager::writeFile(file, page.pageData.view());
}

/// What a link or a form leads to is asked for each time, and a camera's picture is another one then.
bool isNewPicture(const PreviewDataInfo& page) {
    return page.previewType->equals(PreviewType::Image) && page.isWhole() &&
           NSFileManager::readFile(page.previewFile->str()).view() != page.pageData.view();
}

}  // namespace

std::string CacheManager::previewFolder(const char* kind) {
    return Utils::rootPath() + "/data/previewcache/" + kind + "/";
}

bool CacheManager::processPreviewCache(PreviewDataInfo& page) {
    page.previewPath = storedPathOf(page);
    page.previewFile = newString(fileOf(page));
    if (isEmpty(page.previewFile)) return true;
    if (page.isSignature) return writePage(page);  // what is to be signed is never taken from the cache
    if (const JRef<PreviewDataInfo*> cached = getPreviewCacheDataInfo(page)) {
        if (cached->previewFile->equals(page.previewFile) && isOfToday(*cached))
            return !isNewPicture(page) || writePage(page);
        deletePreview(*cached);  // the server has sent it in another form this time
    }
    if (!writePage(page)) return false;
    if (page.isWhole()) insertCacheDB(page);
    return true;
}

bool CacheManager::isOfToday(const PreviewDataInfo& page) {
    return page.updateTime->equals(DateTime().toDateString());
}

bool CacheManager::insertCacheDB(const PreviewDataInfo& page) {
    const std::string parent = page.extra ? textOf(page.extra->get("parenturl").get()) : "";
    return getDatabase()->executeUpdate(
        newString("insert into preview(url,pagenum,pagetotalnum,previewtype,switchtype,path,previewfilename,"
                  "updatetime,md5,uuid,datatype,parenturl) values(?,?,?,?,?,?,?,?,?,?,?,?);"),
        {page.url, page.pageNum, page.totalPage, page.previewType, page.switchType, page.previewPath,
         page.previewFile, DateTime().toDateString(), page.urlMd5, keyOf(page), page.dataType, parent});
}

JRef<PreviewDataInfo*> CacheManager::getPreviewCacheDataInfo(const PreviewDataInfo& page) {
    return getKeptPreviews(page, page.previewType)->at<PreviewDataInfo*>(0);
}

JRef<ArrayList*> CacheManager::getKeptPreviews(const PreviewDataInfo& page, const JRef<String*>& type) {
    // The key alone won't do: page 12 of "?id=1" has that of page 2 of "?id=11".
    std::string query = "select * from preview where uuid = ? and md5 = ? and path = ? and pagenum = ?";
    SqlValues values{keyOf(page), page.urlMd5, storedPathOf(page), page.pageNum};
    if (!isEmpty(type) && !isEmpty(type->trim())) {
        query += " and previewtype = ?";
        values.push_back(type);
    }
    query += " order by updatetime desc, uid";
    return getAllPreviewCacheData(getDatabase()->executeQuery(newString(query), values));
}

void CacheManager::deletePreview(const PreviewDataInfo& row) {
    getDatabase()->executeUpdate(
        newString("delete from preview where uuid = ? and md5 = ? and pagenum = ? and path = ? and "
                  "previewtype = ?;"),
        {row.cacheKey, row.urlMd5, row.pageNum, row.previewPath, row.previewType});
    Utils::deleteFile(row.previewFile->c_str());
}
