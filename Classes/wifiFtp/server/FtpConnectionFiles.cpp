// The commands of an FTP connection that work on files and folders.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "Classes/wifiFtp/server/FtpConnection.h"
#include "Classes/wifiFtp/server/FtpListing.h"
#include "os/db/DataBase.h"
#include "os/files/TakenFile.h"
#include "os/utils/UnfinishedFiles.h"
#include "platform/device/NSFileManager.h"

namespace {

namespace fs = std::filesystem;

constexpr char Complete[] = "226 Transfer complete.";
constexpr char Aborted[] = "426 Connection closed; transfer aborted.";

struct OpenFile {
    explicit OpenFile(int opened) : descriptor(opened) {}
    OpenFile(const OpenFile&) = delete;
    ~OpenFile() {
        if (descriptor >= 0) close(descriptor);
    }
    const int descriptor;
};

std::string opening(const std::string& name) {
    return "150 Opening BINARY mode data connection for '" + name + "'.";
}

std::string missing(const std::string& name) {
    return "550 " + name + " No such file or directory.";
}

std::string notPlain(const std::string& name) {
    return "550 " + name + ": Not a plain file.";
}

/// Options such as -la, which change nothing, stand before the name.
std::string withoutOptions(std::string words) {
    while (words.starts_with('-')) {
        const size_t blank = words.find(' ');
        words.erase(0, blank == words.npos ? blank : blank + 1);
    }
    return words;
}

}  // namespace

std::optional<std::string> FtpConnection::existing(Text name) const {
    const auto path = folder_.pathOf(name);
    return path && NSFileManager::fileExistsAtPath(*path) ? path : std::nullopt;
}

// ---- Transfers

FtpConnection::Reply FtpConnection::doList(Text name) {
    const auto path = existing(withoutOptions(name));
    if (!path) return missing(name);
    const std::string listing = asClientWrites(createList(*path));
    return transfer("150 Opening ASCII mode data connection for '/bin/ls'.",
                    [&](FtpDataConnection& data) { return data.writeData(listing) ? Complete : Aborted; });
}

FtpConnection::Reply FtpConnection::doRetr(Text name) {
    const auto path = existing(name);
    if (!path) return missing(name);
    std::error_code error;
    if (!fs::is_regular_file(*path, error)) return notPlain(name);
    DataBase::bringHome(*path);
    // Over a slow connection a page would write in it meanwhile.
    const auto taken = DataBase::mayBeWritten(*path) ? TakenFile::of(*path) : nullptr;
    const OpenFile file(open((taken ? taken->path : *path).c_str(), O_RDONLY | O_CLOEXEC));
    if (file.descriptor < 0) return "550 " + name + ": Permission denied.";
    return transfer(opening(name), [&](FtpDataConnection& data) {
        return data.writeFile(file.descriptor) ? Complete : Aborted;
    });
}

/// The bytes go into another file, and the named one stays as it is until all have come.
FtpConnection::Reply FtpConnection::doStor(Text name) {
    const Reply refusal = "553 " + name + ": Permission denied.";
    const auto path = folder_.pathOf(name);
    if (!path || NSFileManager::isFolder(*path) || access(fs::path(*path).parent_path().c_str(), W_OK) != 0)
        return refusal;
    const std::string part = Utils::unfinishedPath(*path);
    const OpenFile file(open(part.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    if (file.descriptor < 0) return refusal;
    struct stat old {};
    fchmod(file.descriptor, stat(path->c_str(), &old) == 0 ? old.st_mode & 0777 : 0644);

    const Reply outcome = transfer(opening(name), [&](FtpDataConnection& data) -> Reply {
        const auto upload = data.readInto(file.descriptor);
        if (upload == FtpDataConnection::Upload::NotWritten) return "452 Insufficient storage space.";
        if (upload == FtpDataConnection::Upload::BrokenOff || hasGivenUp()) return Aborted;
        return NSFileManager::putInPlace(part, *path) ? Complete : refusal;
    });
    if (outcome == Complete)
        site_.didReceiveFileListChanged();
    else
        unlink(part.c_str());
    return outcome;
}

/// Not among the features that the server announces.
FtpConnection::Reply FtpConnection::doMlst(Text name) {
    return opening(name);
}

// ---- Moving about

FtpConnection::Reply FtpConnection::doPwd(Text) {
    std::string quoted;
    for (const char c : folder_.shownDirectory()) quoted.append(c == '"' ? 2 : 1, c);
    return "257 \"" + quoted + "\" is the current directory.";
}

FtpConnection::Reply FtpConnection::doCwd(Text name) {
    return folder_.changeTo(name) ? "250 CWD command successful." : "550 CWD failed.";
}

FtpConnection::Reply FtpConnection::doCdUp(Text) {
    return folder_.changeToParent() ? "250 CDUP command successful." : "550 CDUP command failed.";
}

// ---- Changes

FtpConnection::Reply FtpConnection::doDele(Text name) {
    const auto path = existing(name);
    if (!path) return missing(name);
    if (folder_.isRoot(*path) || !NSFileManager::removeItem(*path)) return "550 DELE command unsuccessful.";
    site_.didReceiveFileListChanged();
    return "250 DELE command successful.";
}

FtpConnection::Reply FtpConnection::doMkdir(Text name) {
    if (existing(name)) return "550 Error " + name + " exists";
    const auto path = folder_.pathOf(name);
    return path && NSFileManager::createFolder(*path) ? "250 MKD command successful."
                                                      : "550 MKD command failed.";
}

FtpConnection::Reply FtpConnection::doRnfr(Text name) {
    const auto path = existing(name);
    rnfrFilename_ = path && !folder_.isRoot(*path) ? std::optional(folder_.nameOf(*path)) : std::nullopt;
    return rnfrFilename_ ? "350 RNFR command successful." : "550 RNFR command failed.";
}

FtpConnection::Reply FtpConnection::doRnto(Text name) {
    // Checked anew: meanwhile another connection may have moved a link into the old name's way.
    const auto from = rnfrFilename_ ? folder_.pathOf(*rnfrFilename_) : std::nullopt;
    const auto to = folder_.pathOf(name);
    if (!from || !to || !NSFileManager::moveItem(*from, *to)) return "550 RNTO command failed.";
    site_.didReceiveFileListChanged();
    return "250 RNTO command successful.";
}

/// For files of any size: curl takes a refusal to mean that there is no such file.
FtpConnection::Reply FtpConnection::doSize(Text name) {
    const auto path = folder_.pathOf(name);
    if (path) DataBase::bringHome(*path);  // as RETR does: curl takes only so many bytes
    struct stat facts {};
    if (!path || stat(path->c_str(), &facts) != 0) return missing(name);
    return S_ISREG(facts.st_mode) ? "213 " + std::to_string(facts.st_size) : notPlain(name);
}
