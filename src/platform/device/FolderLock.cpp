#include "platform/device/FolderLock.h"

#include <shared_mutex>

namespace {

/// Who writes doesn't wait for a replacement that waits itself.
std::shared_mutex& folders() {
    static auto* mutex = new std::shared_mutex;  // workers may still write while the program ends
    return *mutex;
}

thread_local int held = 0;

}  // namespace

FolderLock::FolderLock(Purpose purpose) : purpose_(purpose) {
    if (held++ > 0) return;
    if (purpose == ToReplace)
        folders().lock();
    else
        folders().lock_shared();
}

FolderLock::~FolderLock() {
    if (--held > 0) return;
    if (purpose_ == ToReplace)
        folders().unlock();
    else
        folders().unlock_shared();
}
