// The address book as one app sees it. The user is asked at the app's first use; an app that was refused
// finds nothing, and each of its changes fails. Ids are decimal texts, and one that names nothing is no
// failure.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "view/device/contacts/AddressBook.h"
#include "view/device/contacts/VcardInfo.h"

class VcardManager {
  public:
    using Vcards = std::vector<JRef<VcardInfo*>>;

    explicit VcardManager(const JRef<String*>& appId) : appId_(appId) {}
    bool canAccessVcard();
    /// Whether what was looked for last may be there all the same.
    bool hasFailed() const { return book_ && book_->hasFailed(); }

    /// The new id; empty on failure. The group may be none.
    std::string addVcard(const VcardInfo& record, const std::string& groupId);
    /// What the record doesn't hold stays as it is stored. An unknown contact is added. Answers as addVcard.
    std::string setVcard(const std::string& id, const VcardInfo& record);
    bool removeVcard(const std::string& id);
    JRef<VcardInfo*> getVcard(const std::string& id);
    /// All contacts without an id, none when there is no such group.
    Vcards getVcardsByGroupId(const std::string& groupId);
    /// The family name with the given name right behind it, in any case.
    Vcards getVcardsByName(const std::string& name);
    /// Dashes don't count. A contact is listed once for each of its numbers that fits.
    Vcards getVcardsByPhone(const std::string& number);

    /// The new id; empty on failure.
    std::string addGroup(const std::string& name);
    std::vector<JRef<GroupInfo*>> getGroups();
    bool removeGroupById(const std::string& groupId);
    /// The first of that name; false when there is none.
    bool removeGroupByName(const std::string& name);
    bool updateGroupName(const std::string& groupId, const std::string& name);
    /// False for a group id that can't be one.
    bool addVcardToGroup(const std::string& id, const std::string& groupId);
    bool removeVcardFromGroup(const std::string& id, const std::string& groupId);

  private:
    std::string store(Person person, const VcardInfo& record, const std::string& groupId);
    Vcards recordsOf(const std::vector<int>& people);

    JRef<String*> appId_;
    std::optional<AddressBook> book_;  // open once access is granted
};
