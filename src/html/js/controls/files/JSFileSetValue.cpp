#include "html/js/controls/files/JSFileSetValue.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptElements.h"
#include "html/view/files/FileSetView.h"

using enum ScriptProperty::Access;

namespace {

void setText(FileSetItem& item, ScriptArgument value) {
    item.setText(value.text());
    if (View* set = item.owner.get()) set->onStyleChanged(true);  // it may take more lines now
}

ScriptValue itemsOf(FileSetView& set) {
    return ScriptElements::of(JSFileItemValue::fileItemClass_, set.getItems());
}

ScriptValue getSelectedItem(FileSetView& set) {
    if (!set.getCurItem()) return {};
    return JSFileItemValue::fileItemClass_.of(set.getCurItem().get());
}

ScriptValue getItemById(FileSetView& set, ScriptCall& call) {
    const JRef<FileSetItem*> item = set.getItembyId(call[0].text());
    if (!item) return nullptr;
    return JSFileItemValue::fileItemClass_.of(item.get());
}

}  // namespace

const ScriptClass JSFileItemValue::fileItemClass_{
    .name = "fileitem",
    .properties = {{"text", 0, Enumerable, [](FileSetItem& item) { return item.text; }, setText},
                   {"id", 1, ReadOnly, [](FileSetItem& item) { return item.id; }},
                   {"name", 2, ReadOnly},
                   {"items -> fileitem[]", 3, Enumerable},
                   {"objName", 4, ReadOnly, "fileitem"},
                   {"href", 5, Enumerable, [](FileSetItem& item) { return item.href; },
                    [](FileSetItem& item, ScriptArgument value) { item.href = value.text(); }},
                   {"options // what a tap on it offers", 6, Enumerable,
                    [](FileSetItem& item) { return item.options; },
                    [](FileSetItem& item, ScriptArgument value) { item.options = value.text(); }}},
};

const ScriptClass JSFileSetValue::fileSetClass_{
    .name = "fileset",
    .base = &JSElementValue::elementClass_,
    .properties = {ElementRows::id(0),
                   ElementRows::name(1),
                   {"items -> fileitem[]", 2, Enumerable, itemsOf},
                   {"caption", 3, Enumerable, [](FileSetView& set) { return set.getCaption(); },
                    [](FileSetView& set, ScriptArgument value) { set.setCaption(value.text()); }},
                   FormRows::disabled(4),
                   ElementRows::className(5),
                   {"objName", 6, ReadOnly, "fileset"}},
    .methods = {FormRows::blur(),
                FormRows::focus(),
                {"expand()", [](FileSetView& set) { set.setExpanded(true); }},
                {"collapse()", [](FileSetView& set) { set.setExpanded(false); }},
                {"getSelectedItem() -> fileitem or undefined", getSelectedItem},
                {"getItemById(id) -> fileitem or null", getItemById}},
};
