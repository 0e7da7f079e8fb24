// Fills and lists an address book of 5,000 people, each with two numbers, a mail address and a group.
//   import_ms       adding them, each after a look whether the name is there already
//   import_growth   how many times as long as the first tenth of them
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

    const JRef<String*> app = newString("bench");
    const std::string group = VcardManager(app).addGroup("all");
    const auto add = [&](size_t i) {
        VcardManager book(app);  // scripts open the book anew for each call
        const JRef<VcardInfo*> record = new VcardInfo;
        record->lastName = "Person " + std::to_string(i);
        record->setPhoneByType(PhoneMobile, "138-" + std::to_string(i));
        record->setPhoneByType(PhoneWork, "555-" + std::to_string(i));
        record->setEmailByType(EmailWork, std::to_string(i) + "@example.com");
        if (book.getVcardsByName(*record->lastName).empty()) book.addVcard(*record, group);
    };
    size_t added = 0;
    const auto addUpTo = [&](size_t end) {
        return millisecondsOf([&] {
            while (added < end) add(added++);
        });
    };
    const double tenth = addUpTo(Count / 10), import = tenth + addUpTo(Count);
    VcardManager book(app);
    size_t listed = 0;
    std::vector<double> times;
    for (int run = 0; run < Runs; ++run)
        times.push_back(millisecondsOf([&] { listed = book.getVcardsByGroupId("").size(); }));
    std::printf(
        "{\"people\":%zu,\"import_ms\":%.1f,\"import_growth\":%.1f,\"first_list_ms\":%.1f,\"list_ms\":%.1f}"
        "\n",
        listed, import, import / tenth, times[0], middle(times));
    NSFileManager::removeItem(folder);
    return listed == Count ? 0 : 1;
}
