// Makes the components of one native plug-in. The plug-in's description names its factory.
#pragma once

#include <memory>
#include <string>

#include "os/base/Logger.h"

class KestPlugin_Component;

class KestPlugin_ComponentFactory {
  public:
    virtual ~KestPlugin_ComponentFactory() { KEST_LOG(LogDebug, "KestPlugin_ComponentFactory dealloc"); }
    /// None for a type that the plug-in doesn't know.
    virtual std::shared_ptr<KestPlugin_Component> createComponent(const std::string& /*type*/) {
        return nullptr;
    }
};
