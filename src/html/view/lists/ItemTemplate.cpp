#include "html/view/lists/ItemTemplate.h"

#include "html/view/core/MarkupFragment.h"
#include "html/view/lists/ListItem.h"
#include "markup/HtmlConst.h"
#include "os/utils/Encodings.h"

namespace {
constexpr int LastContainerTag = 36;  // tag ids above are texts, pictures and controls

bool isContainer(const Element& element) {
    return element.tagId <= LastContainerTag;
}

Element* findViewById(const std::string& id, const Element& within) {
    for (int i = 0; i < within.getElementCount(); ++i) {
        Element* child = within.getElement(i);
        if (child->attributes->getAttribute_Str(AttrId, "")->str() == id) return child;
        if (Element* found = isContainer(*child) ? findViewById(id, *child) : nullptr) return found;
    }
    return nullptr;
}

void renameItems(Element& element) {
    if (element.tagId == TagItem) {
        element.tagId = TagDiv;
        element.name = HtmlConst::tagName(TagDiv);
    }
    for (int i = 0; i < element.getElementCount(); ++i) renameItems(*element.getElement(i));
}

/// The text runs of an inline element carry its style and id, and stand in its parent too. So the new text
/// goes through the parser, inside the same start tag.
void replaceText(Element& font, const std::string& text, HtmlPage* page, ItemTemplate::Copy& copy) {
    Element* block = font.parent;
    if (!block || !isContainer(*block)) return;
    const JRef<HtmlDocument*> document = new HtmlDocument(page);
    const std::string markup = "<div>" + MarkupFragment::startTagOf(font) +
                               Utils::escapexml(newString(text))->str() + "</" + font.name->str() + "></div>";
    if (!document->loadXHtml(newString(markup))) return;
    copy.documents.push_back(document);

    int place = 0;
    while (place < block->getElementCount() && block->getElement(place) != &font) ++place;
    ++place;
    for (int i = 0; i < font.getElementCount(); ++i) block->children.removeAt(place);
    font.children.clear();
    const Element& parsed = *document->getRootElement();
    for (int i = 1; i < parsed.getElementCount(); ++i) {
        const JRef<Element*> run = parsed.getElement(i);
        run->parent = block;
        block->children.insert(run, place++);
        font.children.addElement(run);
    }
}
}  // namespace

void ItemTemplate::turnItemsIntoDivs(Element& root) {
    if (root.tagId == TagItem) renameItems(root);
}

Element* ItemTemplate::target(Element& root, const std::string& key) {
    if (key == ListItem::RootKey || !isContainer(root)) return &root;
    return key.empty() ? nullptr : findViewById(key, root);
}

ItemTemplate::Copy ItemTemplate::fill(const JsonNode& item, HtmlPage* page) const {
    const JRef<HtmlDocument*> document = new HtmlDocument(page);
    if (isEmpty(markup_) || !document->loadXHtml(markup_) || !document->getRootElement()) return {};
    Copy copy{document->getRootElement(), {document}};
    turnItemsIntoDivs(*copy.root);

    for (const JsonNode& values : item.children) {
        Element* element = target(*copy.root, unescapeJson(values.label));
        if (!element) continue;
        for (const JsonNode& value : values.children) {
            const int attribute = HtmlConst::attrId(value.label);
            const std::optional<std::string> text = ListItem::textOf(value);
            if (attribute == AttrUnknown || !text) continue;
            if (element->tagId == TagInline && (attribute == AttrText || attribute == AttrInnerhtml)) {
                replaceText(*element, *text, page, copy);
            } else {
                element->attributes->setAttribute(attribute,
                                                  AttributeSet::parseAttribute(attribute, newString(*text)));
            }
        }
        // Rows come and go; their pictures shouldn't be fetched each time.
        if (element->tagId == TagImg) element->attributes->setAttribute(AttrCached, newString("1"));
    }
    return copy;
}
