#include "view/cache/HandWritingDataManager.h"

#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "view/cache/CaptureTable.h"

namespace {

constexpr char TableName[] = "HandWritingInfoTab";

HandWritingDataManager::Record recordIn(CaptureTable& table, const std::string& folderName) {
    const auto rows =
        table.query("select filename, type from HandWritingInfoTab where foldername = ?", {folderName});
    return rows.empty() ? HandWritingDataManager::Record()
                        : HandWritingDataManager::Record{rows[0][0], rows[0][1] == "1"};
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
    CaptureTable table(TableName);
    return recordIn(table, folderName);
}

bool HandWritingDataManager::store(const std::string& folderName, const Record& record) {
    CaptureTable table(TableName);
    return table.beginWriting(
               "create table HandWritingInfoTab(uid INTEGER primary key autoincrement,foldername "
               "nvarchar(100),"
               "filename nvarchar(100),updatetime nvarchar(50),updateSecond INTEGER,type INTEGER)") &&
           table.update("delete from HandWritingInfoTab where foldername = ?", {folderName}) &&
           table.update(
               "insert into HandWritingInfoTab(foldername,filename,updatetime,updateSecond,type) "
               "values(?,?,?,?,?)",
               {folderName, record.fullImagePath, Utils::getFileNameByCurrentTime(false), CaptureTable::now(),
                int(record.isDoodle)}) &&
           table.commit();
}

void HandWritingDataManager::clearCacheForDays(const std::set<std::string>& inUse) {
    CaptureTable table(TableName);
    const auto stale = table.query("select uid, foldername from HandWritingInfoTab where updateSecond < ?",
                                   {CaptureTable::staleBefore()});
    if (stale.empty() || !table.begin()) return;
    for (const auto& row : stale) {
        if (inUse.contains(row[1])) continue;
        table.update("delete from HandWritingInfoTab where uid = ?", {row[0]});
        const std::string folder = pathOfFolder(row[1]);
        if (!folder.empty() && recordIn(table, row[1]).fullImagePath.empty())
            Utils::deleteFolder(folder.c_str());
    }
    table.commit();
}
