// A small tree for XML that the client reads as data: settings files, answers of servers, charts. Each piece
// of text inside an element stands in its text and, at its place, as a child without a name.
#pragma once

#include <set>
#include <string>

#include "os/base/ArrayList.h"
#include "os/base/HashMap.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

class DomElement : public Object {
  public:
    explicit DomElement(DomElement* parentElement = nullptr)
        : parent(parentElement), level_(parentElement ? parentElement->level_ + 1 : 0) {}
    ~DomElement() override;

    /// These never answer null.
    JRef<String*> getName() const;
    JRef<String*> getText() const;
    JRef<String*> getAttribute(const JRef<String*>& attribute) const;
    JRef<String*> getAttribute(const char* attribute) const;

    /// Takes the place of all pieces of text in the element.
    void setText(const JRef<String*>& newText);
    void setAttribute(const JRef<String*>& attribute, const JRef<String*>& value);
    void setAttribute(const char* attribute, const char* value);
    void removeAttribute(const JRef<String*>& attribute);
    /// Does nothing when the tree would hold itself, or be deeper than one that can be read.
    void appendChild(const JRef<DomElement*>& child);
    bool removeChild(const JRef<DomElement*>& child);

    /// The first direct child of that name, or null. Names are compared exactly.
    JRef<DomElement*> selectChildNode(const JRef<String*>& childName) const;
    JRef<DomElement*> selectChildNode(const char* childName) const;
    /// All direct children of that name; never null.
    JRef<ArrayList*> selectChildNodes(const JRef<String*>& childName) const;
    JRef<ArrayList*> selectChildNodes(const char* childName) const;
    /// This element and all below it that have the name, in document order.
    JRef<ArrayList*> selectNodesByName(const JRef<String*>& wanted);

    /// Reads back as the same tree: line ends stand only between elements, where they mean nothing.
    JRef<String*> toXml() const;
    bool toXmlFile(const JRef<String*>& path) const;

    DomElement* parent;
    JRef<String*> name;  // null until set
    JRef<String*> text;  // null until set
    ArrayList children;  // DomElements in document order
    HashMap attributes;  // String to String
    /// The text was read: an "&" in it is one. Scripts store texts with references.
    bool isReadText = false;

  private:
    void collect(const String& wanted, ArrayList& into);
    void addPiece(int place);
    void write(std::string& to) const;
    void sinkTo(size_t level);

    std::set<std::string> storedAttributes_;  // by scripts, with references
    size_t level_;  // below the root; a script may put an element into several trees, and the deepest place
                    // counts
};
