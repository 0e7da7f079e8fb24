#include "view/download/DownLoadManager.h"

#include <map>

#include "conn/Http.h"
#include "conn/PartialDownload.h"
#include "conn/ReceivedFile.h"
#include "os/db/DataBase.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSNotificationCenter.h"
#include "view/cache/DatabaseManager.h"

namespace {

constexpr int LastNumber = 30000;
constexpr char DownloadFolder[] = "/data/download";

JRef<DownLoadManager*> instance;

long sizeOf(const std::string& path) {
    return long(NSFileManager::fileSize(path).value_or(0));
}

void takeKey(DownLoadInfo& task, const JRef<String*>& key) {
    LinkerHashMap values;
    task.key = key;
    task.url = RequestFields::readKeyOfDownload(key, values)->toByteStream();
}

}  // namespace

DownLoadManager* DownLoadManager::getInstance() {
    if (!instance) {
        instance = new DownLoadManager();
        instance->loadData();
    }
    return instance.get();
}

void DownLoadManager::releaseInstance() {
    instance = nullptr;
}

DownLoadManager::DownLoadManager() {
    loadDataBaseData();
    checkCacheDirectory();
}

void DownLoadManager::checkCacheDirectory() {
    for (const char* folder : {"/data/downloadcache/normal", "/data/downloadcache/app", "/data/openedcache"})
        NSFileManager::createFolder(Utils::rootPath() + folder);
}

int DownLoadManager::getId() {
    const int number = nextNumber_;
    nextNumber_ = number == LastNumber ? 0 : number + 1;
    return number;
}

// ---- Lists

void DownLoadManager::loadDataBaseData() {
    downloading_.clear();
    const JRef<ArrayList*> stored = getDatabase()->executeQuery(newString("select * from download"));
    if (stored->isEmpty()) return;  // it can't be read, and may name all parts
    const JRef<ArrayList*> rows = getAllDownloadCacheData(stored);
    if (rows->isEmpty()) {
        // Parts that no row names can't go on, unless they are still being written.
        for (const char* below : {"/data/downloadcache/normal/", "/data/downloadcache/app/"}) {
            const std::string folder = Utils::rootPath() + below;
            for (const std::string& name :
                 NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>()))
                if (!Http::getInstance()->isWriting(folder + name)) NSFileManager::removeItem(folder + name);
        }
        return;
    }
    for (int i = 0; i < rows->length(); ++i) {
        const DownLoadDataInfo& row = *rows->at<DownLoadDataInfo*>(i);
        const JRef<DownLoadInfo*> task = new DownLoadInfo();
        task->number = getId();
        const bool isUserDownload = !row.downloadType->equals(DownloadType::FileToOpen) &&
                                    !row.downloadType->equals(DownloadType::AppPackage);
        if (!isUserDownload || !Utils::isFileExist(row.path)) continue;
        const JRef<String*> key = RequestFields::unsealKeyOfDownload(row.url);
        if (!key) continue;  // the form goes on with it when it is sent again
        takeKey(*task, key);
        task->state = DownloadInterrupted;
        task->hasCachedPart = true;
        task->name = Utils::getFileShortName(row.fileName);
        task->path = row.path;
        task->totalSize = row.totalSize;
        task->currentSize = sizeOf(row.path->str());  // the row may be older, if the client was killed
        task->id = row.id;
        task->appId = row.appId;
        downloading_.addElement(task);
    }
}

void DownLoadManager::loadData() {
    // Lists and scripts go on naming what they know by its number.
    std::map<std::string, JRef<DownLoadInfo*>> known;
    for (int i = 0; i < downloaded_.length(); ++i)
        known[downloaded_.at<DownLoadInfo*>(i)->path->str()] = downloaded_.at<DownLoadInfo*>(i);
    downloaded_.clear();
    const std::string folder = Utils::rootPath() + DownloadFolder + "/";
    std::vector<std::pair<NSDate, std::string>> files;
    for (const std::string& name :
         NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>()))
        if (!name.starts_with('.') && !DataBase::isLog(folder + name))
            files.emplace_back(NSFileManager::modificationDate(folder + name).value_or(NSDate()), name);
    std::stable_sort(files.begin(), files.end(),
                     [](const auto& one, const auto& other) { return one.first < other.first; });
    for (const auto& [date, name] : files) {
        JRef<DownLoadInfo*>& file = known[folder + name];
        if (!file) {
            file = new DownLoadInfo();
            file->state = DownloadFinished;
            file->name = newString(name);
            file->path = newString(folder + name);
            file->number = getId();
        }
        file->totalSize = file->currentSize = sizeOf(folder + name);
        downloaded_.addElement(file);
    }
}

JRef<DownLoadInfo*> DownLoadManager::findDownloading(const JRef<String*>& id) const {
    for (int i = 0; i < downloading_.length(); ++i) {
        auto* task = downloading_.at<DownLoadInfo*>(i);
        if (task->id->equalsIgnoreCase(id)) return task;
    }
    return nullptr;
}

// ---- Files and rows

JRef<String*> DownLoadManager::getUUidString(const JRef<String*>& key, const char* type) {
    return Utils::md5(newString(std::string(cText(key)) + type))->toString();
}

JRef<String*> DownLoadManager::getCacheFilePath(const JRef<String*>& key, const char* type) {
    const std::string name = Utils::md5(key)->toString()->str(), kind = type;
    const std::string folder = Utils::rootPath() + "/data/";
    if (kind == DownloadType::File) return newString(folder + "downloadcache/normal/" + name + ".data");
    if (kind == DownloadType::AppPackage) return newString(folder + "downloadcache/app/" + name + ".zip");
    if (kind == DownloadType::FileToOpen) return newString(folder + "openedcache/" + name + ".data");
    return nullptr;
}

