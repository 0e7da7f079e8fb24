#include "html/js/data/JSXMLDocumentValue.h"

#include <span>
#include <unordered_map>

#include "html/HtmlPage.h"
#include "html/js/engine/ScriptElements.h"
#include "os/xml/DomParser.h"

using enum ScriptProperty::Access;

JSXMLElementValue::JSXMLElementValue(const JRef<DomElement*>& element) : element_(element), root_(element) {
    while (root_ && root_->parent) root_ = root_->parent;
}

bool JSXMLElementValue::equals(const Object& other) {
    const auto* value = dynamic_cast<const JSXMLElementValue*>(&other);
    return value && value->element_ == element_ && value->root_ == root_;
}

ScriptValue JSXMLElementValue::of(const JRef<DomElement*>& element) {
    return element ? xMLElementClass_.of(new JSXMLElementValue(element)) : nullptr;
}

namespace {

/// The first element from this one down whose "id" is the text, or null.
JRef<DomElement*> searchId(const JRef<DomElement*>& from, const JRef<String*>& id) {
    static const JRef<String*> name = newString("id");
    if (!from || from->getAttribute(name)->equals(id)) return from;
    for (int i = 0; i < from->children.length(); i++) {
        if (auto found = searchId(from->children.at<DomElement*>(i), id)) return found;
    }
    return nullptr;
}

/// The elements from one down, by id and by name: loops look up one after the other. The page keeps it until
/// a script changes an id, a name or a tree.
class XmlIndex {
  public:
    static void noteChange() { changes_++; }

    /// Null when a search is as fast.
    static const XmlIndex* of(HtmlPage* page, const JRef<DomElement*>& from, const JRef<String*>& wanted) {
        constexpr int FewQuestions = 16;  // between two changes cost less than making it
        if (!page || !from || isEmpty(wanted)) return nullptr;
        auto& index = page->state<XmlIndex>();
        if (index.from_.get() != from.get() || index.state_ != changes_) {
            index = {};
            index.from_ = from.get();
            index.state_ = changes_;
        }
        if (index.questions_ > FewQuestions) return &index;
        if (++index.questions_ <= FewQuestions) return nullptr;
        index.add(*from);
        return &index;
    }

    DomElement* withId(const String& id) const {
        const auto found = byId_.find(id.c_str());
        return found == byId_.end() ? nullptr : found->second;
    }
    std::span<DomElement* const> named(const String& name) const {
        const auto found = byName_.find(name.c_str());
        return found == byName_.end() ? std::span<DomElement* const>() : found->second;
    }
    uint64_t state() const { return state_; }

  private:
    void add(DomElement& element) {
        if (const JRef<String*> id = element.getAttribute("id"); !isEmpty(id))
            byId_.try_emplace(id->c_str(), &element);
        if (element.name) byName_[element.name->c_str()].push_back(&element);
        for (int i = 0; i < element.children.length(); i++) add(*element.children.at<DomElement*>(i));
    }

