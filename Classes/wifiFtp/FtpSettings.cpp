#include "Classes/wifiFtp/FtpSettings.h"

#include "os/crypto/Aes.h"
#include "os/crypto/Base64.h"
#include "os/crypto/SecretStore.h"
#include "os/crypto/Sha256.h"
#include "os/utils/Paths.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSNotificationCenter.h"

namespace {

constexpr char Anonymous[] = "ftp anonymous", UserName[] = "ftp user name", Password[] = "ftp password",
               Port[] = "ftp port";
/// Marks a file under this installation's own pass phrase. Older ones are under the phrase of all
/// installations.
constexpr char OwnKey[] = "ftp own key";

std::string folder() {
    return Utils::rootPath() + "/data/sys";
}

AesMode cipherMode() {
    return {.chained = true, .padded = true, .vector = std::string(AesBlock, '\0')};
}

}  // namespace

FtpSettings FtpSettings::loadSetting() {
    // Whoever has set a password must not find the files open to anybody.
    static const PropertyList closed = PropertyList::dictionary({{Anonymous, false}});
    return from(DamagedFiles::readDictionary(folder() + "/ftp.plist", "damaged.ftp", closed));
}

FtpSettings FtpSettings::from(const PropertyList& stored) {
    const std::string key = sha256(
        stored[OwnKey].boolean() ? SecretStore::secret(OwnKey)
                                 : NSBundle::mainBundle().objectForInfoDictionaryKey("FtpSharedPhrase"));
    const auto secret = [&](const char* name) {
        return aesDecrypt(Base64::decode(stored[name].text()), key, cipherMode()).value_or("");
    };
    const int port = static_cast<int>(stored[Port].integer() & 0xffff);
    return {!stored.has(Anonymous) || stored[Anonymous].boolean(), secret(UserName), secret(Password),
            port == 0 ? DefaultPort : port};
}

bool FtpSettings::saveSetting() const {
    const std::string phrase = Base64::encode(SecretStore::key(OwnKey));
    if (phrase.empty()) return false;
    const auto secret = [&](const std::string& text) {
        return Base64::encode(aesEncrypt(text, sha256(phrase), cipherMode()).value_or(""));
    };
    const PropertyList stored = PropertyList::dictionary({{Anonymous, isAnonymous},
                                                          {UserName, secret(userName)},
                                                          {Password, secret(userPwd)},
                                                          {Port, ftpPort},
                                                          {OwnKey, true}});
    if (!NSFileManager::createFolder(folder()) ||
        !NSFileManager::writeFile(folder() + "/ftp.plist", stored.toXml(), FileKind::Secret))
        return false;
    NSNotificationCenter::defaultCenter().postNotificationName(FtpSettingsChanged, stored);
    return true;
}

bool FtpSettings::worksLike(const FtpSettings& other) const {
    return isAnonymous == other.isAnonymous && ftpPort == other.ftpPort &&
           (isAnonymous || (userName == other.userName && userPwd == other.userPwd));
}
