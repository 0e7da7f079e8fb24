#include "view/cache/HandWritingDataManager.h"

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
           database.isTableExit(newString("HandWritingInfoTab"));
}

std::string getValueByIndex(const ArrayList& rows, int row, int column) {
    return textOf(rows.at<ArrayList*>(row)->at<Object*>(column));
}

}  // namespace

HandWritingDataManager& HandWritingDataManager::getInstance() {
    static HandWritingDataManager manager;
    return manager;
}

std::string HandWritingDataManager::pathOfFolder(const std::string& folderName) {
    return Utils::isSingleName(folderName) ? Utils::rootPath() + "/data/handwriting/" + folderName : "";
}

HandWritingDataManager::Record HandWritingDataManager::recordOf(const std::string& folderName) {
    DataBase database;
    if (!openTable(database)) return {};
    const JRef<ArrayList*> rows = database.executeQuery(
        "select filename, type from HandWritingInfoTab where foldername = ?", {folderName});
    if (rows->length() < 2) return {};  // the last row names the columns
    return {getValueByIndex(*rows, 0, 0), getValueByIndex(*rows, 0, 1) == "1"};
}

bool HandWritingDataManager::store(const std::string& folderName, const Record& record) {
    DataBase database;
    if (!openTable(database)) {
        database.executeUpdate(
            "create table HandWritingInfoTab(uid INTEGER primary key autoincrement,foldername nvarchar(100),"
            "filename nvarchar(100),updatetime nvarchar(50),updateSecond INTEGER,type INTEGER)");
    }
    // Closing the database takes back what wasn't committed.
    return database.beginTransaction() &&
           database.executeUpdate("delete from HandWritingInfoTab where foldername = ?", {folderName}) &&
           database.executeUpdate(
               "insert into HandWritingInfoTab(foldername,filename,updatetime,updateSecond,type) "
               "values(?,?,?,?,?)",
               {folderName, record.fullImagePath, Utils::getFileNameByCurrentTime(false), now(),
                int(record.isDoodle)}) &&
           database.commitTransaction();
}

void HandWritingDataManager::clearCacheForDays(const std::string& openFolder) {
    DataBase database;
    if (!openTable(database)) return;
    const int days = Global::getGlobal()->getOaSetInfo()->savecacheDays_->parseToInt(DefaultDays);
    const JRef<ArrayList*> rows = database.executeQuery(
        "select uid, foldername, filename from HandWritingInfoTab where updateSecond < ? and foldername <> ?",
        {now() - days * SecondsOfDay, openFolder});
    if (rows->length() < 2) return;
    const std::vector<std::string> unsent = BackgroundTask::pathsOfOpenJobs();
    for (int row = 0; row < rows->length() - 1; ++row) {
        if (std::ranges::count(unsent, getValueByIndex(*rows, row, 2)) > 0) continue;
        database.executeUpdate("delete from HandWritingInfoTab where uid = ?",
                               {getValueByIndex(*rows, row, 0)});
        const std::string name = getValueByIndex(*rows, row, 1), folder = pathOfFolder(name);
        if (!folder.empty() && recordOf(name).fullImagePath.empty()) Utils::deleteFolder(folder.c_str());
    }
}
