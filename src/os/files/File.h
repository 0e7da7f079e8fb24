// An open file, read, overwritten in place or appended to. Relative paths lie below the storage root; files
// outside the client's places don't open.
#pragma once

#include <cstdio>

#include "os/base/ByteStream.h"
#include "os/base/String.h"

class File {
  public:
    File();
    ~File();
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    /// Writing makes a missing file but never shortens one: whole files go through Utils::writeTxtFile.
    /// asIs takes the path as it stands, wherever it leads; never for paths from outside.
    bool open(const JRef<String*>& path, bool write, bool append, bool asIs = false);
    bool open(const char* path, bool write, bool append, bool asIs = false);
    bool open(const JRef<ByteStream*>& path, bool write, bool append, bool asIs = false);
    void close();
    bool isOpen() const { return stream_ != nullptr; }
    /// The resolved path of the last open.
    const JRef<ByteStream*>& getPath() const { return path_; }

    /// As fseek; 0 while closed.
    int seek(long offset, int origin);
    /// True when all bytes were written.
    bool write(const char* buffer, int offset, int count);
    /// The number of bytes read; -1 while closed.
    int read(char* buffer, int offset, int count);
    /// Appends up to count bytes, but stops at the first zero byte. Answers the count asked for.
    int read(const JRef<ByteStream*>& into, int offset, int count);
    int getFileSize();
    /// Seconds since 1970.
    long getFileLastModifyTime();

  private:
    JRef<ByteStream*> path_;
    FILE* stream_ = nullptr;
};
