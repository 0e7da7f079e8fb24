// The password encryption of the zip format. It is weak, but it is the one that every program reads; the
// archive library is built without it.
#pragma once

#include <array>
#include <cstdint>
#include <string>

class ZipCipher {
  public:
    /// Stands before an entry's bytes.
    static constexpr size_t HeaderSize = 12;
    using Header = std::array<char, HeaderSize>;

    explicit ZipCipher(const std::string& password);
    /// In place. The calls of one entry follow each other.
    void encrypt(char* bytes, size_t count);
    void decrypt(char* bytes, size_t count);
    /// The header in clear: random, but for the last byte, by which a reader tells a wrong password.
    static Header makeHeader(uint8_t check);

  private:
    void update(char plain);
    uint8_t next() const;
    uint32_t keys_[3] = {0x12345678, 0x23456789, 0x34567890};
};
