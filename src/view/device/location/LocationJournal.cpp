#include "view/device/location/LocationJournal.h"

#include <algorithm>

#include "os/base/Texts.h"
#include "os/utils/Paths.h"
#include "os/utils/StoredPaths.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/PropertyList.h"

using namespace LocationJournal;

namespace {

constexpr size_t MostFiles = 3;
constexpr size_t MostBytes = 1 << 20;

/// By the number of files that are full.
constexpr const char* FullMessages[MostFiles] = {
    "第一个文件空间已满，创建第二个文件开始记录!", "第二个文件空间已满，创建第三个文件开始记录!",
    "第三个文件空间已满，删除第一个文件，在创建一个文件开始记录!"};

std::string indexPath() {
    return folder() + "logfilemng.plist";
}

void writeIndex(const std::vector<std::string>& files) {
    PropertyList index;
    for (size_t i = 0; i < files.size(); ++i) index.set(std::to_string(i + 1), files[i]);
    index.write(indexPath());
}

std::string createLogFileName(const std::vector<std::string>& taken) {
    const NSDateFormatter names("yyyyMMddHHmmss");
    for (NSDate date = NSDate::date();; date = date.dateByAddingTimeInterval(1)) {
        const std::string path = folder() + names.stringFromDate(date) + ".txt";
        if (std::ranges::find(taken, path) == taken.end()) return path;
    }
}

void append(const std::string& file, const std::string& message) {
    NSFileManager::appendToFile(file, timeText(NSDate::date()) + "  " + message + "\n");
}

/// The file that has room for the message.
std::string getLogFilePath(const std::string& message) {
    std::vector<std::string> files = getLogPath();
    const size_t count = files.size();
    if (count > 0 && NSFileManager::fileSize(files.back()).value_or(0) + message.size() <= MostBytes)
        return files.back();
    files.push_back(createLogFileName(files));
    if (count == MostFiles) {
        NSFileManager::removeItem(files.front());
        files.erase(files.begin());
    }
    writeIndex(files);
    if (count > 0) append(files.back(), FullMessages[count - 1]);
    return files.back();
}

}  // namespace

void LocationJournal::recordJournal(const std::string& message) {
    if (NSFileManager::createFolder(folder())) append(getLogFilePath(message), message);
}

std::vector<std::string> LocationJournal::getLogPath() {
    const PropertyList index = PropertyList::readDictionary(indexPath());
    std::vector<std::string> files;
    for (size_t number = 1; number <= MostFiles; ++number) {
        const std::string named = index[std::to_string(number)].text();
        const JRef<String*> path = Utils::storedPath(newString(named), {"data/location"});
        if (!isEmpty(path)) files.push_back(path->str());
    }
    return files;
}

std::string LocationJournal::folder() {
    return Utils::rootPath() + "/data/location/";
}

std::string LocationJournal::timeText(NSDate date) {
    return NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(date);
}
