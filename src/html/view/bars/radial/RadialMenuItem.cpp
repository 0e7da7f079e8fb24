#include "html/view/bars/radial/RadialMenuItem.h"

#include "html/view/bars/radial/RadialMenu.h"
#include "platform/controls/UILabel.h"

RadialMenuItem::RadialMenuItem(const Look& look)
    : UIImageView(CGRect(0, 0, look.side, look.side)),
      textColor_(look.textColor),
      selectedColor_(look.selectedColor),
      titleLabel_(std::make_shared<UILabel>(CGRect(-10, look.side, look.side + 20, 20))) {
    setImage(look.background);
    setUserInteractionEnabled(true);
    const CGFloat around = (look.side - look.iconSide) / 2;
    contentImageView_ = std::make_shared<UIImageView>(bounds().inset(around, around));
    contentImageView_->setImage(look.icon);
    contentImageView_->setHighlightedImage(look.pressedIcon);
    addSubview(contentImageView_);
    titleLabel_->setText(look.title);
    titleLabel_->setFont(UIFont::boldSystemFontOfSize(14));
    titleLabel_->setTextAlignment(UITextAlignmentCenter);
    addSubview(titleLabel_);
    showTitle(false);
    highlight(false);
}

void RadialMenuItem::setDelegate(RadialMenu& menu) {
    menu_ = &menu;
}

void RadialMenuItem::showTitle(bool isShown) {
    titleLabel_->setHidden(!isShown);
}

void RadialMenuItem::highlight(bool isOn) {
    setHighlighted(isOn);
    contentImageView_->setHighlighted(isOn);
    titleLabel_->setTextColor(isOn ? selectedColor_ : textColor_);
}

bool RadialMenuItem::isNear(const UITouch& touch) const {
    const CGRect own = bounds();
    return own.inset(-own.size.width / 2, -own.size.height / 2).contains(touch.locationInView(this));
}

bool RadialMenuItem::pointInside(CGPoint point, UIEvent* event) {
    const bool hasTitle = !titleLabel_->isHidden() && !titleLabel_->text().empty();
    return UIImageView::pointInside(point, event) || (hasTitle && titleLabel_->frame().contains(point));
}

void RadialMenuItem::touchesBegan(const UITouchSet&, UIEvent&) {
    highlight(true);
    if (menu_) menu_->radialMenuItemTouchesBegan(*this);
}

void RadialMenuItem::touchesMoved(const UITouchSet& touches, UIEvent&) {
    if (!isNear(*touches.front())) highlight(false);
}

void RadialMenuItem::touchesEnded(const UITouchSet& touches, UIEvent&) {
    if (menu_ && isNear(*touches.front())) menu_->radialMenuItemTouchesEnd(*this);
}
