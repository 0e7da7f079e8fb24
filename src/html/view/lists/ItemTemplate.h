// The markup that every item of a list is shown in, and how a copy of it takes the values of an item.
#pragma once

#include <vector>

#include "markup/Element.h"
#include "markup/HtmlDocument.h"

class HtmlPage;
struct JsonNode;

class ItemTemplate {
  public:
    /// The elements of one row. Their views keep the documents alive; until there are views, this record
    /// does.
    struct Copy {
        JRef<Element*> root;
        std::vector<JRef<HtmlDocument*>> documents;
    };

    /// Without markup no copies are made.
    explicit ItemTemplate(JRef<String*> markup = nullptr) : markup_(std::move(markup)) {}

    /// Without a root when there is no template.
    Copy fill(const JsonNode& item, HtmlPage* page) const;

    /// The element of a row that a key of an item means, or null.
    static Element* target(Element& root, const std::string& key);
    /// An "item" element, and those in it, become "div" elements.
    static void turnItemsIntoDivs(Element& root);

  private:
    JRef<String*> markup_;
};
