#include "conn/Registration.h"

#include "conn/Http.h"
#include "conn/Reports.h"
#include "conn/ServerSettings.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/utils/Text.h"
#include "platform/device/NSString.h"
#include "platform/device/NSUserDefaults.h"

namespace {

bool isDoubted = false;
bool isUnheard = false;     // also at a server that he changes to
bool hasTakenOver = false;  // until the server takes him, open apps show what is the last user's
std::string sentFor;        // whose registration this run has sent last

/// Of each user of a server for whom it has neither taken the registration nor named his messages.
constexpr char NoteKey[] = "PUSH AWAITS ";
constexpr char First[] = "first", Other[] = "other";  // whether another user had the device before

std::string note() {
    return NSUserDefaults::standardUserDefaults().stringForKey(NoteKey + Origin::inForce());
}

void setNote(const char* text) {
    NSUserDefaults::standardUserDefaults().setObject(std::string(text), NoteKey + Origin::inForce());
}

constexpr int LongestPhone = 20;  // characters
constexpr int LongestName = 30;   // bytes: the server keeps 40 characters of Base64
constexpr int LongestCode = 64;   // characters

bool hasSpecialCharacter(const JRef<String*>& text) {
    return Utils::isContainSpecialCharacter(text->toByteStream(), "~!@#$%^&*(),.|\";:'{}[]");
}

bool isNameTooLong(const JRef<String*>& name) {
    return name->length() > LongestName;
}

bool isCodeTooLong(const JRef<String*>& code) {
    return NSString::length(code->str()) > LongestCode;
}

}  // namespace

const char* Registration::phoneFault(const JRef<String*>& phone) {
    if (NSString::length(phone->str()) > LongestPhone) return "common.phonenumtoolong";
    return Utils::IsNumber(phone, false) ? nullptr : "common.phonenumerror";
}

const char* Registration::nameFault(const JRef<String*>& name) {
    if (isNameTooLong(name)) return "common.nameerror";
    return hasSpecialCharacter(name) ? "common.namespacilchar" : nullptr;
}

const char* Registration::enterpriseCodeFault(const JRef<String*>& code) {
    if (isCodeTooLong(code)) return "common.ecerror";
    return hasSpecialCharacter(code) ? "common.ecspacilchar" : nullptr;
}

const char* Registration::findFault(const JRef<String*>& name, const JRef<String*>& phone,
                                    const JRef<String*>& enterpriseCode) {
    if (const char* fault = phoneFault(phone)) return fault;
    // All lengths come before the characters.
    if (isCodeTooLong(enterpriseCode) && !isNameTooLong(name)) return "common.ecerror";
    if (const char* fault = nameFault(name)) return fault;
    return enterpriseCodeFault(enterpriseCode);
}

bool Registration::keep(const JRef<String*>& name, const JRef<String*>& phone,
                        const JRef<String*>& enterpriseCode) {
    Global& global = *Global::getGlobal();
    const JRef<OaSetInfo*> settings = global.getOaSetInfo();
    // As they are read at the next start: another name would be another user's.
    settings->name_ = name->trim();
    settings->phone_ = phone->trim();
    if (enterpriseCode) settings->ec_ = enterpriseCode->trim();
    if (global.getNetWorkSetingType() == NetWorkSettingDemoCentre) {
        // What is registered there lasts for this run.
        PropertyList& inForce = global.getKESTDictionary();
        inForce.set("name", cText(settings->name_));
        inForce.set("phone", cText(settings->phone_));
        inForce.set("ec", cText(settings->ec_));
        return true;
    }
    if (global.saveSetting()) return true;
    global.reloadSetting();
    return false;
}

bool Registration::submit(const JRef<String*>& name, const JRef<String*>& phone,
                          const JRef<String*>& enterpriseCode, const Asker& asker) {
    if (!ServerSettings::mayChange(asker.appId)) return false;
    const std::string before = Origin::inForce();
    const bool wasAnybody = !Origin::isNobody(before);
    const bool wasHeard = isHeard();
    if (!keep(name, phone, enterpriseCode)) return false;
    if (!wasAnybody) Origin::setAccepted(false);
    const bool isOtherUser = wasAnybody && Origin::inForce() != before;
    isUnheard = isUnheard || isOtherUser;
    // Somebody may have emptied the last user's registration before, and the server not have taken that
    // either.
    const bool mayBeOthers = isOtherUser || !wasHeard;
    if (mayBeOthers || note().empty()) setNote(mayBeOthers ? Other : First);
    sentFor = Origin::inForce();
    // People hand their device on. A script may just have logged in the user whom it registers.
    if (!asker.caller && isOtherUser) Http::getInstance()->forgetUser();
    hasTakenOver = hasTakenOver || isOtherUser;
    Utils::submitUserInfo(asker.page, asker.caller, !asker.caller && hasTakenOver);
    return true;
}

const char* Registration::save(const JRef<String*>& name, const JRef<String*>& phone,
                               const JRef<String*>& enterpriseCode, const Asker& asker) {
    if (const char* fault = findFault(name, phone, enterpriseCode ? enterpriseCode : new String))
        return fault;
    return submit(name, phone, enterpriseCode, asker) ? nullptr : "logic.savefailed";
}

void Registration::accepted() {
    isDoubted = isUnheard = hasTakenOver = false;
    if (!note().empty())
        NSUserDefaults::standardUserDefaults().removeObjectForKey(NoteKey + Origin::inForce());
    Origin::setAccepted(true);
    Http::getInstance()->askServerAgain();
}

void Registration::doubt() {
    isDoubted = true;
}

bool Registration::isOverdue() {
    return isDoubted || !note().empty();
}

void Registration::heard() {
    isUnheard = false;
    if (note() == Other) setNote(First);
}

bool Registration::isHeard() {
    return !isUnheard && note() != Other;
}

void Registration::repeatForEarlierRun() {
    if (note() != Other || sentFor == Origin::inForce()) return;
    sentFor = Origin::inForce();
    Utils::submitUserInfo(nullptr, nullptr, false, true);
}
