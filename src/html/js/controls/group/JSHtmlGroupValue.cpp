#include "html/js/controls/group/JSHtmlGroupValue.h"

#include "html/view/group/HtmlGroup.h"

namespace {

template <auto Show>
void show(JSHtmlGroupValue& holder) {
    if (const JRef<HtmlGroup*> group = holder.group.get()) (group.get()->*Show)();
}

template <auto Refresh, GroupPageKind Kind>
void refresh(JSHtmlGroupValue& holder, ScriptCall& call) {
    const JRef<String*> text = call.text(0, 1);
    if (const JRef<HtmlGroup*> group = holder.group.get()) (group.get()->*Refresh)(Kind, text);
}

}  // namespace

ScriptValue JSHtmlGroupValue::of(HtmlPage* page) {
    const JRef<JSHtmlGroupValue*> holder = new JSHtmlGroupValue;
    holder->group = dynamic_cast<HtmlGroup*>(page);
    return holder->group ? htmlGroupClass_.of(holder) : nullptr;
}

const ScriptClass JSHtmlGroupValue::htmlGroupClass_{
    .name = "htmlgroup",
    .properties = {{"objName", 0, ScriptProperty::Enumerable, "htmlgroup"}},
    .methods = {{"showLeftPage", 0, show<&HtmlGroup::showLeftPage>},
                {"hideLeftPage", 0, show<&HtmlGroup::showMainPage>},
                {"showRightPage", 0, show<&HtmlGroup::showRightPage>},
                {"hideRightPage", 0, show<&HtmlGroup::showMainPage>},
                {"refreshMainPage", 1, refresh<&HtmlGroup::refreshPage, GroupMainPage>},
                {"refreshMainPageByData", 1, refresh<&HtmlGroup::refreshPageByData, GroupMainPage>},
                {"refreshLeftPage", 1, refresh<&HtmlGroup::refreshPage, GroupLeftPage>},
                {"refreshLeftPageByData", 1, refresh<&HtmlGroup::refreshPageByData, GroupLeftPage>},
                {"refreshRightPage", 1, refresh<&HtmlGroup::refreshPage, GroupRightPage>},
                {"refreshRightPageByData", 1, refresh<&HtmlGroup::refreshPageByData, GroupRightPage>}},
};
