#include "html/js/dom/JSElementValue.h"

#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "markup/Element.h"

using enum ScriptProperty::Access;

// Attributes are the view's style declarations. Only texts count as names and values.

static ScriptValue getAttribute(View& view, ScriptCall& call) {
    return call[0].isString() ? ScriptValue(view.styleMap.get(call[0].text())) : ScriptValue();
}

static void setAttribute(View& view, ScriptCall& call) {
    if (!call[0].isString() || !call[1].isString()) return;
    JSStyleValue::noteFault(call[0].text(), call[1].text());
    view.styleMap.put(call[0].text(), call[1].text());
}

static void removeAttribute(View& view, ScriptCall& call) {
    if (call[0].isString()) view.styleMap.remove(call[0].text());
}

static ScriptValue hasAttribute(View& view, ScriptCall& call) {
    if (!call[0].isString()) return {};
    return !isEmpty(view.styleMap.get(call[0].text()));
}

static bool hasChildNodes(View& view) {
    Element* element = view.getElement();
    return view.getPage() && element && element->getElementCount() > 0;
}

static void nothing(View&) {}

std::string JSElementValue::tagOf(const View& view) {
    return "<" + view.getElement()->getName()->str() + ">";
}

const ScriptClass JSElementValue::elementClass_{
    .name = "Element",
    .illegal = "element",
    .properties = {{"style -> Style", -1, Once,
                    [](View& view) { return JSStyleValue::styleClass_.of(&view); }}},
    .methods = {{"getAttribute(style) -> text // of a style, such as 'color', not of an attribute",
                 getAttribute, ScriptMethod::NeedsNoLayout},
                {"setAttribute(style, text) // is never drawn: use style", setAttribute,
                 ScriptMethod::NeedsNoLayout},
                {"removeAttribute(style)", removeAttribute, ScriptMethod::NeedsNoLayout},
                {"hasAttribute(style) -> boolean // element.hasAttribute('color')", hasAttribute,
                 ScriptMethod::NeedsNoLayout},
                {"hasAttributes() -> true", [](View&) { return true; }},
                {"insertBefore(ignored...) // does nothing", nothing},
                {"cloneNode(ignored...) // does nothing", nothing},
                {"removeChild(ignored...) // does nothing", nothing},
                {"replaceChild(ignored...) // does nothing", nothing},
                {"appendChild(ignored...) // does nothing: use append or innerHTML", nothing},
                {"hasChildNodes(ignored...) -> boolean", hasChildNodes, ScriptMethod::NeedsNoLayout}},
};
