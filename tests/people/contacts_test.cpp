// The address book, through scripts and through its screens.
#include <dlfcn.h>

#include "Classes/contacts/ContactData.h"
#include "Classes/contacts/ContactSections.h"
#include "os/crypto/Base64.h"
#include "os/crypto/SecretStore.h"
#include "os/utils/Paths.h"
#include "os/zip/vantroZipArchive.h"
#include "people/PeopleClient.h"
#include "platform/device/NSFileManager.h"
#include "support/FullDisk.h"

namespace {

class Contacts : public PeopleClient {
  protected:
    void SetUp() override {
        PeopleClient::SetUp();
        launch();
        feed("permissions", "true");
        script(
            "function card(fields) { return Object.assign(new Vcard(), fields) }"
            "function entry(Class, type, value) { return Object.assign(new Class(), {type, value}) }"
            "function ids(all) { return all.map(one => one.id) }"
            "function entries(all) { return all.map(one => one.type + ':' + one.value) }");
    }
    bool shows(const std::string& text) { return texts().find(text) != std::string::npos; }
};

Person person(const std::string& lastName, std::vector<LabelledValue> phones = {}) {
    Person one;
    one.lastName = lastName;
    one.phones = std::move(phones);
    return one;
}

}  // namespace

TEST_F(Contacts, EntriesMergeByTypeAndComeBackWithTheirStoredLabels) {
    expect({
        {"(c = card({name: 'Ann', surname: \"O'Neil\", mobile: 138, birthday: '1985-03-07'})).phone", ""},
        {"c.phones = [entry(PhoneInfo, 2, 'a'), 5, {}, new EmailInfo, entry(PhoneInfo, '9.7', '1-2')], "
         "entries(c.phones)",
         "2:a,9:1-2"},
        {"c.phones[0].value = '139', c.mobile", "139"},
        {"entry(PhoneInfo, 'abc', '').type", "-1"},
        {"c.emails = [entry(EmailInfo, 0, 'x@y'), entry(EmailInfo, 5, 'z@y'), entry(EmailInfo, 2, '')], "
         "util.addNewVcard(c)",
         "1"},
        {"r = util.getVcard(\"o'neilANN\"), [entries(r.phones), entries(r.emails), r.birthday, r.groupInfo]",
         "2:139,7:1-2,1:x@y,3:z@y,1985-3-7,"},
        {"[util.getVcard(\"AnnO'Neil\"), ids(util.getVcardsByPhone('12')), util.getVcardsByPhone('1 "
         "2').length]",
         ",1,0"},
        {"util.setNewVcard(1, card({company: 'Tea', phone: 5, birthday: 'soon'}))", "1"},
        {"r = util.getNewVcard(1), [r.name, r.company, entries(r.phones), r.email, r.birthday]",
         "Ann,Tea,0:5,x@y,1985-3-7"},
        {"r.name = r.company = r.birthday = '', util.setNewVcard(1, r), util.setNewVcard(1, new Vcard()), "
         "r = util.getNewVcard(1), [r.name, r.company, r.birthday, r.surname, entries(r.phones)]",
         ",,,O'Neil,0:5"},
        {"[util.removeNewVcard(1), util.removeNewVcard(1), util.removeVcard('nobody'), util.setNewVcard(1, "
         "c)]",
         "true,true,true,2"},
        {"[util.addVcard({}), util.setVcard('x', new GroupInfo), util.addNewVcard(null)]", "false,false,"},
    });
}

TEST_F(Contacts, EntriesStayWhenTheyAreWrittenBackOrCopied) {
    expect({
        {"c = card({name: 'Ann', mobile: 138}), "
         "c.emails = [entry(EmailInfo, 0, 'a@x'), entry(EmailInfo, 1, 'b@x')], util.addNewVcard(c)",
         "1"},
        {"c = util.getNewVcard(1), c.emails = c.emails, util.setNewVcard(1, c), "
         "entries(util.getNewVcard(1).emails)",
         "1:a@x,1:b@x"},
        {"d = card({name: 'Bob'}), d.phones = c.phones, d.mobile = 139, [c.mobile, d.mobile]", "138,139"},
    });
}

