#include "html/js/controls/rows/JSRowValues.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/rows/LineItemView.h"
#include "html/view/rows/ListItemView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

ScriptProperty caption(int number) {
    return {"caption", number, Enumerable, [](RowView& row) { return row.getCaption(); },
            [](RowView& row, ScriptArgument text) { row.setCaption(text.text()); }};
}

ScriptProperty sndCaption(int number) {
    return {"sndcaption", number, Enumerable, [](RowView& row) { return row.getSndCaption(); },
            [](RowView& row, ScriptArgument text) { row.setSndCaption(text.text()); }};
}

template <int attributeId>
ScriptProperty picture(const char* name, int number) {
    return {name, number, Enumerable, [](View& row) { return row.getAttribute(attributeId); },
            [](LineItemView& row, ScriptArgument source) { row.setPicture(attributeId, source.text()); }};
}

}  // namespace

const ScriptClass JSLineItemValue::lineItemClass_{
    .name = "listItem",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall&) -> Object* { return nullptr; },
    .properties = {caption(0),
                   sndCaption(1),
                   {"rcaption", 2, Enumerable, [](LineItemView& row) { return row.getRCaption(); },
                    [](LineItemView& row, ScriptArgument text) { row.setRCaption(text.text()); }},
                   {"ricontext", 3, Enumerable, [](View& row) { return row.getAttribute(AttrRicontext); },
                    [](LineItemView& row, ScriptArgument text) { row.setRiconText(text.text()); }},
                   value(4),
                   picture<AttrIcon>("icon", 5),
                   picture<AttrClickicon>("clickicon", 6),
                   picture<AttrRicon>("ricon", 7),
                   picture<AttrClickricon>("clickricon", 8),
                   attribute<AttrHref>("href", 9),
                   ofScript("target", 10),
                   ofScript("capcolor", 11),
                   ofScript("sndcolor", 12),
                   ofScript("disabled", 13),
                   id(14),
                   name(15),
                   {"objName", 16, ReadOnly,
                    [](LineItemView& row) {
                        return row.hasTwoLines() ? "listitemtwoline" : "listitemoneline";
                    }},
                   className(17),
                   {"checked", 18, Enumerable, [](LineItemView& row) { return row.isSelected(); },
                    [](LineItemView& row, ScriptArgument flag) { row.setSelected(flag.boolean(true)); }},
                   {"checkbox", 19, Enumerable, [](LineItemView& row) { return row.isHasCheckBox(); },
                    [](LineItemView& row, ScriptArgument flag) { row.setHasCheckBox(flag.boolean(true)); }},
                   attribute<AttrOnlongclick>("onlongclick", 20),
                   attribute<AttrIconhref>("iconhref", 21),
                   attribute<AttrRiconhref>("riconhref", 22)},
    .methods = {blur(),
                focus(),
                {"remove()", [](LineItemView& row) { row.remove(); }, ScriptMethod::NeedsNoLayout}},
};

const ScriptClass JSListItemValue::listItemClass_{
    .name = "listitem",
    .base = &JSElementValue::elementClass_,
    .properties = {{"icon", 0, Enumerable, [](ListItemView& row) { return row.getIcon(); },
                    [](ListItemView& row, ScriptArgument source) { row.setIcon(source.text()); }},
                   caption(1),
                   sndCaption(2),
                   {"href", 3, Enumerable, [](ListItemView& row) { return row.getHref(); },
                    [](ListItemView& row, ScriptArgument link) { row.setHref(link.text()); }},
                   linkTarget<AttrTarget>(Target, 4),
                   {"capcolor", 5, Enumerable, [](ListItemView& row) { return row.getCapColor(); },
                    [](ListItemView& row, ScriptArgument color) { row.setCapColor(color.text()); }},
                   {"sndcolor", 6, Enumerable, [](ListItemView& row) { return row.getSndCapColor(); },
                    [](ListItemView& row, ScriptArgument color) { row.setSndCapColor(color.text()); }},
                   disabled(7),
                   id(8),
                   name(9),
                   className(10),
                   objName(11, "listitem"),
                   {"checked", 12, Enumerable, [](ListItemView& row) { return row.isChecked(); },
                    [](ListItemView& row, ScriptArgument flag) { row.setChecked(flag.boolean(true)); }}},
    .methods = {blur(), focus()},
};
