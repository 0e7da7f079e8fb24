// The two ways in which Unicode writes a letter with an accent. Texts are UTF-8.
#pragma once

#include <string>

namespace NSString {

/// As one character wherever there is one (NFC).
std::string precomposed(const std::string& text);
/// As the letter and its marks (NFD).
std::string decomposed(const std::string& text);

/// As searches compare texts: in small letters, accents in one form, and "İ", "I" and "ı" as "i".
std::string searchForm(const std::string& text);

}  // namespace NSString
