#include "html/view/lists/ItemTemplate.h"

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/lists/ListItem.h"
#include "markup/HtmlConst.h"
#include "os/utils/Encodings.h"

namespace {
bool isContainer(const Element& element) {
    return HtmlConst::isContainer(element.tagId);
}

Element* findViewById(const std::string& id, const Element& within) {
    for (int i = 0; i < within.getElementCount(); ++i) {
        Element* child = within.getElement(i);
        if (child->getAttribute(AttrId)->str() == id) return child;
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

/// Null for markup that isn't well-formed.
JRef<HtmlDocument*> parse(const std::string& markup, HtmlPage* page) {
    const JRef<HtmlDocument*> document = new HtmlDocument(page);
    if (markup.empty() || !document->loadXHtml(newString(markup))) return nullptr;
    ItemTemplate::turnItemsIntoDivs(*document->getRootElement());
    return document;
}

/// Calls use with the name, the id and the text of each value that is an attribute.
template <class Use>
void forEachAttribute(const JsonNode& values, Use use) {
    for (const JsonNode& value : values.children) {
        const int attribute = HtmlConst::attrId(value.label);
        if (attribute != AttrUnknown && value.isPlain())
            use(value.label, attribute, newString(value.plainText()));
    }
}

bool isContent(int attribute) {
    return attribute == AttrText || attribute == AttrInnerhtml;
}
}  // namespace

void ItemTemplate::turnItemsIntoDivs(Element& root) {
    if (root.tagId == TagItem) renameItems(root);
}

Element* ItemTemplate::target(Element& root, const std::string& key) {
    if (key == ListItem::RootKey || !isContainer(root)) return &root;
    return key.empty() ? nullptr : findViewById(key, root);
}

ItemTemplate::ItemTemplate(const JRef<String*>& markup, HtmlPage* page) : markup_(cText(markup)) {
    if (const JRef<HtmlDocument*> document = parse(markup_, page))
        findInlines(*document->getRootElement(), *document->getRootElement());
}

void ItemTemplate::findInlines(Element& root, const Element& within) {
    for (int i = 0; isContainer(within) && i < within.getElementCount(); ++i) {
        const Element& child = *within.getElement(i);
        const std::string id = child.getAttribute(AttrId)->str();
        if (child.tagId == TagInline && target(root, id) == &child) {
            const size_t attributesEnd = child.startOffset + MarkupFragment::startTagOf(child).size() - 1;
            inlines_[id] = {child.name->str(), attributesEnd, static_cast<size_t>(child.endOffset)};
        }
        findInlines(root, child);
    }
}

std::string ItemTemplate::markupFor(const JsonNode& item) const {
    std::map<size_t, std::pair<const Inline*, const JsonNode*>> named;  // in the order of the markup
    for (const JsonNode& values : item.children) {
        const auto found = inlines_.find(unescapeJson(values.label));
        if (found != inlines_.end()) named[found->second.attributesEnd] = {&found->second, &values};
    }

    std::string markup;
    size_t copied = 0;
    for (const auto& [place, element] : named) {
        if (place < copied) continue;  // it stood in a text that has been replaced
        markup.append(markup_, copied, place - copied);
        copied = place;
        JRef<String*> content;
        // Of two attributes of one name the later one counts.
        forEachAttribute(*element.second,
                         [&](const std::string& name, int attribute, const JRef<String*>& text) {
                             if (isContent(attribute)) {
                                 content = Utils::escapexml(text);
                             } else {
                                 markup += " " + name + "=\"" + Utils::escapexml(text)->str() + '"';
                             }
                         });
        if (!content) continue;
        markup += ">" + content->str() + "</" + element.first->name + ">";
        copied = element.first->end;
    }
    return markup.append(markup_, copied);
}

JRef<HtmlDocument*> ItemTemplate::fill(const JsonNode& item, HtmlPage* page) const {
    JRef<HtmlDocument*> document = parse(markupFor(item), page);
    if (!document) document = parse(markup_, page);
    if (!document) return nullptr;

    for (const JsonNode& values : item.children) {
        const std::string key = unescapeJson(values.label);
        Element* element = target(*document->getRootElement(), key);
        if (!element)
            MarkupNotes::add(*document->getRootElement(),
                             "the template of a list has no element \"" + key + "\"");
        else if (values.kind != JsonNode::Object)
            MarkupNotes::add(*element, "an item of a list needs {" + key + ": {text: ...}}");
        if (!element) continue;
        forEachAttribute(values, [element](const std::string&, int attribute, const JRef<String*>& text) {
            if (element->tagId == TagInline && isContent(attribute)) return;
            element->attributes->setAttribute(attribute, AttributeSet::parseAttribute(attribute, text));
        });
        // Rows come and go; their pictures shouldn't be fetched each time.
        if (element->tagId == TagImg) element->attributes->setAttribute(AttrCached, newString("1"));
    }
    return document;
}
