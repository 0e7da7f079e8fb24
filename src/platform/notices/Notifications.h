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
    NSDate fireDate;  // in the past: at once
    std::string alertBody;
    bool playsSound = true;
};

class Notifications {
  public:
    /// Shows a notice to the user. Unless set, the desktop does; where it can't, the client shows a toast.
    using Show = std::function<void(const UILocalNotification&)>;
    static Notifications& shared();
    void setShow(Show show);

    void scheduleLocalNotification(const UILocalNotification& notice);
    /// Those that the client would show itself as soon as somebody sees it: that may be another user.
    void forgetWaiting();

    /// Stays when the client ends.
    int badge() const;
    void setBadge(int number);
    /// Whoever owns the client's window shows the number there.
    void setOnBadge(std::function<void(int)> changed);

    /// The application's delegate gets the device's token, or the reason why there is none. From then on
    /// messages are also taken from a socket that only this user's programs can write to: one JSON object a
    /// line, answered by the way of all messages.
    void registerForRemoteNotifications();
    std::string socketName() const;
    /// Closes the socket and removes its file; the client ends.
    void stopListening();
    /// A message for this device has arrived: the delegate gets its payload. A badge in it is set.
    void receive(const PropertyList& payload);
    /// The same on the next turn, from the text of a JSON object; false when it is none, or an empty one.
    bool receiveJson(const std::string& payload);

  private:
    Notifications();
    ~Notifications();
    void listen();
    Show show_;
    std::function<void(int)> onBadge_;
    struct Socket;
    std::unique_ptr<Socket> socket_;
};
