#include "view/device/contacts/VcardManager.h"

#include <algorithm>

#include "conn/DeviceActions.h"
#include "os/base/Texts.h"
#include "os/utils/Text.h"

namespace {

int recordId(const std::string& text) {
    return Utils::parseToInt(newString(text), -1);
}

bool isMember(const ContactGroup& group, const Person& person) {
    return std::ranges::binary_search(group.members, person.id);
}

JRef<GroupInfo*> infoOf(const ContactGroup& group) {
    const JRef<GroupInfo*> info = new GroupInfo;
    info->id = std::to_string(group.id);
    info->name = group.name;
    return info;
}

template <class Entry>
std::vector<JRef<Entry*>> entriesOf(const std::vector<LabelledValue>& values,
                                    void (Entry::*setType)(const std::string&)) {
    std::vector<JRef<Entry*>> entries;
    for (const LabelledValue& stored : values) {
        Entry* entry = entries.emplace_back(new Entry).get();
        entry->value = stored.value;
        (entry->*setType)(stored.label);
    }
    return entries;
}

JRef<VcardInfo*> recordOf(const Person& person, const std::optional<ContactGroup>& group) {
    const JRef<VcardInfo*> record = new VcardInfo;
    record->id = record->readFrom = std::to_string(person.id);
    record->firstName = person.firstName;
    record->lastName = person.lastName;
    record->company = person.company;
    record->address = person.address;
    record->birthday = person.birthday;
    record->phones = entriesOf(person.phones, &PhoneInfo::setPhoneInfoType);
    record->emails = entriesOf(person.emails, &EmailInfo::setEmailInfoType);
    if (group) record->group = infoOf(*group);
    return record;
}

void take(std::string& stored, const std::optional<std::string>& given) {
    if (given) stored = *given;
}

template <class Entry>
void take(std::vector<LabelledValue>& stored, const std::vector<JRef<Entry*>>& given) {
    if (!given.empty()) stored.clear();
    for (const JRef<Entry*>& entry : given) stored.push_back({entry->label(), entry->value});
}

}  // namespace

bool VcardManager::canAccessVcard() {
    if (!book_ && Utils::isDeviceAccessDo(AccessContacts, appId_)) book_.emplace();
    return book_.has_value();
}

// ---- Contacts

std::string VcardManager::store(Person person, const VcardInfo& record, const std::string& groupId) {
    take(person.firstName, record.firstName);
    take(person.lastName, record.lastName);
    take(person.address, record.address);
    take(person.company, record.company);
    take(person.phones, record.phones);
    take(person.emails, record.emails);
    if (record.birthday == "")
        person.birthday.clear();
    else if (record.birthday)
        person.setBirthday(*record.birthday);
    if (!book_->save(person)) return {};
    const std::string id = std::to_string(person.id);
    addVcardToGroup(id, groupId);
    return id;
}

std::string VcardManager::addVcard(const VcardInfo& record, const std::string& groupId) {
    return canAccessVcard() ? store({}, record, groupId) : "";
}

std::string VcardManager::setVcard(const std::string& id, const VcardInfo& record) {
    if (!canAccessVcard()) return {};
    const std::optional<Person> known = book_->person(recordId(id));
    if (!known && hasFailed()) return {};
    return store(known.value_or(Person()), record, record.group ? record.group->id : "");
}

bool VcardManager::removeVcard(const std::string& id) {
    return canAccessVcard() && book_->removePerson(recordId(id));
}

JRef<VcardInfo*> VcardManager::getVcard(const std::string& id) {
    const auto person = canAccessVcard() ? book_->person(recordId(id)) : std::nullopt;
    return person ? recordOf(*person, book_->groupOf(person->id)) : nullptr;
}

VcardManager::Vcards VcardManager::recordsOf(const std::vector<int>& people) {
    Vcards records;
    for (const int id : people)
        if (const auto person = book_->person(id)) records.push_back(recordOf(*person, book_->groupOf(id)));
    return records;
}

VcardManager::Vcards VcardManager::getVcardsByGroupId(const std::string& groupId) {
    if (!canAccessVcard()) return {};
    const std::vector<ContactGroup> groups = book_->groups();
    const bool isAll = groupId.empty();
    const auto wanted = std::ranges::find(groups, recordId(groupId), &ContactGroup::id);
    // A letter to a group that is no more goes to nobody, and so does one to a group's name.
    if (!isAll && wanted == groups.end()) return {};
    Vcards records;
    book_->forEachPerson([&](const Person& person) {
        if (!isAll && !isMember(*wanted, person)) return;
        const auto last = std::find_if(groups.rbegin(), groups.rend(),
                                       [&](const ContactGroup& group) { return isMember(group, person); });
        records.push_back(recordOf(person, last == groups.rend() ? std::nullopt : std::optional(*last)));
    });
    return records;
}

VcardManager::Vcards VcardManager::getVcardsByName(const std::string& name) {
    return canAccessVcard() ? recordsOf(book_->idsOfName(name)) : Vcards();
}

VcardManager::Vcards VcardManager::getVcardsByPhone(const std::string& number) {
    return canAccessVcard() ? recordsOf(book_->idsOfPhone(number)) : Vcards();
}

// ---- Groups

std::string VcardManager::addGroup(const std::string& name) {
    const int id = canAccessVcard() ? book_->addGroup(name) : 0;
    return id ? std::to_string(id) : "";
}

std::vector<JRef<GroupInfo*>> VcardManager::getGroups() {
    std::vector<JRef<GroupInfo*>> infos;
    if (canAccessVcard())
        for (const ContactGroup& group : book_->groups()) infos.push_back(infoOf(group));
    return infos;
}

bool VcardManager::removeGroupById(const std::string& groupId) {
    return canAccessVcard() && book_->removeGroup(recordId(groupId));
}

bool VcardManager::removeGroupByName(const std::string& name) {
    for (const JRef<GroupInfo*>& group : getGroups())
        if (group->name == name) return removeGroupById(group->id);
    return false;
}

bool VcardManager::updateGroupName(const std::string& groupId, const std::string& name) {
    return canAccessVcard() && book_->renameGroup(recordId(groupId), name);
}

bool VcardManager::addVcardToGroup(const std::string& id, const std::string& groupId) {
    return recordId(groupId) >= 1 && canAccessVcard() && book_->addMember(recordId(groupId), recordId(id));
}

bool VcardManager::removeVcardFromGroup(const std::string& id, const std::string& groupId) {
    return canAccessVcard() && book_->removeMember(recordId(groupId), recordId(id));
}
