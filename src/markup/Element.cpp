#include "markup/Element.h"

#include "markup/HtmlDocument.h"

Element::~Element() {
    // A view or a script may hold a child longer than its parent lives.
    for (int i = 0; i < getElementCount(); ++i) {
        if (getElement(i)->parent == this) getElement(i)->parent = nullptr;
    }
}

JRef<String*> Element::toXml() const {
    return document && document->getText() ? document->getText()->substring(startOffset, endOffset)
                                           : String::nullString();
}
