#include "html/js/controls/menus/JSContextMenuValue.h"

#include "event/Alerts.h"
#include "html/js/controls/form/JSSelectValues.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/view/core/Option.h"
#include "html/view/menus/ContextMenuView.h"
#include "os/base/Integer.h"

using enum ScriptProperty::Access;

namespace {

constexpr int AtTheEnd = -1;

bool hasOneOrTwoArguments(const ScriptCall& call) {
    return call.count() == 1 || call.count() == 2;
}

void add(ContextMenuView& menu, ScriptCall& call) {
    const int count = menu.getOptions().length();
    if (hasOneOrTwoArguments(call))
        menu.add(call[0].native<Option>(), std::clamp(call[1].integer(count), 0, count));
}

/// Each one goes to the same index, so they end up there in reverse order.
void addAll(ContextMenuView& menu, ScriptCall& call) {
    if (!hasOneOrTwoArguments(call))
        return Utils::showAlertTexts(AlertError, "common.tip", "js.wrongrequest");
    const int index =
        call[1].isString() || call[1].isNumber() ? Integer::parseInt(*call[1].text()) : AtTheEnd;
    if (index == NoInteger) return;
    for (const JRef<Option*>& option : nativesInArray<Option>(call, 0)) menu.add(option, index);
}

void removeOption(ContextMenuView& menu, ScriptCall& call) {
    if (call.count() == 1) menu.remove(call[0].integer(-1));
}

}  // namespace

const ScriptClass JSContextMenuValue::contextMenuClass_{
    .name = "contextmenu",
    .base = &JSElementValue::elementClass_,
    .properties = {ElementRows::id(0),
                   {"objName", 1, ReadOnly, "contextmenu"},
                   {"length // the number of its options", 2, Enumerable,
                    [](ContextMenuView& menu) { return menu.getOptions().length(); }},
                   {"options -> Option[]", 3, Enumerable,
                    [](ContextMenuView& menu) { return JSOptionValue::objectsFor(menu.getOptions()); }},
                   {"disabled", 4, Enumerable},
                   {"title // seen only without a showtype", 5, Enumerable,
                    [](ContextMenuView& menu) { return menu.getTitle(); },
                    [](ContextMenuView& menu, ScriptArgument title) { menu.setTitle(title.text()); }}},
    .methods = {{"add(option, index?) // var one = new Option(); one.text = 'Delete'; one.onclick = "
                 "'drop()'; menu.add(one)",
                 add},
                {"remove(index)", removeOption},
                {"adds(options[], index?)", addAll},
                {"removeAll()", [](ContextMenuView& menu) { menu.removeAll(); }},
                {"open(id?) // beside the element with that id, which a small menu needs",
                 [](ContextMenuView& menu, ScriptCall& call) { menu.open(call.text(0, 1)); }}},
};
