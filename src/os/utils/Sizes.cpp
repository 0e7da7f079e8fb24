#include "os/utils/Sizes.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "os/base/ByteStream.h"
#include "os/global/Global.h"
#include "os/graphics/Geometry.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Text.h"
#include "platform/base/Ascii.h"

namespace {

constexpr int NoNumber = -1;

/// The part of the text before its first unit, empty when there is none.
std::string_view before(std::string_view text, std::string_view unit) {
    const size_t at = text.find(unit);
    return at == text.npos ? std::string_view() : text.substr(0, at);
}

JRef<String*> withoutDp(const JRef<String*>& text) {
    const std::string_view number = before(text->str(), "dp");
    return number.empty() ? text : newString(std::string(number));
}

bool isWrittenNumber(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](char c) { return isDigit(c) || c == '.'; });
}

int wholeNumber(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    const bool isRead = error == std::errc() && end == text.data() + text.size();
    return isRead ? number : String(std::string(text)).parseToInt(0);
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
    const std::string_view all = text->str(), pixels = before(all, "px"), dps = before(all, "dp");
    if (isWrittenNumber(pixels)) return limitedLength(wholeNumber(pixels));
    if (isWrittenNumber(dps)) return getPixelByDp(wholeNumber(dps));
    if (!pixels.empty() || !dps.empty() || !isWrittenNumber(all)) return missing;
    const int number = wholeNumber(all);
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
