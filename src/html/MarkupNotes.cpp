#include "html/MarkupNotes.h"

#include <algorithm>
#include <set>

#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/css/StyleNames.h"
#include "html/css/StyleRule.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/xml/MarkupFault.h"

namespace {

/// What a page's author has been told. A page of another program has a hundred strange styles: they leave
/// room for what isn't shown at all.
struct Told {
    static constexpr size_t Most = 20;
    std::set<std::string> looks, contents;
};

bool isNews(std::set<std::string>& told, const std::string& fault) {
    return told.size() < Told::Most && told.insert(fault).second;
}

HtmlPage* pageOf(const Element& element) {
    const HtmlDocument* document = element.getDocument();
    return document ? static_cast<HtmlPage*>(document->page.get()) : nullptr;
}

void write(HtmlPage& page, const Element& element, const std::string& fault) {
    const HtmlDocument* document = element.getDocument();
    std::string place = ", in the markup of a script";
    if (document == page.document.get()) {
        place = ", line " + std::to_string(MarkupNotes::lineOf(*document, element.startOffset));
    }
    KEST_LOG(LogWarn, "%s%s: %s", Utils::nameForAuthors(Utils::fileForAuthors(page)).c_str(), place.c_str(),
             fault.c_str());
}

/// Of the styles that only a pop-up has, on its root.
bool isPopupStyle(const Element& element, const StyleFault& fault) {
    constexpr const char* names[] = {"lscreensize", "opacity", "vscreensize"};
    return element.tagId == TagHtml && std::ranges::any_of(names, [&fault](const char* name) {
               return fault.text == styleFault(name, "");
           });
}

}  // namespace

void MarkupNotes::add(const Element& element, const std::string& fault) {
    HtmlPage* page = pageOf(element);
    if (page && isNews(page->state<Told>().contents, fault)) write(*page, element, fault);
}

void MarkupNotes::addSkipped(const Element& element, std::initializer_list<int> read) {
    for (int i = 0; i < element.getElementCount(); ++i) {
        const Element& child = *element.getElement(i);
        if (child.tagId == TagText || child.tagId == TagInline ||
            std::ranges::find(read, child.tagId) != read.end())
            continue;
        // Programs on servers write such fields between the cells of a table.
        const bool isHidden =
            child.tagId == TagInput && child.getAttribute(AttrType)->equalsIgnoreCase("hidden");
        const std::string place = " in a <" + element.name->str() + ">";
        if (isHidden && (element.tagId == TagTable || element.tagId == TagTr))
            add(child, "a hidden <input> isn't sent" + place + ", but only from its cells");
        else
            add(child, "a <" + child.name->str() + "> shows nothing" + place);
    }
}

void MarkupNotes::addUnshownText(const Element& element, const char* attribute) {
    if (element.getElementCount() > 0)
        add(element, "a <" + element.name->str() + "> shows no text but its \"" + attribute + "\"");
}

void MarkupNotes::addEmpty(const Element& group) {
    if (group.getElementCount() == 0) add(group, "nothing stands in this <" + group.name->str() + ">");
}

void MarkupNotes::addViewless(const Element& element, bool hasTypes) {
    const std::string tag = "<" + element.name->str() + ">";
    if (element.tagId == TagUnknown)
        add(element, "the tag " + tag + " is unknown");
    else if (hasTypes)
        add(element, "there is no " + tag + " of the type \"" + element.getAttribute(AttrType)->str() + "\"");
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
    const auto addLook = [](const Element& element, const std::string& fault) {
        HtmlPage* page = pageOf(element);
        if (page && isNews(page->state<Told>().looks, fault)) write(*page, element, fault);
    };
    for (const auto& [element, attribute] : document.strangeAttributes)
        addLook(*element, "<" + element->name->str() + "> has no attribute \"" + attribute + "\"" +
                              (isStyle(attribute) ? ": it is a style" : ""));
    for (const JRef<Element*>& element : document.styledElements) {
        StyleFaults faults;
        readDeclarations(element->getAttribute(AttrStyle)->str(), &faults);
        for (const StyleFault& fault : faults)
            if (!isPopupStyle(*element, fault)) addLook(*element, fault.text);
    }
    const Element& root = *document.getRootElement();
    const std::string& markup = document.getText()->str();
    const size_t behind =
        root.endOffset > 0 ? markup.find_first_not_of(" \t\r\n", size_t(root.endOffset)) : markup.npos;
    if (behind != markup.npos && markup.compare(behind, 4, "<!--") != 0)
        add(Element(&document, nullptr, root.endOffset, 0),
            "what stands behind </" + root.name->str() + "> is left out");
    document.strangeAttributes.clear();
    document.styledElements.clear();
}

void MarkupNotes::addFromStyleSheet(HtmlPage& page, const StyleFaults& faults, const std::string& file,
                                    int firstLine) {
    for (const auto& [line, text] : faults)
        if (isNews(page.state<Told>().looks, text))
            KEST_LOG(LogWarn, "%s, line %d: %s", file.c_str(), firstLine - 1 + line, text.c_str());
}
