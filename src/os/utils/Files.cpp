#include "os/utils/Files.h"

#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <cstring>

#include "os/files/FileInformation.h"
#include "os/utils/Paths.h"
#include "os/utils/PrivateFolder.h"
#include "os/utils/UnfinishedFiles.h"
#include "platform/base/Unicode.h"
#include "platform/device/JournalEndings.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"

namespace {

using std::string;

/// The file that a path from anywhere in the client means, or an empty text for none.
string fileAt(const JRef<String*>& path, bool forWriting = false) {
    constexpr char bundle[] = "bundle:";
    if (path && path->startsWith(bundle) && !forWriting) {
        const auto file = NSBundle::mainBundle().pathForResource(path->str().substr(strlen(bundle)));
        return !file || Utils::isForClientAlone(*file) ? string() : *file;
    }
    return isEmpty(path) ? string() : Utils::allowedPath(Utils::getFilePath(path)->str(), forWriting);
}

NSData contentsOf(const JRef<String*>& path) {
    const string file = fileAt(path);
    return file.empty() || NSFileManager::isFolder(file) ? NSData() : NSFileManager::readFile(file);
}

/// Pages and settings may be saved by editors that write UTF-16.
string fromUtf16(std::string_view bytes, bool bigEndian) {
    std::u16string text;
    for (size_t i = 2; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<unsigned char>(bytes[i]),
                   second = static_cast<unsigned char>(bytes[i + 1]);
        text += static_cast<char16_t>(bigEndian ? first << 8 | second : second << 8 | first);
    }
    return utf8FromUtf16(text);
}

}  // namespace

JRef<ByteStream*> Utils::readfile(const JRef<String*>& path) {
    const NSData data = contentsOf(path);
    return new ByteStream(data.bytes(), 0, static_cast<int>(data.length()));
}

JRef<String*> Utils::readTxtFile(const JRef<String*>& path) {
    const NSData data = contentsOf(path);
    std::string_view text = data.view();
    if (text.size() >= 4) {
        if (text.starts_with("\xEF\xBB\xBF"))
            text.remove_prefix(3);
        else if (text.starts_with("\xFF\xFE"))
            return newString(fromUtf16(text, false));
        else if (text.starts_with("\xFE\xFF"))
            return newString(fromUtf16(text, true));
    }
    return newString(string(text));
}

bool Utils::writeTxtFile(const JRef<String*>& path, const JRef<String*>& text) {
    const string file = fileAt(path, true);
    return !file.empty() && text && NSFileManager::writeFile(file, text->str());
}

bool Utils::writeTxtFile(const JRef<String*>& path, const NSData& data) {
    const string file = fileAt(path, true);
    return !file.empty() && data && NSFileManager::writeFile(file, data.view());
}

bool Utils::appendwriteTxtFile(const JRef<String*>& path, const JRef<String*>& text) {
    const string file = fileAt(path, true);
    return !file.empty() && text && NSFileManager::appendToFile(file, text->str());
}

int Utils::readTxtFileFromBundlePath(const char* name, const JRef<ByteStream*>& into) {
    const auto path = NSBundle::mainBundle().pathForResource(name ? name : "");
    const string file = path ? allowedPath(*path) : string();
    const NSData data = file.empty() ? NSData() : NSFileManager::readFile(file);
    if (!data) return -1;
    into->append(data.bytes(), static_cast<int>(data.length()));
    return 0;
}

bool Utils::isFileExist(const JRef<String*>& path) {
    return FileInformation(path, false).exists();
}
bool Utils::getFileInfo(const char* path, FileInformation&) {
    return isFileExist(newString(path));
}
bool Utils::createFolder(const char* path) {
    return FileInformation(path, true).mkdirs();
}
bool Utils::deleteFile(const char* path) {
    return FileInformation(path, false).deleteFile();
}

bool Utils::deleteFolder(const char* path) {
    FileInformation folder(path, true);
    return folder.exists() && folder.deleteFolder();
}

bool Utils::copyDir(const JRef<String*>& from, const JRef<String*>& to, bool move) {
    return FileInformation(from, true).copyDirectoryTo(to, move);
}

bool Utils::moveFile(const JRef<String*>& from, const JRef<String*>& to) {
    return FileInformation(from, false).moveTo(to);
}

bool Utils::renameFile(const JRef<String*>& from, const JRef<String*>& to) {
    const string source = fileAt(from, true), target = fileAt(to, true);
    if (source.empty() || target.empty() || !NSFileManager::linkItem(source, target)) return false;
    NSFileManager::removeItem(source);
    return true;
}

double Utils::getFileSizeAtPath(const string& path) {
    return static_cast<double>(NSFileManager::fileSize(fileAt(newString(path))).value_or(0));
}

int Utils::getFileLineNum(const JRef<String*>& path) {
    const NSData data = contentsOf(path);
    return static_cast<int>(std::count(data.bytes(), data.bytes() + data.length(), '\n'));
}

