#include "html/view/containers/FixsetContainer.h"

#include "html/HtmlPage.h"
#include "html/view/bars/menubar/SubMenuPopup.h"
#include "markup/HtmlIds.h"
#include "platform/views/UIView.h"

namespace {
bool isFixed(const View& child) {
    return child.getTagType() == TagFix || child.getTagType() == TagAnimationmenu;
}
}  // namespace

void FixsetContainer::setParent(View* newParent) {
    parent = newParent;  // without a style of its own
    createChildren();
}

SizeExt FixsetContainer::setSize(int pageWidth, int pageHeight, int, int) {
    rect = {};
    for (const JRef<View*>& child : children) {
        if (isFixed(*child)) child->setSize(pageWidth, pageHeight, SizeNotSet, SizeNotSet);
    }
    return {0, 0};
}

void FixsetContainer::createSysView() {
    if (!parent || parent->getTagType() != TagHtml) return;
    for (const JRef<View*>& child : children) {
        if (isFixed(*child)) child->createSysView();
    }
}

void FixsetContainer::moveToNewPosition(RectExt) {
    HtmlPage* page = getPage();
    const std::shared_ptr<UIView> pageView = page ? page->getSysView() : nullptr;
    for (const JRef<View*>& child : children) {
        if (!pageView || !isFixed(*child) || !child->isDisplayed() || !child->sysView) continue;
        child->moveToNewPosition(child->rect);
        pageView->bringSubviewToFront(child->sysView);
    }
    if (!pageView) return;
    // An open panel of sub-menus lies over them.
    for (const std::shared_ptr<UIView>& view : std::vector(pageView->subviews()))
        if (dynamic_cast<SubMenuPopup*>(view.get())) pageView->bringSubviewToFront(view);
}

void FixsetContainer::moveToNewPosition(RectExt to, bool) {
    moveToNewPosition(to);
}

void FixsetContainer::resetAllAttrsAndStyle(bool force) {
    for (const JRef<View*>& child : children) child->resetAllAttrsAndStyle(force);
}
