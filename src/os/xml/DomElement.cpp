#include "os/xml/DomElement.h"

#include <algorithm>
#include <unordered_map>

#include "os/base/Texts.h"
#include "os/utils/Files.h"
#include "os/xml/DomParser.h"
#include "os/xml/XmlParser.h"

namespace {
JRef<String*> orEmpty(const JRef<String*>& text) {
    return text ? text : new String();
}
bool isNamed(const DomElement& element, const String& name) {
    return element.name ? element.name->compareTo(name) == 0 : name.length() == 0;
}

using Heights = std::unordered_map<const DomElement*, size_t>;

/// How many levels lie below the element. All of them are in the table afterwards, each visited once.
size_t heightOf(const DomElement& element, Heights& known) {
    if (const auto found = known.find(&element); found != known.end()) return found->second;
    size_t height = 0;
    for (int i = 0; i < element.children.length(); ++i)
        height = std::max(height, 1 + heightOf(*element.children.at<DomElement*>(i), known));
    return known[&element] = height;
}
}  // namespace

DomElement::~DomElement() {
    for (int i = 0; i < children.length(); ++i) {
        auto* child = children.at<DomElement*>(i);
        if (child->parent == this) child->parent = nullptr;  // a script may hold it longer
    }
}

JRef<String*> DomElement::getName() const {
    return orEmpty(name);
}
JRef<String*> DomElement::getText() const {
    return orEmpty(text);
}
JRef<String*> DomElement::getAttribute(const JRef<String*>& attribute) const {
    return orEmpty(jrefCast<String*>(attributes.get(attribute)));
}
JRef<String*> DomElement::getAttribute(const char* attribute) const {
    return orEmpty(jrefCast<String*>(attributes.get(attribute)));
}

void DomElement::setText(const JRef<String*>& newText) {
    text = newText;
    isReadText = false;
    int place = 0;
    for (int i = children.length() - 1; i >= 0; --i) {
        auto* piece = children.at<DomElement*>(i);
        if (piece->name) continue;
        if (piece->parent == this) piece->parent = nullptr;  // a script may hold it longer
        children.removeAt(i);
        place = i;
    }
    if (!children.isEmpty()) addPiece(place);
}

/// Beside other children the text has to stand in its place among them.
void DomElement::addPiece(int place) {
    if (isEmpty(text)) return;
    const JRef<DomElement*> piece = new DomElement(this);
    piece->text = text;
    children.insert(piece, place);
}

void DomElement::setAttribute(const JRef<String*>& attribute, const JRef<String*>& value) {
    attributes.put(attribute, orEmpty(value));
    storedAttributes_.insert(textOf(attribute.get()));
}
void DomElement::setAttribute(const char* attribute, const char* value) {
    setAttribute(newString(attribute), newString(value));
}
void DomElement::removeAttribute(const JRef<String*>& attribute) {
    attributes.remove(attribute);
}

void DomElement::sinkTo(size_t level) {
    if (level <= level_) return;
    level_ = level;
    for (int i = 0; i < children.length(); ++i) children.at<DomElement*>(i)->sinkTo(level + 1);
}

void DomElement::appendChild(const JRef<DomElement*>& child) {
    if (!child || child == this) return;
    Heights below;
    const size_t height = child->children.isEmpty() ? 0 : heightOf(*child, below);
    if (below.contains(this) || level_ + 1 + height > XmlParser::DeepestLevel) return;
    if (children.isEmpty()) addPiece(0);
    child->sinkTo(level_ + 1);
    child->parent = this;
    children.addElement(child);
}
bool DomElement::removeChild(const JRef<DomElement*>& child) {
    if (!child || !children.remove(child)) return false;
    child->parent = nullptr;
    return true;
}

JRef<DomElement*> DomElement::selectChildNode(const JRef<String*>& childName) const {
    return selectChildNode(cText(childName));
}
JRef<DomElement*> DomElement::selectChildNode(const char* childName) const {
    const String wanted(childName);
    for (int i = 0; i < children.length(); ++i) {
        if (isNamed(*children.at<DomElement*>(i), wanted)) return children.at<DomElement*>(i);
    }
    return nullptr;
}

