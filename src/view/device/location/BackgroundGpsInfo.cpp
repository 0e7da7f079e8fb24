#include "view/device/location/BackgroundGpsInfo.h"

#include <algorithm>
#include <sstream>

#include "os/base/Texts.h"
#include "os/json/JsonMembers.h"
#include "os/utils/Text.h"
#include "os/xml/DomElement.h"
#include "platform/device/NSString.h"

namespace {

/// The day's midnight. Databases and programs write it with its time.
std::optional<NSDate> midnightOf(const std::string& day) {
    for (const char* form : {"yyyy-MM-dd", "yyyy-MM-dd HH:mm:ss", "yyyy-MM-dd'T'HH:mm:ss"})
        if (const auto date = NSDateFormatter(form).dateFromString(day)) return date;
    return std::nullopt;
}

int numberOf(const std::string& text, int defaultValue) {
    return text.empty() ? defaultValue : Utils::parseToInt(newString(text), defaultValue);
}

}  // namespace

std::string configuredText(const DomElement& root, const char* name) {
    const JRef<DomElement*> child = root.selectChildNode(name);
    return child ? NSString::trim(child->getText()->str()) : std::string();
}

BackgroundGpsInfo BackgroundGpsInfo::read(const DomElement& root) {
    BackgroundGpsInfo info;
    info.querytaskUrl = root.getAttribute("querytaskUrl")->str();
    info.confirmtaskUrl = root.getAttribute("confirmtaskUrl")->str();
    info.uploadurl = root.getAttribute("uploadurl")->str();
    info.taskid = configuredText(root, "taskid");
    info.startdate = configuredText(root, "startdate");
    info.enddate = configuredText(root, "enddate");
    info.weekfilter = configuredText(root, "weekfilter");
    info.timefilter = configuredText(root, "timefilter");
    const auto readNumber = [&root](const char* name, int& number) {
        number = numberOf(configuredText(root, name), number);
    };
    readNumber("gpsfrequence", info.gpsfrequence);
    readNumber("reportfrequence", info.reportfrequence);
    readNumber("cellidfrequence", info.cellidfrequence);
    readNumber("baidufrequence", info.baidufrequence);
    readNumber("gpstimeout", info.gpstimeout);
    return info;
}

void BackgroundGpsInfo::takeTask(const JsonNode& config) {
    taskid = memberText(config, "taskid");
    startdate = memberText(config, "startdate");
    enddate = memberText(config, "enddate");
    weekfilter = memberText(config, "weekfilter");
    timefilter = memberText(config, "timefilter");
    const BackgroundGpsInfo usual;
    gpsfrequence = numberOf(memberText(config, "gpsfrequence"), usual.gpsfrequence);
    reportfrequence = numberOf(memberText(config, "reportfrequence"), usual.reportfrequence);
    gpstimeout = numberOf(memberText(config, "gpstimeout"), usual.gpstimeout);
}

int BackgroundGpsInfo::getGpsfrequence() const {
    return std::clamp(gpsfrequence, 5, 120) * 60;
}

int BackgroundGpsInfo::getReportfrequence() const {
    return std::clamp(reportfrequence, 5, 360) * 60;
}

bool BackgroundGpsInfo::hasEnd() const {
    return midnightOf(enddate).has_value();
}

bool BackgroundGpsInfo::isTaskEffective(NSDate at) const {
    if (at < midnightOf(startdate).value_or(NSDate()) || at >= midnightOf(enddate).value_or(NSDate()))
        return false;
    const NSDateComponents now = NSCalendar().components(at);
    const size_t daysSinceMonday = (now.weekday + 5) % 7;
    if (daysSinceMonday < weekfilter.size() && weekfilter[daysSinceMonday] == '0') return false;

    const int time = now.hour * 100 + now.minute;
    std::istringstream ranges(timefilter);
    for (std::string range; std::getline(ranges, range, '|');) {
        if (range.size() < 8) continue;
        if (NSString::intValue(range.substr(0, 4)) <= time && time <= NSString::intValue(range.substr(4, 4)))
            return true;
    }
    return false;
}
