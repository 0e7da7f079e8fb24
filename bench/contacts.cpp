// Lists an address book of 5,000 people, each with two numbers, a mail address and a group.
//   first_list_ms   all of them as the records that a script gets
//   list_ms         the middle one of several such runs
#include <cstdio>
#include <cstdlib>

#include "PageBench.h"
#include "conn/DeviceActions.h"
#include "os/base/Texts.h"
#include "platform/device/NSFileManager.h"
#include "view/device/contacts/VcardManager.h"

int main() {
    constexpr size_t Count = 5000;
    constexpr int Runs = 7;
    std::string folder = NSFileManager::temporaryFolder() + "/kest-contacts-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    NSFileManager::setDocumentsFolder(folder);
    Utils::setDeviceAccess(true);

    VcardManager book(newString("bench"));
    const std::string group = book.addGroup("all");
    for (size_t i = 0; i < Count; ++i) {
        const JRef<VcardInfo*> record = new VcardInfo;
        record->lastName = "Person " + std::to_string(i);
        record->setPhoneByType(PhoneMobile, "138-" + std::to_string(i));
        record->setPhoneByType(PhoneWork, "555-" + std::to_string(i));
        record->setEmailByType(EmailWork, std::to_string(i) + "@example.com");
        book.addVcard(*record, group);
    }
    size_t listed = 0;
    std::vector<double> times;
    for (int run = 0; run < Runs; ++run)
        times.push_back(millisecondsOf([&] { listed = book.getVcardsByGroupId("").size(); }));
    std::printf("{\"people\":%zu,\"first_list_ms\":%.1f,\"list_ms\":%.1f}\n", listed, times[0],
                middle(times));
    NSFileManager::removeItem(folder);
    return listed == Count ? 0 : 1;
}
