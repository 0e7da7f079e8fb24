#include "html/view/gps/GPSManagerCtrl.h"

#include <charconv>

#include "event/CallbackEvent.h"
#include "html/view/gps/GpsView.h"
#include "os/base/Logger.h"
#include "os/base/Texts.h"

namespace {

constexpr double DelayTime = 60;  // seconds from a report until the manager is asked again

/// Six digits that count.
std::string shortText(double number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::general, 6).ptr};
}

std::string timeText(const NSDate& time) {
    NSDateFormatter formatter;
    formatter.setDateStyle(NSDateFormatterMediumStyle);
    formatter.setTimeStyle(NSDateFormatterMediumStyle);
    return formatter.stringFromDate(time);
}

}  // namespace

GPSManagerCtrl::GPSManagerCtrl(GpsView& parent) : parent_(parent) {
    locationManager_.setDelegate(this);
}

void GPSManagerCtrl::startGPS(bool isAuthorized) {
    failCnt_ = 0;
    hasGivenUp_ = false;
    locationManager_.setAuthorized(isAuthorized);
    locationManager_.startUpdatingLocation();
}

void GPSManagerCtrl::stopGPS() {
    RunLoop::main().cancel(std::exchange(restart_, 0));
    locationManager_.stopUpdatingLocation();
}

void GPSManagerCtrl::didUpdateToLocation(const CLLocation& location) {
    if (failCnt_ == Answered || isAsking_) return;
    // The service may have come up after the start, when there was nothing to ask about.
    const JRef<View*> kept = &parent_;
    isAsking_ = true;
    const bool isAllowed = parent_.mayBeLocated();
    isAsking_ = false;
    if (!isAllowed) return didFailWithError(CLErrorDenied);
    failCnt_ = 0;
    parent_.accuracy = shortText(location.horizontalAccuracy);
    parent_.altitude = shortText(location.altitude);
    parent_.speed = std::to_string(static_cast<int>(std::max(0.0, location.speed)));
    report(shortText(location.coordinate.latitude), shortText(location.coordinate.longitude), NSDate::date(),
           true);
}

void GPSManagerCtrl::didFailWithError(CLError error) {
    KEST_LOG(LogDebug, "locationManager didFailWithError %d", error);
    if (failCnt_++ >= 1) {
        hasGivenUp_ = true;
        return stopGPS();
    }
    parent_.accuracy = parent_.altitude = parent_.speed = "0";
    report("0.0", "0.0", NSDate::date(), false);
}

void GPSManagerCtrl::report(const std::string& latitude, const std::string& longitude, const NSDate& time,
                            bool isPosition) {
    RunLoop::main().cancel(restart_);
    const RunLoop::CallId restart = restart_ =
        RunLoop::main().callAfter(DelayTime, this, [this] { locationManager_.startUpdatingLocation(); });

    CallbackEvent event;
    event.texts = {newString(latitude), newString(longitude), newString(timeText(time)),
                   newString(isPosition ? "true" : "false")};
    const JRef<View*> kept = &parent_;  // the script may let go of it
    // A script that has stopped in its callback, and perhaps started again, waits for a new report.
    if (parent_.handleEvent(event) == 1 && restart_ == restart) failCnt_ = Answered;
}
