#include "html/view/text/ParagraphView2.h"

ParagraphView2::ParagraphView2(Element* of) : BlockView(of) {}

void ParagraphView2::setFocus(bool hasFocus) {
    focus = hasFocus;
    if (hasFocus) {
        setControlFocus(nullptr);
    } else if (View* control = focused_.get()) {
        control->setFocus(false);
        focused_ = nullptr;
    }
}

void ParagraphView2::setControlFocus(View* control) {
    if (!control) {
        for (const JRef<View*>& child : children) {
            if (child->getWndStyle() != WndStyleFocusable || child->getDisabled()) continue;
            control = child.get();
            break;
        }
    }
    const JRef<View*> next = control, before = focused_.get();  // a script may remove them meanwhile
    if (before && before != next) before->setFocus(false);
    focused_ = control;
    if (next) next->setFocus(true);
}
