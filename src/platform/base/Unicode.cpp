#include "platform/base/Unicode.h"

#include <algorithm>
#include <cstdint>

#include "platform/base/Ascii.h"

namespace {
constexpr char32_t Replacement = 0xFFFD;
constexpr int Ideographs = 7;  // and all else that takes three bytes

/// Reads the character at the start of the text and how many bytes it takes; 0 bytes when it is broken.
int decode(std::string_view text, char32_t& character) {
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    if (first < 0x80) {
        character = first;
        return 1;
    }
    const int length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || text.size() < static_cast<size_t>(length)) return 0;
    character = first & (0x7F >> length);
    for (int i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return 0;
        character = character << 6 | (byte(i) & 0x3F);
    }
    const bool overlong = (length == 3 && character < 0x800) || (length == 4 && character < 0x10000);
    const bool surrogate = character >= 0xD800 && character < 0xE000;
    return overlong || surrogate || character > 0x10FFFF ? 0 : length;
}

bool isSpace(char32_t c) {
    return c == ' ' || (c >= 0x09 && c <= 0x0D) || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F ||
           c == 0x3000;
}
}  // namespace

bool isValidUtf8(std::string_view text) {
    for (size_t i = 0; i < text.size();) {
        if (static_cast<unsigned char>(text[i]) < 0x80) {
            ++i;
            continue;
        }
        char32_t character;
        const int length = decode(text.substr(i), character);
        if (!length) return false;
        i += length;
    }
    return true;
}

bool hasOnlyShortLetters(std::string_view utf8) {
    unsigned char highest = 0;
    for (const char byte : utf8) highest = std::max<unsigned char>(highest, byte);
    return highest >= 0x80 && highest < 0xE0;
}

/// 0 for signs, which go with any, and -1 for letters that no language of today is written in.
static int alphabetOf(char32_t c) {
    static constexpr struct {
        char32_t first, last;
        int alphabet;
    } ranges[] = {{0xA0, 0xBF, 0},
                  {0xD7, 0xD7, 0},
                  {0xF7, 0xF7, 0},
                  {0xC0, 0x13E, 1},
                  {0x141, 0x17E, 1},
                  {0x1A0, 0x1A1, 1},
                  {0x1AF, 0x1B0, 1},
                  {0x1CD, 0x1DC, 1},
                  {0x218, 0x21B, 1},
                  {0x259, 0x259, 1},
                  {0x2C6, 0x2DD, 0},
                  {0x386, 0x3CE, 2},
                  {0x401, 0x45F, 3},
                  {0x490, 0x491, 3},
                  {0x531, 0x587, 4},
                  {0x5B0, 0x5C2, 0},
                  {0x5D0, 0x5EA, 5},
                  {0x60C, 0x6FF, 6},
                  {0x1E00, 0x1EFF, 1},
                  {0x1F00, 0x1FFF, 2},
                  {0x2000, 0x214F, 0},
                  {0x800, 0x9FFF, Ideographs},
                  {0xAC00, 0xFFEF, Ideographs}};
    for (const auto& [first, last, alphabet] : ranges)
        if (c >= first && c <= last) return alphabet;
    return -1;
}

bool isGbkWord(std::string_view text) {
    // All but its rarest letters have such bytes, and UTF-8 hardly ever has them alone.
    constexpr uint8_t First = 0xA1, Last = 0xFE;
    const auto isOther = [](uint8_t byte) { return byte >= 0x80 && (byte < First || byte > Last); };
    if (std::ranges::any_of(text, isOther)) return false;
    size_t letters = 0, odd = 0;
    for (size_t at = 0; at < text.size(); ++at) {
        if (!(text[at] & 0x80)) continue;
        const size_t start = at;
        int alphabet = 0;
        std::u32string run;
        bool isMixed = false;
        size_t end = start;
        while (end < text.size() && text[end] & 0x80) ++end;
        if ((end - start) % 2) return false;  // the last one would take the quote or bracket behind it
        const bool isBesideLatin =
            (start > 0 && isLetter(text[start - 1])) || (end < text.size() && isLetter(text[end]));
        while (at < end) {
            const char32_t c = nextCharacter(text, at);
            // Accents by themselves, phonetic spelling, and the apostrophe of "Oʻzbekiston".
            const bool isOfLatin = (c >= 0x300 && c < 0x370) || (c >= 0x250 && c < 0x2BD);
            const int own = isOfLatin && isBesideLatin ? 0 : alphabetOf(c);
            if (own == 0) continue;
            isMixed = isMixed || own < 0 || (alphabet && own != alphabet);
            alphabet = own;
            run += c;
        }
        letters += run.size();
        if (isMixed || run == U"лл") odd += run.size();  // 谢谢
    }
    return odd * 2 > letters;
}

