#include "html/js/dom/JSDocumentValue.h"

#include "html/HtmlPage.h"
#include "html/js/ControlClasses.h"
#include "html/js/ScriptClasses.h"
#include "html/js/data/JSCacheValue.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptElements.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/core/ViewTree.h"
#include "html/view/lists/ListRow.h"

using enum ScriptProperty::Access;

ScriptValue JSDocumentValue::createNewValue(View* view) {
    const ScriptClass* scriptClass = view ? controlClass(*view) : nullptr;
    if (view && !scriptClass)
        noteScriptFault("Scripts can't reach a " + JSElementValue::tagOf(*view) +
                        ": give the id to a <div> in it or around it");
    if (ListRow* row = scriptClass ? viewAbove<ListRow>(*view) : nullptr) row->isKnownToScripts = true;
    return scriptClass ? scriptClass->of(view) : nullptr;
}

static ScriptValue objectsFor(const ViewRegister::InPlace& found) {
    return ScriptElements::of(
        found.views.data(), found.views.size(),
        [views = found.views](size_t i) { return JSDocumentValue::createNewValue(views[i]); }, nullptr,
        found.state);
}

/// Only "option" can be made: an "Option" with an empty record.
static ScriptValue createElement(HtmlPage&, ScriptCall& call) {
    const ScriptClass* option = constructibleClass("Option");
    if (!option || !call[0].text()->equalsIgnoreCase("option")) return {};
    return option->of(option->construct(call));
}

const ScriptClass JSDocumentValue::documentClass_{
    .name = "document",
    .properties = {{"body", 0, ReadOnly},
                   {"cookie", 1, ReadOnly},
                   {"title // the page's", 2, Enumerable, [](HtmlPage& page) { return page.getName(); },
                    [](HtmlPage& page, ScriptArgument name) { page.setName(name.text()); }},
                   {"url", 3, ReadOnly},
                   {"className", 5, ReadOnly, "Document"},
                   {"objName", 6, Enumerable, "document"},
                   {"Cache|cache -> cache", -1, Once,
                    [](HtmlPage& page) { return JSCacheValue::cacheClass_.of(new JSCacheValue(&page)); }}},
    .methods =
        {{"getElementById(id) -> element or null",
          [](HtmlPage& page, ScriptCall& call) {
              return JSDocumentValue::createNewValue(
                  page.getElementById(call[0].text(), String::nullString()).get());
          }},
         {"getElementsByName(name) -> element[] // in the order in which they were made: what a script has "
          "written anew comes last, wherever it stands. Where rows change, give their fields ids",
          [](HtmlPage& page, ScriptCall& call) {
              return objectsFor(page.viewsByName.viewsInPlace(call[0].text()));
          }},
         {"getElementsByTagName(tag) -> element[] // document.getElementsByTagName('div'), in the same order",
          [](HtmlPage& page, ScriptCall& call) {
              return objectsFor(page.viewsByTag.viewsInPlace(call[0].text()));
          }},
         {"createElement('option') -> Option // makes nothing else: use append or innerHTML", createElement}},
};
