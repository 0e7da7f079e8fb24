#include "os/crypto/FBEncryptorAES.h"

#include <openssl/rand.h>

#include "os/crypto/Aes.h"
#include "os/crypto/Base64.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {
std::string block(std::string_view bytes) {
    std::string filled(bytes.substr(0, AesBlock));
    filled.resize(AesBlock, '\0');
    return filled;
}
NSData dataOf(std::optional<std::string> bytes) {
    return bytes ? NSData(std::move(*bytes)) : NSData();
}
std::optional<std::string> textOf(const NSData& data) {
    if (!data || !isValidUtf8(data.view())) return std::nullopt;
    return std::string(data.view());
}
int digitValue(char c) {
    return std::max(hexValue(c), 0);
}
}  // namespace

NSData FBEncryptorAES::encryptData(const NSData& data, const NSData& key, const NSData& iv) {
    if (!data) return {};
    return dataOf(aesEncrypt(data.view(), block(key.view()), {true, true, block(iv.view())}));
}
NSData FBEncryptorAES::decryptData(const NSData& data, const NSData& key, const NSData& iv) {
    if (!data) return {};
    return dataOf(aesDecrypt(data.view(), block(key.view()), {true, true, block(iv.view())}));
}

std::optional<std::string> FBEncryptorAES::encryptBase64String(const std::string& text,
                                                               const std::string& key, bool separateLines) {
    const NSData data = encryptData(NSData(text), NSData(key));
    return data ? std::optional(Base64::encode(data.view(), separateLines)) : std::nullopt;
}
std::optional<std::string> FBEncryptorAES::decryptBase64String(const std::string& text,
                                                               const std::string& key) {
    return textOf(decryptData(NSData(Base64::decode(text)), NSData(key)));
}

std::optional<std::string> FBEncryptorAES::AES256EncryptString(const std::string& text,
                                                               const std::string& key) {
    const NSData data = AES256EncryptDataWithString(text, key);
    return data ? std::optional(hexStringForData(data.view())) : std::nullopt;
}
std::optional<std::string> FBEncryptorAES::AES256DecryptString(const std::string& text,
                                                               const std::string& key) {
    return textOf(AES256DecryptData(NSData(dataForHexString(text)), key));
}
NSData FBEncryptorAES::AES256EncryptDataWithString(const std::string& text, const std::string& key) {
    return dataOf(aesEncrypt(text, block(key), {}));
}
NSData FBEncryptorAES::AES256DecryptData(const NSData& data, const std::string& key) {
    return data ? dataOf(aesDecrypt(data.view(), block(key), {})) : NSData();
}

std::string FBEncryptorAES::hexStringForData(std::string_view bytes) {
    static constexpr char digits[] = "0123456789abcdef";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const char c : bytes) {
        text += digits[static_cast<unsigned char>(c) >> 4];
        text += digits[c & 15];
    }
    return text;
}
std::string FBEncryptorAES::dataForHexString(std::string_view digits) {
    std::string bytes;
    for (size_t i = 0; i < digits.size(); i += 2) {
        const int low = i + 1 < digits.size() ? digitValue(digits[i + 1]) : 0;
        bytes += static_cast<char>(digitValue(digits[i]) << 4 | low);
    }
    return bytes;
}

NSData FBEncryptorAES::generateIv() {
    std::string bytes(AesBlock, '\0');
    const bool made = RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), AesBlock) == 1;
    return made ? NSData(bytes) : NSData();
}
