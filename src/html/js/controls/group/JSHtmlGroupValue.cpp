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
    .methods =
        {{"showLeftPage()", show<&HtmlGroup::showLeftPage>},
         {"hideLeftPage()", show<&HtmlGroup::showMainPage>},
         {"showRightPage()", show<&HtmlGroup::showRightPage>},
         {"hideRightPage()", show<&HtmlGroup::showMainPage>},
         {"refreshMainPage(link)", refresh<&HtmlGroup::refreshPage, GroupMainPage>},
         {"refreshMainPageByData(markup) // group.refreshMainPageByData('<html><body>New</body></html>')",
          refresh<&HtmlGroup::refreshPageByData, GroupMainPage>},
         {"refreshLeftPage(link)", refresh<&HtmlGroup::refreshPage, GroupLeftPage>},
         {"refreshLeftPageByData(markup)", refresh<&HtmlGroup::refreshPageByData, GroupLeftPage>},
         {"refreshRightPage(link)", refresh<&HtmlGroup::refreshPage, GroupRightPage>},
         {"refreshRightPageByData(markup)", refresh<&HtmlGroup::refreshPageByData, GroupRightPage>}},
};
