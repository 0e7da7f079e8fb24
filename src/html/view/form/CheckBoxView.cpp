#include "html/view/form/CheckBoxView.h"

#include "event/ViewEvents.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"

namespace {

constexpr unsigned CaptionColour = 0xFF333333;
constexpr int BoxDp = 32;
constexpr int GapDp = 8;
constexpr int TextSizeDp = 16;

}  // namespace

CheckBoxView::CheckBoxView(Element* of) : View(of) {
    wndStyle = WndStyleFocusable;
    parseBaseAttribute();
    caption_ = getAttribute(AttrCaption);
    // "checked", "true" and numbers above 0 tick it; "false" doesn't.
    const JRef<String*> checked = getAttribute(AttrChecked);
    checked_ = defaultChecked_ = checked->equalsIgnoreCase("checked") || checked->equalsIgnoreCase("true") ||
                                 checked->parseToInt(0) > 0;
}

void CheckBoxView::setChecked(bool isChecked) {
    if (disabled || readonly) return;
    checked_ = isChecked;
    attributes->setAttribute(AttrChecked, newString(isChecked ? "1" : "0"));
    redrawSelf(false);
}

void CheckBoxView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    const JRef<String*> key = getAttribute(AttrName);
    if (checked_ && !disabled && !isEmpty(key)) params->put(key, getAttribute(AttrValue));
}

SizeExt CheckBoxView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    font =
        ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0), style.getFontsize(TextSizeDp, false));
    const int box = Utils::getPixelByDp(BoxDp), gap = isEmpty(caption_) ? 0 : Utils::getPixelByDp(GapDp);
    const int wanted = box + gap + font->measureTextWidth(caption_, 0, caption_->NSLength());
    rect.width = styleWidth > SizeNotSet ? styleWidth : std::min(wanted, availableWidth);
    rect.height = styleHeight > SizeNotSet ? styleHeight : box;
    return {rect.width, rect.height};
}

void CheckBoxView::paint(Graphics* graphics, const RectExt& area) {
    const char* picture =
        disabled ? (checked_ ? "checkbox_overlay_selected_disabled.png" : "checkbox_overlay_disabled.png")
                 : (checked_ ? "checkbox_overlay_selected.png" : "checkbox_overlay.png");
    const int box = Utils::getPixelByDp(BoxDp), gap = Utils::getPixelByDp(GapDp);
    graphics->drawImage(getJImageFromBundle(picture), {area.x, area.y + (area.height - box) / 2, box, box});
    graphics->drawSingleLineString(font, caption_,
                                   {area.x + box + gap, area.y, area.width - box - gap, area.height},
                                   style.getFontcolor(CaptionColour), AlignLeft, AlignMiddle);
}

int CheckBoxView::handlePenDownEvent(PenDownEvent& event) {
    setChecked(!checked_);
    return View::handlePenDownEvent(event);
}

void CheckBoxView::onTap(int) {
    openLink(getAttribute(AttrOnclick), getAttribute(AttrTarget));
}
