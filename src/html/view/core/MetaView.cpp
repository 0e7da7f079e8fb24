#include "html/view/core/MetaView.h"

#include "html/HtmlPage.h"
#include "markup/HtmlIds.h"

MetaView::MetaView(Element* of) : View(of) {
    const JRef<String*> content = getAttribute(AttrContent);
    constexpr std::string_view key = "charset=";
    const size_t start = content->str().find(key);
    HtmlPage* page = getPage();
    if (!page || start == std::string::npos) return;
    const std::string rest = content->str().substr(start + key.size());
    page->charset = newString(rest.substr(0, rest.find_first_of("; ")));
}

SizeExt MetaView::setSize(int, int, int, int) {
    return {0, 0};
}
