// Module 4: the plug-ins that an app can load.
#pragma once

#include "event/Module.h"

class PluginManager : public Module {
  public:
    int getModuleId() override { return ModulePlugins; }
    int handleEvent(EventObj&) override { return 0; }
};
