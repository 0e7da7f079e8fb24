#include "Classes/contacts/ContactSections.h"

#include <algorithm>

#include "Classes/contacts/ContactData.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"
#include "platform/device/Pinyin.h"

namespace {

constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ#";

/// Some characters are spoken otherwise as a family name.
std::optional<char> surnameInitial(const std::string& name) {
    static constexpr std::pair<const char*, char> surnames[] = {
        {"曾", 'z'}, {"解", 'x'}, {"仇", 'q'}, {"朴", 'p'}, {"查", 'z'},
        {"能", 'n'}, {"乐", 'y'}, {"单", 's'}, {"翟", 'z'}, {"覃", 'q'}};
    for (const auto& [surname, initial] : surnames)
        if (name.starts_with(surname)) return initial;
    return std::nullopt;
}

char letterOf(const std::string& name) {
    if (const auto initial = surnameInitial(name)) return toUpper(*initial);
    size_t start = 0;
    std::string first;
    appendUtf8(first, nextCharacter(utf16FromUtf8(name), start));
    return toUpper(pinyinInitials(first).front());
}

bool matches(const Person& person, const std::string& searchText) {
    const auto begins = [&](const std::string& text) { return ContactData::searchResult(text, searchText); };
    const std::string name = listedName(person);
    if (name.empty()) return false;
    const std::string initials = pinyinInitials(name);
    if (begins(name) || begins(initials)) return true;
    if (const auto surname = surnameInitial(name); surname && begins(*surname + initials.substr(1)))
        return true;
    return std::ranges::any_of(person.phones, [&](const LabelledValue& phone) {
        return begins(ContactData::getPhoneNumberFromDic(phone.value));
    });
}

}  // namespace

std::string listedName(const Person& person) {
    const std::string name = person.name();
    return name.empty() && !person.phones.empty()
               ? ContactData::getPhoneNumberFromDic(person.phones.front().value)
               : name;
}

std::vector<ContactSection> sectionsByLetter(const std::vector<Person>& people) {
    std::vector<ContactSection> sections;
    for (const char letter : Letters) sections.push_back({std::string(1, letter), {}});
    for (const Person& person : people)
        if (const std::string name = listedName(person); !name.empty())
            sections[Letters.find(letterOf(name))].people.push_back(&person);
    std::erase_if(sections, [](const ContactSection& section) { return section.people.empty(); });
    return sections;
}

ContactSection peopleMatching(const std::vector<Person>& people, const std::string& searchText) {
    ContactSection found;
    for (const Person& person : people)
        if (matches(person, searchText)) found.people.push_back(&person);
    return found;
}
