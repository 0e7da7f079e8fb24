#include "os/crypto/SecretStore.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "os/crypto/Base64.h"
#include "os/crypto/FBEncryptorAES.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/PropertyList.h"

namespace {
std::string storeFile() {
    return NSFileManager::documentsFolder() + "/.secrets.plist";
}
}  // namespace

std::string SecretStore::secret(const std::string& name) {
    return PropertyList::readDictionary(storeFile())[name].text();
}

std::string SecretStore::key(const std::string& name) {
    std::string key = Base64::decode(secret(name));
    if (!key.empty()) return key;
    key = FBEncryptorAES::generateIv().view();
    return keep(name, Base64::encode(key)) ? key : std::string();
}

bool SecretStore::forgetAll() {
    return unlink(storeFile().c_str()) == 0 || errno == ENOENT;
}

bool SecretStore::keep(const std::string& name, const std::string& value) {
    const std::string file = storeFile();
    PropertyList secrets = PropertyList::readDictionary(file);
    if (secrets[name].text() == value) return true;
    if (value.empty())
        secrets.remove(name);
    else
        secrets.set(name, value);
    // Made private before anything stands in it; writing keeps its rights.
    const int made = open(file.c_str(), O_CREAT | O_WRONLY | O_CLOEXEC, 0600);
    if (made < 0) return false;
    const bool isPrivate = fchmod(made, 0600) == 0;
    close(made);
    return isPrivate && secrets.write(file);
}