bool looksWestern(std::string_view text) {
    const auto isLatin = [text](size_t at) {
        return at < text.size() && (isLetter(text[at]) || isDigit(text[at]));
    };
    size_t western = 0, chinese = 0;
    for (size_t at = 0; at < text.size(); ++at) {
        const size_t start = at;
        while (at < text.size() && text[at] & 0x80) ++at;
        const size_t length = at - start;
        if (length == 0) continue;
        const uint8_t lower = std::min<uint8_t>(text[start], text[at - 1]);
        // "㎡" begins so, and both write "€" in one byte.
        const bool isUnitSign = length == 1 && (lower == 0xA8 || lower == 0xA9 || lower == 0x80);
        if (isUnitSign) continue;
        const bool isRare = lower <= 0xA0 || lower >= 0xDF;
        if (length == 1 || (length == 2 && isRare && (isLatin(start - 1) || isLatin(at))))
            ++western;
        else
            chinese += length / 2;
    }
    return western > chinese;
}

std::u16string utf16FromUtf8(std::string_view text) {
    std::u16string result(text.size(), u'\0');  // no character takes more units than bytes
    char16_t* to = result.data();
    while (!text.empty()) {
        char32_t c = static_cast<unsigned char>(text[0]);
        const int length = c < 0x80 ? 1 : decode(text, c);
        if (!length) return {};
        if (c < 0x10000) {
            *to++ = static_cast<char16_t>(c);
        } else {
            *to++ = static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            *to++ = static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
        text.remove_prefix(length);
    }
    result.resize(to - result.data());
    return result;
}

std::string utf8FromUtf16(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) appendUtf8(result, nextCharacter(text, i));
    return result;
}

void appendUtf8(std::string& to, char32_t c) {
    if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = Replacement;
    if (c < 0x80) {
        to += static_cast<char>(c);
    } else if (c < 0x800) {
        to += static_cast<char>(0xC0 | c >> 6);
        to += static_cast<char>(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        to += static_cast<char>(0xE0 | c >> 12);
        to += static_cast<char>(0x80 | (c >> 6 & 0x3F));
        to += static_cast<char>(0x80 | (c & 0x3F));
    } else {
        to += static_cast<char>(0xF0 | c >> 18);
        to += static_cast<char>(0x80 | (c >> 12 & 0x3F));
        to += static_cast<char>(0x80 | (c >> 6 & 0x3F));
        to += static_cast<char>(0x80 | (c & 0x3F));
    }
}

std::string narrowed(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size();) appendUtf8(result, narrowed(nextCharacter(text, i)));
    return result;
}

std::string_view trimmed(std::string_view text) {
    char32_t c;
    while (!text.empty()) {
        const int length = decode(text, c);
        if (!length || !isSpace(c)) break;
        text.remove_prefix(length);
    }
    while (!text.empty()) {
        size_t start = text.size() - 1;  // go back to the first byte of the last character
        while (start > 0 && text.size() - start < 4 && (text[start] & 0xC0) == 0x80) --start;
        const int length = decode(text.substr(start), c);
        if (length != static_cast<int>(text.size() - start) || !isSpace(c)) break;
        text.remove_suffix(length);
    }
    return text;
}

std::string inOneLine(std::string_view text) {
    std::string line;
    for (size_t from = 0; from < text.size();) {
        const size_t at = std::min(text.find('\n', from), text.size());
        line.append(text, from, at - from);
        if (at < text.size()) line += ' ';
        from = text.find_first_not_of(" \t\r\n", at);
    }
    return line;
}
