#include "view/device/contacts/VcardInfo.h"

#include <algorithm>
#include <span>

#include "view/device/contacts/AddressBook.h"

namespace {

using namespace ContactLabel;

// In the order of the types.
constexpr const char* PhoneLabels[] = {Main, Home, Mobile, Work, WorkFax, HomeFax, Pager, Other};
constexpr const char* EmailLabels[] = {Main, Home, Work, Other};

int typeOf(std::span<const char* const> labels, const std::string& label, int otherwise) {
    const auto found = std::find(labels.begin(), labels.end(), label);
    return found == labels.end() ? otherwise : int(found - labels.begin());
}

template <class Entry>
Entry* firstOfType(const std::vector<JRef<Entry*>>& entries, int type) {
    for (const JRef<Entry*>& entry : entries)
        if (entry->type == type) return entry.get();
    return nullptr;
}

/// The first one of its type makes room, and isn't written to: another contact may have it, too.
template <class Entry>
void merge(std::vector<JRef<Entry*>>& entries, const JRef<Entry*>& entry) {
    // The address book may hold several of one type. Read and written back, all stay.
    if (std::find(entries.begin(), entries.end(), entry) != entries.end()) return;
    const auto known = std::find_if(entries.begin(), entries.end(),
                                    [&entry](const JRef<Entry*>& one) { return one->type == entry->type; });
    if (known == entries.end())
        entries.push_back(entry);
    else
        *known = entry;
}

template <class Entry>
JRef<Entry*> newEntry(int type, const std::string& value) {
    const JRef<Entry*> entry = new Entry;
    entry->type = type;
    entry->value = value;
    return entry;
}

}  // namespace

void PhoneInfo::setPhoneInfoType(const std::string& text) {
    type = typeOf(PhoneLabels, text, type);
}

const char* PhoneInfo::label() const {
    return type >= PhoneMain && type < PhoneOther ? PhoneLabels[type] : Other;
}

void EmailInfo::setEmailInfoType(const std::string& text) {
    type = typeOf(EmailLabels, text, type);
}

const char* EmailInfo::label() const {
    if (type == EmailMain || type == EmailHome) return Home;
    return type == EmailWork ? Work : Other;
}

std::string VcardInfo::getPhoneByType(int type) const {
    const PhoneInfo* entry = firstOfType(phones, type);
    return entry ? entry->value : "";
}

std::string VcardInfo::getEmailByType(int type) const {
    const EmailInfo* entry = firstOfType(emails, type);
    return entry ? entry->value : "";
}

void VcardInfo::setPhoneByType(const JRef<PhoneInfo*>& entry) {
    merge(phones, entry);
}

void VcardInfo::setEmailByType(const JRef<EmailInfo*>& entry) {
    merge(emails, entry);
}

void VcardInfo::setPhoneByType(int type, const std::string& number) {
    merge(phones, newEntry<PhoneInfo>(type, number));
}

void VcardInfo::setEmailByType(int type, const std::string& mailAddress) {
    merge(emails, newEntry<EmailInfo>(type, mailAddress));
}
