// The usage logs that wait for their upload, in a database beside the storage root. One that can't be opened
// writes and reads nothing. Main thread.
#pragma once

#include <optional>

#include "os/db/DataBase.h"
#include "view/usage/UsageRecords.h"

class UsageDatabase {
  public:
    /// Logs of another schema version are dropped.
    UsageDatabase();
    static std::string folder();
    /// Copies the bundle's file of that name into the folder, unless one is there. False when none is then.
    static bool databaseInitWithContentOfFile(const std::string& name);

    /// Columns that the row lacks are NULL.
    std::optional<UsageEntry> saveInfo(const UsageLog& log, const UsageRow& row);
    /// Of all three logs, each in its order; without "deviceid" and "clientversion".
    std::vector<UsageEntry> getLogByAppid(const std::string& appKey);
    /// The rows of all apps, in the same form.
    std::vector<UsageEntry> loadInfo(const UsageLog& log) { return entriesOf(log); }
    void deleteInfo(const UsageLog& log);
    void deleteInfo(const std::vector<UsageEntry>& entries);
    void deleteInfoWithTime(const UsageLog& log, const std::string& time);

    // ---- the apps whose logs wait
    void recordAppid(const std::string& appId);
    std::vector<std::string> getAllAppid();
    bool isRecorded(const std::string& appId);
    /// Unless it still has rows.
    void cleanAppid(const std::string& appId);
    /// All of them.
    void cleanAppid();

  private:
    std::vector<UsageEntry> entriesOf(const UsageLog& log, const std::string& condition = {},
                                      const SqlValues& values = {});
    std::vector<UsageRow> query(const std::string& sql, const SqlValues& values = {});
    bool run(const std::string& sql, const SqlValues& values = {});

    DataBase database_{DataBase::Soon};
};
