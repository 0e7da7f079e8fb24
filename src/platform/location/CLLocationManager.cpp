#include "platform/location/CLLocationManager.h"

#include "platform/location/PositionSource.h"
#include "platform/loop/Moment.h"
#include "platform/loop/RunLoop.h"

// What is known is told at once, and a script may go on asking until it hears something better.
static constexpr double PauseAfterAnswer = 1;  // seconds
static std::optional<Moment> lastAnswer;       // to anybody

bool CLLocationManager::locationServicesEnabled() {
    return PositionSource::shared().isEnabled();
}

void CLLocationManager::startUpdatingLocation() {
    if (std::exchange(isUpdating_, true)) return;
    lastTold_.reset();
    isRefused_ = false;
    const double pause = lastAnswer ? PauseAfterAnswer - lastAnswer->ago() : 0;
    if (pause <= 0) return listen();
    RunLoop::main().callAfter(pause, this, [this] { listen(); });
}

void CLLocationManager::listen() {
    if (!isAuthorized_) return tell(CLErrorDenied);
    PositionSource::shared().add(*this);
}

void CLLocationManager::stopUpdatingLocation() {
    if (!std::exchange(isUpdating_, false)) return;
    RunLoop::main().cancelCallsFor(this);
    PositionSource::shared().remove(*this);
}

void CLLocationManager::tell(const CLLocation& location) {
    if (lastTold_ && metresBetween(*lastTold_, location.coordinate) < distanceFilter_) return;
    lastTold_ = location.coordinate;
    isRefused_ = false;
    RunLoop::main().callAfter(0, this, [this, location] {
        lastAnswer = Moment();
        if (delegate_) delegate_->didUpdateToLocation(location);
    });
}

void CLLocationManager::tell(CLError error) {
    // The service is asked anew for each one who begins to listen.
    if (error == CLErrorDenied && std::exchange(isRefused_, true)) return;
    lastTold_.reset();
    RunLoop::main().callAfter(0, this, [this, error] {
        lastAnswer = Moment();
        if (delegate_) delegate_->didFailWithError(error);
    });
}
