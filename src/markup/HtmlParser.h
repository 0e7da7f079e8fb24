// Builds the element tree of a page from its markup. Runs of text become elements of their own that carry
// what the inline tags around them say: font, link and style.
#pragma once

#include <memory>

#include "os/base/JRef.h"
#include "os/base/String.h"

class Element;
class HtmlDocument;
class XmlParser;

class HtmlParser {
  public:
    HtmlParser();
    ~HtmlParser();

    /// The root element, or null when the markup has a fault or no element.
    JRef<Element*> parse(const JRef<String*>& markup, HtmlDocument* document);
    /// What the user is told about the fault that ended the last parse, with its line.
    JRef<String*> getErrorStr() const;

  private:
    std::unique_ptr<XmlParser> tokenizer_;
};
