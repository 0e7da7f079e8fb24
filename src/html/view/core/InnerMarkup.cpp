#include "html/view/core/InnerMarkup.h"

#include "html/HtmlPage.h"
#include "html/ViewFactory.h"
#include "html/view/core/MarkupFragment.h"
#include "markup/HtmlConst.h"

namespace {
void refresh(BlockView& block) {
    block.separateTexts();
    block.childrenChanged();
    HtmlPage* page = block.getPage();
    if (page && page->viewsByTag.first(HtmlConst::tagName(TagToggle))) page->resetToggleViewAttributes();
    block.clearContentSize();
    block.onStyleChanged(true);
}
}  // namespace

JRef<String*> InnerMarkup::read(const BlockView& block) {
    std::string markup;
    for (size_t i = 0; i < block.children.size(); ++i) {
        View& child = *block.children[i];
        markup += child.toXml()->str();
        // The runs of an inline element are children too, and already in its markup.
        if (BlockView::isEmptiedInline(child)) i += child.element->getElementCount();
    }
    return newString(markup);
}

void InnerMarkup::replace(BlockView& block, const JRef<String*>& markup, const char* tag) {
    if (!block.element) return;
    for (const JRef<View*>& child : block.children) child->removeView();
    block.children.clear();
    const MarkupFragment fragment(block, markup, tag);
    fragment.replaceChildrenOf(*block.element);
    for (const JRef<Element*>& element : fragment.elements()) {
        if (const JRef<View*> view = ViewFactory::create(element.get())) block.addChild(view, false);
    }
    refresh(block);
}

bool InnerMarkup::append(BlockView& block, const JRef<String*>& markup, const char* wrapper, bool atHead) {
    if (!block.element || !markup) return false;
    const MarkupFragment fragment = MarkupFragment::unwrapping(block, markup, wrapper);
    std::vector<JRef<Element*>> elements = fragment.elements();
    if (elements.empty()) return false;
    // Each is put before the one that was put first.
    if (atHead) std::reverse(elements.begin(), elements.end());
    for (const JRef<Element*>& element : elements) {
        element->parent = block.element.get();
        if (atHead) {
            block.element->children.insert(element, 0);
        } else {
            block.element->children.addElement(element);
        }
        if (const JRef<View*> view = ViewFactory::create(element.get())) block.addChild(view, atHead);
    }
    refresh(block);
    return true;
}
