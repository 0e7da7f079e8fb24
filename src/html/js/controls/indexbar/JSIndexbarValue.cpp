#include "html/js/controls/indexbar/JSIndexbarValue.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/indexbar/IndexbarView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {
bool loadData(IndexbarView& list, ScriptArgument data) {
    return data.isObject() && list.loadData(data.json());
}
}  // namespace

const ScriptClass JSIndexbarValue::indexbarClass_{
    .name = "indexbar",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall&) -> Object* { return nullptr; },
    .properties = {id(0), name(1), objName(2, "indexbar")},
    .methods =
        {{"loadData({indexbar, sections}) -> boolean // list.loadData({indexbar: {}, sections: [{text: 'A', "
          "indextext: 'A', items: [{caption: 'Anna', href: 'a.xhtml'}]}]})",
          loadData}},
};
