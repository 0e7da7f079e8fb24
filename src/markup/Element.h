// One node of a parsed page: a tag, or a run of text (TagText). It owns its children and its attributes;
// parent and document are plain pointers back.
#pragma once

#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/base/ArrayList.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

class HtmlDocument;

class Element : public Object {
  public:
    /// Offsets are bytes in the document's text. The creator appends the element to its parent's children.
    Element(HtmlDocument* owner, Element* parentElement, int start, int end)
        : document(owner), parent(parentElement), startOffset(start), endOffset(end) {}
    ~Element() override;

    HtmlDocument* getDocument() const { return document; }
    /// The tag name in lower case; never null.
    const JRef<String*>& getName() const { return name; }
    const JRef<AttributeSet*>& getAttributes() const { return attributes; }
    /// An attribute as text; empty without one.
    JRef<String*> getAttribute(int id) const { return attributes->getAttribute_Str(id, ""); }
    int getElementCount() const { return children.length(); }
    /// Null for an index outside the children.
    Element* getElement(int index) const { return children.at<Element*>(index); }
    /// All that it says between its tags: texts and CDATA sections, also those in inline tags. A blank stands
    /// where the markup has white space between them.
    JRef<String*> getText() const;
    enum class Blank { None, LineEnd, Typed };
    /// The white space in the markup between this element and one that comes later: at the end of its text,
    /// at the beginning of the other's, and between them. A line end counts with all beside it, such as
    /// indents.
    Blank blankBefore(const Element& next) const;
    /// The element's own part of the document's text; empty for one that was never closed.
    JRef<String*> toXml() const;
    /// A script has changed what it holds, or its text: the document's text is the old one.
    void noteChange();

    int16_t tagId = TagUnknown;
    int16_t fontTagId = TagUnknown;  // of an inline element (TagInline) and the texts in it: TagB to TagA
    bool isChanged = false;          // by noteChange(), also for those above it
    HtmlDocument* document;
    Element* parent;
    JRef<String*> name = String::nullString();
    int startOffset;
    int endOffset;  // 0 until the element is closed
    /// Elements in document order. The children of an inline element are listed twice, there and in its
    /// parent, which is also the parent that they name: whoever makes views skips the inline element.
    ArrayList children;
    JRef<AttributeSet*> attributes = new AttributeSet();
    /// Attributes (markup/Attribute.h) as written; only for native components and unknown tags, else null.
    JRef<ArrayList*> rawAttributes;
};
