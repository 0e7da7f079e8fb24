// Lists an address book of 5,000 people, each with two numbers, a mail address and a group.
//   list_ms   all of them as the records that a script gets
#include <cstdio>
#include <cstdlib>

#include "conn/DeviceActions.h"
#include "os/base/Texts.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/RunLoop.h"
#include "view/device/contacts/VcardManager.h"

int main() {
    constexpr size_t Count = 5000;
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
    const double start = RunLoop::machineTime();
    const size_t listed = book.getVcardsByGroupId("").size();
    std::printf("list_ms %.1f\n", (RunLoop::machineTime() - start) * 1000);
    NSFileManager::removeItem(folder);
    return listed == Count ? 0 : 1;
}
