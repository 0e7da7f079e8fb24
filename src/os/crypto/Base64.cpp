#include "os/crypto/Base64.h"

#include <array>

namespace {
constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr size_t GroupsInLine = 18;

constexpr auto decodingTable() {
    std::array<signed char, 256> values{};
    values.fill(-1);
    for (size_t i = 0; i < Alphabet.size(); ++i) values[static_cast<unsigned char>(Alphabet[i])] = i;
    return values;
}
constexpr auto Values = decodingTable();
}  // namespace

std::string Base64::encode(std::string_view bytes, bool lineBreaks) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4 + bytes.size() / (GroupsInLine * 3) + 1);
    size_t groups = 0;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        const size_t count = std::min<size_t>(3, bytes.size() - i);
        const auto byte = [&](size_t n) { return n < count ? static_cast<unsigned char>(bytes[i + n]) : 0u; };
        const unsigned group = byte(0) << 16 | byte(1) << 8 | byte(2);
        for (size_t n = 0; n < 4; ++n) text += n <= count ? Alphabet[group >> (18 - 6 * n) & 63] : '=';
        const bool lineFull = ++groups % GroupsInLine == 0;
        const bool closesLine = count < 3 && groups % GroupsInLine != 1;  // a padded group that is not alone
        if (lineBreaks && (lineFull || closesLine)) text += '\n';
    }
    return text;
}

std::string Base64::decode(std::string_view text) {
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3 + 3);
    unsigned group = 0;
    int count = 0;
    bool closed = false;
    for (const char c : text) {
        if (c == ' ' || (c >= '\t' && c <= '\r')) continue;
        const int value = Values[static_cast<unsigned char>(c)];
        if (value < 0) {
            closed = c == '=';
            break;
        }
        group = group << 6 | value;
        if (++count < 4) continue;
        for (const int shift : {16, 8, 0}) bytes += static_cast<char>(group >> shift);
        group = count = 0;
    }
    if (closed && count >= 2) {
        group <<= 6 * (4 - count);
        bytes += static_cast<char>(group >> 16);
        if (count == 3) bytes += static_cast<char>(group >> 8);
    }
    return bytes;
}
