#include "os/db/LogIndex.h"

#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <cstdint>
#include <cstring>
#include <map>
#include <mutex>
#include <set>
#include <string>

#include "platform/device/FaultHooks.h"

namespace {

struct Mapping {
    size_t size;
    std::set<char*> ownPages = {};  // that have left the file
};
std::mutex mutex;
std::map<char*, Mapping>& mappings = *new std::map<char*, Mapping>;  // by their starts

bool isIndex(int file) {
    char path[PATH_MAX];
    const std::string link = "/proc/self/fd/" + std::to_string(file);
    const ssize_t length = readlink(link.c_str(), path, sizeof path);
    return length > 0 && std::string_view(path, length).ends_with("-shm");
}

off_t sizeOf(int file) {
    struct stat info;
    return fstat(file, &info) == 0 ? info.st_size : LONG_MAX;
}

/// SQLite begins the index with a few bytes.
int setSize(int file, off_t size) {
    const int result = ftruncate(file, size);
    return result != 0 && isIndex(file) && sizeOf(file) <= size ? 0 : result;
}

/// SQLite makes room for the index with single bytes. Without room it goes on, with memory in place of the
/// file.
ssize_t writeAt(int file, const void* bytes, size_t count, off_t place) {
    const ssize_t written = pwrite(file, bytes, count, place);
    return written < 0 && count == 1 && isIndex(file) ? 1 : written;
}

void* mapFile(void* place, size_t size, int rights, int kind, int file, off_t offset) {
    if (sizeOf(file) < offset + off_t(size)) return mmap(place, size, rights, kind | MAP_ANONYMOUS, -1, 0);
    void* const start = mmap(place, size, rights, kind, file, offset);
    const std::lock_guard lock(mutex);
    if (start != MAP_FAILED) mappings[static_cast<char*>(start)] = {size};
    return start;
}

int unmapFile(void* start, size_t size) {
    const std::lock_guard lock(mutex);
    mappings.erase(static_cast<char*>(start));
    return munmap(start, size);
}

/// Runs in the middle of SQLite's access to the page, where it holds nothing that this needs.
bool keepInMemory(void* address) {
    const size_t size = sysconf(_SC_PAGESIZE);
    char* const page = static_cast<char*>(address) - reinterpret_cast<uintptr_t>(address) % size;
    const std::lock_guard lock(mutex);
    const auto next = mappings.upper_bound(page);
    if (next == mappings.begin()) return false;
    auto& [start, mapping] = *std::prev(next);
    if (page >= start + mapping.size) return false;
    if (mapping.ownPages.contains(page)) return true;  // another thread came first
    void* const own = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (own == MAP_FAILED) return false;
    std::memcpy(own, page, size);
    // In one step, as others may be reading.
    if (mremap(own, size, size, MREMAP_MAYMOVE | MREMAP_FIXED, page) == MAP_FAILED) return false;
    mapping.ownPages.insert(page);
    return true;
}

}  // namespace

void LogIndex::keepWithoutRoom(sqlite3_vfs& files) {
    files.xSetSystemCall(&files, "ftruncate", reinterpret_cast<sqlite3_syscall_ptr>(setSize));
    files.xSetSystemCall(&files, "pwrite", reinterpret_cast<sqlite3_syscall_ptr>(writeAt));
    files.xSetSystemCall(&files, "mmap", reinterpret_cast<sqlite3_syscall_ptr>(mapFile));
    files.xSetSystemCall(&files, "munmap", reinterpret_cast<sqlite3_syscall_ptr>(unmapFile));
    setMemoryRescue(keepInMemory);
}
