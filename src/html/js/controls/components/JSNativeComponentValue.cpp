#include "html/js/controls/components/JSNativeComponentValue.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/components/NativeComponentView.h"
#include "markup/HtmlIds.h"
#include "public/PluginComponent/KestPlugin_Component.h"

using enum ScriptProperty::Access;

namespace {

constexpr int MostArguments = 8;

/// Numbers with a fraction have six decimals; what is neither text nor number is empty.
std::string GetStrParam(const ScriptArgument& value) {
    if (value.isString()) return value.text()->str();
    if (!value.isNumber()) return {};
    double number = 0;
    value.toNumber(number);
    const int whole = value.integer(0);
    return number == whole ? std::to_string(whole) : std::to_string(number);
}

ScriptValue get(NativeComponentView& view, ScriptCall& call) {
    if (call.count() != 1) return call.fail();
    return view.component() ? view.component()->get(GetStrParam(call[0])) : "";
}

ScriptValue set(NativeComponentView& view, ScriptCall& call) {
    if (call.count() != 2) return call.fail();
    if (view.component()) view.component()->set(GetStrParam(call[0]), GetStrParam(call[1]));
    return true;
}

std::string callComponent(NativeComponentView& view, ScriptCall& call) {
    std::vector<std::string> parameters;
    for (int i = 1; i < std::min(call.count(), MostArguments); ++i)
        parameters.push_back(GetStrParam(call[i]));
    return view.component() ? view.component()->call(GetStrParam(call[0]), parameters) : "";
}

}  // namespace

const ScriptClass JSNativeComponentValue::nativeComponentClass_{
    .name = "NativeComponent",
    .base = &JSElementValue::elementClass_,
    .properties = {{"className", 0, Enumerable, "NativeComponent",
                    [](View& view, ScriptArgument value) { view.setCssClassName(value.text()); }},
                   {"value", 1, Enumerable, [](View& view) { return view.getValue(); }},
                   {"objName", 2, Enumerable,
                    [](View& view) { return view.getAttribute(AttrType)->toLowerCase(); }},
                   ElementRows::id(3),
                   ElementRows::name(4),
                   FormRows::disabled(5)},
    .methods = {{"get(name) -> text", get},
                {"set(name, text) -> true", set},
                {"call(name, parameters...) -> text // at most seven parameters", callComponent}},
};
