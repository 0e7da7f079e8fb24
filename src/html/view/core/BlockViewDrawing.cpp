// Blocks on the screen: their native views, painting and touches. A block paints all children that have no
// native view of their own, and finds the one that a finger touches.
#include <algorithm>
#include <cmath>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/BlockViewExtras.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/core/native/canvas.h"
#include "markup/HtmlConst.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "platform/controls/UIImageView.h"

namespace {
constexpr size_t FewChildren = 32;  // up to here looking at each child is as fast as an index

/// Blocks that are no more than text and boxes, which the view above paints as well.
bool isPlainBlock(int tag) {
    return HtmlConst::kindOf(tag) == TagKind::Box;
}

bool showsBackgroundBehind(int tag) {
    return tag == TagBody || (tag >= TagHeader && tag <= TagRightcontainer);
}

/// Where a view that its block paints stands in the window.
CGPoint placeInWindow(const View& view) {
    PointExt origin;
    const std::shared_ptr<UIView> native = view.getSuperViewAndLocation(origin);
    return native ? native->convertPointToView({CGFloat(origin.x), CGFloat(origin.y)}, nullptr) : CGPoint();
}
}  // namespace

bool BlockView::alwaysNeedsSysView() const {
    return !isPlainBlock(getTagType()) || isContentHigher();
}

bool BlockView::isContentHigher() const {
    return hasFixedHeight_ && contentHeight > rect.height;
}

bool BlockView::canScroll() const {
    return isContentHigher();
}

void BlockView::createSysView(bool withChildren) {
    if (!isDisplayed() || isHidden()) {
        removeFromSuperView();
        return;
    }
    if (sysView || alwaysNeedsSysView()) makeSysView();
    if (withChildren) {
        for (const JRef<View*>& child : children) child->createSysView();
    }
    if (sysView && parent) parent->onChildSysViewCreated(this);
}

std::shared_ptr<UIView> BlockView::needSysView() {
    if (!sysView) makeSysView();
    return sysView;
}

void BlockView::makeSysView() {
    const std::shared_ptr<UIView> above = parentSysView();
    auto* block = static_cast<SysblockView*>(sysView.get());
    if (!block) {
        const auto made = std::make_shared<SysblockView>(rect.GetCGRect());
        made->setWnd(WeakRef<Module>(this));
        made->setBackgroundColor(UIColor::clearColor());
        block = made.get();
        sysView = made;
        // Without a bounce a drag that has reached the end goes on to the block around this one.
        block->setBounces(!isPlainBlock(getTagType()));
        const auto paper = extras().paper = std::make_shared<canvas>(CGRect());
        paper->setWnd(WeakRef<Module>(this));
        block->insertSubview(paper, 0);
        const bool hasSwipeLink =
            !isEmpty(getAttribute(AttrOnl2rscroll)) || !isEmpty(getAttribute(AttrOnr2lscroll));
        if (hasSwipeLink && showsBackgroundBehind(getTagType())) block->setrecognizer();
    }
    block->setFrame(rect.GetCGRect());
    updateContentSize();
    block->setNeedsDisplay();
    // One that is hidden may have been made for a child, and waits.
    if (!above || !isDisplayed() || isHidden()) return;
    // One that is there stays where it is, below what lies over it.
    if (sysView->superview() != above.get()) above->addSubview(sysView);

    if (showsBackgroundBehind(getTagType())) {
        // Also when the others leave no room yet: it grows with the block.
        if (const std::shared_ptr<UIImageView> behind = getBackgroundImg(getViewRectNoMargin().GetCGRect())) {
            if (backgroundImage) behind->setImage(backgroundImage->getImage());
            if (backgroundClickImage) behind->setHighlightedImage(backgroundClickImage->getImage());
            block->setBgimageview(behind);
            above->insertSubviewBelow(behind, block);
        }
    }
}

void BlockView::updateContentSize() {
    auto* block = dynamic_cast<SysblockView*>(sysView.get());
    if (!block) return;
    const CGSize content(std::max(contentWidth, rect.width), std::max(contentHeight, rect.height));
    block->setContentSize(content);
    block->setScrollEnabled(canScroll());
    if (extras().paper) extras().paper->setFrame({{0, 0}, content});
}

void BlockView::removeFromSuperView() {
    if (sysView) {
        sysView->removeFromSuperview();
        return;
    }
    for (const JRef<View*>& child : children) child->removeFromSuperView();
}

void BlockView::moveToNewPosition(RectExt to) {
    const BoxStyle& box = style.box();
    if (box.display == DisplayNone || box.visibility == VisibilityHidden) return;
    if (!sysView && alwaysNeedsSysView()) makeSysView();
    if (sysView) {
        if (sysView->frame() != to.GetCGRect()) sysView->setFrame(to.GetCGRect());
        updateContentSize();
    }
    moveChildsToNewPosition();
}

void BlockView::moveToNewPosition(RectExt to, bool redraw) {
    moveToNewPosition(to);
    if (redraw) redrawSelf();
}

void BlockView::moveChildsToNewPosition() {
    for (const JRef<View*>& child : children) {
        // What has no native view is painted where it stands now.
        if (child->sysView || child->hasViewsBelow()) child->moveToNewPosition(child->rect);
    }
}

