// The desktop's location service, over the system bus. It runs for us while one of these lives.
#pragma once

#include <functional>
#include <memory>

#include "platform/location/CLLocationManager.h"

class GeoClue {
  public:
    /// Never without a screen: nobody has agreed to be located then.
    static bool isAvailable();

    /// The accuracy is in metres. Neither function may destroy this object.
    GeoClue(double accuracy, std::function<void(const CLLocation&)> found,
            std::function<void(CLError)> failed);
    ~GeoClue();

    /// Whether it works, and at least so exactly.
    bool serves(double accuracy) const;

  private:
    struct Session;
    std::unique_ptr<Session> session_;
};
