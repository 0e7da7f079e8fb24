// Properties that the script objects of most views have.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "html/view/core/View.h"

namespace ElementRows {

inline constexpr char Target[] = "target // where the link opens: '_self' or '_blank'";

inline ScriptProperty id(int number, const char* name = "id // as in the markup") {
    return {name, number, ScriptProperty::ReadOnly, [](View& view) { return view.getID(); }};
}

inline ScriptProperty name(int number) {
    return {"name // as in the markup", number, ScriptProperty::ReadOnly,
            [](View& view) { return view.getName(); }};
}

inline ScriptProperty className(int number) {
    return {"className // the class of its styles", number, ScriptProperty::Enumerable,
            [](View& view) { return view.getCssClassName(); },
            [](View& view, ScriptArgument value) { view.setCssClassName(value.text()); }};
}

}  // namespace ElementRows
