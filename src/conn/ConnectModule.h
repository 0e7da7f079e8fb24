// Module 2 of the event queue. Every request to a server arrives here as an event; the module checks that a
// server address is set and gives the request to the connection manager of its kind.
#pragma once

#include "conn/events/ConnentURLEvent.h"
#include "conn/events/DisConnectEvent.h"
#include "event/Module.h"
#include "platform/net/Reachability.h"

class SubmitFormEvent;

class ConnectModule : public Module {
  public:
    int handleEvent(EventObj& event) override;

    void readyHandleHttpReqEvent(EventObj& event);
    int handleConnentURLEvent(ConnentURLEvent& event);
    void processSubmitFormEvent(SubmitFormEvent& event);
    void dispatchMessage(EventObj& event);
    void handDisConnectEvent(DisConnectEvent& event);

  private:
    Reachability network_;
};
