// Whether the device has a way out, and of which kind.
#pragma once

#include <functional>
#include <string>
#include <utility>

#include "platform/loop/RunLoop.h"

enum NetworkStatus { NotReachable = 0, ReachableViaWiFi = 1, ReachableViaWWAN = 2 };

class Reachability : public Weakable {
  public:
    /// A wired network counts as Wi-Fi.
    static NetworkStatus currentStatus();

    ~Reachability();
    /// Calls the handler on the main thread after each change, also to another network of the same kind,
    /// until stopped.
    void startNotifier(std::function<void(NetworkStatus)> changed);
    void stopNotifier();
    /// For who has just met a change: otherwise one that is over soon may go unnoticed.
    void look();

  private:
    void lookOften();
    std::function<void(NetworkStatus)> changed_;
    static std::pair<NetworkStatus, std::string> current();
    std::pair<NetworkStatus, std::string> last_;  // with what tells networks of a kind apart
};
