#include "html/view/core/PageView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/bars/TitleView.h"
#include "html/view/core/native/canvas.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "os/base/ArrayList.h"

namespace {
bool isInBand(const View& child) {
    const int tag = child.getTagType();
    return tag == TagBody || tag == TagLeftcontainer || tag == TagRightcontainer;
}

/// What lies over the page or isn't shown at all.
bool takesNoRoom(const View& child) {
    switch (child.getTagType()) {
        case TagFixset:
        case TagDialogset:
        case TagDialog:
        case TagContextmenu:
        case TagDragrefresh:
        case TagMeta:
        case TagBase:
            return true;
        default:
            return !child.isDisplayed();
    }
}
}  // namespace

PageView::PageView(Element* of) : BlockView(of) {}

void PageView::setParent(View* newParent) {
    BlockView::setParent(newParent);
    addDefaultTitle();
}

void PageView::addDefaultTitle() {
    HtmlPage* page = getPage();
    if (!page || !page->hasDefaultTitle) return;
    ArrayList titles;
    // The register spares the walk through all views, but may know titles of the page's former content.
    if (page->viewsByTag.first(HtmlConst::tagName(TagTitle))) getViews(titles, TagTitle);
    if (titles.length() > 0) return;
    // Not part of the document: scripts and the page's markup don't see it.
    const JRef<Element*> title = new Element(page->getDocument(), element.get(), 0, 0);
    title->tagId = TagTitle;
    addChild(new TitleView(title.get()), true);
}

SizeExt PageView::setSize(int pageWidth, int pageHeight, int, int) {
    rect = {0, 0, pageWidth, pageHeight};
    int used = 0;
    for (const JRef<View*>& child : children) {
        if (getIsNeedLayoutSubViews()) child->markForLayout(true);
        if (takesNoRoom(*child)) {
            child->rect = {};
            child->setIsNeedLayout(true);  // it can't answer the size that it had
            child->setSize(pageWidth, pageHeight, SizeNotSet, SizeNotSet);
        } else if (!isInBand(*child)) {
            used += setchildSize(child, pageWidth, pageHeight).height;
        }
    }
    const int bandHeight = std::max(0, pageHeight - used);

    int y = 0;
    bool isBandPlaced = false;
    for (const JRef<View*>& child : children) {
        if (takesNoRoom(*child)) continue;
        if (isInBand(*child)) {
            if (!isBandPlaced) placeBand(y, pageWidth, bandHeight);
            if (!isBandPlaced) y += bandHeight;
            isBandPlaced = true;
            continue;
        }
        child->rect.setLocation({child->marginLeft, y + child->marginTop});
        y += child->marginTop + child->rect.height + child->marginBottom;
    }
    for (const JRef<View*>& child : children) child->clearLayoutMarks();
    clearLayoutMarks();
    contentWidth = pageWidth;
    contentHeight = pageHeight;
    if (paper_) moveChildsToNewPosition();  // the page is shown already
    return {pageWidth, pageHeight};
}

void PageView::layoutAgain() {
    setSize(rect.width, rect.height, SizeNotSet, SizeNotSet);
    if (const std::shared_ptr<UIView> pageView = needSysView()) pageView->setNeedsDisplay();
}

void PageView::placeBand(int y, int width, int height) {
    // The side containers say how wide they are; the body takes what they leave.
    const auto place = [&](View& child, int available) {
        const int left = child.marginLeft = child.style.getMarginLeft(width);
        const int right = child.marginRight = child.style.getMarginRight(width);
        const int top = child.marginTop = child.style.getMarginTop(width);
        const int bottom = child.marginBottom = child.style.getMarginBottom(width);
        int childWidth = child.style.getStyleWidth(width), childHeight = child.style.getStyleHeight(height);
        if (childWidth < 0 || childWidth > available - left - right) childWidth = available - left - right;
        if (childHeight < 0) childHeight = height - top - bottom;
        child.setSize(childWidth, childHeight, childWidth, childHeight);
        child.rect.setLocation({left, y + top});
        return left + child.rect.width + right;
    };
    int rest = width, x = 0;
    std::vector<int> widths(children.size());
    for (const bool isBodyTurn : {false, true}) {
        for (size_t i = 0; i < children.size(); ++i) {
            View& child = *children[i];
            if (!isInBand(child) || takesNoRoom(child) || (child.getTagType() == TagBody) != isBodyTurn)
                continue;
            widths[i] = place(child, rest);
            rest -= widths[i];
        }
    }
    for (size_t i = 0; i < children.size(); ++i) {
        if (widths[i] == 0) continue;
        children[i]->rect.x += x;
        x += widths[i];
    }
}

std::shared_ptr<UIView> PageView::needSysView() {
    HtmlPage* page = getPage();
    return page ? page->getSysView() : nullptr;
}

void PageView::createSysView() {
    HtmlPage* page = getPage();
    const std::shared_ptr<UIView> pageView = needSysView();
    if (!page || !pageView) return;
    if (!paper_) {
        paper_ = std::make_shared<canvas>(CGRect());
        paper_->setUserInteractionEnabled(false);
        paper_->setWnd(WeakRef<Module>(page));
    }
    paper_->setFrame(rect.GetCGRect());
    pageView->insertSubview(paper_, 0);
    for (const JRef<View*>& child : children) child->createSysView();
    for (const JRef<View*>& child : children) {
        // They lie over everything that was made before.
        if (child->getTagType() == TagFixset) child->moveToNewPosition(child->rect);
    }
}

void PageView::removeFromSuperView() {
    if (paper_) paper_->removeFromSuperview();
    for (const JRef<View*>& child : children) child->removeFromSuperView();
}
