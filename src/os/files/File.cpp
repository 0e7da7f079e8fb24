#include "os/files/File.h"

#include <sys/stat.h>

#include "os/utils/Paths.h"

File::File() : path_(new ByteStream()) {}
File::~File() {
    close();
}

bool File::open(const JRef<String*>& path, bool write, bool append, bool asIs) {
    close();
    path_->clear();
    if (isEmpty(path)) return false;
    const std::string resolved =
        asIs ? path->str() : Utils::allowedPath(Utils::getFilePath(path)->str(), write);
    if (resolved.empty()) return false;
    path_->append(resolved);

    stream_ = fopen(resolved.c_str(), write ? "ab+" : "rb");  // "a" makes a missing file
    if (stream_ && write && !append) {
        fclose(stream_);
        stream_ = fopen(resolved.c_str(), "rb+");
    }
    struct stat status;
    if (stream_ && fstat(fileno(stream_), &status) == 0 && S_ISDIR(status.st_mode)) close();
    if (stream_) rewind(stream_);
    return stream_ != nullptr;
}

bool File::open(const char* path, bool write, bool append, bool asIs) {
    return open(newString(path), write, append, asIs);
}

bool File::open(const JRef<ByteStream*>& path, bool write, bool append, bool asIs) {
    return open(path ? path->toString() : JRef<String*>(), write, append, asIs);
}

void File::close() {
    if (stream_) fclose(stream_);
    stream_ = nullptr;
}

int File::seek(long offset, int origin) {
    return stream_ ? fseek(stream_, offset, origin) : 0;
}

bool File::write(const char* buffer, int offset, int count) {
    if (count <= 0) return true;
    if (!stream_) return false;
    const size_t written = fwrite(buffer + offset, 1, static_cast<size_t>(count), stream_);
    return fflush(stream_) == 0 && written == static_cast<size_t>(count);
}

int File::read(char* buffer, int offset, int count) {
    if (!stream_) return -1;
    return static_cast<int>(fread(buffer + offset, 1, static_cast<size_t>(std::max(count, 0)), stream_));
}

int File::read(const JRef<ByteStream*>& into, int, int count) {
    if (!stream_) return -1;
    std::string bytes(static_cast<size_t>(std::max(count, 0)), '\0');
    bytes.resize(fread(bytes.data(), 1, bytes.size(), stream_));
    into->append(bytes.c_str());
    return count;
}

int File::getFileSize() {
    struct stat status;
    return stream_ && fstat(fileno(stream_), &status) == 0 ? static_cast<int>(status.st_size) : 0;
}

long File::getFileLastModifyTime() {
    struct stat status;
    return stream_ && fstat(fileno(stream_), &status) == 0 ? status.st_mtime : 0;
}
