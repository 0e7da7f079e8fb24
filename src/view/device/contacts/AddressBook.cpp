#include "view/device/contacts/AddressBook.h"

#include <algorithm>

#include "os/base/Texts.h"
#include "os/crypto/Base64.h"
#include "os/crypto/SecretStore.h"
#include "os/db/ClientDatabases.h"
#include "os/utils/Paths.h"
#include "os/utils/PrivateFolder.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/NSNotificationCenter.h"

namespace {

enum EntryKind { Phone = 0, Email = 1 };

constexpr const char* Schema[] = {
    "create table if not exists people (id integer primary key autoincrement, first text, last text, "
    "company text, address text, birthday text)",
    "create table if not exists entries (person integer, kind integer, label text, value text)",
    "create index if not exists entries_of_person on entries (person)",
    "create index if not exists people_by_name on people (lower(last || first))",
    "create index if not exists entries_by_value on entries (replace(value, '-', ''))",
    "create table if not exists groups (id integer primary key autoincrement, name text)",
    "create table if not exists members (groupid integer, person integer, primary key (groupid, person))",
    "create index if not exists members_by_person on members (person)",
    "create trigger if not exists group_goes after delete on groups begin "
    "delete from members where groupid = old.id; end",
    "create trigger if not exists person_goes after delete on people begin "
    "delete from entries where person = old.id; delete from members where person = old.id; end"};

struct Columns {
    JRef<ArrayList*> row;
    std::string text(int column) const { return textOf(row->at<Object*>(column)); }
    int number(int column) const { return std::atoi(text(column).c_str()); }
};

template <class Use>
void forRows(const JRef<ArrayList*>& rows, Use use) {
    for (int i = 0; i < rows->length() - 1; ++i) use(Columns{rows->at<ArrayList*>(i)});
}

template <class Record>
Record* withId(std::vector<Record>& sorted, int id) {
    const auto found = std::ranges::lower_bound(sorted, id, {}, &Record::id);
    return found != sorted.end() && found->id == id ? &*found : nullptr;
}

/// By the first byte of its UTF-8: the scripts of East Asia begin at U+3000.
bool isEastAsian(const std::string& name) {
    return static_cast<unsigned char>(name.front()) >= 0xE3;
}

/// An older client kept it among the pages' databases. Only the key tells it from one that a page put there.
/// False while it can't come: a new book in its place would hide it for good.
bool fetchOlderBook(const JRef<String*>& key) {
    const std::string older = Utils::rootPath() + "/data/db/system_addressbook.db";
    if (!DataBase().openOwnFile(older, false, key)) return true;
    NSFileManager::createFolder(Utils::privateFolder());
    return NSFileManager::moveItem(older, AddressBook::path());
}

/// A book that is damaged, or whose key has gone, is set aside for an empty one.
bool openSound(DataBase& book, const JRef<String*>& key) {
    static std::string lookedThrough;  // once in a run, as it takes a while
    const std::string path = AddressBook::path();
    const bool isOpen = book.openOwnFile(path, true, key);
    if (isOpen && lookedThrough == path && NSFileManager::fileSize(path).value_or(0) > 0) return true;
    lookedThrough = path;
    if (!ClientDatabases::isDamaged(book, path)) return isOpen;
    book.close();
    DamagedFiles::setAside(path, "damaged.contacts");
    return book.openOwnFile(path, true, key);
}

}  // namespace

std::string Person::name() const {
    if (firstName.empty() && lastName.empty()) return company;
    if (firstName.empty() || lastName.empty() || isEastAsian(lastName)) return lastName + firstName;
    return firstName + " " + lastName;
}

bool Person::setBirthday(const std::string& text) {
    NSDateFormatter formatter("yyyy-MM-dd");
    formatter.setTimeZone("GMT");
    const auto date = formatter.dateFromString(text);
    if (!date) return false;
    formatter.setDateFormat("y-M-d");
    birthday = formatter.stringFromDate(*date);
    return true;
}

std::string AddressBook::path() {
    return Utils::privateFolder() + "/addressbook.db";
}

AddressBook::AddressBook() {
    // The folder keeps pages from changing it; the key keeps a copy of the whole storage from telling.
    const JRef<String*> key = newString(Base64::encode(SecretStore::key("address book key")));
    if (isEmpty(key)) return;
    if (NSFileManager::isMissing(path()) && !fetchOlderBook(key)) return;
    if (!openSound(*store_, key)) {
        store_->close();
        return;
    }
    // The last ones of two releases. SQLite may take the first table back when a later one fails.
    if (store_->execScalar(newString("select count(*) = 2 from sqlite_master where name in "
                                     "('members_by_person', 'person_goes')")))
        return;
    store_->beginTransaction();
    for (const char* statement : Schema) store_->executeUpdate(statement);
    store_->commitTransaction();
}

// ---- People

std::vector<Person> AddressBook::people() {
    std::vector<Person> all;
    forEachPerson([&all](Person& person) { all.push_back(std::move(person)); });
    return all;
}

void AddressBook::forEachPerson(const std::function<void(Person&)>& visit) {
    // The rows of a query take many times the memory of their texts; small batches use the same over again.
    constexpr int BatchSize = 100;
    for (int next = 0;;) {
        std::vector<Person> batch = peopleFrom(next, BatchSize);
        if (batch.empty()) return;
        next = batch.back().id + 1;
        for (Person& person : batch) visit(person);
    }
}

