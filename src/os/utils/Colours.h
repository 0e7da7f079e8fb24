// Colours as one number, 0xAARRGGBB, and the texts that pages, styles and charts write for them.
#pragma once

#include <string>

#include "os/base/JRef.h"
#include "os/base/String.h"

class UIColor;

/// Each part is cut to its low 8 bits.
constexpr unsigned MAKE_RGB(unsigned red, unsigned green, unsigned blue, unsigned alpha) {
    return (alpha & 255) << 24 | (red & 255) << 16 | (green & 255) << 8 | (blue & 255);
}
/// The colour with another alpha.
constexpr unsigned MAKE_RGB_BY_COLORREF(unsigned color, unsigned alpha) {
    return (alpha & 255) << 24 | (color & 0xFFFFFF);
}
UIColor toUIColor(unsigned color);

namespace Utils {

/// "#ff0000", "0xff0000", "rgb(255,0,0)" (without blanks), a few names, "trans..." for none.
unsigned parseColorStr(const JRef<String*>& text, unsigned defaultColor);
unsigned parseColorStr(const char* text);
bool isColorRight(const JRef<String*>& text);
/// "#ff0000".
JRef<String*> getRGBString(const UIColor& color);
/// From six hexadecimal digits without "#"; fully transparent for an empty text.
UIColor getColorWithHexValue(const char* digits);

}  // namespace Utils
