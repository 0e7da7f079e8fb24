// Files and folders. Every operation answers whether it worked. Paths are taken as they are: who gets one
// from outside checks it first.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/NSData.h"
#include "platform/loop/NSDate.h"

/// What a file is worth.
enum class FileKind {
    Lasting,  // the user's or the client's own: it is there, and whole, whatever happens after the call
    Secret,   // the same, and only the user can read it
    Spare     // can be fetched or made again: the disk isn't waited for
};

class NSFileManager {
  public:
    /// The user's documents folder of the client; asked for on every use, as tests and the command line set
    /// it.
    static std::string documentsFolder();
    static void setDocumentsFolder(const std::string& folder);
    /// A folder for files that may vanish between two runs.
    static std::string temporaryFolder();

    static bool fileExistsAtPath(const std::string& path);
    static bool isFolder(const std::string& path);
    /// A disk that fails to tell what lies there hasn't said that nothing does. Whoever removes, replaces or
    /// gives up something for want of a file asks these.
    enum class Kind { None, File, Folder, Unknown };
    static Kind kindOf(const std::string& path);
    static bool isMissing(const std::string& path) { return kindOf(path) == Kind::None; }
    static std::optional<uint64_t> fileSize(const std::string& path);
    /// When it was made; the date of the last change where the file system doesn't know.
    static std::optional<NSDate> creationDate(const std::string& path);
    static std::optional<NSDate> modificationDate(const std::string& path);
    /// Another text once something else lies there, also when it was written in the same moment.
    static std::string stateOf(const std::string& path);

    /// With all missing parents. True when the folder exists afterwards.
    static bool createFolder(const std::string& path);
    /// Names in the folder (not deeper), sorted; none when it can't be read.
    static std::optional<std::vector<std::string>> contentsOfFolder(const std::string& path);
    /// One file. The client may write into the copy, also where the original is write-protected. Fails when
    /// the target exists.
    static bool copyFile(const std::string& from, const std::string& to);
    /// Whole trees too. Fails when the target exists.
    static bool copyItem(const std::string& from, const std::string& to);
    /// For who copies a file himself: brings along what SQLite has left beside it, if it is a database.
    static bool copyCompanions(const std::string& from, const std::string& copy);
    static bool moveItem(const std::string& from, const std::string& to);
    /// A finished file or folder takes its name, a file also over one that is there, and on another disk.
    /// After a power cut there is either the whole of it or what was there before. True once it would be
    /// found again.
    static bool putInPlace(const std::string& finished, const std::string& path);
    /// The same without waiting for the disk: for many files that take their names together. The log or
    /// journal of a database goes with its file, and the old one's with the old file.
    static bool takeName(const std::string& finished, const std::string& path);
    /// The files below a folder by their paths there, each with its number on the disk. None when a part of
    /// it can't be read.
    using Files = std::map<std::string, ino_t>;
    static std::optional<Files> filesBelow(const std::string& folder);
    /// Two folders change places, without waiting for the disk. What has been written into the present one,
    /// or removed, since "old" was read is so in the finished one, unless that brings a file of that name.
    static bool replaceFolder(const std::string& finished, const std::string& folder,
                              const Files* old = nullptr);
    /// Until the file, or everything below the folder, is on the disk. For many files that take their names
    /// together; the others come by the calls around this one.
    static bool waitForDisk(const std::string& path);
    /// A file or a whole tree; false when there is nothing.
    static bool removeItem(const std::string& path);
    static bool linkItem(const std::string& from, const std::string& to);

    /// Nil when the file can't be read; `errno` says why.
    static NSData readFile(const std::string& path);
    /// The whole file or, on failure, the old one untouched.
    static bool writeFile(const std::string& path, std::string_view bytes, FileKind kind = FileKind::Lasting);
    /// The name of a file that somebody is writing now, or was when the machine went off.
    static bool isHalf(const std::string& name);
    /// Adds to the end, makes the file when it is missing.
    static bool appendToFile(const std::string& path, std::string_view bytes);
};
