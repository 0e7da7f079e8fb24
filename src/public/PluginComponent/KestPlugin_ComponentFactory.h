// Makes the native components of one plug-in. A program around the client derives from it and registers its
// factory under the name that pages give in "factoryname"; code never comes from an app's package.
#pragma once

#include <memory>
#include <string>

class KestPlugin_Component;

class KestPlugin_ComponentFactory {
  public:
    virtual ~KestPlugin_ComponentFactory() = default;
    /// None for a type that it doesn't know.
    virtual std::shared_ptr<KestPlugin_Component> createComponent(const std::string& /*type*/) { return {}; }
};
