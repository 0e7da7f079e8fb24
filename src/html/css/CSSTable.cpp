#include "html/css/CSSTable.h"

#include <charconv>

#include "html/css/StyleData.h"
#include "os/global/AppUnits.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Sizes.h"

namespace {
bool equals(const JRef<String*>& text, const char* word) {
    return text && text->equalsIgnoreCase(word);
}

Alignment alignmentOr(signed char alignment, Alignment defaultAlignment) {
    return alignment ? static_cast<Alignment>(alignment) : defaultAlignment;
}

int iconAlignment(const JRef<String*>& text, int defaultAlignment) {
    if (equals(text, "top")) return 0;
    if (equals(text, "middle")) return 50;
    return equals(text, "bottom") ? 100 : defaultAlignment;
}

const char* nameOf(Alignment alignment) {
    switch (alignment) {
        case AlignLeft:
            return "left";
        case AlignCenter:
            return "center";
        case AlignRight:
            return "right";
        case AlignTop:
            return "top";
        case AlignBottom:
            return "bottom";
        case AlignMiddle:
            return "middle";
    }
    return "";
}
}  // namespace

// Colours.

unsigned CSSTable::getColor(const char* name, unsigned defaultColor) const {
    const JRef<String*> text = get(name);
    return text ? Utils::parseColorStr(text, defaultColor) : defaultColor;
}

unsigned CSSTable::getFontcolor(unsigned defaultColor) const {
    const unsigned color = getColor("color", defaultColor);
    return color ? color : defaultColor;
}

unsigned CSSTable::getBackgroundColor(unsigned defaultColor) const {
    return getColor("background-color", defaultColor);
}

unsigned CSSTable::getBackgroundClickColor(unsigned defaultColor) const {
    return getColor("background-click-color", defaultColor);
}

unsigned CSSTable::getBackgroundCurrentColor(unsigned defaultColor) const {
    return getColor("background-current-color", defaultColor);
}

unsigned CSSTable::getBackGroundSelectedColor(unsigned defaultColor) const {
    return getColor("background-selected-color", defaultColor);
}

unsigned CSSTable::getFontFoucsColor(unsigned defaultColor) const {
    return getColor("color-focus", defaultColor);
}

unsigned CSSTable::getSndFontColor(unsigned defaultColor) const {
    return getColor("sndcolor", defaultColor);
}

unsigned CSSTable::getRightFontColor(unsigned defaultColor) const {
    return getColor("rcolor", defaultColor);
}

unsigned CSSTable::getLableColor(unsigned defaultColor) const {
    return getColor("label-color", defaultColor);
}

unsigned CSSTable::getPromptcolor(unsigned defaultColor) const {
    return getColor("prompt-color", defaultColor);
}

unsigned CSSTable::getClickColor(unsigned defaultColor) const {
    return getColor("click-color", defaultColor);
}

unsigned CSSTable::getCurrentColor(unsigned defaultColor) const {
    return getColor("current-color", defaultColor);
}

unsigned CSSTable::getTitleFontColor(unsigned defaultColor) const {
    return getColor("title-color", defaultColor);
}

unsigned CSSTable::getTitleBackGourndColor(unsigned defaultColor) const {
    return getColor("title-background-color", defaultColor);
}

unsigned CSSTable::getCSSBorderColor(unsigned defaultColor) const {
    return getColor("border-color", defaultColor);
}

unsigned CSSTable::getFocusCSSBorderColor(unsigned defaultColor) const {
    return getColor("border-color-focus", defaultColor);
}

unsigned CSSTable::getButtonBackgroundColor(unsigned defaultColor) const {
    return getColor("button-background-color", defaultColor);
}

unsigned CSSTable::getselectBackgroundColor(unsigned defaultColor) const {
    return getColor("select-background-color", defaultColor);
}

// Font sizes and font style.

int CSSTable::getFontSizeForKey(const char* name, int defaultSize, bool rawDefault) const {
    return Utils::getFontSizeByValue(get(name), defaultSize, rawDefault);
}

int CSSTable::getFontStyle(int defaultStyle) const {
    const JRef<String*> text = get("font-style");
    return equals(text, "italic") || equals(text, "oblique") ? 2 : defaultStyle;
}

