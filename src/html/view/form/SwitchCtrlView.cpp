#include "html/view/form/SwitchCtrlView.h"

#include "html/view/form/FormValues.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int WidthDp = 64;
constexpr int HeightDp = 32;
constexpr int PaddingDp = 4;
constexpr int BorderDp = 2;
}  // namespace

SwitchCtrlView::SwitchCtrlView(Element* of)
    : FormControl(of), on_(attributes->getAttribute_Int(AttrChecked, 0) > 0), defaultOn_(on_) {
    value = attributes->getAttribute_Str(AttrValue, "on");
}

SwitchCtrlView::~SwitchCtrlView() = default;

void SwitchCtrlView::initCssProperties() {
    FormControl::initCssProperties();
    paddingTop = paddingRight = paddingBottom = paddingLeft = Utils::getPixelByDp(PaddingDp);
    getPadding();
    font = ResMng::getFont(font->flags, style.getFontsize(Palette::BodySize, false));
    backgroundColor = style.getButtonBackgroundColor(Palette::Surface);
    fontColor = style.getFontcolor(Palette::OnAccent);
    onColor_ = style.getColor("on-background-color", Palette::Accent);
    offColor_ = style.getColor("off-background-color", Palette::DisabledText);
    borderColor = style.getCSSBorderColor(0);  // without one the border continues the colour behind the word
    borderSize = style.getBorderSize(BorderDp, false);
}

void SwitchCtrlView::loadImages() {
    knob_ = styleImage("overlay", "common_overlay.png");
    pressedKnob_ = styleImage("overlay-click", "common_overlay_click.png");
}

SizeExt SwitchCtrlView::setSize(int, int, int styleWidth, int styleHeight) {
    return takeSize(styleWidth, styleHeight, Utils::getPixelByDp(WidthDp),
                    std::max(Utils::getPixelByDp(HeightDp), lineHeight()));
}

void SwitchCtrlView::paint(Graphics* graphics, const RectExt& area) {
    const int half = area.width / 2;
    const RectExt left(area.x, area.y, half, area.height);
    const RectExt right(area.x + area.width - half, area.y, half, area.height);
    const unsigned stateColor = on_ ? onColor_ : offColor_;
    beginFace(*graphics, area, shownFill(backgroundColor));
    if (const JRef<ImageExt*>& knob = isPressed() ? pressedKnob_ : knob_)
        graphics->drawImage(knob, on_ ? right : left);
    graphics->fillRectangle(shownFill(stateColor), on_ ? left : right);
    finishFace(*graphics, area, shownInk(borderColor ? borderColor : stateColor));
    paintWord(*graphics, on_ ? left : right);
}

void SwitchCtrlView::paintWord(Graphics& graphics, const RectExt& half) {
    JRef<String*> word = getAttribute(on_ ? AttrOntext : AttrOfftext);
    if (isEmpty(word)) word = ResMng::getResVal(on_ ? "common.switchon" : "common.switchoff");
    const RectExt inner(half.x + paddingLeft, half.y, half.width - 2 * paddingLeft, half.height);
    graphics.drawSingleLineString(font, word, inner, shownInk(fontColor),
                                  widthOfText(word) > inner.width ? AlignLeft : AlignCenter, AlignMiddle);
}

void SwitchCtrlView::setOn(bool isOn) {
    on_ = isOn;
    setFlagAttribute(AttrChecked, isOn);
    redrawSelf();
}

void SwitchCtrlView::onClick() {
    if (!isUsable()) return;
    setOn(!on_);
    runLink(AttrOnclick);
}

void SwitchCtrlView::setDisabled(bool isDisabled) {
    disabled = isDisabled;
    redrawSelf();
}

void SwitchCtrlView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (on_ && !disabled)
        FormValues::putTicked(*params, *this, getAttribute(AttrName), getAttribute(AttrValue));
}
