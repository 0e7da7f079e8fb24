// Files and folders. Every operation answers whether it worked. Paths are taken as they are: who gets one
// from outside checks it first.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/NSData.h"
#include "platform/loop/NSDate.h"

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
    static std::optional<uint64_t> fileSize(const std::string& path);
    /// When it was made; the date of the last change where the file system doesn't know.
    static std::optional<NSDate> creationDate(const std::string& path);
    static std::optional<NSDate> modificationDate(const std::string& path);

    /// With all missing parents. True when the folder exists afterwards.
    static bool createFolder(const std::string& path);
    /// Names in the folder (not deeper), sorted; none when it can't be read.
    static std::optional<std::vector<std::string>> contentsOfFolder(const std::string& path);
    /// Whole trees too. Fails when the target exists.
    static bool copyItem(const std::string& from, const std::string& to);
    static bool moveItem(const std::string& from, const std::string& to);
    /// The two change places at once: whoever looks, or is killed meanwhile, finds either the one or the
    /// other.
    static bool exchangeItems(const std::string& one, const std::string& other);
    /// A file or a whole tree; false when there is nothing.
    static bool removeItem(const std::string& path);
    static bool linkItem(const std::string& from, const std::string& to);

    /// Nil when the file can't be read.
    static NSData readFile(const std::string& path);
    /// The whole file or, on failure, the old one untouched.
    static bool writeFile(const std::string& path, std::string_view bytes);
    /// Adds to the end, makes the file when it is missing.
    static bool appendToFile(const std::string& path, std::string_view bytes);
};
