#include "html/js/controls/containers/ContainerRows.h"

#include "event/Alerts.h"
#include "html/js/controls/containers/ScrollRequest.h"
#include "markup/HtmlConst.h"
#include "os/global/ResMng.h"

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
    std::string usage = ResMng::getResVal("js.appendarguments")->str();
    if (const size_t gap = usage.find("%@"); gap != std::string::npos) usage.replace(gap, 2, kind);
    Utils::showAlert(AlertError, newString("error"), newString(usage));
}

std::vector<ScriptMethod> ElementRows::scrollingAnd(std::initializer_list<ScriptMethod> others) {
    std::vector<ScriptMethod> methods = {
        {"scrollTo(place) // 'top', 'middle', 'bottom' or a number", scroll<ScrollToPosition>},
        {"scrollBy(distance)", scroll<ScrollByAmount>},
        {"scrollToCtrl(id)", scroll<ScrollToControl>}};
    methods.insert(methods.end(), others);
    return methods;
}
