#include "os/image/ImageManager.h"

#include <chrono>
#include <filesystem>
#include <set>

#include "os/base/DateTime.h"
#include "os/db/DataBase.h"
#include "os/files/FileInformation.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Dates.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/StoredPaths.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/ShownImage.h"

namespace {

constexpr int MostPictures = 200;
constexpr int64_t SecondsOfDay = 86400;
constexpr std::chrono::seconds TimeToBeDrawn(10);
constexpr uint64_t MostBytesHeld = 1 << 20;
constexpr char AllRows[] = "select * from ImgInfoCacheTab order by uid;";

JRef<String*> cacheFolder() {
    return Utils::getSysFilePath("sys:data/imagecache");
}

/// A picture may be another one for another user.
JRef<String*> keyOf(const JRef<String*>& url, const JRef<String*>& appId) {
    return newString(Origin::ofApp(appId) + " " + cText(url));
}

/// Scripts write one code or signature after the other under the same name, and show each of them.
bool mayBeReplacedSoon(const std::string& file) {
    using std::filesystem::file_time_type;
    std::error_code failure;
    const file_time_type written = std::filesystem::last_write_time(file, failure);
    return !failure && file_time_type::clock::now() - written < TimeToBeDrawn &&
           NSFileManager::fileSize(file).value_or(0) <= MostBytesHeld;
}

/// The records of a query's rows; the last row holds the names of the columns.
JRef<ArrayList*> recordsOf(const JRef<ArrayList*>& rows) {
    JRef<ArrayList*> records = new ArrayList();
    for (int i = 0; i + 1 < rows->length(); ++i) {
        const ArrayList& row = *rows->at<ArrayList*>(i);
        const auto text = [&row](int column) -> JRef<String*> {
            const auto* value = row.at<ByteStream*>(column);
            return value ? value->toString() : JRef<String*>();
        };
        JRef<ImageData*> record = new ImageData();
        record->src = text(1);
        record->cacheFile = Utils::storedPath(text(2), {"data/imagecache"});
        record->updateTime = text(3);
        if (!isEmpty(record->cacheFile)) records->addElement(record);
    }
    return records;
}

}  // namespace

ImageManager::ImageManager() : images_(16) {}
ImageManager::~ImageManager() = default;

ImageManager* ImageManager::getInstance() {
    static ImageManager* const manager =
        new ImageManager;  // pictures may still be let go while the client ends
    return manager;
}

std::shared_ptr<UIImage> ImageManager::CreateImageFromFile(const JRef<String*>& path) {
    if (isEmpty(path)) return nullptr;
    const JRef<String*> file = Utils::withoutQuery(Utils::getFilePath(path));
    const std::string state = NSFileManager::stateOf(file->str());
    if (const int known = FindBySrc(file); known >= 0) {
        auto* shared = images_.at<ImageData*>(known);
        if (shared->fileState == state) {
            ++shared->count;
            return shared->image;
        }
        shared->src = String::nullString();
    }
    const std::string allowed = Utils::allowedPath(file->str());
    const auto image = allowed.empty() ? nullptr : ShownImage::ofFile(allowed, mayBeReplacedSoon(allowed));
    if (!image) return nullptr;
    JRef<ImageData*> shared = new ImageData();
    shared->src = file;
    shared->image = image;
    shared->count = 1;
    shared->fileState = state;
    images_.addElement(shared);
    return image;
}

int ImageManager::FindBySrc(const JRef<String*>& path) const {
    for (int i = 0; !isEmpty(path) && i < images_.length(); ++i) {
        if (images_.at<ImageData*>(i)->src->equals(path)) return i;
    }
    return -1;
}

int ImageManager::FindByUIImage(const UIImage* image) const {
    for (int i = 0; image && i < images_.length(); ++i) {
        if (images_.at<ImageData*>(i)->image.get() == image) return i;
    }
    return -1;
}

void ImageManager::ReleaseImage(const std::shared_ptr<UIImage>& image) {
    const int index = FindByUIImage(image.get());
    if (index >= 0 && --images_.at<ImageData*>(index)->count < 1) images_.removeAt(index);
}