int CSSTable::getFontWeight(int defaultWeight) const {
    return getFontWeightByKey("font-weight", defaultWeight);
}

int CSSTable::getFontWeightByKey(const char* name, int defaultWeight) const {
    const JRef<String*> text = get(name);
    if (equals(text, "bold")) return 1;
    return equals(text, "normal") ? 0 : defaultWeight;
}

int CSSTable::getTextDecoration(int defaultFlags) const {
    const JRef<String*> text = get("text-decoration");
    if (!text) return defaultFlags;
    return (text->indexOf("underline") >= 0 ? 4 : 0) | (text->indexOf("line-through") >= 0 ? 0x20 : 0);
}

int CSSTable::getFontsize(int defaultSize, bool rawDefault) const {
    return getFontSizeForKey("font-size", defaultSize, rawDefault);
}

int CSSTable::getSndFontSize(int defaultSize, bool rawDefault) const {
    return getFontSizeForKey("sndfont-size", defaultSize, rawDefault);
}

int CSSTable::getRightFontSize(int defaultSize, bool rawDefault) const {
    return getFontSizeForKey("rfont-size", defaultSize, rawDefault);
}

int CSSTable::getTitleFontsize(int defaultSize, bool rawDefault) const {
    return getFontSizeForKey("title-font-size", defaultSize, rawDefault);
}

int CSSTable::getLableSize(int defaultSize, bool rawDefault) const {
    return getFontSizeForKey("label-size", defaultSize, rawDefault);
}

// Plain lengths.

int CSSTable::getBorderSize(const char* name, int defaultSize, bool defaultInPixels) const {
    return Utils::getPixelByData(get(name), AppUnits::inForce().defaultDp, defaultSize, defaultInPixels);
}

int CSSTable::getBorderSize(const JRef<String*>& name, int defaultSize, bool defaultInPixels) const {
    return getBorderSize(cText(name), defaultSize, defaultInPixels);
}

int CSSTable::getIconSize(const char* name, int defaultSize, bool defaultInPixels, int base) const {
    const StyleLength length = readStyleLength(get(name));
    if (length.kind == StyleLength::Percent) return length.resolve(base, 0);
    return getBorderSize(name, defaultSize, defaultInPixels);
}

int CSSTable::getBorderSize(int defaultSize, bool defaultInPixels) const {
    return getBorderSize("border-size", defaultSize, defaultInPixels);
}

int CSSTable::getBorderRadius(int defaultSize, bool defaultInPixels) const {
    return getBorderSize("border-radius", defaultSize, defaultInPixels);
}

int CSSTable::getBackgroundRadius(int defaultSize, bool defaultInPixels) const {
    return getBorderSize("background-radius", defaultSize, defaultInPixels);
}

int CSSTable::getPenSize(int defaultSize, bool defaultInPixels) const {
    return getBorderSize("pen-size", defaultSize, defaultInPixels);
}

int CSSTable::getLineHeight(int defaultSize, bool defaultInPixels) const {
    return getBorderSize("line-height", defaultSize, defaultInPixels);
}

int CSSTable::getIconWidth(int defaultSize, bool defaultInPixels, int base) const {
    return getIconSize("iconwidth", defaultSize, defaultInPixels, base);
}

int CSSTable::getIconHeight(int defaultSize, bool defaultInPixels, int base) const {
    return getIconSize("iconheight", defaultSize, defaultInPixels, base);
}

int CSSTable::getRIconWidth(int defaultSize, bool defaultInPixels, int base) const {
    return getIconSize("riconwidth", defaultSize, defaultInPixels, base);
}

int CSSTable::getRIconHeight(int defaultSize, bool defaultInPixels, int base) const {
    return getIconSize("riconheight", defaultSize, defaultInPixels, base);
}

// Lengths of the layout.

int CSSTable::getStyleWidth(int base) const {
    return box().width.resolve(base, SizeNotSet);
}

int CSSTable::getStyleHeight(int base) const {
    // Only lines have a rest to fill: what takes all the height that there is does so by itself.
    const int height = box().height.resolve(base, SizeNotSet);
    return height == SizeFillRest ? SizeNotSet : height;
}

