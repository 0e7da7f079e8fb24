#include "os/files/FileInformation.h"

#include <sys/stat.h>

#include <cstdio>

#include "os/files/FileBatch.h"
#include "os/utils/Paths.h"
#include "platform/device/FolderLock.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSRegularExpression.h"

namespace {

/// Where an operation may write; empty when it may not.
std::string writableTarget(const JRef<String*>& to) {
    return isEmpty(to) ? std::string() : Utils::allowedPath(Utils::getFilePath(to)->str(), true);
}

bool isFolderAt(const std::string& path) {
    return NSFileManager::isFolder(path);
}
std::string nameOf(const std::string& path) {
    return path.substr(path.rfind('/') + 1);
}

/// Folders that hold the settings and what all apps have stored. Whoever removes one has an empty name behind
/// it: "sys:data/" + name.
bool isForAll(const std::string& path) {
    const std::string root = Utils::rootPath();
    return path == root + "/data" || path == root + "/data/sys" || path == root + "/data/db" ||
           path == root + "/apps";
}

}  // namespace

FileInformation::FileInformation(const char* path, bool isFolderPath)
    : FileInformation(newString(path), isFolderPath) {}

FileInformation::FileInformation(const JRef<String*>& path, bool isFolderPath) : isFolder_(isFolderPath) {
    std::string resolved =
        isEmpty(path) ? std::string() : Utils::allowedPath(Utils::getFilePath(path)->str());
    while (resolved.size() > 1 && resolved.back() == '/') resolved.pop_back();
    path_ = newString(resolved);
}

bool FileInformation::isWritable() const {
    return !isForAll(path_->str()) && !Utils::allowedPath(path_->str(), true).empty();
}

JRef<String*> FileInformation::getShortFilename() const {
    if (path_->lastIndexOf('/') < 1) return path_;
    const std::string name = nameOf(path_->str());
    return newString(exists() ? name : name.substr(0, name.find('?')));  // "a.png?v=2", but not "What? 1.txt"
}

JRef<String*> FileInformation::getFileDir() const {
    const int slash = path_->lastIndexOf('/');
    return slash < 1 ? path_ : path_->substring(0, slash);
}

JRef<String*> FileInformation::getParent() const {
    return path_->lastIndexOf('/') < 1 ? newString("/") : getFileDir();
}

JRef<FileInformation*> FileInformation::getParentFile() const {
    return new FileInformation(getParent(), true);
}

bool FileInformation::exists() const {
    return NSFileManager::fileExistsAtPath(path_->str());
}

long FileInformation::length() const {
    struct stat status;
    return stat(path_->c_str(), &status) == 0 ? status.st_size : 0;
}

bool FileInformation::isFolder(const JRef<String*>& path) const {
    return path && isFolderAt(path->str());
}

JRef<String*> FileInformation::getCreateTime() const {
    const auto date = NSFileManager::creationDate(path_->str());
    return newString(date ? NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(*date) : std::string());
}

DateTime FileInformation::getModefiedDate() const {
    const auto date = NSFileManager::modificationDate(path_->str());
    if (!date) return {};
    const NSDateComponents c = NSCalendar().components(*date);
    return {c.year, c.month, c.day, c.hour, c.minute, c.second};
}

bool FileInformation::Mkdir() {
    return isWritable() && mkdir(path_->c_str(), 0755) == 0;
}

bool FileInformation::mkdirs() {
    const std::string folder = isFolder_ ? path_->str() : getParent()->str();
    const bool isRoot = folder == Utils::rootPath();
    if (isFolderAt(folder) || (!isRoot && Utils::allowedPath(folder, true).empty())) return false;
    return NSFileManager::createFolder(folder);
}

bool FileInformation::createFile() {
    if (exists() || !isWritable()) return false;
    mkdirs();
    FILE* file = fopen(path_->c_str(), "wb");
    if (!file) return false;
    const bool isText = path_->endsWith(".txt") || path_->endsWith(".TXT");
    const bool written = !isText || fputs("\xEF\xBB\xBF", file) >= 0;
    return fclose(file) == 0 && written;
}

bool FileInformation::deleteFile() {
    const FolderLock held(FolderLock::ToWrite);
    if (!exists() || !isWritable()) return false;
    return (isFolder_ || !isFolderAt(path_->str())) && NSFileManager::removeItem(path_->str());
}

bool FileInformation::deleteFolder() {
    return isWritable() && NSFileManager::removeItem(path_->str());
}

