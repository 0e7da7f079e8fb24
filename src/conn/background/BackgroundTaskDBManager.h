// The background jobs that scripts have handed over, as rows of the table "BgServiceTab" in the system
// database: what is to be sent outlives the client. The database is open only during an operation.
#pragma once

#include <map>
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
    /// State, status, result, result text and end time. What a full disk can't take stays in memory until it
    /// can: nothing is sent again for that.
    bool updateBackgroundTask(const BgServiceStatus& job);
    /// True also when there was no such job.
    bool removeBackgroundTask(int requestId);
    /// None when there is no such job.
    JRef<BgServiceStatus*> getBackgroundTask(int requestId);
    /// The newest first.
    Jobs getAllBackgroundTasks();
    /// Those that are still to be sent, in their order.
    Jobs openJobs();
    Jobs openJobsOf(const JRef<String*>& formSubmitId);
    /// It is sent after the others.
    bool putLast(int requestId);
    /// Before anything of the job leaves the client: if that ends now, only the server knows.
    bool markUnderWay(int requestId);
    /// The highest that a job has ever had, also one that was removed; -1 before the first.
    int getCurrentMaxRequestId();
    /// The table goes too, until the store is made anew.
    bool deleteAllBackgroundTasks();

  private:
    BackgroundTaskDBManager();
    void takeOverOlderJobs();
    void removeForgottenFiles();
    bool update(const char* statement, const SqlValues& values = {});
    void storeUnsaved();
    Jobs select(const std::string& ending, const SqlValues& values = {});

    std::mutex lock_;
    std::map<int, BgServiceStatus> unsaved_;
};
