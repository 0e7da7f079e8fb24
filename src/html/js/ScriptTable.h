// What a folder of script classes makes known to pages. Every such folder has one table; ScriptTables.cpp
// lists them.
#pragma once

#include <vector>

#include "html/js/engine/ScriptClass.h"
#include "markup/HtmlIds.h"

/// The script class of a page view.
struct ControlRow {
    int tag;
    /// Null: scripts can't reach such a view.
    const ScriptClass* scriptClass;
    /// In lower case; only for tags whose classes differ by their "type". A row without one is for all
    /// others.
    const char* type = nullptr;
};

struct ScriptTable {
    std::vector<ControlRow> controls = {};
    /// What scripts construct with `new`.
    std::vector<const ScriptClass*> classes = {};
    /// Objects that every page has, such as `document`: properties of its window.
    std::vector<ScriptProperty> globals = {};
};

/// The tables of all folders.
const std::vector<ScriptTable>& allScriptTables();
