#include "conn/background/BackgroundTaskDBManager.h"

#include <memory>

#include "conn/background/JobFiles.h"
#include "os/base/Texts.h"
#include "os/json/JsonNode.h"
#include "os/utils/Dates.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"

namespace {

constexpr char File[] = "system.db3";
/// Of all jobs that there are, and of those that were removed.
constexpr char HighestNumber[] =
    "select max(coalesce((select max(id) from BgServiceTab), -1), "
    "coalesce((select highest from BgServiceNumberTab), -1))";
std::unique_ptr<BackgroundTaskDBManager> instance;

bool isOnlyWifi(const JRef<String*>& parameter) {
    const auto description = JsonNode::parse(parameter->str());
    return description && newString(description->textOf("isOnlyWifi"))->equalsIgnoreCase("true");
}

JRef<BgServiceStatus*> jobOf(const ArrayList& row) {
    const auto text = [&row](int column) { return row.at<ByteStream*>(column)->toString(); };
    const auto number = [&text](int column) { return Utils::parseToInt(text(column), -1); };
    const JRef<BgServiceStatus*> job = new BgServiceStatus();
    job->requestId = number(0);
    job->jobName = text(1);
    job->type = number(2);
    job->parameter = text(3);
    job->status = number(4);
    job->startTime = text(5);
    job->endTime = text(6);
    job->result = number(7);
    job->resultText = text(8);
    job->state = JobState(number(9));
    job->formSubmitId = text(10);
    job->isOnlyWifi = isOnlyWifi(job->parameter);
    return job;
}

/// What the one number of earlier releases meant. "-1" stood for waiting, and for what a server may have
/// said.
JobState stateOfOlder(const BgServiceStatus& job) {
    if (job.result == BgServiceStatus::Succeeded) return JobState::Arrived;
    if (job.result == BgServiceStatus::Failed) return JobState::Waiting;
    if (job.result != BgServiceStatus::Waiting || !isEmpty(job.resultText)) return JobState::Refused;
    // A try has written the form's body, and put down its end.
    char number[16];
    snprintf(number, sizeof number, "%08d", job.requestId);
    const std::string body =
        Utils::rootPath() + "/data/formsubmit/" + job.formSubmitId->str() + number + ".data";
    return NSFileManager::fileExistsAtPath(body) && job.startTime->equals(job.endTime)
               ? JobState::PerhapsArrived
               : JobState::Waiting;
}

}  // namespace

BackgroundTaskDBManager* BackgroundTaskDBManager::getInstance() {
    if (!instance) instance.reset(new BackgroundTaskDBManager());
    return instance.get();
}

void BackgroundTaskDBManager::releaseInstance() {
    instance.reset();
}

BackgroundTaskDBManager::BackgroundTaskDBManager() {
    createDB();
    takeOverOlderJobs();
    // Jobs that have arrived stay until somebody removes them, and each new one looks through all.
    for (const char* index : {"BgServiceTab_by_id on BgServiceTab (id)",
                              "BgServiceTab_by_formsubmitid on BgServiceTab (formsubmitid)",
                              "BgServiceTab_open on BgServiceTab (id) where state not in (2, 3)"})
        update((std::string("create index if not exists ") + index).c_str());
    removeForgottenFiles();
}

/// Their files lie where pages and cleaners reach them.
void BackgroundTaskDBManager::takeOverOlderJobs() {
    const bool isPresent = [this] {
        const std::lock_guard guard(lock_);
        DataBase database;
        return database.open(newString(File), true) &&
               database.execScalar(newString(
                   "select count(*) from pragma_table_info('BgServiceTab') where name = 'formsubmitid';"));
    }();
    if (!isPresent) {
        update("alter table BgServiceTab add column state integer;");
        if (!update("alter table BgServiceTab add column formsubmitid TEXT;")) return;
    }
    for (const JRef<BgServiceStatus*>& job : select("where state is null;")) {
        const JRef<BackgroundTaskItem*> item = BackgroundTaskItem::initWithHttpParameterJson(job->parameter);
        if (item) item->requestId = job->requestId;
        if (item) job->formSubmitId = item->formSubmitId->toString();
        job->state = stateOfOlder(*job);
        if (item && job->isOpen() && !JobFiles::take(*item, job->parameter)) continue;
        update("update BgServiceTab set state = ?, formsubmitid = ? where id = ?;",
               {int(job->state), job->formSubmitId, job->requestId});
    }
}

/// The client was killed before it could remove them with their job.
void BackgroundTaskDBManager::removeForgottenFiles() {
    // The newest is always among them: none means that the list can't be read.
    const Jobs jobs = select("where state not in (2, 3) or id = (select max(id) from BgServiceTab);");
    std::set<int> kept;
    for (const JRef<BgServiceStatus*>& job : jobs)
        if (job->isOpen()) kept.insert(job->requestId);
    if (!jobs.empty()) JobFiles::removeAllBut(kept);
}

bool BackgroundTaskDBManager::update(const char* statement, const SqlValues& values) {
    const std::lock_guard guard(lock_);
    DataBase database;
    return database.open(newString(File), true) && database.executeUpdate(statement, values);
}

