// The databases that the client keeps open, each by its name: the file NAME.db3 in data/db below the storage
// root. "system" holds the client's own tables and stays open; the other names are ids of apps.
#pragma once

#include <map>
#include <string>

#include "os/db/DataBase.h"

class DatabaseManager {
  public:
    static DatabaseManager* getInstance();
    static void releaseInstance();

    /// Opens the database and makes its file when it is missing. Answers it also when that failed: it is
    /// closed then, and every statement fails. Null for a name that is no plain file name.
    DataBase* openDataBase(const JRef<String*>& name);
    /// It stays known, closed.
    void closeDataBase(const JRef<String*>& name);
    /// Leaves an empty, closed database. Both refuse the client's own one: an app may bear any name.
    void createSysDataBase(const JRef<String*>& name);
    void deleteSysDataBase(const JRef<String*>& name);
    /// Open or closed; null for an unknown name.
    DataBase* getAppDb(const JRef<String*>& name) const;
    bool isContainsDb(const DataBase* database) const;

    // ---- The system database. Results are those of DataBase: the last row names the columns.
    JRef<ArrayList*> executeQuery(const JRef<String*>& sql, const SqlValues& values = {});
    bool executeUpdate(const JRef<String*>& sql, const SqlValues& values = {});
    bool isTableExit(const JRef<String*>& table);
    bool beginTransaction();
    bool commitTransaction();

    /// The name of a CacheTableType, empty for other numbers.
    static JRef<String*> getTableNameByType(int type);
    /// None when the row is missing or too short.
    static JRef<String*> getValueByIndex(const JRef<ArrayList*>& row, int index);

  private:
    DatabaseManager() = default;
    DataBase& system();

    std::map<std::string, JRef<DataBase*>> databases_;
};
