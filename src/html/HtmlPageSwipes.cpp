// Horizontal swipes: the page's header, body or footer, whichever the finger was on, may have a handler for
// each direction.
#include "event/ScrollPageEvent.h"
#include "html/HtmlPage.h"
#include "html/view/core/TopLevelContainerView.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "platform/views/UIView.h"

namespace {

/// The nearest header, body or footer above, the view itself included; the page's root view when nothing but
/// it is above, and none inside titles and menus.
View* swipeContainer(View* view) {
    for (; view; view = view->getParent()) {
        switch (view->getTagType()) {
            case TagHeader:
            case TagBody:
            case TagFooter:
            case TagHtml:
                return view;
            case TagTitle:
            case TagMenu:
                return nullptr;
        }
        if (!view->getParent()) return nullptr;
    }
    return nullptr;
}

}  // namespace

JRef<View*> HtmlPage::getMouseUpScrollContainer(const JRef<View*>& view) {
    View* container = swipeContainer(view.get());
    if (view && (!container || container->getTagType() != TagHtml)) return container;
    const JRef<View*> body = getSingleView(TagBody);
    hScrollContainer = body.get();
    return body;
}

void HtmlPage::setHorizontalScrollContainer(const JRef<View*>& view) {
    hScrollContainer = getMouseUpScrollContainer(view).get();
}

void HtmlPage::setHorizontalScrollContainer(CGPoint point) {
    if (isPopup) point = {point.x - rect.x, point.y - rect.y};
    hScrollContainer = nullptr;
    for (const int tag : {TagHeader, TagBody, TagFooter}) {
        const JRef<View*> container = getSingleView(tag);
        if (!container || !container->getViewRectNoMargin().GetCGRect().contains(point)) continue;
        hScrollContainer = container.get();
        return;
    }
}

int HtmlPage::horizontalScrollIfNeed() {
    View* container = hScrollContainer.get();
    if (!container) return 0;
    const Global& global = *Global::getGlobal();
    const PointExt down = global.getLastStaticPenDownPoint(), up = global.getLastStaticPenUpPoint();
    CGRect area = container->sysView ? container->sysView->frame() : CGRect();
    if (area.isEmpty()) area = container->rect.GetCGRect();
    if (isPopup) area = area.offset(rect.x, rect.y);
    if (!area.contains({static_cast<CGFloat>(up.x), static_cast<CGFloat>(up.y)})) return 0;

    const CGSize screen = global.getCurrentScreenSize();
    if (std::abs(up.y - down.y) > static_cast<int>(screen.height / 4)) return 0;
    const int way = up.x - down.x, least = static_cast<int>(screen.width / 4);
    if (way >= 1 && way >= least) return horizontalScroll(AttrOnl2rscroll);
    if (way <= -1 && -way >= least) return horizontalScroll(AttrOnr2lscroll);
    return 0;
}

int HtmlPage::horizontalScroll(int attributeId) {
    auto* container = dynamic_cast<TopLevelContainerView*>(hScrollContainer.get());
    return container && container->horizontalScroll(attributeId) ? 1 : 0;
}

int HtmlPage::handleScrollPageEvent(ScrollPageEvent& event) {
    const JRef<View*> body = getSingleView(TagBody);
    auto* block = dynamic_cast<BlockView*>(body.get());
    return block && block->handleScrollPageEvent(event) ? 1 : 0;
}
