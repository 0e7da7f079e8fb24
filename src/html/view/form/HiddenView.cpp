#include "html/view/form/HiddenView.h"

#include "markup/AttributeSet.h"

HiddenView::HiddenView(Element* of) : View(of) {
    parseBaseAttribute();
    defaultValue = value;
}

JRef<String*> HiddenView::getName() {
    return attributes->getAttribute_Str(AttrName, "hidden");
}

void HiddenView::setValue(const JRef<String*>& text) {
    value = text ? text : String::nullString();
    attributes->setAttribute(AttrValue, value);
}
