#include "view/screens/documentController.h"

#include <algorithm>

#include "event/Alerts.h"
#include "os/utils/Paths.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSFileManager.h"
#include "platform/screens/UIViewController.h"
#include "platform/services/UIDocumentInteractionController.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/Screens.h"

namespace {

constexpr double HighestAnchor = 600;
constexpr double LowerAnchor = 100;

std::unique_ptr<documentController> theOne;

void tellNoProgram() {
    Utils::showAlertTexts(AlertPlain, "common.tip", "logic.noprogram");
}

/// What came with a message goes with it, and a script's picture at the next start: with all that somebody
/// has filled in there. A web page is only read, and needs the pictures and styles beside it.
bool isPassing(const std::string& file) {
    if (findIgnoringCase(file.substr(file.find_last_of("./")), "htm") != std::string::npos) return false;
    const std::string data = Utils::rootPath() + "/data/";
    return file.starts_with(data + "push/") || file.starts_with(data + "tmp/base64image/");
}

}  // namespace

documentController* documentController::getInstance() {
    if (!theOne) theOne = std::make_unique<documentController>();
    return theOne.get();
}

void documentController::releaseInstance() {
    theOne.reset();
}

bool documentController::openFileByOtherApp(const std::string& path, const CGRect& from,
                                            const std::shared_ptr<UIViewController>& over,
                                            const std::string& otherName) {
    HandedDocuments::keepChanged();
    std::string file = Utils::allowedPath(path);
    if (file.empty() || !NSFileManager::fileExistsAtPath(file) || NSFileManager::isFolder(file)) return false;
    // The other program goes by the name. The file itself keeps its own: caches find it by that.
    const std::string own = file.substr(file.rfind('/') + 1),
                      other = otherName.substr(otherName.find_last_of("/\\") + 1),
                      name = Utils::isSingleName(other) ? other : own;
    if (name != own || isPassing(file)) {
        file = HandedDocuments::copyOf(file, name);
        if (file.empty()) {
            Utils::showAlertTexts(AlertPlain, "common.tip", "logic.noroom");
            return true;  // the user knows
        }
    }
    CGRect anchor = from;
    if (anchor.size.height > HighestAnchor) anchor.size.height = LowerAnchor;
    UIDocumentInteractionController interaction(file);
    interaction.didFindNoProgram = tellNoProgram;
    return interaction.presentOpenInMenuFromRect(anchor, over ? over->view().get() : nullptr, true);
}

void documentController::openFileOrTell(const std::string& path, const CGRect& from,
                                        const std::shared_ptr<UIViewController>& over,
                                        const std::string& otherName) {
    // A large one may come when its reader has left the device.
    Screens::showUnlocked([=] {
        if (openFileByOtherApp(path, from, over, otherName)) return;
        const std::string file = Utils::allowedPath(path);
        if (file.empty() || NSFileManager::fileExistsAtPath(file)) return tellNoProgram();
        Utils::showAlertTexts(AlertPlain, "common.tip", "files.missing");
    });
}

void documentController::addSpecialControllers(const std::shared_ptr<UIViewController>& controller) {
    if (std::ranges::count(specialControllers_, controller) == 0) specialControllers_.push_back(controller);
}

void documentController::removeSpecialController(const std::shared_ptr<UIViewController>& controller) {
    std::erase(specialControllers_, controller);
}

void documentController::onControllerDismiss() {
    for (const auto& controller : std::exchange(specialControllers_, {}))
        controller->dismissViewControllerAnimated(false);
}
