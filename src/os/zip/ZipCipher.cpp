#include "os/zip/ZipCipher.h"

#include <zlib.h>

#include <random>

ZipCipher::ZipCipher(const std::string& password) {
    for (const char c : password) update(c);
}

void ZipCipher::update(char plain) {
    const auto crc = [](uint32_t sum, uint8_t byte) {
        return static_cast<uint32_t>(get_crc_table()[(sum ^ byte) & 0xFF] ^ (sum >> 8));
    };
    keys_[0] = crc(keys_[0], static_cast<uint8_t>(plain));
    keys_[1] = (keys_[1] + (keys_[0] & 0xFF)) * 134775813 + 1;
    keys_[2] = crc(keys_[2], static_cast<uint8_t>(keys_[1] >> 24));
}

uint8_t ZipCipher::next() const {
    const uint32_t mixed = (keys_[2] & 0xFFFF) | 2;
    return static_cast<uint8_t>(mixed * (mixed ^ 1) >> 8);
}

void ZipCipher::encrypt(char* bytes, size_t count) {
    for (char* at = bytes; at < bytes + count; ++at) {
        const char plain = *at;
        *at = static_cast<char>(plain ^ next());
        update(plain);
    }
}

void ZipCipher::decrypt(char* bytes, size_t count) {
    for (char* at = bytes; at < bytes + count; ++at) {
        *at = static_cast<char>(*at ^ next());
        update(*at);
    }
}

ZipCipher::Header ZipCipher::makeHeader(uint8_t check) {
    std::random_device random;
    Header header;
    for (char& c : header) c = static_cast<char>(random());
    header.back() = static_cast<char>(check);
    return header;
}
