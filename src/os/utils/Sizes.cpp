#include "os/utils/Sizes.h"

#include <algorithm>
#include <cmath>

#include "os/base/ByteStream.h"
#include "os/global/Global.h"
#include "os/graphics/Geometry.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Text.h"

namespace {

constexpr int NoNumber = -1;

/// The part of the text before its first unit, when there is one behind at least one character.
JRef<String*> before(const JRef<String*>& text, const char* unit) {
    const int at = text->indexOf(unit);
    return at >= 1 ? text->substring(0, at) : nullptr;
}

JRef<String*> withoutDp(const JRef<String*>& text) {
    const JRef<String*> number = before(text, "dp");
    return number ? number : text;
}

int scaled(int number) {
    return limitedLength(static_cast<double>(number) * Global::getGlobal()->getScreenWidthNumber());
}

}  // namespace

int Utils::getDPI(int width, int height, double diagonal) {
    const double density = std::sqrt(double(width) * width + double(height) * height) / diagonal;
    if (density < 121) return 120;
    if (density < 188) return 160;
    return density <= 300 ? 240 : 320;
}

JRef<String*> Utils::dpiToString(int density) {
    switch (density) {
        case 120:
            return newString("ldpi");
        case 160:
            return newString("mdpi");
        case 240:
            return newString("hdpi");
        case 320:
            return newString("xhdpi");
        default:
            return newString("");
    }
}

int Utils::getPixelByDp(int dp) {
    const int pixels = limitedLength(dp * (Global::getGlobal()->getDPI() / 160.0));
    return pixels == 0 && dp != 0 ? 1 : pixels;
}

int Utils::getPixelByDp(const JRef<String*>& text, int defaultDp) {
    return getPixelByDp(text ? withoutDp(text)->parseToInt(defaultDp) : defaultDp);
}

int Utils::getPixelByData(const JRef<String*>& text, bool isDp, int defaultValue, bool defaultIsPixels) {
    const int missing = defaultIsPixels ? defaultValue : getPixelByDp(defaultValue);
    if (isEmpty(text)) return missing;
    const JRef<String*> pixels = before(text, "px"), dps = before(text, "dp");
    if (pixels && isNumber(pixels)) return limitedLength(pixels->parseToInt(0));
    if (dps && isNumber(dps)) return getPixelByDp(dps->parseToInt(0));
    if (pixels || dps || !isNumber(text)) return missing;
    const int number = text->parseToInt(0);
    return isDp ? getPixelByDp(number) : limitedLength(number);
}

int Utils::getSize(const JRef<String*>& text, bool isNewApp, bool isDp, int percentBase) {
    if (isEmpty(text)) return NoNumber;
    if (text->endsWith("em")) {
        bool isNoSize = false;
        return getFontSizeByEm(getEmSize(text, isNoSize), isNewApp);
    }
    // What is no number stays the mark that callers compare with, whatever the screen.
    const auto convert = [](const JRef<String*>& written, auto toPixels) {
        const int number = written->parseToInt(NoNumber);
        return number == NoNumber ? NoNumber : toPixels(number);
    };
    const int length = text->length();
    if (text->endsWith("px")) return convert(text->substring(0, length - 2), scaled);
    if (text->endsWith("%")) {
        return convert(text->substring(0, length - 1),
                       [&](int n) { return limitedLength(double(percentBase) * n / 100); });
    }
    if (text->endsWith("dp") || (isNewApp && isDp)) {
        return convert(withoutDp(text), [](int dp) { return getPixelByDp(dp); });
    }
    return convert(text, scaled);
}

double Utils::getEmSize(const JRef<String*>& text, bool& isNoSize) {
    isNoSize = false;
    const JRef<String*> size = text ? text->toLowerCase() : String::nullString();
    if (*size == "large") return 1.5;
    if (*size == "normal") return 1;
    if (*size == "small") return 0.8;
    if (!size->endsWith("em")) {
        isNoSize = !IsNumber(size, true);
        return 1;
    }
    if (*size == "0em") return 0;
    ByteStream number(size);
    number.memReplace("em", "");
    isNoSize = !IsNumber(number.toString(), true);
    return std::clamp(number.parseToDouble(1), 0.5, 8.0);
}

int Utils::getScreenWidthNum(int number) {
    return scaled(number);
}
int Utils::getScreenHeightNum(int number) {
    return scaled(number);
}

int Utils::getProportionalWidth(int width, int height, int newHeight) {
    return height == 0 ? 0 : limitedLength(double(width) * newHeight / height);
}
int Utils::getProportionalHegiht(int width, int height, int newWidth) {
    return width == 0 ? 0 : limitedLength(double(height) * newWidth / width);
}
int Utils::getBorderZoomSize(int width) {
    return width < 2 ? 0 : (width + 1) / 2;
}
