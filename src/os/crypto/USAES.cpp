#include "os/crypto/USAES.h"

#include "os/crypto/DeploymentKeys.h"
#include "os/crypto/FBEncryptorAES.h"

std::optional<std::string> USAES::encryptWithContent(const std::string& text, const std::string& key) {
    const NSData cipher = FBEncryptorAES::encryptData(NSData(text), NSData(key));
    return cipher ? std::optional(FBEncryptorAES::hexStringForData(cipher.view())) : std::nullopt;
}

std::optional<std::string> USAES::AES(const std::string& text) {
    const std::string key = DeploymentKeys::load().aesText;
    return key.empty() ? std::nullopt : encryptWithContent(text, key);
}
