// Properties that the script objects of most views have.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "html/view/core/View.h"

namespace ElementRows {

inline ScriptProperty id(int number, const char* name = "id") {
    return {name, number, ScriptProperty::ReadOnly, [](View& view) { return view.getID(); }};
}

inline ScriptProperty name(int number) {
    return {"name", number, ScriptProperty::ReadOnly, [](View& view) { return view.getName(); }};
}

inline ScriptProperty className(int number) {
    return {"className", number, ScriptProperty::Enumerable,
            [](View& view) { return view.getCssClassName(); },
            [](View& view, ScriptArgument value) { view.setCssClassName(value.text()); }};
}

}  // namespace ElementRows
