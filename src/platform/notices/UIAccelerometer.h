// How the device is being moved. Without a sensor the samples come from the window's "shake" command and from
// tests.
#pragma once

#include "platform/base/WeakRef.h"

struct UIAcceleration {
    double timestamp = 0;  // seconds on the run loop's clock
    double x = 0;          // in g
    double y = 0;
    double z = 0;
};

class UIAccelerometerDelegate {
  public:
    virtual ~UIAccelerometerDelegate() = default;
    virtual void accelerometerDidAccelerate(const UIAcceleration& acceleration) = 0;
};

class UIAccelerometer : public Weakable {
  public:
    static UIAccelerometer& sharedAccelerometer();
    /// None switches the sensor off.
    void setDelegate(WeakRef<UIAccelerometerDelegate> delegate) { delegate_ = delegate; }

    void feed(const UIAcceleration& sample);
    /// The swings of a device that is shaken by hand, over half a second.
    void shake();

  private:
    WeakRef<UIAccelerometerDelegate> delegate_;
};
