// Notices that reach the user outside the client's window: local ones at a set time, the number on the
// client's icon, and the messages that servers send to this device.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/device/PropertyList.h"
#include "platform/loop/NSDate.h"

struct UILocalNotification {
    NSDate fireDate;       // in the past: at once
    std::string timeZone;  // empty: the device's
    std::string alertBody;
    std::string alertAction;  // text of the button that opens the client
    bool playsSound = true;
};

enum UIRemoteNotificationType {
    UIRemoteNotificationTypeBadge = 1,
    UIRemoteNotificationTypeSound = 2,
    UIRemoteNotificationTypeAlert = 4
};

class Notifications {
  public:
    /// Shows things to the user; a test sets its own.
    struct Backend {
        virtual ~Backend() = default;
        virtual void show(const UILocalNotification& notice) = 0;
        virtual void showBadge(int number) = 0;
    };
    static Notifications& shared();
    void setBackend(std::shared_ptr<Backend> backend);

    void scheduleLocalNotification(const UILocalNotification& notice);
    int badge() const { return badge_; }
    void setBadge(int number);

    /// The application's delegate gets the device's token, or the reason why there is none.
    void registerForRemoteNotificationTypes(int types);
    /// A message for this device has arrived: the delegate gets its payload.
    void receive(const PropertyList& payload);

  private:
    Notifications();
    std::shared_ptr<Backend> backend_;
    int badge_ = 0;
};

/// Notes what would be shown.
struct RecordingNotifications : Notifications::Backend {
    std::vector<UILocalNotification> shown;
    int badge = 0;
    void show(const UILocalNotification& notice) override { shown.push_back(notice); }
    void showBadge(int number) override { badge = number; }
};
