// The sharing services of other makers that pages can post to. None exists for this system, so each answers
// that it isn't installed, and nothing is ever reported as sent.
#pragma once

#include <string>

#include "platform/device/NSURL.h"
#include "platform/device/PropertyList.h"

class SharingSdk {
  public:
    static constexpr int NotInstalled = -1;

    static SharingSdk& chat();
    static SharingSdk& microblog();

    /// False: the service can't be used.
    bool registerApp(const std::string& /*key*/) { return false; }
    bool isInstalled() const { return false; }
    /// Whether the address was an answer of the service.
    bool handleOpenURL(const NSURL& /*url*/) { return false; }
    int authorize() { return NotInstalled; }
    int send(const PropertyList& /*message*/) { return NotInstalled; }
    void logOut() {}
};
