// A block's children and what it passes on to them. BlockViewLayout.cpp places them, BlockViewDrawing.cpp
// paints them and takes their touches, BlockViewScrolling.cpp scrolls them.
#include "html/view/core/BlockView.h"

#include "html/HtmlPage.h"
#include "html/ViewFactory.h"
#include "html/view/core/BlockViewExtras.h"
#include "html/view/text/LabelView.h"
#include "markup/Element.h"
#include "os/base/ArrayList.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"
#include "os/image/ImageExt.h"

BlockView::BlockView(Element* of) : View(of) {}

BlockView::~BlockView() {
    // Scripts may still hold a child.
    for (const JRef<View*>& child : children) child->parent = nullptr;
}

BlockView::Extras& BlockView::extras() {
    if (!extras_) extras_ = std::make_unique<Extras>();
    return *extras_;
}

void BlockView::forgetRows() {
    if (extras_) extras_->rows.clear();
}

bool BlockView::isEmptiedInline(const View& child) {
    return child.getTagType() == TagInline && child.element->getElementCount() > 0;
}

void BlockView::setParent(View* newParent) {
    View::setParent(newParent);
    createChildren();
}

void BlockView::resetParent(View* newParent) {
    View::setParent(newParent);
    for (const JRef<View*>& child : children) child->resetParent(this);
}

void BlockView::removeChild(View& child) {
    const JRef<View*> kept = &child;
    child.removeView();
    child.parent = nullptr;
    std::erase(children, kept);
    if (element) {
        element->children.remove(child.element);
        element->noteChange();
    }
    forgetRows();
    markForLayout(false);
    onStyleChanged(true);
}

void BlockView::removeChildren() {
    for (const JRef<View*>& child : children) child->removeView();
    for (const JRef<View*>& child : children) child->parent = nullptr;
    children.clear();
    forgetRows();
}

void BlockView::createChildren() {
    removeChildren();
    const int count = element ? element->getElementCount() : 0;
    children.reserve(count);
    for (int i = 0; i < count; ++i) {
        const JRef<View*> child = ViewFactory::create(element->getElement(i));
        if (!child) continue;
        children.push_back(child);
        child->setParent(this);
    }
    separateTexts();
}

void BlockView::separateTexts(size_t first, size_t count) {
    View* before = nullptr;
    for (size_t i = first; i < first + count; ++i) {
        View* child = children[i].get();
        if (child->getTagType() == TagInline) continue;
        if (LabelView* text = before ? LabelView::of(*before) : nullptr) {
            text->setNext(*child);
        } else if (LabelView* after = before ? LabelView::of(*child) : nullptr) {
            after->setPrevious(*before);
        }
        before = child;
    }
}

void BlockView::addChild(const JRef<View*>& child, bool atHead) {
    children.insert(atHead ? children.begin() : children.end(), child);
    forgetRows();
    child->setParent(this);
    child->markForLayout(true);
}

void BlockView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    for (const JRef<View*>& child : children) {
        child->getParagraphPostParams(params);
        // Neither the children nor this block need be there any more.
        if (!Global::getGlobal()->getCanFormSubmitData()) return;
    }
}

void BlockView::getViews(ArrayList& into, int tagId) {
    View::getViews(into, tagId);
    for (const JRef<View*>& child : children) child->getViews(into, tagId);
}

void BlockView::getViewbyName(const JRef<String*>& viewName, const JRef<ArrayList*>& into) {
    View::getViewbyName(viewName, into);
    for (const JRef<View*>& child : children) child->getViewbyName(viewName, into);
}

void BlockView::removeView() {
    for (const JRef<View*>& child : children) child->removeView();
    View::removeView();
}

int BlockView::handlePenLongTouchEvent(PenLongTouchEvent&) {
    return 0;
}

void BlockView::resetAllAttrsAndStyle(bool force) {
    const bool restyles = force || hasLandscapeStyle();
    View::resetAllAttrsAndStyle(force);
    if (restyles) markForLayout(true);
    for (const JRef<View*>& child : children) child->resetAllAttrsAndStyle(restyles);
}

void BlockView::onStyleChanged(bool layoutChanged) {
    if (layoutChanged) backgroundImage = backgroundClickImage = nullptr;
    View::onStyleChanged(layoutChanged);
}

// What hears of these may run scripts, which change the block.
void BlockView::childViewOnStart() {
    for (const JRef<View*>& child : std::vector(children)) child->childViewOnStart();
}

void BlockView::childViewOnStop() {
    for (const JRef<View*>& child : std::vector(children)) child->childViewOnStop();
}

void BlockView::didEnterBackground() {
    for (const JRef<View*>& child : std::vector(children)) child->didEnterBackground();
}

void BlockView::didBecomeActive() {
    for (const JRef<View*>& child : std::vector(children)) child->didBecomeActive();
}
