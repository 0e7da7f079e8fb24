// Properties that the script objects of several containers have.
#pragma once

#include "html/js/dom/ElementRows.h"
#include "html/view/core/TopLevelContainerView.h"

namespace ElementRows {

template <class Container>
ScriptProperty innerHtml(int number) {
    return {"innerHTML", number, ScriptProperty::Enumerable,
            [](Container& view) { return view.toinnerXml(); },
            [](Container& view, ScriptArgument value) { view.setInnerHtml(value.text()); }};
}

/// Header, footer and the containers at the sides.
inline std::vector<ScriptProperty> partOfPage(const char* name) {
    return {id(0),
            className(1),
            {"objName", 2, ScriptProperty::ReadOnly, name},
            innerHtml<TopLevelContainerView>(3)};
}

}  // namespace ElementRows
