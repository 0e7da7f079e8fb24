// Functions of "util" that hand forms to the background, tell how they stand and show their list.
#include "conn/background/BackgroundTask.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "conn/background/JobFiles.h"
#include "event/Alerts.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/js/util/UtilTables.h"
#include "os/base/Logger.h"
#include "os/net/Address.h"
#include "os/utils/Apps.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/screens/UINavigationController.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr char NoJob[] = "-1";

BackgroundTaskDBManager& store() {
    return *BackgroundTaskDBManager::getInstance();
}

/// Such a job is kept all the same, as ever.
void noteFaults(const BackgroundTaskItem& job) {
    if (!webAddress(job.requestHeaders->get("url")))
        noteScriptFault("This job is never sent: its \"url\" is no web address");
    const ArrayList& fields = *job.dataList;
    bool isNamed = !fields.isEmpty();
    for (int i = 0; i < fields.length(); ++i) {
        const DirectFormSubmitInfo& field = *fields.at<DirectFormSubmitInfo*>(i);
        isNamed = isNamed && !isEmpty(field.name);
        noteWrongValue(field);
    }
    if (!isNamed)
        noteScriptFault(
            "A job's \"data\" is a list of fields: [{type: \"0\", name: \"shelf\", value: \"A-17\"}]");
}

/// The job's number as a text.
ScriptValue addFormSubmitJob(ScriptCall& call) {
    if (call[0].isUndefined() || call[0].isNull()) return {};
    const JRef<String*> description = call[0].json();
    const JRef<BackgroundTaskItem*> job = BackgroundTaskItem::initWithHttpParameterJson(description);
    if (!job) return {};
    noteFaults(*job);
    BackgroundTask& uploader = *BackgroundTask::backgroundTaskInstance();
    job->requestId = uploader.createHTTPRequestID();
    job->isOfDemo = call.page() && Utils::isDemoApp(call.page()->appId).value_or(false);
    if (DirectFormSubmitInfo::isFileAmong(*job->dataList)) HandedDocuments::keepChanged();
    const bool areFilesKept = JobFiles::take(*job, description);
    const bool isByTimer = call.script() && call.script()->start() == JScript::Start::Again;
    if (const std::optional<int> known = uploader.isProcessing(*job, JScript::runNumber(), isByTimer)) {
        JobFiles::remove(job->requestId);
        KEST_LOG(LogDebug, "didnot process to upload...%d", job->requestId);
        uploader.startProcessBackgroundTasks();  // the first one may have failed
        return std::to_string(*known);
    }
    BgServiceStatus status;
    status.formSubmitId = job->formSubmitId->toString();
    status.requestId = job->requestId;
    status.jobName = job->jobName;
    status.parameter = description;
    status.isOnlyWifi = job->isOnlyWifi;
    status.result = BgServiceStatus::Waiting;
    if (!areFilesKept || !store().addBackgroundTask(status)) {
        JobFiles::remove(job->requestId);
        Utils::showAlertTexts(AlertError, "common.tip", "capture.notsaved");  // to a page it looks as sent
        return NoJob;
    }
    uploader.processBackgroundTaskHTTPRequestInfo(job);
    NSNotificationCenter::defaultCenter().postSoon(BackgroundJobsChanged);
    return std::to_string(job->requestId);
}

/// For the language null and an empty text are 0 as well, and that is the first job.
std::optional<int> jobNumber(ScriptCall& call) {
    if (call[0].text()->str().find_first_of("0123456789") != std::string::npos) return strictInteger(call, 0);
    noteScriptFault("This is no job's number: use what addFormSubmitJob has answered");
    return std::nullopt;
}

ScriptValue removeJob(ScriptCall& call) {
    const std::optional<int> id = jobNumber(call);
    if (!id) return {};
    if (!store().getBackgroundTask(*id) || !BackgroundTask::backgroundTaskInstance()->removeJob(*id))
        return false;
    NSNotificationCenter::defaultCenter().postSoon(BackgroundJobsChanged);
    return true;
}

ScriptValue getJobStatus(ScriptCall& call) {
    const std::optional<int> id = jobNumber(call);
    if (!id) return {};
    const JRef<BgServiceStatus*> job = store().getBackgroundTask(*id);
    if (!job) return nullptr;
    BackgroundTask::backgroundTaskInstance()->addProgress(*job);
    return ScriptJson{job->getStatusJsonObjectWithBgServiceStatus().toString()->str()};
}

ScriptValue getJobInfo(ScriptCall& call) {
    const std::optional<int> id = jobNumber(call);
    if (!id) return {};
    const JRef<BgServiceStatus*> job = store().getBackgroundTask(*id);
    if (!job || isEmpty(job->parameter)) return nullptr;
    return ScriptJson{job->parameter->str()};
}

void showJobs() {
    const auto top = WinManagerModule::instance()->getTopViewControllerWithinAllChildsIncludeSelf();
    UINavigationController* navigation = top ? top->navigationController() : nullptr;
    const auto list = Screens::make(ScreenId::BackgroundJobs);
    if (navigation && list) navigation->pushViewController(list, true);
}

void openBgServiceManagerUI(HtmlPage& page, ScriptCall&) {
    Utils::showInFront(&page, showJobs);
}

}  // namespace

UtilTable jobFunctions() {
    return {
        {"addFormSubmitJob({url, queryUrl?, jobName?, isOnlyWifi?, data, requestHeader?}) -> text // the "
         "job's number, or '-1'; see [sending later](surprises.md#sending-later)",
         addFormSubmitJob},
        {"removeJob(number) -> boolean", removeJob},
        {"getJobStatus(number) -> {name, id, type, status, result, startTime, endTime, resultText} or null "
         "// result: -1 until it has been sent, 0 for a success, 1 when the last try has failed, or the "
         "server's own; resultText: the server's `resulttext`, which the user reads, too",
         getJobStatus},
        {"getJobInfo(number) -> object or null // what addFormSubmitJob got", getJobInfo},
        {"openBgServiceManagerUI() // shows the list of jobs", openBgServiceManagerUI},
    };
}
