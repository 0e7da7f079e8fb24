// XML for page scripts: a document that parses and holds a tree, its elements and their attributes.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/xml/DomElement.h"

/// An "XMLDocument": it holds the root element, or none.
class JSXMLDocumentValue : public Object {
  public:
    JSXMLDocumentValue() = default;
    explicit JSXMLDocumentValue(const JRef<DomElement*>& root) : rootElement(root) {}
    JRef<DomElement*> rootElement;

    static const ScriptClass xMLDocumentClass_;
};

/// An "XMLElement". Several may stand for one element; one without an element is empty in all it answers.
class JSXMLElementValue : public Object {
  public:
    explicit JSXMLElementValue(const JRef<DomElement*>& element);
    const JRef<DomElement*>& getDomElement() const { return element_; }
    bool equals(const Object& other) override;

    /// A script object for the element; null for a missing one.
    static ScriptValue of(const JRef<DomElement*>& element);
    static const ScriptClass xMLElementClass_;

  private:
    JRef<DomElement*> element_;
    JRef<DomElement*> root_;  // keeps the parents for a script that has let go of the document
};

/// An "XMLAttribute": a copy that later changes of the element don't reach.
class JSXMLAttributeValue : public Object {
  public:
    JRef<String*> name = new String;
    JRef<String*> value = new String;
    static const ScriptClass xMLAttributeClass_;
};
