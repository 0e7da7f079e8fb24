#include "html/js/contacts/JSVcardValue.h"

#include "html/js/FieldRows.h"
#include "html/js/engine/ScriptArrays.h"
#include "os/utils/Text.h"
#include "view/device/contacts/VcardInfo.h"

using enum ScriptProperty::Access;

namespace {

using FieldRows::text;

/// An empty text clears the field; one that nobody has written stays as the address book has it.
template <auto Field>
ScriptProperty field(const char* name, int number) {
    return {name, number, Enumerable, [](VcardInfo& card) { return (card.*Field).value_or(""); },
            [](VcardInfo& card, ScriptArgument value) { card.*Field = cText(value.text()); }};
}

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

std::vector<ScriptProperty> entryProperties(const char* objName, const char* types) {
    return {
        {types, 0, Enumerable, [](ContactEntry& entry) { return std::to_string(entry.type); },
         [](ContactEntry& entry, ScriptArgument value) { entry.type = Utils::parseToInt(value.text(), -1); }},
        text<&ContactEntry::value>("value", 1),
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
    .properties =
        {field<&VcardInfo::firstName>("name // the first name", 0),
         field<&VcardInfo::lastName>("lastname", 1),
         field<&VcardInfo::lastName>("surname // the same as lastname", 15),
         phone<PhoneMain>("phone", 2),
         phone<PhoneMobile>("mobile", 3),
         email<EmailHome>("email // at home", 4),
         email<EmailWork>("email2 // at work", 5),
         email<EmailOther>("email3 // another", 6),
         field<&VcardInfo::address>("address", 7),
         field<&VcardInfo::birthday>("birthday // read as '1985-3-7', which Date doesn't understand; written "
                                     "so or as '1985-03-07', and ignored in any other form",
                                     8),
         field<&VcardInfo::company>("company", 9),
         {"phones -> PhoneInfo[] // written ones replace those of the same type, and leave the others", 10,
          Enumerable, [](VcardInfo& card) { return arrayOf(phoneInfoClass_, card.phones); }, mergePhones},
         {"emails -> EmailInfo[] // in the same way", 11, Enumerable,
          [](VcardInfo& card) { return arrayOf(emailInfoClass_, card.emails); }, mergeEmails},
         {"groupInfo -> GroupInfo or null", 12, Enumerable,
          [](VcardInfo& card) { return card.group ? groupInfoClass_.of(card.group.get()) : nullptr; }},
         text<&VcardInfo::id>("id", 13),
         {"objName", 14, ReadOnly, "vcard"}},
};

const ScriptClass JSVcardValue::phoneInfoClass_{
    .name = "PhoneInfo",
    .construct = [](ScriptCall&) { return new PhoneInfo; },
    .properties = entryProperties("phoneinfo",
                                  "type // '0': main, '1': home, '2': mobile, '3': work, '4' and '5': fax at "
                                  "work and at home, '6': pager, '7': another"),
};

const ScriptClass JSVcardValue::emailInfoClass_{
    .name = "EmailInfo",
    .construct = [](ScriptCall&) { return new EmailInfo; },
    .properties = entryProperties("emailinfo", "type // '0': main, '1': home, '2': work, '3': another"),
};

const ScriptClass JSVcardValue::groupInfoClass_{
    .name = "GroupInfo",
    .construct = [](ScriptCall&) { return new GroupInfo; },
    .properties = {text<&GroupInfo::id>("id", 0),
                   text<&GroupInfo::name>("name", 1),
                   {"isSystem // whether it comes from the device", 2, Enumerable,
                    [](GroupInfo& group) { return group.isSystem; }},
                   {"objName", 3, ReadOnly, "groupinfo"}},
};
