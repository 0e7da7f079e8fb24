#include "view/screens/RecordVideoDelegate.h"

#include "event/ViewEvents.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/capture/camera/CameraSource.h"
#include "html/view/core/View.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

namespace {

/// First beside its place, which may lie on another disk: an older movie of that name stays until the new one
/// is whole.
bool moveOver(const std::string& clip, const std::string& path) {
    if (path.empty() || !NSFileManager::createFolder(path.substr(0, path.rfind('/')))) return false;
    const std::string beside = CapturedFiles::freePath(path + ".part");
    if (NSFileManager::moveItem(clip, beside) && NSFileManager::putInPlace(beside, path)) return true;
    NSFileManager::removeItem(beside);
    return false;
}

}  // namespace

void RecordVideoDelegate::didFinishPickingMedia(View* source, int type, const std::string& clip) {
    const auto* wishes = dynamic_cast<const CameraSource*>(source);
    const std::string path = wishes ? Utils::allowedPath(wishes->moviePath(), true) : "";
    const bool isKept = moveOver(clip, path);
    NSFileManager::removeItem(clip);
    if (!wishes) return;
    if (!isKept) CapturedFiles::tellNotSaved();

    PickerImageEvent event;
    event.pickerType = type;
    event.filePath = newString(isKept ? path : "");
    source->handleEvent(event);
}
