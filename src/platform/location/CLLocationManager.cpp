#include "platform/location/CLLocationManager.h"

#include "platform/location/PositionSource.h"
#include "platform/loop/RunLoop.h"

bool CLLocationManager::locationServicesEnabled() {
    return PositionSource::shared().isEnabled();
}

void CLLocationManager::startUpdatingLocation() {
    if (std::exchange(isUpdating_, true)) return;
    lastTold_.reset();
    isRefused_ = false;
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
        if (delegate_) delegate_->didUpdateToLocation(location);
    });
}

void CLLocationManager::tell(CLError error) {
    // The service is asked anew for each one who begins to listen.
    if (error == CLErrorDenied && std::exchange(isRefused_, true)) return;
    lastTold_.reset();
    RunLoop::main().callAfter(0, this, [this, error] {
        if (delegate_) delegate_->didFailWithError(error);
    });
}
