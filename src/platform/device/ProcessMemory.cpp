#include "platform/device/ProcessMemory.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#ifdef __GLIBC__
#include <malloc.h>
#endif

size_t residentMemory() {
    static const int file = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
    char text[64] = {};
    size_t pages = 0;
    if (pread(file, text, sizeof text - 1, 0) <= 0 || std::sscanf(text, "%*s %zu", &pages) != 1) return 0;
    return pages * static_cast<size_t>(sysconf(_SC_PAGESIZE));
}

void returnFreeMemory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}
