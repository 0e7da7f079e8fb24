#include "conn/ReceivedFile.h"

#include <algorithm>
#include <array>
#include <fstream>

#include "conn/Faults.h"
#include "conn/JsonRefusal.h"
#include "conn/LoginPage.h"
#include "os/json/JsonObject.h"
#include "os/utils/Files.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSFileManager.h"
#include "platform/media/PictureFile.h"
#include "platform/net/HttpRequest.h"

static bool isPage(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\xEF\xBB\xBF"), text.size()));
    return findIgnoringCase(text.substr(0, 14), "<!doctype html") == 0 ||
           findIgnoringCase(text.substr(0, 5), "<html") == 0;
}

static bool isRefusal(std::string_view text) {
    constexpr size_t longest = 10000;
    if (text.size() >= longest) return false;
    const JRef<String*> answer = newString(std::string(text));
    JsonObject reply;
    return Fault(answer).found || (reply.parse(answer) && refusalIn(reply) != 0);
}

bool ReceivedFile::isFailure(const std::string& kind, const std::string& path) {
    if (NSFileManager::fileSize(path).value_or(0) > HttpRequest::MostInMemory) return false;
    const NSData content = NSFileManager::readFile(path);
    const std::string_view bytes = content.view();
    if (bytes.starts_with("PK\x03\x04")) return !vantroZipArchive().UnzipOpenFile(path);
    // One that has been saved more than once has an end before its last part, too; what else follows is
    // nothing.
    const size_t end = bytes.rfind("%%EOF");
    if (end != bytes.npos && bytes.find(" obj", end) == bytes.npos) return false;
    constexpr std::array neverText{"docx", "pptx", "pdf", "zip", "jpg", "jpeg", "png"};
    constexpr std::array neverPage{"json", "csv", "txt", "xml", "js", "css"};  // as networks send it
    return bytes.starts_with("%PDF") || !PictureFile::isWhole(content) || isRefusal(bytes) ||
           (std::ranges::count(neverText, kind) && bytes.find('\0') == bytes.npos) ||
           (std::ranges::count(neverPage, kind) && isPage(bytes));
}

bool ReceivedFile::isLoginPage(const std::string& name, const std::string& path) {
    constexpr uint64_t longestPage = 1 << 20;
    if (findIgnoringCase(name, ".htm") != name.npos || findIgnoringCase(name, ".xhtm") != name.npos ||
        NSFileManager::fileSize(path).value_or(0) >= longestPage)
        return false;
    const NSData content = NSFileManager::readFile(path);
    return content.view().find('\0') == std::string::npos && isWholeLoginPage(content.view());
}

/// Enough to tell data from text, and a database from other data.
static std::string startOf(const std::string& path) {
    std::string start(4096, ' ');
    std::ifstream(path, std::ios::binary).read(start.data(), std::streamsize(start.size()));
    return start;
}

bool ReceivedFile::wouldSpoil(const std::string& place, const std::string& path) {
    if (NSFileManager::fileSize(place).value_or(0) == 0) return false;
    const std::string kind = Utils::getFileExtByString(newString(place))->str();
    const std::string before = startOf(place), now = startOf(path);
    if (isPage(before) && isPage(now)) return false;
    if (isFailure(kind, path)) return true;
    constexpr std::array data{"db", "db3", "sqlite", "sqlite3", "xlsx", "mp3", "mp4"};
    return (std::ranges::count(data, kind) || before.starts_with("SQLite format 3")) &&
           before.find('\0') != before.npos && now.find('\0') == now.npos;
}
