#include "html/view/containers/refresh/HDivView.h"

#include "markup/AttributeSet.h"
#include "os/utils/Paths.h"
#include "platform/scroll/UIScrollView.h"

void HDivView::initCssProperties() {
    // The body counts on the room that the panel takes.
    if (!isDisplayed()) style.put("display", "block");
    DivView::initCssProperties();
}

void HDivView::createSysView() {
    DivView::createSysView();
    // Also content that fits can be pulled.
    if (auto* scroll = dynamic_cast<UIScrollView*>(parentSysView().get()))
        scroll->setAlwaysBounceVertical(true);
}

int HDivView::getType() const {
    return attributes->getAttribute_Bool(AttrIsup, false) ? 1 : 0;
}

void HDivView::onSrcoll() {
    // Unlike elsewhere, the name of a target counts in small letters only.
    const JRef<String*> given = getAttribute(AttrTarget);
    const bool isExact = given->equals(Utils::getTargetType(char(Utils::getTarget(given))));
    openLink(onScroll_, isExact ? given : newString("_blank"));
}
