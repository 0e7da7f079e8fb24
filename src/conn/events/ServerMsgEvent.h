// A message of the server that the window module shows as an alert.
#pragma once

#include "event/EventObj.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

class ServerMsgEvent : public EventObj {
  public:
    static constexpr int Type = 45;
    /// alertType is an AlertType; action is the command that the alert's button runs, or empty.
    ServerMsgEvent(int alertType, const JRef<String*>& title, const JRef<String*>& message,
                   const JRef<String*>& action)
        : EventObj(Type), message(message), action(action), title(title), alertType(alertType) {}

    JRef<String*> message;
    JRef<String*> action;
    JRef<String*> title;
    int alertType;
};
