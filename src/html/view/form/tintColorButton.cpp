#include "html/view/form/tintColorButton.h"

void tintColorButton::setTintBackground(const UIColor& normal) {
    normal_ = normal;
    stateChanged();
}

void tintColorButton::setTintTintColor(const UIColor& pressed) {
    pressed_ = pressed;
    stateChanged();
}

void tintColorButton::stateChanged() {
    UIButton::stateChanged();
    setBackgroundColor(isHighlighted() ? pressed_ : normal_);
}
