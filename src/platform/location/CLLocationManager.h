// Tells its delegate where the device is, for as long as it is asked to. All managers share one source: the
// machine's location service, or what a test feeds.
#pragma once

#include <optional>

#include "platform/base/WeakRef.h"
#include "platform/location/CLLocation.h"

enum CLError {
    CLErrorLocationUnknown = 0,  // for now: a position may still come
    CLErrorDenied = 1            // there is no service, or it may not be used
};

// Accuracies in metres.
inline constexpr double kCLLocationAccuracyBest = 0;
inline constexpr double kCLLocationAccuracyHundredMeters = 100;

/// Is called by the run loop, never from within a call to the manager.
class CLLocationManagerDelegate {
  public:
    virtual void didUpdateToLocation(const CLLocation& location) = 0;
    virtual void didFailWithError(CLError error) = 0;

  protected:
    ~CLLocationManagerDelegate() = default;
};

class CLLocationManager : public Weakable {
  public:
    /// After the first position, only those that lie at least distanceFilter metres from the last are told.
    CLLocationManager(double desiredAccuracy, double distanceFilter)
        : desiredAccuracy_(desiredAccuracy), distanceFilter_(distanceFilter) {}
    CLLocationManager(const CLLocationManager&) = delete;
    ~CLLocationManager() { stopUpdatingLocation(); }

    static bool locationServicesEnabled();

    void setDelegate(WeakRef<CLLocationManagerDelegate> delegate) { delegate_ = delegate; }
    /// A manager that works for somebody whom the user has refused only ever fails.
    void setAuthorized(bool isAuthorized) { isAuthorized_ = isAuthorized; }
    void startUpdatingLocation();
    void stopUpdatingLocation();

  private:
    friend class PositionSource;
    void listen();
    void tell(const CLLocation& location);
    void tell(CLError error);

    const double desiredAccuracy_;
    const double distanceFilter_;
    WeakRef<CLLocationManagerDelegate> delegate_;
    std::optional<CLLocationCoordinate2D> lastTold_;
    bool isAuthorized_ = true;
    bool isUpdating_ = false;
    bool isRefused_ = false;  // and its delegate has heard so
};
