#include "html/js/client/JShtmlpageValue.h"

#include "html/HtmlPage.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/core/View.h"

using enum ScriptProperty::Access;

static View& rootOf(View& element) {
    View* root = element.getPage() ? element.getPage()->getView() : nullptr;
    return root ? *root : element;
}

const ScriptClass JShtmlpageValue::htmlpageClass_{
    .name = "htmlpage",
    .base = &JSElementValue::elementClass_,
    .properties =
        {
            {"objName", 0, Enumerable, "html"},
            {"id", 1, ReadOnly,
             [](View& html) { return html.getPage() ? html.getPage()->pageId : String::nullString(); }},
            {"className", 2, Enumerable, [](View& html) { return rootOf(html).getCssClassName(); },
             [](View& html, ScriptArgument names) { rootOf(html).setCssClassName(names.text()); }},
        },
};
