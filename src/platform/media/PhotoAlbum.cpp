#include "platform/media/PhotoAlbum.h"

#include <QStandardPaths>

#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSDate.h"
#include "platform/media/QtMedia.h"

std::string PhotoAlbum::folder() {
    if (isHeadless()) return NSFileManager::documentsFolder() + "/Album";
    return QStandardPaths::writableLocation(QStandardPaths::PicturesLocation).toStdString();
}

bool PhotoAlbum::add(const UIImage& picture) {
    const std::string start =
        folder() + "/IMG_" + NSDateFormatter("yyyyMMdd_HHmmss").stringFromDate(NSDate::date());
    std::string path = start + ".png";
    for (int number = 2; NSFileManager::fileExistsAtPath(path); ++number)
        path = start + "_" + std::to_string(number) + ".png";
    const NSData bytes = picture.pngData();
    return bytes && NSFileManager::createFolder(folder()) && NSFileManager::writeFile(path, bytes.view());
}