JRef<DownLoadDataInfo*> DownLoadManager::getCacheFile(const JRef<String*>& id, bool useFileLength) {
    const JRef<ArrayList*> rows =
        getDatabase()->executeQuery(newString("select * from download where uuid = ?;"), {id});
    if (rows->length() < 2) return nullptr;  // the last row names the columns
    const JRef<DownLoadDataInfo*> found = downloadOf(rows->at<ArrayList*>(0));
    if (isEmpty(found->path) || !Utils::isFileExist(found->path)) {
        deleteRecord(CacheTableDownload, id);
        return nullptr;
    }
    const long size = sizeOf(found->path->str());
    if (!useFileLength && size != found->downloadedSize) upDateDownLoadTable(id, size, found->totalSize);
    found->downloadedSize = size;
    return found;
}

void DownLoadManager::deleteData(const JRef<String*>& id) {
    const JRef<ArrayList*> rows = getAllTableData(CacheTableDownload);
    for (int i = 0; i < rows->length(); ++i) {
        const DownLoadDataInfo& row = *rows->at<DownLoadDataInfo*>(i);
        // A script's download may have begun the file anew.
        if (!row.id->equalsIgnoreCase(id) || Http::getInstance()->isWriting(row.path->str())) continue;
        Utils::deleteFile(row.path->c_str());
        Utils::deleteFile((row.path->str() + PartialDownload::VersionEnding).c_str());
    }
    deleteRecord(CacheTableDownload, id);
}

// ---- A download's life

JRef<DownLoadInfo*> DownLoadManager::downLoadNewFile(const JRef<String*>& fileName,
                                                     const JRef<String*>& key) {
    if (isEmpty(key)) return nullptr;
    currentTabName_ = newString("downloading");
    const JRef<String*> id = getUUidString(key, DownloadType::File);
    if (const JRef<DownLoadInfo*> known = findDownloading(id)) {
        if (known->hasCachedPart && known->currentSize == 0) known->currentSize = sizeOf(known->path->str());
        return known;
    }
    const JRef<DownLoadInfo*> task = new DownLoadInfo();
    const std::string wanted = Utils::rootPath() + DownloadFolder + "/" + cText(fileName);
    task->name = Utils::getFileShortName(Utils::getFileName(newString(wanted)));
    task->number = getId();
    if (const JRef<DownLoadDataInfo*> part = getCacheFile(id, false)) {
        task->path = part->path;
        task->currentSize = part->downloadedSize;
        task->totalSize = part->totalSize;
        task->hasCachedPart = true;
    } else {
        task->path = getCacheFilePath(key, DownloadType::File);
    }
    takeKey(*task, key);
    task->id = id;
    downloading_.addElement(task);
    return task;
}

JRef<DownLoadInfo*> DownLoadManager::setDownLoadStates(const JRef<String*>& id, long size) {
    const JRef<DownLoadInfo*> task = findDownloading(id);
    if (!task) return nullptr;
    task->state = DownloadInterrupted;
    task->hasCachedPart = true;
    task->currentSize = size;
    task->isActive = false;
    return task;
}

void DownLoadManager::downloadComplete(const JRef<String*>& id, const std::string& file) {
    if (const JRef<DownLoadInfo*> task = findDownloading(id)) {
        downloading_.remove(task);
        task->state = DownloadFinished;
        task->isActive = false;
        task->number = getId();
        task->path = newString(file);  // it may have got another name than was planned
        task->name = newString(file.substr(file.rfind('/') + 1));
        downloaded_.addElement(task);  // the same record: scripts follow it
    }
    getCacheFile(id, false);  // forgets the part, which has left its place
    loadData();
    reloadPage();
}

void DownLoadManager::continueInBackground() {
    for (int i = 0; i < downloading_.length(); ++i) {
        const DownLoadInfo& task = *downloading_.at<DownLoadInfo*>(i);
        const JRef<HttpReqInfo*> request =
            task.isActive ? Http::getInstance()->getInfoByRequestID(task.number) : nullptr;
        if (request) request->background = true;
    }
}

void DownLoadManager::clearAllUnfinishedTask() {
    for (int i = 0; i < downloading_.length(); ++i) {
        DownLoadInfo& task = *downloading_.at<DownLoadInfo*>(i);
        if (task.isActive || Utils::isFileExist(task.path)) continue;
        task.currentSize = 0;
        task.hasCachedPart = false;
    }
    reloadPage();
}

void DownLoadManager::showOpenFileDownLoading(const JRef<HttpReqInfo*>& request,
                                              const JRef<HttpResponseProgressInfo*>& progress) {
    const JRef<String*> id = getUUidString(request->downloadKey, DownloadType::FileToOpen);
    const JRef<DownLoadDataInfo*> part = request->isResume ? getCacheFile(id, false) : nullptr;
    if (part && part->totalSize > 0) progress->totalSize = part->totalSize;
    request->postProgressMsgToNcView(progress);
    if (progress->totalSize != progress->currentSize) return;
    if (const JRef<DownLoadInfo*> task = findDownloading(id)) {
        if (task->hasCachedPart) deleteData(id);
        downloading_.remove(task);
    }
}

void Utils::clearDownload() {
    const std::string folder = rootPath() + DownloadFolder + "/";
    for (const std::string& name :
         NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>()))
        NSFileManager::removeItem(folder + name);
    DownLoadManager::getInstance()->loadData();
    NSNotificationCenter::defaultCenter().postSoon(ReceivedFile::ByScript);
}
