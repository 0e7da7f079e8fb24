// AES with a key of 128 bits and standard padding, for files and texts of apps, the position that is told to
// the server and the client's own stored data. Nil or none means that it could not be done. Keys longer than
// 16 bytes are cut, shorter ones filled with zero bytes.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/NSData.h"

class FBEncryptorAES {
  public:
    /// Blocks are chained (CBC); without a vector from 16 zero bytes on.
    static NSData encryptData(const NSData& data, const NSData& key, const NSData& iv = NSData());
    static NSData decryptData(const NSData& data, const NSData& key, const NSData& iv = NSData());
    /// The same for texts, carried as Base64.
    static std::optional<std::string> encryptBase64String(const std::string& text, const std::string& key,
                                                          bool separateLines);
    static std::optional<std::string> decryptBase64String(const std::string& text, const std::string& key);

    /// Each block on its own (ECB); texts are carried as lower-case hexadecimal digits.
    static std::optional<std::string> AES256EncryptString(const std::string& text, const std::string& key);
    static std::optional<std::string> AES256DecryptString(const std::string& text, const std::string& key);
    static NSData AES256EncryptDataWithString(const std::string& text, const std::string& key);
    static NSData AES256DecryptData(const NSData& data, const std::string& key);

    static std::string hexStringForData(std::string_view bytes);
    static std::string dataForHexString(std::string_view digits);
    /// 16 random bytes.
    static NSData generateIv();
};
