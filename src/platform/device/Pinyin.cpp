#include "platform/device/Pinyin.h"

#include <unicode/coll.h>
#include <unicode/translit.h>
#include <unicode/uscript.h>

#include <memory>
#include <unordered_map>

#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {

char spokenInitial(char32_t character) {
    UErrorCode error = U_ZERO_ERROR;
    if (uscript_getScript(UChar32(character), &error) != USCRIPT_HAN) return '#';
    // The second step takes the tone marks off the vowels.
    static const std::unique_ptr<icu::Transliterator> toLatin(
        icu::Transliterator::createInstance("Han-Latin; NFD", UTRANS_FORWARD, error));
    if (!toLatin) return '#';
    icu::UnicodeString spoken{UChar32(character)};
    toLatin->transliterate(spoken);
    return spoken[0] >= 'a' && spoken[0] <= 'z' ? char(spoken[0]) : '#';
}

char initialOf(char32_t character) {
    if (character < 0x80) return isLetter(char(character)) ? toLower(char(character)) : '#';
    static std::unordered_map<char32_t, char> known;  // one look-up takes as long as a hundred of these
    char& initial = known[character];
    if (!initial) initial = spokenInitial(character);
    return initial;
}

}  // namespace

std::string pinyinInitials(std::string_view text) {
    const std::u16string units = utf16FromUtf8(text);
    std::string initials;
    for (size_t at = 0; at < units.size();) initials += initialOf(nextCharacter(units, at));
    return initials;
}
