#include "os/crypto/SecretStore.h"

#include <unistd.h>

#include <cerrno>

#include "os/crypto/Base64.h"
#include "os/crypto/FBEncryptorAES.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr size_t VectorLength = 16;

std::string storeFile() {
    return NSFileManager::documentsFolder() + "/.secrets.plist";
}

PropertyList secrets() {
    return DamagedFiles::readDictionary(storeFile(), "damaged.secrets");
}

/// Writes nothing over a file that couldn't be read: it is held then.
bool write(const PropertyList& all) {
    return NSFileManager::writeFile(storeFile(), all.toXml(), FileKind::Secret);
}

}  // namespace

std::string SecretStore::secret(const std::string& name) {
    return secrets()[name].text();
}

std::string SecretStore::key(const std::string& name) {
    // Read once: whoever reads again may find the key that the first time couldn't be read, and replace it.
    PropertyList all = secrets();
    std::string key = Base64::decode(all[name].text());
    if (!key.empty()) return key;
    key = FBEncryptorAES::generateIv().view();
    all.set(name, Base64::encode(key));
    return write(all) ? key : std::string();
}

// The vector and the cipher text in one, as Base64.
std::string SecretStore::seal(const std::string& text, const std::string& keyName) {
    const std::string secret = key(keyName);
    if (secret.empty()) return {};
    const NSData vector = FBEncryptorAES::generateIv();
    const NSData cipher = FBEncryptorAES::encryptData(NSData(text), NSData(secret), vector);
    return cipher ? Base64::encode(std::string(vector.view()).append(cipher.view())) : std::string();
}

std::optional<std::string> SecretStore::unseal(std::string_view sealed, const std::string& keyName) {
    const std::string secret = key(keyName);
    if (secret.empty() && DamagedFiles::isHeld(storeFile())) return std::nullopt;
    const std::string bytes = Base64::decode(sealed);
    if (bytes.size() <= VectorLength) return "";
    return std::string(FBEncryptorAES::decryptData(NSData(bytes.substr(VectorLength)), NSData(secret),
                                                   NSData(bytes.substr(0, VectorLength)))
                           .view());
}

bool SecretStore::forgetAll() {
    DamagedFiles::forget(storeFile());
    return unlink(storeFile().c_str()) == 0 || errno == ENOENT;
}

bool SecretStore::keep(const std::string& name, const std::string& value) {
    PropertyList all = secrets();
    if (all[name].text() == value) return true;
    if (value.empty())
        all.remove(name);
    else
        all.set(name, value);
    return write(all);
}
