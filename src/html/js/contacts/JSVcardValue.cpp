#include "html/js/contacts/JSVcardValue.h"

#include "html/js/TextRows.h"
#include "html/js/engine/ScriptArrays.h"
#include "os/utils/Text.h"
#include "view/device/contacts/VcardInfo.h"

using enum ScriptProperty::Access;

namespace {

using TextRows::member;

template <int Type>
ScriptProperty phone(const char* name, int number) {
    return {name, number, Enumerable, [](VcardInfo& card) { return card.getPhoneByType(Type); },
            [](VcardInfo& card, ScriptArgument value) { card.setPhoneByType(Type, cText(value.text())); }};
}

template <int Type>
ScriptProperty email(const char* name, int number) {
    return {name, number, Enumerable, [](VcardInfo& card) { return card.getEmailByType(Type); },
            [](VcardInfo& card, ScriptArgument value) { card.setEmailByType(Type, cText(value.text())); }};
}

std::vector<ScriptProperty> entryProperties(const char* objName) {
    return {
        {"type", 0, Enumerable, [](ContactEntry& entry) { return std::to_string(entry.type); },
         [](ContactEntry& entry, ScriptArgument value) { entry.type = Utils::parseToInt(value.text(), -1); }},
        member<&ContactEntry::value>("value", 1),
        {"objName", 2, ReadOnly, objName}};
}

void mergePhones(VcardInfo& card, ScriptCall& call) {
    for (const auto& entry : nativesInArray<PhoneInfo>(call, 0)) card.setPhoneByType(entry);
}

void mergeEmails(VcardInfo& card, ScriptCall& call) {
    for (const auto& entry : nativesInArray<EmailInfo>(call, 0)) card.setEmailByType(entry);
}

}  // namespace

const ScriptClass JSVcardValue::vcardClass_{
    .name = "Vcard",
    .construct = [](ScriptCall&) { return new VcardInfo; },
    .properties = {member<&VcardInfo::firstName>("name // the first name", 0),
                   member<&VcardInfo::lastName>("lastname", 1),
                   member<&VcardInfo::lastName>("surname // the same as lastname", 15),
                   phone<PhoneMain>("phone", 2),
                   phone<PhoneMobile>("mobile", 3),
                   email<EmailHome>("email // at home", 4),
                   email<EmailWork>("email2 // at work", 5),
                   email<EmailOther>("email3 // another", 6),
                   member<&VcardInfo::address>("address", 7),
                   member<&VcardInfo::birthday>("birthday", 8),
                   member<&VcardInfo::company>("company", 9),
                   {"phones -> PhoneInfo[]", 10, Enumerable,
                    [](VcardInfo& card) { return arrayOf(phoneInfoClass_, card.phones); }, mergePhones},
                   {"emails -> EmailInfo[]", 11, Enumerable,
                    [](VcardInfo& card) { return arrayOf(emailInfoClass_, card.emails); }, mergeEmails},
                   {"groupInfo -> GroupInfo or null", 12, Enumerable,
                    [](VcardInfo& card) {
                        return card.group ? groupInfoClass_.of(card.group.get()) : nullptr;
                    }},
                   member<&VcardInfo::id>("id", 13),
                   {"objName", 14, ReadOnly, "vcard"}},
};

const ScriptClass JSVcardValue::phoneInfoClass_{
    .name = "PhoneInfo",
    .construct = [](ScriptCall&) { return new PhoneInfo; },
    .properties = entryProperties("phoneinfo"),
};

const ScriptClass JSVcardValue::emailInfoClass_{
    .name = "EmailInfo",
    .construct = [](ScriptCall&) { return new EmailInfo; },
    .properties = entryProperties("emailinfo"),
};

const ScriptClass JSVcardValue::groupInfoClass_{
    .name = "GroupInfo",
    .construct = [](ScriptCall&) { return new GroupInfo; },
    .properties = {member<&GroupInfo::id>("id", 0),
                   member<&GroupInfo::name>("name", 1),
                   {"isSystem // whether it comes from the device", 2, Enumerable,
                    [](GroupInfo& group) { return group.isSystem; }},
                   {"objName", 3, ReadOnly, "groupinfo"}},
};
