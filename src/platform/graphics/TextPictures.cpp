#include "platform/graphics/TextPictures.h"

#include <unicode/uchar.h>

#include <deque>
#include <unordered_map>

namespace {

constexpr char32_t Joiner = 0x200D, Keycap = 0x20E3, PictureMark = 0xFE0F, FirstNumber = 0x110000;
constexpr size_t MostCharacters = 16;  // a kiss of two people has ten

std::deque<std::u32string> pictures;

bool isFlagLetter(char32_t c) {
    return c >= 0x1F1E6 && c <= 0x1F1FF;
}
bool isKey(char32_t c) {
    return (c >= '0' && c <= '9') || c == '#' || c == '*';
}
bool isDrawing(char32_t c) {
    return u_hasBinaryProperty(static_cast<UChar32>(c), UCHAR_EXTENDED_PICTOGRAPHIC);
}

}  // namespace

namespace TextPictures {

bool goesOn(std::u32string_view begun, char32_t next) {
    const char32_t first = begun.front();
    if (begun.size() == MostCharacters) return false;
    if (isFlagLetter(first)) return begun.size() == 1 && isFlagLetter(next);
    if (isKey(first)) return begun.back() != Keycap && (next == Keycap || next == PictureMark);
    if (!isDrawing(first)) return false;
    return begun.back() == Joiner ? isDrawing(next) : mayGoOn(next) && !isFlagLetter(next) && next != Keycap;
}

char32_t numberOf(const std::u32string& characters) {
    if (characters.size() < 2 || (isKey(characters.front()) && characters.back() != Keycap)) return 0;
    static std::unordered_map<std::u32string, char32_t> numbers;
    const auto [known, isNew] =
        numbers.try_emplace(characters, FirstNumber + static_cast<char32_t>(pictures.size()));
    if (isNew) pictures.push_back(characters);
    return known->second;
}

bool isPicture(char32_t drawn) {
    return drawn >= FirstNumber || u_hasBinaryProperty(static_cast<UChar32>(drawn), UCHAR_EMOJI_PRESENTATION);
}

std::u32string spelled(std::u32string_view drawn) {
    std::u32string text;
    for (const char32_t c : drawn) {
        if (c >= FirstNumber)
            text += pictures[c - FirstNumber];
        else
            text += c;
    }
    return text;
}

}  // namespace TextPictures
