#include "html/view/capture/camera/CameraWindow.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/capture/CapturedFiles.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "view/screens/DeviceScreens.h"

CameraWindow::CameraWindow(HtmlPage* page)
    : View(nullptr), page_(page), appId_(page ? page->appId : nullptr) {}

JRef<String*> CameraWindow::getQuality() const {
    constexpr const char* names[] = {"high", "normal", "low"};
    return newString(names[quality]);
}

void CameraWindow::setPath(const JRef<String*>& link) {
    const std::string named = cText(Utils::getAbsolutionPathByappid(link, appId_));
    captureFolder = named.starts_with('/') ? Utils::allowedPath(named, true) : "";
    if (!captureFolder.empty() && !NSFileManager::createFolder(captureFolder)) captureFolder.clear();
}

void CameraWindow::startCamera() {
    const JRef<View*> kept = this;
    const JRef<HtmlPage*> page = page_.get();
    captureFolder = temporaryFolder();
    if (CapturedFiles::mayUseCamera(appId_))
        return Utils::startPickerImageFromCamera(this, page.get(), mode, quality);
    isSuccess_ = false;
    onCallback.call();
}

int CameraWindow::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventPickerImage) return 0;
    const auto& picked = static_cast<PickerImageEvent&>(event);
    const std::string path = keep(picked, appId_);
    isSuccess_ = !path.empty();
    value = newString(path);  // not the last one's, if it couldn't be written
    if (isSuccess_) {
        captureFolder = picked.image ? captureFolder + "/" : path;
        CapturedFiles::keepFor(page_.get(), path);
    }
    onCallback.call();
    return 1;
}
