// The one place that calls the cipher library for AES; KAES and FBEncryptorAES add their rules.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct AesMode {
    bool chained = false;  // CBC, with the vector; else each block on its own (ECB)
    bool padded = true;    // PKCS#7; else the bytes must be whole blocks
    std::string vector;    // 16 bytes when chained
};

constexpr size_t AesBlock = 16;

/// The key has 16, 24 or 32 bytes. None when the bytes don't fit the mode or the padding is wrong.
std::optional<std::string> aesEncrypt(std::string_view bytes, std::string_view key, const AesMode& mode);
std::optional<std::string> aesDecrypt(std::string_view bytes, std::string_view key, const AesMode& mode);

/// The same for files of any size. Paths are taken as they are. After a failure the target is as it was.
bool aesEncryptFile(const std::string& source, const std::string& target, std::string_view key,
                    const AesMode& mode);
bool aesDecryptFile(const std::string& source, const std::string& target, std::string_view key,
                    const AesMode& mode);
