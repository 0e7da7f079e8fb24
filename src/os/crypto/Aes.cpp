#include "os/crypto/Aes.h"

#include <openssl/evp.h>

#include <cstdio>
#include <fstream>
#include <memory>

#include "os/utils/UnfinishedFiles.h"
#include "platform/device/NSFileManager.h"

namespace {
const EVP_CIPHER* cipherFor(size_t keyLength, bool chained) {
    if (keyLength == 32) return chained ? EVP_aes_256_cbc() : EVP_aes_256_ecb();
    if (keyLength == 24) return chained ? EVP_aes_192_cbc() : EVP_aes_192_ecb();
    return chained ? EVP_aes_128_cbc() : EVP_aes_128_ecb();
}

/// One run of the cipher over bytes that come piece by piece.
class Cipher {
  public:
    Cipher(bool encrypt, std::string_view key, const AesMode& mode) {
        isGood_ = context_ && key.size() >= AesBlock && (!mode.chained || mode.vector.size() == AesBlock) &&
                  EVP_CipherInit_ex(context_.get(), cipherFor(key.size(), mode.chained), nullptr,
                                    bytesOf(key), mode.chained ? bytesOf(mode.vector) : nullptr, encrypt) &&
                  EVP_CIPHER_CTX_set_padding(context_.get(), mode.padded);
    }

    /// What comes out of the next piece. None from the first fault on.
    std::optional<std::string> run(std::string_view piece, bool isLast) {
        std::string out(piece.size() + 2 * AesBlock, '\0');
        auto* to = reinterpret_cast<unsigned char*>(out.data());
        int length = 0, rest = 0;
        isGood_ =
            isGood_ &&
            EVP_CipherUpdate(context_.get(), to, &length, bytesOf(piece), static_cast<int>(piece.size())) &&
            (!isLast || EVP_CipherFinal_ex(context_.get(), to + length, &rest));
        if (!isGood_) return std::nullopt;
        out.resize(length + rest);
        return out;
    }

  private:
    static const unsigned char* bytesOf(std::string_view text) {
        return reinterpret_cast<const unsigned char*>(text.data());
    }

    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context_{EVP_CIPHER_CTX_new(),
                                                                             EVP_CIPHER_CTX_free};
    bool isGood_;
};

bool runOnFile(Cipher cipher, const std::string& source, const std::string& target) {
    constexpr size_t PieceSize = 256 * 1024;
    const std::string unfinished = Utils::unfinishedPath(target);
    std::ifstream in(source, std::ios::binary);
    if (!in) return false;
    std::ofstream out(unfinished, std::ios::binary);
    std::string piece(PieceSize, '\0');
    bool isGood = true;
    while (isGood && !in.eof()) {
        in.read(piece.data(), PieceSize);
        const auto bytes = cipher.run(std::string_view(piece).substr(0, in.gcount()), in.eof());
        isGood = !in.bad() && bytes && out << *bytes;
    }
    out.close();
    if (isGood && out && NSFileManager::putInPlace(unfinished, target)) return true;
    std::remove(unfinished.c_str());
    return false;
}
}  // namespace

std::optional<std::string> aesEncrypt(std::string_view bytes, std::string_view key, const AesMode& mode) {
    return Cipher(true, key, mode).run(bytes, true);
}
std::optional<std::string> aesDecrypt(std::string_view bytes, std::string_view key, const AesMode& mode) {
    return Cipher(false, key, mode).run(bytes, true);
}

bool aesEncryptFile(const std::string& source, const std::string& target, std::string_view key,
                    const AesMode& mode) {
    return runOnFile(Cipher(true, key, mode), source, target);
}

bool aesDecryptFile(const std::string& source, const std::string& target, std::string_view key,
                    const AesMode& mode) {
    return runOnFile(Cipher(false, key, mode), source, target);
}
