#include "html/view/capture/photos/PhotoCollection.h"

#include <filesystem>

#include "html/view/capture/CapturedFiles.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSURL.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/UIImage.h"
#include "platform/screens/UIViewController.h"
#include "view/cache/PhotoUpLoadDataManager.h"

namespace {

constexpr float JpegQuality = 0;  // small files, for an upload on the move

std::string urlOf(const std::string& albumPath) {
    return NSURL::fileURLWithPath(albumPath).absoluteString();
}

}  // namespace

int PhotoCollection::defaultWidth() {
    const CGSize screen = UIScreen::mainScreen().bounds().size;
    const auto [narrow, wide] = std::minmax(screen.width, screen.height);
    return static_cast<int>(DeviceRecord::current().tablet ? wide : narrow);
}

std::string PhotoCollection::counterText() const {
    return std::to_string(getCurrentImageCount()) + "/" + std::to_string(limit());
}

std::vector<std::string> PhotoCollection::paths() const {
    std::vector<std::string> all;
    for (const PhotoUpLoadImageAttribute& photo : pics) all.push_back(photo.fullPath);
    return all;
}

bool PhotoCollection::hasFromAlbum(const std::string& albumPath) const {
    return std::ranges::find(pics, urlOf(albumPath), &PhotoUpLoadImageAttribute::imageUrlStr) != pics.end();
}

std::string PhotoCollection::getFileName() {
    std::string device = CapturedFiles::deviceMark();
    if (device.size() < CapturedFiles::DeviceMarkLength) device.clear();
    return Utils::getFileNameByCurrentTime(true)->str() + "_" + device + ".jpg";
}

bool PhotoCollection::add(const std::shared_ptr<UIImage>& picture, const std::string& albumPath) {
    const std::string path = CapturedFiles::freePath(Utils::normalizedPath(folderPath + "/") + getFileName());
    const bool isTooWide = picture->size().width > maxWidth;
    if (!CapturedFiles::write(CapturedFiles::scaledToWidth(picture, isTooWide ? maxWidth : 0), path,
                              JpegQuality))
        return false;
    pics.push_back({.fileName = path.substr(path.rfind('/') + 1),
                    .fullPath = path,
                    .fileDescription = {},
                    .imageUrlStr = albumPath.empty() ? "" : urlOf(albumPath),
                    .isSavedToAlbum = !albumPath.empty()});
    return true;
}

void PhotoCollection::remove(int index) {
    const PhotoUpLoadImageAttribute* photo = at(index);
    if (!photo) return;
    if (photo->isSavedToDataBase)
        PhotoUpLoadDataManager::forget(std::filesystem::path(folderPath + "/").parent_path().filename(),
                                       photo->fileName);
    pics.erase(pics.begin() + index);
    UIViewController::addSuddenArrival();  // the same button means the next photo now
}
