#include "platform/location/PositionSource.h"

#include <algorithm>
#include <cmath>

#include "platform/location/GeoClue.h"

// Seconds.
static constexpr double FreshTime = 10;
static constexpr double TimeBetweenTries = 30;
static constexpr double LastSession = 2;  // a script that hopes for a better position stops and starts again

PositionSource::PositionSource() = default;

PositionSource& PositionSource::shared() {
    static PositionSource* source = new PositionSource;
    return *source;
}

bool PositionSource::isEnabled() const {
    return mode_ == Mode::Machine ? GeoClue::isAvailable() : mode_ == Mode::Fed;
}

void PositionSource::add(CLLocationManager& manager) {
    listeners_.push_back(&manager);
    if (!isEnabled()) return manager.tell(CLErrorDenied);
    if (mode_ != Mode::Machine) {
        if (!current_) return;
        current_->timestamp = current_->measured = NSDate::date().dateByAddingTimeInterval(-fedAge_);
        return manager.tell(*current_);
    }
    // The service only speaks when the device has moved. Asked anew, it says where that is now.
    // A time to come was told before the clock was set back.
    const bool isOld = current_ && std::abs(current_->timestamp.timeIntervalSinceNow()) > FreshTime;
    if (current_ && !isOld) manager.tell(*current_);
    if (!isOld && machine_ && machine_->serves(manager.desiredAccuracy_)) return;
    if (isOld) current_.reset();  // who comes next waits for the same answer
    askMachine(false);
}

/// All share the answers, so it is asked for what the one needs who wants most. Positioning that is off may
/// be switched on while somebody listens, who needn't hear each time that it isn't.
void PositionSource::askMachine(bool isAgain) {
    const auto most = std::ranges::min_element(listeners_, {}, &CLLocationManager::desiredAccuracy_);
    const auto failed = [this, isAgain](CLError error) {
        if (!isAgain) tellAll(error);
        if (error != CLErrorDenied) return;
        RunLoop::main().cancel(nextTry_);
        nextTry_ = RunLoop::main().callAfter(TimeBetweenTries, [this] {
            if (mode_ == Mode::Machine && !listeners_.empty()) askMachine(true);
        });
    };
    machine_ = std::make_unique<GeoClue>((*most)->desiredAccuracy_,
                                         [this](const CLLocation& location) { tellAll(location); }, failed);
}

void PositionSource::remove(CLLocationManager& manager) {
    std::erase(listeners_, &manager);
    RunLoop::main().cancel(end_);
    end_ = RunLoop::main().callAfter(LastSession, [this] {
        if (!listeners_.empty() || mode_ != Mode::Machine) return;
        machine_.reset();
        current_.reset();
    });
}

void PositionSource::feed(const CLLocation& location) {
    feedSilence();
    fedAge_ = -location.timestamp.timeIntervalSinceNow();
    tellAll(location);
}

void PositionSource::feed(CLError error) {
    feedSilence();
    if (error == CLErrorDenied) mode_ = Mode::FedOff;
    tellAll(error);
}

void PositionSource::feedSilence() {
    mode_ = Mode::Fed;
    machine_.reset();
    current_.reset();
}

void PositionSource::useMachine() {
    mode_ = Mode::Machine;
    current_.reset();
}

void PositionSource::tellAll(const CLLocation& location) {
    current_ = location;
    for (CLLocationManager* listener : listeners_) listener->tell(location);
}

void PositionSource::tellAll(CLError error) {
    current_.reset();
    for (CLLocationManager* listener : listeners_) listener->tell(error);
}