bool CSSTable::isHeightRelative() const {
    return box().height.kind == StyleLength::Percent;
}

int CSSTable::getStyleIntValue(const char* name, int base, int defaultSize) const {
    return readStyleLength(get(name)).resolve(base, defaultSize);
}

int CSSTable::getStyleWidthByKey(const char* name, int base) const {
    return getStyleIntValue(name, base, SizeNotSet);
}

int CSSTable::getStyleHeightByKey(const char* name, int base) const {
    return getStyleIntValue(name, base, SizeNotSet);
}

void CSSTable::setStyleWidth(const JRef<String*>& text) {
    put(newString("width"), text);
}

int CSSTable::getAbsoluteValue(AbsoluteDirection side, int base, bool& present, int defaultSize) const {
    static const char* const names[] = {"left", "top", "right", "bottom"};
    const StyleLength length = readStyleLength(get(names[side]));
    present = length.kind != StyleLength::Unset;
    return length.resolve(base, defaultSize);
}

int CSSTable::getCellPadding(int defaultSize) const {
    return getStyleIntValue("cell-padding", 0, defaultSize);
}

int CSSTable::getCellWidth(int base) const {
    return getStyleIntValue("cell-width", base, SizeNotSet);
}

int CSSTable::getColspacing(int base) const {
    return getStyleIntValue("colspacing", base, SizeNotSet);
}

int CSSTable::getRowspacing(int base) const {
    return getStyleIntValue("rowspacing", base, SizeNotSet);
}

bool CSSTable::getPaddingByKey(const char* name, int base, int defaultSize, EdgeSizes& sides) const {
    if (!data_ || !get(name)) return false;
    StyleLength lengths[4];
    readSideLengths(*data_, name, lengths);
    sides = {lengths[0].resolve(base, defaultSize), lengths[1].resolve(base, defaultSize),
             lengths[2].resolve(base, defaultSize), lengths[3].resolve(base, defaultSize)};
    return true;
}

void CSSTable::setMargin(const JRef<String*>& text) {
    put(newString("margin"), text);
}

int CSSTable::getPaddingTop(int base, int defaultSize) const {
    return box().padding[0].resolve(base, defaultSize);
}

int CSSTable::getMarginTop(int base) const {
    return box().margin[0].resolve(base, 0);
}

int CSSTable::getPaddingRight(int base, int defaultSize) const {
    return box().padding[1].resolve(base, defaultSize);
}

int CSSTable::getMarginRight(int base) const {
    return box().margin[1].resolve(base, 0);
}

int CSSTable::getPaddingBottom(int base, int defaultSize) const {
    return box().padding[2].resolve(base, defaultSize);
}

int CSSTable::getMarginBottom(int base) const {
    return box().margin[2].resolve(base, 0);
}

int CSSTable::getPaddingLeft(int base, int defaultSize) const {
    return box().padding[3].resolve(base, defaultSize);
}

int CSSTable::getMarginLeft(int base) const {
    return box().margin[3].resolve(base, 0);
}

// Words.

int CSSTable::getDisplay(int defaultDisplay) const {
    const int display = box().display;
    return display < 0 ? defaultDisplay : display;
}

int CSSTable::getVisibility(int defaultVisibility) const {
    const int visibility = box().visibility;
    return visibility < 0 ? defaultVisibility : visibility;
}

Alignment CSSTable::getTextAlign(Alignment defaultAlignment) const {
    return alignmentOr(box().textAlign, defaultAlignment);
}

Alignment CSSTable::getAlign(Alignment defaultAlignment) const {
    return alignmentOr(box().align, defaultAlignment);
}

Alignment CSSTable::getVerticalAlign(Alignment defaultAlignment) const {
    return alignmentOr(box().verticalAlign, defaultAlignment);
}

void CSSTable::setTextAlign(Alignment alignment) {
    put("text-align", nameOf(alignment));
}

void CSSTable::setVerticalAlign(Alignment alignment) {
    remove("text-valign");
    put("vertical-align", nameOf(alignment));
}

int CSSTable::getIconValign(int defaultAlignment) const {
    return iconAlignment(get("iconvalign"), defaultAlignment);
}

int CSSTable::getRIconValign(int defaultAlignment) const {
    return iconAlignment(get("riconvalign"), defaultAlignment);
}

