#include "markup/HtmlDocument.h"

#include "markup/Element.h"
#include "markup/HtmlParser.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"

namespace {
/// Sets the document of an element and of all below it that still name the old one.
void moveTo(Element* element, HtmlDocument* from, HtmlDocument* to) {
    if (element->document != from) return;  // seen already: children of inline elements are listed twice
    element->document = to;
    for (int i = 0; i < element->getElementCount(); ++i) moveTo(element->getElement(i), from, to);
}
}  // namespace

HtmlDocument::HtmlDocument(WeakRef<Object> owner) : page(std::move(owner)) {}

HtmlDocument::~HtmlDocument() {
    if (root_) moveTo(root_.get(), this, nullptr);  // views may hold elements longer
}

bool HtmlDocument::loadXHtml(const JRef<String*>& markup) {
    text_ = Utils::inUtf8(markup);
    HtmlParser parser;
    const JRef<Element*> root = parser.parse(text_, this);
    if (!root) {
        error_ = parser.getErrorStr();
        return false;
    }
    root_ = root;
    return true;
}

JRef<String*> HtmlDocument::getErrorStr() {
    if (!error_) error_ = ResMng::getResVal("common.xmlloaderror");
    return error_;
}
