// A few texts that a native object, such as a geocoder, hands straight to the view that waits for them. It
// never travels through the queue.
#pragma once

#include <array>

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/String.h"

class CallbackEvent : public EventObj {
  public:
    CallbackEvent() : EventObj(EventCallback) {}
    std::array<JRef<String*>, 4> texts;  // null where the sender has none
};
