#include "html/view/text/TouchLabel.h"

TouchLabel::TouchLabel(const CGRect& frame) : UILabel(frame) {
    setUserInteractionEnabled(true);
}

void TouchLabel::setIsReadOnly(bool readOnly) {
    setUserInteractionEnabled(!readOnly);
    UILabel::setTextColor(readOnly ? UIColor::lightGrayColor() : restColor_);
}

void TouchLabel::setTextColor(const UIColor& color) {
    restColor_ = color;
    if (isUserInteractionEnabled()) UILabel::setTextColor(color);
}

void TouchLabel::touchesBegan(const UITouchSet&, UIEvent&) {
    UILabel::setTextColor(UIColor(1, 0.533, 0));
}

void TouchLabel::touchesEnded(const UITouchSet&, UIEvent&) {
    UILabel::setTextColor(restColor_);
    const auto self = shared_from_this();
    if (delegate_ && !delegate_->labelDownWithHref(href_, *this)) delegate_->labelDownWithHref(href_);
}

void TouchLabel::touchesCancelled(const UITouchSet&, UIEvent&) {
    UILabel::setTextColor(restColor_);
}
