#include "view/device/location/PassiveLocateManager.h"

#include <algorithm>
#include <cmath>

#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/global/ResMng.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSNotificationCenter.h"
#include "view/device/location/LocationJournal.h"
#include "view/device/location/LocationRecords.h"

using LocationJournal::recordJournal;

namespace {

// Seconds.
constexpr double TimeForAFix = 120;
constexpr double ImmediatePoll = 5;
constexpr double OldestFix = 10;
constexpr double AgeAtStart = 600;

constexpr char ServiceIsOff[] = "GPS服务未开启,无法启动定位!";

PassiveLocateManager* instance = nullptr;

JRef<String*> configPath() {
    return Utils::getFilePath("data/sys/locationconfig.xml");
}

bool hasConfigFile() {
    return NSFileManager::fileSize(configPath()->str()).value_or(0) > 0;
}

/// From version 7 on a client stays alive in the background only while it asks for positions.
bool keepsUpdating() {
    return Utils::isCurrentVersionValid(7);
}

}  // namespace

PassiveLocateManager& PassiveLocateManager::sharedInstance() {
    if (!instance) instance = new PassiveLocateManager;
    return *instance;
}

void PassiveLocateManager::releaseInstance() {
    delete std::exchange(instance, nullptr);
}

void PassiveLocateManager::appRemoved(const JRef<String*>& appId) {
    const JRef<DomElement*> known = hasConfigFile() ? DomParser::parseXmlFile(configPath()) : nullptr;
    if (!known || !known->getAttribute(OwnerAttribute)->equalsIgnoreCase(appId)) return;
    LocationRecords::remove(LocationRecords::all());
    NSFileManager::removeItem(configPath()->str());
    // Later, as it may just be calling the app. Answers that are on their way to it begin nothing anew.
    RunLoop::main().post([] {
        releaseInstance();
        NSFileManager::removeItem(LocationJournal::folder());  // the journal names each position, too
    });
}

PassiveLocateManager::PassiveLocateManager()
    : lastLocationDate_(NSDate::date().dateByAddingTimeInterval(-AgeAtStart)) {
    locationManager_.setDelegate(this);
    initTask();
    NSNotificationCenter& notices = NSNotificationCenter::defaultCenter();
    notices.addObserver(this, UIApplicationDidEnterBackgroundNotification, [this](const NSNotification&) {
        endBackgroundTask();
        backgroundTask_ = UIApplication::sharedApplication().beginBackgroundTask(
            [] { KEST_LOG(LogDebug, "applicationD in Background"); });
    });
    notices.addObserver(this, UIApplicationDidBecomeActiveNotification,
                        [this](const NSNotification&) { endBackgroundTask(); });
    if (canLocate()) startLocationTask();
}

PassiveLocateManager::~PassiveLocateManager() {
    stopLocationTask();
    endBackgroundTask();
}

// ---- The configuration

void PassiveLocateManager::initTask() {
    if (hasConfigFile()) configDomElement_ = DomParser::parseXmlFile(configPath());
    if (!configDomElement_)
        configDomElement_ = DomParser::parseXmlText(ResMng::getXmlVal("locationtask", "xml"));
    if (!configDomElement_) return;
    gpsInfo_ = BackgroundGpsInfo::read(*configDomElement_);
    if (!configDomElement_->selectChildNode("gpstimeout"))
        configDomElement_->setAttribute("gpstimeout", "60");
    userId_ = configuredText(*configDomElement_, "userid");
    ecid_ = configuredText(*configDomElement_, "ecid");
}

bool PassiveLocateManager::updateLocationTask() {
    return configDomElement_->toXmlFile(configPath());
}

bool PassiveLocateManager::canLocate() const {
    // The files first: a client without a task shall not wait for the service at its start.
    if (!hasConfigFile() || gpsInfo_.querytaskUrl.empty() || gpsInfo_.confirmtaskUrl.empty() ||
        gpsInfo_.uploadurl.empty())
        return false;
    if (CLLocationManager::locationServicesEnabled()) return true;
    recordJournal(ServiceIsOff);
    return false;
}

// ---- The task

void PassiveLocateManager::startLocationTask() {
    if (std::exchange(isTaskRunning_, true)) return;
    if (!gpsInfo_.timefilter.empty()) {
        recordJournal("在任务设置的有效日期为" + gpsInfo_.timefilter + "每" +
                      std::to_string(gpsInfo_.gpsfrequence) + "分钟收集一次位置,每" +
                      std::to_string(gpsInfo_.reportfrequence) + "分钟上报一次位置");
    }
    receptionLocation();
    locTaskTimer_ = NSTimer::scheduledTimerWithTimeInterval(
        gpsInfo_.getReportfrequence(), this, [this](NSTimer&) { uploadLocationData(); }, true);
    locationTimer_ = NSTimer::scheduledTimerWithTimeInterval(
        gpsInfo_.getGpsfrequence(), this, [this](NSTimer&) { receptionLocation(); }, true);
}

