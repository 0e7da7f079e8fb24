#include "os/utils/Colours.h"

#include <algorithm>
#include <charconv>
#include <string_view>

#include "os/utils/Text.h"
#include "platform/base/Ascii.h"
#include "platform/graphics/UIColor.h"

namespace {
constexpr std::pair<std::string_view, unsigned> NamedColors[] = {
    {"blue", 0xFF0000FF},  {"black", 0xFF000000}, {"silver", 0xFFC0C0C0}, {"red", 0xFFFF0000},
    {"green", 0xFF00FF00}, {"gray", 0xFF646464},  {"yellow", 0xFFE1FF00}, {"white", 0xFFFFFFFF}};
constexpr unsigned HalfTransparent = 0x50000000;

bool isSharpForm(std::string_view text) {
    return text.size() == 7 && text[0] == '#' &&
           std::all_of(text.begin() + 1, text.end(), [](char c) { return hexValue(c) >= 0; });
}
unsigned opaque(int rgb) {
    return 0xFF000000 | (static_cast<unsigned>(rgb) & 0xFFFFFF);
}

/// "rgb(1,2,3)"; 0 for numbers that can't be read, blanks included.
unsigned parseRgb(const JRef<String*>& text) {
    const int end = text->indexOf(')');
    const JRef<ArrayList*> parts = Utils::splitStr(text->substring(4, end), ",");
    if (parts->length() != 3) return 0;
    int numbers[3];
    for (int i = 0; i < 3; ++i) {
        numbers[i] = parts->at<String*>(i)->parseToInt(-1);
        if (numbers[i] == -1) return 0;
    }
    return MAKE_RGB(numbers[0], numbers[1], numbers[2], 255);
}
}  // namespace

UIColor toUIColor(unsigned color) {
    return UIColor::colorWithARGB(color);
}

bool Utils::isColorRight(const JRef<String*>& text) {
    if (!text) return false;
    const std::string_view view = text->str();
    return isSharpForm(view) || view == "trans" || view == "transparent" || view == "halftrans" ||
           view.starts_with("0x") || view.starts_with("rgb") ||
           std::any_of(std::begin(NamedColors), std::end(NamedColors),
                       [&](auto& c) { return c.first == view; });
}

unsigned Utils::parseColorStr(const JRef<String*>& text, unsigned defaultColor) {
    if (isEmpty(text)) return defaultColor;
    const std::string_view view = text->str();
    for (const auto& [name, color] : NamedColors) {
        if (view == name) return color;
    }
    if (view.starts_with("trans")) return 0;
    if (view.starts_with("halftrans")) return HalfTransparent;
    if (isSharpForm(view)) {
        unsigned color = 0;
        std::from_chars(view.data() + 1, view.data() + view.size(), color, 16);
        return 0xFF000000 | color;
    }
    if (view.starts_with("0x")) return opaque(hexToInt32(text));
    return view.starts_with("rgb") ? parseRgb(text) : defaultColor;
}

unsigned Utils::parseColorStr(const char* text) {
    return parseColorStr(newString(text), 0);
}

JRef<String*> Utils::getRGBString(const UIColor& color) {
    if (color.patternImage()) return new String();
    const auto step = [](CGFloat part) { return static_cast<int>(std::clamp(part, 0.0, 1.0) * 255); };
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", step(color.red()), step(color.green()),
                  step(color.blue()));
    return new String(text);
}

UIColor Utils::getColorWithHexValue(const char* digits) {
    const JRef<String*> text = newString(digits);
    if (text->length() == 0) return UIColor();
    const auto part = [&](int at) {
        return hexToInt32(text->substring(at, std::min(at + 2, text->length())));
    };
    return toUIColor(MAKE_RGB(part(0), part(2), part(4), 255));
}