BackgroundTaskDBManager::Jobs BackgroundTaskDBManager::select(const std::string& ending,
                                                              const SqlValues& values) {
    storeUnsaved();
    const std::lock_guard guard(lock_);
    DataBase database;
    if (!database.open(newString(File), true)) return {};
    const JRef<ArrayList*> rows = database.executeQuery(
        newString("select id, name, type, parameter, taskstatus, starttime, endtime, taskresult, resultText, "
                  "state, formsubmitid from BgServiceTab " +
                  ending),
        values);
    Jobs jobs;
    for (int i = 0; i < rows->length() - 1; ++i) {  // the last row names the columns
        const JRef<BgServiceStatus*> job = jobOf(*rows->at<ArrayList*>(i));
        if (const auto unsaved = unsaved_.find(job->requestId); unsaved != unsaved_.end()) {
            const BgServiceStatus& now = unsaved->second;
            job->state = now.state;
            job->result = now.result;
            job->resultText = now.resultText;
            job->endTime = now.endTime;
        }
        jobs.push_back(job);
    }
    return jobs;
}

bool BackgroundTaskDBManager::createDB() {
    if (!update("create table if not exists BgServiceNumberTab (highest integer);")) return false;
    return update(
        "create table if not exists BgServiceTab (id integer, name TEXT, type integer, parameter TEXT, "
        "taskstatus integer, starttime TEXT, endtime TEXT, taskresult integer, resultText TEXT, "
        "state integer, formsubmitid TEXT);");
}

bool BackgroundTaskDBManager::addBackgroundTask(const BgServiceStatus& job) {
    const JRef<String*> now = Utils::gettimestring()->substring(0, 19);
    return update(
        "insert into BgServiceTab(id, name, type, parameter, taskstatus, starttime, endtime, taskresult, "
        "resultText, state, formsubmitid) values(?,?,0,?,?,?,?,?,'',?,?);",
        {job.requestId, job.jobName, job.parameter, job.status, now, now, job.result, int(job.state),
         job.formSubmitId});
}

bool BackgroundTaskDBManager::updateBackgroundTask(const BgServiceStatus& job) {
    unsaved_.insert_or_assign(job.requestId, job);
    storeUnsaved();
    return !unsaved_.contains(job.requestId);
}

void BackgroundTaskDBManager::storeUnsaved() {
    std::erase_if(unsaved_, [this](const auto& each) {
        const BgServiceStatus& job = each.second;
        return update(
            "update BgServiceTab set taskstatus = ?, taskresult = ?, resultText = ?, endtime = ?, state = ? "
            "where id = ?;",
            {job.status, job.result, cText(job.resultText), cText(job.endTime), int(job.state),
             job.requestId});
    });
}

bool BackgroundTaskDBManager::markUnderWay(int requestId) {
    storeUnsaved();
    return update("update BgServiceTab set state = ? where id = ?;",
                  {int(JobState::PerhapsArrived), requestId});
}

bool BackgroundTaskDBManager::removeBackgroundTask(int requestId) {
    // Pages keep the numbers of their jobs, and don't know what the user takes off the list.
    const std::string keepNumber =
        "replace into BgServiceNumberTab(rowid, highest) select 1, (" + std::string(HighestNumber) + ");";
    if (!update(keepNumber.c_str()) || !update("delete from BgServiceTab where id = ?;", {requestId}))
        return false;
    unsaved_.erase(requestId);
    return true;
}

JRef<BgServiceStatus*> BackgroundTaskDBManager::getBackgroundTask(int requestId) {
    const Jobs jobs = select("where id = ? limit 1;", {requestId});
    return jobs.empty() ? nullptr : jobs.front();
}

BackgroundTaskDBManager::Jobs BackgroundTaskDBManager::getAllBackgroundTasks() {
    return select("order by id desc;");
}

BackgroundTaskDBManager::Jobs BackgroundTaskDBManager::openJobs() {
    // With the plus SQLite finds the open ones by their index and sorts them. Else it would read all jobs.
    Jobs jobs = select("where state not in (2, 3) order by +rowid;");
    std::erase_if(jobs, [](const auto& job) { return !job->isOpen(); });  // what the disk doesn't know yet
    return jobs;
}

BackgroundTaskDBManager::Jobs BackgroundTaskDBManager::openJobsOf(const JRef<String*>& formSubmitId) {
    Jobs jobs = select("where formsubmitid = ?;", {formSubmitId});
    std::erase_if(jobs, [](const auto& job) { return !job->isOpen(); });
    return jobs;
}

bool BackgroundTaskDBManager::putLast(int requestId) {
    return update("update BgServiceTab set rowid = (select max(rowid) + 1 from BgServiceTab) where id = ?;",
                  {requestId});
}

int BackgroundTaskDBManager::getCurrentMaxRequestId() {
    const std::lock_guard guard(lock_);
    DataBase database;
    if (!database.open(newString(File), true)) return -1;
    const JRef<ArrayList*> rows = database.executeQuery(HighestNumber);
    return rows->length() > 1 ? NSString::intValue(textOf(rows->at<ArrayList*>(0)->at<Object*>(0))) : -1;
}

bool BackgroundTaskDBManager::deleteAllBackgroundTasks() {
    return update("DROP TABLE BgServiceTab");
}
