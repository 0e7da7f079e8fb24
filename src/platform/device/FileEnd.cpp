#include "platform/device/FileEnd.h"

#include <fcntl.h>
#include <unistd.h>

bool FileEnd::replace(const std::string& path, std::string_view end, std::string_view bytes) {
    const int file = ::open(path.c_str(), O_RDWR | O_CLOEXEC);
    if (file < 0) return false;
    const off_t start = ::lseek(file, -off_t(end.size()), SEEK_END);
    std::string found(end.size(), 0);
    const bool isThere = start >= 0 &&
                         ::pread(file, found.data(), found.size(), start) == ssize_t(found.size()) &&
                         found == end;
    const bool isWritten =
        isThere && ::pwrite(file, bytes.data(), bytes.size(), start) == ssize_t(bytes.size());
    if (isThere && !isWritten) {
        // The disk is full. The old end had its place there already; a reader gets on without it, too.
        [[maybe_unused]] const bool isBack =
            ::pwrite(file, end.data(), end.size(), start) == ssize_t(end.size()) &&
            ::ftruncate(file, start + off_t(end.size())) == 0;
    }
    return ::close(file) == 0 && isWritten;
}
