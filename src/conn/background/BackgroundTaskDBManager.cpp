#include "conn/background/BackgroundTaskDBManager.h"

#include <memory>

#include "os/json/JsonNode.h"
#include "os/utils/Dates.h"
#include "os/utils/Text.h"

namespace {

constexpr char File[] = "system.db3";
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
    job->isOnlyWifi = isOnlyWifi(job->parameter);
    return job;
}

}  // namespace

BackgroundTaskDBManager* BackgroundTaskDBManager::getInstance() {
    if (!instance) instance.reset(new BackgroundTaskDBManager());
    return instance.get();
}

void BackgroundTaskDBManager::releaseInstance() {
    instance.reset();
}

bool BackgroundTaskDBManager::update(const char* statement, const SqlValues& values) {
    const std::lock_guard guard(lock_);
    DataBase database;
    return database.open(newString(File), true) && database.executeUpdate(statement, values);
}

BackgroundTaskDBManager::Jobs BackgroundTaskDBManager::select(const std::string& ending,
                                                              const SqlValues& values) {
    const std::lock_guard guard(lock_);
    DataBase database;
    if (!database.open(newString(File), true)) return {};
    const JRef<ArrayList*> rows = database.executeQuery(
        newString("select id, name, type, parameter, taskstatus, starttime, endtime, taskresult, resultText "
                  "from BgServiceTab " +
                  ending),
        values);
    Jobs jobs;
    for (int i = 0; i < rows->length() - 1; ++i)  // the last row names the columns
        jobs.push_back(jobOf(*rows->at<ArrayList*>(i)));
    return jobs;
}

bool BackgroundTaskDBManager::createDB() {
    return update(
        "create table if not exists BgServiceTab (id integer, name TEXT, type integer, parameter TEXT, "
        "taskstatus integer, starttime TEXT, endtime TEXT, taskresult integer, resultText TEXT);");
}

bool BackgroundTaskDBManager::addBackgroundTask(const BgServiceStatus& job) {
    const JRef<String*> now = Utils::gettimestring()->substring(0, 19);
    return update(
        "insert into BgServiceTab(id, name, type, parameter, taskstatus, starttime, endtime, taskresult, "
        "resultText) values(?,?,0,?,?,?,?,?,'');",
        {job.requestId, job.jobName, job.parameter, job.status, now, now, job.result});
}

bool BackgroundTaskDBManager::updateBackgroundTask(const BgServiceStatus& job) {
    return update(
        "update BgServiceTab set taskstatus = ?, taskresult = ?, resultText = ?, endtime = ? where id = ?;",
        {job.status, job.result, cText(job.resultText), cText(job.endTime), job.requestId});
}

bool BackgroundTaskDBManager::removeBackgroundTask(int requestId) {
    return update("delete from BgServiceTab where id = ?;", {requestId});
}

JRef<BgServiceStatus*> BackgroundTaskDBManager::getBackgroundTask(int requestId) {
    const Jobs jobs = select("where id = ? limit 1;", {requestId});
    return jobs.empty() ? nullptr : jobs.front();
}

BackgroundTaskDBManager::Jobs BackgroundTaskDBManager::getAllBackgroundTasks() {
    return select("order by id desc;");
}

int BackgroundTaskDBManager::getCurrentMaxRequestId() {
    const Jobs newest = select("order by id desc limit 1;");
    return newest.empty() ? -1 : newest.front()->requestId;
}

bool BackgroundTaskDBManager::deleteAllBackgroundTasks() {
    return update("DROP TABLE BgServiceTab");
}
