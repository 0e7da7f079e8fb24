// Asks the connection module to drop all pending requests.
#pragma once

#include "event/EventObj.h"

class DisConnectEvent : public EventObj {
  public:
    static constexpr int Type = 44;
    explicit DisConnectEvent(int kind) : EventObj(Type), kind(kind) {}
    int kind;  // 2 keeps the session cookie
};
