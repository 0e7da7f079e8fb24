// The factories of native components by their names. There is one list for the whole program, so factories
// can be registered before the client starts.
#pragma once

#include "public/PluginComponent/KestPlugin_ComponentFactory.h"

class KestPluginManager_ComponentFactory {
  public:
    /// Takes the place of an earlier one of that name; null takes that out.
    static void registerFactory(const std::string& name,
                                std::shared_ptr<KestPlugin_ComponentFactory> factory);
    /// Letter case counts. None when nobody has registered the name.
    static std::shared_ptr<KestPlugin_ComponentFactory> createFactory(const std::string& name);
};
