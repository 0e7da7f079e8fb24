#include "html/view/form/select/ESelectView.h"

#include "html/css/SkinManager.h"
#include "html/css/SkinStyle.h"
#include "html/view/menus/PopupMenu.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"

ESelectView::ESelectView(Element* of) : TypedDropDown(of) {
    setTarget(getAttribute(AttrTarget));
    for (int i = 0; i < getLength(); ++i) {
        if (optionAt(i)->defaultSelected && !optionAt(i)->disabled) defaultOption_ = optionAt(i);
    }
    if (!defaultOption_) return;
    mark(defaultOption_.get());
    defaultValue = defaultOption_->caption;
    if (isEmpty(value)) FormControl::setValue(defaultValue);
}

// ---- Value

void ESelectView::setSelectedIndex(int index) {
    if (!optionAt(index)) return;
    mark(optionAt(index));
    setValue(selectedOption()->caption);
}

void ESelectView::setDefaultValue() {
    const bool isThere = defaultOption_ && defaultOption_->owner.get() == this;
    mark(isThere ? defaultOption_.get() : nullptr);
    setValue(defaultValue);
}

void ESelectView::setCacheValue(const KeptValue& kept) {
    for (int i = 0; i < getLength(); ++i) {
        if (optionAt(i)->caption->str() == kept.text) return setSelectedIndex(i);
    }
    setValue(newString(kept.text));
}

// ---- Look

SizeExt ESelectView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const SizeExt size = takeSize(styleWidth, styleHeight, availableWidth, paddedLineHeight());
    placeEditor();
    return size;
}

void ESelectView::paintContent(Graphics& graphics, const RectExt& textArea) {
    if (!paintsText()) return;
    const unsigned promptColor =
        attributes->getAttribute_Color(AttrPromptcolor, style.getPromptcolor(Palette::DisabledText));
    drawText(graphics, isEmpty(value) ? getAttribute(AttrPrompt) : value, textArea,
             shownInk(isEmpty(value) ? promptColor : fontColor));
}

void ESelectView::prepareMenu(PopupMenu& menu, RectExt&) {
    const JRef<SkinInfo*> ofMenus = SkinStyle::find(*this, SkinPopMenu);
    const bool hasColor = ofMenus && ofMenus->style.getCSSBorderColor(0);
    menu.titleBorderColor = hasColor ? ofMenus->style.get("border-color") : newString("rgb(170,170,170)");
    menu.bodyStyle = "background-color:" + menu.titleBorderColor->str() + ";margin:0;padding:0;border-size:0";
}

// ---- Touches and typing

int ESelectView::partAt(PointExt point) {
    if (!isUsable()) return DeadPart;
    const RectExt button = buttonArea();  // the paddings around the text belong to that, if there is a button
    const bool types =
        button.width > 0 ? !button.contains(point.x, point.y) : textArea().contains(point.x, point.y);
    return types ? TextPart : WholeView;
}

void ESelectView::onTap(int part) {
    if (part != TextPart) return showMenu();
    startTyping();
}