int Utils::getLineNumFromJString(const JRef<String*>& text) {
    return text ? static_cast<int>(std::count(text->str().begin(), text->str().end(), '\n')) : 0;
}

string Utils::unfinishedPath(const string& target) {
    static std::atomic<unsigned> last = 0;
    const string name = "unfinished_" + std::to_string(++last), folder = rootPath() + "/data/tmp";
    struct stat ours, theirs;
    const bool isOnOneDisk = NSFileManager::createFolder(folder) && stat(folder.c_str(), &ours) == 0 &&
                             stat(target.substr(0, target.rfind('/')).c_str(), &theirs) == 0 &&
                             ours.st_dev == theirs.st_dev;
    const string path = isOnOneDisk ? folder + "/" + name : target + "." + name;
    NSFileManager::removeItem(path);  // of a run that was killed
    return path;
}

JRef<String*> Utils::getFileExtByString(const JRef<String*>& path) {
    const int dot = path ? path->lastIndexOf('.') : -1;
    if (dot < 1) return String::nullString();
    const string extension = path->str().substr(static_cast<size_t>(dot) + 1);
    return newString(extension.substr(0, extension.find('?')))->toLowerCase();
}

JRef<String*> Utils::getFileShortName(const JRef<String*>& path) {
    string name = path ? path->str() : string();
    name.erase(0, name.rfind('/') + 1);
    name = name.substr(0, name.find('?'));
    if (name.size() >= 2 && name.front() == '"' && name.back() == '"') name = name.substr(1, name.size() - 2);
    return newString(name);
}

JRef<String*> Utils::getFileDirectory(const JRef<String*>& path) {
    const int slash = path ? path->lastIndexOf('/') : -1;
    return slash < 1 ? String::nullString() : path->substring(0, slash);
}

JRef<String*> Utils::getFileName(const JRef<String*>& path) {
    // Behind a link that leads out of the storage root nothing exists for apps, but it would be replaced.
    const string file = isEmpty(path) ? string() : getFilePath(path)->str();
    if (!NSFileManager::fileExistsAtPath(file)) return path;
    const size_t name = file.rfind('/') + 1;
    for (int i = 1;; ++i) {
        const string candidate = string(file).insert(name, "(" + std::to_string(i) + ")");
        if (!NSFileManager::fileExistsAtPath(candidate)) return newString(candidate);
    }
}

void Utils::getFileNameIfFileExist(const char* folder, const JRef<ByteStream*>& name) {
    const string wanted = getFileShortName(name->toString()->replace('\\', '/'))->str();
    const string place = getSysFilePath(folder)->str() + "/";
    string free = wanted;
    for (int i = 1; isFileExist(newString(place + free)); ++i) free = "(" + std::to_string(i) + ")" + wanted;
    name->clear();
    name->append(free);
}

string Utils::storableName(string name) {
    constexpr size_t longest = 240, shortened = 200, longestEnding = 16;  // bytes: "(1)" may come before it
    name.erase(0, name.find_last_of("/\\") + 1);
    name.erase(std::min(name.find(";jsessionid="), name.size()));  // from an address of a Java server
    std::ranges::replace(name, '?', '_');                          // would begin a query
    // A database beside it would take it for its own.
    for (const std::string_view ending : JournalEndings)
        if (name.ends_with(ending)) name[name.size() - ending.size()] = '_';
    if (name.size() > longest) {
        const size_t dot = std::min(name.rfind('.'), name.size());
        const string ending = name.size() - dot > longestEnding ? "" : name.substr(dot);
        size_t end = shortened;
        while ((name[end] & 0xC0) == 0x80) --end;  // no half characters
        name = name.substr(0, end) + ending;
    }
    if (!isSingleName(newString(name))) return "download";
    return name.starts_with('.') ? "download" + name : name;  // lists leave out what begins with a dot
}

JRef<String*> Utils::getFileNameByCurrentTime(bool milliseconds) {
    const NSDateFormatter formatter(milliseconds ? "yyyyMMddHHmmssSSS" : "yyyyMMddHHmmss");
    return newString(formatter.stringFromDate(NSDate::date()));
}

JRef<ByteStream*> Utils::getAttribute(const JRef<ByteStream*>& line, const char* name) {
    JRef<ByteStream*> value = new ByteStream();
    if (!line || !name) return value;
    const string text(line->c_str(), static_cast<size_t>(line->getLength()));
    size_t start = text.find(string(name) + "=");
    if (start == string::npos) return value;
    start += strlen(name) + 1;
    if (start < text.size() && text[start] == '"') ++start;
    const size_t end = std::min(text.find_first_of("\t\r \"&;", start), text.size());
    value->append(text.substr(std::min(start, text.size()), end - std::min(start, end)));
    return value;
}

JRef<ByteStream*> Utils::getAttribute(const JRef<ByteStream*>& line, const JRef<ByteStream*>& name) {
    return getAttribute(line, name ? name->c_str() : nullptr);
}
