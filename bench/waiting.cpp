// What waits while its server is away.
//   jobs_ms           a start with 300 background jobs: until none of them is under way any more
//   jobs_growth       how many times as long as with 30 of them
//   positions_ms      the location task records 20,000 positions, one by one
//   positions_growth  how many times as long as 2,000 of them
#include <cstdio>
#include <cstdlib>

#include "PageBench.h"
#include "conn/background/BackgroundTask.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/RunLoop.h"
#include "view/device/location/LocationRecords.h"

namespace {
constexpr int Jobs = 300;
constexpr int Positions = 20'000;
constexpr double LongestWait = 60;  // seconds

double timeToTryJobs(int count) {
    BackgroundTaskDBManager& store = *BackgroundTaskDBManager::getInstance();
    store.deleteAllBackgroundTasks();
    store.createDB();
    for (int id = 0; id < count; ++id) {
        BgServiceStatus job;
        job.requestId = id;
        job.jobName = newString("job");
        job.result = BgServiceStatus::Waiting;
        job.parameter = newString(R"({"url":"http://127.0.0.1:1/upload","data":[{"name":"f","value":")" +
                                  std::to_string(id) + "\"}]}");
        if (!store.addBackgroundTask(job)) std::exit(1);
    }
    const double time = millisecondsOf([count] {
        BackgroundTask& uploads = *BackgroundTask::backgroundTaskInstance();
        uploads.startProcessBackgroundTasks();
        int id = 0;
        const auto isSomeUnderWay = [&] {
            while (id < count && !uploads.isInProcessQueue(id)) ++id;
            return id < count;
        };
        RunLoop::main().runWhile(isSomeUnderWay, LongestWait);
    });
    BackgroundTask::releaseBackgroundTaskInstance();
    return time;
}

double timeToRecordPositions(int count) {
    const PropertyList entry = LocationRecords::entryOf(CLLocation(), NSDate::date());
    const double time = millisecondsOf([&] {
        for (int i = 0; i < count; ++i) LocationRecords::append(entry);
    });
    if (LocationRecords::all().size() != static_cast<size_t>(count)) std::exit(1);
    LocationRecords::remove(LocationRecords::all());
    return time;
}
}  // namespace

int main() {
    std::string folder = NSFileManager::temporaryFolder() + "/kest-waiting-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    NSFileManager::setDocumentsFolder(folder);
    Global::getGlobal()->loadMobileInfo();
    DeviceRecord::current().network = DeviceNetwork::WiFi;
    timeToTryJobs(1);  // what the first request loads is there before
    const double fewJobs = timeToTryJobs(Jobs / 10), jobs = timeToTryJobs(Jobs);
    const double fewPositions = timeToRecordPositions(Positions / 10),
                 positions = timeToRecordPositions(Positions);
    std::printf(
        "{\"jobs\":%d,\"jobs_ms\":%.1f,\"jobs_growth\":%.1f,\"positions\":%d,\"positions_ms\":%.1f,"
        "\"positions_growth\":%.1f}\n",
        Jobs, jobs, jobs / fewJobs, Positions, positions, positions / fewPositions);
    NSFileManager::removeItem(folder);
}
