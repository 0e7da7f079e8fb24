// Messages over the status bar.
#pragma once

#include <string>

class StatusBarNotificationCenter {
  public:
    static StatusBarNotificationCenter* getInstance();
    /// For 1.5 seconds with hiding, else until the next message.
    void postMessage(const std::string& message, bool autoHide);
};
