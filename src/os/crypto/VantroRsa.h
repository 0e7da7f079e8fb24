// Enciphers bytes with the platform server's public key, block by block and without padding, as the server
// expects it in the header that keeps a session alive.
#pragma once

#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

class VantroRsa {
  public:
    /// The key's modulus as a decimal number; false when it is none. The public exponent is always 65537.
    bool setParam(const std::string& modulus);
    /// Empty when there is no key or a block is too large for it. A last block that isn't full is filled with
    /// zero bytes.
    std::string publibEncrypt(std::string_view bytes) const;

  private:
    std::shared_ptr<evp_pkey_st> key_;
};
