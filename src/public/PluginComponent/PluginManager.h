// Module 4: makes the native components that pages ask for. It handles no event.
#pragma once

#include <memory>
#include <string>

#include "event/Module.h"

class KestPlugin_Component;

class PluginManager : public Module {
  public:
    int getModuleId() override { return ModulePlugins; }
    int handleEvent(EventObj&) override { return 0; }

    /// None when there is no such factory, or when it doesn't know the type.
    static std::shared_ptr<KestPlugin_Component> createComponentByType(const std::string& factoryName,
                                                                       const std::string& type);
};
