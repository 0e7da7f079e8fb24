// Asks the service for places what lies at a position, and tells a view with a CallbackEvent:
// "country:... region:... city:... street:... street_number:...".
#pragma once

#include "platform/base/WeakRef.h"

class View;

class AddressReverseGeoder : public Weakable {
  public:
    void setParent(WeakRef<View> parent) { parent_ = parent; }
    /// The user is told when it fails.
    void startedReverseGeoderWithLatitude(double latitude, double longitude);

  private:
    WeakRef<View> parent_;
};
