#include "os/global/AccountGlobal.h"

#include <sys/stat.h>

#include "os/crypto/Base64.h"
#include "os/crypto/FBEncryptorAES.h"
#include "os/crypto/SecretStore.h"
#include "os/global/Global.h"
#include "os/net/PlatformPath.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIDevice.h"

void Register::clear() {
    const Register fresh;
    ec = fresh.ec;
    registeredstatus = fresh.registeredstatus;
    secretkey = fresh.secretkey;
    account = fresh.account;
    password = fresh.password;
    name = fresh.name;
    phone = fresh.phone;
    email = fresh.email;
    description = fresh.description;
    isallowrememberpasswd = fresh.isallowrememberpasswd;
    isrememberpasswd = fresh.isrememberpasswd;
    isautologin = fresh.isautologin;
}

AccountGlobal* AccountGlobal::getAccountGlobal() {
    static AccountGlobal instance;
    return &instance;
}

AccountGlobal::AccountGlobal() {
    const std::string path = getRegisterFilePath();
    chmod(path.c_str(), S_IRUSR | S_IWUSR);  // it holds a password
    registerFile_ = PropertyList::readDictionary(path);
    initRegisterDom();
}

std::string AccountGlobal::getRegisterFilePath() const {
    return Utils::rootPath() + "/data/sys/register.plist";
}

std::string AccountGlobal::registerKey() {
    // An older client's is 16 hexadecimal digits, which are Base64, too.
    return Base64::encode(SecretStore::key("registerkey"));
}

void AccountGlobal::initRegisterDom() {
    const std::string stored = registerFile_[cText(Global::getGlobal()->getOaSetInfo()->ec_)].text();
    if (!stored.empty()) {
        const auto markup = FBEncryptorAES::AES256DecryptString(stored, registerKey());
        page_ = DomParser::parseXmlText(newString(markup.value_or("")));
        loadRegister();
        return;
    }
    const auto shipped = NSBundle::mainBundle().pathForResource("register", "xhtml");
    const std::string markup(shipped ? NSFileManager::readFile(*shipped).view() : "");
    page_ = DomParser::parseXmlText(newString(markup));
    register_->clear();
}

void AccountGlobal::loadRegister() {
    if (!page_) return;
    const auto element = [this](const char* name) { return page_->selectChildNode(name); };
    const auto take = [&element](const char* name, JRef<String*>& field, bool* checks = nullptr) {
        const JRef<DomElement*> found = element(name);
        if (!found) return;
        field = found->getText();
        if (checks) *checks = found->getAttribute("check")->equals("1");
    };
    const auto takeFlag = [&element](const char* name, bool& field) {
        if (const JRef<DomElement*> found = element(name)) field = found->getText()->equals("1");
    };
    Register& record = *register_;
    take("ec", record.ec);
    if (const JRef<DomElement*> status = element("registeredstatus"))
        record.registeredstatus = status->getText()->parseToInt(-1);
    take("secretkey", record.secretkey);
    take("account", record.account);
    take("password", record.password);
    take("name", record.name, &record.checksName);
    take("phone", record.phone, &record.checksPhone);
    take("email", record.email, &record.checksEmail);
    take("description", record.description, &record.checksDescription);
    takeFlag("isallowrememberpasswd", record.isallowrememberpasswd);
    takeFlag("isrememberpasswd", record.isrememberpasswd);
    takeFlag("isautologin", record.isautologin);
}

const JRef<Register*>& AccountGlobal::getRegisterInfo() {
    if (!isEmpty(register_->ec) && !register_->ec->equals(Global::getGlobal()->getOaSetInfo()->ec_))
        initRegisterDom();
    return register_;
}

void AccountGlobal::setOriginAppid(const JRef<String*>& appId) {
    if (!isEmpty(appId)) originAppIds_[appId->toLowerCase()->str()] = appId->str();
}

void AccountGlobal::suggestOriginAppid(const JRef<String*>& appId) {
    if (!isEmpty(appId)) originAppIds_.try_emplace(appId->toLowerCase()->str(), appId->str());
}

JRef<String*> AccountGlobal::getOriginAppid(const JRef<String*>& lowerCaseId) {
    const auto found = originAppIds_.find(cText(lowerCaseId));
    return found == originAppIds_.end() ? lowerCaseId : newString(found->second);
}

std::string AccountGlobal::getOSVersion() const {
    return UIDevice::currentDevice().systemVersion();
}

std::string AccountGlobal::getDownAddrWithInfoAddr(const std::string& info) const {
    if (info.empty() || info.starts_with("http")) return info;
    return Global::getGlobal()->getOaSetInfo()->storeAddress().text() + PlatformPath::ClientPackages + "?" +
           info;
}
