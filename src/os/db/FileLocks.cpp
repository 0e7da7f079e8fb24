#include "os/db/FileLocks.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdarg>
#include <map>
#include <mutex>

namespace {

// Where SQLite locks a database; the second place as long as it reads there.
constexpr off_t FirstLock = 0x40000000, SharedLock = FirstLock + 2;

/// What SQLite fails to give back it takes for locked for good.
int change(int file, struct flock& lock) {
    const int result = fcntl(file, F_OFD_SETLK, &lock);
    return result != 0 && lock.l_type != F_WRLCK ? fcntl(file, F_OFD_SETLK, &lock) : result;
}

/// All connections to a database are one owner to SQLite: what one has locked, another may unlock. So the
/// file that was locked first stands for all. It stays open until SQLite unlocks everything at once.
int setLock(int file, struct flock& lock) {
    const bool isForAll = lock.l_len == 0;
    // Its log is locked further in front, often, and by one open file only.
    if (lock.l_start < FirstLock && !isForAll) return change(file, lock);
    static std::mutex mutex;
    static auto& owners = *new std::map<std::pair<dev_t, ino_t>, int>;
    struct stat info {};
    if (fstat(file, &info) != 0 && fstat(file, &info) != 0) return -1;  // a disk may fail once
    const std::pair database(info.st_dev, info.st_ino);
    const std::lock_guard alone(mutex);
    auto owner = owners.find(database);
    // After such a failure SQLite may have closed it without a word, and its number is another file's by now.
    if (owner != owners.end() &&
        (fstat(owner->second, &info) == 0 ? std::pair(info.st_dev, info.st_ino) != database
                                          : errno == EBADF)) {
        owners.erase(owner);
        owner = owners.end();
    }
    const int result = change(owner == owners.end() ? file : owner->second, lock);
    if (result == 0 && lock.l_start == SharedLock) owners.try_emplace(database, file);
    if (isForAll) owners.erase(database);
    return result;
}

int control(int file, int command, ...) {
    va_list arguments;
    va_start(arguments, command);
    void* argument = va_arg(arguments, void*);
    va_end(arguments);
    if (command != F_SETLK && command != F_GETLK) return fcntl(file, command, argument);
    auto& lock = *static_cast<struct flock*>(argument);
    lock.l_pid = 0;
    int result = command == F_SETLK ? setLock(file, lock) : fcntl(file, F_OFD_GETLK, &lock);
    if (result != 0 && errno == EINVAL)
        result = fcntl(file, command, &lock);  // the system has only the usual
    if (result == 0 || (errno != ENOLCK && errno != ENOSYS && errno != ENOTSUP)) return result;
    // Some drives of other machines know no locks, and SQLite would take each file there for a locked one.
    // Within the client it keeps its own account of who reads and writes.
    if (command == F_GETLK) lock.l_type = F_UNLCK;
    return 0;
}

}  // namespace

void FileLocks::keepWhileOpen(sqlite3_vfs& files) {
    files.xSetSystemCall(&files, "fcntl", reinterpret_cast<sqlite3_syscall_ptr>(control));
}
