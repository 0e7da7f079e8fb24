#include "html/view/form/TickControl.h"

#include "html/css/SkinInfo.h"
#include "html/view/text/WrappedText.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Images.h"
#include "os/utils/Sizes.h"

namespace {

constexpr int SignDp = 32;
constexpr int GapDp = 8;

/// The picture names of a style's "overlay", in the order of TickControl::Picture.
std::array<JRef<String*>, 4> overlayNames(const CSSTable& style) {
    std::array<JRef<String*>, 4> names;
    Utils::processOverLayImage(style.getOverlayImage(), names[0], names[1], names[2], names[3]);
    return names;
}

}  // namespace

TickControl::TickControl(Element* of, const char* kind)
    : FormControl(of),
      kind_(kind),
      checked_(attributes->getAttribute_Int(AttrChecked, 0) > 0),
      defaultChecked_(checked_) {}

TickControl::~TickControl() = default;

JRef<String*> TickControl::getCaption() const {
    return getAttribute(AttrCaption);
}

void TickControl::setCaption(const JRef<String*>& caption) {
    attributes->setAttribute(AttrCaption, caption);
    onStyleChanged(true);
}

void TickControl::showChecked(bool isOn) {
    checked_ = isOn;
    touched.end();
    setFlagAttribute(AttrChecked, isOn);
    redrawSelf();
}

void TickControl::initCssProperties() {
    FormControl::initCssProperties();
    // The client's own pictures bring their outline with them.
    backgroundColor = style.getBackgroundColor(0);
    borderColor = style.getCSSBorderColor(0);
}

void TickControl::loadImages() {
    static constexpr const char* Endings[] = {"_overlay.png", "_overlay_selected.png",
                                              "_overlay_disabled.png", "_overlay_selected_disabled.png"};
    auto own = overlayNames(style);
    const auto ofSkin = overlayNames(skin ? skin->style : CSSTable());
    if (own[Checked] && own[Checked]->equals("none")) own[Checked] = nullptr;  // the state has to be seen
    for (size_t i = 0; i < pictures_.size(); ++i)
        pictures_[i] = firstImage(own[i], ofSkin[i], (kind_ + std::string(Endings[i])).c_str());
}

/// The caption may take several lines.
int TickControl::getPreferredSpan(int axis) {
    if (axis != 0) return 0;
    const JRef<String*> caption = getCaption();
    const int widest = WrappedText::widthOfLongestWord(*font, utf16(caption));
    return Utils::getPixelByDp(SignDp) + (widest > 0 ? Utils::getPixelByDp(GapDp) + widest : 0);
}

SizeExt TickControl::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const JRef<String*> caption = getCaption();
    const int sign = Utils::getPixelByDp(SignDp), gap = Utils::getPixelByDp(GapDp), indent = sign + gap;
    const int widest = isEmpty(caption) ? 0 : font->measureTextWidth(caption, 0, caption->NSLength());
    const int wanted = std::min(availableWidth, isEmpty(caption) ? sign : indent + widest);
    const int room = (styleWidth > SizeNotSet ? styleWidth : wanted) - indent;
    WrappedText wrapped;
    if (room > 0 && !isEmpty(caption)) wrapped = WrappedText::of(*font, utf16(caption), room, room);
    captionLines_ = std::move(wrapped.text);
    captionHeight_ = wrapped.lineCount * lineHeight();
    const int captionTop = std::max(0, (sign - lineHeight()) / 2);
    return takeSize(styleWidth, styleHeight, wanted, std::max(sign, captionTop + captionHeight_));
}

void TickControl::paint(Graphics* graphics, const RectExt& area) {
    const int side = std::min({Utils::getPixelByDp(SignDp), area.width, area.height});
    // The first line of the caption and the sign share their middle.
    const int signTop = std::clamp((lineHeight() - side) / 2, 0, area.height - side);
    paintSign(*graphics, {area.x, area.y + signTop, side, side});
    const int indent = side + Utils::getPixelByDp(GapDp), top = std::max(0, (side - lineHeight()) / 2);
    if (captionLines_.empty()) return;
    graphics->drawString(font, captionLines_, 0, static_cast<int>(captionLines_.size()),
                         {area.x + indent, area.y + top, area.width - indent + 1, captionHeight_},
                         shownInk(fontColor), AlignLeft | AlignTop);
}

void TickControl::paintSign(Graphics& graphics, const RectExt& sign) {
    const unsigned fill = backgroundColor ? shownFill(backgroundColor) : 0;
    beginFace(graphics, sign, !fill && isPressed() ? Palette::AccentTint : fill);
    const Picture normal = checked_ ? Checked : Unchecked,
                  quiet = checked_ ? CheckedDisabled : UncheckedDisabled;
    if (const JRef<ImageExt*>& picture = pictures_[isQuiet() ? quiet : normal])
        graphics.drawImage(picture, sign);
    finishFace(graphics, sign, borderColor ? shownInk(borderColor) : 0);
}
