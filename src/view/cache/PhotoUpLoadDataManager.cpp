#include "view/cache/PhotoUpLoadDataManager.h"

#include "conn/background/BackgroundTask.h"
#include "os/base/Texts.h"
#include "os/db/DataBase.h"
#include "os/global/Global.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/loop/NSDate.h"

namespace {

constexpr int64_t SecondsOfDay = 86400;
constexpr int DefaultDays = 3;

int64_t now() {
    return static_cast<int64_t>(NSDate::date().timeIntervalSince1970());
}

/// False when the table isn't there.
bool openTable(DataBase& database) {
    return database.open(newString("system.db3"), true) &&
           database.isTableExit(newString("PhotoUploadInfoTab"));
}

/// The rows of an answer, without the names of its columns.
std::vector<std::vector<std::string>> query(DataBase& database, const char* sql, const SqlValues& values) {
    const JRef<ArrayList*> answer = database.executeQuery(sql, values);
    std::vector<std::vector<std::string>> rows;
    for (int i = 0; i < answer->length() - 1; ++i) {
        const ArrayList& columns = *answer->at<ArrayList*>(i);
        std::vector<std::string>& row = rows.emplace_back();
        for (int column = 0; column < columns.length(); ++column)
            row.push_back(textOf(columns.at<Object*>(column)));
    }
    return rows;
}

void removeFile(const std::string& folderName, const std::string& fileName) {
    const std::string folder = PhotoUpLoadDataManager::pathOfFolder(folderName);
    if (!folder.empty() && Utils::isSingleName(fileName))
        Utils::deleteFile((folder + "/" + fileName).c_str());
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
    DataBase database;
    if (!openTable(database)) return {};
    std::vector<Row> rows;
    const char* const sql =
        "select filename, description, imageurl from PhotoUploadInfoTab where foldername = ? order by uid";
    for (const auto& row : query(database, sql, {folderName}))
        if (Utils::isSingleName(row[0])) rows.push_back({row[0], row[1], row[2]});
    return rows;
}

bool PhotoUpLoadDataManager::store(const std::string& folderName, const std::vector<Row>& rows) {
    DataBase database;
    if (!openTable(database)) {
        database.executeUpdate(
            "create table PhotoUploadInfoTab(uid INTEGER primary key autoincrement,foldername nvarchar(100),"
            "filename nvarchar(100),description nvarchar(256),updatetime nvarchar(50),updateSecond INTEGER,"
            "imageurl nvarchar(100))");
    }
    if (!database.beginTransaction()) return false;
    const auto insert = [&](const Row& row) {
        return database.executeUpdate(
            "insert into "
            "PhotoUploadInfoTab(foldername,filename,description,updatetime,updateSecond,imageurl) "
            "values(?,?,?,?,?,?)",
            {folderName, row.fileName, row.description, Utils::getFileNameByCurrentTime(false), now(),
             row.imageUrl});
    };
    if (std::ranges::all_of(rows, insert) && database.commitTransaction()) return true;
    database.executeUpdate("rollback");
    return false;
}

void PhotoUpLoadDataManager::remove(const std::string& folderName, const std::string& fileName) {
    if (DataBase database; openTable(database)) {
        database.executeUpdate("delete from PhotoUploadInfoTab where foldername = ? and filename = ?",
                               {folderName, fileName});
    }
    removeFile(folderName, fileName);
}

void PhotoUpLoadDataManager::clearCacheForDays() {
    DataBase database;
    if (!openTable(database)) return;
    const int days = Global::getGlobal()->getOaSetInfo()->savecacheDays_->parseToInt(DefaultDays);
    const int64_t oldest = now() - days * SecondsOfDay;
    const auto stale = query(
        database, "select foldername, filename from PhotoUploadInfoTab where updateSecond < ?", {oldest});
    if (stale.empty()) return;
    const std::vector<std::string> unsent = BackgroundTask::pathsOfOpenJobs();
    for (const auto& row : stale) {
        const std::string folder = pathOfFolder(row[0]);
        if (std::ranges::count(unsent, folder + "/" + row[1]) > 0) continue;
        remove(row[0], row[1]);
        const bool isInUse = database.execScalar(
            newString("select count(*) from PhotoUploadInfoTab where foldername = ?"), {row[0]});
        if (!folder.empty() && !isInUse) Utils::deleteFolder(folder.c_str());
    }
}
