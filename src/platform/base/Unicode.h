// Conversions between UTF-8 and UTF-16, and what counts as white space. Bytes that are not UTF-8 are refused
// as a whole, so that half a character never turns into a wrong one.
#pragma once

#include <string>
#include <string_view>

bool isValidUtf8(std::string_view text);
/// Of valid UTF-8, whether it may well be something else: letters of two bytes are usual elsewhere, too. "女"
/// in GBK passes for "Ů".
bool hasOnlyShortLetters(std::string_view utf8);
/// Whether a short text that passes for UTF-8 is Chinese in GBK, as 通知, 图片 and 谢谢 are. Read as UTF-8
/// such words mix alphabets, but for the last one. Ask only where Chinese is likely.
bool isGbkWord(std::string_view text);
/// Whether a text that is no UTF-8 comes from the west. A letter of Chinese takes two bytes, mostly both
/// above ASCII. In "Köln" or "20°C" such a byte stands alone. Two of them beside a Latin letter, as in "süß"
/// or "d’été", are western, too, where together they would be a letter of Chinese that hardly anybody writes.
bool looksWestern(std::string_view text);
/// Some editors and servers begin a text in UTF-8 with a mark. Where a program on the server takes in files
/// that begin so, there is one of each, and empty lines of its own may stand before them.
inline std::string_view withoutByteOrderMark(std::string_view text) {
    for (;;) {
        const size_t start = text.find_first_not_of(" \t\r\n");
        if (start == text.npos || !text.substr(start).starts_with("\xEF\xBB\xBF")) return text;
        text.remove_prefix(start + 3);
    }
}
/// Empty when the bytes are not valid UTF-8.
std::u16string utf16FromUtf8(std::string_view text);
/// The character at a position of a text, which moves behind it. Half a pair stands for itself.
inline char32_t nextCharacter(std::u16string_view text, size_t& position) {
    const char32_t first = text[position++];
    const bool isPair =
        (first & 0xFC00) == 0xD800 && position < text.size() && (text[position] & 0xFC00) == 0xDC00;
    return isPair ? 0x10000 + ((first & 0x3FF) << 10) + (text[position++] & 0x3FF) : first;
}
/// The same for UTF-8. Wrong bytes give U+FFFD.
inline char32_t nextCharacter(std::string_view text, size_t& position) {
    const auto lead = static_cast<unsigned char>(text[position++]);
    if (lead < 0x80) return lead;
    const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0 ? 1 : 0;
    if (more == 0 || position + static_cast<size_t>(more) > text.size()) return 0xFFFD;
    char32_t character = lead & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        const auto next = static_cast<unsigned char>(text[position]);
        if ((next & 0xC0) != 0x80) return 0xFFFD;
        character = character << 6 | (next & 0x3F);
        ++position;
    }
    return character <= 0x10FFFF ? character : 0xFFFD;  // texts are drawn with numbers of their own beyond
}
/// Lone surrogates become U+FFFD.
std::string utf8FromUtf16(std::u16string_view text);
/// Appends one character; a number that is no character becomes U+FFFD.
void appendUtf8(std::string& to, char32_t character);
/// Chinese input methods type wide forms of letters, digits and points. In numbers and addresses these stand
/// for the usual ones.
constexpr char32_t narrowed(char32_t letter) {
    if (letter >= U'！' && letter <= U'～') return letter - U'！' + U'!';
    return letter == U'。' ? U'.' : letter;
}
std::string narrowed(std::string_view text);
/// The part of the text without Unicode white space and line ends at both ends. It takes any bytes.
std::string_view trimmed(std::string_view text);
/// As it is shown where there is one line: a line end, with the blanks that begin the next line, is a blank.
std::string inOneLine(std::string_view text);
