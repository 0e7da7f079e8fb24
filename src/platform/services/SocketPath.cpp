#include "platform/services/SocketPath.h"

#include <fcntl.h>

constexpr size_t LongestName = 90;  // bytes; the socket is made under another name first

std::string socketPath(const std::string& folder, const std::string& name) {
    const std::string whole = folder + "/" + name;
    if (whole.size() <= LongestName) return whole;
    // Open as long as the program runs.
    const int opened = ::open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    return opened < 0 ? whole : "/proc/self/fd/" + std::to_string(opened) + "/" + name;
}
