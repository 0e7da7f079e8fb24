#include "html/MarkupNotes.h"

#include <algorithm>
#include <set>

#include "html/HtmlPage.h"
#include "html/css/StyleRule.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/xml/MarkupFault.h"

namespace {

/// What a page's author has been told.
struct Told {
    static constexpr size_t Most = 20;
    std::set<std::string> faults;
};

bool isNews(HtmlPage& page, const std::string& fault) {
    std::set<std::string>& told = page.state<Told>().faults;
    return told.size() < Told::Most && told.insert(fault).second;
}

std::string textOf(const Element& element, int attribute) {
    return element.getAttributes()->getAttribute_Str(attribute, "")->str();
}

}  // namespace

void MarkupNotes::add(const Element& element, const std::string& fault) {
    const HtmlDocument* document = element.getDocument();
    auto* page = document ? static_cast<HtmlPage*>(document->page.get()) : nullptr;
    if (!page || !isNews(*page, fault)) return;
    std::string place = ", in the markup of a script";
    if (document == page->document.get()) {
        place = ", line " + std::to_string(lineOf(*document, element.startOffset));
    }
    KEST_LOG(LogWarn, "%s%s: %s", Utils::nameForAuthors(page->pageUrl).c_str(), place.c_str(), fault.c_str());
}

void MarkupNotes::addViewless(const Element& element, bool hasTypes) {
    const std::string tag = "<" + element.name->str() + ">";
    if (element.tagId == TagUnknown)
        add(element, "the tag " + tag + " is unknown");
    else if (hasTypes)
        add(element, "there is no " + tag + " of the type \"" + textOf(element, AttrType) + "\"");
    else if (!element.parent || element.parent->tagId != TagHead)
        add(element, "a " + tag + " has no effect here");
}

int MarkupNotes::lineOf(const HtmlDocument& document, int offset) {
    const std::string& markup = document.getText()->str();
    // A text begins behind the blanks around it.
    const size_t start = std::min(markup.find_first_not_of(" \t\r\n", size_t(offset)), markup.size());
    return 1 + static_cast<int>(std::count(markup.begin(), markup.begin() + ptrdiff_t(start), '\n'));
}

void MarkupNotes::addFromDocument(HtmlDocument& document) {
    for (const auto& [element, attribute] : document.strangeAttributes)
        add(*element, "<" + element->name->str() + "> has no attribute \"" + attribute + "\"");
    for (const JRef<Element*>& element : document.styledElements) {
        StyleFaults faults;
        readDeclarations(textOf(*element, AttrStyle), &faults);
        for (const StyleFault& fault : faults) add(*element, fault.text);
    }
    document.strangeAttributes.clear();
    document.styledElements.clear();
}

void MarkupNotes::addFromStyleSheet(HtmlPage& page, const StyleFaults& faults, const std::string& file,
                                    int firstLine) {
    for (const auto& [line, text] : faults)
        if (isNews(page, text))
            KEST_LOG(LogWarn, "%s, line %d: %s", file.c_str(), firstLine - 1 + line, text.c_str());
}