TEST_F(Contacts, OneWithoutANameIsntTakenForAnother) {
    expect({
        {"util.setVcard('', card({company: 'Taxi', phone: 1})), util.setVcard('', card({company: 'Bank'})), "
         "util.setVcard('', card({company: 'Taxi', phone: 2})), "
         "util.getVcards().map(c => c.company + c.phone)",
         "Taxi2,Bank"},
        {"[util.removeVcard(''), util.getVcards().length]", "true,2"},
        // Nor a mere number; who sends the same ones each day doubles none.
        {"[7, 8, 7, 8].forEach(n => util.setVcard('', card({mobile: n}))), "
         "util.getVcards().map(c => c.company + c.phone + c.mobile)",
         "Taxi2,Bank,7,8"},
        {"c = util.getVcards()[3], c.mobile = 9, util.setVcard('', c), util.getVcards().map(c => c.mobile)",
         ",,7,9"},
        {"[1, 2].forEach(n => util.setVcard('', card({id: 'row 5', company: 'Inn', phone: n}))), "
         "[5, 6].forEach(n => util.setVcard('', card({mobile: n, phone: '', email: ''}))), "
         "util.getVcards().map(c => c.company + c.phone + c.mobile)",
         "Taxi2,Bank,7,9,Inn2,5,6"},
        // Such an id may be another contact's.
        {"util.setVcard('', card({id: util.getVcards()[1].id, company: 'Pub'})), "
         "util.getVcards().map(c => c.company)",
         "Taxi,Bank,,,Inn,,,Pub"},
        // One that has got its name is saved again.
        {"util.addVcard(card({company: 'Inn', phone: 3})), c = util.getVcards()[4], c.name = 'Joe', "
         "util.setVcard('', c), util.setVcard('', c), "
         "util.getVcards().filter(c => c.company == 'Inn').map(c => c.name + c.phone)",
         "Joe2,3,Joe2"},
    });
}

TEST_F(Contacts, OneOfTwoWithTheSameNameIsntTakenForTheOther) {
    expect({
        {"[1, 2].forEach(n => util.addVcard(card({name: 'Li', mobile: n}))), c = "
         "util.getVcardsByName('Li')[1], "
         "c.mobile = 3, util.setVcard('Li', c), util.getVcards().map(c => c.mobile)",
         "1,3"},
        {"util.setVcard('Li', card({name: 'Li', mobile: 4})), util.getVcards().map(c => c.mobile)", "4,3"},
    });
}

TEST_F(Contacts, GroupsHoldContactsAndGoWithoutThem) {
    expect({
        {"[util.addGroup('a'), util.addGroup('b'), util.addGroup('a')]", "1,2,3"},
        {"[util.addNewVcard(card({name: 'x'}), 2), util.addNewVcard(card({name: 'y'}), 2, 0)]", "1,2"},
        {"[1, 2, 9, ''].map(group => ids(util.getVcards(group))).join('|') + '|' + ids(util.getVcards())",
         "|1||1,2|1,2"},
        {"['b', util.getGroups()[1], undefined, null].map(group => util.getVcards(group).length)", "0,0,0,0"},
        {"[util.addVcardToGroup(3, 1), util.addVcardToGroup(0, 1), util.addVcardToGroup(9, 1)]",
         "true,false,true"},
        {"util.setGroupName(3, 'c'), util.getNewVcard(1).groupInfo.name", "c"},
        {"util.removeVcardFromGroup(3, 1), util.getNewVcard(1).groupInfo.name", "b"},
        {"[util.removeGroupByName('B'), util.removeGroupByName('b'), ids(util.getGroups())]",
         "false,true,1,3"},
        {"util.getNewVcard(1).groupInfo", "null"},
    });
}

