#include "os/utils/Encodings.h"

#include <openssl/evp.h>

#include <algorithm>
#include <optional>

#include "os/crypto/Base64.h"
#include "os/crypto/FBEncryptorAES.h"
#include "os/xml/XmlParser.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/Language.h"
#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"

namespace {
/// The reference that begins at the "&" of a text: its character, 0 for none, and its bytes with the ";".
struct Reference {
    char32_t character = 0;
    size_t length = 1;
};

Reference entityIdentifier(std::string_view text) {
    constexpr size_t Longest = 32;  // with any number of leading zeros that somebody may write
    const size_t end = text.substr(0, Longest).find(';');
    if (end == text.npos) return {};
    return {XmlParser::referredCharacter(text.substr(1, end - 1)), end + 1};
}

/// UTF-8 with a few broken characters, such as one that a server has cut in half; none for other encodings.
std::optional<std::string> mendedUtf8(std::string_view text) {
    std::string plain;
    size_t whole = 0, broken = 0;
    for (size_t at = 0; at < text.size();) {
        size_t length = 1;
        while (length <= 4 && !isValidUtf8(text.substr(at, length))) ++length;
        if (length <= 4) {
            plain += text.substr(at, length);
            at += length;
            if (length > 1) ++whole;
        } else {
            appendUtf8(plain, 0xFFFD);
            ++broken;
            do ++at;
            while (at < text.size() && (text[at] & 0xC0) == 0x80);
        }
    }
    return whole > broken ? std::optional(plain) : std::nullopt;
}

std::string encodingNamedIn(const std::string& declaration) {
    static const auto name = NSRegularExpression::create("(?:charset|encoding)\\s*=\\s*[\"']?([\\w.:-]+)",
                                                         NSRegularExpression::CaseInsensitive);
    const auto named = name->firstMatch(declaration);
    return named ? named->groups[1] : std::string();
}

/// The tag in a web page that names its encoding, which may stand behind a long title.
std::string metaIn(std::string_view text) {
    constexpr size_t Head = 1024;
    static const auto meta =
        NSRegularExpression::create("<meta\\s[^>]*charset[^>]*>", NSRegularExpression::CaseInsensitive);
    const auto found = meta->firstMatch(std::string(text.substr(0, Head)));
    return found ? found->groups[0] : std::string();
}

/// The text in the encoding that the declaration names; none without one that fits.
std::optional<std::string> asNamedIn(const std::string& declaration, std::string_view text) {
    const std::string name = encodingNamedIn(declaration);
    return name.empty() ? std::nullopt : NSString::decode(text, name);
}

/// Of what a server sends without a word on it.
bool isInGbk(std::string_view text, const std::string& beginning) {
    const std::string named = encodingNamedIn(beginning);
    const bool isLikely =
        named.empty() ? Language::isChinese() : equalsIgnoringCase(named.substr(0, 2), "gb");
    return isLikely && !looksWestern(text) && isGbkWord(text);
}
}  // namespace

JRef<String*> Utils::inUtf8(const JRef<String*>& text, const std::string& contentType) {
    if (!text) return text;
    // The mark in front tells the encoding, and is no part of the text.
    if (const std::string_view unmarked = withoutByteOrderMark(text->str());
        unmarked.size() < text->str().size())
        return inUtf8(newString(std::string(unmarked)), "charset=utf-8");
    if (text->startsWith("\xFF\xFE") || text->startsWith("\xFE\xFF"))
        if (const auto plain = NSString::decode(text->str(), "utf-16")) return newString(*plain);
    constexpr size_t Declaration = 200;
    const std::string beginning = text->str().substr(0, Declaration);
    // UTF-8 without a sender has been read before, or was written here.
    const bool isForeign = !contentType.empty() || !isValidUtf8(text->str());
    if (isForeign && encodingNamedIn(contentType).empty() && isInGbk(text->str(), beginning))
        if (const auto plain = NSString::decode(text->str(), "gb18030")) return newString(*plain);
    if (isValidUtf8(text->str())) {
        const auto plain =
            hasOnlyShortLetters(text->str()) ? asNamedIn(contentType, text->str()) : std::nullopt;
        return plain && NSString::length(*plain) == NSString::length(text->str()) ? newString(*plain) : text;
    }
    for (const std::string& place : {contentType, beginning, metaIn(text->str())})
        if (const auto plain = asNamedIn(place, text->str())) return newString(*plain);
    // No text has zeros in it, though some end with one. To guess on would take seconds for a large photo.
    if (text->str().find_first_not_of('\0', text->str().find('\0')) != std::string::npos) return text;
    if (const auto plain = mendedUtf8(text->str())) return newString(*plain);
    return newString(NSString::decode(text->str()));
}

