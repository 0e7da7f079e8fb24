#include "os/crypto/Aes.h"

#include <openssl/evp.h>

#include <memory>

namespace {
const EVP_CIPHER* cipherFor(size_t keyLength, bool chained) {
    if (keyLength == 32) return chained ? EVP_aes_256_cbc() : EVP_aes_256_ecb();
    if (keyLength == 24) return chained ? EVP_aes_192_cbc() : EVP_aes_192_ecb();
    return chained ? EVP_aes_128_cbc() : EVP_aes_128_ecb();
}

std::optional<std::string> run(bool encrypt, std::string_view bytes, std::string_view key,
                               const AesMode& mode) {
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    const auto* in = reinterpret_cast<const unsigned char*>(bytes.data());
    const auto* keyBytes = reinterpret_cast<const unsigned char*>(key.data());
    const auto* vector = reinterpret_cast<const unsigned char*>(mode.vector.data());
    std::string out(bytes.size() + AesBlock, '\0');
    auto* to = reinterpret_cast<unsigned char*>(out.data());
    int length = 0, last = 0;
    if (!context || key.size() < AesBlock || (mode.chained && mode.vector.size() != AesBlock) ||
        !EVP_CipherInit_ex(context.get(), cipherFor(key.size(), mode.chained), nullptr, keyBytes,
                           mode.chained ? vector : nullptr, encrypt) ||
        !EVP_CIPHER_CTX_set_padding(context.get(), mode.padded) ||
        !EVP_CipherUpdate(context.get(), to, &length, in, static_cast<int>(bytes.size())) ||
        !EVP_CipherFinal_ex(context.get(), to + length, &last)) {
        return std::nullopt;
    }
    out.resize(length + last);
    return out;
}
}  // namespace

std::optional<std::string> aesEncrypt(std::string_view bytes, std::string_view key, const AesMode& mode) {
    return run(true, bytes, key, mode);
}
std::optional<std::string> aesDecrypt(std::string_view bytes, std::string_view key, const AesMode& mode) {
    return run(false, bytes, key, mode);
}
