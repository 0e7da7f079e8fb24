// One contact on its way between a script and the address book. Scripts see these very records, so a change
// of an entry shows in its contact; the address book changes only through VcardManager.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "os/base/JRef.h"
#include "os/base/Object.h"

enum PhoneInfoType {
    PhoneMain,
    PhoneHome,
    PhoneMobile,
    PhoneWork,
    PhoneWorkFax,
    PhoneHomeFax,
    PhonePager,
    PhoneOther
};
enum EmailInfoType { EmailMain, EmailHome, EmailWork, EmailOther };

/// A number or a mail address with its type, which is whatever a script has written.
struct ContactEntry : Object {
    int type = 0;
    std::string value;
};

struct PhoneInfo : ContactEntry {
    /// The type of one of the address book's labels; an unknown one changes nothing.
    void setPhoneInfoType(const std::string& label);
    const char* label() const;
};

struct EmailInfo : ContactEntry {
    void setEmailInfoType(const std::string& label);
    /// The main address is stored as the one at home.
    const char* label() const;
};

struct GroupInfo : Object {
    std::string id, name;
    bool isSystem = false;
};

struct VcardInfo : Object {
    std::string id;        // scripts write their own, too
    std::string readFrom;  // the id of its contact in the address book; empty for a new one
    std::optional<std::string> firstName, lastName, address, birthday, company;  // none: not written
    std::vector<JRef<PhoneInfo*>> phones;
    std::vector<JRef<EmailInfo*>> emails;
    JRef<GroupInfo*> group;

    /// Of the first entry of the type; empty without one.
    std::string getPhoneByType(int type) const;
    std::string getEmailByType(int type) const;
    /// The first entry of the same type takes the value; without one the entry itself is added.
    void setPhoneByType(const JRef<PhoneInfo*>& entry);
    void setEmailByType(const JRef<EmailInfo*>& entry);
    void setPhoneByType(int type, const std::string& number);
    void setEmailByType(int type, const std::string& mailAddress);
};
