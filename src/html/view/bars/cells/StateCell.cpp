#include "html/view/bars/cells/StateCell.h"

#include <cmath>

#include "html/view/core/View.h"
#include "os/utils/Colours.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"

const CellLook& CellLooks::of(CellState state) const {
    if (state == CellState::Pressed) return pressed;
    return state == CellState::Current ? current : normal;
}

void CellLooks::takeAllButIcons(const CellLooks& shared) {
    for (CellLook CellLooks::*state : {&CellLooks::normal, &CellLooks::pressed, &CellLooks::current}) {
        const JRef<ImageExt*> icon = (this->*state).icon;
        this->*state = shared.*state;
        (this->*state).icon = icon;
    }
}

void CellLooks::loadIcons(View& view, const JRef<String*>& icon, const JRef<String*>& clickIcon,
                          const JRef<String*>& currentIcon) {
    view.setImageWithImageName(icon, normal.icon, "");
    view.setImageWithImageNameAndDefaultImage(clickIcon, pressed.icon, normal.icon);
    view.setImageWithImageNameAndDefaultImage(currentIcon, current.icon, normal.icon);
}

StateCell::StateCell(const CGRect& frame, View& owner)
    : UIView(frame), owner_(&owner), backgroundView_(std::make_shared<UIImageView>(bounds())) {
    addSubview(backgroundView_);
}

StateCell::~StateCell() = default;

void StateCell::show(const CellLook& look) {
    setBackgroundColor(toUIColor(look.backgroundColor));
    backgroundView_->setImage(nativeImage(look.background));
    if (iconView_) iconView_->setImage(nativeImage(look.icon));
    if (textLabel_) textLabel_->setTextColor(toUIColor(look.textColor));
}

void StateCell::drawTip(bool isShown, const std::string& text) {
    if (!tipView_ && isShown && owner_) tipView_ = new TipView(*this, *owner_.get());
    if (!tipView_) return;
    tipView_->setText(text);
    tipView_->setHidden(!isShown);
}

void StateCell::addIcon(const CGRect& frame) {
    iconView_ = std::make_shared<UIImageView>(frame);
    addSubview(iconView_);
}

void StateCell::addCaption(const CGRect& frame, const std::string& text, const UIFont& font,
                           UITextAlignment alignment) {
    textLabel_ = std::make_shared<UILabel>(frame);
    textLabel_->setText(text);
    textLabel_->setFont(font);
    textLabel_->setTextAlignment(alignment);
    textLabel_->setLineBreakMode(UILineBreakModeClip);
    addSubview(textLabel_);
}

int captionWidth(const std::string& text, const UIFont& font) {
    return static_cast<int>(std::ceil(font.widthOfText(text)));
}

std::string withLineBreaks(std::string caption) {
    for (size_t at = 0; at + 1 < caption.size(); ++at) {
        const char next = caption[at + 1];
        if (caption[at] == '\\' && (next == 'n' || next == 'r'))
            caption.replace(at, 2, next == 'n' ? "\n" : "\r");
    }
    return caption;
}
