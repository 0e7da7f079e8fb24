#include "html/js/controls/containers/ContainerRows.h"

#include "event/Alerts.h"
#include "html/js/controls/containers/ScrollRequest.h"
#include "markup/HtmlConst.h"

namespace {
template <ScrollPageType Type>
void scroll(BlockView& view, ScriptCall& call) {
    const std::unique_ptr<ScrollPageEvent> event(newScrollRequest(Type, call.text(0, 1)));
    if (event) view.handleScrollPageEvent(*event);
}
}  // namespace

void ElementRows::showAppendUsage(const View& container) {
    const bool isPartOfPage = dynamic_cast<const TopLevelContainerView*>(&container) != nullptr;
    const std::string kind = HtmlConst::TagIdToName(isPartOfPage ? TagDiv : container.getTagType());
    Utils::showAlert(AlertError, newString("error"),
                     newString(kind + "的append方法参数有误，正确各式为：第一个参数是追加的内容字符串，"
                                      "第二个参数（可选项）是追加的位置［0：尾部（默认）、1：头部］"));
}

std::vector<ScriptMethod> ElementRows::scrollingAnd(std::initializer_list<ScriptMethod> others) {
    std::vector<ScriptMethod> methods = {
        {"scrollTo(place) // 'top', 'middle', 'bottom' or a number, in what is laid out: call it when the "
         "container is shown, and after endPreferenceChange()",
         scroll<ScrollToPosition>},
        {"scrollBy(distance)", scroll<ScrollByAmount>},
        {"scrollToCtrl(id)", scroll<ScrollToControl>}};
    methods.insert(methods.end(), others);
    return methods;
}
