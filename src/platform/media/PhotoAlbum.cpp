#include "platform/media/PhotoAlbum.h"

#include <QStandardPaths>
#include <algorithm>
#include <filesystem>

#include "platform/base/Ascii.h"
#include "platform/device/Headless.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSDate.h"

namespace {

constexpr int Levels = 2;
std::string chosenFolder;

/// By its name: opening thousands of files would keep the user waiting.
bool isPicture(const std::filesystem::path& file) {
    std::string extension = file.extension();
    std::ranges::transform(extension, extension.begin(), toLower);
    constexpr std::string_view known[] = {".jpg", ".jpeg", ".png", ".gif", ".bmp"};
    return std::ranges::find(known, extension) != std::end(known);
}

}  // namespace

void PhotoAlbum::setFolder(const std::string& folder) {
    chosenFolder = folder;
}

std::vector<std::string> PhotoAlbum::photos() {
    namespace fs = std::filesystem;
    std::vector<std::pair<fs::file_time_type, std::string>> found;
    std::error_code error, ignored;
    fs::recursive_directory_iterator entry(folder(), fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::end(entry); entry.increment(error)) {
        const bool isHidden = entry->path().filename().native().starts_with('.');
        if (isHidden || entry.depth() >= Levels) entry.disable_recursion_pending();
        if (!isHidden && isPicture(entry->path()) && entry->is_regular_file(ignored))
            found.emplace_back(entry->last_write_time(ignored), entry->path());
    }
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
    NSData bytes = isPicture(file) ? NSFileManager::readFile(file) : NSData();
    const std::string extension = bytes ? std::filesystem::path(file).extension() : ".jpg";
    if (!bytes) bytes = picture.jpegData(1);
    const std::string start =
        folder() + "/IMG_" + NSDateFormatter("yyyyMMdd_HHmmss").stringFromDate(NSDate::date());
    std::string path = start + extension;
    for (int number = 2; NSFileManager::fileExistsAtPath(path); ++number)
        path = start + "_" + std::to_string(number) + extension;
    return bytes && NSFileManager::createFolder(folder()) && NSFileManager::writeFile(path, bytes.view());
}