std::optional<Person> AddressBook::person(int id) {
    const std::vector<Person> found = peopleFrom(id, 1);
    return found.empty() || found.front().id != id ? std::nullopt : std::optional(found.front());
}

std::vector<int> AddressBook::idsOf(const char* query, const std::string& text) {
    std::vector<int> ids;
    forRows(store_->executeQuery(query, {text}), [&](const Columns& row) { ids.push_back(row.number(0)); });
    return ids;
}

std::vector<int> AddressBook::idsOfName(const std::string& name) {
    return idsOf("select id from people where lower(last || first) = lower(?) order by id", name);
}

std::vector<int> AddressBook::idsOfPhone(const std::string& number) {
    return idsOf(
        "select person from entries where replace(value, '-', '') = replace(?, '-', '') and kind = 0 "
        "order by person",
        number);
}

std::vector<Person> AddressBook::peopleFrom(int firstId, int count) {
    std::vector<Person> all;
    forRows(store_->executeQuery("select id, first, last, company, address, birthday from people "
                                 "where id >= ? order by id limit ?",
                                 {firstId, count}),
            [&](const Columns& row) {
                all.push_back(
                    {row.number(0), row.text(1), row.text(2), row.text(3), row.text(4), row.text(5), {}, {}});
            });
    if (all.empty()) return all;
    const JRef<ArrayList*> entries = store_->executeQuery(
        "select person, kind, label, value from entries where person between ? and ? order by person, rowid",
        {firstId, all.back().id});
    if (entries->isEmpty()) return {};  // who is changed and saved would lose his numbers
    forRows(entries, [&](const Columns& row) {
        if (Person* owner = withId(all, row.number(0)))
            (row.number(1) == Phone ? owner->phones : owner->emails).push_back({row.text(2), row.text(3)});
    });
    return all;
}

bool AddressBook::save(Person& person) {
    if (!store_->beginTransaction()) return false;
    int id = 0;
    if (!write(person, id) || !store_->commitTransaction()) {
        store_->executeUpdate("rollback");
        return false;
    }
    person.id = id;
    NSNotificationCenter::defaultCenter().postSoon(AddressBookChanged);
    return true;
}

bool AddressBook::write(const Person& person, int& id) {
    if (!store_->executeUpdate("insert or replace into people values (?, ?, ?, ?, ?, ?)",
                               {person.id ? SqlValue(person.id) : SqlValue(nullptr), person.firstName,
                                person.lastName, person.company, person.address, person.birthday}))
        return false;
    id = newestId();
    const auto writeEntries = [&](int kind, const std::vector<LabelledValue>& entries) {
        return std::ranges::all_of(entries, [&](const LabelledValue& entry) {
            return entry.value.empty() || store_->executeUpdate("insert into entries values (?, ?, ?, ?)",
                                                                {id, kind, entry.label, entry.value});
        });
    };
    return store_->executeUpdate("delete from entries where person = ?", {id}) &&
           writeEntries(Phone, person.phones) && writeEntries(Email, person.emails);
}

bool AddressBook::removePerson(int id) {
    NSNotificationCenter::defaultCenter().postSoon(AddressBookChanged);
    return store_->executeUpdate("delete from people where id = ?", {id});
}

int AddressBook::newestId() {
    int id = 0;
    forRows(store_->executeQuery("select last_insert_rowid()"),
            [&](const Columns& row) { id = row.number(0); });
    return id;
}

// ---- Groups

std::vector<ContactGroup> AddressBook::groups() {
    std::vector<ContactGroup> all;
    forRows(store_->executeQuery("select id, name from groups order by id"), [&](const Columns& row) {
        all.push_back({row.number(0), row.text(1), {}});
    });
    forRows(store_->executeQuery("select groupid, person from members order by groupid, person"),
            [&](const Columns& row) {
                if (ContactGroup* group = withId(all, row.number(0))) group->members.push_back(row.number(1));
            });
    return all;
}

std::optional<ContactGroup> AddressBook::groupOf(int person) {
    std::optional<ContactGroup> last;
    forRows(store_->executeQuery("select id, name from groups join members on groupid = id where person = ? "
                                 "order by id desc limit 1",
                                 {person}),
            [&](const Columns& row) {
                last = {row.number(0), row.text(1), {}};
            });
    return last;
}

int AddressBook::addGroup(const std::string& name) {
    return store_->executeUpdate("insert into groups (name) values (?)", {name}) ? newestId() : 0;
}

bool AddressBook::renameGroup(int id, const std::string& name) {
    return store_->executeUpdate("update groups set name = ? where id = ?", {name, id});
}

bool AddressBook::removeGroup(int id) {
    return store_->executeUpdate("delete from groups where id = ?", {id});
}

bool AddressBook::addMember(int group, int person) {
    return store_->executeUpdate(
        "insert or ignore into members select groups.id, people.id "
        "from groups, people where groups.id = ? and people.id = ?",
        {group, person});
}

bool AddressBook::removeMember(int group, int person) {
    return store_->executeUpdate("delete from members where groupid = ? and person = ?", {group, person});
}
