#include "platform/graphics/LineBreaks.h"

#include <string_view>

namespace {

bool isBlank(char32_t c) {
    return c == ' ' || c == '\t' || c == 0x3000;
}

/// Characters between which a line may end: ideographs, kana, hangul and full-width forms.
bool isIdeograph(char32_t c) {
    return (c >= 0x2E80 && c <= 0x9FFF) || (c >= 0xAC00 && c <= 0xD7AF) || (c >= 0xF900 && c <= 0xFAFF) ||
           (c >= 0xFF00 && c <= 0xFFEF) || (c >= 0x20000 && c <= 0x3FFFF);
}

/// Marks that close something begin no line, marks that open something end none.
bool closes(char32_t c) {
    static const std::u32string_view marks = U"!),.:;?]}%’”…、。〉》」』】〕！），．：；？］｝";
    return marks.find(c) != marks.npos;
}
bool opens(char32_t c) {
    static const std::u32string_view marks = U"([{‘“〈《「『【〔（［｛";
    return marks.find(c) != marks.npos;
}

}  // namespace

bool canLineEndBetween(char32_t before, char32_t after) {
    if (isBlank(after)) return false;  // blanks stay at the end of their line
    if (isBlank(before)) return true;
    if (before == '-') return after < '0' || after > '9';  // not in dates and behind a minus
    return (isIdeograph(before) || isIdeograph(after)) && !closes(after) && !opens(before);
}

bool canBeginLine(char32_t letter) {
    const bool isSecondHalf = letter >= 0xDC00 && letter <= 0xDFFF;  // of a picture in UTF-16
    return letter != '-' && letter != U'–' && !closes(letter) && !isSecondHalf;
}

bool joinsWords(char32_t letter) {
    return letter == '-' || letter == U'–' || letter == '/';
}