TEST_F(Contacts, RefusalAndAFailedSaveAreFailures) {
    script("util.addVcard(card({name: 'x'}))");
    const Case failing{
        "[util.addVcard(card({phone: 1})), util.setNewVcard(1, card({name: 'y', phone: 1})), "
        "util.addGroup('g')]",
        "false,,"};
    feed("permissions", "false");
    expect({failing, {"[util.getVcards().length, util.getNewVcard(1), util.removeNewVcard(1)]", "0,,false"}});

    feed("permissions", "true");
    const JRef<DataBase*> store = new DataBase();
    const JRef<String*> key = newString(Base64::encode(SecretStore::key("address book key")));
    ASSERT_TRUE(store->openOwnFile(AddressBook::path(), false, key));
    for (const std::string table : {"entries", "groups"})
        store->executeUpdate(newString("create trigger full_" + table + " before insert on " + table +
                                       " begin select raise(abort, 'full'); end"));
    expect({failing, {"util.getVcards().map(one => one.name)", "x"}});
}

static std::atomic<int> reads{0}, firstFault{0};

extern "C" ssize_t pread64(int file, void* bytes, size_t count, off64_t place) {
    const int number = ++reads - firstFault;
    if (firstFault > 0 && (number == 0 || number == 1)) return errno = EIO, -1;  // one alone is made good
    return reinterpret_cast<ssize_t (*)(int, void*, size_t, off64_t)>(dlsym(RTLD_NEXT, "pread64"))(
        file, bytes, count, place);
}

TEST_F(Contacts, ThatCannotBeReadAreNotTakenForMissing) {
    for (const auto& [change, outcome] : {std::pair("util.setNewVcard(id, card({mobile: 2})) != ''", "2"),
                                          {"util.setVcard('x', card({mobile: 2}))", "2"},
                                          {"util.removeVcard('x')", ""}}) {
        bool hasFailed = true;
        for (int at = 1; hasFailed; ++at) {
            script(
                "util.getVcards().forEach(one => util.removeNewVcard(one.id)); "
                "id = util.addNewVcard(card({name: 'x', mobile: 1}))");
            DataBase::bringAllHome();
            reads = 0;
            firstFault = at;
            const bool isDone = script(change) == "true";
            hasFailed = reads >= at;
            firstFault = 0;
            EXPECT_TRUE(isDone || hasFailed) << change;
            EXPECT_EQ(script("util.getVcards().map(one => one.mobile)"), isDone ? outcome : "1")
                << change << " at " << at;
        }
    }
}

TEST_F(Contacts, AreThereOnAFullDisk) {
    script("util.addVcard(card({name: 'x'}))");
    launch();  // again
    DataBase::bringAllHome();
    const FullDisk full;
    EXPECT_EQ(script("util.getVcards().map(one => one.name)"), "x");
}

TEST_F(Contacts, APageCannotGoRoundTheQuestionByWayOfTheFile) {
    script("util.addVcard(card({name: 'x'}))");
    const std::string root = Utils::rootPath(), packed = root + "/data/packed";
    // Each way is tried on an open folder too, where it must work.
    for (const std::string folder : {".open", ".private"}) {
        const std::string name = folder + "/addressbook.db";
        NSFileManager::removeItem(packed);
        NSFileManager::createFolder(packed + "/" + folder);
        NSFileManager::writeFile(packed + "/" + name, "forged");
        vantroZipArchive zip;
        ASSERT_TRUE(zip.CreateZipFile(packed + ".zip") && zip.addToZip(packed) && zip.CloseZipFile());
        script("folder = 'sys:/data/../" + folder + "'; book = folder + '/addressbook.db'");

        const std::string original(NSFileManager::readFile(AddressBook::path()).view());
        for (const char* way : {"new File(book).deleteFile()", "util.deleteFolder(folder)",
                                "new File('sys:data/packed.zip').copyTo(book)",
                                "util.unZip('sys:data/packed.zip', 'sys:/', () => {})"}) {
            NSFileManager::createFolder(root + "/" + folder);
            NSFileManager::writeFile(root + "/" + name, original);
            script(way);
            settle();
            EXPECT_EQ(NSFileManager::readFile(root + "/" + name).view() == original, folder == ".private")
                << way << " in " << folder;
        }
    }
}

