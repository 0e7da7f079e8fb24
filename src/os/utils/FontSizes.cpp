#include "os/utils/FontSizes.h"

#include <algorithm>

#include "os/base/Numbers.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"

int Utils::getFontSizeByEm(double em, bool useList) {
    return useList ? ResMng::getInstance()->getFontSize(static_cast<int>(em * 20))
                   : static_cast<int>(em * 14 + 0.5);
}

int Utils::getFontSizeByValue(const JRef<String*>& text, int defaultValue, bool defaultIsPoints) {
    ResMng& fonts = *ResMng::getInstance();
    const bool isNewApp = Global::getGlobal()->isNewApp();
    const auto missing = [&] { return defaultIsPoints ? defaultValue : fonts.getFontSize(defaultValue); };
    if (isEmpty(text)) return defaultIsPoints || isNewApp ? missing() : 14;
    if (text->endsWith("dp")) {
        const int dp = text->substring(0, text->length() - 2)->parseToInt(-1);
        return dp == -1 ? missing() : fonts.getFontSize(dp);
    }
    if (IsNumber(text, true)) return fonts.getFontSize(text->parseToInt(1));
    bool isNoSize = false;
    const double em = getEmSize(text, isNoSize);
    return isNoSize ? missing() : getFontSizeByEm(em, isNewApp);
}

CGSize Utils::getTextRcSizeByWidth(const JRef<Font*>& font, const JRef<String*>& text, int maxWidth,
                                   int lineGap) {
    if (!font || isEmpty(text)) return {};
    const int width = font->measureTextWidth(text, 0, text->getJunicharLen());
    if (width <= 0 || maxWidth <= 0) return {};
    const int height = font->getHeight();
    if (width < maxWidth) return {double(width), double(height)};
    const int lines = static_cast<int>(double(width) / maxWidth + 0.9999);
    return {double(maxWidth), double(std::max(0, lines * height + getPixelByDp(lineGap) * (lines - 1)))};
}

int Utils::getSingleLineStringHeight(const JRef<String*>&, const UIFont& font) {
    return static_cast<int>(font.leading());
}

double Utils::parseLengthForFont(const JRef<String*>& text, bool& isFactor) {
    if (!text) return 0;
    static const std::pair<const char*, double> words[] = {{"large", 1.5}, {"normal", 1.0}, {"small", 0.8}};
    for (const auto& [word, factor] : words) {
        if (!text->equals(word)) continue;
        isFactor = true;
        return factor;
    }
    const int unit = text->indexOf("em");
    if (unit < 0) return 0;
    isFactor = true;
    return readDouble(std::string_view(text->str()).substr(0, unit));
}