void BlockView::drawSubview() {
    for (const JRef<View*>& child : children) {
        if (child->sysView) child->redrawSelf();
        child->drawSubview();
    }
}

std::shared_ptr<UIImageView> BlockView::getBackgroundImg(CGRect) {
    return nullptr;
}

// Painting.

void BlockView::paint(Graphics* graphics, const RectExt& area) {
    if (!isPlainBlock(getTagType())) return;
    const unsigned fill = style.getBackgroundColor(0);
    if (fill >> 24) graphics->fillRectangle(fill, area);
}

void BlockView::paintSelfAndChildren(DrawEvent& event) {
    RectExt area = GetClientRect();
    if (sysView) area.setLocation(GetContentOffSet());  // the background stays while the content scrolls
    paint(event.graphics, area);
    paintChildren(event);
}

void BlockView::indexRows() {
    auto& rows = extras().rows;
    if (rows.size() == children.size()) return;
    rows.resize(children.size());
    int bottom = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        bottom = std::max(bottom, children[i]->rect.y + children[i]->rect.height);
        rows[i].first = bottom;
    }
    int top = bottom;
    for (size_t i = children.size(); i-- > 0;) {
        top = std::min(top, children[i]->rect.y);
        rows[i].second = top;
    }
}

std::pair<size_t, size_t> BlockView::childrenBetween(int top, int bottom) {
    if (children.size() <= FewChildren) return {0, children.size()};
    indexRows();
    const auto& rows = extras().rows;
    const auto first =
        std::partition_point(rows.begin(), rows.end(), [&](auto& row) { return row.first < top; });
    const auto last =
        std::partition_point(first, rows.end(), [&](auto& row) { return row.second <= bottom; });
    return {first - rows.begin(), last - rows.begin()};
}

void BlockView::paintChildren(DrawEvent& event) {
    PointExt origin;
    if (!sysView) origin = GetClientRect().getLocation();
    RectExt clip = event.clipRect();
    clip.setLocation({clip.x - origin.x, clip.y - origin.y});
    const auto [first, last] = childrenBetween(clip.y, clip.y + clip.height);
    for (size_t i = first; i < last; ++i) {
        const JRef<View*> child = children[i];
        if (child->sysView || !child->Container(clip) || !child->isDisplayed() || child->isHidden()) continue;
        if (!isEmptiedInline(*child)) child->handleEvent(event);
    }
}

// Touches.

View* BlockView::viewAt(PointExt point) {
    const auto [first, last] = childrenBetween(point.y, point.y);
    for (size_t i = last; i-- > first;) {
        View& child = *children[i];
        if (child.sysView || !child.Container(point.x, point.y)) continue;
        if (!child.isDisplayed() || child.isHidden() || isEmptiedInline(child)) continue;
        auto* block = dynamic_cast<BlockView*>(&child);
        return block ? block->viewAt({point.x - child.rect.x, point.y - child.rect.y}) : &child;
    }
    return this;
}

int BlockView::handleUIEvent(EventObj& event) {
    switch (event.typeId) {
        case EventPenDown:
        case EventPenUp:
        case EventPenLongTouch:
        case EventTouchCancel:
            return touchEvent(event);
        default:
            return View::handleUIEvent(event);
    }
}

int BlockView::touchEvent(EventObj& event) {
    auto& touched = extras().touched;
    auto* const pen = dynamic_cast<PenEvent*>(&event);  // a cancelled touch has no place
    const bool hasPlace = pen && pen->source;
    const CGPoint finger =
        hasPlace ? pen->source->convertPointToView({CGFloat(pen->x), CGFloat(pen->y)}, nullptr) : CGPoint();
    if (event.typeId == EventPenDown) {
        const JRef<View*> under = viewAt({pen->x, pen->y});
        touched.clear();
        for (View* view = under.get(); view; view = view == this ? nullptr : view->parent)
            touched.emplace_back(view, placeInWindow(*view));
        if (const JRef<HtmlPage*> page = getPage()) {
            // The end of an edit may run a script, so this comes first.
            page->setFocus(under.get());
            page->setHorizontalScrollContainer(JRef<View*>(this));
        }
    }
    // The edit that this touch ends may run a script, as may a timer. It may exchange a text under the
    // finger: the link around it is still meant. And it may move the page: the finger still means the same
    // spot.
    const auto left =
        std::ranges::find_if(touched, [](const auto& each) { return each.first && each.first->getPage(); });
    const JRef<View*> target = left == touched.end() ? this : left->first.get();
    if (hasPlace && left != touched.end()) {
        const CGPoint was = left->second, is = placeInWindow(*target);
        if (is != was) {
            const CGPoint meant = pen->source->convertPointFromView(
                {finger.x + is.x - was.x, finger.y + is.y - was.y}, nullptr);
            pen->x = int(std::lround(meant.x));
            pen->y = int(std::lround(meant.y));
        }
    }
    if (event.typeId == EventPenUp || event.typeId == EventTouchCancel) touched.clear();
    return target->handleEvent(event);
}

int BlockView::handleDrawEvent(DrawEvent& event) {
    paintSelfAndChildren(event);
    return 1;
}

int BlockView::handleOtherEvent(EventObj& event) {
    return event.typeId == EventScroll ? handleScrollEvent(static_cast<ScrollEvent&>(event)) : 0;
}
