#include "html/js/ScriptClasses.h"

#include <unordered_map>

#include "html/js/ScriptTable.h"

const ScriptClass* constructibleClass(std::string_view name) {
    static const auto byName = [] {
        std::unordered_map<std::string_view, const ScriptClass*> map;
        for (const ScriptTable& table : allScriptTables()) {
            for (const ScriptClass* scriptClass : table.classes)
                map.try_emplace(scriptClass->name, scriptClass);
        }
        return map;
    }();
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}
