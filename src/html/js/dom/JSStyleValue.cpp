#include "html/css/StyleCodes.h"
#include "html/css/StyleData.h"
#include "html/css/StyleNames.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/core/View.h"

/// "backgroundColor" is "background-color" in a style sheet.
static JRef<String*> inStyleSheet(std::string_view scriptName) {
    std::string name;
    for (const char c : scriptName) {
        if (c >= 'A' && c <= 'Z') name += '-';
        name += c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
    }
    return newString(name);
}

/// Made once: scripts write styles in long loops.
static const JRef<String*>& cssName(ScriptCall& call) {
    static const std::vector<JRef<String*>> names = [] {
        std::vector<JRef<String*>> all;
        for (const ScriptProperty& property : JSStyleValue::styleClass_.properties)
            all.push_back(inStyleSheet(property.signature.name));
        return all;
    }();
    return names[call.property()->tinyId];
}

static JRef<String*> readStyle(View& view, ScriptCall& call) {
    const JRef<String*>&name = cssName(call), value = view.style.get(name);
    return !value && name->equals("display") ? newString("block") : value;
}

void JSStyleValue::noteFault(const JRef<String*>& name, const JRef<String*>& value) {
    const std::string fault = isEmpty(value) ? "" : styleFault(name->str(), value->str());
    if (!fault.empty()) noteScriptFault(fault);
}

static void writeStyle(View& view, ScriptCall& call) {
    const JRef<String*> name = cssName(call);
    JRef<String*> value = call[0].text();
    if (value && value->str().find('!') != std::string::npos)
        value = newString(std::string(withoutImportance(value->str())));
    JSStyleValue::noteFault(name, value);
    view.setCssStyleFromJS(name, value, call.property()->tinyId);
}

static std::vector<ScriptProperty> properties() {
    // The place in this list is the property's number.
    static constexpr const char* names[] = {
        "backgroundColor",
        "backgroundImage",
        "backgroundClickColor",
        "color",
        "fontSize",
        "fontStyle",
        "fontWeight",
        "height",
        "left",
        "margin",
        "marginBottom",
        "marginLeft",
        "marginRight",
        "marginTop",
        "padding",
        "paddingBottom",
        "paddingLeft",
        "paddingRight",
        "paddingTop",
        "right",
        "textAlign",
        "align",
        "width",
        "bottom",
        "top",
        "verticalAlign",
        "backgroundRepeat // has no effect",
        "textDecoration",
        "visibility",
        "border // has no effect",
        "borderBottom // has no effect",
        "borderLeft // has no effect",
        "borderRight // has no effect",
        "borderTop // has no effect",
        "borderWidth // has no effect",
        "borderColor",
        "borderStyle // has no effect",
        "borderBottomWidth // has no effect",
        "borderBottomColor // has no effect",
        "borderBottomStyle // has no effect",
        "borderLeftWidth // has no effect",
        "borderLeftColor // has no effect",
        "borderLeftStyle // has no effect",
        "borderRightWidth // has no effect",
        "borderRightColor // has no effect",
        "borderRightStyle // has no effect",
        "borderTopWidth // has no effect",
        "borderTopColor // has no effect",
        "borderTopStyle // has no effect",
        "display",
        "lineHeight",
        "previewbackgroundColor",
        "previewcolor",
        "previewFontSize",
        "backgroundCurrentColor",
        "rcolor",
        "rfontSize",
        "ricontextcolor",
        "riconfontSize",
        "minBackgroundColor",
        "maxBackgroundColor",
    };
    static_assert(std::string_view(names[StyleCodeDisplay]) == "display");
    std::vector<ScriptProperty> rows;
    for (const char* name : names) {
        rows.push_back(
            {name, static_cast<int>(rows.size()), ScriptProperty::Enumerable, readStyle, writeStyle});
    }
    return rows;
}

const ScriptClass JSStyleValue::styleClass_{
    .name = "Style",
    .properties = properties(),
    .methods = {{"toString(ignored...) -> text",
                 [](ScriptCall&) { return "[object:style property of dom element]"; }}},
};
