#include "view/screens/RecordVideoDelegate.h"

#include "event/ViewEvents.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/capture/camera/CameraSource.h"
#include "html/view/core/View.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

void RecordVideoDelegate::didFinishPickingMedia(View* source, int type, const std::string& clip) {
    const auto* wishes = dynamic_cast<const CameraSource*>(source);
    std::string path;
    const auto keep = [&] {
        path = Utils::allowedPath(wishes->moviePath(), true);
        return !path.empty() && NSFileManager::createFolder(path.substr(0, path.rfind('/'))) &&
               NSFileManager::putInPlace(clip, path);
    };
    const bool isKept = wishes && (keep() || keep());  // a disk may fail once
    NSFileManager::removeItem(clip);
    if (!wishes) return;
    if (!isKept) CapturedFiles::tellNotSaved();

    PickerImageEvent event;
    event.pickerType = type;
    event.filePath = newString(isKept ? path : "");
    source->handleEvent(event);
}
