#include "html/view/InnerMarkup.h"

#include "html/HtmlPage.h"
#include "html/ViewFactory.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"

namespace {
/// The stretch from the first <tag> to the last </tag>, or the whole text between such tags.
JRef<String*> wrapped(const JRef<String*>& markup, const std::string& tag) {
    const std::string open = "<" + tag + ">", close = "</" + tag + ">";
    const std::string& text = markup->str();
    const size_t start = text.find(open), end = text.rfind(close);
    if (start != std::string::npos && end != std::string::npos && start < end) {
        return newString(text.substr(start, end + close.size() - start));
    }
    return newString(open + text + close);
}

/// The elements of a markup text, moved below the block's element. Their views hold the document from then
/// on; until they do the caller must.
std::vector<JRef<Element*>> parse(BlockView& block, const JRef<HtmlDocument*>& document,
                                  const JRef<String*>& markup, const std::string& tag) {
    std::vector<JRef<Element*>> elements;
    if (!markup || !document->loadXHtml(wrapped(markup, tag)) || !document->getRootElement()) return elements;
    const Element& root = *document->getRootElement();
    for (int i = 0; i < root.getElementCount(); ++i) {
        const JRef<Element*> element = root.getElement(i);
        element->parent = block.element.get();
        elements.push_back(element);
    }
    return elements;
}

void refresh(BlockView& block) {
    block.childrenChanged();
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
    block.element->children.clear();
    const JRef<HtmlDocument*> document = new HtmlDocument(block.getPage());
    for (const JRef<Element*>& element : parse(block, document, markup, tag)) {
        block.element->children.addElement(element);
        if (const JRef<View*> view = ViewFactory::create(element.get())) block.addChild(view, false);
    }
    refresh(block);
}

bool InnerMarkup::append(BlockView& block, const JRef<String*>& markup, const char* wrapper, bool atHead) {
    if (!block.element) return false;
    const JRef<HtmlDocument*> document = new HtmlDocument(block.getPage());
    std::vector<JRef<Element*>> elements = parse(block, document, markup, wrapper);
    if (elements.empty()) return false;
    // Each is put before the one that was put first.
    if (atHead) std::reverse(elements.begin(), elements.end());
    for (const JRef<Element*>& element : elements) {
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
