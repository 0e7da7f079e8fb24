#include "platform/views/UIResponder.h"

static UIResponder*& holder() {
    static UIResponder* holder = nullptr;
    return holder;
}

UIResponder::~UIResponder() {
    if (holder() == this) holder() = nullptr;
}

void UIResponder::touchesBegan(const UITouchSet& touches, UIEvent& event) {
    if (UIResponder* next = nextResponder()) next->touchesBegan(touches, event);
}
void UIResponder::touchesMoved(const UITouchSet& touches, UIEvent& event) {
    if (UIResponder* next = nextResponder()) next->touchesMoved(touches, event);
}
void UIResponder::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    if (UIResponder* next = nextResponder()) next->touchesEnded(touches, event);
}
void UIResponder::touchesCancelled(const UITouchSet& touches, UIEvent& event) {
    if (UIResponder* next = nextResponder()) next->touchesCancelled(touches, event);
}

bool UIResponder::becomeFirstResponder() {
    if (holder() == this) return true;
    if (!canBecomeFirstResponder()) return false;
    if (holder() && !holder()->resignFirstResponder()) return false;
    holder() = this;
    return true;
}

bool UIResponder::resignFirstResponder() {
    if (holder() == this) holder() = nullptr;
    return true;
}

bool UIResponder::isFirstResponder() const {
    return holder() == this;
}

UIResponder* UIResponder::firstResponder() {
    return holder();
}
