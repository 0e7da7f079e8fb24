// The register of all classes that page scripts construct with `new`. A new class is one more row in the
// table of its folder (ScriptTable.h); classes whose objects only native code makes need none.
#pragma once

#include <string_view>

class ScriptClass;

/// The class that scripts know by that name, or null.
const ScriptClass* constructibleClass(std::string_view name);
