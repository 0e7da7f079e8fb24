// What the script objects of tab bars and menu bars have alike, and those of their entries.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "html/view/bars/PageBarView.h"

namespace PageBarRows {

std::vector<ScriptProperty> barProperties(const char* objName);
std::vector<ScriptProperty> entryProperties(const char* objName);

ScriptValue::List allEntries(const PageBarView& bar, const ScriptClass& entryClass);
/// Null for a call that can't mean an entry, undefined when none has the id.
ScriptValue entryById(const PageBarView& bar, ScriptCall& call, const ScriptClass& entryClass);
ScriptValue entryByIndex(const PageBarView& bar, ScriptCall& call, const ScriptClass& entryClass);
bool append(PageBarView& bar, ScriptCall& call);

/// The three look-ups under their names, and append.
template <const ScriptClass& EntryClass>
std::vector<ScriptMethod> barMethods(const char* all, const char* byId, const char* byIndex) {
    return {{all, [](PageBarView& bar) { return allEntries(bar, EntryClass); }},
            {byId, [](PageBarView& bar, ScriptCall& call) { return entryById(bar, call, EntryClass); }},
            {byIndex, [](PageBarView& bar, ScriptCall& call) { return entryByIndex(bar, call, EntryClass); }},
            {"append(markup, 1?) -> boolean // with 1 before the others", append}};
}

}  // namespace PageBarRows
