// Drops cached files with their rows: what is old when the client starts, and all of it when the user asks.
#include <filesystem>

#include "conn/Http.h"
#include "conn/PartialDownload.h"
#include "conn/request/UploadFile.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/image/ImageManager.h"
#include "os/utils/Dates.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSDate.h"
#include "platform/net/ImageLoader.h"
#include "view/cache/CacheManager.h"
#include "view/cache/DatabaseManager.h"
#include "view/cache/HandWritingDataManager.h"
#include "view/cache/PhotoUpLoadDataManager.h"

namespace {

/// Below the storage root; the last five are made by pages that sign, photograph and send forms.
constexpr const char* Folders[] = {"/data/previewcache/excel",
                                   "/data/previewcache/img",
                                   "/data/previewcache/text",
                                   "/data/previewcache/zip",
                                   "/data/openedcache",
                                   "/data/imagecache",
                                   "/data/tmp",
                                   "/data/downloadcache/app",
                                   "/data/downloadcache/normal",
                                   "/data/handsign",
                                   "/data/camera",
                                   "/data/formsubmit"};

/// What is being written, sent or installed right now would come out damaged.
bool isInUse(const std::string& path) {
    return Http::getInstance()->isWriting(path) || UploadFile::isNeeded(path) ||
           path.find("/data/tmp/install_") != std::string::npos ||
           path.find("/data/tmp/direct_") != std::string::npos ||
           path.find("/data/tmp/unfinished_") != std::string::npos;
}

/// Files that somebody still means to send.
struct Needed {
    std::vector<std::string> valuesOfForms;  // which name them as paths or links, perhaps several
    bool isClientRunning = true;             // before that nothing is in use

    bool has(const std::string& path) const {
        const std::string belowRoot = path.substr(Utils::rootPath().size() + 1);
        const auto names = [&](const std::string& value) {
            return value.find(belowRoot) != std::string::npos;
        };
        return std::ranges::any_of(valuesOfForms, names);
    }
};

enum class Depth { ThisFolder, AllBelow };

/// Removes the files that were last changed more than so many seconds ago, and the folders that this leaves
/// empty. A negative age means all.
void removeFiles(const std::string& folder, Depth depth, double age, const Needed& needed) {
    namespace fs = std::filesystem;
    for (const std::string& name :
         NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>())) {
        const std::string path = folder + "/" + name;
        if (needed.isClientRunning && isInUse(path)) continue;
        // The version of a part is kept for as long as the part.
        const auto part =
            NSFileManager::modificationDate(path.substr(0, path.rfind(PartialDownload::VersionEnding)));
        const auto changed = part ? part : NSFileManager::modificationDate(path);
        const bool isOld = age < 0 || (changed && -changed->timeIntervalSinceNow() > age);
        std::error_code failure;
        const fs::file_type type = fs::symlink_status(path, failure).type();
        if (type == fs::file_type::none) continue;  // the disk doesn't tell
        if (type == fs::file_type::directory) {
            if (depth == Depth::ThisFolder) continue;
            removeFiles(path, depth, age, needed);
            if (isOld) fs::remove(path, failure);  // only an empty one goes
        } else if (isOld && !needed.has(path)) {
            NSFileManager::removeItem(path);
        }
    }
}

}  // namespace

int CacheManager::cacheDays() {
    return Utils::daysToKeep(Global::getGlobal()->getOaSetInfo()->savecacheDays_);
}

bool CacheManager::isStale(const JRef<String*>& time, const NSDateFormatter& formatter) {
    const int days = cacheDays();
    if (days == 0) return true;
    const auto date = formatter.dateFromString(cText(time));
    return date && days * SecondsOfDay < -date->timeIntervalSinceNow();
}

