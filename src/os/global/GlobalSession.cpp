// Who the device is to the server, and the session with it.
#include <random>

#include "os/base/DateTime.h"
#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/crypto/DeploymentKeys.h"
#include "os/crypto/FBEncryptorAES.h"
#include "os/crypto/VantroRsa.h"
#include "os/global/Global.h"
#include "os/net/Address.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/device/UIDevice.h"

namespace {
constexpr size_t SecretKeyLength = 1024;
std::string identityFile() {
    return Utils::rootPath() + "/data/sys/deviceaddress.plist";
}
}  // namespace

void Global::loadIdentity() {
    deviceDictionary_ = DamagedFiles::readDictionary(identityFile(), "damaged.identity");
    if (!deviceDictionary_) {
        const auto shipped = NSBundle::mainBundle().pathForResource("deviceaddress", "plist");
        if (shipped) deviceDictionary_ = PropertyList::readDictionary(*shipped);
        if (deviceDictionary_)
            savedeviceDictionary();
        else
            deviceDictionary_ = PropertyList::dictionary();
    }
    esn_ = newString(deviceDictionary_["esn"].text());
    imsi_ = newString(deviceDictionary_["imsi"].text());
    if (!isEmpty(esn_)) return;
    // The system hides the network card's address, so the identity is made of the device's own identifier.
    const std::string& id = openudid_->str();
    setESN(newString("udid" + id.substr(0, 16)));
    setIMSI(newString("udid" + (id.size() > 24 ? id.substr(24) : std::string())));
    savedeviceDictionary();
}

JRef<String*> Global::setESN(const JRef<String*>& esn) {
    deviceDictionary_.set("esn", cText(esn));
    return esn_ = newString(cText(esn));
}

JRef<String*> Global::setIMSI(const JRef<String*>& imsi) {
    deviceDictionary_.set("imsi", cText(imsi));
    return imsi_ = newString(cText(imsi));
}

bool Global::savedeviceDictionary() {
    NSFileManager::createFolder(Utils::rootPath() + "/data/sys");
    return deviceDictionary_.write(identityFile());
}

void Global::makeSessionKeys() {
    std::random_device random;
    for (int i = 0; i < 10; ++i) {
        sessionToken_ += static_cast<char>('A' + std::uniform_int_distribution(0, 25)(random));
    }
    const DeploymentKeys keys = DeploymentKeys::load();
    if (keys.bodyText.size() == SecretKeyLength) {
        secretKey_ = keys.bodyText;
        for (size_t i = 0; i < SecretKeyLength; ++i) {
            secretKey_[i] = static_cast<char>(secretKey_[i] ^ sessionToken_[i % sessionToken_.size()]);
        }
    }
    rsa_ = std::make_unique<VantroRsa>();
    if (!keys.rsaModulus.empty()) rsa_->setParam(keys.rsaModulus);
}

const char* Global::getSecretKey() const {
    return secretKey_.empty() ? nullptr : secretKey_.data();
}

JRef<ByteStream*> Global::getSessionKeepCookieValue() {
    const std::string cipher =
        rsa_->publibEncrypt("type=1|value=" + sessionToken_ + "|timestamp=" + DateTime().toString()->str());
    return new ByteStream(Utils::base64Encode(cipher.data(), static_cast<int>(cipher.size())));
}

void Global::setDeviceToken(const JRef<String*>& token) {
    deviceToken_ = newString(cText(token));
}
void Global::setCookie(const JRef<String*>& cookie) {
    cookie_ = newString(cText(cookie));
}
void Global::setCookieReqPath(const JRef<String*>& path) {
    cookieReqPath_ = newString(cText(path));
}

void Global::setServerFeature(const JRef<ByteStream*>& features) {
    serverFeature_ = features ? features->toString() : new String();
    supportsAppDiffUpdate_ = hasFeature(serverFeature_->str(), "appdiffupdate");
    uploadsStatistics_ = hasFeature(serverFeature_->str(), "uploadstatisticaldata");
    uploadedInfos_.clear();
}

/// Headers of one name are joined by commas.
bool Global::hasFeature(const std::string& features, const std::string& name) {
    return (";" + replaced(plainHeader(features), ",", ";") + ";").find(";" + name + ";") !=
           std::string::npos;
}

JRef<String*> Global::getXLocationKey(const std::string& userId, const std::string& ecid) {
    const std::string key = DeploymentKeys::load().aesText;
    if (key.empty()) return new String();
    std::string text;
    for (const std::string& part :
         {imsi_->str(), esn_->str(), ecid, userId, getVersion()->str(), getPlatFormOS()->str(),
          UIDevice::currentDevice().systemVersion(), getPhoneModel()->str()}) {
        text += part + "|";
    }
    const NSData cipher = FBEncryptorAES::AES256EncryptDataWithString(text, key);
    return Utils::base64Encode(cipher.bytes(), static_cast<int>(cipher.length()));
}

JRef<String*> Global::getNativeDownLoadUrl() {
    if (!nativeDownloadUrl_) nativeDownloadUrl_ = new String();
    return nativeDownloadUrl_;
}

JRef<String*> Global::getAnotherAppParameter(const JRef<String*>& name) const {
    const JRef<Object*> value = name ? anotherAppParameters_.get(JRef<Object*>(name)) : JRef<Object*>();
    return value ? jrefCast<String*>(value) : String::nullString();
}

void Global::setAnotherAppParameter(const JRef<String*>& query, bool isEncoded) {
    anotherAppParameters_.clear();
    if (isEmpty(query)) return;
    const JRef<ArrayList*> pairs = Utils::splitStr(query, "&");
    for (int i = 0; i < pairs->length(); ++i) {
        const JRef<String*> pair = pairs->at<String*>(i);
        const int equals = pair->indexOf('=');
        if (equals < 1) continue;
        const JRef<String*> name = pair->substring(0, equals);
        JRef<String*> value = pair->substring(equals + 1);
        if (isEncoded) value = Utils::base64Decode(value);
        anotherAppParameters_.put(JRef<Object*>(name), JRef<Object*>(value));
        if (!name->equalsIgnoreCase("vantroappid")) continue;

        // Others escape the "=" at the end of Base64.
        const std::string id = NSString::removePercentEscapes(value->str()).value_or(value->str());
        const JRef<String*> named = Utils::appIdFrom(Utils::base64Decode(newString(id)));
        // The app that the client is there for stays the one that is left in the end.
        if (!directLoad_) directLoadAppId_ = named;
        if (delegate_ && !getCurrentAppId()->equals(named)) delegate_->openApp(named);
    }
}

void Global::sendUserDefRequest(int requestType, Object* callback, const JRef<ArrayList*>& parameters,
                                bool isQuiet) {
    if (delegate_) delegate_->sendUserDefRequest(requestType, callback, parameters, isQuiet);
}
