#include "conn/ContentDisposition.h"

#include <algorithm>
#include <utility>

#include "os/base/Texts.h"
#include "os/crypto/Base64.h"
#include "os/utils/Encodings.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"

namespace {

/// None when the text can't be Base64 of a name: "report.pdf" has a dot, and "data" would be no text.
std::string fromBase64(const std::string& text) {
    const size_t letters = text.find_last_not_of('=') + 1;
    const auto isOfBase64 = [](char c) { return isLetter(c) || isDigit(c) || c == '+' || c == '/'; };
    if (text.size() % 4 || text.size() - letters > 2) return {};
    if (!std::all_of(text.begin(), text.begin() + long(letters), isOfBase64)) return {};
    const std::string name = Base64::decode(text);
    const bool isText =
        isValidUtf8(name) && std::ranges::none_of(name, [](unsigned char c) { return c < ' '; });
    return isText ? name : std::string();
}

/// Puts the bytes in the place of their escapes, such as "%C3" or "=C3", in any encoding.
std::string unescaped(std::string_view text, char mark) {
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i) {
        const int high = text[i] == mark && i + 2 < text.size() ? hexValue(text[i + 1]) : -1;
        const int low = high >= 0 ? hexValue(text[i + 2]) : -1;
        bytes += low >= 0 ? char(high * 16 + low) : text[i];
        if (low >= 0) i += 2;
    }
    return bytes;
}

/// "=?UTF-8?B?cGxhbg==?=" and "=?UTF-8?Q?my_plan?=", as mails write names, and some servers; else nothing. A
/// long name takes several such words, and one may end in the middle of a letter.
std::string fromEncodedWords(const std::string& text) {
    static const auto word =
        NSRegularExpression::create(R"(=\?([^?]+)\?([BQ])\?(.*?)\?=)", NSRegularExpression::CaseInsensitive);
    std::string name, bytes;
    const auto words = word->matches(text);
    size_t end = 0;
    for (size_t i = 0; i < words.size(); ++i) {
        if (!trimmed(std::string_view(text).substr(end, words[i].position - end)).empty()) return {};
        end = words[i].position + words[i].length;
        const auto& groups = words[i].groups;
        bytes += toLower(groups[2][0]) == 'b' ? Base64::decode(groups[3])
                                              : unescaped(replaced(groups[3], "_", " "), '=');
        if (i + 1 < words.size() && equalsIgnoringCase(words[i + 1].groups[1], groups[1])) continue;
        name += NSString::decode(std::exchange(bytes, {}), groups[1]).value_or("");
    }
    return end == text.size() ? name : std::string();
}

}  // namespace

ContentDisposition::ContentDisposition(const std::string& header)
    : isGiven(!header.empty()), isInline(newString(header)->toLowerCase()->trim()->startsWith("inline")) {
    static const auto named = NSRegularExpression::create(R"((?:^|;)\s*filename\s*=\s*("[^"]*"|[^;]*))",
                                                          NSRegularExpression::CaseInsensitive);
    if (const auto found = named->firstMatch(header))
        name_ = replaced(std::string(trimmed(found->groups[1])), "\"", "");
    // filename*=UTF-8'en'caf%C3%A9.txt, which some put in quotation marks
    static const auto unicode = NSRegularExpression::create(
        R"((?:^|;)\s*filename\*\s*=\s*"?([^'";]+)'[^']*'([^";]*))", NSRegularExpression::CaseInsensitive);
    if (const auto found = unicode->firstMatch(header))
        unicodeName_ =
            NSString::decode(unescaped(trimmed(found->groups[2]), '%'), found->groups[1]).value_or("");
}

std::string ContentDisposition::fileName(bool mayBeBase64) const {
    std::string name = unicodeName_;
    if (name.empty() && mayBeBase64) name = fromBase64(name_);
    if (name.empty()) name = fromEncodedWords(name_);
    if (name.empty()) name = Utils::inUtf8(newString(unescaped(name_, '%')), "name")->str();
    return name.substr(name.find_last_of("/\\") + 1);
}
