// The background jobs that scripts have handed over, as rows of the table "BgServiceTab" in the system
// database: what is to be sent outlives the client. The database is open only during an operation.
#pragma once

#include <mutex>
#include <vector>

#include "conn/background/BgServiceStatus.h"
#include "os/db/DataBase.h"

class BackgroundTaskDBManager {
  public:
    using Jobs = std::vector<JRef<BgServiceStatus*>>;

    static BackgroundTaskDBManager* getInstance();
    static void releaseInstance();

    bool createDB();
    /// Begun and ended now, without a result text. False when the job couldn't be kept.
    bool addBackgroundTask(const BgServiceStatus& job);
    /// Status, result, result text and end time.
    bool updateBackgroundTask(const BgServiceStatus& job);
    /// True also when there was no such job.
    bool removeBackgroundTask(int requestId);
    /// None when there is no such job.
    JRef<BgServiceStatus*> getBackgroundTask(int requestId);
    /// The newest first.
    Jobs getAllBackgroundTasks();
    /// -1 without jobs.
    int getCurrentMaxRequestId();
    /// The table goes too, until the store is made anew.
    bool deleteAllBackgroundTasks();

  private:
    BackgroundTaskDBManager() { createDB(); }
    bool update(const char* statement, const SqlValues& values = {});
    Jobs select(const std::string& ending, const SqlValues& values = {});

    std::mutex lock_;
};