TEST_F(Contacts, AnEmptiedAddressBookIsTold) {
    script("util.addVcard(card({name: 'x'}))");
    NSFileManager::writeFile(AddressBook::path(), "");
    expect({{"[util.getVcards().length, util.addNewVcard(card({name: 'y'}))]", "0,1"}});
    wait();
    EXPECT_TRUE(shows("contacts")) << texts();
}

// A disk that failed as the book was made has left it so.
TEST_F(Contacts, ABookWithoutAllOfItsTablesGetsThem) {
    script("util.addVcard(card({name: 'x'}))");
    DataBase book;
    ASSERT_TRUE(book.openOwnFile(AddressBook::path(), false,
                                 newString(Base64::encode(SecretStore::key("address book key")))) &&
                book.executeUpdate("drop table people"));
    book.close();
    expect({{"[util.addVcard(card({name: 'y'})), util.getVcards().map(one => one.name)]", "true,y"}});
}

TEST_F(Contacts, OnlyItsOwnOlderFileIsTakenOver) {
    script("util.addVcard(card({name: 'x'}))");
    ASSERT_TRUE(
        NSFileManager::moveItem(AddressBook::path(), Utils::rootPath() + "/data/db/system_addressbook.db"));
    const std::string other = Utils::rootPath() + "/data/new.db";
    ASSERT_EQ(symlink(other.c_str(), AddressBook::path().c_str()), 0);  // nothing can be moved there
    expect({{"util.getVcards().length", "0"}});
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(other)) << "an empty book would hide it for good";
    NSFileManager::removeItem(AddressBook::path());
    expect({{"util.getVcards().map(one => one.name)", "x"}});

    NSFileManager::removeItem(AddressBook::path());
    script(
        "forged = new DB(); forged.open('system_addressbook.db');"
        "forged.execute('create table groups (id, name)'); forged.execute('insert into groups values (1, "
        "2)')");
    expect({{"[util.getGroups().length, util.addGroup('g')]", "0,1"}});
}

TEST_F(Contacts, TheListOpensTheTappedOneOfTwoNamesakesAndSavesItsChanges) {
    script("util.openSystemContact(); util.openSystemContact()");
    wait();
    script("[111, 222].forEach(phone => util.addVcard(card({name: 'Ann', phone, company: 'Firm' + phone})))");
    wait();
    tap("222");
    wait();
    EXPECT_TRUE(shows("Firm222"));
    tap("Edit");
    wait();
    tap("Family name");
    command(R"({"do":"type","text":"Lee"})");
    command(R"({"do":"key","name":"Return"})");
    wait();
    EXPECT_TRUE(shows("Ann Lee"));
    for (const char* way : {"Back", "Done"}) {
        tap(way);
        wait();
    }
    EXPECT_TRUE(shows("first page"));
    expect({{"ids(util.getVcardsByName('LeeAnn'))", "2"}});
}

TEST_F(Contacts, TheUserAddsFindsAndDeletesPeople) {
    const auto type = [&](const std::string& text) { command(R"({"do":"type","text":")" + text + "\"}"); };
    const Case annAlone{"util.getVcards().map(one => one.name + one.surname)", "Ann"};
    script("util.addVcard(card({name: 'Ann', mobile: 111})); util.openSystemContact()");
    wait();
    tap("Add");
    tap("Save");
    EXPECT_TRUE(shows("Enter a name or a number."));
    expect({annAlone});
    wait(4000);
    tap("Family name");
    type("Zeng");
    tap("Cancel");
    EXPECT_TRUE(shows("What you have typed will be lost. Leave anyway?"));
    command(R"({"do":"key","name":"Escape"})");
    wait();
    tap("Save");
    EXPECT_TRUE(shows("Ann") && shows("Zeng"));

    tap("Search");
    type("11");
    EXPECT_TRUE(shows("Ann") && !shows("Zeng"));
    tap("Cancel");
    EXPECT_TRUE(shows("Zeng"));

    for (const char* step : {"Edit", "Delete", "No"}) tap(step);
    EXPECT_TRUE(shows("Ann") && shows("Zeng") && !shows("Delete"));
    for (const char* step : {"Edit", "Delete", "Yes"}) tap(step);
    EXPECT_TRUE(shows("Ann") && !shows("Zeng"));
    expect({annAlone});
}

