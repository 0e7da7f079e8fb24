#include "html/js/controls/bars/PageBarRows.h"

#include "html/js/dom/ElementRows.h"
#include "html/view/core/PendingLayout.h"

using enum ScriptProperty::Access;

std::vector<ScriptProperty> PageBarRows::barProperties(const char* objName) {
    return {ElementRows::id(0),
            {"selectedIndex // of the one that is chosen, once the bar has been shown. Unlike a menu, a tab "
             "chosen so doesn't open its page: call that one's show()",
             1, Enumerable, [](PageBarView& bar) { return bar.getSelectedIndex(); },
             [](PageBarView& bar, ScriptArgument value) {
                 PendingLayout::flush();  // the bar may just have been added
                 bar.setSelectedIndex(value.integer(0));
             }},
            {"objName", 2, ReadOnly, objName},
            {"innerHTML // the markup inside; an empty one changes nothing", 3, Enumerable,
             [](PageBarView& bar) { return bar.getInnerHtml(); },
             [](PageBarView& bar, ScriptArgument value) { bar.setInnerHtml(value.text()); }}};
}

std::vector<ScriptProperty> PageBarRows::entryProperties(const char* objName) {
    return {{"id", 0, ReadOnly, [](BarEntry& entry) { return entry.id; }},
            {"index // its place, from 0", 1, ReadOnly, [](BarEntry& entry) { return entry.index; }},
            {"objName", 2, ReadOnly, objName},
            {"isshowtip // whether the badge is shown", 3, Enumerable,
             [](BarEntry& entry) { return entry.showTip; },
             [](BarEntry& entry, ScriptArgument value) { entry.setIsShowTip(value.boolean(value.truth())); }},
            {"tiptext // the badge's", 4, Enumerable, [](BarEntry& entry) { return entry.tipText; },
             [](BarEntry& entry, ScriptArgument value) { entry.setTipText(value.text()); }}};
}

ScriptValue::List PageBarRows::allEntries(const PageBarView& bar, const ScriptClass& entryClass) {
    ScriptValue::List objects;
    for (const JRef<BarEntry*>& entry : bar.entries()) objects.push_back(entryClass.of(entry));
    return objects;
}

ScriptValue PageBarRows::entryById(const PageBarView& bar, ScriptCall& call, const ScriptClass& entryClass) {
    const JRef<String*> id = call.text(0, 1);
    if (isEmpty(id) || bar.entries().empty()) return nullptr;
    for (const JRef<BarEntry*>& entry : bar.entries()) {
        if (entry->id->equals(id)) return entryClass.of(entry);
    }
    return {};
}

ScriptValue PageBarRows::entryByIndex(const PageBarView& bar, ScriptCall& call,
                                      const ScriptClass& entryClass) {
    const int index = call.count() == 1 ? call[0].integer(0) : -1;
    if (index < 0 || index >= int(bar.entries().size())) return nullptr;
    return entryClass.of(bar.entries()[index]);
}

bool PageBarRows::append(PageBarView& bar, ScriptCall& call) {
    return (call.count() == 1 || call.count() == 2) && bar.appendHtml(call[0].text(), call[1].integer(0));
}
