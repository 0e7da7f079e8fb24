// Module 3: the messages that the server pushes to this device.
#pragma once

#include "event/Module.h"
#include "os/base/String.h"

class PushManagerModule : public Module {
  public:
    int getModuleId() override { return ModulePush; }
    int handleEvent(EventObj& event) override;

    /// The page with the stored messages; empty while none can be stored.
    JRef<String*> getLocalPushList() const;
};