JRef<ArrayList*> DomElement::selectChildNodes(const JRef<String*>& childName) const {
    return selectChildNodes(cText(childName));
}
JRef<ArrayList*> DomElement::selectChildNodes(const char* childName) const {
    const String wanted(childName);
    const JRef<ArrayList*> found = new ArrayList();
    for (int i = 0; i < children.length(); ++i) {
        if (isNamed(*children.at<DomElement*>(i), wanted)) found->addElement(children.elementAt(i));
    }
    return found;
}

JRef<ArrayList*> DomElement::selectNodesByName(const JRef<String*>& wanted) {
    const JRef<ArrayList*> found = new ArrayList();
    collect(cText(wanted), *found);
    return found;
}
void DomElement::collect(const String& wanted, ArrayList& into) {
    if (isNamed(*this, wanted)) into.addElement(this);
    for (int i = 0; i < children.length(); ++i) children.at<DomElement*>(i)->collect(wanted, into);
}

enum class TextIn { Element, Attribute, Markup };

/// References in a stored text stay as they are. Strict readers refuse "]]>", which may begin in the piece
/// before, and "&nbsp;", and take line breaks and tabs in attributes for blanks.
static void writeText(std::string_view text, TextIn place, bool isStored, std::string& to) {
    const bool isQuoted = place == TextIn::Attribute;
    constexpr size_t LongestReference = 12;
    for (size_t at = 0; at < text.size(); ++at) {
        const char character = text[at];
        const std::string_view name =
            text.substr(at + 1, character == '&' && isStored ? LongestReference : 0);
        const size_t end = name.find(';');
        const bool isReference =
            end != std::string_view::npos && XmlParser::referredCharacter(name.substr(0, end)) != 0;
        if (character == '<' && place != TextIn::Markup)
            to += "&lt;";
        else if (character == '>' && (at == 0 || text.substr(0, at).ends_with("]]")))
            to += "&gt;";
        else if (isQuoted && (character == '\n' || character == '\r' || character == '\t'))
            to.append("&#").append(std::to_string(character)).append(";");
        else if (character == '"' && isQuoted)
            to += "&#34;";  // some requests write "&quot;" as a quote again
        else if (character == '&' && !isReference)
            to += "&amp;";
        else if (name.starts_with("nbsp;"))
            to += "&#32;", at += 5;  // as it is read here
        else
            to += character;
    }
}

/// Scripts also store whole elements and CDATA sections as the text of an element.
static bool isMarkup(const std::string& text) {
    return text.find('<') != std::string::npos && DomParser::parseWhole(newString("<t>" + text + "</t>"));
}

JRef<String*> DomElement::toXml() const {
    std::string xml;
    write(xml);
    // XML has no way to write them, and strict readers refuse the whole document. Slides, for one, break
    // their lines with one.
    const auto isControl = [](unsigned char c) { return c < 0x20 && c != '\t' && c != '\n' && c != '\r'; };
    std::ranges::replace_if(xml, isControl, ' ');
    return newString(isEmpty(name) ? xml : xml + "\r\n");
}
void DomElement::write(std::string& to) const {
    const bool named = !isEmpty(name);
    if (named) {
        to.append("<").append(name->str()).append(" ");
        attributes.beginInterate();
        for (int i = 0; i < attributes.size(); ++i) {
            const std::string attribute = textOf(attributes.keyAt(i).get());
            to.append(attribute).append("=\"");
            writeText(textOf(attributes.valueAt(i).get()), TextIn::Attribute,
                      storedAttributes_.contains(attribute), to);
            to += "\" ";
        }
        attributes.endInterate();
        to += ">";
    }
    const auto isElement = [this](int index) {
        const auto* child = children.at<DomElement*>(index);
        return !child || !isEmpty(child->name);  // the tags of this element are such neighbours too
    };
    for (int i = 0; i < children.length(); ++i) {
        if (isElement(i - 1) && isElement(i)) to += "\r\n";
        children.at<DomElement*>(i)->write(to);
    }
    if (!children.isEmpty() && isElement(children.length() - 1)) to += "\r\n";
    if (children.isEmpty() && text) {
        const bool hasSection = text->str().find("<![CDATA[") != std::string::npos;
        if (!named || !isMarkup(text->str()))
            writeText(text->str(), TextIn::Element, !isReadText, to);
        else if (hasSection)
            to += text->str();
        else
            writeText(text->str(), TextIn::Markup, true, to);
    }
    if (named) to.append("</").append(name->str()).append(">");
}

bool DomElement::toXmlFile(const JRef<String*>& path) const {
    return Utils::writeTxtFile(path, toXml());
}
