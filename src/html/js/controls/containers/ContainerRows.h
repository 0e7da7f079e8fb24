// Properties and methods that the script objects of several containers have.
#pragma once

#include "html/js/dom/ElementRows.h"
#include "html/view/core/TopLevelContainerView.h"

namespace ElementRows {

template <class Container>
ScriptProperty innerHtml(int number) {
    return {"innerHTML // the markup inside", number, ScriptProperty::Enumerable,
            [](Container& view) { return view.toinnerXml(); },
            [](Container& view, ScriptArgument value) { view.setInnerHtml(value.text()); }};
}

/// Tells the author how append is called on a container of this kind.
void showAppendUsage(const View& container);

/// append(markup) adds views after the container's own, append(markup, 1) before them.
template <class Container>
ScriptMethod appendMethod() {
    return {"append(markup, 1?) -> boolean // with 1 before what is there",
            [](Container& view, ScriptCall& call) {
                if (call.count() != 1 && call.count() != 2) {
                    showAppendUsage(view);
                    return false;
                }
                const bool atHead = call[1].integer(0) == 1;
                return view.appendHTML(call[0].text(),
                                       atHead ? Container::appendHead : Container::appendTail);
            },
            ScriptMethod::NeedsNoLayout};
}

/// scrollTo, scrollBy and scrollToCtrl, then the others.
std::vector<ScriptMethod> scrollingAnd(std::initializer_list<ScriptMethod> others);

/// Header, footer and the containers at the sides.
inline std::vector<ScriptProperty> partOfPage(const char* name) {
    return {id(0),
            className(1),
            {"objName", 2, ScriptProperty::ReadOnly, name},
            innerHtml<TopLevelContainerView>(3)};
}

}  // namespace ElementRows
