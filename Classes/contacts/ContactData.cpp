#include "Classes/contacts/ContactData.h"

#include <algorithm>

#include "platform/base/Ascii.h"
#include "platform/device/NSBundle.h"
#include "platform/device/UnicodeForms.h"

namespace {

/// With a null label any fits.
const LabelledValue* phoneOf(const Person& person, const std::string& number, const std::string* label) {
    for (const LabelledValue& phone : person.phones)
        if (ContactData::getPhoneNumberFromDic(phone.value) == number &&
            (!label || ContactData::getPhoneLabelFromDic(phone.label) == *label))
            return &phone;
    return nullptr;
}

}  // namespace

std::vector<ContactData::Phone> ContactData::getPhoneNumberAndPhoneLabelArray(const Person& person) {
    std::vector<Phone> phones;
    for (const LabelledValue& phone : person.phones)
        phones.push_back({person.name(), phone.value, phone.label});
    return phones;
}

std::vector<ContactData::Phone> ContactData::getPhoneNumberAndPhoneLabelArrayFromABRecodID(
    const Person& person, size_t index) {
    const std::vector<Phone> phones = getPhoneNumberAndPhoneLabelArray(person);
    if (index >= phones.size()) return {};
    return {phones[index]};
}

std::string ContactData::getPhoneNumberFromDic(const std::string& stored) {
    std::string digits = stored;
    std::erase_if(digits, [](char c) { return !isDigit(c); });
    return digits;
}

std::string ContactData::getPhoneLabelFromDic(const std::string& stored) {
    using namespace ContactLabel;
    static constexpr std::pair<const char*, const char*> names[] = {
        {Mobile, "contacts.label.mobile"},   {Home, "contacts.label.home"},
        {Work, "contacts.label.work"},       {Main, "contacts.label.main"},
        {HomeFax, "contacts.label.homefax"}, {WorkFax, "contacts.label.workfax"},
        {Pager, "contacts.label.pager"},     {Other, "contacts.label.other"}};
    for (const auto& [label, key] : names)
        if (stored == label) return NSLocalizedString(key);
    return stored;
}

bool ContactData::searchResult(const std::string& text, const std::string& searchText) {
    return NSString::searchForm(text).starts_with(NSString::searchForm(searchText));
}

void ContactData::addPhone(Person& person, const std::string& number) {
    person.phones = {{ContactLabel::Main, number}};
}

template <class Condition>
const Person* ContactData::first(Condition fits) const {
    const auto found = std::ranges::find_if(people_, fits);
    return found == people_.end() ? nullptr : &*found;
}

const Person* ContactData::byNameToGetContact(const std::string& name) const {
    return first([&](const Person& person) { return person.name() == name; });
}

const Person* ContactData::byPhoneNumberAndLabelToGetContact(const std::string& number,
                                                             const std::string& label) const {
    return first([&](const Person& person) { return phoneOf(person, number, &label); });
}

const Person* ContactData::byPhoneNumberAndNameToGetContact(const std::string& name,
                                                            const std::string& number) const {
    return first(
        [&](const Person& person) { return person.name() == name && phoneOf(person, number, nullptr); });
}

const Person* ContactData::byPhoneNumberlToGetContact(const std::string& number,
                                                      const std::string& label) const {
    if (label != UnknownLabel) return nullptr;
    return first([&](const Person& person) { return phoneOf(person, number, nullptr); });
}

std::optional<ContactData::Phone> ContactData::hasContactsExistInAddressBookByPhone(
    const std::string& number) const {
    const Person* owner = first([&](const Person& person) {
        return !person.phones.empty() && getPhoneNumberFromDic(person.phones.front().value) == number;
    });
    if (!owner) return std::nullopt;
    return Phone{owner->name(), number, getPhoneLabelFromDic(owner->phones.front().label)};
}

std::string ContactData::getContactsNameByPhoneNumberAndLabel(const std::string& number,
                                                              const std::string& label) const {
    const Person* owner = byPhoneNumberAndLabelToGetContact(number, label);
    return owner ? owner->name() : "";
}

std::optional<std::string> ContactData::equalContactByAddressBookContacts(const Phone& noted,
                                                                          bool wantsNumber,
                                                                          bool byNameFirst) const {
    const Person* person = byNameFirst ? byNameToGetContact(noted.name) : nullptr;
    if (!person) person = byPhoneNumberAndLabelToGetContact(noted.number, noted.label);
    if (!person) person = byPhoneNumberAndNameToGetContact(noted.name, noted.number);
    if (!person) person = byPhoneNumberlToGetContact(noted.number, noted.label);
    if (!person) return std::nullopt;
    const LabelledValue* phone =
        person->phones.size() == 1 ? &person->phones.front() : phoneOf(*person, noted.number, &noted.label);
    if (!phone) return "";
    return wantsNumber ? getPhoneNumberFromDic(phone->value) : getPhoneLabelFromDic(phone->label);
}
