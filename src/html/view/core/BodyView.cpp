#include "html/view/core/BodyView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/ChildRoles.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr double BackSeconds = 0.3;

void setTopInset(UIScrollView& scroll, CGFloat top) {
    UIEdgeInsets free = scroll.contentInset();
    free.top = top;
    scroll.setContentInset(free);
}

void setHidden(View* panel, bool isHidden) {
    if (panel && panel->sysView) panel->sysView->setHidden(isHidden);
}
}  // namespace

int BodyView::handleOtherEvent(EventObj& event) {
    if (event.typeId == EventScroll) setHdivPosition(static_cast<ScrollEvent&>(event));
    return BlockView::handleOtherEvent(event);
}

void BodyView::createSysView() {
    ScrollingContainerView::createSysView();
    setHdiv();
    resetHdivPosion();
}

void BodyView::moveChildsToNewPosition() {
    ScrollingContainerView::moveChildsToNewPosition();
    resetHdivPosion();
}

RectExt BodyView::getViewRectNoMargin() {
    RectExt outer = View::getViewRectNoMargin();
    HtmlPage* page = getPage();
    const RectExt side = page ? page->getLeftContainerRectWithNoMargin() : RectExt();
    if (side.width > 0 && side.height > 0) {
        outer.y = side.y;
        outer.height = side.height;
    }
    return outer;
}

void BodyView::onResume() {
    if (auto* page = dynamic_cast<PagedRole*>(shownPageView())) page->onStart();
}

void BodyView::onStop() {
    if (auto* page = dynamic_cast<PagedRole*>(shownPageView())) page->onStop();
}

// Panels.

void BodyView::setHdiv() {
    upperPanel_ = lowerPanel_ = nullptr;
    for (const JRef<View*>& child : children) {
        const auto* panel = dynamic_cast<PanelRole*>(child.get());
        if (panel) (panel->getType() == 1 ? upperPanel_ : lowerPanel_) = child.get();
    }
}

void BodyView::resetHdivPosion() {
    auto* scroll = dynamic_cast<UIScrollView*>(sysView.get());
    if (!scroll) return;
    const CGFloat upper = panelHeight(upperPanel_), lower = panelHeight(lowerPanel_);
    // Also a panel that has gone or changed its height must not cut the content off.
    if (upperPanel_ || scroll->contentInset().top < 0) setTopInset(*scroll, -upper);

    const CGFloat content = scroll->contentSize().height, seen = scroll->frame().size.height;
    const CGFloat offset = scroll->contentOffset().y;
    if (content < upper + seen + lower || (offset >= upper && offset <= content - seen)) {
        setHidden(lowerPanel_.get(), true);
    }
}

void BodyView::runPanel(View* view) {
    if (auto* panel = dynamic_cast<PanelRole*>(view)) panel->onSrcoll();
}

void BodyView::setHdivPosition(ScrollEvent& event) {
    UIScrollView* scroll = event.scrollView;
    if (!scroll || scroll != sysView.get() || (!upperPanel_ && !lowerPanel_)) return;
    const CGFloat upper = panelHeight(upperPanel_), lower = panelHeight(lowerPanel_);
    const CGFloat content = scroll->contentSize().height, seen = scroll->frame().size.height;
    const CGFloat offset = scroll->contentOffset().y;
    const JRef<BodyView*> kept = this;  // an action may replace the page

    if (upperPanel_ && offset < upper && event.dragEnded) {
        UIView::animateWithDuration(BackSeconds, [&] {
            if (offset < 0) {
                setTopInset(*scroll, 0);
                runPanel(upperPanel_.get());
            }
            setTopInset(*scroll, -upper);
        });
    }
    if (!lowerPanel_ || content <= seen || seen + offset <= content - lower) return;
    setHidden(lowerPanel_.get(), false);
    const CGFloat rest = content - seen - lower;  // the offset at which the panel is just out of sight
    if (event.dragEnded) {
        UIView::animateWithDuration(BackSeconds, [&] {
            if (offset + seen > content) {
                scroll->setContentOffset({0, content - seen + lower});
                runPanel(lowerPanel_.get());
            }
            if (rest >= 1 && rest < upper) {
                setHidden(lowerPanel_.get(), true);
                setTopInset(*scroll, -upper);
            }
        });
    }
    if (event.atRest) scroll->setContentOffset({0, rest});
}
