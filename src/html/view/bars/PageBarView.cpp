#include "html/view/bars/PageBarView.h"

#include "html/HtmlPage.h"
#include "html/css/SkinInfo.h"
#include "html/view/bars/cells/CellGroup.h"
#include "html/view/containers/paged/PageControlView.h"
#include "markup/HtmlConst.h"
#include "os/utils/Sizes.h"

PageBarView::PageBarView(Element* of) : View(of) {
    View::parseBaseAttribute();
}

void PageBarView::setParent(View* newParent) {
    if (element && !std::exchange(hasReadEntries_, true)) {
        std::vector<JRef<Element*>> children;
        for (int i = 0; i < element->getElementCount(); ++i) children.emplace_back(element->getElement(i));
        entries_ = parseEntries(children, Origin::Page);
        numberEntries();
        entriesChanged();
    }
    View::setParent(newParent);
}

void PageBarView::initCssProperties() {
    setStyle();
    isBarStale_ = true;
}

JRef<String*> PageBarView::skinValue(const char* property) const {
    return skin ? skin->style.get(property) : nullptr;
}

int PageBarView::firstKnownWord(std::initializer_list<JRef<String*>> texts,
                                std::initializer_list<const char*> words, bool ignoresCase) {
    for (const JRef<String*>& text : texts) {
        if (isEmpty(text)) continue;
        int place = 0;
        for (const char* word : words) {
            if (ignoresCase ? text->equalsIgnoreCase(word) : text->equals(word)) return place;
            ++place;
        }
    }
    return -1;
}

// The native bar.

SizeExt PageBarView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    rect.height = styleHeight > SizeNotSet ? styleHeight : Utils::getPixelByDp(naturalHeight());
    return {rect.width, rect.height};
}

void PageBarView::createSysView() {
    if (!isDisplayed() || isHidden()) {
        removeFromSuperView();
        return;
    }
    // A bar that stays keeps how far it is scrolled, and a tap that is under way.
    const bool isFirst = !sysView;
    const bool isNew = isFirst || isBarStale_ || sysView->frame().size != rect.GetCGRect().size;
    if (isNew) {
        releaseSysView();
        sysView = makeNativeBar();
        isBarStale_ = false;
    }
    sysView->setFrame(rect.GetCGRect());
    const std::shared_ptr<UIView> above = parentSysView();
    if (above && sysView->superview() != above.get()) above->addSubview(sysView);
    if (isNew && followsShownPage(isFirst) && getPage()) {
        for (View* page : getPage()->viewsByTag.views(HtmlConst::tagName(TagPage))) synPageIndex(page);
    }
    if (parent) parent->onChildSysViewCreated(this);
}

void PageBarView::moveToNewPosition(RectExt) {
    createSysView();
}

CellGroup* PageBarView::nativeBar() const {
    return static_cast<CellGroup*>(sysView.get());
}

int PageBarView::getSelectedIndex() const {
    return sysView ? nativeBar()->getSelectIndex() : 0;
}

// Pages.

JRef<PageControlView*> PageBarView::boundPage(const BarEntry& entry) const {
    HtmlPage* page = getPage();
    if (!page || isEmpty(entry.bindPage)) return nullptr;
    return dynamic_cast<PageControlView*>(page->getElementById(entry.bindPage).get());
}

JRef<String*> PageBarView::idOfShownPage(const JRef<View*>& view) {
    auto* page = dynamic_cast<PageControlView*>(view.get());
    return page && page->getIsShow() && !isEmpty(page->getID()) ? page->getID() : nullptr;
}

// Inner markup.

MarkupFragment PageBarView::parse(const JRef<String*>& markup) const {
    return {*this, markup, HtmlConst::TagIdToName(getTagType())};
}

std::vector<JRef<BarEntry*>> PageBarView::parseEntries(const std::vector<JRef<Element*>>& elements,
                                                       Origin origin) {
    std::vector<JRef<BarEntry*>> parsed;
    for (const JRef<Element*>& child : elements) {
        if (child->tagId != TagText) parsed.push_back(makeEntry(*child, origin));
    }
    return parsed;
}

void PageBarView::setInnerHtml(const JRef<String*>& markup) {
    const MarkupFragment fragment = parse(markup);
    const std::vector<JRef<BarEntry*>> parsed = parseEntries(fragment.elements(), Origin::InnerHtml);
    if (parsed.empty()) return;
    fragment.replaceChildrenOf(*element);
    innerMarkup_ = fragment;
    entries_ = parsed;
    showNewEntries();
}

bool PageBarView::appendHtml(const JRef<String*>& markup, int position) {
    const MarkupFragment fragment = parse(markup);
    const std::vector<JRef<BarEntry*>> parsed = parseEntries(fragment.elements(), Origin::Appended);
    if (parsed.empty()) return false;
    entries_.insert(position == 1 ? entries_.begin() : entries_.end(), parsed.begin(), parsed.end());
    showNewEntries();
    return true;
}

void PageBarView::numberEntries() {
    for (size_t i = 0; i < entries_.size(); ++i) entries_[i]->index = static_cast<int>(i);
}

void PageBarView::showNewEntries() {
    numberEntries();
    entriesChanged();
    initCssProperties();
    // The bar's size doesn't depend on its entries, so nothing else has to move.
    if (sysView && sysView->superview()) createSysView();
}
