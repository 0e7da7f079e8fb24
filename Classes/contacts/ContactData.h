// Looks people up in the address book as it was when this object was made. Numbers are compared by their
// digits, labels by the names that the user reads; of several that fit, the first is answered.
#pragma once

#include "view/device/contacts/AddressBook.h"

class ContactData {
  public:
    /// One number of a person.
    struct Phone {
        std::string name, number, label;
    };
    /// As a label: any number of a person fits.
    static constexpr char UnknownLabel[] = "未知";

    explicit ContactData(std::vector<Person> people = AddressBook().people()) : people_(std::move(people)) {}
    const std::vector<Person>& contactsArray() const { return people_; }

    static std::vector<Phone> getPhoneNumberAndPhoneLabelArray(const Person& person);
    /// That one of the person's numbers alone; empty when there is none at the index.
    static std::vector<Phone> getPhoneNumberAndPhoneLabelArrayFromABRecodID(const Person& person,
                                                                            size_t index);
    /// The digits alone.
    static std::string getPhoneNumberFromDic(const std::string& stored);
    /// The name of a standard label; any other stays.
    static std::string getPhoneLabelFromDic(const std::string& stored);
    /// Whether the text begins so, in any case.
    static bool searchResult(const std::string& text, const std::string& searchText);
    /// Makes it the person's only number, the main one.
    static void addPhone(Person& person, const std::string& number);

    const Person* byNameToGetContact(const std::string& name) const;
    const Person* byPhoneNumberAndLabelToGetContact(const std::string& number,
                                                    const std::string& label) const;
    const Person* byPhoneNumberAndNameToGetContact(const std::string& name, const std::string& number) const;
    /// None unless the label is the unknown one.
    const Person* byPhoneNumberlToGetContact(const std::string& number, const std::string& label) const;
    /// Only the first number of each person counts.
    std::optional<Phone> hasContactsExistInAddressBookByPhone(const std::string& number) const;
    std::string getContactsNameByPhoneNumberAndLabel(const std::string& number,
                                                     const std::string& label) const;
    /// What the address book says today of a number noted earlier: its digits, or its label's name. None when
    /// the person is gone, empty when the number is.
    std::optional<std::string> equalContactByAddressBookContacts(const Phone& noted, bool wantsNumber,
                                                                 bool byNameFirst) const;

  private:
    template <class Condition>
    const Person* first(Condition fits) const;

    std::vector<Person> people_;
};
