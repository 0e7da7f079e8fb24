#include "os/xml/DomParser.h"

#include "os/base/Texts.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/xml/MarkupFault.h"
#include "os/xml/XmlParser.h"
#include "platform/base/Ascii.h"

namespace {
/// An element's own text is that of its pieces, which are its children without a name.
void joinTexts(DomElement& element) {
    std::string joined;
    for (int i = 0; i < element.children.length(); ++i) {
        const auto* child = element.children.at<DomElement*>(i);
        if (!child->name && child->text) joined += child->text->str();
    }
    if (!joined.empty()) element.text = newString(joined);
}

JRef<DomElement*> readTree(const JRef<String*>& text, bool mayStayOpen) {
    XmlParser tokenizer(Utils::inUtf8(text));
    JRef<DomElement*> root;
    DomElement* current = nullptr;
    while (true) {
        switch (tokenizer.read()) {
            case EventFault:
                return nullptr;
            case EventEndOfDocument:
                if (current && !mayStayOpen) return nullptr;
                for (; current; current = current->parent) joinTexts(*current);
                return root;
            case EventStartTag: {
                const JRef<DomElement*> element = new DomElement(current);
                element->name = newString(tokenizer.text());
                for (const auto& attribute : tokenizer.attributes()) {
                    element->attributes.put(newString(attribute.name), newString(attribute.value));
                }
                if (current) {
                    current->children.addElement(element);
                } else {
                    root = element;
                }
                current = element.get();
                break;
            }
            case EventEndTag:
                joinTexts(*current);
                current = current->parent;
                break;
            case EventText:
            case EventBrokenText:  // a bare "&" in a settings file is meant as it stands
                if (current) {
                    const JRef<DomElement*> piece = new DomElement(current);
                    piece->text = newString(tokenizer.text());
                    piece->isReadText = true;
                    current->children.addElement(piece);
                }
                break;
            default:
                break;
        }
    }
}

}  // namespace

JRef<DomElement*> DomParser::parseXmlText(const JRef<String*>& text) {
    return readTree(text, true);
}

JRef<DomElement*> DomParser::parseWhole(const JRef<String*>& text) {
    return readTree(text, false);
}

bool DomParser::isRoot(const char* name, const JRef<String*>& text) {
    XmlParser markup(text);
    ParseEventType event = markup.read();
    while (event != EventStartTag && event != EventFault && event != EventEndOfDocument)
        event = markup.read();
    if (event != EventStartTag) return false;
    const std::string_view found = markup.text();
    return equalsIgnoringCase(found.substr(found.find(':') + 1), name);
}

JRef<DomElement*> DomParser::parseXmlFile(const JRef<String*>& path, bool mayStayOpen) {
    const JRef<String*> text = Utils::readTxtFile(path);
    if (isEmpty(text)) return nullptr;
    const JRef<DomElement*> root = readTree(text, mayStayOpen);
    if (!root) Utils::logMarkupFault(path, text);
    return root;
}
