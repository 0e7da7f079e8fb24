#include "view/device/sharing/MailManager.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "event/Alerts.h"
#include "os/base/Texts.h"
#include "os/files/TakenFile.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/services/Composers.h"
#include "platform/views/UIWindow.h"

namespace {

/// What follows the last point in "Invoice No. 5" or "Plan 3.12.2026" is none.
bool hasEnding(const std::string& name) {
    const std::string last = std::filesystem::path(name).extension();
    return last.find(' ') == std::string::npos && std::ranges::any_of(last, isLetter);
}

/// Mail programs take a file's type from its ending, which scripts often name as the type instead.
std::string attachedName(const MailManager::Attachment& file) {
    const std::filesystem::path source(file.path);
    // Scripts often have only the file's path at hand, and give it as the name.
    const std::string last = file.fileName.substr(file.fileName.find_last_of("/:") + 1);
    if (file.fileName.empty() || last == source.filename()) return source.filename();
    const std::string ending = source.extension();
    const bool isWhole = file.fileName.ends_with(ending) || hasEnding(file.fileName);
    return isWhole && file.fileName != source.stem() ? file.fileName : file.fileName + ending;
}

}  // namespace

std::vector<std::string> MailManager::splitRecipients(const std::string& addresses) {
    std::vector<std::string> all;
    std::istringstream parts(addresses);
    for (std::string one; std::getline(parts, one, ';');)
        if (!one.empty()) all.push_back(one);
    return all;
}

void MailManager::displayComposerSheet() const {
    if (!MFMailComposeViewController::canSendMail())
        return std::make_shared<UIAlertView>(
                   "", NSLocalizedString("common.email.noset"), [](int) {}, "OK")
            ->show();
    const auto composer = std::make_shared<MFMailComposeViewController>();
    composer->setSubject(subject);
    composer->setToRecipients(splitRecipients(to));
    composer->setCcRecipients(splitRecipients(cc));
    composer->setBccRecipients(splitRecipients(bcc));
    composer->setMessageBody(body);
    bool isWhole = true;
    for (const Attachment& file : attachmentArray) {
        const auto taken = TakenFile::of(Utils::allowedPath(file.path));
        const NSData bytes = taken ? NSFileManager::readFile(taken->path) : NSData();
        isWhole &= bytes && composer->addAttachmentData(bytes, file.mimeType, attachedName(file));
    }
    if (!isWhole) Utils::showToast(newString(NSLocalizedString("common.email.leftout")), 3);
    composer->setFinished([shown = std::weak_ptr(composer)](ComposeResult result) {
        if (result == ComposeResult::Failed)
            Utils::showAlertTexts(AlertPlain, "common.tip", "common.email.fail");
        if (const auto screen = shown.lock()) screen->dismissViewControllerAnimated(false);
    });
    // The writing happens in another window, so nothing slides in here.
    for (const auto& window : UIApplication::sharedApplication().windows())
        if (const auto root = window->rootViewController())  // an alert's window has none
            return root->topmostPresentedViewController()->presentViewController(composer, false);
}
