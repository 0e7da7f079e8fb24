#include "html/view/form/ButtonView.h"

#include "event/ViewEvents.h"
#include "html/css/SkinManager.h"
#include "html/view/form/FormView.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/views/CALayer.h"
#include "platform/views/UIView.h"

namespace {

constexpr unsigned Colour = 0xFFEEEEEE;
constexpr unsigned PressedColour = 0xFFFF8800;
constexpr unsigned CaptionColour = 0xFF333333;
constexpr unsigned QuietColour = 0xFFAAAAAA;  // of border and caption while it can't be tapped
constexpr unsigned QuietFillColour = 0xFFDDDDDD;
constexpr int TextSizeDp = 20;

}  // namespace

ButtonView::ButtonView(Element* of) : View(of) {
    wndStyle = WndStyleFocusable;
    parseBaseAttribute();
    defaultValue = value;
}

ButtonView::~ButtonView() = default;

// ---- Look

void ButtonView::loadSkinStyle() {
    copySkinStyle(SkinButton);
}

void ButtonView::setParent(View* newParent) {
    View::setParent(newParent);
    onCssChangedNoRedraw();
}

void ButtonView::onCssChangedNoRedraw() {
    getPadding();
    backgroundColor = style.getBackgroundColor(Colour);
    clickColour_ = style.getBackgroundClickColor(PressedColour);
    fontColor = style.getFontcolor(CaptionColour);
    fontClickColour_ = style.getClickColor(fontColor);
    borderSize_ = style.getBorderSize(1, false);
    borderRadius = style.getBorderRadius(4, false);
    setImageWithImageName(style.getOverlayImage(), overlay_, "common_overlay.png");
    setImageWithImageName(style.getOverlayClickImage(), clickOverlay_, "common_overlay_click.png");
}

SizeExt ButtonView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    font =
        ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0), style.getFontsize(TextSizeDp, false));
    const int wanted = font->measureTextWidth(value, 0, value->NSLength()) + paddingLeft + paddingRight;
    rect.width = styleWidth > SizeNotSet ? styleWidth : std::min(wanted + 2 * borderSize_, availableWidth);
    rect.height = styleHeight > SizeNotSet ? styleHeight
                                           : font->getHeight() + paddingTop + paddingBottom + 2 * borderSize_;
    return {rect.width, rect.height};
}

void ButtonView::createSysView() {
    View::createSysView();
    if (!sysView) return;
    setBorderRadius();
    CALayer& layer = *sysView->layer();
    layer.setBorderWidth(borderSize_);
    layer.setBorderColor(toUIColor(isQuiet() ? QuietColour : style.getCSSBorderColor(QuietColour)));
    layer.setCornerRadius(borderRadius);
    layer.setMasksToBounds(true);
}

void ButtonView::paint(Graphics* graphics, const RectExt& area) {
    if (isQuiet()) {
        graphics->fillRectangle(QuietFillColour, area);
        paintCaption(*graphics, area, QuietColour);
        return;
    }
    graphics->fillRectangle(isPressed() ? clickColour_ : backgroundColor, area);
    if (const JRef<ImageExt*>& cover = isPressed() ? clickOverlay_ : overlay_)
        graphics->drawImage(cover, area);
    paintCaption(*graphics, area, isPressed() ? fontClickColour_ : fontColor);
}

void ButtonView::paintCaption(Graphics& graphics, const RectExt& area, unsigned colour) {
    const RectExt inner(area.x + paddingLeft + borderSize_, area.y,
                        area.width - paddingLeft - paddingRight - 2 * borderSize_, area.height);
    graphics.drawSingleLineString(font, value, inner, colour, style.getTextAlign(AlignCenter), AlignMiddle);
}

void ButtonView::setDisabled(bool isDisabled) {
    View::setDisabled(isDisabled);
    onStyleChanged(false);  // the border greys too
}

void ButtonView::setValue(const JRef<String*>& caption) {
    value = caption ? caption : String::nullString();
    attributes->setAttribute(AttrValue, value);
    onStyleChanged(true);
}

// ---- Taps

int ButtonView::partAt(PointExt) {
    if (!isUsable()) return DeadPart;
    return hasAction() ? WholeView : LookOnlyPart;
}

bool ButtonView::hasAction() const {
    const JRef<String*> type = getAttribute(AttrType);
    return !isEmpty(getAttribute(AttrOnclick)) || type->equals("submit") || type->equals("reset");
}

JRef<String*> ButtonView::getTarget() const {
    return attributes->getAttribute_Str(AttrTarget, "_blank");
}

void ButtonView::setTarget(const JRef<String*>& target) {
    attributes->setAttribute(AttrTarget, target);
}

void ButtonView::onTap(int) {
    if (!openLink(getAttribute(AttrOnclick), getTarget())) actOnForm();
}

void ButtonView::imitateClick() {
    if (!isUsable()) return;
    const JRef<ButtonView*> kept = this;
    const JRef<String*> link = getAttribute(AttrOnclick);
    if (popContextmenu(link)) return;
    openLink(link, getTarget());
    actOnForm();
}

void ButtonView::actOnForm() {
    const JRef<String*> type = getAttribute(AttrType);
    const bool submits = type->equals("submit");
    if (!submits && !type->equals("reset")) return;
    for (View* above = parent; above; above = above->parent) {
        auto* form = dynamic_cast<FormView*>(above);
        if (!form) continue;
        if (submits) {
            form->submit();
        } else {
            form->reset();
        }
        return;
    }
}