    static inline uint64_t changes_ = 1;
    WeakRef<DomElement> from_;
    uint64_t state_ = 0;
    int questions_ = 0;
    std::unordered_map<std::string, DomElement*> byId_;
    std::unordered_map<std::string, std::vector<DomElement*>> byName_;
};

ScriptValue elementWithId(const JRef<DomElement*>& from, ScriptCall& call) {
    const JRef<String*> id = call[0].text();
    const XmlIndex* index = XmlIndex::of(call.page(), from, id);
    return JSXMLElementValue::of(index ? JRef<DomElement*>(index->withId(*id)) : searchId(from, id));
}

const DomElement* rootOf(const DomElement& element) {
    const DomElement* root = &element;
    while (root->parent) root = root->parent;
    return root;
}

ScriptValue elementsNamed(const JRef<DomElement*>& from, ScriptCall& call) {
    const JRef<String*> name = call[0].text();
    if (const XmlIndex* index = XmlIndex::of(call.page(), from, name)) {
        const std::span<DomElement* const> found = index->named(*name);
        return ScriptElements::of(
            found.data(), found.size(), [found](size_t i) { return JSXMLElementValue::of(found[i]); },
            rootOf(*from), index->state());
    }
    const JRef<ArrayList*> found = from->selectNodesByName(name);
    const auto value = [found](size_t i) {
        return JSXMLElementValue::of(found->at<DomElement*>(static_cast<int>(i)));
    };
    return ScriptElements::of(found->data(), static_cast<size_t>(found->length()), value, rootOf(*from));
}

// ---- documents

void parseText(JSXMLDocumentValue& document, ScriptCall& call) {
    XmlIndex::noteChange();
    document.rootElement = DomParser::parseWhole(call[0].text());
}

ScriptValue parseFile(JSXMLDocumentValue& document, ScriptCall& call) {
    HtmlPage* page = call.page();
    const JRef<String*> path = call[0].text();
    XmlIndex::noteChange();
    document.rootElement = DomParser::parseXmlFile(page ? page->getUrlPath(path) : path, false);
    return document.rootElement ? JSXMLElementValue::of(document.rootElement) : ScriptValue();
}

/// Null, not an empty array, when no element has the name.
ScriptValue documentElementsByName(JSXMLDocumentValue& document, ScriptCall& call) {
    if (!document.rootElement) return nullptr;
    const ScriptValue found = elementsNamed(document.rootElement, call);
    return ScriptElements::in(found)->count == 0 ? ScriptValue(nullptr) : found;
}

ScriptValue createElement(JSXMLDocumentValue&, ScriptCall& call) {
    JRef<DomElement*> element = new DomElement;
    element->name = call[0].text();
    return JSXMLElementValue::of(element);
}

void appendRoot(JSXMLDocumentValue& document, ScriptCall& call) {
    XmlIndex::noteChange();
    if (auto* element = call[0].native<JSXMLElementValue>()) document.rootElement = element->getDomElement();
}

ScriptValue documentXml(JSXMLDocumentValue& document) {
    return document.rootElement ? ScriptValue(document.rootElement->toXml()) : ScriptValue();
}

// ---- elements

/// What an operation of the element answers; undefined without an element.
template <auto operation>
ScriptValue read(JSXMLElementValue& value) {
    const JRef<DomElement*>& element = value.getDomElement();
    return element ? ScriptValue((element.get()->*operation)()) : ScriptValue();
}

ScriptValue attributes(JSXMLElementValue& value) {
    if (!value.getDomElement()) return {};
    HashMap& map = value.getDomElement()->attributes;
    ScriptValue::List list;
    map.beginInterate();
    for (int i = 0; i < map.size(); i++) {
        JRef<JSXMLAttributeValue*> attribute = new JSXMLAttributeValue;
        attribute->name = jrefCast<String*>(map.keyAt(i));
        attribute->value = jrefCast<String*>(map.valueAt(i));
        list.push_back(JSXMLAttributeValue::xMLAttributeClass_.of(attribute));
    }
    map.endInterate();
    return list;
}

ScriptValue childNodes(JSXMLElementValue& value) {
    const JRef<DomElement*>& element = value.getDomElement();
    if (!element) return {};
    const ArrayList& children = element->children;
    const auto child = [&children](size_t i) {
        return JSXMLElementValue::of(children.at<DomElement*>(static_cast<int>(i)));
    };
    return ScriptElements::of(children.data(), static_cast<size_t>(children.length()), child,
                              rootOf(*element));
}

ScriptValue parentNode(JSXMLElementValue& value) {
    return value.getDomElement() ? JSXMLElementValue::of(value.getDomElement()->parent) : ScriptValue();
}

ScriptValue attribute(JSXMLElementValue& value, const JRef<String*>& name) {
    return value.getDomElement() ? ScriptValue(value.getDomElement()->getAttribute(name)) : ScriptValue();
}

void setAttribute(JSXMLElementValue& value, const JRef<String*>& name, const JRef<String*>& text) {
    if (name->equals("id")) XmlIndex::noteChange();
    if (value.getDomElement()) value.getDomElement()->setAttribute(name, text);
}

void setText(JSXMLElementValue& value, ScriptArgument text) {
    const JRef<DomElement*>& element = value.getDomElement();
    if (!element) return;
    // The pieces of text in the element go, with what a script has put into one.
    for (int i = 0; i < element->children.length(); i++) {
        const auto* child = element->children.at<DomElement*>(i);
        if (!child->name && !(child->attributes.isEmpty() && child->children.isEmpty()))
            XmlIndex::noteChange();
    }
    element->setText(text.text());
}

ScriptValue appendChild(JSXMLElementValue& value, ScriptCall& call) {
    if (call.count() != 1) return call.fail("appendChild Parameter count Error!");
    auto* child = call[0].native<JSXMLElementValue>();
    const JRef<DomElement*>& parent = value.getDomElement();
    if (!parent || !child || !child->getDomElement()) return {};
    XmlIndex::noteChange();
    parent->appendChild(child->getDomElement());
    return {};
}

ScriptValue removeChild(JSXMLElementValue& value, ScriptCall& call) {
    if (call.count() != 1) return call.fail("appendChild Parameter count Error!");
    auto* child = call[0].native<JSXMLElementValue>();
    const JRef<DomElement*>& parent = value.getDomElement();
    XmlIndex::noteChange();
    if (parent && child) parent->removeChild(child->getDomElement());
    return {};
}

ScriptValue elementsByName(JSXMLElementValue& value, ScriptCall& call) {
    const JRef<DomElement*>& element = value.getDomElement();
    return element && !element->children.isEmpty() ? elementsNamed(element, call) : nullptr;
}

}  // namespace

