#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

#include "os/base/DateTime.h"
#include "os/crypto/Base64.h"
#include "os/crypto/FBEncryptorAES.h"
#include "os/crypto/KAES.h"
#include "os/crypto/USAES.h"
#include "os/crypto/VantroRsa.h"

namespace {
JRef<ByteStream*> stream(const std::string& bytes) {
    return new ByteStream(bytes.data(), 0, static_cast<int>(bytes.size()));
}
std::string bytes(const JRef<ByteStream*>& from) {
    return {from->c_str(), size_t(from->getLength())};
}
}  // namespace

// The published example of the cipher's standard, for its three lengths of key.
TEST(Ciphers, followTheirStandard) {
    const std::string plain = FBEncryptorAES::dataForHexString("00112233445566778899AABBCCDDEEFF");
    std::string key;
    for (int i = 0; i < 40; ++i) key += static_cast<char>(i);
    const std::pair<int, const char*> cases[] = {{20, "69c4e0d86a7b0430d8cdb78070b4c55a"},
                                                 {24, "dda97ca4864cdfe06eaf70a0ec0d7191"},
                                                 {40, "8ea2b7ca516745bfeafc49904b496089"}};
    for (const auto& [length, expected] : cases) {
        const JRef<ByteStream*> cipher = KAES::encode(stream(plain), stream(key.substr(0, length)));
        EXPECT_EQ(FBEncryptorAES::hexStringForData(bytes(cipher)), expected);
        EXPECT_EQ(bytes(KAES::decode(cipher, stream(key.substr(0, length)))), plain);
    }
}

TEST(Ciphers, comeBack) {
    for (const std::string text : {"", "hello", "exactly 16 bytes", "more than sixteen bytes"}) {
        EXPECT_EQ(bytes(KAES::decode(KAES::encode(stream(text), stream("abc")), stream("abc0000000000000"))),
                  text);
        const auto hexadecimal = FBEncryptorAES::AES256EncryptString(text, "0123456789abcdef");
        EXPECT_EQ(FBEncryptorAES::AES256DecryptString(*hexadecimal, "0123456789abcdef and more"), text);
        const auto base64 = FBEncryptorAES::encryptBase64String(text, "short", true);
        EXPECT_EQ(FBEncryptorAES::decryptBase64String(*base64, "short"), text);
    }
    EXPECT_EQ(bytes(KAES::decode(stream("no whole block"), stream("abc"))), "");
    EXPECT_FALSE(FBEncryptorAES::decryptData(NSData("no whole block"), NSData("k")));
    EXPECT_FALSE(FBEncryptorAES::encryptData(NSData(), NSData("k")));
    EXPECT_EQ(FBEncryptorAES::dataForHexString("abC"), "\xAB\xC0");
    EXPECT_NE(FBEncryptorAES::generateIv().view(), FBEncryptorAES::generateIv().view());
}

TEST(Ciphers, chainTheBlocksOfATextForTheServer) {
    EXPECT_EQ(USAES::encryptWithContent("more than sixteen bytes", "0123456789abcdef"),
              "a75b7540b40352a57f48cf72c3f1f52f9315ef02fad94d044523499776e1abfa");
    EXPECT_FALSE(USAES::AES("text")) << "no deployment has brought a key";
}

TEST(Base64, breaksLinesAndForgivesBlanks) {
    const std::pair<const char*, const char*> cases[] = {
        {"YWJj", "abc"}, {"YW Jj\n", "abc"},   {"YWI=", "ab"}, {"YQ==", "a"},
        {"YWI", ""},     {"YWJj-YWJj", "abc"}, {"", ""}};
    for (const auto& [text, plain] : cases) EXPECT_EQ(Base64::decode(text), plain) << text;
    const std::tuple<int, size_t, size_t> lines[] = {{54, 73, 1}, {55, 77, 1}, {57, 77, 1}, {58, 82, 2}};
    for (const auto& [count, length, lineFeeds] : lines) {
        const std::string text = Base64::encode(std::string(count, 'x'), true);
        EXPECT_EQ(text.size(), length) << count;
        EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), long(lineFeeds)) << count;
        EXPECT_EQ(Base64::decode(text), std::string(count, 'x'));
    }
}

TEST(VantroRsa, fillsItsBlocksWithZeros) {
    EVP_PKEY* pair = EVP_RSA_gen(512);
    BIGNUM* modulus = nullptr;
    EVP_PKEY_get_bn_param(pair, "n", &modulus);
    char* decimal = BN_bn2dec(modulus);
    VantroRsa rsa;
    EXPECT_EQ(rsa.publibEncrypt("x"), "");
    EXPECT_FALSE(rsa.setParam("12x"));
    ASSERT_TRUE(rsa.setParam(decimal));
    const std::string plain(100, '\x01'), cipher = rsa.publibEncrypt(plain);
    ASSERT_EQ(cipher.size(), 128u);
    EVP_PKEY_CTX* context = EVP_PKEY_CTX_new(pair, nullptr);
    EVP_PKEY_decrypt_init(context);
    EVP_PKEY_CTX_set_rsa_padding(context, RSA_NO_PADDING);
    std::string back(64, '\0');
    size_t length = back.size();
    EVP_PKEY_decrypt(context, reinterpret_cast<unsigned char*>(back.data()), &length,
                     reinterpret_cast<const unsigned char*>(cipher.data()) + 64, 64);
    EXPECT_EQ(back, plain.substr(64) + std::string(28, '\0'));
    EXPECT_EQ(rsa.publibEncrypt(std::string(64, '\xff')), "");  // larger than the key
    EVP_PKEY_CTX_free(context);
    OPENSSL_free(decimal);
    BN_free(modulus);
    EVP_PKEY_free(pair);
}

TEST(DateTime, carriesFieldsOver) {
    EXPECT_EQ(DateTime(2013, 2, 30, 10, 0, 0).toString()->str(), "2013-03-02 10:00:00");
    EXPECT_EQ(DateTime(2013, 2, 30, 10, 0, 0).getDayOfWeek(), 6);
    DateTime date(2012, 12, 31, 23, 59, 59);
    date.addSeconds(1);
    EXPECT_EQ(date.toDateString()->str() + " " + date.toTimeString()->str(), "2013-01-01 00:00:00");
    date.parseDateTime(newString("2013-5-6 8:7:6"));
    EXPECT_EQ(date.toString("%04d%02d%02d%02d%02d%02d")->str(), "20130506080706");
    date.parseDate(newString("2013-05-06 12:30:00"));
    EXPECT_EQ(date.toString()->str(), "2013-05-06 00:00:00");
    date.parseTime(newString("08:30"));
    EXPECT_EQ(date.toString()->str(), DateTime().toDateString()->str() + " 08:30:00");
    EXPECT_GT(DateTime(2100, 1, 1, 0, 0, 0).getSeconds(), int64_t(1) << 31);
}
