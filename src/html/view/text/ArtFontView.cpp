#include "html/view/text/ArtFontView.h"

#include "html/view/text/TextStyle.h"
#include "markup/HtmlIds.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/base/Unicode.h"
#include "platform/controls/GradientLabel.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr int DefaultSizeDp = 20;
constexpr int LargestShade = 100;
constexpr CGFloat ReflectionScale = 3;  // sharp in a zoomed window too

/// The number before the unit; 0 for a text that ends otherwise.
int numberBefore(const char* unit, const JRef<String*>& text) {
    const JRef<String*> trimmed = text ? text->trim() : String::nullString();
    if (!trimmed->endsWith(unit)) return 0;
    return std::max(0, Utils::parseToInt(trimmed->substring(0, trimmed->lastIndexOf(unit)), 0));
}

/// The lowest part of the text, upside down.
std::shared_ptr<UIImage> mirrored(UIView& label, CGFloat textHeight, CGFloat height) {
    const std::shared_ptr<UIImage> upright = label.snapshotImage({}, ReflectionScale);
    if (!upright) return nullptr;
    CGBitmapContext mirror({label.bounds().size.width, height}, ReflectionScale);
    mirror.translate(0, textHeight);
    mirror.scale(1, -1);
    mirror.drawImage(*upright, label.bounds());
    return mirror.makeImage();
}
}  // namespace

ArtFontView::ArtFontView(Element* of) : View(of) {
    value = getAttribute(AttrValue);
    name = getAttribute(AttrName);
}

ArtFontView::~ArtFontView() = default;

// ---- Style

void ArtFontView::loadSkinStyle() {
    copySkinStyle(TagFont);
}

void ArtFontView::initCssProperties() {
    getPadding();
    parseColor(cText(style.get("fill")));
    shade_ = Utils::getPixelByDp(std::min(LargestShade, numberBefore("dp", style.get("shade"))));
    fontColor = style.getFontcolor(fillColor_);
    font = ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0),
                           style.getFontsize(DefaultSizeDp, false));
}

void ArtFontView::parseColor(const std::string& fill) {
    constexpr size_t NameLength = sizeof("gradienth(") - 1;
    const auto color = [](const std::string& text) {
        return Utils::parseColorStr(newString(text)->trim(), 0);
    };
    fill_ = Fill::Plain;
    fillColor_ = TextStyle::DefaultColor;
    if (fill.starts_with("url(")) {
        fill_ = Fill::Picture;
        picturePath_ = CSSTable::getImage(newString(fill));
    } else if (fill.starts_with("gradienth(") || fill.starts_with("gradientv(")) {
        const std::string colors = fill.substr(NameLength, fill.find(')') - NameLength);
        const size_t comma = colors.find(',');
        if (comma == std::string::npos || comma != colors.rfind(',')) return;
        fill_ = fill.starts_with("gradienth") ? Fill::Horizontal : Fill::Vertical;
        fillColor_ = startColor_ = color(colors.substr(0, comma));
        endColor_ = color(colors.substr(comma + 1));
    } else if (const unsigned plain = color(fill)) {
        fillColor_ = plain;
    }
}

// ---- Layout and native views

SizeExt ArtFontView::setSize(int, int, int styleWidth, int styleHeight) {
    const int textHeight = font->getHeight();
    textWidth_ = font->widthInOneLine(value);
    reflectionHeight_ = std::min(100, numberBefore("%", style.get("invertimage"))) * textHeight / 100;
    rect.width = styleWidth > SizeNotSet ? styleWidth : paddingLeft + textWidth_ + paddingRight;
    rect.height = styleHeight > SizeNotSet
                      ? styleHeight
                      : paddingTop + textHeight + paddingBottom + reflectionHeight_ + shade_;
    isLabelStale_ = true;
    return {rect.width, rect.height};
}

void ArtFontView::createSysView() {
    View::createSysView();
    makeLabel();
}

void ArtFontView::moveToNewPosition(RectExt to) {
    View::moveToNewPosition(to);
    makeLabel();
}

void ArtFontView::makeLabel() {
    if (!sysView || !std::exchange(isLabelStale_, false)) return;
    sysView->removeAllSubviews();
    const CGSize size(std::min(textWidth_, rect.width), std::min(font->getHeight(), rect.height));
    if (size.width <= 0 || size.height <= 0) return;
    const Alignment alignment = style.getTextAlign(AlignLeft);
    const CGFloat free = rect.width - size.width;
    const CGPoint corner(alignment == AlignRight    ? free
                         : alignment == AlignCenter ? free / 2
                                                    : 0,
                         (rect.height - size.height - reflectionHeight_) / 2);

    // The shadow and the slant of the last letter stick out, unless the text is cut off anyway.
    const CGFloat overhang = textWidth_ <= rect.width ? 2 * shade_ + size.height / 4 : 0;
    const auto label =
        std::make_shared<GradientLabel>(CGRect(corner, {size.width + overhang, size.height + 2 * shade_}));
    label->setUserInteractionEnabled(false);
    label->setFont(font->getSysFont());
    label->setText(inOneLine(value->str()));
    applyFill(*label, {size.width + overhang, size.height});
    if (shade_ > 0) label->setShadow(toUIColor(fontColor), CGSize(shade_, shade_), shade_);
    sysView->addSubview(label);

    if (reflectionHeight_ <= 0) return;
    const auto reflection = std::make_shared<UIImageView>(
        CGRect(corner.x, corner.y + font->size, label->bounds().size.width, reflectionHeight_));
    reflection->setImage(mirrored(*label, size.height, reflectionHeight_));
    sysView->addSubview(reflection);
}

void ArtFontView::applyFill(GradientLabel& label, CGSize size) {
    label.setTextColor(toUIColor(fontColor));
    if (fill_ == Fill::Picture) {
        const JRef<ImageExt*> picture = getJImage(cText(picturePath_), false);
        const auto stretched = picture ? picture->getImage()->imageByScalingToSize(size) : nullptr;
        if (stretched) label.setTextColor(UIColor::colorWithPatternImage(stretched));
    } else if (fill_ != Fill::Plain) {
        const CGPoint end = fill_ == Fill::Vertical ? CGPoint(0, 1) : CGPoint(1, 1);
        label.setGradient(GradientLabel::Gradient{toUIColor(startColor_), toUIColor(endColor_), {0, 0}, end});
    }
}
