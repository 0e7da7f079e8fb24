#include "os/crypto/KAES.h"

#include "os/crypto/Aes.h"

namespace {
std::string keyOf(const JRef<ByteStream*>& key) {
    std::string bytes = key ? std::string(key->c_str(), key->getLength()) : std::string();
    for (const size_t length : {32, 24, 16}) {
        if (bytes.size() >= length) return bytes.substr(0, length);
    }
    return bytes.append(AesBlock - bytes.size(), '0');
}
std::string bytesOf(const JRef<ByteStream*>& stream) {
    return stream ? std::string(stream->c_str(), stream->getLength()) : std::string();
}
JRef<ByteStream*> streamOf(const std::string& bytes) {
    return new ByteStream(bytes.data(), 0, static_cast<int>(bytes.size()));
}
const AesMode WholeBlocks{.chained = false, .padded = false, .vector = {}};
}  // namespace

JRef<ByteStream*> KAES::encode(const JRef<ByteStream*>& data, const JRef<ByteStream*>& key) {
    std::string bytes = bytesOf(data);
    const size_t missing = (AesBlock - bytes.size() % AesBlock) % AesBlock;
    bytes.append(missing, static_cast<char>(missing));
    return streamOf(aesEncrypt(bytes, keyOf(key), WholeBlocks).value_or(""));
}

JRef<ByteStream*> KAES::decode(const JRef<ByteStream*>& cipherText, const JRef<ByteStream*>& key) {
    std::string bytes = aesDecrypt(bytesOf(cipherText), keyOf(key), WholeBlocks).value_or("");
    if (bytes.size() >= AesBlock) {
        const auto padding = static_cast<unsigned char>(bytes.back());
        if (padding <= AesBlock && bytes.ends_with(std::string(padding, bytes.back())))
            bytes.resize(bytes.size() - padding);
    }
    return streamOf(bytes);
}
