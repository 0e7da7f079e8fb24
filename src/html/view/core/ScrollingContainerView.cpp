#include "html/view/core/ScrollingContainerView.h"

#include "html/view/core/native/SysblockView.h"
#include "markup/HtmlIds.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"

void ScrollingContainerView::createSysView() {
    if (!isDisplayed() || (rect.width == 0 && rect.height == 0)) {
        removeFromSuperView();
        return;
    }
    createSysView(pages.empty());
    findDragRefreshView();
    if (!pages.empty()) createPagesSysView();
    if (auto* block = dynamic_cast<SysblockView*>(sysView.get())) {
        block->setResponseScroll(true);
        // Also content that fits can be pulled.
        if (!isEmpty(getAttribute(AttrOnscrolltop)) || !isEmpty(getAttribute(AttrOnscrollbottom)))
            block->setAlwaysBounceVertical(true);
        block->setShowsVerticalScrollIndicator(!getAttribute(AttrShowscroll)->equals("false"));
        block->setShowsHorizontalScrollIndicator(false);
        const JRef<String*> atOnce = style.get("initialshowscroll");
        if (atOnce && atOnce->equalsIgnoreCase("true")) block->showIndicators(true);
        block->setrecognizer();
    }
    resetSubViewsIfNeed();
}

void ScrollingContainerView::moveToNewPosition(RectExt to) {
    const bool wasWithoutRoom = !sysView || !sysView->superview();
    if (wasWithoutRoom && !isHidden()) return createSysView();
    TopLevelContainerView::moveToNewPosition(to);
}

void ScrollingContainerView::paint(Graphics* graphics, const RectExt& area) {
    if (!backgroundImage) backgroundImage = getCSSBGImage();
    if (backgroundImage) graphics->drawImage(backgroundImage, area);
}