JRef<String*> Utils::base64Encode(const JRef<String*>& text, bool lineBreaks) {
    return newString(Base64::encode(cText(text), lineBreaks));
}
JRef<String*> Utils::base64Encode(const char* bytes, int count, bool lineBreaks) {
    return bytes && count > 0 ? newString(Base64::encode({bytes, size_t(count)}, lineBreaks)) : new String();
}
JRef<String*> Utils::base64EncodeByte(const JRef<ByteStream*>& bytes) {
    return bytes ? base64Encode(bytes->c_str(), bytes->getLength()) : new String();
}
JRef<String*> Utils::base64Decode(const JRef<String*>& text) {
    return new String(Base64::decode(cText(text)).c_str());
}
JRef<ByteStream*> Utils::base64DecodeByte(const JRef<String*>& text) {
    const std::string_view all = cText(text);
    if (std::any_of(all.begin(), all.end(), [](char c) { return c & 0x80; })) return new ByteStream();
    const std::string bytes = Base64::decode(all);
    return new ByteStream(bytes.data(), 0, static_cast<int>(bytes.size()));
}

JRef<ByteStream*> Utils::md5(const JRef<String*>& text) {
    const std::string_view bytes = cText(text);
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr);
    return new ByteStream(
        FBEncryptorAES::hexStringForData({reinterpret_cast<char*>(digest), length}).c_str());
}

JRef<String*> Utils::escapexml(const JRef<String*>& text) {
    std::string escaped;
    const std::string_view all = text ? std::string_view(text->str()) : std::string_view();
    escaped.reserve(all.size() + all.size() / 8);
    for (size_t i = 0; i < all.size(); ++i) {
        switch (all[i]) {
            case '"':
                escaped += "&quot;";
                break;
            case '\'':
                escaped += "&apos;";
                break;
            case '<':
                escaped += "&lt;";
                break;
            case '>':
                escaped += "&gt;";
                break;
            case '&': {
                const char32_t character = entityIdentifier(all.substr(i)).character;
                escaped += character == '&' || character == ' ' ? "&" : "&amp;";
                break;
            }
            default:
                escaped += all[i];
        }
    }
    return newString(escaped);
}

JRef<String*> Utils::unescapeXml(const JRef<String*>& text) {
    if (isEmpty(text)) return text;
    const std::string_view all = text->str();
    std::string plain;
    for (size_t i = 0; i < all.size(); ++i) {
        const Reference reference = all[i] == '&' ? entityIdentifier(all.substr(i)) : Reference();
        if (reference.character) {
            appendUtf8(plain, reference.character);
            i += reference.length - 1;
        } else {
            plain += all[i] == '\t' ? ' ' : all[i];
        }
    }
    return newString(plain);
}

JRef<String*> Utils::urlEncoding(const JRef<ByteStream*>& bytes) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (int i = 0; bytes && i < bytes->getLength(); ++i) {
        const char c = bytes->c_str()[i];
        if (isLetter(c) || isDigit(c)) {
            encoded += c;
        } else if (c == ' ' || (c >= '\t' && c <= '\r')) {
            encoded += '+';
        } else {
            encoded += {'%', digits[static_cast<unsigned char>(c) >> 4], digits[c & 15]};
        }
    }
    return newString(encoded);
}

std::optional<std::string> Utils::URLDecodedString(const std::string& text) {
    return NSString::removePercentEscapes(text);
}
