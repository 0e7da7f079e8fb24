// The apps that come with the client. Each lies on the device as a whole: as this release brings it, or in a
// newer version that a server has brought. A release that ships the same app as the last one leaves it alone,
// with all that the app has made of its files.
#pragma once

#include <string>
#include <vector>

#include "platform/device/PropertyList.h"

class ShippedApps {
  public:
    ShippedApps();
    /// Copies the app from "apps/ID" of the bundle, if the one on the device is older. False when it can't.
    bool prepare(const std::string& name);
    /// The copies take the places of the old apps, which keep what people have entered.
    bool putInPlace();

  private:
    bool isWanted(const std::string& name, const std::string& release) const;

    PropertyList releases_;  // by the id of each app: what was shipped when it came here
    std::vector<std::string> copied_;
};
