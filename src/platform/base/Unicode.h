// Conversions between UTF-8 and UTF-16, and what counts as white space. Bytes that are not UTF-8 are refused
// as a whole, so that half a character never turns into a wrong one.
#pragma once

#include <string>
#include <string_view>

bool isValidUtf8(std::string_view text);
/// Empty when the bytes are not valid UTF-8.
std::u16string utf16FromUtf8(std::string_view text);
/// Lone surrogates become U+FFFD.
std::string utf8FromUtf16(std::u16string_view text);
/// Appends one character; a number that is no character becomes U+FFFD.
void appendUtf8(std::string& to, char32_t character);
/// The part of the text without Unicode white space and line ends at both ends. It takes any bytes.
std::string_view trimmed(std::string_view text);
