// People as the list shows them: under the letters of their names, or those that a search finds.
#pragma once

#include "view/device/contacts/AddressBook.h"

struct ContactSection {
    std::string letter;  // empty for the results of a search
    std::vector<const Person*> people;
};

/// The name, else the digits of the first number. Who has neither isn't listed.
std::string listedName(const Person& person);
/// "A" to "Z", then "#"; only letters that have people. They point into the list given.
std::vector<ContactSection> sectionsByLetter(const std::vector<Person>& people);
/// Those whose name, initials or one of whose numbers begin so.
ContactSection peopleMatching(const std::vector<Person>& people, const std::string& searchText);
