#include "view/usage/UsageDatabase.h"

#include <algorithm>

#include "os/base/Logger.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSUserDefaults.h"

const UsageLog UsageLog::customlog{
    "customlog",
    "CUSTOM_VERSION",
    {"appkey", "eventtime", "eventid", "activity", "eventlable", "appversion", "deviceid", "clientversion"}};
const UsageLog UsageLog::errorlog{
    "errorlog",
    "ERROR_VERSION",
    {"appkey", "logtime", "activity", "stacktrace", "appversion", "deviceid", "clientversion"}};
const UsageLog UsageLog::normallog{"normallog",
                                   "NORMAL_VERSION",
                                   {"appkey", "startmillis", "endmillis", "activity", "sessionid",
                                    "appversion", "deviceid", "clientversion"}};

static constexpr char SchemaVersion[] = "1.0.0";

std::string UsageDatabase::folder() {
    return NSFileManager::documentsFolder() + "/quorvelagentdb";
}

bool UsageDatabase::databaseInitWithContentOfFile(const std::string& name) {
    const std::string copy = folder() + "/" + name;
    if (NSFileManager::fileExistsAtPath(copy)) return true;
    const auto shipped = NSBundle::mainBundle().pathForResource(name);
    return shipped && NSFileManager::createFolder(folder()) && NSFileManager::copyItem(*shipped, copy);
}

UsageDatabase::UsageDatabase() {
    if (!database_.openOwnFile(folder() + "/quorvelagent.db", true)) return;
    // Rows are written while the user waits. So they outlive a kill without a wait for the disk.
    query("PRAGMA journal_mode=WAL");
    run("PRAGMA synchronous=NORMAL");
    NSUserDefaults& defaults = NSUserDefaults::standardUserDefaults();
    bool good = run("CREATE TABLE IF NOT EXISTS appidtable (appid TEXT)");
    for (const UsageLog* log : UsageLog::all) {
        const std::string table = log->name, version = defaults.stringForKey(log->versionKey);
        if (!version.empty() && version != SchemaVersion) good = good && run("DROP TABLE IF EXISTS " + table);
        std::string columns;
        for (const std::string& column : log->columns)
            columns += (columns.empty() ? "" : ", ") + column + " TEXT";
        good = good && run("CREATE TABLE IF NOT EXISTS " + table + " (" + columns + ")");
        if (good && version != SchemaVersion) defaults.setObject(SchemaVersion, log->versionKey);
    }
    if (good) return;
    KEST_LOG(LogError, "Database execSql failed!");
    database_.close();
}

bool UsageDatabase::run(const std::string& sql, const SqlValues& values) {
    return database_.executeUpdate(sql.c_str(), values);
}

std::vector<UsageRow> UsageDatabase::query(const std::string& sql, const SqlValues& values) {
    const JRef<ArrayList*> result = database_.executeQuery(sql.c_str(), values);
    const ArrayList* names = result->at<ArrayList*>(result->length() - 1);
    std::vector<UsageRow> rows;
    for (int i = 0; i < result->length() - 1; ++i) {
        UsageRow& row = rows.emplace_back();
        for (int k = 0; k < names->length(); ++k)
            row[names->at<ByteStream*>(k)->c_str()] = result->at<ArrayList*>(i)->at<ByteStream*>(k)->c_str();
    }
    return rows;
}

std::optional<UsageEntry> UsageDatabase::saveInfo(const UsageLog& log, const UsageRow& row) {
    std::string places;
    SqlValues values;
    for (const std::string& column : log.columns) {
        places += places.empty() ? "?" : ", ?";
        values.push_back(row.contains(column) ? SqlValue(row.at(column)) : SqlValue(nullptr));
    }
    if (!run("INSERT INTO " + std::string(log.name) + " VALUES (" + places + ")", values)) return {};
    auto last = query("SELECT last_insert_rowid() AS id");
    return UsageEntry{&log, last.empty() ? 0 : std::atoll(last[0]["id"].c_str()), row};
}

std::vector<UsageEntry> UsageDatabase::entriesOf(const UsageLog& log, const std::string& condition,
                                                 const SqlValues& values) {
    std::vector<UsageEntry> entries;
    for (UsageRow& row : query("SELECT rowid AS id, * FROM " + std::string(log.name) + condition, values)) {
        const int64_t id = std::atoll(row["id"].c_str());
        for (const char* column : {"id", "deviceid", "clientversion"}) row.erase(column);
        entries.push_back({&log, id, std::move(row)});
    }
    return entries;
}

std::vector<UsageEntry> UsageDatabase::getLogByAppid(const std::string& appKey) {
    std::vector<UsageEntry> entries;
    for (const UsageLog* log : UsageLog::all)
        std::ranges::move(entriesOf(*log, " WHERE appkey = ?", {appKey}), std::back_inserter(entries));
    return entries;
}

void UsageDatabase::deleteInfo(const UsageLog& log) {
    run("DELETE FROM " + std::string(log.name));
}

/// By the time too, as the id of a row that has gone meanwhile is given to a new one.
void UsageDatabase::deleteInfo(const std::vector<UsageEntry>& entries) {
    database_.beginTransaction();
    for (const auto& [log, id, row] : entries)
        run("DELETE FROM " + std::string(log->name) + " WHERE rowid = ? AND ifnull(" + log->timeColumn() +
                ", '') = ?",
            {id, row.at(log->timeColumn())});
    database_.commitTransaction();
}

void UsageDatabase::deleteInfoWithTime(const UsageLog& log, const std::string& time) {
    run("DELETE FROM " + std::string(log.name) + " WHERE " + log.timeColumn() + " = ?", {time});
}

void UsageDatabase::recordAppid(const std::string& appId) {
    if (!isRecorded(appId)) run("INSERT INTO appidtable (appid) VALUES (?)", {appId});
}

std::vector<std::string> UsageDatabase::getAllAppid() {
    std::vector<std::string> ids;
    for (UsageRow& row : query("SELECT appid FROM appidtable")) ids.push_back(row["appid"]);
    return ids;
}

bool UsageDatabase::isRecorded(const std::string& appId) {
    return std::ranges::count(getAllAppid(), appId) > 0;
}

void UsageDatabase::cleanAppid(const std::string& appId) {
    if (getLogByAppid(appId).empty()) run("DELETE FROM appidtable WHERE appid = ?", {appId});
}

void UsageDatabase::cleanAppid() {
    run("DELETE FROM appidtable");
}
