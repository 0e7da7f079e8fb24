#include "html/view/form/ButtonView.h"

#include "html/MarkupNotes.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/FormView.h"
#include "markup/ControlType.h"
#include "markup/Element.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"

ButtonView::ButtonView(Element* of) : FormControl(of) {
    if (of && isEmpty(value)) MarkupNotes::addUnshownText(*of, "value");
}

ButtonView::~ButtonView() = default;

// ---- Look

void ButtonView::initCssProperties() {
    FormControl::initCssProperties();
    backgroundColor = style.getBackgroundColor(Palette::AccentTint);
    pressedColor_ = style.getBackgroundClickColor(backgroundColor);  // the pressed overlay darkens it
    pressedFontColor_ = style.getClickColor(fontColor);
}

void ButtonView::loadImages() {
    overlay_ = styleImage("overlay", "common_overlay.png");
    pressedOverlay_ = styleImage("overlay-click", "common_overlay_click.png");
}

int ButtonView::getPreferredSpan(int axis) {
    return axis == 0 ? widthOfText(value) + 2 * borderSize + (paddingLeft + paddingRight) / 2 : 0;
}

SizeExt ButtonView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const int width = widthOfText(value) + paddingLeft + paddingRight + 2 * borderSize;
    return takeSize(styleWidth, styleHeight, std::min(width, availableWidth),
                    lineHeight() + paddingTop + paddingBottom + 2 * borderSize);
}

void ButtonView::paint(Graphics* graphics, const RectExt& area) {
    beginFace(*graphics, area, shownFill(isPressed() ? pressedColor_ : backgroundColor));
    if (const JRef<ImageExt*>& cover = isPressed() ? pressedOverlay_ : overlay_)
        graphics->drawImage(cover, area);
    paintCaption(*graphics, area, shownInk(isPressed() ? pressedFontColor_ : fontColor));
    finishFace(*graphics, area, shownBorder());
}

void ButtonView::paintCaption(Graphics& graphics, const RectExt& area, unsigned color) {
    RectExt inner = padded(area);
    inner.zoom(-borderSize);
    // A button that the page has made narrow gives up its paddings before it cuts its caption.
    if (inner.width < widthOfText(value)) inner.set(area.x, inner.y, area.width, inner.height);
    graphics.drawSingleLineString(font, value, inner, color, style.getTextAlign(AlignCenter), AlignMiddle);
}

void ButtonView::setValue(const JRef<String*>& caption) {
    FormControl::setValue(caption);
    onStyleChanged(true);
}

// ---- Taps

int ButtonView::partAt(PointExt) {
    if (!isUsable()) return DeadPart;
    const JRef<String*> type = controlTypeOf(getTagType(), *attributes);
    const bool hasAction =
        !isEmpty(getAttribute(AttrOnclick)) || type->equals("submit") || type->equals("reset");
    return hasAction ? WholeView : LookOnlyPart;
}

void ButtonView::onTap(int) {
    if (!runLink(AttrOnclick)) actOnForm();
}

void ButtonView::imitateClick() {
    if (!isUsable()) return;
    const JRef<ButtonView*> kept = this;
    if (popContextmenu(getAttribute(AttrOnclick))) return;
    runLink(AttrOnclick);
    actOnForm();
}

void ButtonView::actOnForm() {
    FormView* form = viewAbove<FormView>(*this);
    if (!form) return;
    const JRef<String*> type = controlTypeOf(getTagType(), *attributes);
    if (type->equals("submit")) form->submit();
    if (type->equals("reset")) form->reset();
}
