#include "view/cache/PhotoUpLoadDataManager.h"

#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "view/cache/CaptureTable.h"

namespace {

constexpr char TableName[] = "PhotoUploadInfoTab";

void removeFile(const std::string& folderName, const std::string& fileName) {
    const std::string folder = PhotoUpLoadDataManager::pathOfFolder(folderName);
    if (!folder.empty() && Utils::isSingleName(fileName))
        Utils::deleteFile((folder + "/" + fileName).c_str());
}

void forgetIn(CaptureTable& table, const std::string& folderName, const std::string& fileName) {
    table.update("delete from PhotoUploadInfoTab where foldername = ? and filename = ?",
                 {folderName, fileName});
}

}  // namespace

PhotoUpLoadDataManager& PhotoUpLoadDataManager::getInstance() {
    static PhotoUpLoadDataManager manager;
    return manager;
}

std::string PhotoUpLoadDataManager::pathOfFolder(const std::string& folderName) {
    return Utils::isSingleName(folderName) ? Utils::rootPath() + "/data/camera/" + folderName : "";
}

std::vector<PhotoUpLoadDataManager::Row> PhotoUpLoadDataManager::rowsOf(const std::string& folderName) {
    std::vector<Row> rows;
    const char* const sql =
        "select filename, description, imageurl from PhotoUploadInfoTab where foldername = ? order by uid";
    for (const auto& row : CaptureTable(TableName).query(sql, {folderName}))
        if (Utils::isSingleName(row[0])) rows.push_back({row[0], row[1], row[2]});
    return rows;
}

bool PhotoUpLoadDataManager::store(const std::string& folderName, const std::vector<Row>& rows) {
    CaptureTable table(TableName);
    const auto insert = [&](const Row& row) {
        return table.update(
            "insert into "
            "PhotoUploadInfoTab(foldername,filename,description,updatetime,updateSecond,imageurl) "
            "values(?,?,?,?,?,?)",
            {folderName, row.fileName, row.description, Utils::getFileNameByCurrentTime(false),
             CaptureTable::now(), row.imageUrl});
    };
    return table.beginWriting(
               "create table PhotoUploadInfoTab(uid INTEGER primary key autoincrement,foldername "
               "nvarchar(100),"
               "filename nvarchar(100),description nvarchar(256),updatetime nvarchar(50),updateSecond "
               "INTEGER,"
               "imageurl nvarchar(100))") &&
           std::ranges::all_of(rows, insert) && table.commit();
}

void PhotoUpLoadDataManager::forget(const std::string& folderName, const std::string& fileName) {
    CaptureTable table(TableName);
    forgetIn(table, folderName, fileName);
}

void PhotoUpLoadDataManager::remove(const std::string& folderName, const std::string& fileName) {
    forget(folderName, fileName);
    removeFile(folderName, fileName);
}

void PhotoUpLoadDataManager::clearCacheForDays() {
    CaptureTable table(TableName);
    const auto stale =
        table.query("select foldername, filename from PhotoUploadInfoTab where updateSecond < ?",
                    {CaptureTable::staleBefore()});
    if (stale.empty() || !table.begin()) return;
    for (const auto& row : stale) {
        const std::string folder = pathOfFolder(row[0]);
        forgetIn(table, row[0], row[1]);
        removeFile(row[0], row[1]);
        // Without an answer it stays.
        const auto forgotten = table.query(
            "select 1 where not exists (select 1 from PhotoUploadInfoTab where foldername = ?)", {row[0]});
        if (!folder.empty() && !forgotten.empty()) Utils::deleteFolder(folder.c_str());
    }
    table.commit();
}