DataBase* ImageManager::database() {
    // A wipe closes the file and another user's documents folder has its own.
    const std::string path = Utils::rootPath();
    if (!database_ || databasePath_ != path || !database_->checkDB()) {
        database_ = new DataBase(DataBase::Soon);
        database_->open(newString("system.db3"), true);
        databasePath_ = path;
    }
    return database_.get();
}

void ImageManager::createTable() {
    if (database()->isTableExit(newString("ImgInfoCacheTab"))) return;
    database()->executeUpdate(
        "create table ImgInfoCacheTab(uid INTEGER primary key autoincrement,url nvarchar(256),"
        "cachefilename nvarchar(256),updatetime numeric(16))");
}

void ImageManager::forget(const JRef<ImageData*>& record) {
    FileInformation(record->cacheFile, false).deleteFile();
    database()->executeUpdate("delete from ImgInfoCacheTab where url = ?;", {record->src});
}

JRef<ImageData*> ImageManager::getImageDataInfo(const JRef<String*>& url, const JRef<String*>& appId) {
    const JRef<ArrayList*> found = recordsOf(
        database()->executeQuery("select * from ImgInfoCacheTab where url = ?;", {keyOf(url, appId)}));
    if (found->isEmpty()) return nullptr;
    const JRef<ImageData*> record = found->at<ImageData*>(0);
    if (Utils::isFileExist(record->cacheFile)) return record;
    forget(record);
    return nullptr;
}

void ImageManager::insertDataBase(const NSData& data, const JRef<String*>& url, const JRef<String*>& appId) {
    if (!data || isEmpty(url) || getImageDataInfo(url, appId)) return;
    const JRef<String*> folder = cacheFolder();
    NSFileManager::createFolder(folder->str());
    const JRef<String*> file =
        newString(folder->str() + "/" + Utils::md5(keyOf(url, appId))->c_str() + ".data");
    if (!Utils::writeTxtFile(file, data)) return;
    // In one: the disk is waited for at the end of each transaction, and pictures come while the user
    // scrolls.
    database()->beginTransaction();
    forgetOldest(MostPictures - 1);
    database()->executeUpdate("insert into ImgInfoCacheTab(url,cachefilename,updatetime) values(?,?,?);",
                              {keyOf(url, appId), file, DateTime::getCurrentTimeSeconds()});
    database()->commitTransaction();
}

void ImageManager::forgetOldest(int kept) {
    const JRef<ArrayList*> records = getAllCacheDatas();
    for (int i = 0; i < records->length() - std::max(kept, 0); ++i) forget(records->at<ImageData*>(i));
}

void ImageManager::deleteDataByCount(int count) {
    database()->beginTransaction();
    forgetOldest(count);
    database()->commitTransaction();
}

void ImageManager::deleteDataByTime(const JRef<String*>& days) {
    const int64_t kept = Utils::daysToKeep(days);
    if (kept < 1) return deleteDataByCount(0);
    const int64_t oldest = DateTime::getCurrentTimeSeconds() - kept * SecondsOfDay;
    const JRef<ArrayList*> records =
        recordsOf(database()->executeQuery("select * from ImgInfoCacheTab where updatetime < ?;", {oldest}));
    if (records->isEmpty()) return;
    database()->beginTransaction();
    for (int i = 0; i < records->length(); ++i) forget(records->at<ImageData*>(i));
    database()->commitTransaction();
}

void ImageManager::checkFiles() {
    deleteDataByTime(Global::getGlobal()->getOaSetInfo()->savecacheDays_);
    FileInformation folder(cacheFolder(), true);
    if (!folder.exists()) {
        folder.mkdirs();
        return;
    }
    const JRef<ArrayList*> rows = database()->executeQuery(AllRows);
    if (rows->isEmpty()) return;  // it can't be read, and may name them all
    std::set<std::string> named;
    const JRef<ArrayList*> records = recordsOf(rows);
    for (int i = 0; i < records->length(); ++i) named.insert(records->at<ImageData*>(i)->cacheFile->str());
    ArrayList files;
    folder.listFiles("", files, false);
    for (int i = 0; i < files.length(); ++i) {
        auto* file = files.at<FileInformation*>(i);
        if (!file->isFolderFlag() && !named.count(file->getPath()->str())) file->deleteFile();
    }
}

JRef<ArrayList*> ImageManager::getAllCacheDatas() {
    return recordsOf(database()->executeQuery(AllRows));
}
