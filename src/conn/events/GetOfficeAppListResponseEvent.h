// The apps of the native store that can open a document, for the module that asked.
#pragma once

#include "event/EventObj.h"
#include "os/base/ArrayList.h"

class GetOfficeAppListResponseEvent : public EventObj {
  public:
    static constexpr int Type = 69;
    GetOfficeAppListResponseEvent() : EventObj(Type) {}
    JRef<ArrayList*> appList = new ArrayList();  // of NApplicationInfo
};
