// Tells the author of a page, in the log, what in its markup has no effect: each thing once, with its place.
#pragma once

#include <initializer_list>
#include <string>

#include "html/css/StyleRule.h"

class Element;
class HtmlDocument;
class HtmlPage;

namespace MarkupNotes {

void add(const Element& element, const std::string& fault);
/// For an element that makes no view; some tags make one for certain types only.
void addViewless(const Element& element, bool hasTypes);
/// For the children of an element that shows only texts and, perhaps, some other tags.
void addSkipped(const Element& element, std::initializer_list<int> read = {});
/// For an element that takes its text from that attribute alone.
void addUnshownText(const Element& element, const char* attribute);
/// For an element that has its entries in groups.
void addEmpty(const Element& group);
/// The line on which the markup goes on from there.
int lineOf(const HtmlDocument& document, int offset);
/// The attributes and styles of a document that has just been read.
void addFromDocument(HtmlDocument& document);
/// The sheet begins on that line of the file.
void addFromStyleSheet(HtmlPage& page, const StyleFaults& faults, const std::string& file, int firstLine);

}  // namespace MarkupNotes
