// Finds the position for a GpsView and hands it over as texts.
#pragma once

#include "platform/location/CLLocationManager.h"
#include "platform/loop/RunLoop.h"

class GpsView;

class GPSManagerCtrl final : public Weakable, public CLLocationManagerDelegate {
  public:
    /// The view owns the controller.
    explicit GPSManagerCtrl(GpsView& parent);

    /// Without the user's consent it reports a failure.
    void startGPS(bool isAuthorized);
    void stopGPS();
    /// After two failures in a row.
    bool hasGivenUp() const { return hasGivenUp_; }

  private:
    void didUpdateToLocation(const CLLocation& location) override;
    void didFailWithError(CLError error) override;
    void report(const std::string& latitude, const std::string& longitude, const NSDate& time,
                bool isPosition);

    static constexpr int Answered = -1;

    GpsView& parent_;
    CLLocationManager locationManager_{kCLLocationAccuracyBest, 0.5};
    int failCnt_ = 0;  // failures in a row; Answered: a script has got its report and wants no more positions
    bool isAsking_ = false;
    bool hasGivenUp_ = false;
    RunLoop::CallId restart_ = 0;
};
