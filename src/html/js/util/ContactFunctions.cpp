// The functions of "util" for the address book. Where a Vcard is expected, anything else fails the call.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/js/contacts/JSVcardValue.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/util/UtilTables.h"
#include "view/device/contacts/VcardManager.h"
#include "view/screens/DeviceScreens.h"
#include "view/screens/ScreenUtils.h"

namespace {

/// The user may be asked, and the page closed meanwhile: the functions below get the manager, not the page.
template <auto Function>
ScriptValue withBook(HtmlPage& page, ScriptCall& call) {
    VcardManager book(page.appId);
    return Function(book, call);
}

std::string text(ScriptArgument argument) {
    return cText(argument.text());
}

ScriptValue objectOf(const JRef<VcardInfo*>& record) {
    return record ? JSVcardValue::vcardClass_.of(record.get()) : nullptr;
}

ScriptValue arrayOf(const VcardManager::Vcards& records) {
    return JSVcardValue::arrayOf(JSVcardValue::vcardClass_, records);
}

JRef<VcardInfo*> firstNamed(VcardManager& book, ScriptArgument name) {
    const VcardManager::Vcards found = book.getVcardsByName(text(name));
    return found.empty() ? nullptr : found.front();
}

std::string addNewVcard(VcardManager& book, ScriptCall& call) {
    const auto* record = call[0].native<VcardInfo>();
    return record ? book.addVcard(*record, cText(call.text(1, 2))) : "";
}

bool addVcard(VcardManager& book, ScriptCall& call) {
    return !addNewVcard(book, call).empty();
}

/// Whether a script means this one of the contacts that have no name: the others would be lost.
bool isMeant(const VcardInfo& known, const VcardInfo& record) {
    if (!record.readFrom.empty()) return known.id == record.readFrom;
    const std::string company = record.company.value_or("");
    if (known.company.value_or("") != company) return false;
    const auto share = [](const auto& some, const auto& others) {
        const auto value = [](const auto& entry) { return entry->value; };
        return std::ranges::find_first_of(some, others, {}, value, value) != some.end();
    };
    return !company.empty() || share(known.phones, record.phones) || share(known.emails, record.emails);
}

bool setVcard(VcardManager& book, ScriptCall& call) {
    const auto* record = call[1].native<VcardInfo>();
    if (!record) return false;
    const std::string name = text(call[0]);
    VcardManager::Vcards known = book.getVcardsByName(name);
    if (known.empty() && book.hasFailed()) return false;
    if (name.empty())
        std::erase_if(known, [record](const JRef<VcardInfo*>& one) { return !isMeant(*one, *record); });
    if (known.empty()) return !book.addVcard(*record, "").empty();
    const auto own =
        std::ranges::find(known, record->readFrom, [](const JRef<VcardInfo*>& one) { return one->id; });
    return !book.setVcard((own == known.end() ? known.front() : *own)->id, *record).empty();
}

std::string setNewVcard(VcardManager& book, ScriptCall& call) {
    const auto* record = call[1].native<VcardInfo>();
    return record ? book.setVcard(text(call[0]), *record) : "";
}

bool removeVcard(VcardManager& book, ScriptCall& call) {
    const std::string name = text(call[0]);  // an empty one means nobody, not those who have none
    const VcardManager::Vcards known = name.empty() ? VcardManager::Vcards() : book.getVcardsByName(name);
    return known.empty() ? !book.hasFailed() : book.removeVcard(known.front()->id);
}

ScriptValue getVcard(VcardManager& book, ScriptCall& call) {
    return objectOf(firstNamed(book, call[0]));
}

ScriptValue getNewVcard(VcardManager& book, ScriptCall& call) {
    return objectOf(book.getVcard(text(call[0])));
}

ScriptValue getGroups(VcardManager& book, ScriptCall&) {
    return JSVcardValue::arrayOf(JSVcardValue::groupInfoClass_, book.getGroups());
}

bool setGroupName(VcardManager& book, ScriptCall& call) {
    return book.updateGroupName(text(call[0]), text(call[1]));
}

/// For an operation on one text.
template <auto Operation>
auto plain(VcardManager& book, ScriptCall& call) {
    return (book.*Operation)(text(call[0]));
}

template <auto Operation>
ScriptValue listing(VcardManager& book, ScriptCall& call) {
    return arrayOf(plain<Operation>(book, call));
}

/// Who names a group wrongly, or one that isn't there, doesn't mean everybody: the list may be for deleting.
ScriptValue getVcards(VcardManager& book, ScriptCall& call) {
    const std::string group = text(call[0]);
    const bool isMissing = passedCount(call) > 0 && (call[0].isUndefined() || call[0].isNull());
    if (!isMissing && group.find_first_not_of("0123456789") == group.npos)
        return arrayOf(book.getVcardsByGroupId(group));
    noteScriptFault("Nobody is listed: getVcards needs the id of a group" +
                    (isMissing ? "" : ", not \"" + group + "\""));
    return ScriptValue::List();
}

/// Scripts name the group first.
template <auto Operation>
bool membership(VcardManager& book, ScriptCall& call) {
    return (book.*Operation)(text(call[1]), text(call[0]));
}

}  // namespace

UtilTable contactFunctions() {
    return {
        {"addVcard(vcard, groupId?) -> boolean", withBook<addVcard>},
        {"addNewVcard(vcard, groupId?) -> text // the new contact's id", withBook<addNewVcard>},
        {"setVcard(name, vcard) -> boolean // changes the contact of that name, or adds one. The numbers and "
         "mails of vcard take the place of all that are there: begin with the one of getVcard, if there is "
         "one. Of several it is the one that vcard was read from, or the first. A name is the last name and "
         "the first without a blank: 'SmithAnn'",
         withBook<setVcard>},
        {"setNewVcard(id, vcard) -> text // the id, or an empty text. Numbers and mails as with setVcard",
         withBook<setNewVcard>},
        {"removeVcard(name) -> boolean", withBook<removeVcard>},
        {"removeNewVcard(id) -> boolean", withBook<plain<&VcardManager::removeVcard>>},
        {"getVcard(name) -> Vcard or null", withBook<getVcard>},
        {"getNewVcard(id) -> Vcard or null", withBook<getNewVcard>},
        {"getVcards(groupId?) -> Vcard[] // of the group; without an id all", withBook<getVcards>},
        {"getVcardsByName(name) -> Vcard[]", withBook<listing<&VcardManager::getVcardsByName>>},
        {"getVcardsByPhone(number) -> Vcard[] // written with the same blanks",
         withBook<listing<&VcardManager::getVcardsByPhone>>},
        {"addGroup(name) -> text // the group's id", withBook<plain<&VcardManager::addGroup>>},
        {"getGroups() -> GroupInfo[]", withBook<getGroups>},
        {"removeGroupById(id) -> boolean", withBook<plain<&VcardManager::removeGroupById>>},
        {"removeGroupByName(name) -> boolean", withBook<plain<&VcardManager::removeGroupByName>>},
        {"setGroupName(id, name) -> boolean", withBook<setGroupName>},
        {"addVcardToGroup(groupId, vcardId) -> boolean // the ids of addGroup and addNewVcard",
         withBook<membership<&VcardManager::addVcardToGroup>>},
        {"removeVcardFromGroup(groupId, vcardId) -> boolean",
         withBook<membership<&VcardManager::removeVcardFromGroup>>},
        {"openSystemContact() // shows the address book",
         [](HtmlPage& page, ScriptCall&) { Utils::showInFront(&page, Utils::showPeoplePicker); }},
    };
}
