#include "html/view/core/InnerMarkup.h"

#include "html/HtmlPage.h"
#include "html/ViewFactory.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"

namespace {
std::string inTags(const std::string& markup, const std::string& tag) {
    return "<" + tag + ">" + markup + "</" + tag + ">";
}

/// The stretch from the first <tag> to the last </tag>, or the whole text between such tags.
std::string wrapped(const std::string& markup, const std::string& tag) {
    const std::string close = "</" + tag + ">";
    const size_t start = markup.find("<" + tag + ">"), end = markup.rfind(close);
    if (start == std::string::npos || end == std::string::npos || start > end) return inTags(markup, tag);
    return markup.substr(start, end + close.size() - start);
}

InnerMarkup::Parsed parseWhole(View& owner, const std::string& markup) {
    InnerMarkup::Parsed parsed{new HtmlDocument(owner.getPage()), {}};
    if (!parsed.document->loadXHtml(newString(markup)) || !parsed.document->getRootElement()) return parsed;
    const Element& root = *parsed.document->getRootElement();
    for (int i = 0; i < root.getElementCount(); ++i) {
        const JRef<Element*> element = root.getElement(i);
        element->parent = owner.element.get();
        parsed.elements.push_back(element);
    }
    return parsed;
}

void refresh(BlockView& block) {
    block.separateTexts();
    block.childrenChanged();
    block.clearContentSize();
    block.onStyleChanged(true);
}
}  // namespace

InnerMarkup::Parsed InnerMarkup::parse(View& owner, const JRef<String*>& markup, const char* tag) {
    return parseWhole(owner, inTags(cText(markup), tag));
}

InnerMarkup::Parsed InnerMarkup::parseStretch(View& owner, const JRef<String*>& markup, const char* tag) {
    return parseWhole(owner, wrapped(cText(markup), tag));
}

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
    const Parsed parsed = parse(block, markup, tag);
    for (const JRef<Element*>& element : parsed.elements) {
        block.element->children.addElement(element);
        if (const JRef<View*> view = ViewFactory::create(element.get())) block.addChild(view, false);
    }
    refresh(block);
}

bool InnerMarkup::append(BlockView& block, const JRef<String*>& markup, const char* wrapper, bool atHead) {
    if (!block.element || !markup) return false;
    auto [document, elements] = parseStretch(block, markup, wrapper);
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
