#include "platform/services/Composers.h"

#include <algorithm>
#include <cstdlib>

#include "platform/device/NSFileManager.h"

static std::string filesFolder;

void MFMailComposeViewController::setFilesFolder(const std::string& folder) {
    filesFolder = folder;
}

bool MFMailComposeViewController::canSendMail() {
    return OtherPrograms::shared().canOpen(*NSURL::URLWithString("mailto:"));
}

bool MFMailComposeViewController::addAttachmentData(const NSData& data, const std::string& /*mimeType*/,
                                                    const std::string& fileName) {
    // The mail program reads it whenever the user sends the draft.
    std::string folder =
        (filesFolder.empty() ? NSFileManager::temporaryFolder() : filesFolder) + "/mail-XXXXXX";
    NSFileManager::createFolder(filesFolder);
    if (!mkdtemp(folder.data())) return false;
    std::string name = fileName;
    std::ranges::replace(name, '/', '_');
    std::ranges::replace(name, ',', '_');  // some mail programs take it for the end of the path
    const std::string file = folder + "/" + name;
    if (!NSFileManager::writeFile(file, data.view())) return false;
    mail_.files.push_back(file);
    return true;
}

void MFMailComposeViewController::viewDidAppear(bool animated) {
    UIViewController::viewDidAppear(animated);
    const bool handedOver = OtherPrograms::shared().composeMail(mail_);
    if (finished_) finished_(handedOver ? ComposeResult::Saved : ComposeResult::Failed);
}

bool MFMessageComposeViewController::canSendText() {
    return OtherPrograms::shared().canSendTexts();
}

void MFMessageComposeViewController::viewDidAppear(bool animated) {
    UIViewController::viewDidAppear(animated);
    const bool sent = OtherPrograms::shared().sendText(recipients_, body_);
    if (finished_) finished_(sent ? ComposeResult::Sent : ComposeResult::Failed);
}
