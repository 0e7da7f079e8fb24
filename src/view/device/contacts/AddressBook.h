// The device's address book: people with labelled numbers and mail addresses, and groups of them. One object
// is one open connection; each change is stored whole or not at all, and answers which.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "os/db/DataBase.h"

/// The labels that the address book knows; any other text is one of the user's own.
namespace ContactLabel {
inline constexpr char Main[] = "_$!<Main>!$_";
inline constexpr char Home[] = "_$!<Home>!$_";
inline constexpr char Mobile[] = "_$!<Mobile>!$_";
inline constexpr char Work[] = "_$!<Work>!$_";
inline constexpr char WorkFax[] = "_$!<WorkFAX>!$_";
inline constexpr char HomeFax[] = "_$!<HomeFAX>!$_";
inline constexpr char Pager[] = "_$!<Pager>!$_";
inline constexpr char Other[] = "_$!<Other>!$_";
}  // namespace ContactLabel

struct LabelledValue {
    std::string label, value;
};

struct Person {
    int id = 0;  // 0 until it is saved; never given twice
    std::string firstName, lastName, company;
    std::string address;   // at work
    std::string birthday;  // "1985-3-7"
    std::vector<LabelledValue> phones, emails;

    /// As people say it: a Chinese name with the family first, others with it last; else the company.
    std::string name() const;
    /// From "yyyy-MM-dd". False, and nothing changed, for a text that is no date.
    bool setBirthday(const std::string& text);
};

struct ContactGroup {
    int id = 0;
    std::string name;
    std::vector<int> members;  // rising
};

/// Posted after people were saved or removed.
inline constexpr const char* AddressBookChanged = "AddressBookChanged";

class AddressBook {
  public:
    AddressBook();
    /// Of its file, which the gate refuses to pages.
    static std::string path();

    /// Whether the last answer is none because the file couldn't be read.
    bool hasFailed() const { return !store_->checkDB() || store_->hasFailed(); }

    /// In the order in which they were added, as are the groups.
    std::vector<Person> people();
    /// The same, without holding all of them at once.
    void forEachPerson(const std::function<void(Person&)>& visit);
    std::optional<Person> person(int id);
    /// Whose family name with the given name right behind it is that text, in any case of the ASCII letters.
    std::vector<int> idsOfName(const std::string& name);
    /// Once for each of their numbers that is that one. Dashes don't count.
    std::vector<int> idsOfPhone(const std::string& number);
    /// A new person gets its id. Entries without a value are left out.
    bool save(Person& person);
    bool removePerson(int id);

    std::vector<ContactGroup> groups();
    /// The last one that holds the person, without its members.
    std::optional<ContactGroup> groupOf(int person);
    /// Its id; 0 when it couldn't be stored.
    int addGroup(const std::string& name);
    bool renameGroup(int id, const std::string& name);
    bool removeGroup(int id);
    /// Does nothing, and is true, unless both exist.
    bool addMember(int group, int person);
    bool removeMember(int group, int person);

  private:
    std::vector<Person> peopleFrom(int firstId, int count);
    bool write(const Person& person, int& id);
    int newestId();
    std::vector<int> idsOf(const char* query, const std::string& text);

    JRef<DataBase*> store_ = new DataBase(DataBase::Soon);
};