void PassiveLocateManager::stopLocationTask() {
    if (!std::exchange(isTaskRunning_, false)) return;
    std::exchange(locTaskTimer_, nullptr)->invalidate();
    std::exchange(locationTimer_, nullptr)->invalidate();
}

void PassiveLocateManager::receptionLocation() {
    if (!gpsInfo_.isTaskEffective()) {
        if (onDemand_.empty()) locationManager_.stopUpdatingLocation();
        if (keepsUpdating()) {
            endBackgroundTask();
            recordJournal("定位任务到期，停止定位");
        } else if (!CLLocationManager::locationServicesEnabled()) {
            recordJournal(ServiceIsOff);
        }
        return;
    }
    // A task that is set anew doesn't put off the record that is due.
    if (!std::exchange(isCollecting_, true))
        RunLoop::main().callAfter(TimeForAFix, this, [this] {
            isCollecting_ = false;
            saveLocationAndLog();
        });
    if (restartUpdates()) recordJournal("开始收集位置信息!");
}

bool PassiveLocateManager::restartUpdates() {
    if (!CLLocationManager::locationServicesEnabled()) {
        recordJournal(ServiceIsOff);
        return false;
    }
    locationManager_.stopUpdatingLocation();
    locationManager_.startUpdatingLocation();
    isLocationRunning_ = true;
    return true;
}

void PassiveLocateManager::stopUpdatesOnOldSystem() {
    if (!keepsUpdating()) locationManager_.stopUpdatingLocation();
}

void PassiveLocateManager::endBackgroundTask() {
    if (backgroundTask_ == UIBackgroundTaskInvalid) return;
    UIApplication::sharedApplication().endBackgroundTask(
        std::exchange(backgroundTask_, UIBackgroundTaskInvalid));
}

// ---- Fixes

void PassiveLocateManager::didUpdateToLocation(const CLLocation& location) {
    if (std::trunc(std::abs(location.timestamp.timeIntervalSinceNow())) > OldestFix) return;
    stopUpdatesOnOldSystem();
    isLocationRunning_ = false;
    lastLocationDate_ = NSDate::date();
    locationValue_ = location;
}

void PassiveLocateManager::didFailWithError(CLError error) {
    if (std::exchange(isLocationRunning_, false)) stopUpdatesOnOldSystem();
    if (error != CLErrorDenied) return recordJournal("定位失败!");
    recordJournal("系统定位服务已关闭,停止被动定位任务!");
    stopLocationTask();
}

void PassiveLocateManager::immediateLocation(const std::string& taskId, CallBack callBack) {
    recordJournal("脚本调配立即定位并上报");
    const auto before = std::ranges::find(onDemand_, taskId, &OnDemand::taskId);
    // Who asks again each minute in a cellar would put his answer off for ever.
    const double timeLeft = before == onDemand_.end() ? TimeForAFix : before->timeLeft;
    if (before != onDemand_.end()) onDemand_.erase(before);
    onDemand_.push_back({taskId, std::move(callBack), timeLeft});
    if (isImmediateAwaited_) return;
    if (restartUpdates()) recordJournal("immediateLocation开始收集位置信息!");
    immediateUpdate();
}

/// Looks in a while whether the fix has come.
void PassiveLocateManager::immediateUpdate() {
    isImmediateAwaited_ = true;
    RunLoop::main().callAfter(ImmediatePoll, this, [this] {
        const bool isFound = !isLocationRunning_;
        std::vector<OnDemand> asked, waiting;
        for (OnDemand& each : onDemand_) {
            each.timeLeft -= ImmediatePoll;
            (isFound || each.timeLeft <= 0 ? asked : waiting).push_back(std::move(each));
        }
        onDemand_ = std::move(waiting);
        isImmediateAwaited_ = false;
        if (!onDemand_.empty()) immediateUpdate();
        if (asked.empty()) return;
        if (isFound) stopUpdatesOnOldSystem();
        const PropertyList entry = isFound ? recordLocationData() : saveLocationAndLog();
        for (const OnDemand& each : asked)
            if (each.told) uploadImmediateEntry(entry, each);
    });
}

// ---- Records

PropertyList PassiveLocateManager::saveLocationAndLog() {
    const bool hasTimedOut = isLocationRunning_;
    if (hasTimedOut && onDemand_.empty()) {
        isLocationRunning_ = false;
        stopUpdatesOnOldSystem();
    }
    if (locationValue_) {
        recordJournal("收集到位置信息!经度:" + degreesText(locationValue_->coordinate.longitude) +
                      " 纬度:" + degreesText(locationValue_->coordinate.latitude) +
                      " 成功定位时间:" + LocationJournal::timeText(locationValue_->measured));
    } else {
        recordJournal(hasTimedOut ? "定位超时!" : "定位失败!");
    }
    return recordLocationData();
}

PropertyList PassiveLocateManager::recordLocationData() {
    PropertyList entry = LocationRecords::entryOf(locationValue_.value_or(CLLocation()), lastLocationDate_);
    LocationRecords::append(entry);
    return entry;
}
