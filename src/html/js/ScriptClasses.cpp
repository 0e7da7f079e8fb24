#include "html/js/ScriptClasses.h"

#include <unordered_map>

#include "html/js/ScriptClass.h"

namespace {

const ScriptClass* const classes[] = {nullptr};

}  // namespace

const ScriptClass* constructibleClass(std::string_view name) {
    static const auto byName = [] {
        std::unordered_map<std::string_view, const ScriptClass*> map;
        for (const ScriptClass* scriptClass : classes) {
            if (scriptClass) map.try_emplace(scriptClass->name, scriptClass);
        }
        return map;
    }();
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}
