// The tables of downloads and document previews: how they are made, and their rows.
#include "conn/PartialDownload.h"
#include "conn/request/HttpReqInfo.h"
#include "os/base/DateTime.h"
#include "os/base/Logger.h"
#include "os/utils/Files.h"
#include "os/utils/StoredPaths.h"
#include "platform/device/NSFileManager.h"
#include "view/cache/DatabaseManager.h"
#include "view/download/DownLoadManager.h"

namespace {

constexpr char PageDataColumns[] =
    "uid INTEGER primary key autoincrement,url nvarchar(256),key nvarchar(100),id nvarchar(100),"
    "type nvarchar(100),value nvarchar(4000),updatetime nvarchar(30)";
constexpr char DownloadColumns[] =
    "uid INTEGER primary key autoincrement,url nvarchar(256),downloadtype nvarchar(2),filename nvarchar(50),"
    "downloadedfilesize nvarchar(9),totalfilesize nvarchar(9),downloadedfilename nvarchar(100),"
    "updatetime nvarchar(50),uuid nvarchar(512),appid nvarchar(512)";
constexpr char PreviewColumns[] =
    "uid INTEGER primary key autoincrement,url nvarchar(256,0),pagenum nvarchar(4,0),pagetotalnum "
    "nvarchar(4,0),previewtype nvarchar(2,0),switchtype nvarchar(2,0),path nvarchar(256,0),previewfilename "
    "nvarchar(100,0),updatetime nvarchar(50,0),md5 nvarchar(50,0),uuid nvarchar(512,0),datatype "
    "nvarchar(2,0),parenturl nvarchar(256)";

bool makeTable(const char* name, const char* columns) {
    DatabaseManager& database = *DatabaseManager::getInstance();
    return database.isTableExit(newString(name)) ||
           database.executeUpdate(newString(std::string("create table ") + name + "(" + columns + ")"));
}

/// Also when the table can't be read, as one that lacks it may be dropped.
bool hasColumn(const std::string& table, const std::string& column) {
    const JRef<ArrayList*> rows =
        DatabaseManager::getInstance()->executeQuery(newString("select * from " + table + " limit 0;"));
    const auto* names = rows->at<ArrayList*>(rows->length() - 1);
    for (int i = 0; names && i < names->length(); ++i)
        if (names->at<ByteStream*>(i)->equalsIgnoreCase(ByteStream(column.c_str()))) return true;
    return !names;
}

/// Rows are found and removed one by one, by their id.
bool makeIndex(const std::string& table) {
    return DatabaseManager::getInstance()->executeUpdate(
        newString("create index if not exists " + table + "_by_uuid on " + table + " (uuid)"));
}

/// A column's text; empty where there is none.
JRef<String*> textAt(const JRef<ArrayList*>& row, int column) {
    const JRef<String*> value = DatabaseManager::getValueByIndex(row, column);
    return value ? value : new String();
}

JRef<PreviewDataInfo*> previewOf(const JRef<ArrayList*>& row) {
    const JRef<PreviewDataInfo*> preview = new PreviewDataInfo();
    preview->url = textAt(row, 1);
    preview->pageNum = textAt(row, 2);
    preview->totalPage = textAt(row, 3);
    preview->previewType = textAt(row, 4);
    preview->switchType = textAt(row, 5);
    preview->previewPath = textAt(row, 6);
    preview->previewFile = Utils::storedPath(textAt(row, 7), {"data/previewcache"});
    preview->updateTime = textAt(row, 8);
    preview->urlMd5 = textAt(row, 9);
    preview->cacheKey = textAt(row, 10)->toByteStream();
    preview->dataType = textAt(row, 11);
    preview->parentUrl = textAt(row, 12);
    return preview;
}

}  // namespace

// ---- Tables

bool CacheManager::createTable() {
    if (!makeTable("PageDataInfoTab", PageDataColumns)) return false;
    // Those that tables of earlier releases don't have.
    for (const std::string column : {"details", "files", "appid"})
        if (!hasColumn("PageDataInfoTab", column))
            getDatabase()->executeUpdate(
                newString("alter table PageDataInfoTab add column " + column + " text"));
    takeOldFiles();  // also those that a client which was killed here has left
    return getDatabase()->executeUpdate(
        newString("create unique index if not exists PageDataIndex on PageDataInfoTab(key,id,appid)"));
}

bool CacheManager::createDownloadTable() {
    return makeTable("download", DownloadColumns) && makeIndex("download");
}

bool CacheManager::createPreviewTable() {
    DatabaseManager& database = *getDatabase();
    if (database.isTableExit(newString("preview"))) {
        if (hasColumn("preview", "parenturl")) return makeIndex("preview");
        const JRef<ArrayList*> previews = getAllTableData(CacheTablePreview);
        for (int i = 0; i < previews->length(); ++i)
            Utils::deleteFile(previews->at<PreviewDataInfo*>(i)->previewFile->c_str());
        database.executeUpdate(newString("drop table preview"));
    }
    return makeTable("preview", PreviewColumns) && makeIndex("preview");
}

// ---- Rows. The last row of a result names the columns.

