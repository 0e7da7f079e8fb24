#include "os/crypto/VantroRsa.h"

#include <openssl/bn.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/rsa.h>

namespace {
template <auto Free>
struct Freed {
    template <class T>
    void operator()(T* object) const {
        Free(object);
    }
};
constexpr unsigned PublicExponent = 65537;
}  // namespace

bool VantroRsa::setParam(const std::string& modulus) {
    key_ = nullptr;
    BIGNUM* number = nullptr;
    const int digits = BN_dec2bn(&number, modulus.c_str());
    const std::unique_ptr<BIGNUM, Freed<BN_free>> n(number), e(BN_new());
    if (digits == 0 || digits != static_cast<int>(modulus.size()) || BN_is_zero(number)) return false;
    BN_set_word(e.get(), PublicExponent);
    const std::unique_ptr<OSSL_PARAM_BLD, Freed<OSSL_PARAM_BLD_free>> builder(OSSL_PARAM_BLD_new());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_N, n.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_E, e.get());
    const std::unique_ptr<OSSL_PARAM, Freed<OSSL_PARAM_free>> parameters(
        OSSL_PARAM_BLD_to_param(builder.get()));
    const std::unique_ptr<EVP_PKEY_CTX, Freed<EVP_PKEY_CTX_free>> context(
        EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* key = nullptr;
    if (!context || EVP_PKEY_fromdata_init(context.get()) <= 0 ||
        EVP_PKEY_fromdata(context.get(), &key, EVP_PKEY_PUBLIC_KEY, parameters.get()) <= 0) {
        return false;
    }
    key_.reset(key, EVP_PKEY_free);
    return true;
}

std::string VantroRsa::publibEncrypt(std::string_view bytes) const {
    if (!key_) return {};
    const std::unique_ptr<EVP_PKEY_CTX, Freed<EVP_PKEY_CTX_free>> context(
        EVP_PKEY_CTX_new(key_.get(), nullptr));
    if (!context || EVP_PKEY_encrypt_init(context.get()) <= 0 ||
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_NO_PADDING) <= 0) {
        return {};
    }
    const size_t blockSize = EVP_PKEY_get_size(key_.get());
    std::string result;
    for (size_t at = 0; at < bytes.size(); at += blockSize) {
        std::string block(bytes.substr(at, blockSize));
        block.resize(blockSize, '\0');
        std::string cipher(blockSize, '\0');
        size_t length = blockSize;
        if (EVP_PKEY_encrypt(context.get(), reinterpret_cast<unsigned char*>(cipher.data()), &length,
                             reinterpret_cast<const unsigned char*>(block.data()), blockSize) <= 0) {
            return {};
        }
        result += cipher;
    }
    return result;
}
