// A table of system.db3 whose rows know the files that the user has captured, and when. It is open while this
// object lives; a transaction that wasn't committed by then is taken back.
#pragma once

#include <string>
#include <vector>

#include "os/db/DataBase.h"

class CaptureTable {
  public:
    using Rows = std::vector<std::vector<std::string>>;

    explicit CaptureTable(const char* name);

    /// Makes the table when it isn't there, and begins a transaction.
    bool beginWriting(const char* createStatement);
    bool begin() { return exists_ && database_.beginTransaction(); }
    bool commit() { return database_.commitTransaction(); }
    /// Without the table these find nothing and fail.
    Rows query(const char* sql, const SqlValues& values);
    bool update(const char* sql, const SqlValues& values);

    /// As the column updateSecond counts.
    static int64_t now();
    /// What was written before this is older than caches may get.
    static int64_t staleBefore();

  private:
    DataBase database_;
    bool exists_;
};