bool FileInformation::renameTo(const JRef<String*>& to) {
    const std::string target = writableTarget(to);
    if (isFolder_ || target.empty() || !isWritable() || !exists()) return false;
    if (target != path_->str() && !NSFileManager::takeName(path_->str(), target)) return false;
    path_ = newString(target);
    return true;
}

bool FileInformation::copyTo(const JRef<String*>& to, bool) {
    FileBatch alone;
    return copyWith(alone, to) && alone.putInPlace();
}

bool FileInformation::copyWith(FileBatch& batch, const JRef<String*>& to) {
    const std::string target = writableTarget(to);
    if (isFolder_ || target.empty() || !exists() || isFolderAt(path_->str())) return false;
    return target == path_->str() || batch.copy(path_->str(), target);
}

bool FileInformation::moveTo(const JRef<String*>& to) {
    const std::string target = writableTarget(to);
    if (isFolder_ || target.empty() || !isWritable() || !exists()) return false;
    if (target == path_->str()) return true;
    const FolderLock held(FolderLock::ToWrite);
    // Between two disks only a copy works.
    return NSFileManager::takeName(path_->str(), target) || (copyTo(to) && deleteFile());
}

bool FileInformation::copyDirectoryTo(const JRef<String*>& to, bool move) {
    const std::string target = writableTarget(to);
    if (target.empty() || !exists()) return false;
    if (!move) return NSFileManager::copyItem(path_->str(), target);
    return isWritable() && NSFileManager::moveItem(path_->str(), target);
}

bool FileInformation::loopCopyFilesWhileIsFolder(const JRef<String*>& entry, const JRef<String*>& to,
                                                 FileBatch& batch) {
    if (isFolder(entry)) return FileInformation(to, true).Mkdir();
    FileInformation(to, false).mkdirs();
    return FileInformation(entry, false).copyWith(batch, to);
}

JRef<String*> FileInformation::getCopyToFilePath(const JRef<String*>& sourceRoot,
                                                 const JRef<String*>& targetFolder,
                                                 const JRef<String*>& entry) {
    if (!isFolder(targetFolder) || !entry || !sourceRoot || !entry->startsWith(sourceRoot)) {
        return String::nullString();
    }
    const std::string rest = entry->str().substr(sourceRoot->str().size());
    const bool hasSlash = targetFolder->endsWith("/") || rest.starts_with('/');
    return newString(targetFolder->str() + (hasSlash ? "" : "/") + rest);
}

bool FileInformation::list(const std::string& folder, ArrayList& into, bool recursive) const {
    const auto names = NSFileManager::contentsOfFolder(folder);
    if (!names) return false;
    bool isWhole = true;
    for (const std::string& name : *names) {
        if (name.starts_with('.') || NSFileManager::isHalf(name)) continue;
        const std::string path = folder + "/" + name;
        into.addElement(newString(path));
        struct stat status;  // links to folders are listed but not entered: they may lead in a circle
        if (!recursive) continue;
        const bool isKnown = lstat(path.c_str(), &status) == 0;
        isWhole = isKnown && (!S_ISDIR(status.st_mode) || list(path, into, true)) && isWhole;
    }
    return isWhole;
}

bool FileInformation::listPathsIncludeFolderAndFile(ArrayList& into, bool recursive) {
    return isFolderAt(path_->str()) && list(path_->str(), into, recursive);
}

bool FileInformation::listPath(const JRef<String*>& pattern, ArrayList& into, bool recursive) {
    listPathsIncludeFolderAndFile(into, recursive);
    if (into.isEmpty()) return false;
    if (isEmpty(pattern) || *pattern == "*" || *pattern == "*.*") return true;
    const auto expression = NSRegularExpression::create(pattern->str());
    ArrayList kept;
    for (int i = 0; i < into.length(); ++i) {
        const JRef<Object*> path = into.elementAt(i);
        if (expression && expression->firstMatch(nameOf(into.at<String*>(i)->str()))) kept.addElement(path);
    }
    into = kept;
    return true;
}

bool FileInformation::listFiles(const char* pattern, ArrayList& into, bool recursive) {
    if (!listPath(newString(pattern ? pattern : ""), into, recursive)) return false;
    for (int i = 0; i < into.length(); ++i) {
        const JRef<String*> path = into.at<String*>(i);
        into.setElementAt(new FileInformation(path, isFolder(path)), i);
    }
    return true;
}
