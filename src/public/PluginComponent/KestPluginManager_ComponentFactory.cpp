#include "public/PluginComponent/KestPluginManager_ComponentFactory.h"

#include <map>

static auto& factories() {
    static std::map<std::string, std::shared_ptr<KestPlugin_ComponentFactory>> byName;
    return byName;
}

void KestPluginManager_ComponentFactory::registerFactory(
    const std::string& name, std::shared_ptr<KestPlugin_ComponentFactory> factory) {
    factories()[name] = std::move(factory);
}

std::shared_ptr<KestPlugin_ComponentFactory> KestPluginManager_ComponentFactory::createFactory(
    const std::string& name) {
    const auto found = factories().find(name);
    return found == factories().end() ? nullptr : found->second;
}
