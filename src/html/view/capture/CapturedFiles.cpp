#include "html/view/capture/CapturedFiles.h"

#include "conn/DeviceActions.h"
#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Images.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/Camera.h"
#include "platform/media/PhotoAlbum.h"
#include "view/window/Window.h"

namespace {

constexpr int LongestSide = 8192;  // pixels; a page may ask for any number
constexpr int ToastSeconds = 3;

bool tellNoCamera() {
    Utils::showAlertTexts(AlertPlain, "common.tip", "config.camera");
    return false;
}

bool writeAt(const std::string& path, const std::function<bool(const char* file)>& encode) {
    const std::string file = Utils::allowedPath(path, true);
    const bool isWritten =
        !file.empty() && NSFileManager::createFolder(file.substr(0, file.rfind('/'))) && encode(file.c_str());
    if (!isWritten) CapturedFiles::tellNotSaved();
    return isWritten;
}

}  // namespace

void CapturedFiles::keepFor(const HtmlPage* page, const std::string& path) {
    if (const JRef<Window*> app = page ? page->appWindow() : nullptr) app->capturedFiles.insert(path);
}

std::shared_ptr<UIImage> CapturedFiles::scaledToWidth(const std::shared_ptr<UIImage>& picture, int width) {
    if (!picture || width <= 0) return picture;
    const double widest = LongestSide * std::min(1.0, picture->size().width / picture->size().height);
    return Utils::imageZoom(picture, std::clamp(int(widest), 1, width), 0);
}

std::string CapturedFiles::deviceMark() {
    std::string mark = cText(Global::getGlobal()->getIMSI());
    mark.erase(0, mark.size() - std::min(mark.size(), DeviceMarkLength));
    std::ranges::replace(mark, '/', '_');  // another program may have set it
    return mark;
}

std::string CapturedFiles::freePath(const std::string& path) {
    const size_t dot = std::min(path.rfind('.'), path.size());
    std::string free = path;
    for (int number = 2; NSFileManager::fileExistsAtPath(free); ++number)
        free = path.substr(0, dot) + "_" + std::to_string(number) + path.substr(dot);
    return free;
}

bool CapturedFiles::write(const std::shared_ptr<UIImage>& picture, const std::string& path, float quality) {
    if (path.ends_with(".png")) return writePng(picture, path);
    return writeAt(path,
                   [&](const char* file) { return Graphics::UIImageToFileByJPEG(picture, file, quality); });
}

bool CapturedFiles::writePng(const std::shared_ptr<UIImage>& picture, const std::string& path) {
    return writeAt(path, [&](const char* file) { return Graphics::UIImageToFileByPNG(picture, file); });
}

void CapturedFiles::tellNotSaved() {
    Utils::showToast(ResMng::getResVal("capture.notsaved"), ToastSeconds);
}

void CapturedFiles::copyToAlbum(const std::shared_ptr<UIImage>& picture, const JRef<String*>& appId,
                                const std::string& file) {
    if (picture && Utils::isDeviceAccessDo(AccessAlbum, appId) && !PhotoAlbum::add(*picture, file))
        Utils::showToast(ResMng::getResVal("capture.notinalbum"), ToastSeconds);
}

bool CapturedFiles::mayUseCamera(const JRef<String*>& appId) {
    return Utils::isDeviceAccessDo(AccessCamera, appId) || tellNoCamera();
}

bool CapturedFiles::canUseCamera(const JRef<String*>& appId) {
    return Camera::isAvailable() ? mayUseCamera(appId) : tellNoCamera();
}
