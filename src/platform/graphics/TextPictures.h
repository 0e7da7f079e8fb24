// Emoji that are made of several characters: flags, families, keys, hands with a colour, red hearts. Texts
// are measured, broken into lines and drawn with one number for each of them, which is beyond all characters.
#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "platform/base/Unicode.h"

namespace TextPictures {

/// Whether a character never stands in a text without the one before it, if that begins a picture.
inline bool mayGoOn(char32_t c) {
    return c == 0x200D || c == 0x20E3 || c == 0xFE0F || (c >= 0x1F1E6 && c <= 0x1F1FF) ||
           (c >= 0x1F3FB && c <= 0x1F3FF) || (c >= 0xE0020 && c <= 0xE007F);
}
/// Whether the next character belongs to the picture that these begin.
bool goesOn(std::u32string_view begun, char32_t next);
/// The number of a picture; 0 if the characters are none.
char32_t numberOf(const std::u32string& characters);
/// Whether this is such a number, or a character that is a picture by itself.
bool isPicture(char32_t drawn);
/// The characters again.
std::u32string spelled(std::u32string_view drawn);

/// What is drawn at a position of a text, which moves behind it: a character, or a picture's number.
template <class Text>
char32_t next(Text text, size_t& position) {
    const char32_t first = nextCharacter(text, position);
    // Nearly all texts hold only units below those of characters that may go on.
    using Unit = std::make_unsigned_t<typename Text::value_type>;
    constexpr Unit Least = sizeof(Unit) == 1 ? 0xE2 : 0x200D;
    if (position == text.size() || static_cast<Unit>(text[position]) < Least) return first;
    size_t after = position;
    char32_t character = nextCharacter(text, after);
    if (!mayGoOn(character)) return first;
    std::u32string picture(1, first);
    size_t end = position;
    while (goesOn(picture, character)) {
        picture += character;
        end = after;
        if (after == text.size()) break;
        character = nextCharacter(text, after);
    }
    const char32_t number = numberOf(picture);
    if (!number) return first;
    position = end;
    return number;
}

}  // namespace TextPictures
