#include "html/view/ScrollingContainerView.h"

#include "html/view/native/SysblockView.h"
#include "markup/HtmlIds.h"
#include "os/Graphics.h"
#include "os/image/ImageExt.h"

void ScrollingContainerView::createSysView() {
    if (!isDisplayed() || (rect.width == 0 && rect.height == 0)) {
        removeFromSuperView();
        return;
    }
    createSysView(true);
    findDragRefreshView();
    if (auto* block = dynamic_cast<SysblockView*>(sysView.get())) {
        block->setShowsVerticalScrollIndicator(!getAttribute(AttrShowscroll)->equals("false"));
        block->setShowsHorizontalScrollIndicator(false);
        block->setrecognizer();
    }
    resetSubViewsIfNeed();
}

void ScrollingContainerView::paint(Graphics* graphics, const RectExt& area) {
    const JRef<String*> image = style.getBackgroundImage();
    if (isEmpty(image) || image->equals("none")) return;
    if (!backgroundImage) backgroundImage = getJImage(image->c_str(), false);
    if (backgroundImage) graphics->drawImage(backgroundImage, area);
}
