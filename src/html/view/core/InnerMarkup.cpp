#include "html/view/core/InnerMarkup.h"

#include "html/HtmlPage.h"
#include "html/ViewFactory.h"
#include "html/ViewRoles.h"
#include "html/view/core/MarkupFragment.h"
#include "markup/HtmlConst.h"
#include "os/utils/Encodings.h"

namespace {
/// The markup of elements without a view, which nothing else would keep.
struct KeptFragments {
    std::vector<MarkupFragment> all;
};

/// Words on both sides of a blank would grow together when the markup is written back.
bool hasBlankBetween(const Element& first, const Element& second) {
    if (!first.getDocument() || first.getDocument() != second.getDocument()) return false;
    if (first.endOffset >= second.startOffset) return false;
    const std::string& markup = first.getDocument()->getText()->str();
    const size_t next = markup.find_first_not_of(" \t\r\n", size_t(first.endOffset));
    return next == size_t(second.startOffset);
}

const OptionsRole* optionsOf(const Element& list) {
    if (!list.getDocument() || (list.tagId != TagSelect && list.tagId != TagEselect)) return nullptr;
    const auto* page = dynamic_cast<const HtmlPage*>(list.getDocument()->page.get());
    if (!page) return nullptr;
    for (const View* view : page->viewsByTag.views(list.getName())) {
        if (view->element.get() == &list) return dynamic_cast<const OptionsRole*>(view);
    }
    return nullptr;
}

std::string contentOf(const Element& holder);

/// As scripts have left it. What they haven't touched stands in the document.
std::string markupOf(const Element& element) {
    bool isChanged = element.isChanged;
    // The parent of what an inline element holds is the block around it.
    for (int i = 0; element.tagId == TagInline && i < element.getElementCount(); ++i)
        isChanged = isChanged || element.getElement(i)->isChanged;
    if (!isChanged) return element.toXml()->str();
    if (element.tagId == TagText)
        return Utils::escapexml(jrefCast<String*>(element.attributes->getAttribute(AttrValue)))->str();
    const OptionsRole* options = optionsOf(element);
    return MarkupFragment::startTagOf(element) +
           (options ? options->getInnerHtml()->str() : contentOf(element)) + "</" + element.name->str() + ">";
}

std::string contentOf(const Element& holder) {
    std::string markup;
    const Element* last = nullptr;
    for (int i = 0; i < holder.getElementCount(); ++i) {
        const Element& child = *holder.getElement(i);
        if (last && hasBlankBetween(*last, child)) markup += ' ';
        last = &child;
        markup += markupOf(child);
        // The runs of an inline element follow it as children too, and are already in its markup.
        if (child.tagId == TagInline) i += child.getElementCount();
    }
    return markup;
}

/// Binding the toggles anew visits the whole page, so it is left out where it would change nothing.
bool concernsToggles(HtmlPage& page, const JRef<String*>& markup) {
    const JRef<String*> tag = HtmlConst::tagName(TagToggle);
    return markup && std::ranges::any_of(page.viewsByTag.views(tag), [&](View* view) {
               auto* toggle = dynamic_cast<ToggleRole*>(view);
               if (!toggle) return false;
               const JRef<String*> bound = toggle->getBindId();
               return markup->lastIndexOflgnorecase(tag) >= 0 ||
                      (!isEmpty(bound) && markup->indexOf(bound) >= 0);
           });
}

/// Makes the views of elements that have become the block's children.
void addViews(BlockView& block, const MarkupFragment& fragment, const JRef<String*>& markup, bool atHead) {
    HtmlPage* page = block.getPage();
    const size_t before = block.children.size();
    for (const JRef<Element*>& element : fragment.elements()) {
        if (const JRef<View*> view = ViewFactory::create(element.get())) block.addChild(view, false);
    }
    const size_t added = block.children.size() - before;
    if (added == 0 && !fragment.isEmpty()) block.attachment<KeptFragments>().all.push_back(fragment);
    block.separateTexts(before, added);
    if (atHead) std::rotate(block.children.begin(), block.children.begin() + before, block.children.end());

    block.childrenChanged();
    if (page && concernsToggles(*page, markup)) page->resetToggleViewAttributes();
    block.clearContentSize();
    block.onStyleChanged(true);
}
}  // namespace

JRef<String*> InnerMarkup::read(const BlockView& block) {
    return newString(block.element ? contentOf(*block.element) : "");
}

bool InnerMarkup::replace(BlockView& block, const JRef<String*>& markup, const char* tag) {
    if (!block.element) return false;
    const MarkupFragment fragment(block, markup, tag);
    if (fragment.isFaulty()) return false;
    block.removeChildren();
    if (auto* kept = block.findAttachment<KeptFragments>()) kept->all.clear();
    fragment.replaceChildrenOf(*block.element);
    addViews(block, fragment, markup, false);
    return true;
}

bool InnerMarkup::append(BlockView& block, const JRef<String*>& markup, const char* wrapper, bool atHead) {
    if (!block.element || !markup) return false;
    const MarkupFragment fragment(block, MarkupFragment::stretchInside(markup, wrapper), "body");
    if (fragment.isEmpty()) return false;
    int place = atHead ? 0 : block.element->getElementCount();
    for (const JRef<Element*>& element : fragment.elements()) {
        element->parent = block.element.get();
        block.element->children.insert(element, place++);
    }
    block.element->noteChange();
    addViews(block, fragment, markup, atHead);
    return true;
}

void InnerMarkup::bindToggles(const BlockView& added) {
    HtmlPage* page = added.getPage();
    if (!page || !page->viewsByTag.first(HtmlConst::tagName(TagToggle))) return;  // spares reading the markup
    if (concernsToggles(*page, read(added))) page->resetToggleViewAttributes();
}
