// A path and what can be asked of it and done to it: existence, size, dates, name, listing, copying, moving
// and deleting. Relative paths lie below the storage root. A path outside the client's places exists for
// nobody.
#pragma once

#include <string>

#include "os/base/ArrayList.h"
#include "os/base/DateTime.h"
#include "os/base/String.h"

class FileBatch;

class FileInformation : public Object {
  public:
    /// The flag says whether the path is meant as a folder; it isn't looked up.
    FileInformation(const char* path, bool isFolderPath);
    FileInformation(const JRef<String*>& path, bool isFolderPath);

    const JRef<String*>& getPath() const { return path_; }
    bool isFolderFlag() const { return isFolder_; }

    /// Without a query part.
    JRef<String*> getShortFilename() const;
    JRef<String*> getFileDir() const;
    JRef<String*> getParent() const;
    JRef<FileInformation*> getParentFile() const;
    bool exists() const;
    long length() const;
    /// Whether the given path (not this one) is an existing folder.
    bool isFolder(const JRef<String*>& path) const;
    bool isSystemFile() const { return false; }
    /// "yyyy-MM-dd HH:mm:ss", or an empty text.
    JRef<String*> getCreateTime() const;
    /// The present time for a missing file.
    DateTime getModefiedDate() const;

    /// One folder.
    bool Mkdir();
    /// The folder (a file's folder) with its missing parents; false when it was there already.
    bool mkdirs();
    /// An empty file; one for text gets a byte-order mark. False when it exists.
    bool createFile();

    bool deleteFile();
    bool deleteFolder();
    /// These three refuse a path that is meant as a folder.
    bool renameTo(const JRef<String*>& to);
    bool moveTo(const JRef<String*>& to);
    /// Replaces the target, but only once all of it is written.
    bool copyTo(const JRef<String*>& to, bool unused = false);
    /// A whole tree; fails when the target exists.
    bool copyDirectoryTo(const JRef<String*>& to, bool move);
    /// One entry of a folder that is copied entry by entry; files take their names with the batch.
    bool loopCopyFilesWhileIsFolder(const JRef<String*>& entry, const JRef<String*>& to, FileBatch& batch);
    /// Where such an entry goes; empty when the target folder doesn't exist.
    JRef<String*> getCopyToFilePath(const JRef<String*>& sourceRoot, const JRef<String*>& targetFolder,
                                    const JRef<String*>& entry);

    /// These append to the list: paths, or records with their folder flag set as the disk says. Hidden files
    /// are left out; a folder comes before its contents. The first one answers whether all could be read.
    bool listPathsIncludeFolderAndFile(ArrayList& into, bool recursive);
    /// The pattern is a regular expression found anywhere in the name; "*" is everything. The list is
    /// refilled.
    bool listPath(const JRef<String*>& pattern, ArrayList& into, bool recursive);
    bool listFiles(const char* pattern, ArrayList& into, bool recursive);

  private:
    bool copyWith(FileBatch& batch, const JRef<String*>& to);
    /// Whether the file or folder itself may be changed or removed.
    bool isWritable() const;
    bool list(const std::string& folder, ArrayList& into, bool recursive) const;

    JRef<String*> path_;  // empty: a place that may not be reached
    bool isFolder_;
};