JRef<ArrayList*> CacheManager::getAllTableData(int type) {
    const JRef<String*> table = DatabaseManager::getTableNameByType(type);
    if (isEmpty(table)) return nullptr;
    const JRef<ArrayList*> rows = getDatabase()->executeQuery(newString("select * from " + table->str()));
    return type == CacheTableDownload ? getAllDownloadCacheData(rows) : getAllPreviewCacheData(rows);
}

JRef<DownLoadDataInfo*> CacheManager::downloadOf(const JRef<ArrayList*>& row) {
    const JRef<DownLoadDataInfo*> download = new DownLoadDataInfo();
    download->url = textAt(row, 1);
    download->downloadType = textAt(row, 2);
    download->fileName = textAt(row, 3);
    download->downloadedSize = textAt(row, 4)->parseToLong(0);
    download->totalSize = textAt(row, 5)->parseToLong(0);
    download->path =
        Utils::storedPath(textAt(row, 6), {"data/downloadcache", "data/openedcache", "data/tmp"});
    download->updateTime = textAt(row, 7);
    download->id = textAt(row, 8);
    download->appId = textAt(row, 9);
    return download;
}

JRef<ArrayList*> CacheManager::getAllDownloadCacheData(const JRef<ArrayList*>& rows) {
    const JRef<ArrayList*> downloads = new ArrayList();
    for (int i = 0; i < rows->length() - 1; ++i) {
        const JRef<DownLoadDataInfo*> download = downloadOf(rows->at<ArrayList*>(i));
        if (!isEmpty(download->path)) downloads->addElement(download);
    }
    return downloads;
}

JRef<ArrayList*> CacheManager::getAllPreviewCacheData(const JRef<ArrayList*>& rows) {
    const JRef<ArrayList*> previews = new ArrayList();
    for (int i = 0; i < rows->length() - 1; ++i) {
        const JRef<PreviewDataInfo*> preview = previewOf(rows->at<ArrayList*>(i));
        if (!isEmpty(preview->previewFile) && Utils::isFileExist(preview->previewFile))
            previews->addElement(preview);
        else
            deleteRecord(CacheTablePreview, preview->cacheKey->toString());
    }
    return previews;
}

bool CacheManager::deleteRecord(int type, const JRef<String*>& id) {
    const JRef<String*> table = DatabaseManager::getTableNameByType(type);
    return !isEmpty(table) &&
           getDatabase()->executeUpdate(newString("delete from " + table->str() + " where uuid = ?;"), {id});
}

bool CacheManager::insertDatabase(const DownLoadDataInfo& row) {
    return getDatabase()->executeUpdate(
        newString("insert into download(url,downloadtype,filename,downloadedfilesize,totalfilesize,"
                  "downloadedfilename,updatetime,uuid,appid) values(?,?,?,?,?,?,?,?,?);"),
        {row.url, row.downloadType, row.fileName, std::to_string(row.downloadedSize),
         std::to_string(row.totalSize), row.path, DateTime().toDateString(), row.id, row.appId});
}

bool CacheManager::upDateDownLoadTable(const JRef<String*>& id, long downloadedSize, long totalSize) {
    return getDatabase()->executeUpdate(
        newString(
            "update download set downloadedfilesize = ?,totalfilesize = ?,updatetime = ? where uuid = ?;"),
        {std::to_string(downloadedSize), std::to_string(totalSize), DateTime().toDateString(), id});
}

void CacheManager::processDownloadCache(const JRef<HttpReqInfo*>& request) {
    if (!request) return;
    DownLoadDataInfo row;
    if (request->requestType == RequestGetApp) {
        row.url = request->getAppUrl();
        row.downloadType = newString(DownloadType::AppPackage);
        row.fileName = newString("appinfo.dat");
    } else {
        const JRef<ByteStream*> url = request->params->get("url");
        if (!url) return;
        row.url = request->openAfterDownload ? url->toString()
                                             : RequestFields::sealKeyOfDownload(request->downloadKey);
        row.downloadType =
            newString(request->openAfterDownload ? DownloadType::FileToOpen : DownloadType::File);
        row.fileName = newString(cText(request->fileName));
    }
    // Of the whole file: a continued download names only the rest as its length.
    row.totalSize = request->contentLength;
    row.path = request->filePath->toString();
    row.downloadedSize = long(NSFileManager::fileSize(row.path->str()).value_or(0));
    if (row.totalSize <= 0 || row.downloadedSize <= 0) {
        KEST_LOG(LogDebug, "Nothing of the download can be kept");
        if (NSFileManager::fileSize(row.path->str()) == 0) PartialDownload(row.path->str()).remove();
        return;
    }
    row.appId = newString(cText(request->appId));
    const bool isPackage = request->requestType == RequestGetApp;
    row.id =
        DownLoadManager::getUUidString(isPackage ? row.url : request->downloadKey, row.downloadType->c_str());

    DownLoadManager& downloads = *DownLoadManager::getInstance();
    if (!isPackage) downloads.setDownLoadStates(row.id, row.downloadedSize);
    if (request->requestType == RequestUrl) return;  // where a link has led to can't go on from its part
    // The day of a document that is opened counts from its last change, and so does its name.
    if (request->openAfterDownload) deleteRecord(CacheTableDownload, row.id);
    if (downloads.getCacheFile(row.id, false))
        upDateDownLoadTable(row.id, row.downloadedSize, row.totalSize);
    else
        insertDatabase(row);
}
