// Reads and writes zip archives, with or without a password. Archives come from servers and from users, so
// unpacking never leaves its folder: absolute names, ".." and links refuse the whole archive, and files
// appear in the folder only after every one of them was unpacked.
#pragma once

#include <memory>
#include <string>

class vantroZipArchive {
  public:
    vantroZipArchive();
    /// Closes what is open.
    ~vantroZipArchive();
    vantroZipArchive(const vantroZipArchive&) = delete;

    /// For the entries packed or unpacked from now on; empty means none.
    void setPassword(const std::string& password);

    bool UnzipOpenFile(const std::string& archivePath);
    /// Whether the folder's disk has room for all entries, by the sizes that they announce; none is unpacked
    /// beyond its own.
    bool fitsInto(const std::string& folder) const;
    /// All entries. Files that exist are replaced when `overWrite` is set and else left alone. On failure the
    /// folder is as it was.
    bool UnzipFileTo(const std::string& folder, bool overWrite);
    bool UnzipCloseFile();
    /// As long as it lives nothing is unpacked, on any thread: what has begun fails, and so does later what
    /// was open before.
    class Stop {
      public:
        Stop();
        ~Stop();
        Stop(const Stop&) = delete;
    };

    /// A new, empty archive; it takes its place only when it is closed.
    bool CreateZipFile(const std::string& archivePath);
    /// A file becomes one entry with its own name. Of a folder all files and empty folders are added, named
    /// by their path in the folder.
    bool addToZip(const std::string& path);
    bool CloseZipFile();
    /// The same in two steps: all that takes time, and then its name.
    bool finishZipFile();
    bool placeZipFile();

  private:
    struct Private;
    std::unique_ptr<Private> d_;
};
