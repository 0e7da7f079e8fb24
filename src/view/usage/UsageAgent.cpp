#include "view/usage/UsageAgent.h"

#include <sys/utsname.h>

#include <cmath>
#include <cstdlib>

#include "os/base/Logger.h"
#include "os/net/Network.h"
#include "os/utils/Encodings.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/loop/NSTimer.h"
#include "platform/notices/Notifications.h"
#include "view/usage/UsagePostData.h"

namespace {

constexpr NSTimeInterval UploadInterval = 600;
constexpr char OwnRun[] = "APPAGENTING";

std::unique_ptr<UsageAgent> instance;

std::string machineName() {
    utsname system{};
    uname(&system);
    return system.machine;
}

std::string clientVersion() {
    return NSBundle::mainBundle().objectForInfoDictionaryKey("CFBundleVersion");
}

// Start times lie in the user defaults. Pages choose their own ids, so those are kept apart from all
// settings.
std::string pageMark(const std::string& appKey, const std::string& page) {
    return "usage page/" + appKey + "/" + page;
}

std::string runMark(const std::string& run) {
    return "usage run/" + run;
}

std::string millisecondsText(NSDate date) {
    return std::to_string(static_cast<int64_t>(date.timeIntervalSince1970() * 1000));
}

NSUserDefaults& marks() {
    return NSUserDefaults::standardUserDefaults();
}

}  // namespace

UsageAgent& UsageAgent::getInstance() {
    if (!instance) instance.reset(new UsageAgent());
    return *instance;
}

void UsageAgent::releaseInstance() {
    instance.reset();
}

UsageAgent::UsageAgent() {
    const auto uploadOnTime = [this](NSTimer&) {
        if (start_.policy == UsageReportPolicy::ByInterval) archiveClientData();
    };
    NSTimer::scheduledTimerWithTimeInterval(UploadInterval, this, uploadOnTime, true);
}

std::string UsageAgent::getCurrentTime() {
    return millisecondsText(NSDate::date());
}

void UsageAgent::startWithAppkey(const Start& start) {
    start_ = start;
    appstartData_ = Moment();
    sessionId_ = NSString::uppercase(
        Utils::md5(newString(std::to_string(RunLoop::main().date()) + machineName()))->c_str());
    if (isLogEnabled_) KEST_LOG(LogDebug, "Get Session ID = %s", sessionId_.c_str());
    Notifications::shared().registerForRemoteNotifications();
    startAppLog(OwnRun);
    database_.recordAppid(start.app.appKey);
    archiveClientData();
}

// ---- Pages, events, errors

void UsageAgent::startLogPageView(const std::string& page, const App& app) {
    start_.app = app;
    begin(pageMark(app.appKey, page), Moment());
}

void UsageAgent::endLogPageView(const std::string& page, const App& app) {
    start_.app = app;
    const std::string mark = pageMark(app.appKey, page);
    if (marks().stringForKey(mark).empty()) {
        if (isLogEnabled_) KEST_LOG(LogDebug, "Page Start time not found. pagename = %s", page.c_str());
        return;
    }
    record(UsageLog::normallog, interval(mark, page), start_.policy == UsageReportPolicy::RealTime);
    marks().removeObjectForKey(mark);
}

void UsageAgent::onEvent(const std::string& eventId, const std::string& label, const App& app,
                         const std::string& page) {
    start_.app = app;
    record(UsageLog::customlog,
           {{"eventtime", getCurrentTime()},
            {"eventid", eventId},
            {"activity", page},
            {"eventlable", label},
            {"clientversion", ""}},
           start_.policy == UsageReportPolicy::RealTime);
}

void UsageAgent::saveErrorLog(const std::string& message) {
    record(UsageLog::errorlog,
           {{"logtime", getCurrentTime()},
            {"activity", NSBundle::mainBundle().bundleIdentifier()},
            {"stacktrace", message},
            {"appversion", clientVersion()}},
           false);
}

void UsageAgent::begin(const std::string& mark, const Moment& moment) {
    marks().setObject(millisecondsText(moment.date()), mark);
    begun_.insert_or_assign(mark, moment);
}

/// It lasts as long as it did, also when the clock has been set meanwhile.
UsageRow UsageAgent::interval(const std::string& mark, const std::string& activity) const {
    const std::string start = marks().stringForKey(mark);
    const auto begun = begun_.find(mark);
    const std::string end =
        begun == begun_.end()
            ? getCurrentTime()
            : std::to_string(std::atoll(start.c_str()) + std::llround(begun->second.ago() * 1000));
    return {{"startmillis", start}, {"endmillis", end}, {"activity", activity}, {"sessionid", sessionId_}};
}

void UsageAgent::record(const UsageLog& log, UsageRow row, bool sendsAtOnce) {
    row.insert(
        {{"appkey", start_.app.appKey}, {"appversion", start_.app.appversion}, {"deviceid", machineName()}});
    database_.recordAppid(start_.app.appKey);
    const auto entry = database_.saveInfo(log, row);
    if (sendsAtOnce) post({entry.value_or(UsageEntry{&log, 0, row})}, false);
}

// ---- Runs

void UsageAgent::startAppLog(const std::string& run) {
    begin(runMark(run), appstartData_.value_or(Moment()));
}

void UsageAgent::stopAppLog(const std::string& run, const std::string& exited) {
    const std::string since = marks().stringForKey(runMark(run));
    if (since.empty()) return;
    if (exited == "0" || exited == "1") record(UsageLog::normallog, interval(runMark(run), ""), false);
    if (exited == "0") marks().removeObjectForKey(runMark(run));
    if (exited == "2") database_.deleteInfoWithTime(UsageLog::normallog, since);
}

void UsageAgent::stopApp() {
    stopAppLog(OwnRun, "0");
}

// ---- Uploads

/// The logs of other apps wait until those start.
void UsageAgent::archiveClientData() {
    if (!database_.isRecorded(start_.app.appKey)) return;
    auto entries = database_.getLogByAppid(start_.app.appKey);
    std::erase_if(entries, [this](const UsageEntry& entry) {
        return underWay_.contains({entry.log, entry.id});
    });
    post(std::move(entries), true);
}

void UsageAgent::post(std::vector<UsageEntry> entries, bool wereStored) {
    for (const UsageEntry& entry : entries) underWay_.insert({entry.log, entry.id});
    const UsagePostData upload{start_.serverURL, getDeviceInfo(), entries, wereStored};
    upload.postDataLogs(this, [this, entries = std::move(entries), wereStored,
                               appKey = start_.app.appKey](const UsageDataStatus& status) {
        for (const UsageEntry& entry : entries) underWay_.erase({entry.log, entry.id});
        KEST_LOG(LogDebug, "UpLoading data is %s: %s", status.isSuccess() ? "success" : "failed",
                 appKey.c_str());
        if (!status.isSuccess()) return;
        database_.deleteInfo(entries);
        if (wereStored) database_.cleanAppid(appKey);
    });
}

UsageTerminalInfo UsageAgent::getDeviceInfo() const {
    const DeviceRecord& device = DeviceRecord::current();
    return {.appecid = start_.ecid,
            .appkey = start_.app.appKey,
            .sdkversion = device.systemVersion,
            .appversion = start_.app.appversion,
            .deviceid = start_.esn,
            .mnc = device.mobileNetworkCode,
            .mcc = device.mobileCountryCode,
            .network = Utils::getConnectionType() == ConnectionWifi ? "WIFI" : "2G/3G",
            .clientversion = clientVersion(),
            .lastEnterTime = start_.lastEnterTime};
}
