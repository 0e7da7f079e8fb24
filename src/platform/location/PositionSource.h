// Where all location managers get their positions. The machine's service runs only while one of them listens.
#pragma once

#include <memory>
#include <vector>

#include "platform/location/CLLocationManager.h"
#include "platform/loop/RunLoop.h"

class GeoClue;

class PositionSource {
  public:
    static PositionSource& shared();

    bool isEnabled() const;
    void add(CLLocationManager& manager);
    void remove(CLLocationManager& manager);

    // For tests: from the first of these calls on the machine isn't asked any more.
    /// The device is here, until something else is fed. A fix that is old when it is fed stays so old.
    void feed(const CLLocation& location);
    /// The service fails once; after CLErrorDenied it is switched off.
    void feed(CLError error);
    /// The service is on and finds nothing.
    void feedSilence();
    void useMachine();

  private:
    enum class Mode { Machine, Fed, FedOff };
    PositionSource();
    void askMachine(bool isAgain);
    void tellAll(const CLLocation& location);
    void tellAll(CLError error);

    Mode mode_ = Mode::Machine;
    std::vector<CLLocationManager*> listeners_;  // each takes itself out
    std::optional<CLLocation> current_;
    double fedAge_ = 0;  // seconds
    std::unique_ptr<GeoClue> machine_;
    RunLoop::CallId nextTry_ = 0, end_ = 0;
};
