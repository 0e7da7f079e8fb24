#include "platform/location/PositionSource.h"

#include "platform/location/GeoClue.h"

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
    if (current_) {
        // The service would have said so if the device had moved.
        current_->timestamp = NSDate::date();
        manager.tell(*current_);
    }
    if (mode_ != Mode::Machine || (machine_ && machine_->serves(manager.desiredAccuracy_))) return;
    machine_ = std::make_unique<GeoClue>(
        manager.desiredAccuracy_, [this](const CLLocation& location) { tellAll(location); },
        [this](CLError error) { tellAll(error); });
}

void PositionSource::remove(CLLocationManager& manager) {
    std::erase(listeners_, &manager);
    if (!listeners_.empty() || mode_ != Mode::Machine) return;
    machine_.reset();
    current_.reset();
}

void PositionSource::feed(const CLLocation& location) {
    feedSilence();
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