int CSSTable::getRightCaptionValign(int defaultAlignment) const {
    return iconAlignment(get("rcaptionvalign"), defaultAlignment);
}

bool CSSTable::getHideLicon() const {
    return equals(get("hideicon"), "true");
}

bool CSSTable::getHideRicon() const {
    return equals(get("hidericon"), "true");
}

JRef<String*> CSSTable::getButtonLocation(const JRef<String*>& defaultLocation) const {
    const JRef<String*> text = get("button-location");
    return ::isEmpty(text) ? defaultLocation : text;
}

JRef<String*> CSSTable::getToastLocation() const {
    const JRef<String*> text = get("location");
    return text && text->length() >= 2 ? text : String::nullString();
}

float CSSTable::getOpacityForKey(const char* name, float defaultOpacity) const {
    const JRef<String*> text = get(name);
    if (!text) return defaultOpacity;
    const std::string_view digits = trimmedStyleText(text->str());
    float opacity = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), opacity);
    const bool isNumber = error == std::errc() && end == digits.data() + digits.size();
    return isNumber && opacity >= 0 && opacity <= 1 ? opacity : defaultOpacity;
}

float CSSTable::getBackgroundOpacity(float defaultOpacity) const {
    return getOpacityForKey("background-opacity", defaultOpacity);
}

float CSSTable::getAlpha(float defaultAlpha) const {
    return getOpacityForKey("alpha", defaultAlpha);
}

// Images.

JRef<String*> CSSTable::getImage(const JRef<String*>& text) {
    if (::isEmpty(text)) return String::nullString();
    std::string_view path = trimmedStyleText(text->str());
    if (path.starts_with("url(")) {
        path.remove_prefix(4);
        if (path.ends_with(')')) path.remove_suffix(1);
        path = trimmedStyleText(path);
    }
    if (path.size() >= 2 && (path[0] == '\'' || path[0] == '"') && path.back() == path[0]) {
        path = path.substr(1, path.size() - 2);
    }
    return path.size() == text->str().size() ? text : newString(std::string(path));
}

JRef<String*> CSSTable::getImageForKey(const char* name) const {
    return getImage(get(name));
}

JRef<String*> CSSTable::getBackgroundImage() const {
    return getImageForKey("background-image");
}

JRef<String*> CSSTable::getBackgroundClickImage() const {
    return getImageForKey("background-click-image");
}

JRef<String*> CSSTable::getOverlayImage() const {
    return getImageForKey("overlay");
}

JRef<String*> CSSTable::getOverlayClickImage() const {
    return getImageForKey("overlay-click");
}

JRef<String*> CSSTable::getIconOverlayImage() const {
    return getImageForKey("icon-overlay");
}

JRef<String*> CSSTable::getLIcon() const {
    return getImageForKey("icon");
}

JRef<String*> CSSTable::getRIcon() const {
    return getImageForKey("ricon");
}

JRef<String*> CSSTable::getClickLIcon() const {
    return getImageForKey("clickicon");
}

JRef<String*> CSSTable::getClickRIcon() const {
    return getImageForKey("clickricon");
}

JRef<String*> CSSTable::getIconOpenImage() const {
    return getImageForKey("iconopen");
}

JRef<String*> CSSTable::getIconCloseImage() const {
    return getImageForKey("iconclose");
}

JRef<String*> CSSTable::getIconLeafImage() const {
    return getImageForKey("iconleaf");
}

JRef<String*> CSSTable::getSelectedIcon() const {
    return getImageForKey("select-icon");
}

JRef<String*> CSSTable::getTitleOverlayImage() const {
    return getImageForKey("title-overlay");
}

JRef<String*> CSSTable::getTitleOverlayClickImage() const {
    return getImageForKey("title-overlay-click");
}

int CSSTable::parseLength(const JRef<String*>& text, bool& isPercent, int base) {
    const StyleLength length = readStyleLength(text);
    isPercent = length.kind == StyleLength::Percent;
    return length.resolve(base, 0);
}

double CSSTable::parseLengthForFont(const JRef<String*>& text, bool& isFactor) {
    return Utils::parseLengthForFont(text, isFactor);
}
