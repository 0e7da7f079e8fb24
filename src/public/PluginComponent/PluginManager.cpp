#include "public/PluginComponent/PluginManager.h"

#include "public/PluginComponent/KestPluginManager_ComponentFactory.h"

std::shared_ptr<KestPlugin_Component> PluginManager::createComponentByType(const std::string& factoryName,
                                                                           const std::string& type) {
    const auto factory = KestPluginManager_ComponentFactory::createFactory(factoryName);
    return factory ? factory->createComponent(type) : nullptr;
}