/// The rows of downloads and previews with their files; with a formatter only the old ones.
void CacheManager::cleanRecords(const NSDateFormatter* staleOnly) {
    const auto drop = [&](int table, const JRef<String*>& time, const JRef<String*>& file,
                          const JRef<String*>& id) {
        if (staleOnly && !isStale(time, *staleOnly)) return;
        if (isInUse(file->str())) return;
        if (!isEmpty(file)) Utils::deleteFile(file->c_str());
        if (!isEmpty(id)) deleteRecord(table, id);
    };
    const JRef<ArrayList*> previews = getAllTableData(CacheTablePreview);
    const JRef<ArrayList*> downloads = getAllTableData(CacheTableDownload);
    getDatabase()->beginTransaction();
    for (int i = 0; i < downloads->length(); ++i) {
        const auto& download = *downloads->at<DownLoadDataInfo*>(i);
        drop(CacheTableDownload, download.updateTime, download.path, download.id);
    }
    for (int i = 0; i < previews->length(); ++i) {
        const auto& preview = *previews->at<PreviewDataInfo*>(i);
        drop(CacheTablePreview, preview.updateTime, preview.previewFile, preview.cacheKey->toString());
    }
    getDatabase()->commitTransaction();
}

/// Old values of controls, with the signature or photo that such a value may name.
void CacheManager::cleanPageData() {
    const int days = Global::getPageDataClearDay();
    if (days <= 0) return;
    // What is no time has no age.
    const std::string old = " where julianday(?) - julianday(updatetime) > ?";
    const SqlValues age = {NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(NSDate::date()), days};
    const JRef<ArrayList*> pictures = getDatabase()->executeQuery(
        newString("select type,value from PageDataInfoTab" + old + " and type in ('handsign','camera')"),
        age);
    deleteRows(old, age);
    for (int i = 0; i < pictures->length() - 1; ++i) {
        const auto column = [&](int index) {
            return std::string(cText(DatabaseManager::getValueByIndex(pictures->at<ArrayList*>(i), index)));
        };
        // The value comes from a page, so only the folder of such pictures counts.
        const std::string file = Utils::normalizedPath(column(1));
        if (file.starts_with(Utils::rootPath() + "/data/" + column(0) + "/")) Utils::deleteFile(file.c_str());
    }
}

/// What a client that was killed has taken for rows that it didn't write.
void CacheManager::cleanForgottenFiles() {
    std::set<std::string> old;
    const std::string folder = Utils::rootPath() + "/" + DraftFolder;
    for (const std::string& name :
         NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>())) {
        const auto changed = NSFileManager::modificationDate(folder + "/" + name);
        if (changed && -changed->timeIntervalSinceNow() > cacheDays() * SecondsOfDay) old.insert(name);
    }
    dropFolders(old, "", {});
}

void CacheManager::cleanTemporaryFiles() {
    const Needed needed{.valuesOfForms = {}, .isClientRunning = false};
    removeFiles(Utils::rootPath() + "/data/tmp", Depth::AllBelow, -1, needed);
}

void CacheManager::cleanStaleData() {
    KEST_LOG(LogDebug, "Clean stale data!");
    ImageLoader::cleanDisk();
    const Needed needed{};
    removeFiles(Utils::rootPath() + "/data/downloadcache", Depth::ThisFolder, -1, needed);
    const NSDateFormatter days("yyyy-MM-dd");
    cleanRecords(&days);
    cleanPageData();
    cleanForgottenFiles();
    PhotoUpLoadDataManager::getInstance().clearCacheForDays();
    HandWritingDataManager::getInstance().clearCacheForDays();
    ImageManager::getInstance()->createTable();
    ImageManager::getInstance()->checkFiles();

    for (const std::string folder : Folders) {
        // Recordings lie in folders of their own; those of photos and signatures go with their rows.
        const Depth depth = folder == "/data/tmp" ? Depth::AllBelow : Depth::ThisFolder;
        removeFiles(Utils::rootPath() + folder, depth, cacheDays() * SecondsOfDay, needed);
    }
    // Files of mail drafts, which the user may still send from his mail program, even if nothing is kept.
    const double age = std::max(cacheDays(), 1) * SecondsOfDay;
    removeFiles(Utils::rootPath() + "/data/mailed", Depth::AllBelow, age, needed);
}

void CacheManager::cleanData(const std::vector<std::string>& valuesOfForms) {
    KEST_LOG(LogDebug, "Clean stale data!");
    Origin::renewCaches();
    ImageLoader::clearDisk();
    ImageLoader::clearMemory();
    cleanRecords(nullptr);
    ImageManager::getInstance()->createTable();
    ImageManager::getInstance()->checkFiles();
    const Needed needed{valuesOfForms};
    for (const char* folder : Folders) removeFiles(Utils::rootPath() + folder, Depth::AllBelow, -1, needed);
}
