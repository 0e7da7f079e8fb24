// Enciphers a text with chained blocks (CBC, from 16 zero bytes on) and writes it as lower-case hexadecimal
// digits. None means that it could not be done.
#pragma once

#include <optional>
#include <string>

class USAES {
  public:
    static std::optional<std::string> encryptWithContent(const std::string& text, const std::string& key);
    /// With the key that the deployment shares with its server; none without one.
    static std::optional<std::string> AES(const std::string& text);
};