const ScriptClass JSXMLDocumentValue::xMLDocumentClass_{
    .name = "XMLDocument",
    .construct = [](ScriptCall&) { return new JSXMLDocumentValue; },
    .illegal = "xMLDocument",
    .properties = {{"rootElement -> XMLElement // never null: getRootElement tells whether there is one", 0,
                    ReadOnly,
                    [](JSXMLDocumentValue& document) {
                        return JSXMLElementValue::xMLElementClass_.of(
                            new JSXMLElementValue(document.rootElement));
                    }},
                   {"objName", 1, ReadOnly, "xmldocument"}},
    .methods = {{"parseXmlText(text) // getRootElement() is null for a faulty text", parseText},
                {"parseXmlFile(path) -> XMLElement or undefined // the root", parseFile},
                {"getElementById(id) -> XMLElement or null",
                 [](JSXMLDocumentValue& document, ScriptCall& call) {
                     return elementWithId(document.rootElement, call);
                 }},
                {"getElementsByName(name) -> XMLElement[] or null", documentElementsByName},
                {"createElement(name) -> XMLElement", createElement},
                {"toXml(ignored...) -> text or undefined", documentXml},
                {"getRootElement() -> XMLElement or null",
                 [](JSXMLDocumentValue& document) { return JSXMLElementValue::of(document.rootElement); }},
                {"appendRootElement(element) // xml.appendRootElement(xml.createElement('list'))",
                 appendRoot}},
};

const ScriptClass JSXMLElementValue::xMLElementClass_{
    .name = "XMLElement",
    .construct = [](ScriptCall&) { return JRef<Object*>(); },
    .illegal = "xMLElement",
    .properties = {{"attributes -> XMLAttribute[]", 0, Enumerable, attributes},
                   {"childNodes -> XMLElement[]", 1, Enumerable, childNodes},
                   {"text -> text // inside the element", 2, Enumerable, read<&DomElement::getText>, setText},
                   {"id -> text", 3, Enumerable,
                    [](JSXMLElementValue& value) { return attribute(value, newString("id")); },
                    [](JSXMLElementValue& value, ScriptArgument id) {
                        setAttribute(value, newString("id"), id.text());
                    }},
                   {"name -> text // the tag", 4, Enumerable, read<&DomElement::getName>,
                    [](JSXMLElementValue& value, ScriptArgument name) {
                        XmlIndex::noteChange();
                        if (value.getDomElement()) value.getDomElement()->name = name.text();
                    }},
                   {"parentNode -> XMLElement or null", 5, ReadOnly, parentNode},
                   {"objName", 6, ReadOnly, "xmlelement"}},
    .methods = {{"appendChild(element) // xml.rootElement.appendChild(xml.createElement('item')). One that "
                 "stands elsewhere stays there, too: call removeChild there before",
                 appendChild},
                {"getAttribute(name) -> text",
                 [](JSXMLElementValue& value, ScriptCall& call) {
                     return call.count() == 1 ? attribute(value, call[0].text()) : call.fail();
                 }},
                {"getElementById(id) -> XMLElement or null",
                 [](JSXMLElementValue& value, ScriptCall& call) {
                     return elementWithId(value.getDomElement(), call);
                 }},
                {"getElementsByName(name) -> XMLElement[] or null", elementsByName},
                {"removeChild(element)", removeChild},
                {"removeAttribute(name)",
                 [](JSXMLElementValue& value, ScriptCall& call) -> ScriptValue {
                     if (call.count() != 1) return call.fail();
                     XmlIndex::noteChange();
                     if (value.getDomElement()) value.getDomElement()->removeAttribute(call[0].text());
                     return {};
                 }},
                {"setAttribute(name, text) // element.setAttribute('count', '3')",
                 [](JSXMLElementValue& value, ScriptCall& call) -> ScriptValue {
                     if (call.count() != 2) return call.fail("Parameter count Error!");
                     setAttribute(value, call[0].text(), call[1].text());
                     return {};
                 }},
                {"setText(text)",
                 [](JSXMLElementValue& value, ScriptCall& call) { setText(value, call[0]); }},
                {"toXml() -> text", read<&DomElement::toXml>}},
};

const ScriptClass JSXMLAttributeValue::xMLAttributeClass_{
    .name = "XMLAttribute",
    .construct = [](ScriptCall&) { return JRef<Object*>(); },
    .illegal = "xMLAttribute",
    .properties = {{"name", 0, ReadOnly, [](JSXMLAttributeValue& attribute) { return attribute.name; }},
                   {"value", 1, ReadOnly, [](JSXMLAttributeValue& attribute) { return attribute.value; }},
                   {"objName", 2, ReadOnly, "xmlattribute"}},
};
