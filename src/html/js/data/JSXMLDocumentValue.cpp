#include "html/js/data/JSXMLDocumentValue.h"

#include "html/HtmlPage.h"
#include "html/js/engine/ScriptElements.h"
#include "os/xml/DomParser.h"

using enum ScriptProperty::Access;

JRef<DomElement*> JSXMLDocumentValue::getDomWithId(const JRef<DomElement*>& from, const JRef<String*>& id) {
    static const JRef<String*> name = newString("id");
    if (!from || from->getAttribute(name)->equals(id)) return from;
    for (int i = 0; i < from->children.length(); i++) {
        if (auto found = getDomWithId(from->children.at<DomElement*>(i), id)) return found;
    }
    return nullptr;
}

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

/// Of elements in the tree of another one. `held` is for a list that nobody else keeps.
ScriptValue listOf(const ArrayList& elements, const DomElement& other,
                   const JRef<ArrayList*>& held = nullptr) {
    const DomElement* root = &other;
    while (root->parent) root = root->parent;
    const auto element = [&elements, held](size_t i) {
        return elements.at<DomElement*>(static_cast<int>(i));
    };
    return ScriptElements::of(
        static_cast<size_t>(elements.length()), element,
        [element](size_t i) { return JSXMLElementValue::of(element(i)); }, root, elements.data());
}

// ---- documents

void parseText(JSXMLDocumentValue& document, ScriptCall& call) {
    document.rootElement = DomParser::parseXmlText(call[0].text());
}

ScriptValue parseFile(JSXMLDocumentValue& document, ScriptCall& call) {
    HtmlPage* page = call.page();
    const JRef<String*> path = call[0].text();
    document.rootElement = DomParser::parseXmlFile(page ? page->getUrlPath(path) : path);
    return document.rootElement ? JSXMLElementValue::of(document.rootElement) : ScriptValue();
}

/// Null, not an empty array, when no element has the name.
ScriptValue documentElementsByName(JSXMLDocumentValue& document, ScriptCall& call) {
    if (!document.rootElement) return nullptr;
    const JRef<ArrayList*> found = document.rootElement->selectNodesByName(call[0].text());
    return found->isEmpty() ? ScriptValue(nullptr) : listOf(*found, *document.rootElement, found);
}

ScriptValue createElement(JSXMLDocumentValue&, ScriptCall& call) {
    JRef<DomElement*> element = new DomElement;
    element->name = call[0].text();
    return JSXMLElementValue::of(element);
}

void appendRoot(JSXMLDocumentValue& document, ScriptCall& call) {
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
    return element ? listOf(element->children, *element) : ScriptValue();
}

ScriptValue parentNode(JSXMLElementValue& value) {
    return value.getDomElement() ? JSXMLElementValue::of(value.getDomElement()->parent) : ScriptValue();
}

ScriptValue attribute(JSXMLElementValue& value, const JRef<String*>& name) {
    return value.getDomElement() ? ScriptValue(value.getDomElement()->getAttribute(name)) : ScriptValue();
}

void setAttribute(JSXMLElementValue& value, const JRef<String*>& name, const JRef<String*>& text) {
    if (value.getDomElement()) value.getDomElement()->setAttribute(name, text);
}

void setText(JSXMLElementValue& value, ScriptArgument text) {
    if (value.getDomElement()) value.getDomElement()->setText(text.text());
}

ScriptValue appendChild(JSXMLElementValue& value, ScriptCall& call) {
    if (call.count() != 1) return call.fail("appendChild Parameter count Error!");
    auto* child = call[0].native<JSXMLElementValue>();
    const JRef<DomElement*>& parent = value.getDomElement();
    if (!parent || !child || !child->getDomElement()) return {};
    parent->appendChild(child->getDomElement());
    return {};
}

ScriptValue removeChild(JSXMLElementValue& value, ScriptCall& call) {
    if (call.count() != 1) return call.fail("appendChild Parameter count Error!");
    auto* child = call[0].native<JSXMLElementValue>();
    const JRef<DomElement*>& parent = value.getDomElement();
    if (parent && child) parent->removeChild(child->getDomElement());
    return {};
}

ScriptValue elementById(JSXMLElementValue& value, ScriptCall& call) {
    return JSXMLElementValue::of(JSXMLDocumentValue::getDomWithId(value.getDomElement(), call[0].text()));
}

ScriptValue elementsByName(JSXMLElementValue& value, ScriptCall& call) {
    const JRef<DomElement*>& element = value.getDomElement();
    if (!element || element->children.isEmpty()) return nullptr;
    const JRef<ArrayList*> found = element->selectNodesByName(call[0].text());
    return listOf(*found, *element, found);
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
                     return JSXMLElementValue::of(
                         JSXMLDocumentValue::getDomWithId(document.rootElement, call[0].text()));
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
                        if (value.getDomElement()) value.getDomElement()->name = name.text();
                    }},
                   {"parentNode -> XMLElement or null", 5, ReadOnly, parentNode},
                   {"objName", 6, ReadOnly, "xmlelement"}},
    .methods = {{"appendChild(element) // xml.rootElement.appendChild(xml.createElement('item'))",
                 appendChild},
                {"getAttribute(name) -> text",
                 [](JSXMLElementValue& value, ScriptCall& call) {
                     return call.count() == 1 ? attribute(value, call[0].text()) : call.fail();
                 }},
                {"getElementById(id) -> XMLElement or null", elementById},
                {"getElementsByName(name) -> XMLElement[] or null", elementsByName},
                {"removeChild(element)", removeChild},
                {"removeAttribute(name)",
                 [](JSXMLElementValue& value, ScriptCall& call) -> ScriptValue {
                     if (call.count() != 1) return call.fail();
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
