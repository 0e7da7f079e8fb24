#include "conn/ReceivedFile.h"

#include <algorithm>
#include <array>
#include <fstream>

#include "conn/Faults.h"
#include "conn/JsonRefusal.h"
#include "conn/LoginPage.h"
#include "os/json/JsonObject.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Files.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSFileManager.h"
#include "platform/media/PictureFile.h"
#include "platform/net/HttpRequest.h"

static bool isNeverText(const std::string& extension) {
    constexpr std::array<std::string_view, 6> kinds{"pdf", "ppt", "pic", "audio", "video", "zip"};
    return extension == "docx" || std::ranges::count(kinds, Utils::getFileKind(extension)) > 0;
}

/// An encrypted database is known by its name only.
static bool isDatabase(const std::string& extension) {
    constexpr std::array endings{"db", "db3", "sqlite", "sqlite3"};
    return std::ranges::count(endings, extension) > 0;
}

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
    constexpr std::array neverPage{"json", "csv", "txt", "xml", "js", "css"};  // as networks send it
    return bytes.starts_with("%PDF") || !PictureFile::isWhole(content) || isRefusal(bytes) ||
           (isNeverText(kind) && bytes.find('\0') == bytes.npos) ||
           (std::ranges::count(neverPage, kind) && isPage(bytes));
}

/// Minified pages have no "<html>".
static bool isLogin(std::string_view text) {
    return isWholeLoginPage(text) || (isPage(text) && asksForPassword(text));
}

bool ReceivedFile::isMessage(const std::string& name, const std::string& path) {
    constexpr uint64_t longestPage = 1 << 20;
    if (NSFileManager::fileSize(path).value_or(0) >= longestPage) return false;
    const NSData content = NSFileManager::readFile(path);
    const std::string_view bytes = content.view();
    if (bytes.find('\0') != bytes.npos) return false;
    const std::string kind = Utils::getFileExtByString(newString(name))->str();
    constexpr std::array neverJson{"csv", "doc", "xls", "xlsx"};  // but HTML, from many programs
    if (isNeverText(kind) || isDatabase(kind)) return isPage(bytes) || isRefusal(bytes);
    if (std::ranges::count(neverJson, kind) && isRefusal(bytes)) return true;
    return findIgnoringCase(name, ".htm") == name.npos && findIgnoringCase(name, ".xhtm") == name.npos &&
           isLogin(bytes);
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
    if (isPage(before) && isPage(now)) return isLogin(now) && !asksForPassword(before);
    if (isFailure(kind, path)) return true;
    return (isDatabase(kind) || kind == "xlsx" || before.starts_with("SQLite format 3")) &&
           before.find('\0') != before.npos && now.find('\0') == now.npos;
}