TEST(ContactList, SortsAndFindsByInitialsAndNumbers) {
    const std::vector<Person> people{
        person("曾小明"),     person("单田"), person("李华", {{"", "9"}, {"", "(55) 6"}}),
        person("Ada Lin"),    person("3M"),   person("", {{"", "(01) 2-3"}}),
        person("Özlem Kaya"), person(""),     person("翟志刚"),
        person("覃海洋")};
    const auto names = [](const ContactSection& section) {
        std::string all = section.letter;
        for (const Person* one : section.people) all += " " + listedName(*one);
        return all;
    };
    std::string all;
    for (const ContactSection& section : sectionsByLetter(people)) all += names(section) + "|";
    EXPECT_EQ(all, "A Ada Lin|L 李华|Q 覃海洋|S 单田|Z 曾小明 翟志刚|# 3M 0123 Özlem Kaya|");
    for (const auto& [search, found] : std::map<std::string, std::string>{{"LH", " 李华"},
                                                                          {"zxm", " 曾小明"},
                                                                          {"单", " 单田"},
                                                                          {"556", " 李华"},
                                                                          {"özlem k", " Özlem Kaya"},
                                                                          {"adam", ""},
                                                                          {"小明", ""},
                                                                          {"xm", ""},
                                                                          {"Lin", ""},
                                                                          {"in", ""}})
        EXPECT_EQ(names(peopleMatching(people, search)), found) << search;
}

TEST(ContactList, TellsWhatHasBecomeOfANotedNumber) {
    const ContactData data({person("one", {{"desk", "1-1"}}), person("two", {{"desk", "2"}, {"car", "3"}})});
    const auto today = [&](const ContactData::Phone& noted, bool byNameFirst) {
        return data.equalContactByAddressBookContacts(noted, true, byNameFirst).value_or("gone");
    };
    EXPECT_EQ(today({"one", "7", "desk"}, true), "11");
    EXPECT_EQ(today({"one", "7", "desk"}, false), "gone");
    EXPECT_EQ(today({"", "3", "car"}, false), "3");
    EXPECT_EQ(today({"two", "3", "boat"}, false), "");
    EXPECT_EQ(today({"", "11", ContactData::UnknownLabel}, false), "11");

    EXPECT_EQ(data.getContactsNameByPhoneNumberAndLabel("3", "car"), "two");
    EXPECT_EQ(data.hasContactsExistInAddressBookByPhone("11").value().name, "one");
    EXPECT_FALSE(data.hasContactsExistInAddressBookByPhone("3")) << "only first numbers count";
    const Person& two = data.contactsArray()[1];
    EXPECT_EQ(ContactData::getPhoneNumberAndPhoneLabelArrayFromABRecodID(two, 1).at(0).label, "car");
    EXPECT_TRUE(ContactData::getPhoneNumberAndPhoneLabelArrayFromABRecodID(two, 2).empty());
}

TEST_F(Contacts, ALargeBookIsListedWholeAcrossGapsInItsIds) {
    script("for (var i = 1; i <= 205; i++) util.addNewVcard(card({name: 'n' + i, mobile: i}))");
    expect({
        {"util.removeNewVcard(100), util.removeNewVcard(102), (all = util.getVcards()).length", "203"},
        {"all.every(one => one.mobile == one.id && one.name == 'n' + one.id)", "true"},
        {"ids(all.slice(98, 101))", "99,101,103"},
        {"util.setNewVcard(100, card({name: 'new'}))", "206"},
    });
}
