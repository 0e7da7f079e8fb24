#include "platform/media/PhotoAlbum.h"

#include <QStandardPaths>
#include <algorithm>
#include <filesystem>

#include "platform/device/Headless.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSDate.h"
#include "platform/media/PictureFile.h"

namespace {

constexpr int Levels = 4;  // many programs sort by year, month and day
std::string chosenFolder;

using Found = std::vector<std::pair<std::filesystem::file_time_type, std::string>>;

/// A folder that can't be read, such as that of a telephone which isn't connected any more, hides no other.
void findPhotos(const std::filesystem::path& folder, int levels, Found& found) {
    std::error_code error, ignored;
    std::filesystem::directory_iterator entry(folder, error);
    for (; !error && entry != end(entry); entry.increment(error)) {
        if (entry->path().filename().native().starts_with('.')) continue;
        if (PictureFile::isPictureName(entry->path()) && entry->is_regular_file(ignored))
            found.emplace_back(entry->last_write_time(ignored), entry->path());
        else if (levels > 0 && entry->is_directory(ignored) && !entry->is_symlink(ignored))
            findPhotos(entry->path(), levels - 1, found);
    }
}

}  // namespace

void PhotoAlbum::setFolder(const std::string& folder) {
    chosenFolder = folder;
}

std::vector<std::string> PhotoAlbum::photos() {
    Found found;
    findPhotos(folder(), Levels, found);
    std::ranges::sort(found, std::greater());
    std::vector<std::string> paths;
    for (auto& [time, path] : found) paths.push_back(std::move(path));
    return paths;
}

std::string PhotoAlbum::folder() {
    if (!chosenFolder.empty()) return chosenFolder;
    if (isHeadless()) return NSFileManager::documentsFolder() + "/Album";
    return QStandardPaths::writableLocation(QStandardPaths::PicturesLocation).toStdString();
}

bool PhotoAlbum::add(const UIImage& picture, const std::string& file) {
    NSData bytes = PictureFile::isPictureName(file) ? NSFileManager::readFile(file) : NSData();
    const std::string extension = bytes ? std::filesystem::path(file).extension() : ".jpg";
    if (!bytes) bytes = picture.jpegData(1);
    const std::string start =
        folder() + "/IMG_" + NSDateFormatter("yyyyMMdd_HHmmss").stringFromDate(NSDate::date());
    std::string path = start + extension;
    for (int number = 2; NSFileManager::fileExistsAtPath(path); ++number)
        path = start + "_" + std::to_string(number) + extension;
    return bytes && NSFileManager::createFolder(folder()) && NSFileManager::writeFile(path, bytes.view());
}
