// The markup that every item of a list is shown in, and how a copy of it takes the values of an item.
#pragma once

#include <map>
#include <string>

#include "markup/Element.h"
#include "markup/HtmlDocument.h"

class HtmlPage;
struct JsonNode;

class ItemTemplate {
  public:
    /// Makes no copies.
    ItemTemplate() = default;
    ItemTemplate(const JRef<String*>& markup, HtmlPage* page);

    /// The elements of one row; none without a template.
    JRef<HtmlDocument*> fill(const JsonNode& item, HtmlPage* page) const;

    /// The element of a row that a key of an item means, or null.
    static Element* target(Element& root, const std::string& key);
    /// An "item" element, and those in it, become "div" elements.
    static void turnItemsIntoDivs(Element& root);

  private:
    /// Where an inline element ("font", "a", "b" ...) stands in the markup. The parser hands its style and
    /// link on to the texts in it, so its values have to be written into the markup, not set afterwards.
    struct Inline {
        std::string name;
        size_t attributesEnd;  // before the ">" or "/>" of its start tag
        size_t end;
    };

    void findInlines(Element& root, const Element& within);
    std::string markupFor(const JsonNode& item) const;

    std::string markup_;
    std::map<std::string, Inline> inlines_;  // by id
};
