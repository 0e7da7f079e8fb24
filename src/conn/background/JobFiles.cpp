#include "conn/background/JobFiles.h"

#include <filesystem>
#include <fstream>

#include "os/files/TakenFile.h"
#include "os/utils/Paths.h"
#include "os/utils/PrivateFolder.h"
#include "platform/device/NSFileManager.h"

namespace {

std::string allFolders() {
    return Utils::privateFolder() + "/jobs";
}

std::string folderOf(int requestId) {
    return allFolders() + "/" + std::to_string(requestId);
}

std::string parametersFile(int requestId) {
    return folderOf(requestId) + "/parameters";
}

/// Lies there if an app of the demo centre has made the job.
std::string demoMark(int requestId) {
    return folderOf(requestId) + "/demo";
}

/// Calls use with the field and the path of its own file, which has the first one's name: the user reads it
/// when the file is missing.
template <class Use>
void forEachFile(const BackgroundTaskItem& job, Use use) {
    for (int i = 0; i < job.dataList->length(); ++i) {
        DirectFormSubmitInfo& field = *job.dataList->at<DirectFormSubmitInfo*>(i);
        if (field.type != DirectFormSubmitInfo::File || isEmpty(field.value)) continue;
        const std::string path = field.value->str();
        use(field,
            folderOf(job.requestId) + "/" + std::to_string(i) + "/" + path.substr(path.rfind('/') + 1));
    }
}

/// Where a named file lies now. A path that was noted earlier may name a storage root that has been moved
/// since.
std::string present(const std::string& path) {
    const std::string root = Utils::rootPath(), name = root.substr(root.rfind('/')) + "/";
    const size_t end = path.rfind(name);
    const std::string allowed = Utils::allowedPath(path);
    if (!allowed.empty() || end == std::string::npos) return allowed;
    return Utils::allowedPath(root + path.substr(end + name.size() - 1));
}

}  // namespace

bool JobFiles::take(BackgroundTaskItem& job, const JRef<String*>& parameters) {
    remove(job.requestId);
    bool isKept =
        NSFileManager::createFolder(folderOf(job.requestId)) &&
        NSFileManager::writeFile(parametersFile(job.requestId), parameters->str(), FileKind::Spare) &&
        (!job.isOfDemo || NSFileManager::writeFile(demoMark(job.requestId), ""));
    forEachFile(job, [&](DirectFormSubmitInfo& field, const std::string& own) {
        const std::string file = present(field.value->str());
        const NSFileManager::Kind kind = NSFileManager::kindOf(file);
        const bool isNone = kind == NSFileManager::Kind::None || kind == NSFileManager::Kind::Folder;
        isKept = isKept && (isNone || Utils::takeFile(file, own));
        field.value = newString(own);
    });
    if (!isKept) remove(job.requestId);
    return isKept;
}

JRef<String*> JobFiles::parametersOf(const BgServiceStatus& job) {
    const NSData own = NSFileManager::readFile(parametersFile(job.requestId));
    // Jobs of earlier releases have none; after a power cut it may be empty.
    return own.length() > 0 ? newString(std::string(own.view())) : job.parameter;
}

void JobFiles::find(BackgroundTaskItem& job) {
    job.isOfDemo = NSFileManager::fileExistsAtPath(demoMark(job.requestId));
    forEachFile(job,
                [](DirectFormSubmitInfo& field, const std::string& own) { field.value = newString(own); });
}

bool JobFiles::areEqual(const BackgroundTaskItem& job, int otherRequestId) {
    const auto hold = [](const std::string& one, const std::string& other) {
        std::error_code failure;
        if (std::filesystem::equivalent(one, other, failure)) return true;
        std::ifstream first(one, std::ios::binary), second(other, std::ios::binary);
        if ((!first && !NSFileManager::isMissing(one)) || (!second && !NSFileManager::isMissing(other)))
            return false;
        using Bytes = std::istreambuf_iterator<char>;
        try {
            return std::equal(Bytes(first), {}, Bytes(second), {});
        } catch (const std::exception&) {
            return false;  // one can't be read
        }
    };
    bool isEqual = true;
    forEachFile(job, [&](DirectFormSubmitInfo&, const std::string& own) {
        const std::string other = folderOf(otherRequestId) + own.substr(folderOf(job.requestId).size());
        // What can't be read counts as different, and the job would go twice: a disk may fail once.
        isEqual = isEqual && (hold(own, other) || hold(own, other));
    });
    return isEqual;
}

void JobFiles::passOn(const BackgroundTaskItem& job, int otherRequestId) {
    NSFileManager::putInPlace(parametersFile(job.requestId), parametersFile(otherRequestId));
}

void JobFiles::remove(int requestId) {
    NSFileManager::removeItem(folderOf(requestId));
}

void JobFiles::removeAllBut(const std::set<int>& requestIds) {
    std::set<std::string> kept;
    for (const int id : requestIds) kept.insert(std::to_string(id));
    for (const std::string& name :
         NSFileManager::contentsOfFolder(allFolders()).value_or(std::vector<std::string>()))
        if (!kept.contains(name)) NSFileManager::removeItem(allFolders() + "/" + name);
}
